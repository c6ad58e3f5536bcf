export type SwipeDirection = 'none' | 'left' | 'right' | 'up' | 'down';

/** Where a finger went; a tie counts as vertical, so that a slanted scroll turns no page. */
export function swipeDirection(
  startX: number,
  endX: number,
  startY: number,
  endY: number,
  threshold = 50,
): SwipeDirection {
  const dx = startX - endX;
  const dy = startY - endY;
  if (Math.abs(dx) <= threshold && Math.abs(dy) <= threshold) return 'none';
  if (Math.abs(dx) > Math.abs(dy)) return dx > 0 ? 'left' : 'right';
  return dy > 0 ? 'up' : 'down';
}
