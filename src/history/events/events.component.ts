import { CdkTrapFocus } from '@angular/cdk/a11y';
import { ChangeDetectorRef, Component, type ElementRef, inject, ViewChild } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import type { HubUser } from '../../core/records/catalogue';
import type { FrameEntry } from '../../core/ui/frames-table';
import { BaseComponent } from '../../ui-kit/base/base.component';
import { stillOffered, type InputDescriptor, type SelectOption } from '../../ui-kit/base/forms';
import { ButtonComponent } from '../../ui-kit/button/button.component';
import { FilterComponent } from '../../ui-kit/filter-panel/filter.component';
import { FrameComponent } from '../../ui-kit/frame/frame.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { LayerDirective } from '../../ui-kit/layer/layer.directive';
import { LoaderComponent } from '../../ui-kit/loader/loader.component';
import { EventDetailsComponent } from './details/event-details.component';
import {
  eventsQuery,
  fillDevices,
  filterInputs,
  isNarrowed,
  roomOptions,
  showFieldsOf,
  userOptions,
  type EventFilter,
} from './event-filter';
import { KIND } from './event-kinds';
import { EventList } from './event-list';
import {
  getUnreadReadableEventIds,
  isUnreadReadableEvent,
  eventDays,
  type EventDay,
  type EventLook,
} from './event-merge';
import type { EventPage, EventRecord } from './event-records';
import { getDescription } from './event-texts';
import { holdPlace } from './hold-place';
import { EventSnapshots } from './media/event-snapshots';
import { EventViewerComponent } from './media/event-viewer.component';

/** From here on the hub keeps what each user has read. */
const KEEPS_READ = '>=1.1.257';
/** News of the hub come in bursts: the list is asked for after the last one. */
const NEWS_PAUSE = 1000;

/** The event journal: what happened at home, newest first. */
@Component({
  selector: 'app-events',
  imports: [
    CdkTrapFocus,
    ButtonComponent,
    EventDetailsComponent,
    EventViewerComponent,
    FilterComponent,
    FrameComponent,
    LayerDirective,
    LoaderComponent,
    SvgIconComponent,
  ],
  templateUrl: './events.component.html',
  styleUrl: './events.component.css',
})
export class EventsComponent extends BaseComponent {
  private readonly changes = inject(ChangeDetectorRef);

  @ViewChild('journal') private journal?: ElementRef<HTMLElement>;

  filterMode = false;
  inputs: InputDescriptor[] = [];
  form!: FormGroup;

  /** The event whose description is shown as the hub wrote it, the one with its details, and the one with its pictures. */
  selected: EventRecord | null = null;
  selectedDetails: EventRecord | null = null;
  protected viewed: EventRecord | null = null;

  protected readonly snapshots = new EventSnapshots(this.socket);
  protected readonly isUnreadReadableEvent = isUnreadReadableEvent;
  protected rowAnimation = '';
  protected days: EventDay[] = [];

  /** What the list was asked for with. The form may hold something else while the panel is open. */
  private filter: EventFilter = {};
  protected list = this.newList();
  private cancelNews = () => {};

  override onInit(): void {
    this.buildFilter();
    this.rowAnimation = this.ui.getAnimationClasses('fadeInRight').join(' ');
    // The header, which shows the loader, has had its turn in this pass.
    this.after(0, () => {
      this.ui.startLoading();
      this.startAgain();
    });
    this.listen(this.socket.eventsSub(), () => this.refreshLater());
    this.followDays();
    // Nobody has told what happened while the line was down.
    this.listen(this.socket.authSub(), () => {
      this.refreshLater();
      this.nameUsers();
    });
    // The hub names rooms and devices in its events as they are called now.
    this.listen(this.ui.roomsSub(), () => {
      this.offer();
      this.refreshLater();
    });
    this.listen(this.frames.refSub(), ({ ref }) => {
      if (ref === 'events-filter') this.showDevice();
    });
    this.listen(this.ui.scrollBottomSub(), () => this.loadNext());
    this.listen(this.frames.toolbarSub(), (command) => {
      if (command === 'filter') this.setFilterMode(true);
      if (command === 'cancel') this.leaveFilter();
      if (command === 'read-all') void this.readAll();
    });
  }

  override onDestroy(): void {
    this.list = this.newList();
    const shown = { filter: true, isFiltered: false, readAll: true, back: undefined };
    Object.assign(this.frames.table.events.events, shown);
  }

  /** One step back within the page; false when there is none. */
  goBack(): boolean {
    if (this.selectedDetails) this.closeDetails();
    else if (this.selected) this.selected = null;
    else if (this.viewed) this.closePreview();
    else if (this.filterMode) this.leaveFilter();
    else return false;
    return true;
  }

  // ——— the list

  loadMore(): void {
    if (!this.filterMode) void this.show(this.list.grow());
  }

  getEmptyEventsText(): string {
    const { empty_selected_period, empty_today } = this.ui.lcl.events;
    const isForDate = this.filter.date || this.list.events?.meta?.has_explicit_date_filter;
    return isForDate ? empty_selected_period : empty_today;
  }

  protected get look(): EventLook {
    return { texts: this.ui.lcl, seconds: Boolean(this.filter.seconds) };
  }

  private newList(): EventList {
    const query = eventsQuery(this.filter);
    return new EventList(
      (page) => this.getEvents(page, query),
      () => this.look,
    );
  }

  private async getEvents(page: number, query: string): Promise<EventPage> {
    const started = Date.now();
    this.error.log('TRY: getEvents', page);
    this.ui.startLoading(false);
    try {
      const reply = await this.socket.getEvents<EventPage>(page, query);
      const count = reply.meta?.unread_count;
      if (this.ui.checkServerVersion(KEEPS_READ) && typeof count === 'number')
        this.ui.setEventsUnreadCount(count);
      this.error.log('DONE: getEvents', page, Date.now() - started, 'ms');
      return reply;
    } finally {
      this.ui.stopLoading();
    }
  }

  /** Draws the list once it has changed. */
  private async show(change: Promise<void>): Promise<void> {
    const { list } = this;
    try {
      await change;
    } catch {
      // The hub's reason stands in a notice; the list stays.
    }
    if (list !== this.list) return;
    const scroller = this.journal?.nativeElement.closest<HTMLElement>('.frame');
    const putBack = scroller && holdPlace(scroller);
    const items = list.events?.items ?? [];
    this.snapshots.fill(items);
    this.days = eventDays(items);
    this.changes.detectChanges();
    putBack?.();
  }

  /** The end of the list comes near. */
  private loadNext(): void {
    if (this.filter.autoload && !this.list.isWaiting) this.loadMore();
  }

  private refreshLater(): void {
    this.cancelNews();
    this.cancelNews = this.after(NEWS_PAUSE, () => {
      if (this.list.isBusy) this.refreshLater();
      else void this.show(this.list.refresh());
    });
  }

  /** At midnight "Today" becomes "Yesterday", also where nothing happens. */
  private followDays(): void {
    this.after(new Date().setHours(24, 0, 1) - Date.now(), () => {
      this.refreshLater();
      this.followDays();
    });
  }

  /** Answers that are still on their way belong to the list before. */
  private startAgain(): void {
    this.list = this.newList();
    this.days = [];
    this.setHeader({ isFiltered: isNarrowed(this.filter) });
    void this.show(this.list.refresh());
  }

  // ——— filter

  setFilterMode(on: boolean): void {
    this.filterMode = on;
    this.setHeader({ readAll: !on, back: on || undefined });
    if (on) this.ui.scroll();
  }

  protected applyFilter(): void {
    this.filter = { ...this.form.value };
    this.setFilterMode(false);
    this.after(0, () => this.startAgain());
  }

  /** A camera that lies above the open journal has sent somebody here. */
  private showDevice(): void {
    this.form.reset({ autoload: this.filter.autoload, seconds: this.filter.seconds });
    this.takeDevice();
    this.applyFilter();
  }

  /** The page of a device, or a camera, has named the one whose events are wanted. */
  private takeDevice(): void {
    const { filter } = this.ui;
    if (filter['device_id']) this.form.patchValue({ device_id: filter['device_id'] });
    delete filter['device_id'];
  }

  private leaveFilter(): void {
    if (!this.filterMode) return;
    this.form.patchValue(this.filter);
    this.setFilterMode(false);
  }

  private buildFilter(): void {
    const multi = this.ui.checkServerVersion('>=1.1.239');
    this.inputs = filterInputs({ lcl: this.ui.lcl, multi });
    this.form = this.createForm(this.inputs);
    this.form.patchValue({ autoload: true });
    this.offer();
    this.listen(this.form.valueChanges, () => this.offer());
    this.takeDevice();
    this.filter = { ...this.form.value };
    this.nameUsers();
  }

  /** The rooms and devices of now; a device that is no more among them, or lies in another room, is taken back. */
  private offer(): void {
    const { form, inputs } = this;
    const { rooms } = this.ui;
    const roomTitle = this.ui.getRoomTitle.bind(this.ui);
    const [zones, devices] = ['zone_id', 'device_id'].map((name) => inputs.find((one) => one.name === name)!);
    const before = devices.items as SelectOption[];
    const now = fillDevices(rooms, roomTitle, form.value);
    zones.items = roomOptions(rooms, roomTitle);
    devices.items = now;
    form.patchValue({ device_id: stillOffered(form.value.device_id, before, now) }, { emitEvent: false });
    showFieldsOf(form.value.kind, inputs);
  }

  /** Until they are known, the details of an event name people by their ids. */
  private nameUsers(): void {
    this.socket.getUsers().then(
      (users: HubUser[]) => (this.inputs[0].items = userOptions(users ?? [])),
      () => {},
    );
  }

  private setHeader(flags: Partial<FrameEntry>): void {
    const entry = this.frames.table.events.events;
    Object.assign(entry, flags);
    this.frames.frameSubject.next(entry);
  }

  // ——— reading

  private async readAll(): Promise<void> {
    if (!(await this.ui.ask(this.ui.lcl.events.read_all_confirm))) return;
    const ids = getUnreadReadableEventIds(this.list.events?.items ?? []);
    if (ids.length && (await this.read(ids))) this.startAgain();
  }

  private async read(ids: number[]): Promise<boolean> {
    try {
      const reply = await this.socket.readEvents(ids);
      if (typeof reply?.unread_count === 'number') this.ui.setEventsUnreadCount(reply.unread_count);
      return true;
    } catch {
      return false;
    }
  }

  // ——— one event

  /** A click on the row, beside what has a click of its own. */
  protected click(event: EventRecord): void {
    if (this.showsRaw(event)) this.selected = event;
  }

  protected showsRaw(event: EventRecord): boolean {
    return Boolean(event.description) && (this.ui.developerMode || event.kind === KIND.info);
  }

  protected getDescription(event: EventRecord): string {
    return getDescription(event, this.ui.lcl.events);
  }

  protected async showDetails(event: EventRecord): Promise<void> {
    this.selectedDetails = event;
    if (!this.ui.checkServerVersion(KEEPS_READ) || !isUnreadReadableEvent(event)) return;
    if (await this.read([event.id])) event.is_read = true;
  }

  protected closeDetails(): void {
    this.selectedDetails = null;
  }

  protected userName({ user_id }: EventRecord): string {
    const options = this.inputs[0].items as { id: unknown; title?: string }[];
    return options.find(({ id }) => id === user_id)?.title ?? String(user_id ?? '');
  }

  protected showImages(event: EventRecord): void {
    this.viewed = event;
    this.setHeader({ filter: false });
  }

  protected closePreview(): void {
    this.viewed = null;
    this.setHeader({ filter: true });
  }
}
