/*
 * Shows one device as rows of controls and turns what the person does into calls on the shared
 * services. Each change detection pass rebuilds the rows from the device and then brings the
 * toolbar and the playback timers in line with whether this view is active. Choosing, sliding and
 * picking a colour write the value into the function object before the service is called, so the
 * service finds it there. Single steps go through the stepper, which shares those same function
 * objects. Destroying the view ends a held step and stops the timers.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, type DoCheck, type ElementRef, inject, Input, ViewChild } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { scrollBehavior } from '../../core/helpers/dom';
import { activeTab } from '../../core/home/active-tab';
import { ownerIdent } from '../../core/home/command-template';
import { LongClickService } from '../../core/home/long-click.service';
import type {
  DeviceFunction,
  DeviceHeaderItem,
  FunctionButton,
  RgbValue,
  RoomDevice,
} from '../../core/records/home';
import type { MenuItem } from '../../core/ui/menu-item';
import { AppleTvPlayerComponent } from '../../device-cards/apple-tv-player.component';
import { ButtonsPanelComponent } from '../../device-cards/buttons-panel.component';
import { ColorTemperatureComponent } from '../../device-cards/color-temperature.component';
import { PreviewComponent } from '../../device-cards/preview.component';
import { RgbComponent } from '../../device-cards/rgb.component';
import { ThermostatCardComponent } from '../../device-cards/thermostat-card.component';
import { TouchPanelComponent } from '../../device-cards/touch-panel.component';
import { DeviceStatComponent } from '../../history/device-stat/device-stat.component';
import { CameraComponent } from '../../media/camera/camera.component';
import { BaseComponent } from '../../ui-kit/base/base.component';
import { ButtonComponent } from '../../ui-kit/button/button.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { SelectComponent } from '../../ui-kit/select/select.component';
import { SliderComponent } from '../../ui-kit/slider/slider.component';
import { SwitcherComponent } from '../../ui-kit/switcher/switcher.component';
import { deviceViewKind, isMediaPlayerDevice } from '../device-kinds';
import { isBusy } from '../device/tile-state';
import { DeviceRangeComponent } from '../range/device-range.component';
import { deviceKind, isPresent } from '../range/range-rules';
import { DeviceNoticeComponent } from './device-notice.component';
import { DeviceViewInfoComponent } from './device-view-info.component';
import {
  displayedFunctions,
  hasRow,
  isSecuritySwitcher,
  rowKind,
  SwitcherButtons,
  type RowKind,
} from './device-rows';
import { nowPlaying, titleText, type NowPlaying } from './now-playing';
import { PlaybackTimers, positionText } from './playback-timers';
import { Stepper } from './stepper';

/** Everything that can be done with one device: a row for each of its functions. */
@Component({
  selector: 'app-device-view',
  imports: [
    AppleTvPlayerComponent,
    ButtonComponent,
    ButtonsPanelComponent,
    CameraComponent,
    ColorTemperatureComponent,
    DeviceNoticeComponent,
    DeviceRangeComponent,
    DeviceStatComponent,
    DeviceViewInfoComponent,
    FormsModule,
    NgTemplateOutlet,
    PreviewComponent,
    RgbComponent,
    SelectComponent,
    SliderComponent,
    SvgIconComponent,
    SwitcherComponent,
    ThermostatCardComponent,
    TouchPanelComponent,
  ],
  templateUrl: './device-view.component.html',
  styleUrl: './device-view.component.css',
  host: {
    '[class.thermostat]': 'thermostat',
    '[class.player]': 'mediaCard',
    '(mouseup)': 'stepper.cancelStep()',
    '(touchend)': 'stepper.cancelStep()',
    '(touchcancel)': 'stepper.cancelStep()',
  },
})
export class DeviceViewComponent extends BaseComponent implements DoCheck {
  @Input({ required: true }) device!: RoomDevice;
  @Input() hide_info = false;
  /** The media card stands here whatever the device looks like. */
  @Input() appleTvPlayer = false;
  /** The one in view: only it hears the tabs and moves positions on. */
  @Input() active = true;
  @Input() paged = false;

  /**
   * The live list is passed as a function, so availability is judged by the devices of the moment.
   * With it the stepper also refuses what is not connected.
   */
  protected readonly stepper = new Stepper(this.ui, inject(LongClickService), () => this.socket.data.device);
  protected readonly timers = new PlaybackTimers(
    () => this.device,
    () => this.socket.data.device,
  );
  /**
   * Each pass replaces this list, but its entries point to the device's own function objects; what
   * a handler writes there is not lost.
   */
  protected rows: { func: DeviceFunction; kind: RowKind }[] = [];
  protected readonly deviceKind = deviceKind;
  protected readonly positionText = positionText;
  protected readonly titleText = titleText;

  /**
   * Static, so the element must stay outside any conditional block of the template.
   */
  @ViewChild('scroll', { static: true }) private scroll!: ElementRef<HTMLElement>;
  private readonly switcherButtons = new SwitcherButtons();
  /**
   * Remembers the last pass, so that becoming active can be told from staying active.
   */
  private wasActive = false;

  override onInit(): void {
    this.timers.trace('init');
    // Several of these views can be alive in a pager. Without the test for active, a page out of
    // view would bring the toolbar back too.
    this.listen(this.ui.backSub(), () => {
      if (this.active) this.ui.toolbarTemporaryHidden = false;
    });
    this.listen(this.frames.headerSub(), (item) => {
      if (this.active) this.chooseHeader(item as unknown as DeviceHeaderItem);
    });
  }

  /** The tree's objects are changed in place: the rows follow with every pass. */
  ngDoCheck(): void {
    // Angular calls this hook even when the input still holds the same object, which is why
    // changes made inside the device are seen. Filtering comes before the kind is stored, so the
    // template gets no row that it would have to skip.
    this.rows = displayedFunctions(this.device, { media: this.mediaCard, thermostat: this.thermostat })
      .filter((func) => hasRow(func, this.activeHeader, this.device.expanded))
      .map((func) => ({ func, kind: rowKind(func) }));
    this.syncActivity();
  }

  /**
   * A held step is ended first, since the release events of this host can no longer arrive. The
   * toolbar is given back only by the active view; one out of view must not change it for the page
   * that is showing.
   */
  override onDestroy(): void {
    this.stepper.cancelStep();
    this.timers.trace('destroy');
    if (this.active) this.hideToolbar(false);
    this.timers.stop();
  }

  protected get activeHeader(): string | null {
    return activeTab(this.device);
  }

  protected get mediaCard(): boolean {
    return this.appleTvPlayer || isMediaPlayerDevice(this.device);
  }

  protected get thermostat(): boolean {
    return deviceViewKind(this.device) === 'thermostat';
  }

  /** Rows of a screen that stands alone come and go one by one; the pages of a pager move as a whole. */
  protected get rowAnimation(): string[] {
    // An empty list means no animation classes. Otherwise a current sub-frame outside the three
    // named ones, or none at all, means that the rows are on their way out.
    if (this.paged) return [];
    const { subFrameCurrent } = this.frames;
    const isLeaving = !['device1', 'device2', 'multimedia'].includes(subFrameCurrent ?? '');
    if (isLeaving) return this.ui.getAnimationClasses('fadeOutUp');
    return this.frames.getVisibleEx(['device1', 'device2']) ? this.ui.getAnimationClasses('fadeInDown') : [];
  }

  // ——— what a row shows

  protected info(func: DeviceFunction): string {
    // The owner's ident is used for the lookup, because a function may belong to another device
    // than the one on show.
    const model = func['info_model'] as string | undefined;
    const value = model && this.ui.getModel(model, ownerIdent(this.device, func));
    return isPresent(value) ? String(value) : '';
  }

  /**
   * A value of 21 with the measure "°C" gives "21°C"; without a measure the bare value is shown.
   */
  protected measured(func: DeviceFunction): string {
    return isPresent(func.value) ? `${func.value}${func.measure ?? ''}` : '—';
  }

  /** What stands over a row's control; some controls carry their titles themselves. */
  protected titleBlock(func: DeviceFunction, kind: RowKind): { named: boolean; value: string } | null {
    if (['device_range', 'buttons', 'switcher', 'rgb'].includes(kind) || func['inline_title']) return null;
    // Buttons and selects are not named here, but the block still appears for them if there is
    // info text. With no name, value or info the result is null and no block is drawn. A slider of
    // 40 with measure "%" yields the value "40%", unless it counts seconds or hides its position.
    const named = kind !== 'button' && kind !== 'select' && Boolean(func.title || func.subtitle);
    const showsValue = kind === 'slider' && func.infoType !== 'seconds' && !func['hidePosition'];
    const value = showsValue ? this.measured(func) : '';
    return named || value || this.info(func) ? { named, value } : null;
  }

  protected isSecurity(func: DeviceFunction): boolean {
    return isSecuritySwitcher(this.device, func);
  }

  /**
   * Going through the cache matters: a new array with each pass would look like a changed input to
   * the switcher.
   */
  protected buttonsOf(func: DeviceFunction): FunctionButton[] {
    return this.switcherButtons.of(func, this.isSecurity(func), this.ui.lcl);
  }

  /**
   * Exactly two buttons without a security role look like a power switch. An armed and disarmed
   * pair stays in segments although it has two buttons as well.
   */
  protected presentation(func: DeviceFunction): string {
    return !this.isSecurity(func) && this.buttonsOf(func).length === 2 ? 'power-actions' : 'segments';
  }

  /** It takes no input: what is out of reach is off here as on the tile. */
  protected locked(func: DeviceFunction): boolean {
    // Unlike the stepper's isLocked, this does not ask for a known value: a choice can be made
    // even where the present state is unknown.
    const away = this.socket.away || !this.stepper.isAvailable(this.device, func);
    return Boolean(func.readOnly) || this.ui.editMode || away;
  }

  protected pending(func: DeviceFunction): boolean {
    return isPresent(func.loading) || isBusy(this.device);
  }

  protected commands(func: DeviceFunction) {
    // Title, icon, block and visibility model are parallel lists, and the titles set the count. A
    // single title is treated as a list of one, and so is a missing title, which still gives one
    // button. The index has to stay the original one, since it can serve as the argument of
    // pressCommand; hidden commands are therefore marked and not removed. A command with neither
    // block nor title is round.
    const at = <T>(field: string, index: number) => (func[field] as T[] | undefined)?.[index];
    const count = [func.title].flat().length;
    return Array.from({ length: count }, (_, index) => {
      const model = func.visibilityModel?.[index];
      const visible = !model || Boolean(this.ui.getModel(model, ownerIdent(this.device, func)));
      const [title, icon, block] = [
        [func.title].flat()[index],
        [func.icon].flat()[index],
        at<boolean>('block', index),
      ];
      return { index, title, icon, block, visible, round: !block && !title };
    });
  }

  /**
   * Null stands for a function that wants its title alone. A missing model gives an object with
   * empty texts instead, so callers have to tell the two apart.
   */
  protected playing(func: DeviceFunction): NowPlaying | null {
    return func.options?.['title_only']
      ? null
      : nowPlaying(func.model && this.ui.getModel(func.model, this.device.ident));
  }

  protected isPlayerOn(func: DeviceFunction): boolean {
    const model = func.options?.['model'] as string | undefined;
    return Boolean(model && this.ui.getModel(model, this.device.ident));
  }

  // ——— what the person does

  protected choose(func: DeviceFunction, value: unknown): void {
    // The function object carries the choice to the service, so the value must be in place before
    // the call.
    func.value = value;
    this.ui.clickButtons(this.device, func);
  }

  protected startMove(func: DeviceFunction): void {
    // While this is set, the playback timers leave the value alone; otherwise the handle would
    // creep on under the finger.
    func.moving = true;
  }

  protected cancelMove(func: DeviceFunction): void {
    func.moving = false;
    this.ui.update();
  }

  /**
   * Ends a drag and sends its value. The moving flag is cleared first, on the refused path too, or
   * a playback position would stand still from then on. A refused range keeps its old value and
   * asks for an update, so that the control can return to it. Steps still waiting are forgotten
   * before the new value is set, because they were counted from the old one.
   */
  protected commit(func: DeviceFunction, value: number, isRange: boolean): void {
    func.moving = false;
    if (isRange && this.stepper.rangeDisabled(this.device, func)) {
      this.ui.update();
      return;
    }
    this.stepper.forgetSteps(func);
    func.value = value;
    this.ui.changeSlider(this.device, func);
  }

  protected pickColor(func: DeviceFunction, color: RgbValue): void {
    func.value = color;
    this.ui.changeRgb(this.device, func);
  }

  protected leaveThermostat(event: Event): void {
    // The click is handled here in full; without this line it would go on to the elements around.
    event.stopPropagation();
    if (this.ui.activeRoom) this.ui.selectRoomNext(this.ui.activeRoom);
    this.ui.clickBack();
  }

  /** The argument fills the command: an index of the function's lists, or the pressed button. */
  protected pressCommand(func: DeviceFunction, argument: unknown): void {
    this.ui.clickButton(this.device, func, argument);
  }

  protected switchPlayer(func: DeviceFunction): void {
    const options = func.options ?? {};
    // The state at the moment of the press decides: a player that is on gets "command_inactive",
    // one that is off "command_active". The options object itself stands in for the function in
    // the call.
    const command = options[this.isPlayerOn(func) ? 'command_inactive' : 'command_active'];
    this.ui.clickButton(this.device, options as unknown as DeviceFunction, {
      ident: this.device.ident,
      command,
    });
  }

  protected get hasCharts(): boolean {
    return Boolean(this.device.functions?.some(({ view }) => view === 'graph'));
  }

  /** The hub sends the figures for as long as they are on show. */
  protected toggleCharts(): void {
    // The flag is turned first, as both the request to the hub and hasRow read it. The scroll
    // waits for a later task, because the chart's row is not in the page until a pass has rebuilt
    // the rows.
    this.device.expanded = !this.device.expanded;
    this.socket.setStatsDevices(this.device, this.device.expanded);
    if (this.device.expanded) this.after(0, () => this.scrollToChart());
  }

  private scrollToChart(): void {
    const area = this.scroll.nativeElement;
    // No chart, for instance when the section was closed again before this ran, means no
    // scrolling.
    const chart = area.querySelector('.chart');
    if (!chart) return;
    const before = chart.previousElementSibling;
    const card = area.querySelector('app-thermostat-card');
    // The edge is the line to bring to the top: the bottom of the element before the chart, else
    // that of the thermostat card, else 28 pixels above the chart. An element marked
    // "no-separator" does not count, and the card is tried in its place.
    let edge = chart.getBoundingClientRect().top - 28;
    if (before && !before.matches('.no-separator')) edge = before.getBoundingClientRect().bottom;
    else if (card) edge = card.getBoundingClientRect().bottom;
    // Rectangles are measured from the window, scrollTop from the content. Scrolled by 200, with
    // the edge at 610 and the area's top at 100, the target is 200 + 610 - 100 - 12 = 698, which
    // leaves a gap of 12 pixels above the edge.
    const top = area.scrollTop + edge - area.getBoundingClientRect().top - 12;
    area.scrollTo({ top, behavior: scrollBehavior(this.storage.settings.animation) });
  }

  /** The menus hold what this person may see. */
  protected get eventsEntry(): MenuItem | undefined {
    // The footer is searched first, the left header menu only when the footer has no such entry.
    // Undefined means that there is nothing to open.
    const isEvents = ({ view }: MenuItem) => view === 'events';
    return this.ui.footer?.items.find(isEvents) ?? this.ui.headerLeftMenu?.find(isEvents);
  }

  protected get settingsEntry(): MenuItem | undefined {
    const mayOpen = this.ui.checkUserRoleFunction('view_devices');
    return mayOpen ? this.ui.headerLeftMenu?.find(({ view }) => view === 'settings') : undefined;
  }

  protected openEvents(entry: MenuItem): void {
    // The filter is shared through the ui service and must be set before the view opens, so that
    // it can start with this device.
    this.ui.filter['device_id'] = this.device.device_id;
    this.ui.showViewEx(entry);
  }

  protected openSettings(entry: MenuItem): void {
    this.ui.filter['device_id'] = this.device.device_id;
    this.ui.showViewEx(entry);
    // The section is chosen in a later task, after the synchronous work of opening the view is
    // done.
    setTimeout(() => this.frames.setCurrent('settings', 'devices'));
  }

  // ——— private

  private chooseHeader(item: DeviceHeaderItem): void {
    const { device } = this;
    // The tab changes at once, before the hub has heard of it. An item without a command ends
    // there, as a purely local tab; otherwise the callback clears the choice again.
    device.active_header = item.ident;
    if (!item.command) return;
    const data = { ident: device.ident, command: item.command, value: item.ident };
    // Without a line the device stays as it is.
    this.socket.postData({ path: device.path, data }, () => (device.active_header = undefined));
  }

  /** The main screen, which draws the bar, has had its turn in this pass. */
  private hideToolbar(hidden: boolean): void {
    setTimeout(() => (this.ui.toolbarTemporaryHidden = hidden));
  }

  /**
   * Runs with each pass, yet the toolbar and the refresh are handled just once for each time the
   * view becomes active. Timers differ: they are synchronised in all active passes, since sliders
   * can appear or vanish, and stopped while the view is inactive.
   */
  private syncActivity(): void {
    if (!this.active) {
      this.wasActive = false;
      this.timers.stop();
      return;
    }
    if (!this.wasActive) {
      this.wasActive = true;
      const functions = this.device.functions ?? [];
      // A title row with a cover hides the toolbar. Without a cover false is written, which also
      // undoes what the page before may have left.
      this.hideToolbar(functions.some((func) => func.view === 'title' && Boolean(this.playing(func)?.cover)));
      if (this.device.refresh) this.ui.deviceChanged();
    }
    this.timers.sync(this.device);
  }
}
