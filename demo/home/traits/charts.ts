import type { Trait } from '../device';

/** What a chart shows; the numbers are the hub's. Amounts are drawn as bars, levels as lines. */
export const CHART_KINDS = {
  temperature: 1,
  humidity: 2,
  co2: 3,
  energy: 10,
  power_load: 11,
  voltage: 21,
  water_usage: 34,
  bytes_free: 39,
  connected: 45,
} as const;

/** The history of one status field; its ids and its model follow when the device moves in. */
export function chart(field: keyof typeof CHART_KINDS, title: string, measure: string): Trait {
  return {
    functions: [
      {
        type: `${field}_chart`,
        view: 'graph',
        ident: field,
        kind: CHART_KINDS[field],
        graph_title: title,
        measure,
      },
    ],
  };
}
