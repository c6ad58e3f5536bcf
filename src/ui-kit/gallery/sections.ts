/*
 * Registers the gallery sections as pairs of name and component, in the order in which they
 * appear. The gallery builds its links and page from this array and filters it by name when the
 * hash asks for one section. A new section needs an import and an entry here; the imports are
 * static, so all sections load together with this module.
 */
import type { Type } from '@angular/core';
import { ButtonSectionComponent } from './button-section.component';
import { CalendarSectionComponent } from './calendar-section.component';
import { CheckboxSectionComponent } from './checkbox-section.component';
import { FilterSectionComponent } from './filter-section.component';
import { FormSectionComponent } from './form-section.component';
import { IconSectionComponent } from './icon-section.component';
import { InputSectionComponent } from './input-section.component';
import { ListSectionComponent } from './list-section.component';
import { LongListSectionComponent } from './long-list-section.component';
import { MenuSectionComponent } from './menu-section.component';
import { SelectSectionComponent } from './select-section.component';
import { OrderSectionComponent } from './order-section.component';
import { PagerSectionComponent } from './pager-section.component';
import { RevealSectionComponent } from './reveal-section.component';
import { SliderSectionComponent } from './slider-section.component';
import { SwitcherSectionComponent } from './switcher-section.component';

export interface GallerySection {
  /**
   * Used as the link target, heading, element id and track key, so it must be unique. It must not
   * contain a slash either: the hash is split on it, and "list/long" would be looked up as "list".
   */
  name: string;
  /**
   * The class, not an instance. The gallery creates it without passing any inputs, so a section
   * has to work with none.
   */
  component: Type<unknown>;
}

/** One section a control, in a file of its own beside this one. */
export const SECTIONS: GallerySection[] = [
  { name: 'button', component: ButtonSectionComponent },
  { name: 'calendar', component: CalendarSectionComponent },
  { name: 'checkbox', component: CheckboxSectionComponent },
  { name: 'filter', component: FilterSectionComponent },
  { name: 'form', component: FormSectionComponent },
  { name: 'icon', component: IconSectionComponent },
  { name: 'input', component: InputSectionComponent },
  { name: 'list', component: ListSectionComponent },
  { name: 'list-long', component: LongListSectionComponent },
  { name: 'menu', component: MenuSectionComponent },
  { name: 'select', component: SelectSectionComponent },
  { name: 'slider', component: SliderSectionComponent },
  { name: 'switcher', component: SwitcherSectionComponent },
  { name: 'pager', component: PagerSectionComponent },
  { name: 'order', component: OrderSectionComponent },
  { name: 'reveal', component: RevealSectionComponent },
];
