import type { BackendService } from '../cloud/backend.service';
import type { SocketService } from '../link/socket.service';
import type { ErrorService } from '../log/error.service';
import type { HubException } from '../records/hub';

export interface TokenRecoveryHost {
  readonly lcl: { errors: object };
  showView(name: string): void;
}

const TOKEN_ERRORS = ['TokenExpiredError', 'JsonWebTokenError'];
/** A hub that refuses new tokens too must not keep the cloud busy with making more. */
const QUIET = 10_000;

/** Answers a hub that refuses the access token: one refresh, else back to the welcome screen. */
export class TokenRecovery {
  private refreshedAt = -Infinity;

  constructor(
    private readonly ui: TokenRecoveryHost,
    private readonly socket: Pick<SocketService, 'disconnect'>,
    private readonly backend: BackendService,
    private readonly error: ErrorService,
  ) {}

  async handle(exception: HubException): Promise<void> {
    if (!TOKEN_ERRORS.includes(exception.name ?? '')) return;
    if (this.backend.refresh_token) {
      // The hub link tries again by itself, and then it is time for another token.
      if (Date.now() - this.refreshedAt < QUIET) return;
      const { token } = this.backend;
      try {
        await this.backend.refreshToken();
        this.refreshedAt = Date.now();
        return;
      } catch {
        // A cloud that does not answer leaves the tokens as they are: the next refusal tries again.
        // Neither does it concern who has left or signed in anew while it was asked.
        if (this.backend.refresh_token || this.backend.token !== token) return;
      }
    }
    this.signOut(exception);
  }

  private signOut(exception: HubException): void {
    const texts = this.ui.lcl.errors as Record<string, string | undefined>;
    const text = texts[exception.name ?? ''];
    if (text) exception.message = text;
    this.backend.token = '';
    // Else the link goes on asking without a token, and each refusal would lead here again.
    this.socket.disconnect();
    // The hub link shows every exception but this one, and the user must learn why the home has gone.
    if (exception.name === 'TokenExpiredError' && text) this.error.onException('error', text);
    this.ui.showView('welcome');
  }
}
