/** Tells when the colours around an element may have changed: charts draw themselves and follow no style sheet. */
export class ThemeWatch<Palette> {
  palette: Palette;
  private readonly observer = new MutationObserver(() => this.look());

  constructor(
    element: Element,
    private readonly read: () => Palette,
    private readonly changed: () => void,
  ) {
    this.palette = read();
    const filter = { attributes: true, attributeFilter: ['class', 'style'] };
    for (let each = element.parentElement; each; each = each.parentElement)
      this.observer.observe(each, filter);
  }

  end(): void {
    this.observer.disconnect();
  }

  private look(): void {
    const palette = this.read();
    if (JSON.stringify(palette) === JSON.stringify(this.palette)) return;
    this.palette = palette;
    this.changed();
  }
}

/** A colour of the theme, "#8accfe", let through: canvases of older browsers cannot mix colours themselves. */
export const faded = (color: string, opacity: number): string =>
  /^#[\da-f]{6}$/i.test(color)
    ? color +
      Math.round(opacity * 255)
        .toString(16)
        .padStart(2, '0')
    : color;
