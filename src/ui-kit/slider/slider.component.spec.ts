/*
 * Drives a slider bound to a form control with mouse and touch events, and checks three things
 * together: the width drawn, the value the form holds and the outputs in the order they fired. The
 * bar starts at the left edge and is 200 px wide over a range of 0 to 100, so a client x of 120
 * means 60. The host is built anew before each test, always with the value 20.
 */
import { Component } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { FormControl, ReactiveFormsModule } from '@angular/forms';
import { UiService } from '../../core/ui/ui.service';
import { kitProviders } from '../../testing/kit';
import { touch } from '../../testing/touch';
import { SliderComponent } from './slider.component';

@Component({
  imports: [ReactiveFormsModule, SliderComponent],
  template: `
    @if (there) {
      <app-slider
        [formControl]="control"
        [readOnly]="readOnly"
        (onMoveStart)="log.push('start')"
        (onMoveCancel)="log.push('cancel')"
        (onClick)="log.push($event)"
      />
    }
  `,
  styles: 'app-slider { position: fixed; top: 40px; left: 0; width: 200px }',
})
class HostComponent {
  readonly control = new FormControl(20);
  /**
   * Moves and clicks share one list, so a test also sees their order and that nothing fired twice.
   */
  readonly log: unknown[] = [];
  readOnly = false;
  there = true;
}

let fixture: ComponentFixture<HostComponent>;
let host: HostComponent;
let bar: Element;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: kitProviders() });
  fixture = TestBed.createComponent(HostComponent);
  host = fixture.componentInstance;
  fixture.detectChanges();
  bar = fixture.nativeElement.querySelector('.slider');
});

/**
 * Draws first, so a value the form has just set is already in the style when it is read.
 */
const shown = (): string => {
  fixture.detectChanges();
  return (bar.querySelector('.slider-before') as HTMLElement).style.width;
};
const blocked = (): boolean => TestBed.inject(UiService).blockSwipe;
/**
 * The 80 px sideways are well past the 8 px of doubt, so the drag is horizontal and the value
 * becomes 120 / 200 = 60 %. The finger stays down: the test has to end or cancel it.
 */
const drag = (): void => {
  touch('touchstart', bar, 40, 44);
  touch('touchmove', bar, 120, 44);
};

it('keeps the value of the user against what arrives during the drag, and tells the form of it again', () => {
  drag();
  host.control.setValue(35);
  expect(shown()).toBe('60%');
  touch('touchend', bar, 120, 44);
  expect(shown()).toBe('60%');
  expect(host.control.value).toBe(60);
  expect(host.log).toEqual(['start', 60]);
});

it('shows what arrived during a drag that was called off, and else what was there before', () => {
  drag();
  host.control.setValue(35);
  touch('touchcancel', bar, 120, 44);
  expect(shown()).toBe('35%');
  touch('touchstart', bar, 40, 44);
  // The 80 waits as deferred. The 35 equals the value shown, but must still replace the waiting
  // 80, or the cancel would bring 80.
  for (const value of [80, 35]) host.control.setValue(value);
  touch('touchcancel', bar, 40, 44);
  expect(shown()).toBe('35%');
  drag();
  touch('touchcancel', bar, 120, 44);
  expect([shown(), host.control.value]).toEqual(['35%', 35]);
  expect(host.log).toEqual(['start', 'cancel', 'start', 'cancel', 'start', 'cancel']);
});

it('lets go of the page one turn after the finger, also when it became read-only meanwhile', async () => {
  drag();
  host.readOnly = true;
  fixture.detectChanges();
  expect(blocked()).toBe(true);
  touch('touchend', bar, 120, 44);
  expect(blocked()).toBe(true);
  // The block is lifted by a timer of 0 ms, so it is still there right after the touchend.
  await vi.waitFor(() => expect(blocked()).toBe(false));
  expect([host.control.value, host.log]).toEqual([20, ['start', 'cancel']]);
});

it('obeys one finger only, and ends the drag with itself', () => {
  drag();
  touch('touchstart', bar, 180, 44, { id: 2 });
  touch('touchmove', bar, 190, 44, { id: 2 });
  expect(shown()).toBe('60%');
  host.there = false;
  fixture.detectChanges();
  // Destroying the slider lifts the block at once, without that timer.
  expect([blocked(), host.log]).toEqual([false, ['start', 'cancel']]);
});

it('two fingers that come down together choose no value', () => {
  touch('touchstart', bar, 40, 44);
  touch('touchstart', document.body, 90, 44, { id: 2 });
  // 30 px sideways would be a drag, but the second finger has already settled the direction as
  // vertical.
  touch('touchmove', bar, 10, 44);
  touch('touchend', bar, 10, 44);
  expect([host.control.value, host.log]).toEqual([20, ['start', 'cancel']]);
});

it.each(['contextmenu', 'blur'])('a mouse that went with a %s sets no value by its next click', (type) => {
  bar.dispatchEvent(new MouseEvent('mousedown', { clientX: 120, bubbles: true, detail: 1 }));
  window.dispatchEvent(new Event(type));
  // The listeners on the document went with the cancel, so x = 10 must not turn into a value of 5.
  for (const next of ['mousemove', 'mousedown', 'mouseup'])
    document.dispatchEvent(new MouseEvent(next, { clientX: 10 }));
  expect([host.control.value, host.log]).toEqual([20, ['start', 'cancel']]);
});
