import type { BackendService } from '../cloud/backend.service';
import type { ErrorService } from '../log/error.service';
import type { HubException } from '../records/hub';

export interface TokenRecoveryHost {
  readonly lcl: { errors: object };
  showView(name: string): void;
}

const TOKEN_ERRORS = ['TokenExpiredError', 'JsonWebTokenError'];

/** Answers a hub that refuses the access token: one refresh, else back to the welcome screen. */
export class TokenRecovery {
  constructor(
    private readonly ui: TokenRecoveryHost,
    private readonly backend: BackendService,
    private readonly error: ErrorService,
  ) {}

  async handle(exception: HubException): Promise<void> {
    if (!TOKEN_ERRORS.includes(exception.name ?? '')) return;
    if (this.backend.refresh_token) {
      try {
        await this.backend.refreshToken();
        return;
      } catch {
        // A cloud that does not answer leaves the tokens as they are: the next refusal tries again.
        if (this.backend.refresh_token) return;
      }
    }
    const texts = this.ui.lcl.errors as Record<string, string | undefined>;
    const text = texts[exception.name ?? ''];
    if (text) exception.message = text;
    this.backend.token = '';
    // The hub link shows every exception but this one, and the user must learn why the home has gone.
    if (exception.name === 'TokenExpiredError' && text) this.error.onException('error', text);
    this.ui.showView('welcome');
  }
}
