import { Component, inject } from '@angular/core';
import { SystemBrowser } from '../../core/platform/system-browser';
import { BaseComponent } from '../../ui-kit/base/base.component';

/** An open-source package that this program is built with. */
interface Package {
  name: string;
  version: string;
  description: string;
  /** The licence by its SPDX name. */
  license: string;
  homepage: string;
}

/** The list is made by the build, from what is in it. */
const LIST = 'assets/open-source.json';

@Component({
  selector: 'app-license',
  template: `
    @for (item of packages; track item.name) {
      <div class="row">
        <span>
          <a [href]="item.homepage" (click)="openLicense(item.homepage, $event)">{{ item.name }}</a>
          <small>{{ item.description }}</small>
        </span>
        <span class="license">{{ item.license }}</span>
      </div>
    }
  `,
  styleUrl: './license.component.css',
})
export class LicenseComponent extends BaseComponent {
  protected packages: Package[] = [];

  private readonly browser = inject(SystemBrowser);

  override onInit(): void {
    fetch(LIST)
      .then((reply) => reply.json())
      .then((packages: Package[]) => (this.packages = packages))
      .catch((error: unknown) => this.error.log('license', (error as Error).message));
  }

  protected openLicense(homepage: string, event?: Event): void {
    event?.preventDefault();
    void this.browser.open(homepage);
  }
}
