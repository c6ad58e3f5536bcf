import type { SocketService } from '../core/link/socket.service';
import type { DeviceCommand } from '../core/records/hub';
import { isRecord } from '../core/records/intake';

/** The body of a device's answer. Some devices refuse within it: that is a failure like any other. */
export async function askDevice(
  socket: Pick<SocketService, 'deviceCommand'>,
  command: DeviceCommand,
): Promise<Record<string, unknown>> {
  // A snapshot only asks: a line that breaks meanwhile holds nobody up.
  const answer = await socket.deviceCommand(command, { repeatable: command.command === 'snapshot' });
  if (!isRecord(answer)) return {};
  const { error } = answer;
  if (error) throw typeof error === 'string' ? new Error(error) : error;
  return answer;
}

/** The text of a failure; the hub's come as plain records, and a request that nobody answers fails with nothing. */
export function failureText(failure: unknown, otherwise: string): string {
  const { message } = isRecord(failure) ? failure : {};
  return (typeof message === 'string' && message) || otherwise;
}
