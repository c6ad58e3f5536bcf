import { Component } from '@angular/core';
import { BaseComponent } from '../../ui-kit/base/base.component';
import { LogComponent } from './log.component';

/** What this client has written, the newest first. */
@Component({
  selector: 'app-client-logs',
  imports: [LogComponent],
  template: '<app-log [data]="error.messages" />',
  styles: ':host { display: block; height: 100%; }',
})
export class ClientLogsComponent extends BaseComponent {}
