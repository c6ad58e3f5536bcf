import { Component, EventEmitter, inject, Input, NgZone, Output } from '@angular/core';
import { onceMoved } from '../../core/helpers/gestures';
import { BaseControlComponent } from '../base/base-control.component';
import { SvgIconComponent } from '../icon/svg-icon.component';
import { LoaderComponent } from '../loader/loader.component';

/** How long a touch is held for a long press, and how long its end waits for the click that follows it. */
const LONG_PRESS = 1000;
const AFTER_TOUCH = 100;
const DELAYED_CLICK = 500;

/** The button of the whole interface. "legacy" is shaped by whoever uses it; the others have a look of their own. */
@Component({
  selector: 'app-button',
  imports: [LoaderComponent, SvgIconComponent],
  templateUrl: './button.component.html',
  styleUrl: './button.component.css',
  host: {
    '[class.command-presentation]': 'modern',
    '[class.settings-presentation]': 'presentation === "settings"',
    '[class.command-round]': 'presentation === "command" && !!round',
  },
})
export class ButtonComponent extends BaseControlComponent {
  private readonly zone = inject(NgZone);

  @Input() presentation: 'legacy' | 'command' | 'settings' = 'legacy';
  @Input() icon?: string | null;
  @Input() iconTransform?: string;
  @Input() title?: string | null;
  /** What screen readers call a button without a title. */
  @Input() label?: string | null;
  @Input() active: boolean | null | undefined = true;
  @Input() loading?: boolean | null;
  @Input() loaderColor = true;
  @Input() error?: unknown = null;
  @Input() round?: boolean;
  /** False waits half a second, so that several clicks become one. */
  @Input() immediate = true;
  @Input() useLongClick?: boolean;
  @Input() stopPropagation = true;

  // Accepted from callers; the button fills its host, whose size their styles set.
  @Input() width = '36px';
  @Input() height = '36px';
  @Input() iconWidth = '16px';
  @Input() iconHeight = '16px';
  @Input() iconColor?: unknown;
  @Input() color?: unknown;
  @Input() hidden?: unknown;
  @Input() borderRadius = '';
  @Input() animation: unknown = false;

  @Output() onLongClick = new EventEmitter<void>();
  @Output() onMouseDown = new EventEmitter<MouseEvent>();
  @Output() onMouseUp = new EventEmitter<MouseEvent>();
  @Output() onTouchStart = new EventEmitter<TouchEvent>();
  @Output() onTouchEnd = new EventEmitter<TouchEvent>();

  private longPressed = false;
  private cancelLongPress = () => {};
  private cancelClick = () => {};

  protected get modern(): boolean {
    return this.presentation !== 'legacy';
  }

  protected get usable(): boolean {
    return Boolean(this.active) && !this.loading;
  }

  /** Settings buttons keep their width while they load. */
  protected get showContent(): boolean {
    return !this.loading || this.presentation === 'settings';
  }

  protected click(event: Event): void {
    if (!this.active) return;
    if (this.stopPropagation) event.stopPropagation();
    if (this.loading || this.longPressed) return;
    if (this.immediate) {
      this.onClick.emit();
    } else {
      this.cancelClick();
      this.cancelClick = this.after(DELAYED_CLICK, () => this.onClick.emit());
    }
    this.doVibrate();
  }

  protected keydown(event: KeyboardEvent): void {
    if (!this.modern || (event.key !== 'Enter' && event.key !== ' ')) return;
    event.preventDefault();
    if (!event.repeat) this.click(event);
  }

  protected touchstart(event: TouchEvent): void {
    this.onTouchStart.emit(event);
    this.cancelLongPress();
    this.cancelLongPress = this.after(LONG_PRESS, () => {
      if (!this.useLongClick || !this.onLongClick.observed) return;
      this.doVibrate();
      this.longPressed = true;
    });
    onceMoved(this.zone, event, () => this.touchcancel());
  }

  protected touchend(event: TouchEvent): void {
    this.onTouchEnd.emit(event);
    this.cancelLongPress();
    if (!this.longPressed) return;
    this.after(AFTER_TOUCH, () => {
      this.onLongClick.emit();
      this.longPressed = false;
    });
  }

  /** The finger has gone elsewhere: no click will follow. */
  protected touchcancel(): void {
    this.cancelLongPress();
    this.longPressed = false;
  }

  protected mouseDown(event: MouseEvent): void {
    this.onMouseDown.emit(event);
  }

  protected mouseUp(event: MouseEvent): void {
    this.onMouseUp.emit(event);
  }
}
