import { Injectable, type ErrorHandler } from '@angular/core';
import { languageOf, NAMES } from '../assets/texts';
import { ErrorService } from '../core/log/error.service';

/** What Angular says when the file of a part that loads later did not come. It never asks for it again. */
const NOT_LOADED = -750;

/** An error that nobody caught is written down, and the application goes on. */
@Injectable()
export class GlobalErrorHandler implements ErrorHandler {
  constructor(private readonly errors: ErrorService) {}

  handleError(error: unknown): void {
    console.error(error);
    if (error) this.errors.error((error as Partial<Error>).message ?? String(error));
    if ((error as { code?: unknown } | null)?.code !== NOT_LOADED) return;
    const { partNotLoaded } = NAMES[languageOf(document.documentElement.lang)];
    this.errors.onException('error', partNotLoaded);
  }
}
