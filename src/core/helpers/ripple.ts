/*
 * Draws a wave that spreads from the tapped point over an element. The geometry is worked out from
 * the element's measured size and the tap without changing anything; the drawing then adds a
 * container with the wave, sets its first state, moves it to the middle at full size and takes the
 * container away. Each call has nodes of its own, so quick taps do not share a wave.
 */
import { setOpacity, setTransform } from './dom';

type Point = Pick<MouseEvent, 'clientX' | 'clientY'>;

export interface RippleOptions {
  class?: string;
  /** For round buttons. */
  circle?: boolean;
  /** From the middle, wherever the tap was. */
  center?: boolean;
}

export interface RippleGeometry {
  radius: number;
  scale: number;
  /** Where it begins and where it ends, as pixel texts. */
  x: string;
  y: string;
  centerX: string;
  centerY: string;
}

export function rippleGeometry(
  event: Point,
  element: HTMLElement,
  options: RippleOptions = {},
): RippleGeometry {
  const { clientWidth: width, clientHeight: height } = element;
  const box = element.getBoundingClientRect();
  const pointX = event.clientX - box.left;
  const pointY = event.clientY - box.top;
  // Half the diagonal: a circle this large reaches the corners once it is centred.
  let radius = Math.hypot(width, height) / 2;
  if (options.circle) {
    radius = width / 2;
    // On the right, the radius is still half the width, which serves as the middle on both axes. A
    // tap 25 px from there on a button 30 px wide gives 15 + 25 / 4 = 21.25.
    if (!options.center) radius += Math.hypot(pointX - radius, pointY - radius) / 4;
  }
  // Negative where the circle is larger than the element: (30 - 50) / 2 = -10.
  const centerX = `${(width - 2 * radius) / 2}px`;
  const centerY = `${(height - 2 * radius) / 2}px`;
  return {
    radius,
    scale: options.circle ? 0.15 : 0.3,
    x: options.center ? centerX : `${pointX - radius}px`,
    y: options.center ? centerY : `${pointY - radius}px`,
    centerX,
    centerY,
  };
}

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** Shows where the element was tapped; resolves when it is over. */
export async function showRipple(
  event: Point,
  element: HTMLElement,
  options: RippleOptions = {},
): Promise<void> {
  const { radius, scale, x, y, centerX, centerY } = rippleGeometry(event, element, options);
  const container = document.createElement('span');
  container.className = `v-ripple__container ${options.class ?? ''}`.trim();
  const wave = document.createElement('span');
  wave.className = 'v-ripple__animation';
  wave.style.width = wave.style.height = `${2 * radius}px`;
  container.append(wave);
  element.append(container);
  // The computed style also knows a position that comes from a style sheet, which must not be
  // overwritten.
  if (getComputedStyle(element).position === 'static') {
    element.style.position = 'relative';
    element.dataset['previousPosition'] = 'static';
  }

  wave.classList.add('v-ripple__animation--enter', 'v-ripple__animation--visible');
  setTransform(wave, `translate(${x}, ${y}) scale3d(${scale}, ${scale}, ${scale})`);
  setOpacity(wave, 0);
  wave.dataset['activated'] = String(performance.now());
  // The first state must stand before the second is set; in one go there would be nothing to move
  // from.
  await wait(0);
  wave.classList.replace('v-ripple__animation--enter', 'v-ripple__animation--in');
  setTransform(wave, `translate(${centerX}, ${centerY}) scale3d(1,1,1)`);
  setOpacity(wave, 0.25);
  await wait(300);
  wave.classList.replace('v-ripple__animation--in', 'v-ripple__animation--out');
  setOpacity(wave, 0);
  container.remove();
}
