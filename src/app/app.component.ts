import { Component, inject } from '@angular/core';
import { ENVIRONMENT } from '../core/environment';
import { StorageService } from '../core/store/storage.service';
import { UiService } from '../core/ui/ui.service';

/** A plain list of the home, until the real screens take its place. */
@Component({
  selector: 'app-root',
  template: `
    @for (room of ui.rooms; track room.id) {
      <h2>{{ ui.getRoomTitle(room) }}</h2>
      @for (device of room.devices; track $index) {
        <p class="tile" [class.on]="device.value" (click)="ui.clickIcon(device)">
          {{ device.title }}
          @for (func of device.functions ?? []; track $index) {
            <small>{{ func.title ?? func.type }}: {{ func.value }} {{ func.values }}</small>
          }
        </p>
      }
    }
  `,
})
export class AppComponent {
  protected readonly ui = inject(UiService);
  private readonly storage = inject(StorageService);

  constructor() {
    this.ui.socket.refreshSub().subscribe((item) => this.ui.update(item));
    this.storage.settingsSub().subscribe(() => this.open(new URLSearchParams(location.search)));
  }

  private open(link: URLSearchParams): void {
    const [id, key, email] = ['id', 'key', 'login'].map((name) => link.get(name));
    if (!id || !key || !email) return;
    const url = link.has('host') ? `http://${link.get('host')}` : ENVIRONMENT.main_url;
    this.ui.backend.token = link.get('token');
    this.ui.servers.add({ id, key, email, url, name: link.get('name') ?? id, active: true });
    this.ui.setServer();
    history.replaceState(null, '', location.pathname);
  }
}
