import { tokenOf } from './payload';
import type { RuleCondition } from './rule-condition';

/** A setting whose value the hub puts into a text. People see its label, the hub its token. */
export interface RuleTemplateVariable {
  name: string;
  token: string;
  label: string;
  title: string;
}

/** One for each setting that the conditions ask for. */
export function templateVariables(conditions: readonly RuleCondition[]): RuleTemplateVariable[] {
  const variables = new Map<string, RuleTemplateVariable>();
  const taken = new Set<string>();
  for (const condition of conditions) {
    const { settingName: name } = condition;
    if (!name || variables.has(name)) continue;
    const title = freeTitle(condition, taken);
    taken.add(title);
    variables.set(name, { name, token: tokenOf(name), label: `[${title}]`, title });
  }
  return [...variables.values()];
}

/** Every room has its "Light: Power": the second one names its room too, or the text would speak of the first. */
function freeTitle(condition: RuleCondition, taken: ReadonlySet<string>): string {
  const { settingDeviceTitle: device, settingTitle, zoneTitle } = condition;
  const title = (more: string) => (device === null ? '' : `${device}${more}: `) + settingTitle;
  const wishes = [title(''), title(` (${zoneTitle})`)];
  const free = wishes.find((wish) => !taken.has(wish));
  return free ?? title(` (${zoneTitle}, ${taken.size + 1})`);
}

/** Some values of devices are numbers. */
export function toLabels(
  text: string | number | null | undefined,
  variables: readonly RuleTemplateVariable[],
): string {
  return variables.reduce(
    (shown, { token, label }) => shown.replaceAll(token, () => label),
    String(text ?? ''),
  );
}

export function toTokens(
  text: string | null | undefined,
  variables: readonly RuleTemplateVariable[],
): string {
  return variables.reduce((stored, { token, label }) => stored.replaceAll(label, () => token), text ?? '');
}
