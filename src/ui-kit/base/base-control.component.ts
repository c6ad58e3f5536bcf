import {
  Component,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  Output,
  type AfterViewChecked,
  type AfterViewInit,
  type OnDestroy,
  type OnInit,
} from '@angular/core';
import { FormBuilder, type ControlValueAccessor, type FormControl, type FormGroup } from '@angular/forms';
import type { Observable, Subscription } from 'rxjs';
import { BackendService } from '../../core/cloud/backend.service';
import { scrollBehavior } from '../../core/helpers/dom';
import { SocketService } from '../../core/link/socket.service';
import { ErrorService } from '../../core/log/error.service';
import { Haptics } from '../../core/platform/haptics';
import { Platform } from '../../core/platform/platform';
import { StorageService } from '../../core/store/storage.service';
import { FramesService } from '../../core/ui/frames.service';
import { DEVICE_DASHBOARD } from '../../core/ui/menu-item';
import { UiInteractionService } from '../../core/ui/ui-interaction.service';
import { UiService } from '../../core/ui/ui.service';
import { buildForm, buildInput, type InputDescriptor } from './forms';
import { Lifetime } from './lifetime';

/** What a navigation click needs of a menu entry. */
export interface NavigationItem {
  view?: string;
  id?: number;
  ident?: string;
}

/** The base of every control: the shared services, a value that a form can be bound to, and hooks. */
@Component({ selector: 'app-base', template: '' })
export class BaseControlComponent
  implements OnInit, AfterViewInit, AfterViewChecked, OnDestroy, ControlValueAccessor
{
  readonly ui = inject(UiService);
  readonly storage = inject(StorageService);
  readonly frames = inject(FramesService);
  readonly errors = inject(ErrorService);
  readonly backend = inject(BackendService);
  readonly socket = inject(SocketService);
  readonly platform = inject(Platform);
  readonly fb = inject(FormBuilder);
  readonly element = inject<ElementRef<HTMLElement>>(ElementRef);
  readonly interaction = inject(UiInteractionService);
  private readonly haptics = inject(Haptics);

  /** Lets the finger feel the click, where the device can. */
  @Input() vibrate = true;
  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- each control says what its own main event carries
  @Output() onClick = new EventEmitter<any>();

  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- subclasses know their own value
  innerValue: any;

  private changed: (value: unknown) => void = () => {};
  private readonly lifetime = new Lifetime();

  constructor() {
    this.onCreate();
  }

  /** Runs before the subclass has its fields: give initial values at the field, never here. */
  onCreate(): void {}
  onInit(): void {}
  onAfterViewInit(): void {}
  /** Runs after every change detection: keep it short. */
  onAfterViewChecked(): void {}
  onDestroy(): void {}
  onValueChange(): void {}

  ngOnInit(): void {
    this.onInit();
  }

  ngAfterViewInit(): void {
    this.onAfterViewInit();
  }

  ngAfterViewChecked(): void {
    this.onAfterViewChecked();
  }

  ngOnDestroy(): void {
    this.onDestroy();
    this.lifetime.end();
  }

  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- as innerValue
  get value(): any {
    return this.innerValue;
  }

  /** For what the user does: tells the bound form. */
  set value(value: unknown) {
    if (value === this.innerValue) return;
    this.innerValue = value;
    this.changed(value);
    this.onValueChange();
  }

  /** For what the form says: tells nobody. */
  writeValue(value: unknown): void {
    if (value === this.innerValue) return;
    this.innerValue = value;
    this.onValueChange();
  }

  registerOnChange(changed: (value: unknown) => void): void {
    this.changed = changed;
  }

  /** No control tells when it was left: forms are checked when they are saved. */
  registerOnTouched(): void {}

  /**
   * A click that leads somewhere else. It selects the dashboard it names, lets the open dashboard hear of it first,
   * and waits for the answer when a page has unsaved changes.
   */
  clickBase(item?: NavigationItem | null): void {
    const { frameCurrent } = this.frames;
    const deviceId = item?.id && item.id > DEVICE_DASHBOARD ? item.id - DEVICE_DASHBOARD : undefined;
    if (item && frameCurrent !== 'dashboard' && item.view === 'dashboard' && (item.ident || deviceId)) {
      this.ui.changeDashboard(item.ident || undefined, deviceId);
    }
    if (item && frameCurrent === 'dashboard') {
      this.leaveDashboard(item);
    } else if (item?.view === 'custom' && frameCurrent === 'custom') {
      this.ui.show(item);
    } else if (item && this.interaction.hasUnsavedChanges(this.frames)) {
      this.ui.clickOutside(this.onClick, item);
    } else {
      this.onClick.emit(item ?? undefined);
    }
  }

  doVibrate(): void {
    if (this.vibrate && /iPad|iPhone|iPod/.test(navigator.userAgent || navigator.vendor))
      this.haptics.impact();
  }

  scrollToElement(element: HTMLElement | null | undefined, offset = 0): void {
    if (!element) return;
    element.style.scrollMarginTop = `${offset}px`;
    element.scrollIntoView({
      block: 'start',
      inline: 'nearest',
      behavior: scrollBehavior(this.storage.settings.animation),
    });
  }

  createInput(input: InputDescriptor): FormControl {
    return buildInput(input, 'truthy');
  }

  createForm(inputs: readonly InputDescriptor[]): FormGroup {
    return buildForm(inputs, 'truthy');
  }

  /** Hears the stream until the control ends. */
  protected listen<T>(stream: Observable<T>, handler: (value: T) => void): Subscription {
    return this.lifetime.listen(stream, handler);
  }

  /** Works after some milliseconds unless the control has ended; returns how to call it off. */
  protected after(ms: number, work: () => void): () => void {
    return this.lifetime.after(ms, work);
  }

  /** The dashboard page stops what it plays before the view goes: one turn for each step. */
  private leaveDashboard(item: NavigationItem): void {
    this.ui.footerChangeNext({ current: this.frames.frameCurrent, id: item.id });
    setTimeout(() => {
      const { view: next, id, ident } = item;
      this.ui.footerChangeNext({ current: this.frames.frameCurrent, next, id, ident });
      setTimeout(() => this.onClick.emit(item));
    });
  }
}
