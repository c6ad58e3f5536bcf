import type { FormGroup } from '@angular/forms';
import { isFormValid } from '../core/helpers/form';
import { Draft, RecordSaver } from '../core/helpers/record-saver';
import type { UiService } from '../core/ui/ui.service';
import type { InputDescriptor } from '../ui-kit/base/forms';

interface Pages {
  list: 'users' | 'roles';
  editor: 'userEdit' | 'roleEdit';
  /** Under this name the hub's new list goes to the settings. */
  data: 'users-data' | 'roles-data';
  /** The field that a record goes by. */
  name: 'login' | 'name';
  /** Hubs give an id again: a record that differs in all of these is another one. */
  marks?: readonly string[];
}

interface EditedRecord {
  id?: number;
  login?: string;
  name?: string;
}

type Values = EditedRecord & Record<string, unknown>;

/** How the hub keeps such records. */
interface Keeper<Item, Reply> {
  load(): Promise<Reply>;
  save(record: object): Promise<Reply>;
  read(reply: Reply): readonly Item[];
  /** A field for everything that can be changed by itself. */
  values(item: Item): object;
  /** The form's values as the hub wants them. */
  body(values: Values): object;
}

/** Hubs write names and logins in their own way. */
const plain = (name: string | undefined): string => (name ?? '').trim().toLowerCase();

/** The record of a list that is being edited, from opening it to the hub's new list. */
export class RecordEditor<Item extends EditedRecord, Reply = unknown> {
  selected: Item | null = null;
  changed = false;
  /** What is on its way to the hub; another record can be opened and saved meanwhile. */
  private readonly saving = new Set<Item>();
  private draft = new Draft<Values>();
  /** As the hub has said it before a save. */
  private latest?: Reply;
  private readonly records = new RecordSaver<Values>(
    async () => {
      this.latest = await this.ui.saving(this.keeper.load());
      return this.keeper.read(this.latest).map((item) => ({ ...this.keeper.values(item), id: item.id }));
    },
    (record) => [plain(record[this.pages.name])],
  );

  constructor(
    private readonly ui: UiService,
    private readonly pages: Pages,
    readonly inputs: InputDescriptor[],
    readonly form: FormGroup,
    private readonly keeper: Keeper<Item, Reply>,
  ) {
    form.valueChanges.subscribe(() => {
      this.changed = true;
      // Whoever types on while the page leaves changes nothing of the next one.
      if (this.isOpen) this.ui.needToSave(true);
    });
  }

  private get isOpen(): boolean {
    return this.ui.frames.subFrameCurrent === this.pages.editor;
  }

  get busy(): boolean {
    return this.selected !== null && this.saving.has(this.selected);
  }

  /** What the record does not have is emptied: nothing of the last one may be saved with it. */
  open(item: Item, title: string, changed: boolean): void {
    this.selected = item;
    this.draft = new Draft<Values>(item.id);
    this.form.reset(this.keeper.values(item), { emitEvent: false });
    if (item.id) this.draft.before = this.form.getRawValue() as Values;
    this.changed = changed;
    this.ui.errors = {};
    this.ui.frames.setCurrent('settings', this.pages.editor, title);
  }

  /** False when no record is open. On wide screens the menu leads back to the list, too. */
  goBack(): boolean {
    if (!this.isOpen) return false;
    this.ui.frames.goBack(this.ui.lcl.menu[this.pages.list], () => (this.selected = null));
    return true;
  }

  /** `before` is the list that the record is in, or will be. */
  async save(before: readonly Item[]): Promise<void> {
    const { selected } = this;
    if (!selected || this.saving.has(selected)) return;
    if (!isFormValid(this.form, this.inputs)) {
      this.ui.checkErrors(this.form, this.inputs);
      return;
    }
    this.saving.add(selected);
    this.ui.startLoading(false);
    const text = () => JSON.stringify(this.form.getRawValue());
    const sent = text();
    const { name } = this.pages;
    const title = this.form.value[name] as string;
    const { draft } = this;
    const { before: opened } = draft;
    draft.body = this.form.getRawValue() as Values;
    try {
      const reply = await this.records.send(draft, before, (values) => {
        const now = opened && this.find({ ...opened, id: draft.id }, this.latest!);
        if (opened && !now) return this.giveUp(selected, this.latest!);
        // What the form does not know stays as the hub has it.
        const body = this.keeper.body({ ...(now && this.keeper.values(now)), ...values });
        return this.ui.saving(this.keeper.save({ ...body, id: values.id }));
      });
      draft.before = draft.body;
      if (this.draft === draft) {
        // People go on typing while the hub works.
        this.changed = text() !== sent;
        draft.id ??= this.made(reply, before, title)?.id;
        selected.id = draft.id;
        this.form.patchValue({ id: draft.id }, { emitEvent: false });
        draft.before = { ...draft.body, id: draft.id };
        if (this.isOpen) {
          this.ui.frames.title = title;
          this.ui.needToSave(this.changed);
        }
      }
      this.follow(reply);
      this.ui.frames.refChange(this.pages.data, reply);
    } catch {
      // Told already; what was typed stays.
    } finally {
      this.saving.delete(selected);
    }
  }

  /** Whatever is open by now, as the hub has it, unless somebody has changed it here. */
  private follow(reply: Reply): void {
    const { before } = this.draft;
    const now = before && this.find({ ...before, id: this.selected?.id }, reply);
    if (!now || JSON.stringify(this.form.getRawValue()) !== JSON.stringify(before)) return;
    this.form.reset(this.keeper.values(now), { emitEvent: false });
    this.draft.before = this.form.getRawValue() as Values;
    if (this.isOpen) this.ui.frames.title = now[this.pages.name] as string;
  }

  /** As the hub has it now; nothing when it is not there any more, whoever has its id. */
  private find(record: Partial<Values>, reply: Reply): Item | undefined {
    const { marks } = this.pages;
    const now = this.keeper.read(reply).find(({ id }) => id === record.id);
    if (!now || !marks) return now;
    const values = this.keeper.values(now) as Values;
    const isSame = (mark: string) => !(mark in record) || (record[mark] ?? null) === (values[mark] ?? null);
    return marks.some(isSame) ? now : undefined;
  }

  /** Somebody else has deleted it: a save must not let anybody in again. */
  private giveUp(item: Item, reply: Reply): never {
    const text = this.ui.names.deletedByOthers;
    this.ui.error.onException('error', text, 'saving');
    this.deleted(item, reply, true);
    throw new Error(text);
  }

  /** A new record has its id from the hub's new list, where an older one may have the same name. */
  private made(reply: Reply, before: readonly Item[], title: string): Item | undefined {
    const added = this.keeper.read(reply).filter((item) => !before.some(({ id }) => id === item.id));
    return added.length === 1
      ? added[0]
      : added.find((item) => plain(item[this.pages.name]) === plain(title));
  }

  async delete(item: Item, remove: (id: number) => Promise<Reply>, fromEditor = false): Promise<void> {
    try {
      const latest = await this.keeper.load();
      // What was saved here since it was opened is it, too.
      const saved = item === this.selected ? this.draft.before : undefined;
      const record = { ...(saved ?? this.keeper.values(item)), id: item.id };
      if (!this.find(record, latest)) this.giveUp(item, latest);
      this.deleted(item, await remove(item.id!), fromEditor);
    } catch (error) {
      if (!error) this.ui.tellUnanswered();
    }
  }

  /** In the editor the way back follows at once: there is nothing left that could be saved. */
  private deleted(item: Item, reply: Reply, fromEditor: boolean): void {
    this.ui.frames.refChange(this.pages.data, reply);
    if (fromEditor && this.isOpen && this.selected === item) this.ui.backSubject.next(null);
  }
}
