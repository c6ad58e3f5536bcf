/*
 * Works out what the cells of a status grid show, how they look and what a tap on them sends.
 * `StatusCells` is bound to one item and one moment, and reads live data and translated texts
 * through `DashboardValues`. The error check comes first for both text and state, so a failed cell
 * shows its fault whatever else it declares. Title, hiding, ratio and chip joining all build on
 * the displayed text, so a change to that text reaches them too. The summary card gets the same
 * results in its own form.
 */
import { isEmpty } from '../../core/helpers/is-empty';
import type { DeviceCommand } from '../../core/records/hub';
import type { DashboardItem } from '../../core/records/dashboards';
import type { SummaryItem, SummaryModel, SummaryTone } from '../../plugin-elements/summary/summary-model';
import { isRecord, textOf, type DashboardValues } from '../values/dashboard-values';

/** What decides the state of a cell, a chip or a whole row. */
export interface CellState {
  model?: string;
  ident?: string;
  /**
   * Used when neither the error models nor `stateModel` nor a boolean `model` with `stateOn` or
   * `stateOff` decides.
   */
  state?: unknown;
  stateModel?: string;
  /**
   * Stands for true, from `stateModel` as well as from `model`.
   */
  stateOn?: string;
  stateOff?: string;
  /** The first that holds something makes the cell a failed one. */
  errorModels?: { model?: string; ident?: string; fallback?: unknown }[];
}

/** One reading. Texts may be written in all the forms that `DashboardValues` resolves. */
export interface StatusGridCell extends CellState {
  id?: unknown;
  label?: unknown;
  description?: unknown;
  /**
   * Goes before `model` whenever it is defined.
   */
  value?: unknown;
  fallback?: unknown;
  /**
   * Added without a space, and left out for countdowns and for cells without a reading.
   */
  measure?: string;
  /**
   * Replacement texts by the displayed word: a true reading is looked up as `textOn` or 'on', not
   * as 'true'.
   */
  values?: Record<string, unknown>;
  textOn?: string;
  textOff?: string;
  /** The value is a time to come, shown as what is left until then. */
  countdown?: boolean;
  countdownElapsed?: unknown;
  /**
   * Has no effect once a fallback other than the long dash is shown.
   */
  hiddenWhenEmpty?: boolean;
  multiline?: boolean;
  badge?: boolean;
  /** The value reads "3 / 4", and a bar shows how much that is. */
  activity?: boolean;
  /** Several readings in one cell of the table. */
  items?: StatusGridCell[];
  command?: string;
  commandIdent?: unknown;
  commandValue?: unknown;
  commandValueModel?: string;
  commandValueIdent?: string;
  /**
   * Wins over `commandValue`.
   */
  toggleValue?: boolean;
}

export interface StatusGridColumn {
  label?: unknown;
  width?: string;
  align?: string;
}

export interface StatusGridRow extends CellState {
  cells?: (StatusGridCell | null)[];
}

export interface StatusGridItem extends DashboardItem {
  /**
   * A null leaves a gap that still counts, as cells are known by their position.
   */
  cells?: (StatusGridCell | null)[];
  columns?: StatusGridColumn[];
  rows?: StatusGridRow[];
  subtitle?: unknown;
  summaryColumns?: string;
  compactBelowHeight?: number;
}

const NONE = '—';
const FAILED = '●';
/**
 * Tied to the start but not to the end, so words may follow the second number.
 */
const SHARE = /^\s*(\d+(?:\.\d+)?)\s*\/\s*(\d+(?:\.\d+)?)/;

/**
 * Words must be in lower case, as the state is lowered before the search; the first list that
 * holds it wins.
 */
const STATES: Record<string, string[]> = {
  ok: ['ok', 'normal'],
  on: ['on', 'active', 'true'],
  off: ['off', 'inactive', 'false'],
  disabled: ['disabled', 'control_disabled'],
  forced: ['forced', 'force_off', 'forced_off'],
  wait: ['wait', 'waiting', 'pending'],
  warn: ['warn', 'warning'],
  error: ['error', 'alarm'],
};

/**
 * Looks without an entry, such as 'off' or 'forced', become neutral.
 */
const TONES: Record<string, SummaryTone> = {
  ok: 'success',
  on: 'success',
  wait: 'info',
  warn: 'warning',
  error: 'danger',
};

/** The name of the look that a state has; the empty text for a state that has none. */
export function dashboardStateClass(state: unknown): string {
  // Falsy states turn into the empty text, which is in none of the lists.
  const word = state ? String(state).toLowerCase() : '';
  return Object.keys(STATES).find((name) => STATES[name].includes(word)) ?? '';
}

export const dashboardCellClickable = (cell: StatusGridCell): boolean => Boolean(cell.command);

/** The cells of one status grid, at one moment. */
export class StatusCells {
  constructor(
    private readonly values: DashboardValues,
    private readonly item: StatusGridItem,
    /** Milliseconds since 1970: what countdowns count to. */
    private readonly now: number,
  ) {}

  /**
   * Resolves a text spec for this item, then makes it plain text.
   */
  text(spec: unknown): string {
    return textOf(this.values.dashboardValue(spec, this.item));
  }

  dashboardCellError(cell: CellState): string {
    for (const { model, ident, fallback } of cell.errorModels ?? []) {
      const value = this.values.read(model, ident, this.item);
      // Neither an empty reading nor false is a fault, so the search goes on to the next model.
      if (isEmpty(value) || value === false) continue;
      // True says only that something is wrong, so the fallback or 'error' has to supply the
      // words; any other reading is itself the message.
      return value === true
        ? textOf(this.values.dashboardValue(fallback, this.item, 'error'))
        : textOf(this.values.dashboardValue(value, this.item, String(value)));
    }
    return '';
  }

  /**
   * Builds the displayed text in steps that each rely on the one before: raw value, fallback,
   * translation, room name, boolean word, replacement text, and finally countdown or measure.
   */
  dashboardCellValue(cell: StatusGridCell | null | undefined): string {
    if (!cell) return '';
    const error = this.dashboardCellError(cell);
    if (error) return `${FAILED} ${error}`;

    let value = this.rawValue(cell);
    // Remembered before the fallback is put in, because afterwards a fallback looks like a reading
    // and would get a measure or be counted down.
    const nothing = isEmpty(value);
    if (nothing) value = cell.fallback ?? NONE;
    if (isRecord(value)) value = this.values.dashboardValue(value, this.item, cell.fallback);
    // Comes before the lookup in `values`, which therefore sees the translated room name.
    if (typeof value === 'string' && this.startsRow(cell)) value = this.roomName(value);
    if (typeof value === 'boolean') value = value ? (cell.textOn ?? 'on') : (cell.textOff ?? 'off');
    // Taken after booleans became words: true turns into 'on', which finds the entry `on`.
    const key = String(value);
    if (cell.values && Object.hasOwn(cell.values, key)) {
      value = this.values.dashboardValue(cell.values[key], this.item, value);
    }
    if (cell.countdown) return this.dashboardCountdownValue(value, cell, nothing);
    return textOf(value) + (nothing ? '' : (cell.measure ?? ''));
  }

  dashboardCountdownValue(value: unknown, cell: StatusGridCell, nothing: boolean): string {
    if (nothing || isEmpty(value) || value === NONE) return this.text(cell.fallback ?? NONE);
    // A text of digits is taken as milliseconds too, since `Date.parse` would not read it as such.
    const isNumber = typeof value === 'number' || /^\d+$/.test(String(value));
    const target = isNumber ? Number(value) : Date.parse(String(value));
    // A text that is no time, like 'one day', is shown as it is.
    if (!Number.isFinite(target)) return String(value);
    // Rounded up, so the elapsed text does not appear while a part of a second is left.
    const left = Math.ceil((target - this.now) / 1000);
    if (left <= 0) return textOf(this.values.dashboardValue(cell.countdownElapsed, this.item, 'now'));
    // 3725 seconds give 1, 2 and 5, shown as 1:02:05; below an hour the minutes lead without a
    // zero, as in 1:05 for 65.
    const [hours, minutes, seconds] = [Math.floor(left / 3600), Math.floor(left / 60) % 60, left % 60];
    const two = (part: number) => String(part).padStart(2, '0');
    return hours ? `${hours}:${two(minutes)}:${two(seconds)}` : `${minutes}:${two(seconds)}`;
  }

  /**
   * Goes from the strongest source to the weakest: a fault, `stateModel`, a boolean `model`, and
   * then the fixed state.
   */
  dashboardCellState(cell: CellState | null | undefined): unknown {
    if (!cell) return '';
    if (this.dashboardCellError(cell)) return 'error';
    if (cell.stateModel) {
      const state = this.values.read(cell.stateModel, cell.ident, this.item);
      // Returned even when empty; `state` is not asked once a `stateModel` is set.
      if (typeof state !== 'boolean') return state;
      return state ? cell.stateOn || 'on' : cell.stateOff || 'off';
    }
    if (cell.model && (cell.stateOn || cell.stateOff)) {
      const value = this.values.read(cell.model, cell.ident, this.item);
      // A side without a word gives no state here, unlike `stateModel` with its plain 'on' and
      // 'off'. With only `stateOn` set, false leaves the cell unmarked.
      if (typeof value === 'boolean') return (value ? cell.stateOn : cell.stateOff) ?? '';
    }
    return cell.state ?? '';
  }

  dashboardCellClass(cell: StatusGridCell): string[] {
    // A plain hyphen given as fallback also counts as empty, though it does not hide the cell.
    const isNone = ['-', NONE].includes(this.dashboardCellValue(cell));
    const marks: [string, unknown][] = [
      [dashboardStateClass(this.dashboardCellState(cell)), true],
      ['multiline', cell.multiline],
      ['status-grid-badge', cell.badge],
      ['clickable', dashboardCellClickable(cell)],
      ['empty', isNone],
    ];
    // The name is checked as well, since a state without a look yields an empty one.
    return marks.filter(([name, on]) => name && on).map(([name]) => name);
  }

  dashboardCellHidden(cell: StatusGridCell): boolean {
    return Boolean(cell.hiddenWhenEmpty) && this.dashboardCellValue(cell) === NONE;
  }

  dashboardCellTitle(cell: StatusGridCell): string {
    const value = this.dashboardCellValue(cell);
    if (!value || value === NONE) return '';
    const label = this.text(cell.label);
    return label ? `${label}: ${value}` : value;
  }

  /** Chips that all say the same are one. */
  dashboardCellItems(cell: StatusGridCell): StatusGridCell[] {
    const chips = cell.items ?? [];
    // One failed chip keeps all of them apart, even if their texts are equal.
    if (chips.length < 2 || chips.some((chip) => this.dashboardCellError(chip))) return chips;
    // The list is written as JSON so that the parts stay separate: 'A' with 'BC' differs from 'AB'
    // with 'C'.
    const saying = (chip: StatusGridCell) =>
      JSON.stringify([
        this.dashboardCellValue(chip),
        textOf(this.dashboardCellState(chip)),
        this.text(chip.label),
      ]);
    const first = saying(chips[0]);
    return chips.every((chip) => saying(chip) === first) ? [chips[0]] : chips;
  }

  /** In percent; null where there is no bar. */
  dashboardSummaryRatio(cell: StatusGridCell): number | null {
    const share = this.share(cell);
    if (!share) return null;
    const [part, whole] = share;
    // Capped at 100, so 5 / 4 does not overflow the bar; a whole of 0 gives an empty bar.
    return whole > 0 && Number.isFinite(whole) ? Math.min(100, (part * 100) / whole) : 0;
  }

  dashboardRowCell(row: StatusGridRow, column: number): StatusGridCell | null {
    return row.cells?.[column] ?? null;
  }

  /** The same cells for the element that draws them as one card. */
  dashboardSummaryModel(): SummaryModel {
    const { item } = this;
    // Hidden cells are dropped while the original index is passed on, so an event still points at
    // the right cell of the item.
    return {
      title: item['title'] ? this.values.getTitle(item) : '',
      description: this.text(item.subtitle),
      items: (item.cells ?? []).flatMap((cell, index) =>
        !cell || this.dashboardCellHidden(cell) ? [] : [this.summaryItem(cell, index)],
      ),
    };
  }

  /** What a tap on the cell sends; null for a cell that only shows. */
  command(cell: StatusGridCell): DeviceCommand | null {
    if (!cell.command) return null;
    // The target when `commandIdent` is missing, and the fallback while resolving it.
    const own = this.values.dashboardDefaultIdent(this.item);
    const ident = (
      cell.commandIdent === undefined ? own : this.values.dashboardValue(cell.commandIdent, this.item, own)
    ) as string;
    // Read from the commanded device unless `commandValueIdent` names another, so that a toggle
    // looks at the device it switches.
    const current = cell.commandValueModel
      ? this.values.read(cell.commandValueModel, cell.commandValueIdent || ident, this.item)
      : undefined;
    const fixed =
      cell.commandValue === undefined ? current : this.values.dashboardValue(cell.commandValue, this.item);
    // With no current value a toggle sends true.
    return { ident, command: cell.command, value: cell.toggleValue ? !current : fixed };
  }

  private rawValue(cell: StatusGridCell): unknown {
    // The fallback is handed over already here, so a `value` that resolves to nothing may come
    // back as the fallback and count as a reading.
    if (cell.value !== undefined) return this.values.dashboardValue(cell.value, this.item, cell.fallback);
    return cell.model ? this.values.read(cell.model, cell.ident, this.item) : cell.fallback;
  }

  private startsRow(cell: StatusGridCell): boolean {
    const key = this.item['key'];
    const isNamed = key === 'rooms' || key === 'equipment';
    // Compared by identity: callers must pass the cell object of the item itself.
    return isNamed && (this.item.rows ?? []).some((row) => row?.cells?.[0] === cell);
  }

  /** "Kitchen", or "Kitchen / Oven" in the list of equipment. */
  private roomName(text: string): string {
    if (this.item['key'] === 'rooms') return this.values.dashboardRoomTitle(text, this.item);
    const end = text.indexOf(' / ');
    // Only the part before the first separator is a room: 'Кухня / Кухня' becomes 'Kitchen /
    // Кухня'.
    return end < 0 ? text : this.values.dashboardRoomTitle(text.slice(0, end), this.item) + text.slice(end);
  }

  private share(cell: StatusGridCell): [part: number, whole: number] | null {
    // Works on the displayed text, so a failed cell, which starts with the fault mark, has no
    // share.
    const found = cell.activity ? SHARE.exec(this.dashboardCellValue(cell)) : null;
    return found && [Number(found[1]), Number(found[2])];
  }

  private summaryItem(cell: StatusGridCell, index: number): SummaryItem {
    const color = TONES[dashboardStateClass(this.dashboardCellState(cell))] ?? 'neutral';
    const hasState = Boolean(cell.state || cell.stateModel);
    // Activity comes first, so a ratio stays a ratio even in an alarm; its colour still turns to
    // danger.
    const kind = cell.activity ? 'ratio' : color === 'danger' ? 'alert' : hasState ? 'status' : 'value';
    const share = this.share(cell);
    // Optional keys are spread in only when they apply, so the others are absent and not
    // undefined.
    return {
      id: String(cell.id ?? index),
      kind,
      label: this.text(cell.label),
      value: this.dashboardCellValue(cell),
      color,
      ...(cell.description ? { detail: this.text(cell.description) } : {}),
      ...(share ? { numericValue: share[0], total: share[1] } : {}),
      ...(dashboardCellClickable(cell) ? { event: { name: 'dashboard-cell', payload: { index } } } : {}),
    };
  }
}
