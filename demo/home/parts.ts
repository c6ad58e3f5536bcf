import type { DemoUser } from '../contract';
import type { HomeKitBridge } from './homekit-bridge';
import type { House } from './house';
import type { Journal } from './journal';
import type { People } from './people';
import type { Random } from './random';
import type { Language } from './text';

/** What the topics of the REST calls share. */
export interface HomeParts {
  readonly id: string;
  readonly house: House;
  readonly journal: Journal;
  readonly people: People;
  readonly bridge: HomeKitBridge;
  readonly random: Random;
  version(): string;
  language(): Language;
  setLanguage(language: Language): void;
  externalUrl(): string;
  setExternalUrl(url: string): void;
  /** How clients reach the door's telephone, where there is one. */
  telephone(): Record<string, unknown> | null;
  /** Where the voice assistant listens, where there is one. */
  assistant(): Record<string, unknown> | null;
  /** Carries a device command out, whoever asks for it; gives its result. */
  act(ident: unknown, command: string, value: unknown, user?: DemoUser): unknown;
  /** Calls back when something has changed at home, and once a second. */
  watch(look: () => void): void;
  emit(event: string, payload: unknown): void;
  /** A system notice to every client. */
  notify(type: string, ident?: string, more?: Record<string, unknown>): void;
}
