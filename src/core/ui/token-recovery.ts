import type { BackendService } from '../cloud/backend.service';
import { TOKEN_ERRORS } from '../link/authenticate-request';
import type { ErrorService } from '../log/error.service';
import type { HubException } from '../records/hub';

export interface TokenRecoveryHost {
  readonly lcl: { errors: { TokenExpiredError: string } };
  readonly names: { signInRefused: string };
  signOut(): void;
}

/** Both lines may refuse the same token, and a hub may refuse new ones, too: the cloud makes no more than one in this time. */
const QUIET = 10_000;

/** Answers a hub that refuses the access token: with another one, else back to the welcome screen. */
export class TokenRecovery {
  private renewing = false;
  private renewedAt = -Infinity;
  /** No hub has let the client in with the new token yet. */
  private isUntried = false;

  constructor(
    private readonly ui: TokenRecoveryHost,
    private readonly backend: BackendService,
    private readonly error: ErrorService,
  ) {}

  /** A hub has let the client in. */
  accepted(): void {
    this.isUntried = false;
  }

  /** The hub link tries again by itself: what cannot be done now is done at the next refusal. */
  async handle(exception: HubException): Promise<void> {
    if (!TOKEN_ERRORS.includes(exception.name ?? '')) return;
    if (this.renewing || performance.now() - this.renewedAt < QUIET) return;
    const { token } = this.backend;
    this.renewing = true;
    try {
      await this.backend.refreshToken();
      this.renewedAt = performance.now();
      if (this.isUntried) this.error.onException('error', this.ui.names.signInRefused, 'sign-in-refused');
      this.isUntried = true;
    } catch {
      // A cloud that does not answer leaves the tokens as they are.
      // Neither does it concern who has left or signed in anew while it was asked.
      if (!this.backend.refresh_token && this.backend.token === token) this.signOut();
    } finally {
      this.renewing = false;
    }
  }

  /** The user must learn why the home has gone. */
  private signOut(): void {
    this.ui.signOut();
    this.error.onException('error', this.ui.lcl.errors.TokenExpiredError);
  }
}
