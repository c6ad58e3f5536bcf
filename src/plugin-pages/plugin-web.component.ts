import { Component, Input } from '@angular/core';
import { BaseControlComponent } from '../ui-kit/base/base-control.component';

/** A page that a plugin brings, in a sealed frame. */
@Component({ selector: 'app-plugin-web', template: '' })
export class PluginWebComponent extends BaseControlComponent {
  @Input() ident = '';
}
