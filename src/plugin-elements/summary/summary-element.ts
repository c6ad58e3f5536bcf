/*
 * Draws a card of readings from a plain model object and reports pressed tiles as an event.
 * Setting the model stores it and starts a drawing: the whole markup is built as a string, parsed
 * in a detached element, and the differences are then carried over to the shadow root. A press
 * takes the opposite way: the tile's index in the markup leads back to the item in the stored
 * model, whose event name, id and payload are sent out. Since the index is the only link between
 * the two, markup and stored model have to change together, which the setter sees to.
 */
import type { SummaryContextField, SummaryItem, SummaryModel } from './summary-model';

/**
 * Defines `vesk-summary`, a card of readings that draws itself. Its text is also written into the documents of plugins:
 * nothing in here may come from outside.
 */
export function defineSummaryElement(): void {
  const TAG = 'vesk-summary';
  // Defining the same name twice throws, so a second run in one document ends here.
  if (customElements.get(TAG)) return;

  // The first entry of each list is what oneOf falls back to, so the order matters.
  const TONES = ['neutral', 'info', 'success', 'warning', 'danger'];
  const KINDS = ['value', 'ratio', 'status', 'alert'];
  // Needs an entry for each character in the pattern of escaped; one without would be written as
  // "undefined".
  const ENTITIES: Record<string, string> = {
    '&': '&amp;',
    '<': '&lt;',
    '>': '&gt;',
    '"': '&quot;',
    "'": '&#39;',
  };

  // A tone class only sets --tone, which the tile's edge and the bar read. The neutral bar has its
  // own colour because the neutral tone equals the bar's track and would not show on it.
  const STYLE = `
    :host { display: block; width: 100%; min-width: 0; color: var(--primary-color); font-family: inherit; }
    * { box-sizing: border-box; }
    h2, p { margin: 0; font: inherit; }
    .neutral { --tone: var(--separator-color); }
    .info { --tone: var(--primary-icon-color); }
    .success { --tone: var(--primary-success-color); }
    .warning { --tone: var(--status-grid-warn); }
    .danger { --tone: var(--error-color); }
    :is(.success, .warning, .danger) > strong { color: var(--tone); }

    .summary { overflow: hidden; border: 1px solid var(--separator-color); border-radius: 17px; background: var(--secondary-background); }
    header { display: flex; align-items: baseline; justify-content: space-between; gap: 4px 14px; min-height: 42px; padding: 12px 14px 8px; }
    .title { font-size: 15px; line-height: 20px; font-weight: 550; }
    .description { color: var(--primary-shaded-color); font-size: 12px; line-height: 16px; }

    .context { display: flex; flex-wrap: wrap; padding: 0 14px 10px; }
    .context-field { min-width: 84px; padding: 0 12px; border-right: 1px solid var(--separator-color); }
    .context-field:first-child { padding-left: 0; }
    .context-field:last-child { border-right: 0; }
    .context-field > span { display: block; color: var(--primary-shaded-color); font-size: 11px; line-height: 14px; }
    .context-field > strong { font-size: 12px; line-height: 16px; font-weight: 550; }

    .grid { display: grid; grid-template-columns: repeat(auto-fit, minmax(min(100%, 190px), 1fr)); gap: 7px; padding: 0 14px 14px; }
    .no-title:not(.compact) > .grid:first-child { padding-top: 14px; }
    .tile { position: relative; display: flex; flex-direction: column; align-items: flex-start; justify-content: center; min-width: 0; min-height: 54px; margin: 0; padding: 5px 10px 6px; overflow: hidden; border: 0; border-left: 2px solid var(--tone); border-radius: 8px; background: var(--third-background); color: inherit; font: inherit; text-align: left; }
    .tile > span { color: var(--primary-shaded-color); font-size: 11px; line-height: 13px; }
    .tile > strong { max-width: 100%; font-size: 19px; line-height: 22px; font-weight: 550; font-variant-numeric: tabular-nums; white-space: pre-line; overflow-wrap: anywhere; }
    .tile > small { color: var(--primary-shaded-color); font-size: 10px; line-height: 12px; }
    .bar { position: absolute; right: 0; bottom: 0; left: 0; height: 2px; background: var(--separator-color); }
    .bar > i { display: block; height: 100%; background: var(--tone); }
    .neutral > .bar > i { background: var(--primary-shaded-color); }
    button.tile { cursor: pointer; -webkit-tap-highlight-color: transparent; }
    button.tile:active { background: color-mix(in srgb, var(--tone) 9%, var(--third-background)); }
    button.tile:focus-visible { outline: 2px solid var(--primary-icon-color); outline-offset: 2px; }
    @media (hover: hover) { button.tile:hover { background: color-mix(in srgb, var(--tone) 9%, var(--third-background)); } }

    .summary.compact { display: flex; align-items: center; gap: 18px; min-height: 42px; padding: 6px 14px; border-radius: 12px; }
    .compact > header { justify-content: flex-start; min-height: 0; padding: 0; }
    .compact > header > .title { white-space: nowrap; }
    .compact > .context, .compact > .grid { padding: 0; }
    .grid.compact { display: flex; flex-wrap: wrap; gap: 4px 0; min-width: 0; }
    .compact > .tile { flex-direction: row; align-items: baseline; gap: 6px; min-height: 0; padding: 2px 12px; border-left-width: 1px; border-radius: 0; background: none; }
    .compact > .tile > strong { font-size: 15px; line-height: 20px; }
    .compact > .tile > :is(small, .bar) { display: none; }
    .trailing { margin-left: auto; text-align: right; }

    @media (max-width: 720px) {
      .summary.compact { display: grid; grid-template-columns: minmax(0, 1fr) auto; gap: 6px 12px; }
      .compact > :is(.context, .grid) { grid-column: 1 / -1; }
      .compact.no-title > .grid { grid-column: 1; }
      .compact > .trailing { grid-area: 1 / 2; }
      .compact > .tile:first-child { padding-left: 0; border-left: 0; }
    }
    @media (max-width: 480px) {
      .grid:not(.compact) { grid-template-columns: repeat(2, minmax(0, 1fr)); gap: 6px; }
      .grid:not(.compact) > .tile { min-height: 52px; }
      .grid:not(.compact) > .tile > strong { font-size: 18px; }
      .context-field { width: 50%; }
      .context-field:nth-child(even) { border-right: 0; }
    }
  `;

  // The null check is needed because typeof null is "object" too; arrays also pass.
  const isRecord = (value: unknown): value is object => typeof value === 'object' && value !== null;

  // Only null and undefined become an empty string: 0 gives "0" and false gives "false".
  function text(value: unknown): string {
    try {
      return value === null || value === undefined ? '' : String(value);
    } catch {
      // An object that can't say what it is.
      return '';
    }
  }

  // Replaces in a single pass, so the ampersand of an entity just written isn't escaped again. The
  // result fits element text as well as a quoted attribute.
  const escaped = (value: unknown): string => text(value).replace(/[&<>"']/g, (char) => ENTITIES[char]);

  // Null and an empty string count as 0, true as 1. Other types give NaN without reaching Number,
  // which would throw on a symbol and turn [5] into 5.
  const toNumber = (value: unknown): number =>
    value === null || ['number', 'string', 'boolean'].includes(typeof value) ? Number(value) : NaN;

  // The result goes into class names unescaped, which works because it always comes from the list
  // and never from the model.
  const oneOf = (list: string[], value: unknown): string =>
    list.includes(value as string) ? (value as string) : list[0];

  // Content has to be a string already: null would not equal the empty string and would leave an
  // empty element behind.
  const element = (tag: string, classes: string, content: unknown): string =>
    content === '' ? '' : `<${tag} class="${classes}">${escaped(content)}</${tag}>`;

  // An event is either a bare name or an object with a name; an empty result means the item can't
  // be pressed. Both tile and report ask here, so what is drawn as a button is also what gets
  // reported.
  function eventName(item: SummaryItem | null | undefined): string {
    const event = item?.event;
    const name = isRecord(event) ? event.name : event;
    return typeof name === 'string' ? name : '';
  }

  // A ratio with value 3 and total "10" shows "3/10". If the value is text or the total is no
  // finite number, the value stands alone.
  function shownValue(item: SummaryItem): string {
    const total = toNumber(item.total);
    const isRatio = item.kind === 'ratio' && typeof item.value === 'number' && Number.isFinite(total);
    return isRatio ? `${item.value}/${total}` : text(item.value);
  }

  // A numericValue goes before the shown value, so a ratio whose value is text can still have a
  // bar. 3 of 4 gives 75%, 12 of 10 is held at 100%, and a negative value at 0%. A total of 0 or
  // less draws no bar, which also avoids dividing by zero.
  function bar(item: SummaryItem): string {
    const total = toNumber(item.total);
    const value = toNumber(item.numericValue ?? (typeof item.value === 'number' ? item.value : undefined));
    if (item.kind !== 'ratio' || !Number.isFinite(total) || total <= 0 || !Number.isFinite(value)) return '';
    const share = Math.min(100, Math.max(0, (value / total) * 100));
    return `<span class="bar"><i style="width: ${share}%"></i></span>`;
  }

  // The index is the place in model.items, not among the drawn tiles: in [null, A] nothing is
  // drawn for the first, and A still carries 1. Filtering the items beforehand would make presses
  // report the wrong one.
  function tile(item: SummaryItem | null, index: number): string {
    if (!isRecord(item)) return '';
    const [open, close] = eventName(item)
      ? [`button type="button" data-index="${index}"`, 'button']
      : ['article', 'article'];
    const { detail } = item;
    const hasDetail = (typeof detail === 'string' || typeof detail === 'number') && detail;
    return `<${open} class="tile ${oneOf(TONES, item.color)} ${oneOf(KINDS, item.kind)}">
      <span>${escaped(item.label)}</span><strong>${escaped(shownValue(item))}</strong>
      ${hasDetail ? `<small>${escaped(detail)}</small>` : ''}${bar(item)}</${close}>`;
  }

  function contextStrip(fields: (SummaryContextField | null)[]): string {
    // An empty string or 0 is still a value and keeps its field; only null and undefined drop it.
    const isSet = (value: unknown) => value !== null && value !== undefined;
    const drawn = fields
      .filter((field) => isRecord(field) && isSet(field.label) && isSet(field.value))
      .map(
        (field) =>
          `<div class="context-field ${oneOf(TONES, field!.color)}"><span>${escaped(field!.label)}</span>` +
          `<strong>${escaped(field!.value)}</strong></div>`,
      );
    return drawn.length ? `<div class="context">${drawn.join('')}</div>` : '';
  }

  function card(model: SummaryModel): string {
    const density = model.density === 'compact' ? 'compact' : 'default';
    const isCompact = density === 'compact';
    const position = oneOf(['header', 'start', 'end'], model.descriptionPosition);
    const title = text(model.title);
    const description = text(model.description);
    // Only the compact card puts a description behind the grid; otherwise "end" is treated like
    // "header" and follows the title.
    const isTrailing = isCompact && position === 'end';

    const descriptionAt = (here: boolean) => (here ? element('p', 'description', description) : '');
    // Without a title an empty span takes its place, so that space-between still pushes a
    // description that follows it to the far side.
    const header =
      title || (description && !isTrailing)
        ? `<header>${descriptionAt(position === 'start')}` +
          (element('h2', 'title', title) || '<span></span>') +
          `${descriptionAt(isCompact ? position === 'header' : position !== 'start')}</header>`
        : '';
    const items = Array.isArray(model.items) ? model.items : [];
    const context = Array.isArray(model.context) ? model.context : [];
    return `<section part="card" class="summary ${density}${title ? '' : ' no-title'}" aria-label="${escaped(title)}">
      ${header}${contextStrip(context)}
      <div class="grid ${density}">${items.map(tile).join('')}</div>
      ${isTrailing ? element('p', 'description trailing', description) : ''}</section>`;
  }

  /** Live values come while somebody presses a tile, or walks through them with the keyboard: what is there stays. */
  function update(old: ParentNode & { innerHTML: string }, now: Element): void {
    // Both lists are copied because children is live: append and replaceWith below move elements
    // out of one tree into the other, and the loop would skip some.
    const before = [...old.children];
    const after = [...now.children];
    // Where either side has no child elements, the content is swapped as a whole, and only if it
    // differs. The first drawing into an empty shadow root ends here. Past this point only
    // elements are compared, so the markup must not put changing text beside child elements.
    if (!before.length || !after.length) {
      if (old.innerHTML !== now.innerHTML) old.innerHTML = now.innerHTML;
      return;
    }
    after.forEach((element, index) => {
      const known = before[index];
      // Elements are matched by position, not by item. An item that gains an event turns from
      // article to button, and a tag can't be changed in place, so the new element moves in whole.
      if (known?.tagName !== element.tagName) {
        if (known) known.replaceWith(element);
        else old.append(element);
        return;
      }
      for (const name of known.getAttributeNames())
        if (!element.hasAttribute(name)) known.removeAttribute(name);
      for (const name of element.getAttributeNames()) known.setAttribute(name, element.getAttribute(name)!);
      update(known, element);
    });
    // With five tiles before and three now, the last two go; if there are more now, the slice is
    // empty.
    for (const element of before.slice(after.length)) element.remove();
  }

  class SummaryElement extends HTMLElement {
    /**
     * Kept by reference: a change within the object shows only once the model is set again. Null
     * is drawn as a card without items.
     */
    declare _model: SummaryModel | null;

    static get observedAttributes(): string[] {
      return ['lang'];
    }

    /**
     * The shadow root has to exist before the first render, and has to be open, since render
     * reaches it through this.shadowRoot.
     */
    constructor() {
      super();
      this.attachShadow({ mode: 'open' });
      this._model = null;
    }

    get model(): SummaryModel | null {
      return this._model;
    }

    /**
     * Anything but an object clears the card. Setting the same object again draws it anew, and it
     * works before the element is in a document.
     */
    set model(model: unknown) {
      this._model = isRecord(model) ? model : null;
      this.render();
    }

    /**
     * A lang attribute already in the markup leads here right after the constructor, while the
     * model is still null, so an empty card is drawn first.
     */
    attributeChangedCallback(): void {
      this.render();
    }

    /**
     * The element itself is the listener, so connecting it again adds no second one and a press
     * isn't reported twice. Listening on the root also covers tiles that update puts in later.
     */
    connectedCallback(): void {
      this.shadowRoot!.addEventListener('click', this);
    }

    handleEvent(event: Event): void {
      // The click may land on the label or value within the button, hence the climb. Tiles drawn
      // as articles have no index and end here.
      const button = (event.target as Element).closest('button[data-index]');
      if (button) this.report(Number(button.getAttribute('data-index')));
    }

    render(): void {
      const now = document.createElement('div');
      now.innerHTML = `<style>${STYLE}</style>${card(this._model ?? {})}`;
      update(this.shadowRoot!, now);
    }

    report(index: number): void {
      const items = this._model?.items;
      const item = Array.isArray(items) ? items[index] : null;
      const name = eventName(item);
      if (!item || !name) return;
      // The event's own payload goes first, then the item's, then null; a payload of 0 or false is
      // kept.
      const payload = (isRecord(item.event) ? item.event.payload : null) ?? item.payload ?? null;
      // An id of 5 is sent as "5", a missing one as null.
      const detail = { id: item.id === null || item.id === undefined ? null : text(item.id), name, payload };
      this.dispatchEvent(new CustomEvent('vesk-summary-event', { bubbles: true, composed: true, detail }));
    }
  }

  // Has to come last: elements already in the document are upgraded at once, and their constructor
  // and render use what is declared above.
  customElements.define(TAG, SummaryElement);
}
