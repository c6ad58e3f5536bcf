import { Injectable, type ErrorHandler } from '@angular/core';
import { ErrorService } from '../core/log/error.service';

/** An error that nobody caught is written down, and the application goes on. */
@Injectable()
export class GlobalErrorHandler implements ErrorHandler {
  constructor(private readonly errors: ErrorService) {}

  handleError(error: unknown): void {
    console.error(error);
    if (error) this.errors.error((error as Partial<Error>).message ?? String(error));
  }
}
