import { FormControl } from '@angular/forms';
import { hubText, type HubText } from '../../core/helpers/hub-text';
import type { DeviceCommand } from '../../core/records/hub';
import type { DeviceForm } from './device-form';
import type { DeviceInputs, roomChoices } from './device-inputs';
import { isEmpty, type EditedDevice } from './settings';
import { isFinalWithoutSaving } from './wizard-steps';

/** What a driver answers: known keys steer the wizard, all others are values for the form. */
export type DeviceWizardReply = Record<string, unknown>;

/** A device behind the one that is set up, or a room that such a device names. */
interface Found {
  id: number | string;
  name?: string;
  zone_id?: number | null;
}

export interface ConversationHost {
  readonly device: EditedDevice;
  readonly form: DeviceForm;
  readonly inputs: DeviceInputs;
  readonly subStep: number;
  readonly language: string;
  /** It was closed, or works on another device by now. */
  readonly ended: boolean;
  send(command: DeviceCommand): Promise<DeviceWizardReply | null>;
  /** Rejects when the device could not be saved. */
  saveBefore(skipValidation: boolean, wizardStep: boolean): Promise<unknown>;
  reload(): Promise<void>;
  /** The driver agrees. `step` is the one that has asked it, unless a field did. */
  proceed(step: number | null): void;
  showStep(step: number): void;
  busy(on: boolean): void;
  log(...values: unknown[]): void;
}

export interface CommandOptions {
  /** Also a form with faults is sent. */
  skipValidation?: boolean;
  /** The command changes the device itself. */
  reload?: boolean;
  /** Off: a device that the hub knows is not saved first. */
  saveFirst?: boolean;
  /** The command of the open step, not of one of its fields. */
  wizardStep?: boolean;
}

export interface StepCommand {
  command: string;
  key?: string;
  param?: unknown;
  value?: unknown;
}

const PICTURE = /^data:image\/(png|jpeg|gif|webp);base64,[a-z\d+/]+={0,2}$/i;
const PICTURE_LIMIT = 175_000;

/** A picture that a driver may show; nothing for anything else. */
export const pictureOf = (value: unknown): string =>
  typeof value === 'string' && value.length <= PICTURE_LIMIT && PICTURE.test(value) ? value : '';

/** The wizard asks a driver, and does what it answers. A refusal is an answer too: the wizard stays where it was. */
export class DriverConversation {
  private wizardImage = '';
  /** The step that shows it. */
  private imageStep = 0;
  wizardError = '';
  /** What the last command has failed at, when the driver has said nothing about it. */
  failed: 'answer' | 'step' | null = null;

  constructor(private readonly host: ConversationHost) {}

  /** To be typed off at the open step. */
  get picture(): string {
    return this.imageStep === this.host.subStep ? this.wizardImage : '';
  }

  async deviceCommand(command: StepCommand, options: CommandOptions = {}): Promise<void> {
    const { skipValidation = false, reload = false, saveFirst = true, wizardStep = false } = options;
    const { host } = this;
    const { device, form, subStep } = host;
    this.wizardError = '';
    this.failed = null;
    const step = form.driver.steps[subStep];
    const own = step?.command === command.command ? step : undefined;
    const answer = form.control(own?.command_value);
    const isFinal = wizardStep && isFinalWithoutSaving(form.driver, subStep);

    if (!device.id || saveFirst) {
      host.busy(true);
      try {
        await host.saveBefore(skipValidation, wizardStep);
      } catch {
        return;
      } finally {
        host.busy(false);
      }
      if (!device.id || host.ended) return;
    }

    host.busy(true);
    const { command: name } = command;
    try {
      const ident = device.ident ?? '';
      host.log('try:deviceCommand', { ident, command: name });
      const reply = await host.send({ ...command, ident, data: form.value });
      // Values may be passwords and tokens.
      host.log('done:deviceCommand', name, Object.keys(reply ?? {}).join(', '));
      if (host.ended) return;
      this.applyReply(reply ?? {}, answer, wizardStep ? subStep : null);
      if (reload) await host.reload();
    } catch (error) {
      host.log('error:deviceCommand', name, answer || isFinal ? '' : (error as Error)?.message);
      if (!host.ended) this.failed = answer ? 'answer' : isFinal ? 'step' : null;
    } finally {
      host.busy(false);
    }
  }

  /** Key by key, in the order of the hub: a later one may need what an earlier one has changed. */
  applyReply(reply: DeviceWizardReply, answer: FormControl | undefined, step: number | null): void {
    const { host } = this;
    const { form, inputs, language } = host;
    const effects: Record<string, (value: never) => void> = {
      wizard_image: (value: unknown) => {
        const picture = pictureOf(value);
        if (answer && picture && this.wizardImage && picture !== this.wizardImage) answer.setValue('');
        this.wizardImage = picture;
      },
      wizard_error: (value: HubText) => (this.wizardError = hubText(value, language)),
      devices: (found: Found[]) => this.askForRooms(found, ({ zone_id }) => zone_id),
      zones: (found: Found[]) =>
        this.askForRooms(
          found,
          ({ name }, rooms) => rooms.find(({ title, hub_name }) => name === hub_name || name === title)?.id,
        ),
      clear_fields: (names: unknown) => {
        for (const name of listOf<string>(names)) form.control(name)?.setValue(null);
      },
      continue: (on: boolean) => {
        if (on !== false) host.proceed(step);
      },
      goto: (index: number) => {
        if (form.driver.steps[index]) host.showStep(index);
      },
      update_items: (change: { key?: string; items?: never[] } | null) => {
        if (change?.key && Array.isArray(change.items)) form.takeSaying(change.key, { items: change.items });
      },
      force: () => {},
    };
    for (const [key, value] of Object.entries(reply)) {
      if (Object.hasOwn(effects, key)) effects[key](value as never);
      else this.takeValue(key, value, reply['force'] === true);
      if (host.ended) return;
    }
    // Its answer may have led to another step.
    if ('wizard_image' in reply) this.imageStep = host.subStep;
    inputs.check();
  }

  private takeValue(key: string, value: unknown, force: boolean): void {
    const { form } = this.host;
    const isLabel = form.driverSettings.some((setting) => setting.key === key && setting.type === 'label');
    const control = form.control(key);
    if (isLabel) form.takeSaying(key, { text: String(value ?? '') });
    else if (control && (force || (!isEmpty(value) && isEmpty(control.value)))) control.setValue(value);
  }

  private askForRooms(
    found: unknown,
    roomOf: (item: Found, rooms: ReturnType<typeof roomChoices>) => number | null | undefined,
  ): void {
    const { form, inputs } = this.host;
    const items = listOf<Found>(found).filter((item) => !isEmpty(item?.id));
    const rooms = inputs.askForRooms(items);
    for (const item of items) {
      const control = new FormControl(roomOf(item, rooms) ?? null);
      form.group.setControl(String(item.id), control, { emitEvent: false });
    }
  }
}

const listOf = <T>(value: unknown): T[] => (Array.isArray(value) ? value : []);
