import { Injectable } from '@angular/core';
import { Observable, Subject } from 'rxjs';
import { ENVIRONMENT } from '../environment';
import { dateText } from '../helpers/dates';
import { jsonStringify } from '../helpers/json';
import { redactAddress, redactField } from '../helpers/redact';
import { findLogSwitch } from './log-switch';

/** Something that the user should see: the banner shows it. */
export interface ExceptionNotice {
  /** "error" for failures, "notify" for information. */
  type: string;
  message: unknown;
  /** Notices with the same code (and id, when there is one) are one notice that came again. */
  code?: string | null;
  id?: string | number | null;
  /** Milliseconds after which a hidden notice leaves the list. */
  timeout?: number | null;
}

export interface LogLine {
  message: string;
  error: boolean;
}

const asText = (value: unknown): string => {
  if (value instanceof Error) return String(value);
  return typeof value === 'object' ? jsonStringify(value, redactField, 2) : String(value);
};

const asBody = (value: unknown): string =>
  typeof value === 'object' ? jsonStringify(value, redactField) : String(value ?? '');

/** The client's log and its notices. Whoever is connected as the hub reads the log: secrets are masked here. */
@Injectable({ providedIn: 'root' })
export class ErrorService {
  readonly max_messages = 100;
  /** Newest first. */
  readonly messages: LogLine[] = [];

  private readonly exceptionSubject = new Subject<ExceptionNotice>();

  log(...values: unknown[]): void {
    this.log1(values.reduce<string>((text, value) => (text ? `${text} ` : '') + asText(value), ''));
  }

  log1(text: string, isError = false): void {
    const time = dateText(new Date(), 'HH:mm:ss');
    const line = redactAddress(String(text));
    console.log(time, line);
    this.messages.unshift({ message: `${time} ${line}`, error: isError });
    this.messages.splice(this.max_messages);
  }

  error(text: string): void {
    this.log1(text, true);
  }

  /** A line about a request or a socket event; written only when its switch in the environment allows it. */
  logEx(
    text: unknown,
    group?: string,
    kind?: string,
    method?: string,
    body?: unknown,
    elapsed?: number,
    error?: { code?: unknown; message?: unknown; statusCode?: unknown; statusMessage?: unknown } | null,
  ): void {
    let line = asBody(text);
    let bodyText = asBody(body);
    if (group || kind || method) {
      const found = findLogSwitch(ENVIRONMENT.log, [group, kind, method]);
      if (!found && (ENVIRONMENT.production || (found === false && !error))) return;
      if (bodyText && typeof found === 'object' && !found.body) bodyText = `${bodyText.length} bytes`;
      line = [group, kind, method, line + bodyText].filter(Boolean).join(': ');
    } else {
      line += bodyText;
    }
    if (elapsed) line = `(${elapsed} ms) ${line}`;
    const details = [error?.code, error?.message, error?.statusCode, error?.statusMessage];
    this.log([line, ...details.filter(Boolean)].join(' '));
  }

  onException(
    type: string,
    message: unknown,
    code?: string | null,
    id?: string | number | null,
    timeout?: number | null,
  ): void {
    this.exceptionSubject.next({ type, message, code, id, timeout });
  }

  /** Keeps no history: a notice that nobody listens to is lost. */
  exceptionSub(): Observable<ExceptionNotice> {
    return this.exceptionSubject;
  }
}
