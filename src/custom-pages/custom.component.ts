import { Component, inject, Input, ViewChild } from '@angular/core';
import type { Subscription } from 'rxjs';
import { isFormValid } from '../core/helpers/form';
import { jsonStringify } from '../core/helpers/json';
import { Latest } from '../core/helpers/latest';
import type { CustomSetting } from '../core/records/hub';
import { CUSTOM_PAGE } from '../core/ui/menu-item';
import { UiLoadingService } from '../core/ui/ui-loading.service';
import { BaseComponent } from '../ui-kit/base/base.component';
import type { InputDescriptor } from '../ui-kit/base/forms';
import { ButtonComponent } from '../ui-kit/button/button.component';
import { FilterComponent } from '../ui-kit/filter-panel/filter.component';
import { FormComponent } from '../ui-kit/form/form.component';
import { FrameComponent, FrameContentDirective } from '../ui-kit/frame/frame.component';
import { LayerDirective } from '../ui-kit/layer/layer.directive';
import { ListComponent } from '../ui-kit/list/list.component';
import { LoaderComponent } from '../ui-kit/loader/loader.component';
import { CustomOfflineService } from './custom-offline.service';
import { chosenValue, describeFields, fillForm, resolveIconPack, unanswered } from './fields';
import { hubOf } from './hub';
import { OfflineWork, TRY_AGAIN, type OfflinePage } from './offline-work';
import { OnlineCards } from './online-cards';
import {
  deepClone,
  type CustomDataCommandRequest,
  type CustomFooterCommand,
  type CustomItem,
  type CustomPageData,
  type CustomPageQuery,
} from './records';
import { Selection } from './selection';
import { getDataStats, ShownData } from './shown-data';

/** A list that the hub's owner has defined: its cards, their editor, a filter, and commands for many at once. */
@Component({
  selector: 'app-custom',
  imports: [
    ButtonComponent,
    FilterComponent,
    FormComponent,
    FrameComponent,
    FrameContentDirective,
    LayerDirective,
    ListComponent,
    LoaderComponent,
  ],
  templateUrl: './custom.component.html',
  styleUrl: './custom.component.css',
})
export class CustomComponent extends BaseComponent implements OfflinePage {
  @ViewChild(FormComponent) private editor?: FormComponent;

  readonly shown = new ShownData();
  /** Rises when the editor opens and when it closes: what was asked before must not change it. */
  editEpoch = 0;
  protected page = 1;
  protected filterMode = false;
  protected inputs: InputDescriptor[] = [];
  protected filterInputs: InputDescriptor[] = [];
  protected form = this.createForm([]);
  protected filterForm = this.createForm([]);

  private readonly customOffline = inject(CustomOfflineService);
  private readonly hub = hubOf(this.ui, (card) => this.shown.getItemName(card));
  private readonly cards = new OnlineCards(this.hub, (answer) => this.ui.saving(answer));
  protected readonly selection = new Selection(this.ui, this.shown, (value) => void this.command(value));
  private readonly offline = new OfflineWork(this, this.hub, this.customOffline);
  /** Turns only where there is no list yet: a lost answer takes nothing away. */
  protected readonly loader = new UiLoadingService();
  private filterText = '';
  private selected: CustomItem | null = null;
  /** The page that the card in the editor belongs to. */
  private selectedFrom = '';
  private savingEpoch?: number;
  /** The hub may have other cards than the list shows: it answered while a card was in the editor. */
  private isOutdated = false;
  private pendingFieldsUpdateAfterEdit = false;
  private openPage = '';
  private cancelAgain = () => {};
  private changes?: Subscription;
  private readonly loads = new Latest();

  get settings(): CustomSetting | null | undefined {
    return this.shown.setting;
  }

  @Input()
  set settings(setting: CustomSetting | null | undefined) {
    this.shown.setting = setting;
    const openPage = JSON.stringify([this.storage.server_id, setting?.id, setting?.ident]);
    if (openPage !== this.openPage) this.startAnew(openPage);
  }

  get data(): CustomPageData | undefined {
    return this.shown.data;
  }

  private get filter(): string {
    return this.filterText;
  }

  private set filter(text: string) {
    this.filterText = text;
    // A part of the list is out of sight.
    this.frames.table.custom.custom.isFiltered = text.length > '{}'.length;
  }

  private get offlineEnabled(): boolean {
    const enabled = this.customOffline.isOfflineEnabled(this.settings);
    this.log('evaluate', { work_offline: this.settings?.work_offline, enabled });
    return enabled;
  }

  /** Another part of the list was chosen, and is on its way. */
  protected get isAskedForMore(): boolean {
    const { query } = this.shown;
    return query !== undefined && (query.page !== this.page || query.filter !== this.filter);
  }

  protected get isSaving(): boolean {
    return this.savingEpoch === this.editEpoch;
  }

  override onInit(): void {
    this.listen(this.frames.toolbarSub(), (button) => {
      if (this.frames.frameCurrent !== 'custom') return;
      if (button === 'edit') {
        this.selection.start();
        this.filterMode = false;
      }
      if (button === 'cancel') this.selection.end();
      if (button === 'filter') this.filterMode = true;
    });
    this.listen(this.ui.footerSub(), (button) => this.selection.press(button as CustomFooterCommand));
    this.listen(this.ui.footerChangeSub(), ({ current, id }) => {
      if (current !== 'custom' || (id ?? 0) < CUSTOM_PAGE) return;
      this.leaveEditor();
      this.updateFieldsOrDefer();
      this.update();
    });
    this.listen(this.ui.customSettingsUpdateSub(), () => this.updateFieldsOrDefer());
    this.listen(this.socket.customDataUpdateSub(), ({ ident }) => {
      if (ident === this.settings?.ident) this.update();
    });
    // Nobody has told meanwhile what others have changed.
    this.listen(this.socket.authSub(), () => this.update());
    // The header has had its turn in this pass, and looks at what is loading.
    this.after(0, () => this.update());
  }

  override onDestroy(): void {
    this.selection.end();
  }

  /** Nothing of the last list may be seen, filtered or saved in this one. */
  private startAnew(openPage: string): void {
    this.openPage = openPage;
    this.loads.drop();
    this.offline.reset();
    this.shown.data = undefined;
    this.shown.query = undefined;
    this.filter = '';
    this.page = 1;
    this.filterMode = false;
    this.filterForm = this.createForm([]);
    this.isOutdated = false;
    this.selection.end();
    this.updateFieldsOrDefer();
  }

  // ——— forms

  private updateFields(): void {
    this.frames.table.custom.custom.worksOffline = this.offlineEnabled;
    this.shown.iconPack = resolveIconPack(this.settings);
    const fields = describeFields(this.settings, this.shown.iconPack);
    this.shown.disabledSourceField = fields.disabledSourceField;
    this.inputs = fields.inputs;
    this.filterInputs = fields.filterInputs;
    this.form = this.createForm(this.inputs);
    const chosen = this.filterForm.value as object;
    this.filterForm = this.createForm(this.filterInputs);
    this.filterForm.patchValue(chosen);
    if (this.filter) this.startWithFilter();
    this.after(0, () => this.editor?.updateInputs());
  }

  private updateFieldsOrDefer(): void {
    if (!this.isCustomEditVisible()) {
      this.updateFields();
      return;
    }
    this.pendingFieldsUpdateAfterEdit = true;
    this.log('fields-update-deferred', { editEpoch: this.editEpoch });
  }

  // ——— the editor

  override onAdd(): void {
    if (this.frames.frameCurrent === 'custom') this.edit({});
  }

  override onSave(): void {
    if (this.isCustomEditVisible()) void this.save();
  }

  protected edit(card: CustomItem): void {
    if (this.selection.isOn) return;
    this.editEpoch++;
    this.selected = deepClone(card);
    this.selectedFrom = this.openPage;
    this.changes?.unsubscribe();
    fillForm(this.form, this.settings?.fields ?? [], this.inputs, card);
    // What is asked for depends on what the card holds.
    this.editor?.updateInputs();
    this.ui.errors = {};
    this.frames.setCurrent('custom', 'customEdit', card.name || this.settings?.name || '');
    this.changes = this.listen(this.form.valueChanges, () => this.ui.needToSave(true));
  }

  /** Closes the editor; false when no card is in it. */
  goBack(): boolean {
    if (!this.selected) return false;
    this.ui.needToSave(false);
    this.frames.goBack(this.settings?.name ?? '', () => this.closeEditor());
    return true;
  }

  /** The menus lead from a card to any list: what is written for one must not be saved in another. */
  private leaveEditor(): void {
    if (!this.selected) return;
    if (this.frames.subFrameCurrent !== 'customEdit') {
      // The list is coming already, but until it stands the editor still counts.
      this.after(this.storage.animationTimeout, () => this.closeEditor());
    } else if (this.selectedFrom !== this.openPage) {
      this.goBack();
    }
  }

  private closeEditor(): void {
    if (!this.selected || this.frames.subFrameCurrent === 'customEdit') return;
    const id = this.selected.id ?? null;
    this.selected = null;
    // The filter would show them too.
    this.ui.errors = {};
    this.editEpoch++;
    this.frames.title = this.settings?.name ?? '';
    this.log('edit-close', {
      id,
      pendingRefresh: this.isOutdated || this.offline.waitsForEditor,
      pendingFieldsUpdate: this.pendingFieldsUpdateAfterEdit,
    });
    if (this.pendingFieldsUpdateAfterEdit) {
      this.pendingFieldsUpdateAfterEdit = false;
      this.log('fields-update-run', { source: 'goBack', editEpoch: this.editEpoch });
      this.updateFields();
    }
    if (this.isOutdated || !this.data) this.update();
    else this.offline.tryApplyPendingRefresh('goBack').catch(() => undefined);
  }

  protected async save(): Promise<void> {
    const { selected, settings, editEpoch } = this;
    // A second tap may come while the editor is closing.
    const isOpen = this.frames.subFrameCurrent === 'customEdit' && this.selectedFrom === this.openPage;
    if (this.isSaving || !isOpen || !selected || !settings || !this.isComplete()) return;
    const data = deepClone(this.form.getRawValue());
    this.savingEpoch = editEpoch;
    try {
      if (this.offlineEnabled) {
        await this.keep(this.offline.save(selected, data));
        return;
      }
      const isDone = await this.ask(() => this.cards.save(selected, data, settings));
      // Whoever has gone on to another card or page meanwhile stays there.
      const isStillOpen = editEpoch === this.editEpoch && this.frames.subFrameCurrent === 'customEdit';
      if (isDone && isStillOpen) this.goBack();
    } finally {
      if (this.savingEpoch === editEpoch) this.savingEpoch = undefined;
    }
  }

  private isComplete(): boolean {
    const required = this.ui.lcl.errors.required;
    const empty = unanswered(this.inputs, this.form);
    if (empty) {
      this.ui.errors = { [empty.name]: required, message: required };
      return false;
    }
    if (isFormValid(this.form, this.inputs)) return true;
    this.ui.checkErrors(this.form, this.inputs);
    return false;
  }

  protected async delete(card: CustomItem): Promise<void> {
    if (this.offlineEnabled) await this.keep(this.offline.delete(card));
    else {
      this.shown.applyLocalDelete(card.id!);
      await this.ask(() => this.hub.delete(card.id!));
    }
  }

  private async command(value: CustomDataCommandRequest['value']): Promise<void> {
    const { ident } = this.settings!;
    if (this.offlineEnabled) await this.keep(this.offline.command(value));
    else await this.ask(() => this.hub.command({ ident, value }));
  }

  // ——— filter and pages

  protected applyFilter(): void {
    this.page = 1;
    const chosen = this.filterInputs.map(
      ({ name }) => [name, chosenValue(this.filterForm.controls[name].value)] as const,
    );
    this.startWithFilter();
    this.filter = jsonStringify(Object.fromEntries(chosen.filter(([, value]) => value !== null)));
    this.update();
    this.filterMode = false;
  }

  /** A new card starts with what is looked for, else as its field says: without a category it may be in none. */
  private startWithFilter(): void {
    for (const { name, defaultValue } of this.filterInputs) {
      const input = this.inputs.find((one) => one.name === name);
      if (input) input.defaultValue = chosenValue(this.filterForm.controls[name].value) ?? defaultValue;
    }
  }

  protected onMore(index: number): void {
    this.page = index + 1;
    this.update();
  }

  getCurrentQuery(): CustomPageQuery {
    return { filter: this.filter, page: this.page };
  }

  // ——— what the hub has

  /** A refusal is a notice already, and what is shown stays. When nobody has answered, nothing else would ask again. */
  private update(): void {
    this.cancelAgain();
    this.updateEx().catch((failure: unknown) => {
      if (!failure) this.cancelAgain = this.after(TRY_AGAIN, () => this.update());
    });
  }

  private async updateEx(): Promise<void> {
    const { settings, editEpoch } = this;
    if (!settings) return;
    if (this.offlineEnabled) {
      await this.offline.update();
      return;
    }
    // The list may have worked without a connection until now.
    this.offline.syncQueueInBackground();
    const isLatest = this.loads.next();
    const query = this.getCurrentQuery();
    // What others have changed comes into the list that somebody reads.
    const isAwaited = !this.data || this.isAskedForMore;
    if (isAwaited) this.startLoading();
    try {
      const reply = await this.hub.list(settings, query);
      if (!isLatest()) return;
      this.isOutdated = this.shouldDeferDataApply(editEpoch);
      if (!this.isOutdated) this.applyData(reply, 'online-update', query);
      else
        this.log('online-apply-deferred', {
          startedEditEpoch: editEpoch,
          currentEditEpoch: this.editEpoch,
          editVisible: this.isCustomEditVisible(),
        });
    } catch (failure) {
      if (!isLatest()) return;
      this.stay(query);
      throw failure;
    } finally {
      if (isAwaited) this.stopLoading();
    }
  }

  isCustomEditVisible(): boolean {
    return this.frames.getVisible('customEdit', 'custom');
  }

  shouldDeferDataApply(startedEpoch: number): boolean {
    return this.isCustomEditVisible() || (this.selected !== null && this.editEpoch !== startedEpoch);
  }

  applyData(page: CustomPageData | null | undefined, source: string, query: CustomPageQuery): void {
    if (!page) return;
    const before = getDataStats(this.data);
    const mode = this.shown.applyData(page, query);
    const after = getDataStats(this.data);
    this.log('apply-data', { source, mode, editVisible: this.isCustomEditVisible(), before, after });
    // The last cards of the last page have gone.
    const last = page.pages || 1;
    if (query.page > last && query.page === this.page) this.onMore(last - 1);
  }

  /** Another page or filter could not be had: the list says what it really shows. */
  stay(asked: CustomPageQuery): void {
    const { query } = this.shown;
    if (!query || jsonStringify(query) === jsonStringify(asked)) return;
    if (jsonStringify(asked) !== jsonStringify(this.getCurrentQuery())) return;
    this.filter = query.filter;
    this.page = query.page;
    // Nobody has answered, so nobody has said anything yet.
    if (!this.socket.connected) this.error.onException('error', this.ui.names.notConnected, 'custom');
  }

  log(event: string, details: object = {}): void {
    console.log(`[custom-offline] ${event}`, { ident: this.settings?.ident ?? null, ...details });
  }

  /** A change that goes to the hub at once; afterwards the list comes anew. The hub's refusal is a notice already. */
  private async ask(work: () => Promise<unknown>): Promise<boolean> {
    this.startLoading();
    try {
      await work();
      return true;
    } catch (failure) {
      if (!failure) this.ui.tellUnanswered();
      return false;
    } finally {
      this.stopLoading();
      this.update();
    }
  }

  later(milliseconds: number, work: () => void): void {
    this.after(milliseconds, work);
  }

  startLoading(): void {
    this.loader.startLoading();
    this.ui.startLoading();
  }

  stopLoading(): void {
    this.loader.stopLoading();
    this.ui.stopLoading();
  }

  /** A change that could not be kept has not been made. */
  private async keep(change: Promise<void>): Promise<void> {
    try {
      await change;
    } catch {
      this.error.onException('error', this.ui.names.notKept);
    }
  }
}
