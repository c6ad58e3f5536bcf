import {
  Component,
  inject,
  NgZone,
  Renderer2,
  type AfterViewInit,
  type OnDestroy,
  type OnInit,
} from '@angular/core';
import { FormBuilder, type FormControl, type FormGroup } from '@angular/forms';
import type { Observable, Subscription } from 'rxjs';
import { BackendService } from '../../core/cloud/backend.service';
import { clientWidth } from '../../core/helpers/dom';
import type { SwipeDirection } from '../../core/helpers/gestures';
import { SocketService } from '../../core/link/socket.service';
import { ErrorService } from '../../core/log/error.service';
import { Address, type Params } from '../../core/platform/address';
import { Platform } from '../../core/platform/platform';
import { StorageService } from '../../core/store/storage.service';
import type { FramesService } from '../../core/ui/frames.service';
import { UiService } from '../../core/ui/ui.service';
import { buildForm, buildInput, type InputDescriptor } from './forms';
import { Lifetime } from './lifetime';

/**
 * The base of every screen: the shared services, and hooks for what happens in the header, by gesture and in the
 * address. Every live screen hears every event; one that must act only while it is open asks `frames`.
 */
@Component({ selector: 'app-base', template: '' })
export class BaseComponent implements OnInit, AfterViewInit, OnDestroy {
  readonly backend = inject(BackendService);
  readonly socket = inject(SocketService);
  readonly error = inject(ErrorService);
  readonly ui = inject(UiService);
  readonly storage = inject(StorageService);
  readonly fb = inject(FormBuilder);
  readonly zone = inject(NgZone);
  readonly activatedRoute = inject(Address);
  readonly router = inject(Address);
  readonly renderer = inject(Renderer2);
  readonly platform = inject(Platform);

  private readonly lifetime = new Lifetime();

  constructor() {
    this.onCreate();
  }

  get frames(): FramesService {
    return this.ui.frames;
  }

  /** Runs before the subclass has its fields: give initial values at the field, never here. */
  onCreate(): void {}
  onInit(): void {}
  onAfterViewInit(): void {}
  onDestroy(): void {}
  onBack(): void {}
  onAdd(): void {}
  onSave(): void {}
  onSwipe(_direction: SwipeDirection): void {}
  /** Runs before `onInit` with the current parameters, and on every change. */
  onQueryParamsChanged(_params: Params): void {}

  ngOnInit(): void {
    this.listen(this.ui.backSub(), () => this.onBack());
    this.listen(this.ui.addSub(), () => this.onAdd());
    this.listen(this.ui.saveSub(), () => this.onSave());
    this.listen(this.ui.swipeSub(), (direction) => this.onSwipe(direction));
    this.listen(this.activatedRoute.queryParams, (params) => this.onQueryParamsChanged(params));
    this.onInit();
  }

  ngAfterViewInit(): void {
    this.onAfterViewInit();
  }

  ngOnDestroy(): void {
    this.onDestroy();
    this.lifetime.end();
  }

  createInput(input: InputDescriptor): FormControl {
    return buildInput(input, 'defined');
  }

  createForm(inputs: readonly InputDescriptor[]): FormGroup {
    return buildForm(inputs, 'defined');
  }

  isIpad(): boolean {
    return clientWidth() >= 768;
  }

  /** The classes by which a page of this view comes or leaves. */
  protected movement(page: string): string[] {
    return this.ui.getAnimationClasses(this.frames.getAnimation(page));
  }

  /** Hears the stream until the screen ends. */
  protected listen<T>(stream: Observable<T>, handler: (value: T) => void): Subscription {
    return this.lifetime.listen(stream, handler);
  }

  /** Works after some milliseconds unless the screen has ended; returns how to call it off. */
  protected after(ms: number, work: () => void): () => void {
    return this.lifetime.after(ms, work);
  }
}
