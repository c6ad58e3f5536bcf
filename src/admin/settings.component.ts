import { Component, ViewChild } from '@angular/core';
import { ServersComponent } from '../connections/servers.component';
import { BaseComponent } from '../ui-kit/base/base.component';
import { SvgIconComponent } from '../ui-kit/icon/svg-icon.component';

/** The settings: a menu, and the chosen section beside it or in its place. */
@Component({
  selector: 'app-settings',
  imports: [ServersComponent, SvgIconComponent],
  templateUrl: './settings.component.html',
  styleUrl: './settings.component.css',
})
export class SettingsComponent extends BaseComponent {
  @ViewChild(ServersComponent) private servers?: ServersComponent;

  protected get serversOpen(): boolean {
    return this.frames.getVisibleEx(['servers', 'serverEdit']);
  }

  protected movement(page: string): string[] {
    return this.ui.getAnimationClasses(this.frames.getAnimation(page));
  }

  protected open(section: 'servers'): void {
    this.frames.setCurrent('settings', section, this.ui.lcl.menu[section]);
  }

  /** One step back within the settings; false when the menu itself is open. */
  goBack(): boolean {
    if (this.servers?.goBack()) return true;
    if (this.frames.subFrameCurrent === 'settings') return false;
    this.frames.setCurrent('settings', 'settings', this.ui.lcl.menu.settings, true);
    return true;
  }
}
