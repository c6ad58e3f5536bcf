import { Component } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { ScreenPulseDirective } from './screen-pulse.directive';

@Component({
  imports: [ScreenPulseDirective],
  template: `
    <div class="navigation-main">
      <div
        class="footer-button-container footer-active"
        style="position: fixed; top: 280px; width: 40px; height: 20px"
      ></div>
    </div>
    <div
      class="host"
      screenPulseItems=":scope > div"
      screenPulseContent=":scope > b"
      [appScreenPulse]="trigger"
      [screenPulseActive]="active"
      [screenPulseDisabled]="disabled"
      [screenPulseMediaReveal]="media"
    >
      <div id="far"><b>Far</b></div>
      <div id="near"><b>Near</b></div>
      <div id="camera"><video></video></div>
      <div id="plugin"><iframe title="Plugin"></iframe></div>
      <div id="border" class="border"></div>
      <div id="below"></div>
    </div>
  `,
  styles: `
    .host {
      position: fixed;
      inset: 0 auto auto 0;
      width: 200px;
      height: 250px;
      overflow: auto;
    }

    .host > div {
      height: 50px;
    }
  `,
})
class HostComponent {
  trigger: unknown = 'home';
  active = true;
  disabled = false;
  media = false;
}

let fixture: ComponentFixture<HostComponent>;

beforeEach(() => (fixture = TestBed.createComponent(HostComponent)));

const overlay = (): Element | null => document.querySelector('.screen-pulse-overlay');
const moving = (): string[] =>
  document
    .getAnimations()
    .map((animation) => (animation.effect as KeyframeEffect).target!.id)
    .filter(Boolean);

/** Draws the changes and waits until the reveal has begun, if it does. */
async function show(changes: Partial<HostComponent> = {}): Promise<void> {
  Object.assign(fixture.componentInstance, changes);
  fixture.detectChanges();
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
}

it('uncovers the tiles that can be seen, nearest first, and leaves nothing behind', async () => {
  await show();
  expect(moving()).toEqual(['far', 'near']);
  const [far, near] = ['far', 'near'].map((id) =>
    document.getElementById(id)!.getAnimations()[0].effect!.getTiming(),
  );
  expect(far.delay).toBeGreaterThan(near.delay!);
  expect(overlay()!.querySelectorAll('circle')).toHaveLength(3);
  await vi.waitFor(() => expect([overlay(), document.getAnimations()]).toEqual([null, []]));

  await show({ media: true, trigger: 'cameras' });
  expect(overlay()!.querySelectorAll('rect')).toHaveLength(1);
  expect(moving()).not.toContain('camera');
});

it('gives way to whatever the user does', async () => {
  await show();
  document.getElementById('near')!.dispatchEvent(new PointerEvent('pointerdown'));
  expect([overlay(), document.getAnimations()]).toEqual([null, []]);
});

it('plays for a new trigger on an active screen only', async () => {
  await show({ disabled: true });
  await show({ disabled: false });
  await show({ active: false, trigger: 'other' });
  expect(overlay()).toBeNull();
  await show({ active: true, trigger: '' });
  expect(overlay()).toBeNull();
  await show({ trigger: 'third' });
  expect(overlay()).not.toBeNull();
  fixture.destroy();
  expect(document.getAnimations()).toEqual([]);
});
