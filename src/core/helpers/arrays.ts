/** Moves an element in place. A target past the end is reached: the list is filled up to it. */
export function moveArrayItem<T>(array: T[], from: number, to: number): T[] {
  while (array.length <= to) array.push(undefined as T);
  array.splice(to, 0, ...array.splice(from, 1));
  return array;
}

export function shuffleArray<T>(array: T[]): T[] {
  for (let last = array.length - 1; last > 0; last--) {
    const other = Math.floor(Math.random() * (last + 1));
    [array[last], array[other]] = [array[other], array[last]];
  }
  return array;
}
