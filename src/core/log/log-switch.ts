/** True or false, or written with the length of the body in place of the body. */
export type LogSwitch = boolean | { body: boolean };

/** Which grouped log lines are written: group, then kind, then method; a switch may stand on each level. */
export interface LogSwitches {
  [name: string]: LogSwitch | LogSwitches;
}

const isSwitch = (entry: LogSwitch | LogSwitches | undefined): entry is LogSwitch | undefined =>
  typeof entry !== 'object' || typeof entry['body'] === 'boolean';

/** The switch for a line; nothing when none is set. */
export function findLogSwitch(switches: LogSwitches, path: (string | undefined)[]): LogSwitch | undefined {
  let entry: LogSwitch | LogSwitches | undefined = switches;
  for (const name of path) {
    if (isSwitch(entry)) return entry;
    if (name) entry = entry[name];
  }
  return isSwitch(entry) ? entry : undefined;
}
