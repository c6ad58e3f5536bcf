import { randomBytes } from 'node:crypto';
import type { TokenJudge } from '../hub/channel';

export interface CloudCopy {
  id: number;
  userId: number;
  serverData: unknown;
  image: string | null;
  deletedAt: string | null;
}

export interface Account {
  id: number;
  email: string;
  password: string;
  copies: CloudCopy[];
}

/** The people who have an account in the cloud, and the tokens that stand for them. */
export class Accounts implements TokenJudge {
  private readonly accounts: Account[] = [];
  private readonly access = new Map<string, { account: Account; expired: boolean }>();
  private readonly refresh = new Map<string, Account>();
  private readonly resetCodes = new Map<string, Account>();
  private copies = 0;

  add(email: string, password: string): Account {
    const account = { id: this.accounts.length + 1, email, password, copies: [] };
    this.accounts.push(account);
    return account;
  }

  find(email: unknown): Account | undefined {
    return this.accounts.find((account) => account.email === email);
  }

  signIn(account: Account): { token: string; refresh_token: string } {
    const [token, refresh_token] = [newToken('a'), newToken('r')];
    this.access.set(token, { account, expired: false });
    this.refresh.set(refresh_token, account);
    return { token, refresh_token };
  }

  /** A refresh token serves once. */
  renew(refreshToken: string): { token: string; refresh_token: string } | null {
    const account = this.refresh.get(refreshToken);
    if (!account) return null;
    this.refresh.delete(refreshToken);
    return this.signIn(account);
  }

  judge(token: string): 'ok' | 'TokenExpiredError' | 'JsonWebTokenError' {
    const known = this.access.get(token);
    if (!known) return 'JsonWebTokenError';
    return known.expired ? 'TokenExpiredError' : 'ok';
  }

  of(token: string): Account | undefined {
    return this.access.get(token)?.account;
  }

  /** All access tokens given so far are too old from now on. */
  expireTokens(): void {
    for (const entry of this.access.values()) entry.expired = true;
  }

  /** Nobody can renew a session any more. */
  forgetRefreshTokens(): void {
    this.refresh.clear();
  }

  remove(account: Account): void {
    this.accounts.splice(this.accounts.indexOf(account), 1);
  }

  resetCode(account: Account): string {
    const code = newToken('c');
    this.resetCodes.set(code, account);
    return code;
  }

  reset(code: unknown, password: string): boolean {
    const account = this.resetCodes.get(String(code));
    if (!account) return false;
    account.password = password;
    this.resetCodes.delete(String(code));
    return true;
  }

  saveCopy(account: Account, id: unknown, serverData: unknown, image: unknown): CloudCopy {
    let copy = account.copies.find((known) => known.id === Number(id));
    if (!copy) {
      copy = { id: ++this.copies, userId: account.id, serverData: null, image: null, deletedAt: null };
      account.copies.push(copy);
    }
    copy.serverData = serverData;
    if (image !== undefined) copy.image = image as string | null;
    return copy;
  }
}

const newToken = (kind: string): string => `${kind}.${randomBytes(18).toString('base64url')}`;
