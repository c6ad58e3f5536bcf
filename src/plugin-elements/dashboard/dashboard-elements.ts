/*
 * Registers five custom elements and their style sheet from within one function, which needs
 * nothing from this module but types. Header, tabs and table hold no data: they turn clicks on the
 * page's own markup into bubbling events. The dialog and the map keep a model and draw from it. In
 * the map, models, controls and chosen nodes change the state, and draw() then rebuilds drawing,
 * buttons and legend, while the visible section outlives redraws as long as size and nodes stay
 * the same. Dragging merely moves that section.
 */
import type {
  DeviceDialogModel,
  NetworkMapAction,
  NetworkMapDrag,
  NetworkMapEdge,
  NetworkMapEndpoint,
  NetworkMapInput,
  NetworkMapLegendItem,
  NetworkMapModel,
  NetworkMapNode,
  NetworkMapView,
} from './network-map-model';

/**
 * Defines what plugins build their pages of: header, tabs, device table, network map and dialog. The routine's text is
 * written into their documents: nothing in here may come from outside, and no syntax that the build turns into a helper.
 * Elements listen with themselves as the listener, so that one which is moved in its page hears everything once.
 */
export function defineDashboardElements(): void {
  // Registering a name twice would throw. The header can stand for all five, since they are
  // registered together at the end, and leaving here also keeps the style sheet from being added
  // again.
  if (customElements.get('vesk-dashboard-header')) return;

  const ACCENT = 'var(--primary-icon-color)';
  // tint(42) gives the accent colour at 42 % with the rest transparent, so whatever lies behind
  // shows through.
  const tint = (percent: number, colour = ACCENT) => `color-mix(in srgb, ${colour} ${percent}%, transparent)`;

  /** A drawing of lines as the value of a mask. */
  const sign = (path: string) =>
    `url("data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 24 24' fill='none' stroke='%23000' stroke-width='2' stroke-linecap='round'%3E%3Cpath d='${path}'/%3E%3C/svg%3E")`;

  // ——— look

  /** The dialog's box, in its shadow root and for pages that draw one of their own in it. */
  const dialogStyle = (within: string) => `
    ${within}.dialog-shell { box-sizing: border-box; width: min(680px, 100%); max-height: min(88vh, 820px); overflow: auto; border: 1px solid var(--separator-color); border-radius: 14px; background: var(--secondary-background); color: var(--primary-color); box-shadow: 0 24px 64px var(--shadow-strong); }
    ${within}.dialog-head { display: flex; align-items: center; justify-content: space-between; gap: 12px; padding: 12px 12px 12px 16px; border-bottom: 1px solid var(--separator-color); }
    ${within}.dialog-head[hidden] { display: none; }
    ${within}.dialog-title { min-width: 0; margin: 0; font: inherit; font-size: 16px; line-height: 20px; font-weight: 550; overflow-wrap: anywhere; }
    ${within}.dialog-close { position: relative; flex: none; width: 32px; height: 32px; padding: 0; border: 0; border-radius: 8px; background: none; color: var(--primary-shaded-color); font: inherit; font-size: 20px; line-height: 32px; cursor: pointer; }
    ${within}.dialog-close::before { position: absolute; inset: -6px; content: ''; }
    ${within}.dialog-close:focus-visible { outline: 2px solid ${ACCENT}; outline-offset: 2px; }
    @media (hover: hover) { ${within}.dialog-close:hover { background: var(--third-background); color: var(--primary-color); } }
    @media (max-width: 620px) {
      ${within}.dialog-shell { max-height: 88dvh; border-radius: 14px 14px 8px 8px; }
    }
  `;

  // Header, tabs, table and map have no shadow root, so their look must come from the document.
  // The selectors begin with the elements' tags to leave the rest of the page alone, and the
  // colours are custom properties that the page has to define. The dialog's z-index of 100010
  // exceeds the full-screen map's 100000, so that it covers such a map within the same stacking
  // context.
  const STYLE = `
    vesk-dashboard-header { box-sizing: border-box; display: flex; align-items: center; gap: 12px; min-height: 48px; padding: 7px 12px; border: 1px solid var(--separator-color); border-radius: 11px; background: var(--secondary-background); color: var(--primary-color); }
    vesk-dashboard-header [data-dashboard-title] { margin: 0; font-size: 16px; line-height: 20px; font-weight: 550; }
    vesk-dashboard-header [data-dashboard-context] { display: flex; min-width: 0; }
    vesk-dashboard-header [data-context-item] { min-width: 0; padding: 0 12px; border-left: 1px solid var(--separator-color); }
    vesk-dashboard-header [data-context-label] { display: block; color: var(--primary-shaded-color); font-size: 10px; line-height: 13px; white-space: nowrap; }
    vesk-dashboard-header [data-context-value] { display: block; overflow: hidden; font-size: 12px; line-height: 16px; font-variant-numeric: tabular-nums; text-overflow: ellipsis; white-space: nowrap; }
    vesk-dashboard-header [data-dashboard-actions] { display: flex; flex-wrap: wrap; gap: 7px; margin-left: auto; }
    vesk-dashboard-header button { min-height: 32px; padding: 0 12px; border: 1px solid var(--separator-color); border-radius: 8px; background: var(--third-background); color: inherit; font: inherit; font-size: 11px; white-space: nowrap; cursor: pointer; }
    vesk-dashboard-header button.primary { border-color: ${ACCENT}; background: ${ACCENT}; color: var(--button-active-color); font-weight: 550; }
    vesk-dashboard-header button:disabled { opacity: 0.45; cursor: default; }

    vesk-dashboard-tabs { box-sizing: border-box; display: flex; justify-self: start; align-self: flex-start; gap: 4px; width: fit-content; max-width: 100%; padding: 4px; overflow-x: auto; scrollbar-width: thin; border-radius: 10px; background: var(--third-background); }
    vesk-dashboard-tabs [role="tab"] { flex: none; min-height: 34px; padding: 0 14px; border: 1px solid transparent; border-radius: 7px; background: transparent; color: var(--primary-shaded-color); font: inherit; font-size: 12px; white-space: nowrap; cursor: pointer; }
    vesk-dashboard-tabs [role="tab"][aria-selected="true"] { border-color: ${tint(42)}; background: ${tint(17)}; color: ${ACCENT}; }

    vesk-device-table { display: block; overflow: hidden; border: 1px solid var(--separator-color); border-radius: 11px; background: var(--secondary-background); color: var(--primary-color); }
    vesk-device-table [data-table-scroll] { overflow: auto; }
    vesk-device-table table { width: 100%; border-collapse: collapse; font-size: 12px; text-align: left; }
    vesk-device-table :is(th, td) { padding: 9px 12px; border-bottom: 1px solid var(--separator-color); white-space: nowrap; }
    vesk-device-table th { color: var(--primary-shaded-color); font-size: 11px; font-weight: 450; }
    vesk-device-table tbody tr:last-child > * { border-bottom: 0; }
    vesk-device-table :is(th, td) small { display: block; color: var(--primary-shaded-color); font-size: 10px; line-height: 13px; }
    vesk-device-table tbody tr { cursor: pointer; }
    @media (hover: hover) { vesk-device-table tbody tr:hover { background: ${tint(8)}; } }
    vesk-device-table tbody tr[aria-selected="true"] { background: ${tint(13)}; }
    vesk-device-table [data-tone="success"] { color: var(--primary-success-color); }
    vesk-device-table [data-tone="warning"] { color: var(--status-grid-warn); }
    vesk-device-table [data-tone="danger"] { color: var(--error-color); }
    vesk-device-table [data-tone="info"] { color: ${ACCENT}; }

    vesk-device-dialog { display: none; }
    vesk-device-dialog[open] { position: fixed; z-index: 100010; inset: 0; box-sizing: border-box; display: grid; place-items: center; padding: 20px; background: var(--dialog-backdrop); backdrop-filter: blur(3px); }
    ${dialogStyle('vesk-device-dialog ')}

    vesk-network-map { box-sizing: border-box; display: block; overflow: hidden; border: 1px solid var(--separator-color); border-radius: 11px; background: var(--secondary-background); color: var(--primary-color); }
    vesk-network-map.network-map-fullscreen { position: fixed; z-index: 100000; inset: 0; display: flex; flex-direction: column; padding: 8px; border: 0; border-radius: 0; }
    vesk-network-map [data-map-header] { display: flex; flex: none; align-items: center; justify-content: space-between; gap: 12px; box-sizing: border-box; min-height: 38px; padding: 6px 12px; border-bottom: 1px solid var(--separator-color); }
    vesk-network-map [data-map-title] { margin: 0; font-size: 14px; line-height: 18px; font-weight: 550; }
    vesk-network-map [data-map-footer] { flex: none; padding: 6px 12px; border-top: 1px solid var(--separator-color); color: var(--primary-shaded-color); font-size: 10px; }
    vesk-network-map [data-map-scene] { position: relative; height: 440px; overflow: hidden; border-radius: 8px; background: radial-gradient(${tint(16, 'var(--primary-shaded-color)')} 1px, transparent 1px) 0 0 / 20px 20px var(--primary-background); touch-action: none; }
    vesk-network-map.network-map-fullscreen [data-map-scene] { flex: 1; height: auto; min-height: 0; }
    @media (min-width: 1600px) { vesk-network-map:not(.network-map-fullscreen) [data-map-scene] { height: 500px; } }
    @media (max-width: 620px) { vesk-network-map:not(.network-map-fullscreen) [data-map-scene] { height: 340px; } }
    vesk-network-map [data-network-svg] { position: absolute; inset: 0; display: block; width: 100%; height: 100%; cursor: grab; user-select: none; -webkit-user-select: none; }
    vesk-network-map [data-network-svg][hidden] { display: none; }
    vesk-network-map .map-dragging [data-network-svg] { cursor: grabbing; }
    vesk-network-map [data-map-empty] { position: absolute; inset: 0; display: grid; place-items: center; padding: 16px; color: var(--primary-shaded-color); font-size: 13px; text-align: center; pointer-events: none; }
    vesk-network-map [data-map-controls] { position: absolute; right: 8px; bottom: 8px; display: flex; gap: 5px; }
    vesk-network-map [data-map-action] { min-width: 32px; min-height: 32px; padding: 0 8px; border: 1px solid var(--separator-color); border-radius: 8px; background: var(--secondary-background); color: inherit; font: inherit; font-size: 14px; line-height: 1; cursor: pointer; }
    vesk-network-map [data-map-action][aria-pressed="true"] { background: ${tint(22)}; background: color-mix(in srgb, ${ACCENT} 22%, var(--secondary-background)); color: ${ACCENT}; }
    /* Few fonts have these two signs. */
    vesk-network-map :is([data-map-action="fit"], [data-map-action="fullscreen"][aria-pressed="false"]) { font-size: 0; }
    vesk-network-map :is([data-map-action="fit"], [data-map-action="fullscreen"][aria-pressed="false"])::before { display: block; width: 18px; height: 18px; margin: auto; background: currentColor; mask: var(--sign) center / contain no-repeat; content: ''; }
    vesk-network-map [data-map-action="fit"] { --sign: ${sign('M12 3v4M12 17v4M3 12h4M17 12h4M7 12a5 5 0 1 0 10 0a5 5 0 1 0-10 0')}; }
    vesk-network-map [data-map-action="fullscreen"] { --sign: ${sign('M4 9V4h5M15 4h5v5M20 15v5h-5M9 20H4v-5')}; }
    vesk-network-map [data-map-legend] { display: flex; flex: none; flex-wrap: wrap; gap: 4px 14px; padding: 7px 12px; color: var(--primary-shaded-color); font-size: 10px; }
    vesk-network-map [data-legend-item] { display: inline-flex; align-items: center; gap: 6px; }
    vesk-network-map [data-legend-mark] { width: 18px; border-top: 2px solid var(--primary-shaded-color); }
    vesk-network-map [data-legend-mark="route"] { border-top: 2px dashed ${ACCENT}; }
    vesk-network-map [data-legend-mark="bus"] { border-color: var(--network-map-bus-color); }
    vesk-network-map [data-legend-mark="wired"] { border-top: 2px dashed var(--status-grid-warn); }
    vesk-network-map [data-legend-mark="good"] { border-color: var(--primary-success-color); }
    vesk-network-map [data-legend-mark="medium"] { border-color: var(--status-grid-warn); }
    vesk-network-map [data-legend-mark="low"] { border-color: var(--network-map-low-color); }
    vesk-network-map [data-legend-mark="unknown"] { border-top-style: dashed; }

    vesk-network-map :is(line, rect, circle) { vector-effect: non-scaling-stroke; }
    vesk-network-map line { stroke: var(--primary-shaded-color); stroke-width: 1.5; stroke-opacity: 0.55; }
    vesk-network-map line[data-kind="route"] { stroke: ${ACCENT}; stroke-width: 2.5; stroke-dasharray: 8 5; stroke-opacity: 0.85; }
    vesk-network-map line[data-kind="bus"] { stroke: var(--network-map-bus-color); stroke-width: 3; stroke-opacity: 0.9; }
    vesk-network-map line[data-kind="wired"] { stroke: var(--status-grid-warn); stroke-width: 2.5; stroke-dasharray: 6 4; stroke-opacity: 0.95; }
    vesk-network-map line[data-quality="good"] { stroke: var(--primary-success-color); stroke-opacity: 0.9; }
    vesk-network-map line[data-quality="medium"] { stroke: var(--status-grid-warn); stroke-opacity: 0.85; }
    vesk-network-map line[data-quality="low"] { stroke: var(--network-map-low-color); stroke-opacity: 0.85; }
    vesk-network-map line[data-quality="unknown"] { stroke: var(--primary-shaded-color); stroke-dasharray: 3 5; stroke-opacity: 0.55; }
    vesk-network-map line.map-highlight { stroke-width: 4; stroke-opacity: 1; filter: brightness(1.15) drop-shadow(0 0 3px ${tint(60)}); }

    vesk-network-map g[data-node-id] { outline: none; cursor: pointer; }
    vesk-network-map g[data-node-id] > rect { fill: var(--secondary-background); stroke: var(--separator-color); stroke-width: 1.6; }
    vesk-network-map g[data-kind="controller"] > rect { fill: var(--button-active-background); stroke: ${ACCENT}; stroke-width: 2.3; }
    vesk-network-map g:is([data-kind="router"], [data-kind="module"]) > rect { fill: var(--third-background); stroke: ${ACCENT}; }
    vesk-network-map g[data-kind="terminal"] > rect { stroke: var(--status-grid-warn); }
    vesk-network-map g[data-state="offline"] > rect { stroke: var(--error-color); stroke-dasharray: 4 3; }
    vesk-network-map g[data-state="asleep"] > rect { stroke: var(--primary-shaded-color); stroke-dasharray: 3 3; }
    vesk-network-map g[data-node-id]:is([aria-selected="true"], :hover, :focus) > rect { stroke: ${ACCENT}; stroke-width: 3; }
    vesk-network-map svg text { fill: var(--primary-color); text-anchor: middle; }
    vesk-network-map .map-glyph { font-size: 12px; font-weight: 600; dominant-baseline: central; }
    vesk-network-map g[data-kind="controller"] > .map-glyph { fill: var(--button-active-color); }
    vesk-network-map :is(.map-name, .map-detail) { paint-order: stroke; stroke: var(--primary-background); stroke-width: 3px; stroke-linejoin: round; }
    vesk-network-map .map-name { font-size: 12px; font-weight: 550; }
    vesk-network-map .map-detail { fill: var(--primary-shaded-color); font-size: 10px; }
    vesk-network-map circle { fill: var(--secondary-background); stroke: var(--status-grid-warn); stroke-width: 1.5; outline: none; }
    vesk-network-map circle:is(:hover, :focus) { fill: ${ACCENT}; }
    vesk-network-map .map-port { font-size: 7px; font-weight: 600; pointer-events: none; }
    vesk-network-map circle:is(:hover, :focus) + .map-port { fill: var(--button-active-color); }

    :is(vesk-dashboard-header, vesk-dashboard-tabs, vesk-network-map) button:focus-visible { outline: 2px solid ${ACCENT}; outline-offset: 2px; }
    vesk-device-table tr:focus-visible { outline: 2px solid ${ACCENT}; }
    :is(vesk-dashboard-tabs button, vesk-device-table tr):focus-visible { outline-offset: -2px; }
    @media (pointer: coarse) {
      vesk-dashboard-header button, vesk-dashboard-tabs [role="tab"] { min-height: 44px; }
      vesk-network-map [data-map-action] { min-width: 44px; min-height: 44px; }
    }
    @media (max-width: 620px) {
      vesk-dashboard-header { flex-wrap: wrap; }
      vesk-dashboard-header [data-dashboard-title] { flex: 1 0 100%; }
      vesk-dashboard-header [data-dashboard-actions] { flex: 1 0 100%; }
      vesk-dashboard-header [data-dashboard-actions] > * { flex: 1; }
      vesk-dashboard-header [data-dashboard-context] { order: 1; flex: 1 0 100%; overflow-x: auto; }
      vesk-dashboard-header [data-context-item] { flex: 1 0 40%; box-sizing: border-box; }
      vesk-dashboard-tabs { width: 100%; }
      vesk-dashboard-tabs [role="tab"] { flex: 1; }
      vesk-device-table table { min-width: 620px; }
      vesk-device-dialog[open] { place-items: end center; padding: 8px; }
    }
  `;

  // A script may run before the document has a head. The elements are registered then too, but
  // without these rules.
  if (document.head) {
    const style = document.createElement('style');
    style.setAttribute('data-vesk-dashboard-styles', 'true');
    style.textContent = STYLE;
    document.head.append(style);
  }

  // ——— shared

  const isRecord = (value: unknown): value is object => typeof value === 'object' && value !== null;

  // Models are written by plugins and may hold anything. What is no array becomes an empty list,
  // and entries that are no objects are dropped: [{ id: 1 }, null, 5] keeps one. The members of
  // the entries left are not checked here.
  const listOf = <T extends object>(value: unknown): T[] =>
    (Array.isArray(value) ? value.filter(isRecord) : []) as T[];

  // Composed events also leave a shadow root that the element may sit in. Listeners run before
  // this returns and may assign a new model or remove the element, so callers should have their
  // state in order first.
  function tell(element: Element, name: string, detail: object): void {
    element.dispatchEvent(new CustomEvent(name, { bubbles: true, composed: true, detail }));
  }

  /** The nearest element at or above the one that was hit, but within this one. */
  function hit<T extends Element = HTMLElement>(element: Element, event: Event, selector: string): T | null {
    const found = event.target instanceof Element ? event.target.closest<T>(selector) : null;
    // closest() climbs on beyond the element and may find a match among its ancestors, for
    // instance when one element is nested in another's markup.
    return found && element.contains(found) ? found : null;
  }

  /** Marks the chosen one among its like. */
  function select(element: Element, selector: string, chosen: Element): void {
    for (const other of element.querySelectorAll(selector)) {
      other.setAttribute('aria-selected', String(other === chosen));
    }
  }

  // ——— header, tabs, table

  class DashboardHeaderElement extends HTMLElement {
    connectedCallback(): void {
      this.addEventListener('click', this);
    }

    handleEvent(event: Event): void {
      const button = hit(this, event, '[data-vesk-action]');
      if (!button) return;
      // The payload is passed on as the attribute's text, without parsing. A missing and an empty
      // attribute both become null.
      const payload = button.getAttribute('data-payload') || null;
      tell(this, 'vesk-dashboard-action', { id: button.getAttribute('data-vesk-action'), payload });
    }
  }

  class DashboardTabsElement extends HTMLElement {
    connectedCallback(): void {
      // A role set by the page wins; a missing or empty one becomes 'tablist'.
      this.setAttribute('role', this.getAttribute('role') || 'tablist');
      this.addEventListener('click', this);
    }

    handleEvent(event: Event): void {
      // A tab without an id is neither marked nor reported, as there would be nothing to report it
      // by.
      const tabs = '[role="tab"][data-tab-id]';
      const tab = hit(this, event, tabs);
      if (!tab) return;
      // The mark moves before the event goes out, so a listener already finds the new choice in
      // the page. Clicking the chosen tab again sends the event again.
      select(this, tabs, tab);
      tell(this, 'vesk-dashboard-tab-change', { id: tab.getAttribute('data-tab-id') });
    }
  }

  class DeviceTableElement extends HTMLElement {
    connectedCallback(): void {
      this.addEventListener('click', this);
    }

    handleEvent(event: Event): void {
      // Rows in the table's head do not count even if they carry an id, nor do rows of the body
      // without one, such as a line of sums.
      const rows = 'tbody tr[data-device-id]';
      const row = hit(this, event, rows);
      if (!row) return;
      select(this, rows, row);
      tell(this, 'vesk-device-select', { id: row.getAttribute('data-device-id') });
    }
  }

  // ——— dialog

  class DeviceDialogElement extends HTMLElement {
    /**
     * Fields are merely declared and get their values in the constructor, so no field syntax ends
     * up in the text of the routine.
     */
    declare _model: DeviceDialogModel;
    /** The pointer went down within the box: a text is being marked, the dialog is not being left. */
    declare _isPressedInside: boolean;

    /**
     * The open attribute is the sole record of whether the dialog shows: the style sheet displays
     * it by that attribute, and the property reads and writes nothing else.
     */
    static get observedAttributes(): string[] {
      return ['open'];
    }

    constructor() {
      super();
      this._model = {};
      this._isPressedInside = false;
    }

    get model(): DeviceDialogModel {
      return this._model;
    }

    set model(value: unknown) {
      const model: DeviceDialogModel = isRecord(value) ? value : {};
      // With the same title and close label nothing is stored or drawn, and the getter goes on
      // returning the earlier object. The same object with a changed title also ends here, because
      // it is compared with itself; its new title appears when the dialog is next opened or
      // closed.
      if (model.title === this._model.title && model.closeLabel === this._model.closeLabel) return;
      this._model = model;
      this.render();
      this.updateTitle();
    }

    get open(): boolean {
      return this.hasAttribute('open');
    }

    set open(on: unknown) {
      // Anything but the boolean true closes, so the text 'false' from a careless caller cannot
      // open the dialog. No event is sent from here.
      this.toggleAttribute('open', on === true);
    }

    showModal(): void {
      this.open = true;
    }

    close(): void {
      this.open = false;
    }

    /**
     * The way out for people, by button, Escape or shade. close() alone is silent, so a page that
     * closes the dialog itself gets no event back. The attribute is gone before the event is sent,
     * and a listener may open the dialog again.
     */
    dismiss(): void {
      this.close();
      tell(this, 'vesk-device-dialog-close', {});
    }

    connectedCallback(): void {
      for (const name of ['keydown', 'pointerdown', 'click']) this.addEventListener(name, this);
      this.render();
    }

    attributeChangedCallback(): void {
      // Titles are read again whenever the dialog opens or closes, which picks up changes made
      // within the stored model.
      this.updateTitle();
    }

    render(): void {
      // The box is built once, on the first connection, since attachShadow() throws when called
      // again. A model assigned earlier waits in _model until the updateTitle() below.
      if (!this.isConnected || this.shadowRoot) return;
      const root = this.attachShadow({ mode: 'open' });
      root.innerHTML =
        `<style>${dialogStyle('')}</style>` +
        '<section class="dialog-shell" role="dialog" aria-modal="true" aria-labelledby="title">' +
        '<div class="dialog-head"><h2 class="dialog-title" id="title"></h2>' +
        '<button class="dialog-close" type="button">×</button></div><slot></slot></section>';
      // This click travels on to the dialog's own handler, which finds the dialog closed already
      // and returns. Hence a single event.
      root.querySelector('button')!.addEventListener('click', () => this.dismiss());
      this.updateTitle();
    }

    updateTitle(): void {
      const root = this.shadowRoot;
      if (!root) return;
      const title = this._model.title || '';
      // Set as text and not as markup, so a title such as '<Lamp>' is shown as it was written.
      root.querySelector('h2')!.textContent = title;
      // Without a title the whole head goes, close button included. Escape and a click on the
      // shade still work.
      root.querySelector<HTMLElement>('.dialog-head')!.hidden = !title;
      root.querySelector('button')!.setAttribute('aria-label', this._model.closeLabel || 'Закрыть');
    }

    handleEvent(event: Event): void {
      // A closed dialog must let Escape pass to whatever else listens for it.
      if (!this.open) return;
      // For a listener on the dialog, event.target is the dialog even if the box in its shadow
      // root was hit. The first entry of the composed path is the real target, so it equals the
      // dialog only for the shade.
      const isBackdrop = event.composedPath()[0] === this;
      if (event.type === 'pointerdown') {
        this._isPressedInside = !isBackdrop;
      } else if (event.type === 'keydown') {
        if ((event as KeyboardEvent).key !== 'Escape') return;
        // What lies below, a full-screen map for one, stays as it is.
        event.stopPropagation();
        this.dismiss();
      } else {
        // When text is marked from the box out to the shade, the browser sends the click to the
        // dialog as their common ancestor. The remembered press rules this click out. It is
        // forgotten right after, so that the next click is judged by itself.
        if (isBackdrop && !this._isPressedInside) this.dismiss();
        this._isPressedInside = false;
      }
    }
  }

  // ——— network map

  interface Point {
    x: number;
    y: number;
  }

  // The values in these four lists end up in data attributes that the style sheet selects by. One
  // added here looks like the default until it has a rule there.
  const NODE_KINDS = ['controller', 'router', 'device', 'module', 'bus', 'terminal'];
  const STATES = ['online', 'offline', 'asleep', 'unknown'];
  const EDGE_KINDS = ['neighbor', 'route', 'bus', 'wired'];
  const QUALITIES = ['good', 'medium', 'low', 'unknown'];
  const NODE = '[data-node-id]';
  const ACTION = 'button[data-map-action]';
  const FULLSCREEN = 'network-map-fullscreen';
  // About 137.5°. Turning by this angle from node to node keeps successive nodes from lining up in
  // rays.
  const GOLDEN_ANGLE = Math.PI * (3 - Math.sqrt(5));
  // The terminal's box reaches 18 from its centre and a port has a radius of 7, so the port on top
  // clears the box by 3.
  const PORT_DISTANCE = 28;

  // The comparison is exact, so 'Good' is not 'good'. Whatever is not listed becomes the fallback,
  // and no foreign value gets into the attributes made from it.
  const oneOf = (list: string[], value: unknown, otherwise: string): string =>
    list.includes(value as string) ? (value as string) : otherwise;

  const joined = (...parts: unknown[]): string => parts.filter(Boolean).join(' · ');

  // SVG elements need their namespace, or they would not be drawn. An undefined value leaves the
  // attribute out, whereas '' sets it empty and false writes 'false'. Strings among the children
  // become text nodes, so labels are not read as markup.
  function svg(
    tag: string,
    attributes: Record<string, unknown>,
    ...children: (Element | string)[]
  ): SVGElement {
    const element = document.createElementNS('http://www.w3.org/2000/svg', tag);
    for (const [name, value] of Object.entries(attributes)) {
      if (value !== undefined) element.setAttribute(name, String(value));
    }
    element.append(...children);
    return element;
  }

  const label = (className: string, y: number, text: unknown, x = 0): SVGElement =>
    svg('text', { class: className, x, y }, String(text));

  // 0 is a valid id; undefined, null and '' are not, and nodes with those are left out of the
  // drawing and of presses.
  const hasId = (node: NetworkMapNode): boolean =>
    node.id !== undefined && node.id !== null && node.id !== '';

  const nodesOf = (model: NetworkMapModel): NetworkMapNode[] =>
    listOf<NetworkMapNode>(model.nodes).filter(hasId);

  // Zero and what is no number give the fallback, everything else is at least 100: 'wide' becomes
  // 1000 where that is the fallback, '800' becomes 800, and 40 becomes 100.
  function sizeOf(value: unknown, otherwise: number): number {
    const size = Number(value);
    return Math.max(100, Number.isFinite(size) && size ? size : otherwise);
  }

  /** Nodes without a place lie on a spiral, the first one in the middle. */
  function layOut(nodes: NetworkMapNode[], width: number, height: number): Map<string, Point> {
    const places = new Map<string, Point>();
    nodes.forEach((node, index) => {
      const angle = index * GOLDEN_ANGLE;
      // The square root spreads the nodes evenly over the area instead of crowding the middle. The
      // share stays below 0.38, so they keep off the edges. For the first of three nodes in 1000 ×
      // 600 it is 0.155, which puts the node at 655.1, 300.
      const share = 0.38 * Math.sqrt((index + 0.5) / Math.max(1, nodes.length));
      // x and y are decided separately, so a node may fix just one of them; numbers given as text
      // do not count. Places are stored under the id as text: nodes 1 and '1' share one entry, and
      // the later one sets the place for both.
      places.set(String(node.id), {
        x: Number.isFinite(node.x) ? node.x! : width / 2 + Math.cos(angle) * width * share,
        y: Number.isFinite(node.y) ? node.y! : height / 2 + Math.sin(angle) * height * share,
      });
    });
    return places;
  }

  function fit(key: string, places: Point[], width: number, height: number): NetworkMapView {
    // Nodes at x = 0 and x = 90 in an area of 1000 × 600 get a margin of 72. Their view is 90 +
    // 144 = 234 wide and centred on 45, so it begins at -72. Without nodes the view covers the
    // whole area and the margin.
    const margin = Math.max(48, 0.12 * Math.min(width, height));
    const xs = places.length ? places.map(({ x }) => x) : [0, width];
    const ys = places.length ? places.map(({ y }) => y) : [0, height];
    const [left, right, top, bottom] = [Math.min(...xs), Math.max(...xs), Math.min(...ys), Math.max(...ys)];
    const viewWidth = Math.max(100, right - left + 2 * margin);
    const viewHeight = Math.max(100, bottom - top + 2 * margin);
    const [x, y] = [(left + right - viewWidth) / 2, (top + bottom - viewHeight) / 2];
    return { key, x, y, width: viewWidth, height: viewHeight };
  }

  /** Ports stand round their terminal like hours, the first one on top. */
  function portOf(place: Point, index: number, count: number): Point {
    // Three ports stand at -90°, 30° and 150°. Both the circles and the ends of the links are
    // placed by this function, so they meet.
    const angle = -Math.PI / 2 + (index * 2 * Math.PI) / Math.max(1, count);
    return { x: place.x + PORT_DISTANCE * Math.cos(angle), y: place.y + PORT_DISTANCE * Math.sin(angle) };
  }

  function portsOf(node: NetworkMapNode): SVGElement[] {
    const inputs = listOf<NetworkMapInput>(node.inputs);
    return inputs.flatMap((input, index) => {
      const { x, y } = portOf({ x: 0, y: 0 }, index, inputs.length);
      // A port repeats its terminal's node id. The nearest element with an id is then the port
      // itself, and a press finds node and input in one place.
      const attributes = {
        cx: x,
        cy: y,
        r: 7,
        'data-node-id': node.id,
        'data-terminal-input': input.number,
        role: 'button',
        tabindex: 0,
        'aria-label': input.label || input.number,
      };
      // The number has to follow its circle directly, because the style sheet recolours it through
      // the sibling selector when the circle is hovered or focused.
      return [svg('circle', attributes), label('map-port', y + 3, input.number, x)];
    });
  }

  /** Every drawing replaces the last: the keyboard stays where it was. */
  function focusedPart(map: Element): string | null {
    // Describes the focused part by a selector that still fits after redrawing, such as
    // g[data-node-id="2"]. The tag name keeps a terminal and its ports apart, as both carry the
    // node's id. Ids are escaped because they may contain quotes. Focus on any other content gives
    // null and is left alone.
    const active = document.activeElement;
    if (!active || !map.contains(active)) return null;
    const names = ['data-map-action', 'data-node-id', 'data-terminal-input'];
    const known = names.filter((name) => active.hasAttribute(name));
    const matches = known.map((name) => `[${name}="${CSS.escape(active.getAttribute(name)!)}"]`);
    return known.length ? active.localName + matches.join('') : null;
  }

  class NetworkMapElement extends HTMLElement {
    declare _mapModel: NetworkMapModel;
    /**
     * Null means that the next drawing fits the view to the nodes.
     */
    declare _mapView: NetworkMapView | null;
    declare _mapDrag: NetworkMapDrag | null;
    declare _mapConnectMode: boolean;
    declare _mapDisconnectMode: boolean;
    /**
     * The end chosen first while linking or unlinking, or '' while there is none.
     */
    declare _mapPendingNode: NetworkMapEndpoint | '';
    /** A finger or a mouse button is down: what would be pressed stays until it is up. */
    declare _isHeld: boolean;
    /**
     * A model has arrived during a press, and its drawing is still due.
     */
    declare _isOutdated: boolean;
    /**
     * This and _endDrag begin as empty functions, so that disconnectedCallback can call them
     * whether or not something is under way.
     */
    declare _stopWaiting: () => void;
    declare _endDrag: () => void;
    /**
     * Exists once setUp() has run, not right after the element was created.
     */
    declare renderNetworkMap: () => void;

    constructor() {
      super();
      this._mapModel = {};
      this._mapView = null;
      this._mapDrag = null;
      this._mapConnectMode = false;
      this._mapDisconnectMode = false;
      this._mapPendingNode = '';
      this._isHeld = false;
      this._isOutdated = false;
      this._stopWaiting = () => {};
      this._endDrag = () => {};
    }

    /** The page's own parts come after the element's tag: in this turn, or while the page is still being read. */
    connectedCallback(): void {
      // The scene is there when a map is moved or put back after it was set up, and then there is
      // nothing to wait for.
      if (this.querySelector('[data-map-scene]')) {
        this.setUp();
        return;
      }
      // Whichever comes first, timer, end of parsing or appearance of the scene, ends the other
      // waits. Otherwise setUp() could run several times for one connection.
      const begin = () => {
        this._stopWaiting();
        this.setUp();
      };
      const timer = setTimeout(() => {
        // The timer only shows that this turn is over. While the parser is still at work the
        // children may be missing, so the wait goes on until the document has been read.
        if (document.readyState === 'loading') document.addEventListener('DOMContentLoaded', begin);
        else begin();
      });
      // A long document need not be read to its end: as soon as the page's own scene turns up, the
      // map starts.
      const observer = new MutationObserver(() => {
        if (this.querySelector('[data-map-scene]')) begin();
      });
      observer.observe(this, { childList: true, subtree: true });
      this._stopWaiting = () => {
        clearTimeout(timer);
        observer.disconnect();
        document.removeEventListener('DOMContentLoaded', begin);
      };
    }

    disconnectedCallback(): void {
      this._stopWaiting();
      this._endDrag();
      // A listener left on the document would keep the removed map alive and let Escape switch its
      // full screen. The class stays, and setUp() listens again if the map comes back.
      document.removeEventListener('keydown', this);
    }

    setUp(): void {
      // Before the set-up no accessor exists, so a model assigned by the page is a plain property
      // of the element, and its value is taken over here. After a move the accessor from last time
      // is found instead; it has no 'value', and _mapModel is already current.
      const given = Object.getOwnPropertyDescriptor(this, 'model');
      if (given && 'value' in given) this._mapModel = isRecord(given.value) ? given.value : {};
      // Must be configurable, because setUp() runs again on each reconnection and defining it once
      // more would otherwise throw.
      Object.defineProperty(this, 'model', {
        configurable: true,
        enumerable: true,
        get: () => this._mapModel,
        set: (value: unknown) => {
          this._mapModel = isRecord(value) ? value : {};
          // Redrawing now would remove the element being pressed, and its click would be lost. The
          // model is stored at once, the drawing follows after the release.
          if (this._isHeld) this._isOutdated = true;
          else this.draw();
        },
      });
      // For pages that change the model in place, which the setter cannot notice. It draws at
      // once, even during a press.
      this.renderNetworkMap = () => this.draw();

      const scene = this.piece('scene', this);
      this.piece('controls', scene);
      for (const name of ['click', 'keydown', 'pointerover', 'pointerout', 'focusin', 'focusout']) {
        this.addEventListener(name, this);
      }
      // Where pointer events come, the mouse event for the same press is suppressed in
      // startDrag(); mousedown serves where they do not.
      for (const name of ['pointerdown', 'mousedown']) scene.addEventListener(name, this);
      // A map that was removed in full screen still has the class but has lost its Escape
      // listener.
      if (this.classList.contains(FULLSCREEN)) document.addEventListener('keydown', this);
      this.draw();
    }

    /** The page's own part of that name, or a new one at the end of `parent`. */
    piece(name: string, parent: Element): HTMLElement {
      // The search covers the whole map and not just the parent, so a page may put its controls or
      // legend wherever it likes inside.
      const found = this.querySelector<HTMLElement>(`[data-map-${name}]`);
      if (found) return found;
      const made = document.createElement('div');
      made.setAttribute(`data-map-${name}`, '');
      parent.append(made);
      return made;
    }

    handleEvent(event: Event): void {
      // The same object listens on the map and, in full screen, on the document; currentTarget
      // tells which of the two is calling. That listener goes when full screen ends, so toggling
      // means leaving here.
      if (event.currentTarget === document) {
        if ((event as KeyboardEvent).key === 'Escape') this.toggleFullscreen();
      } else if (event.type === 'click') {
        this.press(event);
      } else if (event.type === 'keydown') {
        // Nodes and ports are no real buttons, so Enter and Space must be translated for them. The
        // controls are left out, since the browser turns keys on a button into clicks itself.
        const isPressed = ['Enter', ' '].includes((event as KeyboardEvent).key) && hit(this, event, NODE);
        if (!isPressed) return;
        // Keeps Space from scrolling the page.
        event.preventDefault();
        this.press(event);
      } else if (event.type === 'pointerdown' || event.type === 'mousedown') {
        // Comes before the drag is considered, because a press on a node starts no drag but still
        // has to keep the node in place.
        if (event.type === 'pointerdown') this.hold();
        this.startDrag(event as PointerEvent);
      } else if (event.type.startsWith('pointer') || event.type.startsWith('focus')) {
        this.follow(event as PointerEvent);
      }
    }

    // ——— drawing

    draw(): void {
      this._isOutdated = false;
      const model = this._mapModel;
      const nodes = nodesOf(model);
      const [width, height] = [sizeOf(model.width, 1000), sizeOf(model.height, 600)];
      const places = layOut(nodes, width, height);
      // Takes in what the layout depends on: size, ids and given places. New labels, states or
      // links leave the key equal and the user's zoom and position untouched, while an added or
      // moved node leads to a fresh fit.
      const key = JSON.stringify([width, height, nodes.map(({ id, x, y }) => [id, x, y])]);
      if (this._mapView?.key !== key) this._mapView = fit(key, [...places.values()], width, height);

      // Has to be read before the old drawing is removed, since the focus is lost along with the
      // focused element.
      const focused = focusedPart(this);
      const scene = this.piece('scene', this);
      scene.querySelector('[data-network-svg]')?.remove();
      scene.querySelector('[data-map-empty]')?.remove();
      // SVG paints in the order of its elements. The links come first, so that the nodes cover
      // their ends.
      const drawing = svg(
        'svg',
        {
          'data-network-svg': '',
          role: 'group',
          'aria-label': model.ariaLabel || model.title || 'Network map',
          hidden: nodes.length ? undefined : '',
        },
        svg('g', { 'aria-hidden': 'true' }, ...this.links(nodes, places)),
        ...nodes.map((node) => this.node(node, places.get(String(node.id))!)),
      );
      // Put before the controls, which are positioned as well and would otherwise lie beneath the
      // drawing.
      scene.prepend(drawing);
      if (!nodes.length) {
        const empty = document.createElement('div');
        empty.setAttribute('data-map-empty', '');
        empty.textContent = model.emptyLabel || '';
        scene.prepend(empty);
      }
      this.showView();
      this.drawControls();
      this.drawLegend();
      // Focusing the new element also fires focusin, which highlights its links in the new
      // drawing. If the node no longer exists, nothing is focused.
      if (focused) this.querySelector<HTMLElement | SVGElement>(focused)?.focus({ preventScroll: true });
    }

    /**
     * Changes one attribute and leaves all elements in place, which makes it cheap enough for each
     * movement of a drag. draw() must have set the view before.
     */
    showView(): void {
      const { x, y, width, height } = this._mapView!;
      this.querySelector('[data-network-svg]')?.setAttribute('viewBox', `${x} ${y} ${width} ${height}`);
    }

    links(nodes: NetworkMapNode[], places: Map<string, Point>): SVGElement[] {
      const end = (id: unknown, input: unknown): Point | undefined => {
        const place = places.get(String(id));
        const node = nodes.find((other) => String(other.id) === String(id));
        const inputs = listOf<NetworkMapInput>(node?.inputs);
        // For a terminal with inputs 1, 2 and 3, input 2 gives index 1 and so the port at 30°. An
        // end without an input, with input 0 or with an unknown one goes to the node's centre
        // instead.
        const index = Number(input) ? inputs.findIndex(({ number }) => Number(number) === Number(input)) : -1;
        return place && index >= 0 ? portOf(place, index, inputs.length) : place;
      };
      return listOf<NetworkMapEdge>(this._mapModel.edges).flatMap((edge) => {
        const from = end(edge.source, edge.sourceInput);
        const to = end(edge.target, edge.targetInput);
        // A link to a node that is not in the model has no place to end at and is left out.
        if (!from || !to) return [];
        const attributes = {
          x1: from.x,
          y1: from.y,
          x2: to.x,
          y2: to.y,
          'data-source': edge.source,
          'data-target': edge.target,
          'data-kind': oneOf(EDGE_KINDS, edge.kind, 'neighbor'),
          'data-quality': edge.quality ? oneOf(QUALITIES, edge.quality, 'unknown') : undefined,
        };
        return [svg('line', attributes, svg('title', {}, edge.label || ''))];
      });
    }

    node(node: NetworkMapNode, place: Point): SVGElement {
      const kind = oneOf(NODE_KINDS, node.kind, 'device');
      const name = node.label || String(node.id);
      const glyph = node.glyph || (kind === 'controller' ? 'C' : kind === 'bus' ? '≋' : node.id);
      // 18 is half of the box's 36, so devices and buses come out as circles and the other kinds
      // as rounded squares.
      const radius = kind === 'device' || kind === 'bus' ? 18 : 8;
      const selected = this._mapModel.selectedId;
      // Compared as text, because a press stores the id as a string: selectedId '7' also selects
      // the node 7.
      const isSelected = selected !== undefined && selected !== null && String(selected) === String(node.id);
      return svg(
        'g',
        {
          transform: `translate(${place.x} ${place.y})`,
          'data-node-id': node.id,
          'data-kind': kind,
          'data-state': oneOf(STATES, node.state, 'unknown'),
          role: 'button',
          tabindex: 0,
          'aria-label': joined(name, node.detail),
          'aria-selected': isSelected,
        },
        // Between sign and name there is no gap for a finger.
        svg('path', { d: 'M-24-24h48v80h-48z', fill: 'none', 'pointer-events': 'all' }),
        svg('rect', { x: -18, y: -18, width: 36, height: 36, rx: radius }),
        ...(kind === 'terminal' ? portsOf(node) : []),
        label('map-glyph', 0, glyph),
        label('map-name', 37, name),
        ...(node.detail ? [label('map-detail', 52, node.detail)] : []),
        svg('title', {}, joined(name, node.detail, node.title)),
      );
    }

    drawControls(): void {
      const { _mapModel: model } = this;
      const isFull = this.classList.contains(FULLSCREEN);
      // Decides only the wording of the full-screen button, and only where the model brings no
      // label of its own.
      const isRussian = /^ru/i.test(document.documentElement.lang);
      const fullscreenLabel = isFull
        ? model.exitFullscreenLabel || (isRussian ? 'Свернуть' : 'Exit fullscreen')
        : model.fullscreenLabel || (isRussian ? 'На весь экран' : 'Fullscreen');
      const isMode = (id: string) =>
        (id === 'connect' && this._mapConnectMode) || (id === 'disconnect' && this._mapDisconnectMode);
      const button = (id: string, name: string, glyph: string, isPressed?: boolean) => {
        const made = document.createElement('button');
        made.type = 'button';
        made.title = name;
        made.textContent = glyph;
        made.setAttribute('data-map-action', id);
        made.setAttribute('aria-label', name);
        // Left out for plain buttons: aria-pressed="false" would announce them as switches that
        // are off.
        if (isPressed !== undefined) made.setAttribute('aria-pressed', String(isPressed));
        return made;
      };
      const own = listOf<NetworkMapAction>(model.actions).map((action) => {
        const id = String(action.id);
        const name = action.label || id;
        // An action button gets aria-pressed while its mode is on and loses the attribute
        // afterwards, since false turns into undefined here.
        return button(id, name, action.glyph || name, isMode(id) || undefined);
      });
      // The buttons are made anew each time, together with any content the page had put there.
      // Clicks still work, as the listener sits on the map and not on the buttons.
      this.piece('controls', this).replaceChildren(
        ...own,
        button('zoom-in', model.zoomInLabel || 'Zoom in', '+'),
        button('zoom-out', model.zoomOutLabel || 'Zoom out', '−'),
        button('fit', model.fitLabel || 'Fit', '⌖'),
        button('fullscreen', fullscreenLabel, isFull ? '×' : '⛶', isFull),
      );
    }

    drawLegend(): void {
      const { legend } = this._mapModel;
      // A page without a legend gets no empty element. Where one exists already, the code goes on
      // and empties it once the model has no legend any more.
      if (!legend && !this.querySelector('[data-map-legend]')) return;
      const kinds = EDGE_KINDS.concat(QUALITIES);
      const items = listOf<NetworkMapLegendItem>(legend).map((item) => {
        const [entry, mark] = [document.createElement('span'), document.createElement('i')];
        entry.setAttribute('data-legend-item', '');
        mark.setAttribute('data-legend-mark', oneOf(kinds, item.kind, 'neighbor'));
        entry.append(mark, item.label || '');
        return entry;
      });
      this.piece('legend', this).replaceChildren(...items);
    }

    // ——— what people do

    press(event: Event): void {
      const button = hit(this, event, ACTION);
      if (button) {
        this.act(button.getAttribute('data-map-action')!);
        return;
      }
      const target = hit(this, event, NODE);
      const id = target?.getAttribute('data-node-id');
      // The event hands out the model's own object, so the node is looked up there. During a press
      // the drawing may be older than the model; if the node is gone by then, nothing happens.
      const node = nodesOf(this._mapModel).find((other) => String(other.id) === id);
      if (!target || !node) return;
      const port = target.getAttribute('data-terminal-input');
      // A press on the terminal's box counts as one on input 1. Other kinds of nodes have no
      // input, and the link then leaves it out.
      const input = port !== null ? Number(port) : node.kind === 'terminal' ? 1 : undefined;
      this.choose({ id: String(id), input }, node);
      // Written into the plugin's own object. Listeners have already run in choose(), so if one of
      // them assigned another model, the selection goes into that one.
      this._mapModel.selectedId = String(id);
      this.draw();
    }

    choose(end: NetworkMapEndpoint, node: NetworkMapNode): void {
      if (!this._mapConnectMode && !this._mapDisconnectMode) {
        tell(this, 'vesk-network-node-select', { id: end.id, node });
        return;
      }
      const first = this._mapPendingNode;
      // Pressing the same node again replaces the first end, which allows changing the port: T,
      // then port 2 of T, then R gives a link from T with sourceInput 2 to R. A node is thus not
      // linked with itself.
      if (!first || first.id === end.id) {
        this._mapPendingNode = end;
        return;
      }
      // The name must be picked before setMode() clears both modes. They are cleared before the
      // event so that a listener finds the map ready for the next action.
      const name = this._mapDisconnectMode ? 'vesk-network-disconnect' : 'vesk-network-connect';
      this.setMode('');
      const link: Record<string, unknown> = { source: first.id, target: end.id };
      if (first.input) link['sourceInput'] = first.input;
      if (end.input) link['targetInput'] = end.input;
      tell(this, name, link);
    }

    /**
     * The two modes exclude each other, and each change forgets the end chosen so far. An empty
     * string switches both off.
     */
    setMode(mode: string): void {
      this._mapConnectMode = mode === 'connect';
      this._mapDisconnectMode = mode === 'disconnect';
      this._mapPendingNode = '';
    }

    act(id: string): void {
      const view = this._mapView!;
      if (id === 'zoom-in' || id === 'zoom-out') {
        // The factors undo each other: 500 becomes 400 and then 500 again. The view is changed in
        // place and its key stays, so draw() keeps it; the upper left corner does not move.
        const factor = id === 'zoom-in' ? 0.8 : 1.25;
        view.width *= factor;
        view.height *= factor;
        this.draw();
      } else if (id === 'fit') {
        this._mapView = null;
        this.draw();
      } else if (id === 'fullscreen') {
        this.toggleFullscreen();
      } else {
        const detail: Record<string, unknown> = { id };
        // Ids are compared strictly. An action with a numeric id is not found by its button's
        // text, and the event then carries the id alone.
        const action = listOf<NetworkMapAction>(this._mapModel.actions).find((other) => other.id === id);
        if (action) detail['payload'] = action.payload;
        if (id === 'connect' || id === 'disconnect') {
          const isOn = id === 'connect' ? this._mapConnectMode : this._mapDisconnectMode;
          // Pressing the button of the active mode switches it off, pressing the other one changes
          // over. The event reports the new state as 'active'.
          this.setMode(isOn ? '' : id);
          detail['active'] = !isOn;
          this.draw();
        }
        tell(this, 'vesk-network-map-action', detail);
      }
    }

    toggleFullscreen(): void {
      if (this.classList.toggle(FULLSCREEN)) {
        // Entering fits the nodes to the view again. Leaving keeps the section that was last
        // shown.
        this._mapView = null;
        document.addEventListener('keydown', this);
      } else {
        document.removeEventListener('keydown', this);
      }
      this.draw();
    }

    /** The links of the node under the pointer or the keyboard stand out. */
    follow(event: PointerEvent | FocusEvent): void {
      const isLeaving = event.type === 'pointerout' || event.type === 'focusout';
      // When something is left, relatedTarget says where the pointer or focus goes. Moving
      // straight from one node to the next therefore changes the highlight without a gap.
      const target = isLeaving ? event.relatedTarget : event.target;
      const node = target instanceof Element && this.contains(target) ? target.closest(NODE) : null;
      // Entering an empty spot changes nothing, so a highlight that belongs to the focused node is
      // kept. Clearing is left to the leaving events.
      if (!node && !isLeaving) return;
      const id = node?.getAttribute('data-node-id');
      for (const line of this.querySelectorAll('line[data-source]')) {
        const ends = [line.getAttribute('data-source'), line.getAttribute('data-target')];
        line.classList.toggle('map-highlight', !!id && ends.includes(id));
      }
    }

    // ——— moving the drawing

    hold(): void {
      this._isHeld = true;
      const ends = ['pointerup', 'pointercancel'];
      const release = () => {
        // Both listeners go together, whichever event came, or the one left over would end a later
        // press too early.
        for (const name of ends) window.removeEventListener(name, release, true);
        // The click comes first.
        setTimeout(() => {
          this._isHeld = false;
          if (this._isOutdated) this.draw();
        });
      };
      // Capturing on the window also notices a release outside the map, and one that an element
      // further down keeps from bubbling.
      for (const name of ends) window.addEventListener(name, release, true);
    }

    startDrag(event: PointerEvent): void {
      const isElsewhere = hit(this, event, `${NODE}, [data-map-controls]`);
      // One drag at a time: a second finger is ignored until the first drag ends. Presses on nodes
      // and controls are left to the click.
      if (event.button !== 0 || this._mapDrag || isElsewhere || !this._mapView) return;
      // Keeps the browser from sending the same press again as a mouse's.
      event.preventDefault();
      const isPointer = event.type === 'pointerdown';
      const scene = this.piece('scene', this);
      // Movements are measured from this copy of the starting view, so rounding does not add up
      // over a long drag.
      const drag: NetworkMapDrag = {
        pointerId: isPointer ? event.pointerId : 'mouse',
        x: event.clientX,
        y: event.clientY,
        view: Object.assign({}, this._mapView),
      };
      this._mapDrag = drag;
      scene.classList.add('map-dragging');

      // pointermove on the window comes for all pointers, and a second finger must neither move
      // nor end this drag. The mouse events carry no id to compare.
      const isOther = (next: Event) => isPointer && (next as PointerEvent).pointerId !== drag.pointerId;
      const move = (next: Event) => {
        // Read anew each time, because a redraw may have put another view in place since the drag
        // began.
        const view = this._mapView;
        if (isOther(next) || !view) return;
        const { clientX, clientY } = next as PointerEvent;
        // Pixels are converted into units of the drawing: with a view 234 wide in a scene of 468
        // pixels, 100 pixels to the right lower x by 50, and the drawing follows the pointer. The
        // lower limit of 1 prevents a division by zero for a scene without a size.
        view.x = drag.view.x - ((clientX - drag.x) * drag.view.width) / Math.max(1, scene.clientWidth);
        view.y = drag.view.y - ((clientY - drag.y) * drag.view.height) / Math.max(1, scene.clientHeight);
        this.showView();
      };
      const end = (next: Event) => {
        if (!isOther(next)) this._endDrag();
      };
      const moves = isPointer ? 'pointermove' : 'mousemove';
      const ends = isPointer ? ['pointerup', 'pointercancel'] : ['mouseup'];
      window.addEventListener(moves, move, true);
      for (const name of ends) window.addEventListener(name, end, true);
      // Undoes exactly what this drag set up. It also runs when the map is removed in the middle
      // of a drag, as the window would otherwise keep its listeners; running it twice does no
      // harm.
      this._endDrag = () => {
        window.removeEventListener(moves, move, true);
        for (const name of ends) window.removeEventListener(name, end, true);
        scene.classList.remove('map-dragging');
        this._mapDrag = null;
      };
    }
  }

  // Defining a name upgrades matching elements already in the page at once, running their
  // constructors and callbacks. This must therefore stay at the end, when the constants above have
  // their values.
  customElements.define('vesk-dashboard-header', DashboardHeaderElement);
  customElements.define('vesk-dashboard-tabs', DashboardTabsElement);
  customElements.define('vesk-device-table', DeviceTableElement);
  customElements.define('vesk-network-map', NetworkMapElement);
  customElements.define('vesk-device-dialog', DeviceDialogElement);
}
