import type { BackendService } from '../cloud/backend.service';
import { TOKEN_ERRORS } from '../link/hub-exceptions';
import type { ErrorService } from '../log/error.service';
import type { HubException } from '../records/hub';

export interface TokenRecoveryHost {
  readonly lcl: { errors: { TokenExpiredError: string } };
  readonly names: { signInRefused: string };
  signOut(): void;
}

/** A hub that refuses new tokens too must not keep the cloud busy with making more: each one is waited for longer. */
const QUIET = 10_000;
const LONGEST_QUIET = 600_000;

/** Answers a hub that refuses the access token: with another one, else back to the welcome screen. */
export class TokenRecovery {
  /** The hub that refuses, and how many new tokens it has been offered in a row. */
  private hub = '';
  private offered = 0;
  private offeredAt = -Infinity;
  private renewing = false;

  constructor(
    private readonly ui: TokenRecoveryHost,
    private readonly backend: BackendService,
    private readonly error: ErrorService,
  ) {}

  private get quiet(): number {
    return Math.min(QUIET * 2 ** Math.max(0, this.offered - 1), LONGEST_QUIET);
  }

  /** A hub has let the client in. */
  accepted(): void {
    this.offered = 0;
  }

  async handle(exception: HubException): Promise<void> {
    if (!TOKEN_ERRORS.includes(exception.name ?? '')) return;
    const hub = this.backend.getServerId();
    if (hub !== this.hub) Object.assign(this, { hub, offered: 0, offeredAt: -Infinity });
    // The hub link tries again by itself, and then it is time for another token.
    // Both lines may refuse the same token.
    // The clock may have been set back since.
    if (this.renewing || Math.abs(Date.now() - this.offeredAt) < this.quiet) return;
    const { token } = this.backend;
    this.renewing = true;
    try {
      await this.backend.refreshToken();
    } catch {
      // A cloud that does not answer leaves the tokens as they are: the next refusal tries again.
      // Neither does it concern who has left or signed in anew while it was asked.
      if (!this.backend.refresh_token && this.backend.token === token) this.signOut();
      return;
    } finally {
      this.renewing = false;
    }
    this.offered++;
    this.offeredAt = Date.now();
    if (this.offered > 1) this.tellOfRefusals();
  }

  private tellOfRefusals(): void {
    const text = this.ui.names.signInRefused.replace(':seconds:', String(this.quiet / 1000));
    this.error.onException('error', text, 'sign-in-refused');
  }

  /** The user must learn why the home has gone. */
  private signOut(): void {
    this.ui.signOut();
    this.error.onException('error', this.ui.lcl.errors.TokenExpiredError);
  }
}
