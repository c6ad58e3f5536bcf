/*
 * Checks the ripple's arithmetic on its own first, then one whole run in the page. Both work on a
 * real element that is added before each test and removed after it, and taps are given relative to
 * its corner. Fake timers step through the run, so that each stage can be looked at.
 */
import { rippleGeometry, showRipple } from './ripple';

describe('ripple', () => {
  let element: HTMLElement;

  beforeEach(() => {
    element = document.createElement('div');
    // Half the diagonal of 30 by 40 is a round 25, so a tap at (3, 4) starts at 3 - 25 = -22 and 4
    // - 25 = -21.
    element.style.cssText = 'width: 30px; height: 40px; margin: 7px';
    document.body.append(element);
  });
  afterEach(() => element.remove());

  const tap = (x: number, y: number) => {
    const { left, top } = element.getBoundingClientRect();
    return { clientX: left + x, clientY: top + y };
  };

  it.each([
    [{}, { radius: 25, scale: 0.3, x: '-22px', y: '-21px', centerX: '-10px', centerY: '-5px' }],
    [{ center: true }, { radius: 25, x: '-10px', y: '-5px' }],
    // 25 px from the middle of the circle: a quarter of that is added.
    [{ circle: true }, { radius: 15, scale: 0.15, x: '0px', y: '0px' }, [15, 15]],
    [{ circle: true }, { radius: 21.25, x: '-21.25px', y: '13.75px' }, [0, 35]],
  ])('starts where the tap was, unless it is centred (%j)', (options, geometry, point = [3, 4]) => {
    const [x, y] = point as [number, number];
    expect(rippleGeometry(tap(x, y), element, options)).toMatchObject(geometry);
  });

  it('covers the element, and leaves it as it was', async () => {
    vi.useFakeTimers();
    const over = vi.fn();
    void showRipple(tap(3, 4), element, { class: 'tile-wave' }).then(over);
    const wave = element.querySelector<HTMLElement>(
      '.v-ripple__container.tile-wave > .v-ripple__animation--enter',
    );
    expect(wave?.style.transform).toContain('translate(-22px, -21px)');
    // Fires the timer of no delay and lets the code that awaits it go on, which moves the wave
    // from its first state to its second.
    await vi.advanceTimersByTimeAsync(0);
    expect(wave?.classList).toContain('v-ripple__animation--in');
    expect(wave?.style.opacity).toBe('0.25');
    await vi.advanceTimersByTimeAsync(299);
    expect(over).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(1);
    expect(over).toHaveBeenCalled();
    expect(element.childElementCount).toBe(0);
    vi.useRealTimers();
  });
});
