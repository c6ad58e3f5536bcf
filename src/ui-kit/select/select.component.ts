import { Component, ElementRef, EventEmitter, Input, Output, ViewChild } from '@angular/core';
import type { AbstractControl, FormGroup } from '@angular/forms';
import { fromEvent, type Subscription } from 'rxjs';
import { scrollBehavior } from '../../core/helpers/dom';
import { isEmpty } from '../../core/helpers/is-empty';
import type { DeviceFunction } from '../../core/records/home';
import type { IconPack } from '../../core/records/hub';
import { BaseControlComponent } from '../base/base-control.component';
import { keepOffered, optionsOf, type ManualInputOptions, type SelectOption } from '../base/forms';
import { clearErrorOnChange } from '../field/clear-error';
import { ExplanationComponent } from '../field/explanation.component';
import { SvgIconComponent } from '../icon/svg-icon.component';
import { LayerDirective } from '../layer/layer.directive';
import { UpDownComponent } from '../up-down/up-down.component';
import { roomFor, shiftIntoBand, visibleBand } from './visible-band';

/** More options than this can be searched. */
const MANY = 20;
/** The on-screen keyboard and its neighbours resize the view in several steps. */
const RESIZE_PAUSE = 100;

let selects = 0;

/**
 * The drop-down of the whole interface. It shows the control `key` of a form, the value of a device function, or a plain
 * value; only the first it changes itself, the others follow from `onSelect`.
 */
@Component({
  selector: 'app-select',
  // eslint-disable-next-line @angular-eslint/no-inputs-metadata-property -- the base has the field
  inputs: ['value'],
  imports: [ExplanationComponent, LayerDirective, SvgIconComponent, UpDownComponent],
  templateUrl: './select.component.html',
  styleUrls: ['../field/field.css', './select.component.css'],
  host: {
    '[class.device-presentation]': 'modern',
    '[class.settings-presentation]': 'settings',
  },
})
export class SelectComponent extends BaseControlComponent {
  @ViewChild('opener') private opener?: ElementRef<HTMLElement>;

  @Input() form?: FormGroup;
  @Input() key?: string;
  @Input() func?: DeviceFunction;
  @Input() title?: string;
  /** What screen readers call a select without a title. */
  @Input() label?: string;
  @Input() description?: string;
  @Input() multi?: boolean;
  @Input() manualInput?: ManualInputOptions;
  @Input() iconPack?: IconPack;
  @Input() class?: string;
  @Input() modern = false;
  @Input() settings = false;
  @Input() readOnly = false;
  @Input() autoScroll = true;
  @Input() hideUpDown?: boolean;
  @Input() hide_clear?: boolean;
  @Input() error?: unknown;
  /** The element that says what is wrong. */
  @Input() errorId?: string;

  @Input()
  set items(items: SelectOption[] | Record<string, SelectOption>) {
    this.choices = items;
    const { control, options, offered } = this;
    keepOffered(control, offered, options);
    if (options.length) this.offered = options;
  }

  get items(): SelectOption[] | Record<string, SelectOption> {
    return this.choices;
  }

  // Accepted from callers; they change nothing.
  @Input() height?: unknown;
  @Input() color?: unknown;
  @Input() background?: unknown;

  /** The chosen option, nothing after a clear, or { id: null, title } with a text of the user's own. */
  @Output() onSelect = new EventEmitter<SelectOption | undefined>();

  protected readonly id = `select-${++selects}`;
  protected expanded = false;
  protected findValue = '';

  private choices: SelectOption[] | Record<string, SelectOption> = [];
  private offered: SelectOption[] = [];
  private outsidePresses?: Subscription;
  private viewportResizes?: Subscription;
  private cancelResize = () => {};

  get current(): unknown {
    return this.form ? this.control?.value : this.func ? this.func.value : this.value;
  }

  get currentOption(): SelectOption | undefined {
    const { current, items } = this;
    if (current === undefined) return undefined;
    if (Array.isArray(items)) return items.find((option) => this.optionValue(option) === current);
    return items && Object.hasOwn(items, String(current)) ? items[String(current)] : undefined;
  }

  /** What the closed field says. */
  get shownTitle(): string {
    if (!this.multi) return String(this.currentOption?.title ?? this.manualValue);
    return this.list
      .map((id) => String(this.options.find((option) => this.optionValue(option) === id)?.title ?? id ?? ''))
      .filter(Boolean)
      .join(', ');
  }

  /** What it holds, what is wrong with it, and what it is for. */
  protected get describedBy(): string {
    const description = this.description && this.settings ? `${this.id}-description` : undefined;
    return [this.id, this.errorId, description].filter(Boolean).join(' ');
  }

  protected get shownOptions(): SelectOption[] {
    const wanted = this.findValue.toLocaleUpperCase();
    return this.options.filter(
      ({ hidden2, title, icon }) =>
        !hidden2 &&
        (!wanted ||
          String(title ?? icon ?? '')
            .toLocaleUpperCase()
            .includes(wanted)),
    );
  }

  protected get many(): boolean {
    return this.options.length > MANY;
  }

  protected get canCreate(): boolean {
    return Boolean(this.manualControl && this.findValue.trim());
  }

  private get options(): SelectOption[] {
    return optionsOf(this.items);
  }

  private get control(): AbstractControl | undefined {
    return this.form?.controls[this.key ?? ''];
  }

  /** The chosen ids where several can be chosen. */
  private get list(): unknown[] {
    return Array.isArray(this.control?.value) ? this.control.value : [];
  }

  private get manualControl(): AbstractControl | undefined {
    return this.manualInput && this.form?.controls[this.manualInput.id ?? ''];
  }

  private get manualValue(): string {
    return String(this.manualControl?.value ?? '');
  }

  override onInit(): void {
    const { control, form } = this;
    if (this.multi && control && (typeof control.value !== 'object' || !control.value)) {
      control.setValue(isEmpty(control.value) ? [] : [control.value], { emitEvent: false });
    }
    if (form) clearErrorOnChange(form, this.key, this.ui);
  }

  override onDestroy(): void {
    this.collapse();
  }

  /** The hub also sends numbers as titles. */
  protected hasTitle({ title }: SelectOption): boolean {
    return !isEmpty(title);
  }

  protected isSelected(option: SelectOption): boolean {
    const value = this.optionValue(option);
    return this.multi ? this.list.includes(value) : value === this.current;
  }

  protected expand(): void {
    if (this.readOnly) return;
    if (this.expanded) {
      this.collapse();
      return;
    }
    this.expanded = true;
    this.findValue = '';
    if (this.modern) {
      const presses = fromEvent<PointerEvent>(document, 'pointerdown', { capture: true });
      this.outsidePresses = this.listen(presses, (event) => this.pressed(event));
    }
    // The panel is there once this event has been drawn.
    this.after(0, () => this.expandDone());
  }

  protected toggleKey(event: KeyboardEvent): void {
    if (!this.modern || (event.key !== 'Enter' && event.key !== ' ')) return;
    event.preventDefault();
    this.expand();
  }

  protected close(): void {
    if (this.modern) this.collapseToField();
  }

  /** With the keyboard one leaves the control by the tabulator: the panel must not lie over the next one. */
  protected leave({ relatedTarget }: FocusEvent): void {
    if (!this.modern || !this.expanded || !(relatedTarget instanceof Node)) return;
    if (!this.element.nativeElement.contains(relatedTarget)) this.collapse();
  }

  protected select(option?: SelectOption): void {
    if (this.readOnly) return;
    if (option && option.id === undefined) option.id = option.value;
    if (!this.multi) this.collapseToField();
    if (this.multi) this.control?.setValue(option ? this.toggled(option.id) : []);
    else this.control?.setValue(option ? option.id : null);
    if (option) this.manualControl?.setValue('');
    this.onSelect.emit(option);
  }

  /** Without an option it takes the text as it was typed. */
  protected pickKey(event: Event, option?: SelectOption): void {
    if (!this.modern) return;
    event.preventDefault();
    if (option) this.select(option);
    else this.selectManual();
  }

  /** Takes the text as it was typed. */
  protected selectManual(): void {
    const title = this.findValue.trim();
    const { manualControl } = this;
    if (this.readOnly || !title || !manualControl) return;
    if (this.multi) {
      if (!this.list.includes(title)) this.control?.setValue([...this.list, title]);
      manualControl.setValue('');
    } else {
      this.control?.setValue(null);
      manualControl.setValue(title);
    }
    this.findValue = '';
    this.collapseToField();
    this.onSelect.emit({ id: null, title });
  }

  protected clear(event: Event): void {
    event.stopPropagation();
    if (this.readOnly) return;
    this.manualControl?.setValue('');
    this.findValue = '';
    this.select();
    // The cross goes with the value.
    this.opener?.nativeElement.focus({ preventScroll: true });
  }

  protected find(event: Event): void {
    event.stopPropagation();
    this.after(0, () => this.searchField?.focus());
  }

  /** A tap into the search field is none on the field around it. */
  protected skip(event: Event): void {
    event.stopPropagation();
  }

  /** Only for what the user types: free text is the value at once, and takes the place of a chosen option. */
  protected findChange(text: string): void {
    this.findValue = text;
    if (this.multi || !this.manualControl) return;
    this.control?.setValue(null);
    this.manualControl.setValue(text.trim());
  }

  private expandDone(): void {
    if (!this.expanded) return;
    if (this.manualInput && this.searchField) {
      this.findValue = this.manualValue;
      this.searchField.focus({ preventScroll: this.autoScroll });
    }
    this.showChosen();
    if (!this.autoScroll) return;
    if (window.visualViewport) {
      this.viewportResizes = this.listen(fromEvent(window.visualViewport, 'resize'), () => {
        this.cancelResize();
        this.cancelResize = this.after(RESIZE_PAUSE, () => this.scrollExpandedIntoView());
      });
    }
    // The search text has shortened the list when this turn has been drawn.
    this.after(0, () => this.scrollExpandedIntoView());
  }

  /** A long list opens where the chosen option is. */
  private showChosen(): void {
    const chosen = this.element.nativeElement.querySelector<HTMLElement>('.option.active');
    const list = chosen?.parentElement;
    if (chosen && list) list.scrollTop = chosen.offsetTop - (list.clientHeight - chosen.offsetHeight) / 2;
  }

  private scrollExpandedIntoView(): void {
    const target = this.element.nativeElement.querySelector('.select')!;
    const panel = target.querySelector<HTMLElement>('.options');
    if (!panel) return;
    const band = visibleBand(target);
    // In a low window the list is lower, too: what lies under the footer could not be reached.
    panel.style.setProperty('--room', `${roomFor(panel, target, band)}px`);
    const { top, bottom, height } = target.getBoundingClientRect();
    if (band.bottom <= band.top || !height || !band.scroller) return;
    // In a form the options float, so they are no part of the box.
    const end = this.settings ? Math.max(bottom, panel.getBoundingClientRect().bottom) : bottom;
    const shift = shiftIntoBand({ top, bottom: end }, band);
    const { scrollTop, scrollHeight, clientHeight } = band.scroller;
    const position = Math.max(0, Math.min(scrollTop + shift, scrollHeight - clientHeight));
    if (Math.abs(position - scrollTop) <= 1) return;
    const behavior = scrollBehavior(this.storage.settings.animation);
    band.scroller.scrollTo({ top: position, behavior });
  }

  private collapse(): void {
    this.expanded = false;
    this.outsidePresses?.unsubscribe();
    this.viewportResizes?.unsubscribe();
    this.cancelResize();
  }

  /** The focus was on what closes now: keys go on from the field. */
  private collapseToField(): void {
    const opener = this.opener?.nativeElement;
    const focused = document.activeElement;
    if (this.modern && opener !== focused && this.element.nativeElement.contains(focused)) {
      opener?.focus({ preventScroll: true });
    }
    this.collapse();
  }

  private pressed(event: PointerEvent): void {
    if (!event.composedPath().includes(this.element.nativeElement)) this.collapse();
  }

  private get searchField(): HTMLInputElement | null {
    return this.element.nativeElement.querySelector('input');
  }

  /** The older look knows options by their id only. */
  private optionValue(option: SelectOption): unknown {
    return this.modern && option.id === undefined ? option.value : option.id;
  }

  private toggled(id: unknown): unknown[] {
    return this.list.includes(id) ? this.list.filter((chosen) => chosen !== id) : [...this.list, id];
  }
}
