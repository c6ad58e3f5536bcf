import type { AutomationRule } from '../model/automation-rule';
import type { ActionType } from '../model/items';
import type { ParameterDescriptor } from '../model/payload';
import { optionOf } from '../model/rule-words';

/** What the target of a rule wants to know: the text of a message, the state of a lamp. */

/** The chosen action, also while the hub does not list it. */
export const getActionType = (rule: AutomationRule): ActionType | undefined =>
  rule.listedType ?? rule.actionType;

export const getActionParameterConfig = (rule: AutomationRule): ParameterDescriptor | null =>
  getActionType(rule)?.settingTitleObject ?? null;

export const canExpandAction = (rule: AutomationRule): boolean =>
  rule.device_name === 'scripts' || rule.device_name === 'push' || getActionParameterConfig(rule) !== null;

/** The text may name settings, whose values the hub puts in. */
export function isActionTemplateMode(rule: AutomationRule): boolean {
  const config = getActionParameterConfig(rule);
  if (!config || config.type === 'onoff' || config.type === 'list') return false;
  return Boolean(config.template) || rule.device_name === 'push';
}

/** The text as people type it: with the names of settings in place of the hub's tokens. */
export const actionParameterValue = (rule: AutomationRule): unknown =>
  isActionTemplateMode(rule) ? rule.toTemplateDisplay(rule.device_parameter) : rule.device_parameter;

export function setActionParameterValue(rule: AutomationRule, text: string): void {
  rule.device_parameter = isActionTemplateMode(rule) ? rule.toTemplateStorage(text) : text;
}

export function insertActionTemplateVariable(rule: AutomationRule, label: string): void {
  const shown = String(actionParameterValue(rule) ?? '');
  setActionParameterValue(rule, shown + (shown && !shown.endsWith(' ') ? ' ' : '') + label);
}

/** The value in the words of the hub. */
export function actionParameterDisplay(rule: AutomationRule): string {
  const value = actionParameterValue(rule) ?? '';
  const items = getActionParameterConfig(rule)?.items ?? [];
  return optionOf(items, value)?.title ?? String(value);
}
