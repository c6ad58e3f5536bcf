/*
 * Draws the icons of all devices and rooms from the sprite in one page and measures each, so that
 * a name without a visible symbol is reported by that name.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { SvgDefinitionsComponent } from '../../assets/sprite/svg-definitions.component';
import { DEVICE_ICONS } from '../../core/home/device-icons';
import { ROOM_ICONS } from '../../core/home/room-icons';
import { SvgIconComponent } from './svg-icon.component';

/**
 * The unknown name shows that the measuring can tell a missing symbol from a drawn one.
 */
const NAMES = [...DEVICE_ICONS, ...ROOM_ICONS.map(({ id }) => id), 'no-such-icon'];

@Component({
  imports: [SvgDefinitionsComponent, SvgIconComponent],
  template: `
    <svg-definitions />
    @for (name of names; track name) {
      <svg-icon [name]="name" />
    }
  `,
})
class IconsComponent {
  readonly names = NAMES;
}

it('draws every icon that a device or a room can have, and nothing for an unknown name', async () => {
  const fixture = TestBed.createComponent(IconsComponent);
  const page: HTMLElement = fixture.nativeElement;
  document.body.append(page);
  fixture.detectChanges();
  await vi.waitFor(() => expect(page.querySelector('symbol')).not.toBeNull());

  // The page has one use element for each name, in this order, so the index leads back to the
  // name. Drawn icons give an empty string, which the filter drops.
  const empty = [...page.querySelectorAll('use')].map((use, i) => (use.getBBox().width ? '' : NAMES[i]));
  expect(empty.filter(Boolean)).toEqual(['no-such-icon']);
  page.remove();
});
