import { A11yModule } from '@angular/cdk/a11y';
import { Component } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import type { HubUser } from '../../core/records/catalogue';
import { BaseComponent } from '../../ui-kit/base/base.component';
import type { InputDescriptor } from '../../ui-kit/base/forms';
import { ButtonComponent } from '../../ui-kit/button/button.component';
import { FilterComponent } from '../../ui-kit/filter-panel/filter.component';
import { FrameComponent } from '../../ui-kit/frame/frame.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { LoaderComponent } from '../../ui-kit/loader/loader.component';
import { Latest } from '../latest';
import { EventDetailsComponent } from './details/event-details.component';
import {
  eventsQuery,
  fillDevices,
  filterInputs,
  showFieldsOf,
  userOptions,
  type EventFilter,
} from './event-filter';
import { KIND } from './event-kinds';
import {
  getUnreadReadableEventIds,
  isUnreadReadableEvent,
  mergeEvents,
  eventDays,
  type EventDay,
  type EventLook,
} from './event-merge';
import type { EventHolder, EventPage, EventRecord } from './event-records';
import { getDescription } from './event-texts';
import { EventSnapshots } from './media/event-snapshots';
import { EventViewerComponent } from './media/event-viewer.component';

/** From here on the hub keeps what each user has read. */
const KEEPS_READ = '>=1.1.257';
/** News of the hub come in bursts: the list is asked for after the last one, and not too often. */
const NEWS_PAUSE = 1000;
const NEWS_PACE = 5000;

/** The event journal: what happened at home, newest first. */
@Component({
  selector: 'app-events',
  imports: [
    A11yModule,
    ButtonComponent,
    EventDetailsComponent,
    EventViewerComponent,
    FilterComponent,
    FrameComponent,
    LoaderComponent,
    SvgIconComponent,
  ],
  templateUrl: './events.component.html',
  styleUrl: './events.component.css',
})
export class EventsComponent extends BaseComponent implements EventHolder {
  /** What is shown; nothing before the first answer. */
  events: EventPage | null = null;
  page = 1;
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
  protected pending = 0;
  protected requestStarted = 0;

  /** What the list was asked for with. The form may hold something else while the panel is open. */
  private filter: EventFilter = {};
  private readonly lists = new Latest();
  private isCurrentList = this.lists.next();
  private cancelNews = () => {};

  override onInit(): void {
    this.buildFilter();
    this.rowAnimation = this.ui.getAnimationClasses('fadeInRight').join(' ');
    // The header, which shows the loader, has had its turn in this pass.
    this.after(0, () => {
      this.ui.startLoading();
      void this.getEvents();
    });
    this.listen(this.socket.eventsSub(), () => this.refreshLater());
    // The first list may have been lost with the connection.
    this.listen(this.socket.authSub(), () => void (this.events || this.pending || this.getEvents()));
    this.listen(this.ui.scrollBottomSub(), () => this.loadNext());
    this.listen(this.frames.toolbarSub(), (command) => {
      if (command === 'filter') this.setFilterMode(true);
      if (command === 'cancel') this.leaveFilter();
      if (command === 'read-all') this.askReadAll();
    });
  }

  override onDestroy(): void {
    this.lists.drop();
    Object.assign(this.frames.table.events.events, { filter: true, readAll: true, back: undefined });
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

  /** Asks for one page and merges it into the list that is shown now. */
  async getEvents(page = 1): Promise<void> {
    const isCurrent = this.isCurrentList;
    const started = Date.now();
    this.requestStarted = started;
    this.pending++;
    this.error.log('TRY: getEvents', page);
    this.ui.startLoading(false);
    try {
      const reply = await this.socket.getEvents<EventPage>(page, eventsQuery(this.filter));
      if (isCurrent()) this.show(reply);
      this.error.log('DONE: getEvents', page, Date.now() - started, 'ms');
    } catch {
      // The hub's reason stands in a notice; the list stays.
    }
    this.pending--;
    this.ui.stopLoading();
  }

  update(reply: EventPage, holder: EventHolder): void {
    mergeEvents(reply, holder, this.look);
    this.snapshots.fill(holder.events?.items ?? []);
  }

  loadMore(): void {
    if (!this.filterMode) void this.getEvents(this.page + 1);
  }

  getEmptyEventsText(): string {
    const { empty_selected_period, empty_today } = this.ui.lcl.events;
    const isForDate = this.filter.date || this.events?.meta?.has_explicit_date_filter;
    return isForDate ? empty_selected_period : empty_today;
  }

  protected get look(): EventLook {
    return { texts: this.ui.lcl, seconds: Boolean(this.filter.seconds) };
  }

  private show(reply: EventPage): void {
    const count = reply.meta?.unread_count;
    if (this.ui.checkServerVersion(KEEPS_READ) && typeof count === 'number')
      this.ui.setEventsUnreadCount(count);
    this.page = Math.max(this.page, reply.page);
    this.update(reply, this);
    this.days = eventDays(this.events?.items ?? []);
  }

  /** The end of the list comes near. */
  private loadNext(): void {
    const isLast = this.events && this.page >= this.events.pages;
    if (this.ui.loading === 0 && this.filter.autoload && this.events && !isLast) this.loadMore();
  }

  private refreshLater(): void {
    this.cancelNews();
    this.cancelNews = this.after(NEWS_PAUSE, () => {
      if (this.pending || Date.now() - this.requestStarted < NEWS_PACE) this.refreshLater();
      else void this.getEvents();
    });
  }

  /** Answers that are still on their way belong to the list before. */
  private startAgain(): void {
    this.isCurrentList = this.lists.next();
    this.page = 1;
    this.events = null;
    void this.getEvents();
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

  private leaveFilter(): void {
    if (!this.filterMode) return;
    this.form.patchValue(this.filter);
    this.setFilterMode(false);
  }

  private buildFilter(): void {
    const { lcl, rooms, filter } = this.ui;
    const roomTitle = this.ui.getRoomTitle.bind(this.ui);
    const multi = this.ui.checkServerVersion('>=1.1.239');
    this.inputs = filterInputs({ lcl, rooms, roomTitle, multi });
    this.form = this.createForm(this.inputs);
    this.form.patchValue({ autoload: true });
    const follow = () => {
      const devices = this.inputs.find(({ name }) => name === 'device_id');
      if (devices) devices.items = fillDevices(this.ui.rooms, roomTitle, this.form.value);
      showFieldsOf(this.form.value.kind, this.inputs);
    };
    follow();
    this.listen(this.form.valueChanges, follow);
    // The page of a device, or a camera, has sent somebody here.
    if (filter['device_id']) this.form.patchValue({ device_id: filter['device_id'] });
    delete filter['device_id'];
    this.filter = { ...this.form.value };
    this.socket.getUsers().then(
      (users: HubUser[]) => (this.inputs[0].items = userOptions(users ?? [])),
      () => {},
    );
  }

  private setHeader(flags: { filter?: boolean; readAll?: boolean; back?: boolean }): void {
    const entry = this.frames.table.events.events;
    Object.assign(entry, flags);
    this.frames.frameSubject.next(entry);
  }

  // ——— reading

  private askReadAll(): void {
    const { uiInteraction, lcl } = this.ui;
    uiInteraction.questionText1 = lcl.events.read_all_confirm;
    uiInteraction.questionText2 = '';
    uiInteraction.questionButton1Text = lcl.main.yes;
    uiInteraction.questionButton2Text = lcl.main.no;
    uiInteraction.questionYes = () => void this.readAll();
    uiInteraction.questionVisible = true;
  }

  private async readAll(): Promise<void> {
    const ids = getUnreadReadableEventIds(this.events?.items ?? []);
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

  /** The list may have been loaded anew since the details were opened. */
  protected changeDescription({ id, description }: { id: number; description: string }): void {
    const listed = this.events?.items.find((event) => event.id === id);
    if (listed) listed.description = description;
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
