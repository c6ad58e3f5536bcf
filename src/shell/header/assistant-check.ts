import type { SocketService } from '../../core/link/socket.service';
import { type AssistantSettings, hasAssistant } from '../../core/settings/assistant';
import { hasIntercom, type IntercomSettings } from '../../core/settings/intercom';

const RETRY = 1000;

/**
 * Whether the hub has a voice assistant, and an intercom. Without a connection it is asked once a second until there is
 * one. Both answers count together: a button that comes later would move the others under somebody's thumb.
 */
export class AssistantCheck {
  available = false;

  private cancel = () => {};
  private asked = 0;

  constructor(
    private readonly socket: SocketService,
    private readonly after: (ms: number, work: () => void) => () => void,
    private readonly tellIntercom: (enabled: boolean) => void,
  ) {}

  start(ms = 0): void {
    this.cancel();
    this.cancel = this.after(ms, () => void this.ask());
  }

  private async ask(): Promise<void> {
    if (!this.socket.connected) {
      this.start(RETRY);
      return;
    }
    const question = ++this.asked;
    const [assistant, intercom] = await Promise.allSettled([
      this.socket.getAssistantEx<AssistantSettings>(),
      this.socket.getIntercom<IntercomSettings>(),
    ]);
    if (assistant.status === 'rejected') console.error(assistant.reason);
    if (question !== this.asked) return;
    this.available = assistant.status === 'fulfilled' && hasAssistant(assistant.value);
    if (intercom.status === 'fulfilled') this.tellIntercom(hasIntercom(intercom.value));
  }
}
