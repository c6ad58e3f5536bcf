/*
 * Asks the hub for its log while the component exists, and shows the lines that the socket service
 * holds. Nothing is stored here: the getter reads them anew, and the arrival of a line only
 * decides whether the view scrolls along.
 */
import { Component, ElementRef, ViewChild } from '@angular/core';
import type { HubLogLine } from '../../core/records/live';
import { BaseComponent } from '../../ui-kit/base/base.component';
import { LogComponent } from './log.component';

/** What the hub writes now. It tells only those who have asked for it. */
@Component({
  selector: 'app-server-logs',
  imports: [LogComponent],
  template: '<app-log [data]="lines" />',
  styles: ':host { display: block; height: 100%; }',
})
export class ServerLogsComponent extends BaseComponent {
  @ViewChild(LogComponent, { read: ElementRef }) private log?: ElementRef<HTMLElement>;

  protected get lines(): readonly HubLogLine[] {
    return this.socket.data.logs;
  }

  override onInit(): void {
    this.subscribe(true);
    this.listen(this.socket.authSub(), () => this.subscribe(true));
    this.listen(this.socket.logsSub(), () => this.holdTheEnd());
  }

  override onAfterViewInit(): void {
    this.after(0, () => this.showTheEnd());
  }

  override onDestroy(): void {
    this.subscribe(false);
  }

  private subscribe(value: boolean): void {
    this.socket.send('subscribe-logs', { value });
  }

  /** Whoever reads the end stays there; whoever has scrolled up is left alone. */
  private holdTheEnd(): void {
    const list = this.log?.nativeElement;
    // Of 1000 px with 400 visible, scrollTop 600 leaves 0 and follows, while 500 leaves 100 and
    // stays; the 1 px allows for fractional scroll positions.
    if (!list || list.scrollHeight - list.scrollTop - list.clientHeight > 1) return;
    // Scrolling waits for a timer so that the new line can be drawn and counts in scrollHeight.
    this.after(0, () => this.showTheEnd());
  }

  private showTheEnd(): void {
    const list = this.log!.nativeElement;
    list.scrollTop = list.scrollHeight;
  }
}
