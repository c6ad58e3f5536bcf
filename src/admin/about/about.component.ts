/*
 * Shows either the about page itself or the list of packages in its place, and opens the two legal
 * pages through SystemBrowser. The template asks the frames which of the two to draw, while going
 * back relies on a flag of the component's own. Opening the list sets the flag and then moves the
 * frames; going back hands the frames a callback that clears it.
 */
import { Component, inject } from '@angular/core';
import { ENVIRONMENT } from '../../core/environment';
import { SystemBrowser } from '../../core/platform/system-browser';
import { BaseComponent } from '../../ui-kit/base/base.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { LicenseComponent } from './license.component';

/** The program's versions, what it is made of, and the maker's terms. */
@Component({
  selector: 'app-about',
  imports: [LicenseComponent, SvgIconComponent],
  template: `
    @let texts = ui.lcl.about;
    @if (frames.getVisible('license')) {
      <app-license [class]="movement('license')" />
    } @else {
      <div [class]="movement('about')">
        <img src="assets/icon.svg" alt="" width="96" height="96" />
        <h2>{{ texts.title }}</h2>
        <p>{{ texts.server_version }} {{ backend.serverVersion }}</p>
        <p>{{ texts.client_version }} {{ backend.clientVersion }}</p>
        <nav [attr.aria-label]="texts.title">
          <button type="button" (click)="license()">
            {{ texts.license_list }} <svg-icon name="arrow_right" />
          </button>
          <button type="button" (click)="terms()">{{ texts.terms }} <svg-icon name="arrow_right" /></button>
          <button type="button" (click)="personal()">
            {{ texts.personal }} <svg-icon name="arrow_right" />
          </button>
        </nav>
        <small>{{ texts.copyright }}</small>
      </div>
    }
  `,
  styleUrls: ['../nav-list.css', './about.component.css'],
})
export class AboutComponent extends BaseComponent {
  private readonly browser = inject(SystemBrowser);
  /**
   * Read by goBack() alone, as the template goes by the frames: license() has to change both, or
   * the list would show with no way back from here.
   */
  private visible = false;

  protected license(): void {
    this.visible = true;
    this.frames.setCurrent('about', 'license', this.ui.lcl.about.license_list, true);
  }

  protected terms(): void {
    void this.browser.open(`${ENVIRONMENT.site_url}/terms-of-use`);
  }

  protected personal(): void {
    void this.browser.open(`${ENVIRONMENT.site_url}/personal-data`);
  }

  /** From the list of packages back to the page; false when the page itself is open. */
  goBack(): boolean {
    if (!this.visible) return false;
    // The flag falls in the callback, so until the frames run it a further goBack() still answers
    // true.
    this.frames.goBack(this.ui.lcl.menu.about, () => (this.visible = false));
    return true;
  }
}
