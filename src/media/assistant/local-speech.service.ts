/*
 * Turns the recogniser's growing and finished texts into commands for the assistant. Partial texts
 * are held until a pause, final ones are handled at once, and both meet in `send`, which drops a
 * repeat of what has just gone out. A small state machine follows the turn from the name to the
 * command and on to a result or question, and decides which beep is due. A start is asynchronous
 * and may be overtaken by a stop, so it compares its own list of listeners with the current one
 * after each wait.
 */
import type { PluginListenerHandle } from '@capacitor/core';
import { Injectable } from '@angular/core';
import { BehaviorSubject } from 'rxjs';
import { ErrorService } from '../../core/log/error.service';
import { VeskSpeech } from '../../core/platform/vesk-speech';
import { AudioService, type BeepType } from '../../core/sound/audio.service';
import { commandOf, normalized, Question } from './spoken-text';
import { WsVoskService, type AssistantCommandResult, type AssistantConfirmation } from './ws-vosk.service';

export interface SpeechAvailability {
  available: boolean;
  reason?: string;
}

/**
 * The name alone leads from `idle` to `wake_listening`; a command leads to `command_sent`, also
 * straight from `idle` when it comes in one breath with the name. `resetWake` leads back to
 * `idle`.
 */
type WakeState = 'idle' | 'wake_listening' | 'command_sent' | 'confirmation_wait';
type Timer = ReturnType<typeof setTimeout>;

const locale = 'ru-RU';
/** So long after its name the assistant takes what is said for a command. */
const wakeWindowMs = 7000;
const commandResultTimeoutMs = 12_000;
/** A silence that ends a command, where the recogniser has not ended it yet. */
const partialFlushDelayMs = 900;
/** The same again within this time is the same utterance: not worth a line in the log. */
const partialDedupMs = 700;
/**
 * Covers the final text that follows a command already sent after a pause. Sent at 1200 ms and
 * ended by the recogniser at 1500, it goes out once.
 */
const emitDedupMs = 2000;

/** Remembers one text for a moment. */
class Recent {
  private text?: string;
  private at = 0;

  keep(text: string): void {
    this.text = text;
    this.at = performance.now();
  }

  has(text: string, ms: number): boolean {
    return text === this.text && performance.now() - this.at < ms;
  }
}

/**
 * Recognises speech on the phone itself: waits for the assistant's name, sends what follows it as text, and answers
 * its questions. Beeps lead through each turn.
 */
@Injectable({ providedIn: 'root' })
export class LocalSpeechService {
  /**
   * Null until a start has succeeded or failed. Later subscribers get the last value at once.
   */
  readonly availabilityChanges$ = new BehaviorSubject<SpeechAvailability | null>(null);

  /** Tests put a recogniser of their own here. */
  speech = VeskSpeech;

  /**
   * `active` is what was asked for, `running` is whether a start is under way or done. After a
   * failure the first stays true and the second is false, which lets the same wish try again.
   */
  private active = false;
  private running = false;
  /**
   * The array itself also marks the start it belongs to: `stop` puts another one in its place.
   */
  private listeners: Promise<PluginListenerHandle>[] = [];

  private wakeState: WakeState = 'idle';
  /** When the name was heard, while what follows counts. */
  private wakeActivatedAt: number | null = null;
  private commandSentAt = 0;
  /** The turn has had its last beep. */
  private suppressNextResultBeep = false;
  private wakeTimer?: Timer;
  private resultTimer?: Timer;

  private pendingCommand: string | null = null;
  private pendingConfirmationReply = false;
  private lastPartialAt = 0;
  private flushTimer?: Timer;

  private question: Question | null = null;
  /**
   * Unlike the two below, it survives `forget`: a restart within two seconds does not send the
   * same command twice.
   */
  private lastEmitted = new Recent();
  private loggedPartial = new Recent();
  private loggedWakeWord = new Recent();

  constructor(
    private readonly assistant: WsVoskService,
    private readonly audio: AudioService,
    private readonly errors: ErrorService,
  ) {
    assistant.confirmation$.subscribe((confirmation) => this.onConfirmation(confirmation));
    assistant.commandResult$.subscribe((result) => this.onResult(result));
  }

  setActive(on: boolean): void {
    const isSame = on === this.active;
    this.active = on;
    // A start may have failed before: then the same wish is another try.
    if (on) void this.start();
    else if (!isSame) this.stop();
  }

  // ——— the recogniser

  private async start(): Promise<void> {
    if (this.running) return;
    // Set before the first wait, so that a second call meanwhile does not start the recogniser
    // again.
    this.running = true;
    this.forget();
    const listeners = (this.listeners = []) as Promise<PluginListenerHandle>[];
    const isOver = () => this.listeners !== listeners;
    const heard = (work: (text: string) => void) => (event: { text?: string }) => {
      const text = normalized(event.text ?? '');
      if (text && !isOver()) work(text);
    };
    try {
      listeners.push(
        this.speech.addListener(
          'partial',
          heard((text) => this.onPartial(text)),
        ),
        this.speech.addListener(
          'final',
          heard((text) => this.onFinal(text)),
        ),
        this.speech.addListener('error', (error) => this.errors.log('speech->error', error)),
        this.speech.addListener('status', (status) => this.errors.log('speech->status', status)),
      );
      // All listeners are in place before the recogniser starts, so its first words are not
      // missed.
      await Promise.all(listeners);
      if (isOver()) return;
      const result = await this.speech.start({ locale });
      // If a newer start is running by now, the recogniser belongs to it, and stopping here would
      // cut it off.
      if (isOver()) {
        // The phone may have asked its user first, and was told to stop before it had begun.
        if (!this.running) this.silence();
        return;
      }
      // Only an explicit false counts as unavailable; an answer without the field is taken for
      // success.
      if (result?.available === false) {
        this.errors.log('speech->unavailable', result.reason);
        this.fail(result.reason);
        return;
      }
      this.availabilityChanges$.next({ available: true });
      this.errors.log('speech->start');
    } catch (error) {
      // The failure of an overtaken start must not stop the one that came after it.
      if (isOver()) return;
      this.errors.log('speech->start error', (error as Error | undefined)?.message ?? error);
      this.fail();
    }
  }

  /**
   * A subscriber may switch the service off while it is being told. The `stop` that follows then
   * finds nothing running and returns.
   */
  private fail(reason = 'error'): void {
    this.availabilityChanges$.next({ available: false, reason });
    this.stop();
  }

  private stop(): void {
    if (!this.running) return;
    this.running = false;
    this.forget();
    // A listener may still be on its way, so its handle is removed whenever it arrives. One that
    // could not be added has nothing to remove.
    for (const listener of this.listeners) listener.then((handle) => handle.remove()).catch(() => undefined);
    this.listeners = [];
    this.silence();
  }

  private silence(): void {
    this.speech
      .stop()
      .catch((error: unknown) =>
        this.errors.log('speech->stop error', (error as Error | undefined)?.message ?? error),
      );
  }

  private forget(): void {
    this.resetWake();
    clearTimeout(this.flushTimer);
    this.question = null;
    this.lastPartialAt = 0;
    this.loggedPartial = new Recent();
    this.loggedWakeWord = new Recent();
  }

  // ——— what people say

  /** The text grows while somebody speaks: it is held until he pauses. */
  private onPartial(text: string): void {
    this.lastPartialAt = performance.now();
    if (!this.loggedPartial.has(text, partialDedupMs)) {
      this.loggedPartial.keep(text);
      this.errors.log('speech->partial', { text });
    }
    // Null means that the name was not heard, an empty text that nothing followed it yet.
    const command = commandOf(text);
    // Answers are looked for first, with or without the name; otherwise a named answer would go
    // out as a new command and wait for a result.
    if (this.isAnswer(command ?? text)) {
      this.hold(command ?? text, true);
    } else if (command) {
      // No beep here, since the speaker is already past the name. The open window lets later texts
      // count even if the name is missing from them.
      this.openWindow();
      this.hold(command);
    } else if (command === '') {
      this.openWindowWithBeep();
    } else if (this.isWindowOpen) {
      this.hold(text);
    } else {
      // What was held was only the beginning of another word.
      this.pendingCommand = null;
    }
  }

  private onFinal(text: string): void {
    // The final text replaces whatever was held. After a partial "да" and a final "давно пора"
    // nothing is sent, although the first alone would have been an answer.
    clearTimeout(this.flushTimer);
    const command = commandOf(text);
    if (command !== null) this.logWakeWord(text, command);
    if (this.isAnswer(command ?? text)) this.send(command ?? text, true);
    else if (command) this.send(command);
    else if (command === '') this.openWindowWithBeep();
    else if (this.isWindowOpen) this.send(text);
  }

  private logWakeWord(raw: string, command: string): void {
    const key = `${raw}\n${command}`;
    if (this.loggedWakeWord.has(key, partialDedupMs)) return;
    this.loggedWakeWord.keep(key);
    this.errors.log('speech->wakeWord', { raw, normalized: raw.toLowerCase(), command });
  }

  private hold(text: string, isReply = false): void {
    this.pendingCommand = text;
    this.pendingConfirmationReply = isReply;
    this.scheduleFlush();
  }

  private scheduleFlush(): void {
    clearTimeout(this.flushTimer);
    this.flushTimer = setTimeout(() => {
      if (this.pendingCommand === null) return;
      // A partial with only the name moves `lastPartialAt` but not this timer. With a text held at
      // 0 ms and the name at 500, the timer finds 400 ms of silence at 900 and waits another
      // round.
      if (performance.now() - this.lastPartialAt < partialFlushDelayMs) this.scheduleFlush();
      else this.send(this.pendingCommand, this.pendingConfirmationReply);
    }, partialFlushDelayMs);
  }

  private send(command: string, isReply = false): void {
    clearTimeout(this.flushTimer);
    this.pendingCommand = null;
    // The two seconds count from the real sending; a skipped repeat does not prolong them. Repeats
    // within the first 700 ms are not even logged.
    if (this.lastEmitted.has(command, emitDedupMs)) {
      if (!this.lastEmitted.has(command, partialDedupMs))
        this.errors.log('speech->emitCommand skip', { command, reason: 'duplicate-window' });
    } else {
      this.errors.log('speech->emitCommand', { command });
      this.assistant.emitCommand(command);
      this.lastPartialAt = performance.now();
      this.lastEmitted.keep(command);
      if (!isReply) this.awaitResult();
    }
    // A reply ends the turn even when it was skipped as a repeat, and no result is awaited for it.
    if (isReply) {
      this.question = null;
      this.resetWake();
    }
  }

  // ——— the turn

  private openWindow(): void {
    this.wakeActivatedAt = performance.now();
  }

  private openWindowWithBeep(): void {
    this.openWindow();
    if (this.wakeState === 'idle') {
      this.wakeState = 'wake_listening';
      this.beep('start', 'wake');
    }
    // The name said again while listening renews the seven seconds without a second beep. During a
    // sent command or a question it only opens the window, and no timer ends that with a beep.
    if (this.wakeState !== 'wake_listening') return;
    clearTimeout(this.wakeTimer);
    this.wakeTimer = setTimeout(() => this.endWake(), wakeWindowMs);
  }

  private get isWindowOpen(): boolean {
    return this.wakeActivatedAt !== null && performance.now() - this.wakeActivatedAt <= wakeWindowMs;
  }

  private endWake(): void {
    if (this.wakeState !== 'wake_listening') return;
    this.beep('finish', 'wake-timeout');
    this.resetWake();
  }

  private awaitResult(): void {
    clearTimeout(this.wakeTimer);
    clearTimeout(this.resultTimer);
    // Closes the window: while the result is awaited, further talk needs the name again.
    this.wakeActivatedAt = null;
    this.wakeState = 'command_sent';
    this.commandSentAt = performance.now();
    this.resultTimer = setTimeout(() => {
      if (this.wakeState !== 'command_sent') return;
      this.beep('error', 'timeout', { elapsed: performance.now() - this.commandSentAt });
      this.resetWake();
    }, commandResultTimeoutMs);
  }

  /**
   * Leaves the question open and the flush timer running; that timer finds nothing held and does
   * nothing.
   */
  private resetWake(): void {
    clearTimeout(this.wakeTimer);
    clearTimeout(this.resultTimer);
    this.wakeActivatedAt = null;
    this.pendingCommand = null;
    this.wakeState = 'idle';
    this.suppressNextResultBeep = false;
  }

  private beep(event: BeepType, source: string, details?: object): void {
    if (!this.active || !this.running) return;
    this.errors.log('speech->beep', { event, source, ...details });
    this.audio.playBeep(event);
  }

  // ——— what the assistant says

  private onConfirmation(confirmation: AssistantConfirmation | null): void {
    this.question = null;
    if (!confirmation) return;
    this.question = new Question(confirmation.options, confirmation.expiresAt);
    this.errors.log('speech->confirmation', confirmation);
    // Only a question that follows a sent command gets the beep. The result timeout is cancelled
    // with it, because a person may take longer than 12 seconds to answer.
    if (this.active && this.running && this.wakeState === 'command_sent') {
      this.beep('success', 'confirmation');
      this.suppressNextResultBeep = true;
      clearTimeout(this.resultTimer);
    }
    if (this.wakeState !== 'idle') this.wakeState = 'confirmation_wait';
  }

  private isAnswer(text: string): boolean {
    return Boolean(this.question?.isOpen && this.question.isAnsweredBy(text));
  }

  private onResult(result: AssistantCommandResult | null): void {
    // Results count only while a command waits for one. After a reply the state is `idle`, so its
    // result passes without a beep.
    if (!result || !this.active || !this.running || this.wakeState !== 'command_sent') return;
    if (!this.suppressNextResultBeep) {
      const isMatched = result.result === 'matched';
      this.beep(isMatched ? 'success' : 'error', 'result', { devices: result.devices.length });
    }
    this.resetWake();
  }
}
