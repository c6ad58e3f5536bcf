/*
 * Decides whether the conditions of a rule hold at a given moment. isMet() tests one condition,
 * against the clock or a field of a device, and holds() joins such results by group, getting them
 * through its callback. Device values and typed ones both pass through typed(), because equality
 * in compare() is strict. No conditions at all count as not holding.
 */
import type { Setting } from './abilities';
import { OR, type Condition } from './records';

/** Where a group of conditions ends the next one begins; within one they are joined first. */
export function holds(conditions: readonly Condition[], isTrue: (condition: Condition) => boolean): boolean {
  // A group's first condition brings the type that joins the group to those before it; the first
  // group's is not used. A, OR B in one group and AND C, OR D in the next give (A or B) and (C or
  // D).
  const groups: { type: number; result: boolean; index: number }[] = [];
  for (const condition of conditions) {
    const { group_index: index, condition_type: type } = condition;
    const group = groups.find((known) => known.index === index);
    // Asked before joining, so that no condition is skipped once the result is settled: the
    // engine's callback also records since when each one holds.
    const now = isTrue(condition);
    if (group) group.result = join(group.result, type, now);
    else groups.push({ type, result: now, index });
  }
  const [first, ...others] = groups;
  return first ? others.reduce((all, { type, result }) => join(all, type, result), first.result) : false;
}

const join = (left: boolean, type: number, right: boolean): boolean =>
  type === OR ? left || right : left && right;

/** Booleans are "on" and "off" to people. */
export const spoken = (value: unknown): unknown =>
  typeof value === 'boolean' ? (value ? 'on' : 'off') : value;

/** Values come as somebody has typed them. */
export function typed(value: unknown): unknown {
  if (value === 'true' || value === 'on') return true;
  if (value === 'false' || value === 'off') return false;
  return typeof value === 'string' && value.trim() !== '' && !Number.isNaN(Number(value))
    ? Number(value)
    : value;
}

export function isMet(
  { condition, value }: Condition,
  setting: Setting,
  valueOf: (settingName: string) => unknown,
  now: Date,
): boolean {
  if (!setting.device) return clock(condition, String(value), now);
  const told = setting.device.status[setting.field!];
  const named = /^\$(.+)\$$/.exec(String(value))?.[1];
  const wanted = typed(named ? valueOf(named) : value);
  if (condition === 3 || condition === 4 || condition === 8) {
    // The field is a time in Unix seconds, and only whole minutes count: 150 seconds ago is 2, so
    // code 8 with 2 holds, while code 4 with 2 has to wait for 180.
    const minutes = Math.trunc((now.getTime() / 1000 - Number(told)) / 60);
    return compare({ 3: 1, 4: 2, 8: 0 }[condition], minutes, wanted);
  }
  return compare(condition, typed(told), wanted);
}

function clock(condition: number, value: string, now: Date): boolean {
  const { hour = 0, minute = 0, weekday } = JSON.parse(value) as Record<string, never>;
  // Sunday is 0 for getDay() and 7 in the list.
  if (weekday) return (weekday as number[]).includes(now.getDay() || 7) === (condition !== 7);
  return compare(condition, now.getHours() * 60 + now.getMinutes(), hour * 60 + minute);
}

function compare(condition: number, told: unknown, wanted: unknown): boolean {
  const [left, right] = [told as number, wanted as number];
  switch (condition) {
    case 1:
      return left < right;
    case 2:
      return left > right;
    case 5:
      return left <= right;
    case 6:
      return left >= right;
    case 7:
      return left !== right;
    default:
      return left === right;
  }
}
