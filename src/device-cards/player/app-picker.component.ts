/*
 * Lets the user pick one of the buttons of a device function from a list that opens and closes. A
 * choice is only emitted: the function's own value is not touched here, so the title changes once
 * the parent hands in a new value. The open flag is shared by the toggle, the keyboard, the loss
 * of focus and a press elsewhere on the page, and a locked or empty picker cannot be opened by any
 * of them.
 */
import {
  Component,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  NgZone,
  Output,
  type OnDestroy,
  type OnInit,
} from '@angular/core';
import type { DeviceFunction, FunctionButton } from '../../core/records/home';
import { UiService } from '../../core/ui/ui.service';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import { LayerDirective } from '../../ui-kit/layer/layer.directive';

const KEYS = new Set(['ArrowDown', 'ArrowUp', 'Home', 'End']);

/** The application that runs on a media device, and the others that could. */
@Component({
  selector: 'app-player-picker',
  imports: [LayerDirective, SvgIconComponent],
  templateUrl: './app-picker.component.html',
  styleUrls: ['../choices.css', './app-picker.component.css'],
  host: {
    '(focusout)': 'blurApps($event)',
    '(keydown)': 'appKey($event)',
    '(touchstart)': '$event.stopPropagation()',
    '(touchend)': '$event.stopPropagation()',
  },
})
export class AppPickerComponent implements OnInit, OnDestroy {
  protected readonly ui = inject(UiService);
  private readonly zone = inject(NgZone);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  @Input({ required: true }) func!: DeviceFunction;
  @Input() ident = '';
  @Input() locked = false;
  @Output() picked = new EventEmitter<unknown>();

  protected open = false;

  ngOnInit(): void {
    // The pad keeps its presses for itself, so they are heard on their way down.
    this.zone.runOutsideAngular(() => document.addEventListener('pointerdown', this.pressed, true));
  }

  ngOnDestroy(): void {
    document.removeEventListener('pointerdown', this.pressed, true);
  }

  protected get options(): FunctionButton[] {
    return this.func.buttons ?? [];
  }

  protected get usable(): boolean {
    return !this.locked && this.options.length > 0;
  }

  /**
   * The title may be one string or a list of them; flat() makes both a list to join. An empty
   * result falls back to the general word.
   */
  protected get label(): string {
    return [this.func.title ?? ''].flat().join(' ') || this.ui.lcl.player.application;
  }

  /**
   * A value that matches no option is shown as it is, and only an empty one gives the text for no
   * apps.
   */
  protected get appTitle(): string {
    const { value } = this.func;
    const current = this.options.find((option) => option.value === value)?.title;
    return current || String(value ?? '') || this.ui.lcl.player.no_apps;
  }

  protected toggleApps(): void {
    // An open list closes even when the picker has been locked in the meantime; only opening asks
    // whether it is usable.
    this.open = !this.open && this.usable;
  }

  protected selectApp(value: unknown): void {
    // The value is checked against the present options, since these may have changed while the
    // list was open.
    if (!this.usable || !this.options.some((option) => option.value === value)) return;
    this.picked.emit(value);
    this.closeToToggle();
  }

  protected blurApps({ relatedTarget }: FocusEvent): void {
    // Without a relatedTarget the focus went to no other element, for instance because the window
    // lost it, and the list stays open.
    if (relatedTarget && !this.element.contains(relatedTarget as Node)) this.open = false;
  }

  protected closeToToggle(): void {
    this.open = false;
    // The focused option may vanish with the list, so the focus goes back to the toggle and the
    // keyboard can go on from there.
    this.element.querySelector<HTMLElement>('.toggle')?.focus();
  }

  protected appKey(event: KeyboardEvent): void {
    if (!KEYS.has(event.key) || !this.usable) return;
    event.preventDefault();
    this.open = true;
    // The list has to be drawn first.
    setTimeout(() => this.open && this.focusOption(event.key));
  }

  /**
   * An arrow function in a field, so that adding and removing the listener use the same reference.
   * It runs outside Angular and enters the zone only when there is a list to close.
   */
  private readonly pressed = (event: Event): void => {
    if (this.open && !event.composedPath().includes(this.element)) this.zone.run(() => (this.open = false));
  };

  private focusOption(key: string): void {
    const options = [...this.element.querySelectorAll<HTMLElement>('[role="option"]')];
    const focused = options.indexOf(document.activeElement as HTMLElement);
    const { length } = options;
    let next = focused + 1;
    if (key === 'Home') next = 0;
    else if (key === 'End') next = length - 1;
    else if (key === 'ArrowUp') next = focused < 0 ? length - 1 : focused - 1 + length;
    // The remainder wraps the ends: with four options, down from the last is 4 % 4 = 0, and up
    // from the first is 0 - 1 + 4 = 3. Without options the index is NaN and nothing is focused.
    options[next % length]?.focus();
  }
}
