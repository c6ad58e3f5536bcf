import { Component, Input } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { textOf } from '../assets/texts/look-up';
import type { DeviceFunction, RoomDevice } from '../core/records/home';
import { BaseControlComponent } from '../ui-kit/base/base-control.component';
import type { SelectOption } from '../ui-kit/base/forms';
import { SvgIconComponent } from '../ui-kit/icon/svg-icon.component';
import { SelectComponent } from '../ui-kit/select/select.component';
import { alarmNextTime, newAlarm, sortedAlarms, type StationAlarm } from './station/alarms';
import { StationAlarmsComponent, type AlarmCommand } from './station/alarms.component';
import { LONGEST_TEXT } from './station/quick-commands';
import { QuickCommandsComponent } from './station/quick-commands.component';

/** What the hub has read from the speaker's account. An error stands for what it could not read. */
interface StationSnapshot {
  sound?: { preset?: string; presets?: string[]; error?: string };
  alarms?: { items?: StationAlarm[]; error?: string };
}

type Reply = { result?: unknown; error?: unknown } | null | undefined;

const SNAPSHOT_PAUSE = 60_000;

/** A smart speaker with a voice assistant: what to say to it, its sound, its alarms. */
@Component({
  selector: 'app-station-controls',
  imports: [FormsModule, QuickCommandsComponent, SelectComponent, StationAlarmsComponent, SvgIconComponent],
  templateUrl: './station-controls.component.html',
  styleUrls: ['../ui-kit/field/field.css', './station/station.css', './station-controls.component.css'],
})
export class StationControlsComponent extends BaseControlComponent {
  @Input({ required: true }) func!: DeviceFunction;

  protected readonly longestText = LONGEST_TEXT;
  protected text = '';
  protected textMode: 'voice' | 'tts' = 'voice';
  protected pending = false;
  protected loading = false;
  protected message = '';
  protected cloud: StationSnapshot | null = null;
  protected draft = newAlarm();

  private station?: RoomDevice;
  /** What was asked for another speaker is not answered here. */
  private generation = 0;
  private refreshTimer?: ReturnType<typeof setInterval>;
  private options = {
    texts: {},
    ids: undefined as string[] | undefined,
    modes: [] as SelectOption[],
    presets: [] as SelectOption[],
  };

  @Input({ required: true }) set device(device: RoomDevice) {
    const isOther = device.ident !== this.station?.ident;
    this.station = device;
    if (isOther) this.start();
  }

  get device(): RoomDevice {
    return this.station!;
  }

  override onDestroy(): void {
    this.generation++;
    clearInterval(this.refreshTimer);
  }

  protected get locked(): boolean {
    return Boolean(this.func?.readOnly) || this.ui.editMode;
  }

  protected get disabled(): boolean {
    return this.locked || this.pending;
  }

  protected get alarms(): StationAlarm[] | null {
    const items = this.cloud?.alarms?.items;
    return Array.isArray(items) ? sortedAlarms(items, new Date()) : null;
  }

  protected get nextAlarm(): StationAlarm | undefined {
    return this.alarms?.find((alarm) => alarmNextTime(alarm, new Date()));
  }

  /** The selects keep their options until the texts or the presets change. */
  protected get lists(): { modes: SelectOption[]; presets: SelectOption[] } {
    const { station: texts } = this.ui.lcl;
    const ids = this.cloud?.sound?.presets;
    if (this.options.texts !== texts || this.options.ids !== ids) {
      const modes = [
        { id: 'voice', title: texts.command },
        { id: 'tts', title: texts.speak },
      ];
      const presets = (ids ?? []).map((id) => ({ id, title: textOf(texts.presets, id) ?? id }));
      this.options = { texts, ids, modes, presets };
    }
    return this.options;
  }

  protected errorText(key: string): string {
    const { errors } = this.ui.lcl.station;
    return textOf(errors, key) ?? errors.command_error;
  }

  protected sendText(): void {
    const text = this.text.trim();
    if (text && this.text.length <= LONGEST_TEXT) void this.action(this.textMode, text);
  }

  protected order({ command, value }: AlarmCommand): void {
    void this.action(command, value, true);
  }

  protected async action(command: string, value: unknown, refresh = false): Promise<void> {
    if (this.disabled) return;
    const { generation } = this;
    this.pending = true;
    this.message = '';
    const failure = await this.request(command, value).then(
      () => null,
      (key: string) => key,
    );
    if (generation !== this.generation) return;
    // Before the snapshot, which waits for no command.
    this.pending = false;
    if (failure === null) this.message = this.ui.lcl.station.sent;
    else this.message = failure ? this.errorText(failure) : this.ui.names.noAnswer;
    // What nobody has answered may have been done: the list tells, before it is done a second time.
    if (!failure && refresh) void this.refreshCloud();
  }

  protected async refreshCloud(): Promise<void> {
    if (this.loading || this.pending || !this.station || !this.func) return;
    const { generation } = this;
    this.loading = true;
    const snapshot = await this.request('snapshot', null).then(
      (answer) => answer as StationSnapshot,
      (key: string): StationSnapshot => {
        const error = textOf(this.ui.lcl.station.errors, key) ? key : 'cloud_error';
        return { sound: { error }, alarms: { error } };
      },
    );
    if (generation !== this.generation) return;
    this.cloud = snapshot;
    this.loading = false;
  }

  /** Another speaker: nothing of the one before is left. */
  private start(): void {
    this.generation++;
    this.text = this.message = '';
    this.cloud = null;
    this.draft = newAlarm();
    this.pending = this.loading = false;
    clearInterval(this.refreshTimer);
    // The function comes with the same pass.
    void Promise.resolve().then(() => this.refreshCloud());
    this.refreshTimer = setInterval(() => void this.refreshCloud(), SNAPSHOT_PAUSE);
  }

  /** Rejects with the key of an error text, or an empty one when there was no answer. */
  private async request(command: string, value: unknown): Promise<unknown> {
    const { ident } = this.device;
    // A question may wait for the line; what the speaker is to do may not.
    const hub = command === 'snapshot' ? this.socket : this.ui;
    const reply = await hub.deviceCommand<Reply>({ ident, command, value }).catch((error: unknown) => {
      throw String((error as Error | undefined)?.message ?? '');
    });
    const answer = (reply?.result || reply) as Reply;
    if (!answer || answer.error) throw String(answer?.error ?? 'command_error');
    return answer;
  }
}
