import type { Type } from '@angular/core';
import { ButtonSectionComponent } from './button-section.component';
import { CheckboxSectionComponent } from './checkbox-section.component';
import { InputSectionComponent } from './input-section.component';

export interface GallerySection {
  name: string;
  component: Type<unknown>;
}

/** One section a control, in a file of its own beside this one. */
export const SECTIONS: GallerySection[] = [
  { name: 'button', component: ButtonSectionComponent },
  { name: 'checkbox', component: CheckboxSectionComponent },
  { name: 'input', component: InputSectionComponent },
];
