import type { FormGroup } from '@angular/forms';
import { isFormValid } from '../core/helpers/form';
import { findMade, saveOnce } from '../core/helpers/save-once';
import type { UiService } from '../core/ui/ui.service';
import type { InputDescriptor } from '../ui-kit/base/forms';

interface Pages {
  list: 'users' | 'roles';
  editor: 'userEdit' | 'roleEdit';
  /** Under this name the hub's new list goes to the settings. */
  data: 'users-data' | 'roles-data';
  /** The field that a record goes by. */
  name: 'login' | 'name';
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

/** The record of a list that is being edited, from opening it to the hub's new list. */
export class RecordEditor<Item extends EditedRecord, Reply = unknown> {
  selected: Item | null = null;
  changed = false;
  /** What is on its way to the hub; another record can be opened and saved meanwhile. */
  private readonly saving = new Set<Item>();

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

  open(item: Item, title: string, changed: boolean): void {
    this.selected = item;
    this.fill(item);
    this.changed = changed;
    this.ui.errors = {};
    this.ui.frames.setCurrent('settings', this.pages.editor, title);
  }

  /** What the record does not have is emptied: nothing of the last one may be saved with it. */
  private fill(item: Item): void {
    this.form.reset(this.keeper.values(item), { emitEvent: false });
  }

  /** False when no record is open. On wide screens the menu leads back to the list, too. */
  goBack(): boolean {
    if (!this.isOpen) return false;
    this.ui.frames.goBack(this.ui.lcl.menu[this.pages.list], () => (this.selected = null));
    return true;
  }

  /** `before` is the list that the record is in, or will be. */
  async save(before: readonly Item[]): Promise<void> {
    const { selected, ui, keeper } = this;
    if (!selected || this.busy) return;
    if (!isFormValid(this.form, this.inputs)) {
      ui.checkErrors(this.form, this.inputs);
      return;
    }
    this.saving.add(selected);
    ui.startLoading(false);
    const text = () => JSON.stringify(this.form.getRawValue());
    const sent = text();
    const values = this.form.getRawValue() as Values;
    const name = values[this.pages.name];
    try {
      const reply = await saveOnce(
        selected,
        name,
        before,
        async () => this.named(await ui.saving(keeper.load())),
        () => ui.saving(keeper.save({ ...keeper.body(values), id: selected.id })),
      );
      selected.id ??= findMade(this.named(reply), { name }, before)?.id;
      if (this.selected === selected) {
        // People go on typing while the hub works.
        this.changed = text() !== sent;
        const stored = keeper.read(reply).find(({ id }) => id === selected.id);
        if (stored && !this.changed) this.fill(stored);
        if (this.isOpen) {
          ui.frames.title = this.form.getRawValue()[this.pages.name] as string;
          ui.needToSave(this.changed);
        }
      }
      ui.frames.refChange(this.pages.data, reply);
    } catch {
      // Told already; what was typed stays.
    } finally {
      this.saving.delete(selected);
    }
  }

  private named(reply: Reply): { id?: number; name?: string }[] {
    return this.keeper.read(reply).map((item) => ({ id: item.id, name: item[this.pages.name] }));
  }

  /** In the editor the way back follows at once: there is nothing left that could be saved. */
  async delete(item: Item, remove: (id: number) => Promise<Reply>, fromEditor = false): Promise<void> {
    try {
      this.ui.frames.refChange(this.pages.data, await remove(item.id!));
      if (fromEditor && this.isOpen && this.selected === item) this.ui.backSubject.next(null);
    } catch (error) {
      if (!error) this.ui.tellUnanswered();
    }
  }
}
