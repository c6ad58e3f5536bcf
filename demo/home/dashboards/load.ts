import { live, panel, switchCell, type Item } from './plan';

const ITEMS = 60;
const LAMPS = 4;

/** For measurements: so many items, each with the readings of some lamps, as cells, as a table, or as one card. */
export function loadDashboard() {
  const items = Array.from({ length: ITEMS }, (_, index): Item => {
    const lamps = Array.from({ length: LAMPS }, (_, lamp) => `load_${index * LAMPS + lamp}`);
    const loads = lamps.map((ident) => ({ label: ident, ...live(ident, 'power_load'), measure: ' W' }));
    const item = { type: 'status_grid', title: `Lamps ${index * LAMPS + 1}`, ident: lamps[0] };
    if (index % 3 === 0) return { ...item, cells: loads };
    if (index % 3 === 1) return { ...item, cells: loads, options: 'variant=summary' };
    return {
      ...item,
      columns: [{ label: 'Lamp' }, { label: 'Power', align: 'right' }],
      rows: lamps.map((ident) => ({ cells: [{ value: ident }, switchCell(ident)] })),
    };
  });
  return { title: 'Load', options: 'autoselect=false', ...panel(10, 6), items };
}
