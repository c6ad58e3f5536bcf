import { Component, Input } from '@angular/core';
import { BaseControlComponent } from '../ui-kit/base/base-control.component';

/** A page that a plugin brings, in a sealed frame. */
@Component({ selector: 'app-plugin-web', template: '' })
export class PluginWebComponent extends BaseControlComponent {
  /** The plugin's device; the id is that of the device which declares the dashboard. */
  @Input() ident = '';
  @Input() deviceId?: number;
  @Input() resource = '';
  @Input() revision = '';
  /** How new the plugin's mapping is, as far as the dashboard knows. */
  @Input() bindingsRevision?: number;
  /** The plugin's own settings, as JSON text; "floorplan" makes a plan of them. */
  @Input() configuration = '';
  @Input() configurationParam = '';
  @Input() configurationError = '';
}
