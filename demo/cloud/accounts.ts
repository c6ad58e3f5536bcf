import type { TokenJudge } from '../hub/hub';
import { randomHex, seeded } from '../home/random';

export interface CloudCopy {
  id: number;
  userId: number;
  /** Sealed with the user's sync password; old clients stored the plain connection. */
  serverData: string | object;
  image: string | null;
  deletedAt: string | null;
}

export interface Account {
  id: number;
  email: string;
  password: string;
  copies: CloudCopy[];
}

export interface Tokens {
  token: string;
  refresh_token: string;
}

/** The people who have an account in the cloud, and the tokens that stand for them. */
export class Accounts implements TokenJudge {
  /** Every token is answered with this. */
  refusal: 'TokenExpiredError' | 'JsonWebTokenError' | null = null;

  private readonly accounts: Account[] = [];
  private readonly access = new Map<string, { account: Account; expired: boolean }>();
  private readonly refresh = new Map<string, Account>();
  private readonly resetCodes = new Map<string, Account>();
  /** The first tokens are the same after each start, so that a page left open stays signed in. */
  private readonly random = seeded(2);
  private lastId = 0;

  add(email: string, password: string): Account {
    const account: Account = { id: ++this.lastId, email, password, copies: [] };
    this.accounts.push(account);
    return account;
  }

  find(email: unknown): Account | undefined {
    return this.accounts.find((account) => account.email === email);
  }

  signIn(account: Account): Tokens {
    const [token, refresh_token] = [`access-${this.secret()}`, `refresh-${this.secret()}`];
    this.access.set(token, { account, expired: false });
    this.refresh.set(refresh_token, account);
    return { token, refresh_token };
  }

  /** A refresh token serves once. */
  renew(refreshToken: string): Tokens | null {
    const account = this.refresh.get(refreshToken);
    this.refresh.delete(refreshToken);
    return account ? this.signIn(account) : null;
  }

  judge(token: unknown): 'ok' | 'TokenExpiredError' | 'JsonWebTokenError' {
    const known = this.access.get(String(token));
    if (!known) return 'JsonWebTokenError';
    return this.refusal ?? (known.expired ? 'TokenExpiredError' : 'ok');
  }

  of(token: string): Account | undefined {
    return this.access.get(token)?.account;
  }

  all(): string[] {
    return [...this.access.keys(), ...this.refresh.keys()];
  }

  /** All access tokens given so far are too old from now on. */
  expire(): void {
    for (const entry of this.access.values()) entry.expired = true;
  }

  /** Nobody can renew a session any more. */
  forgetRefreshTokens(): void {
    this.refresh.clear();
  }

  remove(account: Account): void {
    this.accounts.splice(this.accounts.indexOf(account), 1);
    for (const [token, entry] of this.access) if (entry.account === account) this.access.delete(token);
    for (const [token, owner] of this.refresh) if (owner === account) this.refresh.delete(token);
  }

  resetCode(account: Account): string {
    const code = this.secret();
    this.resetCodes.set(code, account);
    return code;
  }

  reset(code: string, password: string): boolean {
    const account = this.resetCodes.get(code);
    if (!account) return false;
    account.password = password;
    return this.resetCodes.delete(code);
  }

  saveCopy(
    account: Account,
    serverData: string | object,
    id?: unknown,
    image: string | null = null,
  ): CloudCopy {
    const known = account.copies.find((copy) => copy.id === Number(id));
    if (known) return Object.assign(known, { serverData, image: image ?? known.image });
    const copy = { id: ++this.lastId, userId: account.id, serverData, image, deletedAt: null };
    account.copies.push(copy);
    return copy;
  }

  private secret(): string {
    return randomHex(this.random, 20);
  }
}
