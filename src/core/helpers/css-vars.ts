/** A value of the theme; the empty text when no theme sets it. */
export const cssVar = (name: string, element: Element = document.body): string =>
  getComputedStyle(element).getPropertyValue(name).trim();

/** A list of values: split at the commas that stand in no parentheses, so that `rgb(1, 2, 3)` stays whole. */
export function cssVarList(name: string, element: Element = document.body): string[] {
  const items: string[] = [];
  let item = '';
  let depth = 0;
  for (const char of cssVar(name, element) + ',') {
    if (char === ',' && depth === 0) {
      if (item.trim()) items.push(item.trim());
      item = '';
      continue;
    }
    if (char === '(') depth++;
    if (char === ')') depth--;
    item += char;
  }
  return items;
}

/** How much larger than usual people want their text: for what is drawn without style sheets. */
export const textScale = (): number => parseFloat(getComputedStyle(document.documentElement).fontSize) / 16;
