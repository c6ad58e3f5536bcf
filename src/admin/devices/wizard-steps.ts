import type { DriverItem } from '../../core/home/catalog-items';

/*
 * Which page of the wizard follows which. What it depends on comes in, where to go comes out; the wizard itself does
 * what belongs to entering and leaving a page.
 */

export type WizardPage =
  | 'devicePreConfig'
  | 'connectionType'
  | 'wifiSelect'
  | 'deviceParent'
  | 'findDevice'
  | 'deviceSettings'
  | 'deviceFinalSettings';

/** Their names among the texts of the devices. */
export const TITLES = {
  devicePreConfig: 'pre_config',
  connectionType: 'choose_connection_type',
  wifiSelect: 'select_wifi',
  deviceParent: 'choose_device',
  findDevice: 'choose_device',
  deviceSettings: 'set_device_params',
  deviceFinalSettings: 'set_device_params',
} as const satisfies Record<WizardPage, string>;

type Driver = Pick<DriverItem, 'steps'> & Partial<DriverItem>;

export interface Moment {
  /** The open page. */
  page: string | null;
  driver: Driver;
  isNew: boolean;
  /** Within another wizard, which wants only the device itself. */
  embedded?: boolean;
  /** The device is not in the network yet. */
  outside?: boolean;
}

export function pageAfter(moment: Moment): WizardPage {
  const { page, driver, isNew, embedded, outside } = moment;
  if (page === 'driverSelect' && driver.pre_config) return 'devicePreConfig';
  if (page === 'driverSelect' && driver.wifi_connect) return 'connectionType';
  if (page === 'connectionType' && outside) return 'wifiSelect';
  if (page === 'findDevice') return 'deviceSettings';
  if (embedded) return 'deviceFinalSettings';
  if (isNew && driver.select_parent_support && page !== 'deviceParent') return 'deviceParent';
  return isNew && driver.find_devices_support ? 'findDevice' : 'deviceSettings';
}

export interface StepEnd {
  /** The command of the step is sent. */
  sends: boolean;
  /** Where the wizard goes at once; "wait" leaves that to the answer. */
  then: 'next' | 'wait' | 'final';
}

/** What happens when a step of the driver is left. */
export function endOfStep({ steps }: Driver, subStep: number): StepEnd {
  const step = steps[subStep];
  const sends = Boolean(step?.command);
  if (isFinalWithoutSaving({ steps }, subStep)) return { sends, then: 'wait' };
  if (subStep >= steps.length - 1) return { sends: false, then: 'final' };
  return { sends, then: sends && step.continue === false ? 'wait' : 'next' };
}

/** The last step may have to ask the driver before anything is saved: only its answer opens the final settings. */
export function isFinalWithoutSaving({ steps }: Driver, subStep: number): boolean {
  const step = steps[subStep];
  return Boolean(step?.command) && step.save_before_command === false && subStep === steps.length - 1;
}

/** Where "continue" in an answer leads, when the wizard is still at the step that has asked. */
export function afterAnswer(driver: Driver, subStep: number): 'next' | 'final' {
  return subStep >= driver.steps.length - 1 ? 'final' : 'next';
}

/** How many steps the counter promises. */
export function countSteps({ find_devices_support, pre_config, steps }: Driver): number {
  return (find_devices_support ? 1 : 0) + (pre_config ? 1 : 0) + (steps.length || 1);
}
