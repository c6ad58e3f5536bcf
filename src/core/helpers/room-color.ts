/** Hundreds of icons ask with every drawing: the same map tells that nothing has changed. */
const classes = new Map<string, Record<string, boolean>>();

/** The class map of a room's colour: six colours in turn, and one for what is in no room. */
export function roomColorClass(roomId: number | null | undefined, active = false): Record<string, boolean> {
  const color = roomId ? (((roomId % 6) + 6) % 6) + 1 : 0;
  const name = `room-${color}-${active || !color ? 'active' : 'inactive'}`;
  let map = classes.get(name);
  if (!map) classes.set(name, (map = Object.freeze({ [name]: true })));
  return map;
}
