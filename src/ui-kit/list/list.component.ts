import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  type ElementRef,
  EventEmitter,
  inject,
  Input,
  NgZone,
  Output,
  ViewChild,
} from '@angular/core';
import { fromEvent } from 'rxjs';
import type { IconPack } from '../../core/records/hub';
import { BaseControlComponent } from '../base/base-control.component';
import { SvgIconComponent } from '../icon/svg-icon.component';
import { LoaderComponent } from '../loader/loader.component';
import { PaginationComponent } from '../pagination/pagination.component';
import { SafeHtmlPipe } from '../safe-html/safe-html.pipe';
import { InPiecesPipe } from '../swipe-pager/in-pieces.pipe';
import { UpDownComponent } from '../up-down/up-down.component';
import { IndependentColumns } from './independent-columns';
import { ListActionsComponent } from './list-actions.component';
import { ListGestures, type GestureOwner, type PressedLine } from './list-gestures';
import type { ListCategory, ListCategoryClickEvent, ListClickEvent, ListItem } from './list-records';
import { PerfectScrollbarComponent } from './perfect-scrollbar.component';

/** From so many categories on nothing moves, and each takes the whole row. */
const MANY = 50;
/** From so many on the end is far away: the scroll bar is shown. */
const VERY_MANY = 100;
const NO_ROWS: never[] = [];
/** Each category comes in a little (s) after the one before; what stands beyond these does not wait longer. */
const [ENTRANCE, ENTRANCES] = [0.05, 10];

/**
 * The one list of the program: categories that open to show rows, or a table of them. It shows the records of its parent
 * as they are and asks their fields by the names that the inputs give. Which buttons a swipe reveals follows from the
 * outputs that somebody listens to.
 */
@Component({
  selector: 'app-list',
  imports: [
    InPiecesPipe,
    ListActionsComponent,
    LoaderComponent,
    NgTemplateOutlet,
    PaginationComponent,
    PerfectScrollbarComponent,
    SafeHtmlPipe,
    SvgIconComponent,
    UpDownComponent,
  ],
  templateUrl: './list.component.html',
  styleUrl: './list.component.css',
})
export class ListComponent<Category extends object = ListCategory>
  extends BaseControlComponent
  implements GestureOwner
{
  private readonly zone = inject(NgZone);

  @Input() categories?: readonly Category[] | null;

  // Names of fields of a category.
  @Input() itemsName?: string;
  @Input() categoryName = 'name';
  /** Markup. */
  @Input() categoryDesc?: string;
  @Input() categoryIcon?: string;
  @Input() categoryIconColor?: string;
  /** An icon before the title's text. */
  @Input() categoryNameIcon?: string;
  @Input() categoryNameIconColor?: string;
  /** The icon says it: only screen readers need the name. */
  @Input() categoryNameHidden = false;
  /** The icon at the end of a header: what the field of this name says, else the icon of this name. */
  @Input() categoryLeftIcon?: string;
  /** What screen readers say that icon does. */
  @Input() categoryLeftIconLabel?: string;
  @Input() categoryLoading?: string;
  @Input() disabledName?: string;
  /** Without it the rows are counted. */
  @Input() itemCategoryCounter?: string;
  @Input() categoryActive?: string;
  @Input() categoryActiveLoading?: string;
  @Input() categoryDeleteLoading?: string;
  /** Where the field is false, a swipe does nothing. */
  @Input() categoryActionsVisible?: string;

  // Names of fields of a row.
  @Input() itemName = 'name';
  /** Markup. */
  @Input() itemDesc?: string;
  /** Markup in place of `itemDesc`. */
  @Input() htmlDesc?: string;
  @Input() disabledItemName?: string;
  @Input() itemActive?: string;
  @Input() itemActiveLoading?: string;
  @Input() itemActionsVisible?: string;
  /** Names of functions of a row that return its classes, and those of its description. */
  @Input() itemsClassName?: string;
  @Input() itemsDescClassName?: string;

  @Input() categoryIconDefault?: string;
  @Input() iconPack?: IconPack | null;

  @Input() appearance: 'default' | 'navigation' | 'settings' = 'default';
  /** The current entry of a navigation. */
  @Input() selectedCategory?: Category | null;
  @Input() categoryTitle = true;
  @Input() items = true;
  @Input() icon = true;
  /** Categories open and close under the eyes of the user. */
  @Input() itemsVisibleCheck = false;
  @Input() categoryCounters = false;
  @Input() hideEmptyCategories = false;
  @Input() animated = false;
  @Input() loading = false;
  @Input() addTitle?: string | null;
  @Input() pagination = 0;
  /** Counted from 1. */
  @Input() page = 0;
  @Input() fullWidth?: boolean;
  @Input() independentColumns = false;
  /** So wide is the menu beside them. */
  @Input() columnsBeside = 0;
  @Input() itemFullWidth?: boolean;
  @Input() itemsColumns?: boolean;
  /** Titles may take several lines. */
  @Input() noWrap?: boolean;
  @Input() editMode = false;

  @Output() onSelectCategory = new EventEmitter<ListCategoryClickEvent<Category>>();
  @Output() onIconCategory = new EventEmitter<Category>();
  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- a row or a category of the parent
  @Output() onLongClick = new EventEmitter<{ item: any }>();
  @Output() onAdd = new EventEmitter<void>();
  @Output() onMore = new EventEmitter<number>();
  /* eslint-disable @typescript-eslint/no-explicit-any -- rows of the parent */
  @Output() onEdit = new EventEmitter<any>();
  @Output() onDelete = new EventEmitter<any>();
  @Output() onSetActive = new EventEmitter<any>();
  @Output() onInfo = new EventEmitter<{ item: any }>();
  /* eslint-enable @typescript-eslint/no-explicit-any */
  @Output() onEditCategory = new EventEmitter<Category>();
  @Output() onDeleteCategory = new EventEmitter<Category>();
  @Output() onSetActiveCategory = new EventEmitter<Category>();
  @Output() onInfoCategory = new EventEmitter<{ item: Category }>();

  @ViewChild('container', { static: true }) private container!: ElementRef<HTMLElement>;

  protected readonly columns = new IndependentColumns<Category>();
  private readonly gestures = new ListGestures(this, this.zone);
  /** A category that somebody opens. It scrolls into view then. */
  protected opened: { item: ListCategory; element: HTMLElement } | null = null;

  // ——— what follows from the inputs and from who listens

  protected get count(): number {
    return this.categories?.length ?? 0;
  }

  protected get isMany(): boolean {
    return this.count >= MANY;
  }

  protected get isVeryMany(): boolean {
    return this.count > VERY_MANY;
  }

  get categoryActionsExists(): boolean {
    return this.onEditCategory.observed || this.onDeleteCategory.observed;
  }

  get actionsExists(): boolean {
    return this.onEdit.observed || this.onDelete.observed;
  }

  /** Rows answer a click, and so the keyboard. */
  protected get clickable(): boolean {
    return this.onClick.observed || this.editMode;
  }

  override onInit(): void {
    this.columns.updateIndependentColumnCount(this.columnsBeside);
    this.gestures.listen(this.container.nativeElement);
    this.zone.runOutsideAngular(() =>
      this.listen(fromEvent(window, 'resize'), () => {
        if (this.columns.updateIndependentColumnCount(this.columnsBeside)) this.zone.run(() => {});
      }),
    );
    this.after(0, () => this.resetVisible());
  }

  override onDestroy(): void {
    this.gestures.end();
  }

  // ——— what the template prints

  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- the parent's records hold what its template says
  protected read(record: object, field: string | undefined): any {
    return field ? (record as Record<string, unknown>)[field] : undefined;
  }

  protected rowsOf(category: object): readonly ListItem[] {
    const rows = this.read(category, this.itemsName);
    return Array.isArray(rows) ? rows : NO_ROWS;
  }

  protected isDrawn(category: object): boolean {
    return !this.hideEmptyCategories || this.rowsOf(category).length > 0;
  }

  protected counter(category: object): unknown {
    if (this.itemCategoryCounter) return this.read(category, this.itemCategoryCounter);
    const rows = this.read(category, this.itemsName);
    return Array.isArray(rows) ? rows.length : '';
  }

  protected areaOpen(category: ListCategory): boolean {
    return this.items && (!this.itemsVisibleCheck || Boolean(category.visible));
  }

  protected rowClasses(category: ListCategory, row: ListItem): unknown {
    if (this.itemsClassName) return this.read(row, this.itemsClassName).call(row);
    const panel = row.visible ? 'actions ' : '';
    return panel + (row.selected ? 'selected ' : '') + (category.itemFields ? 'table' : '');
  }

  protected descriptionClasses(row: ListItem): unknown {
    return this.itemsDescClassName ? this.read(row, this.itemsDescClassName).call(row) : '';
  }

  protected blockClasses(category: ListCategory): string {
    const name = this.animated && category.hidden ? 'fadeOutLeft' : 'fadeInRight';
    const grid = !this.fullWidth && !this.independentColumns;
    return this.getAnimationClasses(name, { md6: grid, lg4: grid, xl3: grid });
  }

  protected getAnimationClasses(name: string, extra?: Record<string, unknown>): string {
    return this.isMany ? '' : this.ui.getAnimationClasses(name, extra).join(' ');
  }

  /** When something comes in, by how many categories stand before it. */
  protected delayOf(index: number): number {
    return ENTRANCE * Math.min(index, ENTRANCES);
  }

  /** The classes of what stands below the categories, however many they are. */
  protected get tailClasses(): string {
    return this.ui.getAnimationClasses('fadeInUp').join(' ');
  }

  // ——— clicks

  protected clickCategory(
    event: MouseEvent,
    item: Category & ListCategory,
    element: HTMLElement,
    index: number,
  ): void {
    if (this.swallow(event) || this.gestures.longClick) return;
    const last_state = item.visible;
    if (this.itemsVisibleCheck && !last_state) this.opened = { item, element };
    this.onSelectCategory.emit({ item, event, element, last_state, index });
  }

  protected clickIconCategory(event: Event, category: Category): void {
    event.stopPropagation();
    this.onIconCategory.emit(category);
  }

  protected click(event: MouseEvent, item: ListItem, element: HTMLElement): void {
    if (this.swallow(event)) return;
    if (this.editMode) item.selected = !item.selected;
    else this.resetVisible();
    if (this.gestures.longClick) return;
    this.onClick.emit({ item, event, element } satisfies ListClickEvent);
  }

  protected categoryExpandDone(event: AnimationEvent, category: ListCategory): void {
    const { opened } = this;
    if (event.target !== event.currentTarget || opened?.item !== category || !category.visible) return;
    this.opened = null;
    this.scrollToElement(opened.element);
  }

  /** The click that ends a swipe is none. */
  private swallow(event: Event): boolean {
    if (!this.gestures.suppressClick) return false;
    this.gestures.suppressClick = false;
    event.preventDefault();
    event.stopPropagation();
    return true;
  }

  // ——— what the gestures ask and do

  lineAt(target: EventTarget | null): PressedLine | null {
    const element = (target as Element).closest<HTMLElement>('.header, .row');
    const block = element?.closest<HTMLElement>('.category');
    if (!element || !block) return null;
    const category = this.categoryAt(Number(block.dataset['index']));
    const { row } = element.dataset;
    const record = row === undefined ? category : this.rowsOf(category)[Number(row)];
    return record ? { element, record, isCategory: row === undefined } : null;
  }

  hasPanel(isCategory: boolean): boolean {
    return isCategory ? this.categoryActionsExists : this.actionsExists;
  }

  actionCount(isCategory: boolean): number {
    const outputs = isCategory
      ? [this.onEditCategory, this.onDeleteCategory, this.onSetActiveCategory]
      : [this.onEdit, this.onDelete, this.onSetActive];
    return outputs.filter((output) => output.observed).length;
  }

  actionsBarred({ record, isCategory }: PressedLine): boolean {
    const field = isCategory ? this.categoryActionsVisible : this.itemActionsVisible;
    return Boolean(field) && !this.read(record, field);
  }

  /** Closes all panels but the pressed row's, and puts categories back to how they rest. */
  resetVisible(rows = true, categories = true): void {
    for (const category of this.records as Iterable<ListCategory>) {
      if (categories) {
        category.visible = category.expanded;
        category.width = null;
      }
      if (!rows || !this.items) continue;
      for (const row of this.rowsOf(category)) {
        if (row === this.gestures.selected) continue;
        row.visible = false;
        row.width = null;
      }
    }
  }

  /** The parent's records, and those that columns of their own still show in their place. */
  private get records(): Iterable<Category> {
    const categories = this.categories ?? [];
    return this.independentColumns ? new Set([...categories, ...this.placed]) : categories;
  }

  private get placed(): Category[] {
    const columns = this.columns.independentCategoryColumns(this.categories ?? []).flat();
    return columns.sort((a, b) => a.index - b.index).map(({ category }) => category);
  }

  private categoryAt(index: number): Category {
    return this.independentColumns ? this.placed[index] : this.categories![index];
  }
}
