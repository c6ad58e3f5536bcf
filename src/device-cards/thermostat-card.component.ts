/*
 * Draws a thermostat's channels, sensors and profile, and sends what a person changes. Each change
 * detection pass takes one snapshot of device and status in ngDoCheck, and the getters read from
 * it, so the rows of a pass agree. A shown value comes from the steps under way, else from a
 * pending command, else from the live model. Toggles, blocks, profiles and steps all leave through
 * send(), whose key must be the one under which the value is looked up again. Another ident drops
 * the snapshot, the pending commands and the cached equipment texts, because they belong to the
 * previous device.
 */
import { CdkTrapFocus } from '@angular/cdk/a11y';
import { OverlayModule, type ConnectedPosition } from '@angular/cdk/overlay';
import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  EventEmitter,
  inject,
  Input,
  NgZone,
  Output,
  type DoCheck,
  type OnChanges,
  type OnDestroy,
  type OnInit,
  type SimpleChanges,
} from '@angular/core';
import { Subject } from 'rxjs';
import { LongClickService } from '../core/home/long-click.service';
import { findDeviceIndex } from '../core/home/model-path';
import { hubNow } from '../core/link/hub-clock';
import { SocketService } from '../core/link/socket.service';
import type { DeviceFunction, FunctionButton, RoomDevice } from '../core/records/home';
import { StorageService } from '../core/store/storage.service';
import { UiService } from '../core/ui/ui.service';
import { Stepper, type Direction } from '../rooms/device-view/stepper';
import { SvgIconComponent } from '../ui-kit/icon/svg-icon.component';
import {
  declaresSensor,
  findChannels,
  numberOf,
  THERMOSTAT_SENSORS,
  type ThermostatChannel,
  type ThermostatSensor,
} from './thermostat/channels';
import { EquipmentCache, labelOf, type ClimateEquipmentSummary } from './thermostat/equipment';
import { numberText } from './thermostat/number-text';
import { ThermostatCommands } from './thermostat/thermostat-commands';

type ChannelState = 'unavailable' | 'forcedOff' | 'noSensor' | 'regulating' | 'paused';

/** The line below a channel's name. */
export interface ThermostatChannelStatus {
  text: string;
  tooltip: string;
  active: boolean;
  warning: boolean;
}

/** Everything that one pass draws comes from one device and one status. */
interface Snapshot {
  /**
   * The device that this look was taken for: once the input names another one, the snapshot no
   * longer counts.
   */
  ident: string;
  device: RoomDevice | null;
  status: Record<string, unknown> | null;
  /**
   * Filled by the first read of the channels getter, so the functions are searched once per
   * snapshot.
   */
  channels?: ThermostatChannel[];
}

/** Reports grow old without any news. */
const REDRAW = 15_000;
/**
 * Rows that the card shows at once; channels beyond them go to extraChannels.
 */
const SHOWN_IN_CARD = 3;

/**
 * A climate controller with up to seven channels, as a card of the dashboard or as the screen of the device. It reads the
 * live values itself and sends its commands itself, one at a time.
 */
@Component({
  selector: 'app-thermostat-card',
  imports: [CdkTrapFocus, NgTemplateOutlet, OverlayModule, SvgIconComponent],
  templateUrl: './thermostat-card.component.html',
  styleUrls: ['../ui-kit/switcher/track.css', './choices.css', './thermostat-card.component.css'],
  host: { '[class.device]': 'isDevice' },
})
export class ThermostatCardComponent implements OnInit, OnChanges, DoCheck, OnDestroy {
  protected readonly ui = inject(UiService);
  private readonly socket = inject(SocketService);
  private readonly storage = inject(StorageService);

  @Input() ident = '';
  @Input() title = '';
  @Input() roomTitle = '';
  @Input() presentation: 'card' | 'device' = 'card';
  /** Keys of channels that the card leaves out. */
  @Input() hiddenChannels?: unknown;
  @Output() backRequested = new EventEmitter<MouseEvent>();

  protected expanded = false;
  protected profileOpen = false;
  protected controlHelpOpen = false;
  protected commandError = '';
  protected readonly belowEnd: ConnectedPosition[] = [
    { originX: 'end', originY: 'bottom', overlayX: 'end', overlayY: 'top' },
    { originX: 'end', originY: 'top', overlayX: 'end', overlayY: 'bottom' },
  ];

  /**
   * The last argument receives the outcome: null clears the message, an empty text becomes the
   * general "commandError" label, and any other text is shown as it is.
   */
  private readonly commands = new ThermostatCommands(
    {
      postData: (command) => this.socket.postData(command),
      postDataSub: () => this.socket.postDataSub(),
      acknowledges: () => this.ui.checkServerVersion('>=1.1.223'),
    },
    (text) => (this.commandError = text === null ? '' : text || this.label('commandError')),
  );
  /** Its steps go out as the card's own commands: the usual ones would lift a block. */
  protected readonly stepper = new Stepper(
    this.ui,
    new LongClickService(
      {
        commands: new Subject(),
        // The data is there because step() lets nothing through that canCommand() has refused for
        // want of a command. The type serves as the key, the same one that value() asks for.
        changeSlider: (_, func) => this.send(func.type, func.data!.command, func.value, func.model),
      },
      inject(NgZone),
    ),
  );
  private readonly equipmentCache = new EquipmentCache();
  private templateSnapshot: Snapshot | null = null;
  private equipmentClock?: ReturnType<typeof setInterval>;

  ngOnInit(): void {
    // Nothing to do: its turn alone draws the card anew.
    this.equipmentClock = setInterval(() => {}, REDRAW);
  }

  ngOnChanges(changes: SimpleChanges): void {
    // Changes of the titles, the presentation or the hidden channels leave pending commands and
    // open panels alone.
    if (!changes['ident']) return;
    this.templateSnapshot = null;
    this.commands.clear();
    // The cache is keyed by channel, not by device, so "heating" of the old device would otherwise
    // share its place with that of the new one.
    this.equipmentCache.clear();
    this.expanded = this.profileOpen = this.controlHelpOpen = false;
    this.commandError = '';
  }

  ngDoCheck(): void {
    // The snapshot comes first, so that settling and the template that follows see the state of
    // this pass.
    this.templateSnapshot = this.look();
    this.commands.settle((model) => this.live(model));
    // Only the message about the lost connection goes away by itself once the socket is back; an
    // error from a command stays until a later outcome or another command replaces it.
    if (!this.socket.away && this.commandError === this.ui.names.notConnected) this.commandError = '';
  }

  ngOnDestroy(): void {
    this.stepper.cancelStep();
    // The timer would otherwise go on ticking after the card is gone.
    clearInterval(this.equipmentClock);
    this.commands.clear();
  }

  // ——— the device

  protected get isDevice(): boolean {
    return this.presentation === 'device';
  }

  protected get device(): RoomDevice | null {
    return this.snapshot.device;
  }

  protected get available(): boolean {
    const { device, status } = this.snapshot;
    // A status without a "connected" field counts as connected; only an explicit false makes the
    // device unavailable.
    return Boolean(device && status && status['connected'] !== false);
  }

  protected get heading(): string {
    return this.roomTitle || this.title || this.device?.title || this.label('title');
  }

  protected get sensors(): (ThermostatSensor & { value: number })[] {
    return THERMOSTAT_SENSORS.flatMap((sensor) => {
      const value = this.sensorValue(sensor.type);
      const declared = declaresSensor(sensor.type, this.functions, this.channels);
      // The comparison is with null, so a reading of 0 is still shown.
      return value !== null && declared ? { ...sensor, value } : [];
    });
  }

  protected get channels(): ThermostatChannel[] {
    return (this.snapshot.channels ??= findChannels(this.functions));
  }

  protected get visibleChannels(): ThermostatChannel[] {
    // Hidden channels are taken out before the cut, so they use up none of the three places: with
    // five channels and one hidden, the card shows three and leaves one as extra.
    return this.isDevice ? this.channels : this.displayChannels.slice(0, SHOWN_IN_CARD);
  }

  protected get extraChannels(): ThermostatChannel[] {
    return this.isDevice ? [] : this.displayChannels.slice(SHOWN_IN_CARD);
  }

  protected get extraTitle(): string {
    return this.extraChannels.map(({ key }) => this.label(key)).join(' · ');
  }

  // ——— values

  protected label(key: string): string {
    // A text that the dictionary lacks appears as its key.
    return labelOf(this.ui.lcl.thermostat, key);
  }

  protected format(value: unknown, unit = ''): string {
    return numberText(value, unit, this.language);
  }

  /** What a function shows: the steps under way, else the value on its way, else the live one. */
  protected value(func: DeviceFunction): unknown {
    // Uses ?? and not ||, so that a fixed value of 0 is shown and not skipped.
    return func.fixedValue ?? this.commands.shown(func.type, this.live(func.model));
  }

  protected enabled({ controlFunc }: ThermostatChannel): boolean {
    // A channel without a switch function is never enabled, and so reads as paused.
    return Boolean(controlFunc && this.value(controlFunc));
  }

  protected forcedOff({ func }: ThermostatChannel): boolean {
    const { offPowerModel, offPowerCommand = '' } = func;
    // The pending block is looked up under the command's name, which is also the key that
    // toggleForcedOff() sends it with.
    return Boolean(offPowerModel && this.commands.shown(offPowerCommand, this.live(offPowerModel)));
  }

  protected forcedOffLabel(channel: ThermostatChannel): string {
    return this.label(this.forcedOff(channel) ? 'unblock' : channel.blockLabel);
  }

  protected forcedOffHelp(channel: ThermostatChannel): string {
    // While blocked, the help is about lifting the block; otherwise it depends on whether the
    // channel regulates or is paused.
    if (this.forcedOff(channel)) return this.label('clearForcedOff');
    return this.label(this.enabled(channel) ? 'forceOff' : 'forceOffPaused');
  }

  /** The command under this key is on its way. */
  protected sending(key?: string): boolean {
    return Boolean(key && this.commands.pending.get(key)?.sending);
  }

  // ——— the equipment behind a channel

  protected channelState(channel: ThermostatChannel): ChannelState {
    // The first reason that applies wins: an offline device hides a block, a block hides a pause,
    // and a missing reading counts only for a channel that is enabled and not blocked.
    if (!this.available) return 'unavailable';
    if (this.forcedOff(channel)) return 'forcedOff';
    if (!this.enabled(channel)) return 'paused';
    return this.sensorValue(channel.sensor) === null ? 'noSensor' : 'regulating';
  }

  /** A channel that regulates shows its equipment, any other one why it does not. */
  protected channelStatus(channel: ThermostatChannel): ThermostatChannelStatus {
    const summary = this.equipment(channel);
    const state = this.channelState(channel);
    // "none" wins over the channel's own state, so a row without equipment says so even when it is
    // paused. Otherwise a blocked channel whose valve is still open reads as blocked, and the
    // valve appears in the tooltip.
    const shown = summary.state === 'none' || state === 'regulating' ? summary.state : state;
    // Both sides can also agree on "unavailable"; the summary's own text is then used, without a
    // second heading in the tooltip.
    if (shown === summary.state) {
      const { text, tooltip, warning } = summary;
      return { text, tooltip, active: shown === 'on', warning };
    }
    const text = this.label(shown);
    // A pause or a block is somebody's choice and no trouble, so neither of them warns.
    const warning = shown === 'unavailable' || shown === 'noSensor';
    return { text, tooltip: `${text}\n${summary.tooltip}`, active: false, warning };
  }

  private equipment({ key }: ThermostatChannel): ClimateEquipmentSummary {
    const report = this.snapshot.status?.['climate_equipment'];
    const words = {
      texts: this.ui.lcl.thermostat,
      language: this.language,
      format: (value: unknown, unit: string) => this.format(value, unit),
    };
    // The age of the report is measured against hubNow() and not against the cache's default, the
    // browser's clock.
    return this.equipmentCache.of(key, report, this.available, words, hubNow(this.socket.data));
  }

  // ——— what may be done

  /** With `ignoreBusy`: whether it could be done if nothing else were under way. Without, one command at a time. */
  protected canCommand(func: DeviceFunction | null | undefined, ignoreBusy = false): boolean {
    // These conditions hold even with ignoreBusy: the device is available, and the function has a
    // command and may be written.
    if (!this.available || !func?.data?.command || func.readOnly) return false;
    return ignoreBusy || (!this.profileChanging && !this.commands.sending);
  }

  /** Steps go on while a command waits, but not from the wish of another profile. */
  protected canStep({ func }: ThermostatChannel, direction: Direction, ignoreBusy = false): boolean {
    // The busy check of canCommand() is skipped on purpose, since further steps may follow while
    // an earlier command is on its way. A profile change is therefore tested here separately.
    if (!this.canCommand(func, true) || (this.profileChanging && !ignoreBusy)) return false;
    // Limits and value may arrive as text; numberOf() turns "21.5" into 21.5 and anything unusable
    // into null, which refuses the step below.
    const [value, min, max, step] = [this.value(func), func.valueMin, func.valueMax, func.valueStep].map(
      numberOf,
    );
    if (value === null || min === null || max === null || step === null || min > max || step <= 0)
      return false;
    // At a limit only the way back is open: with a value of 30 and a maximum of 30, up is refused
    // and down allowed.
    return direction > 0 ? value < max : value > min;
  }

  protected canForceOff({ func }: ThermostatChannel, ignoreBusy = false): boolean {
    // Blocking needs both the model to read and the command to send, on top of a function that can
    // be commanded.
    return this.canCommand(func, ignoreBusy) && Boolean(func.offPowerModel && func.offPowerCommand);
  }

  // ——— what a person does

  protected toggle(channel: ThermostatChannel): void {
    const { controlFunc } = channel;
    if (!controlFunc || !this.canCommand(controlFunc)) return;
    // Inverts what is shown, not what is live: a switch whose "on" is still pending is turned off
    // by the next press.
    this.send(controlFunc.type, controlFunc.data!.command, !this.enabled(channel), controlFunc.model);
  }

  protected toggleForcedOff(channel: ThermostatChannel): void {
    if (!this.canForceOff(channel)) return;
    const { offPowerCommand, offPowerModel } = channel.func;
    // The command is its own key here, so that forcedOff() finds the pending value under the same
    // name.
    this.send(offPowerCommand!, offPowerCommand!, !this.forcedOff(channel), offPowerModel);
  }

  protected step(event: MouseEvent | TouchEvent, channel: ThermostatChannel, direction: Direction): void {
    const { device } = this;
    // The device is taken once, so the one that was checked is the one handed to the stepper.
    if (!device || !this.canStep(channel, direction)) return;
    const { func } = channel;
    // Steps go on from what is shown.
    func.value = this.value(func);
    if (event.type === 'click') this.stepper.keyboard(event as MouseEvent, device, func, direction);
    else this.stepper.press(event, device, func, direction);
  }

  // ——— the profile

  protected get profile(): (DeviceFunction & { buttons: FunctionButton[] }) | null {
    // A "mode" function without a list of buttons is passed over, so the other profile members can
    // search the buttons without a check.
    const found = this.functions.find(({ type, buttons }) => type === 'mode' && Array.isArray(buttons));
    return (found as (DeviceFunction & { buttons: FunctionButton[] }) | undefined) ?? null;
  }

  protected get profileValue(): unknown {
    return this.profile ? this.value(this.profile) : '';
  }

  protected get profileTitle(): string {
    const { profile, profileValue } = this;
    // Buttons are matched strictly: a value of 1 does not find a button with "1", and the general
    // label is shown instead.
    return profile?.buttons.find(({ value }) => value === profileValue)?.title ?? this.label('profile');
  }

  /** A second press closes them. */
  protected openProfiles(): void {
    // Closing is possible at any time, whereas opening needs a profile that can be commanded now.
    this.profileOpen = !this.profileOpen && this.canCommand(this.profile);
  }

  /** Another profile brings other wishes: what was on its way for the old one is forgotten. */
  protected changeProfile(value: unknown): void {
    this.profileOpen = false;
    const { profile } = this;
    // The value must belong to one of the buttons and differ from the shown one, so pressing the
    // current profile just closes the list.
    const isOther = profile?.buttons.some((button) => button.value === value) && value !== this.profileValue;
    if (!profile || !isOther || !this.canCommand(profile)) return;
    // Clearing comes after the checks and before the send: a refused change forgets nothing, and
    // the new command is not wiped along with the old ones.
    this.commands.clear();
    this.send('mode', profile.data!.command, value, profile.model);
  }

  /** Until the device reports the new profile, nobody knows what its wishes are. */
  private get profileChanging(): boolean {
    const change = this.commands.pending.get('mode');
    // With "eco" pending and "comfort" live this is true, and it ends when the live value equals
    // the pending one or the pending change is gone.
    return Boolean(change && this.profile && this.live(this.profile.model) !== change.value);
  }

  // ——— private

  private get language(): 'ru' | 'en' {
    return this.storage.settings.localization === 'ru' ? 'ru' : 'en';
  }

  private get functions(): DeviceFunction[] {
    return this.device?.functions ?? [];
  }

  private get displayChannels(): ThermostatChannel[] {
    const { channels, hiddenChannels } = this;
    // The input is untyped, so anything but an array hides nothing. The screen of the device
    // ignores the list and shows all its channels.
    const hidden: unknown[] = !this.isDevice && Array.isArray(hiddenChannels) ? hiddenChannels : [];
    return channels.filter(({ key }) => !hidden.includes(key));
  }

  private get snapshot(): Snapshot {
    // Before the first pass, or when the ident has just changed, a fresh look is returned without
    // being kept; ngDoCheck stores the next one.
    return this.templateSnapshot?.ident === this.ident ? this.templateSnapshot : this.look();
  }

  private look(): Snapshot {
    const { ident } = this;
    const list = this.socket.data.device;
    const index = ident ? findDeviceIndex(list, ident) : undefined;
    // An unknown device and one without a status both give null, so readers have one empty case to
    // handle.
    const status = index === undefined ? null : (list[index].status ?? null);
    return { ident, device: ident ? this.ui.findDevice(ident) : null, status };
  }

  private live(model?: string): unknown {
    return model ? this.ui.getModel(model, this.ident) : undefined;
  }

  private sensorValue(type: string): number | null {
    return numberOf(this.snapshot.status?.[type]);
  }

  private send(key: string, command: string, value: unknown, model?: string): void {
    const { away } = this.socket;
    // While the socket is away the command is dropped, not queued, and the message tells why.
    // Otherwise the old message goes before the new command leaves.
    this.commandError = away ? this.ui.names.notConnected : '';
    if (!away) this.commands.send({ ident: this.ident, path: this.device?.path }, key, command, value, model);
  }
}
