/*
 * Icon servers stand outside: of their drawings only shapes, gradients and their looks come into the page, which holds
 * the keys of the home.
 */

const ELEMENTS = new Set(
  (
    'g path circle ellipse line polyline polygon rect text tspan title desc defs symbol use clipPath mask pattern ' +
    'linearGradient radialGradient stop'
  ).split(' '),
);

const SVG = 'http://www.w3.org/2000/svg';
const REFERENCES = new Set(['href', 'src']);

/** The root's own size and names: the symbol has its own. */
const ROOT_ONLY = new Set(['id', 'viewbox', 'width', 'height', 'xmlns', 'xmlns:xlink', 'version']);

/** Judged by what the browser goes by: a prefix can be called anything. */
function isSafe({ namespaceURI, localName, value }: Attr): boolean {
  const name = localName.toLowerCase();
  if (REFERENCES.has(name)) return value.trim().startsWith('#');
  if (namespaceURI !== null || name.startsWith('on') || name === 'style') return false;
  // url(#…) names something in the drawing itself. Every other address stands in url(…) or in quotes, whatever function
  // takes it; with escapes it could be written otherwise.
  const rest = value.replace(/url\((['"]?)#[^'"()\\]*\1\)/gi, '');
  return !/['"\\]|javascript:|url\(/i.test(rest);
}

/** Icon sets call the gradients and masks of each drawing "a", "b", …: in one page every drawing needs names of its own. */
function ownNames({ localName, value }: Attr, prefix: string): string {
  if (localName === 'id') return prefix + value;
  if (REFERENCES.has(localName.toLowerCase())) return value.trim().replace('#', `#${prefix}`);
  return value.replace(/(url\(['"]?#)/gi, `$1${prefix}`);
}

function copyAttributes(from: Element, to: Element, prefix: string, except = new Set<string>()): void {
  for (const attribute of from.attributes) {
    if (except.has(attribute.name.toLowerCase()) || !isSafe(attribute)) continue;
    to.setAttributeNS(attribute.namespaceURI, attribute.name, ownNames(attribute, prefix));
  }
}

function copyChildren(from: Element, to: Element, prefix: string): void {
  for (const node of from.childNodes) {
    if (node.nodeType === Node.TEXT_NODE) {
      to.append(node.textContent ?? '');
    } else if (node instanceof Element && node.namespaceURI === SVG && ELEMENTS.has(node.localName)) {
      const copy = document.createElementNS(SVG, node.localName);
      copyAttributes(node, copy, prefix);
      copyChildren(node, copy, prefix);
      to.append(copy);
    }
  }
}

function viewBoxOf(svg: Element): string | null {
  const given = svg.getAttribute('viewBox');
  if (given !== null) return given;
  const [width, height] = [Number(svg.getAttribute('width')), Number(svg.getAttribute('height'))];
  return width > 0 && height > 0 && Number.isFinite(width * height) ? `0 0 ${width} ${height}` : null;
}

/** More than any icon has. Parts that repeat parts that repeat others make a few lines endless to draw. */
const MOST_PARTS = 5000;

function countParts(element: Element, count = 0): number {
  if (count > MOST_PARTS) throw new Error('Too many parts for a runtime icon');
  const names = [...element.attributes].flatMap(({ value }) => value.match(/#[^'")\s]+/g) ?? []);
  const repeated = names.map((name) => element.ownerDocument.getElementById(name.slice(1)));
  const parts = [...element.children, ...repeated.filter((part) => part !== null)];
  return parts.reduce((sum, part) => countParts(part, sum + 1), count);
}

let drawings = 0;

/** Makes a symbol of an SVG document's text. Throws when the text holds no drawing. */
export function symbolFrom(text: string, id: string): SVGSymbolElement {
  const svg = new DOMParser().parseFromString(text, 'image/svg+xml').getElementsByTagNameNS(SVG, 'svg')[0];
  if (!svg) throw new Error('Invalid SVG payload for runtime icon');
  countParts(svg);
  const symbol = document.createElementNS(SVG, 'symbol');
  symbol.id = id;
  const viewBox = viewBoxOf(svg);
  if (viewBox !== null) symbol.setAttribute('viewBox', viewBox);
  const prefix = `drawing-${++drawings}-`;
  copyAttributes(svg, symbol, prefix, ROOT_ONLY);
  if (!svg.hasAttribute('fill') && !svg.hasAttribute('stroke')) {
    // A drawing that says neither is a filled one; our own, which it stands among, are lines.
    symbol.setAttribute('fill', 'currentColor');
    symbol.setAttribute('stroke', 'none');
  }
  copyChildren(svg, symbol, prefix);
  return symbol;
}
