/** The class map of a room's colour: six colours in turn, and one for what is in no room. */
export function roomColorClass(roomId: number | null | undefined, active = false): Record<string, boolean> {
  if (!roomId) return { 'room-0-active': true };
  const color = (((roomId % 6) + 6) % 6) + 1;
  return { [`room-${color}-${active ? 'active' : 'inactive'}`]: true };
}
