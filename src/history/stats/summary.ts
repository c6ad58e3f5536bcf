interface Read {
  title: string;
  values: readonly (number | null | undefined)[];
}

/** Lines in words: between which values each of them moves. */
export function seriesSummary(
  heading: string,
  series: readonly Read[],
  unit: string,
  language: string,
): string {
  const number = new Intl.NumberFormat(language, { maximumFractionDigits: 1 });
  const lines = series.map(({ title, values }) => {
    const known = values
      .map(Number)
      .filter((value, index) => values[index] !== null && Number.isFinite(value));
    if (!known.length) return title;
    // Not spread over arguments: there may be tens of thousands.
    const [least, most] = known.reduce(
      ([low, high], value) => [Math.min(low, value), Math.max(high, value)],
      [Infinity, -Infinity],
    );
    return `${title} ${number.format(least)} – ${number.format(most)} ${unit}`.trim();
  });
  return [heading, lines.join('; ')].filter(Boolean).join(': ');
}
