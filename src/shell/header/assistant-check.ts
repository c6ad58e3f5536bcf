import type { SocketService } from '../../core/link/socket.service';
import { type AssistantSettings, hasAssistant } from '../../core/settings/assistant';

const RETRY = 1000;

/** Whether the hub has a voice assistant. Without a connection it is asked once a second until there is one. */
export class AssistantCheck {
  available = false;

  private cancel = () => {};
  private asked = 0;

  constructor(
    private readonly socket: SocketService,
    private readonly after: (ms: number, work: () => void) => () => void,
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
    let available = false;
    try {
      available = hasAssistant(await this.socket.getAssistantEx<AssistantSettings>());
    } catch (error) {
      console.error(error);
    }
    if (question === this.asked) this.available = available;
  }
}
