import { Component, EventEmitter, Input, Output, type DoCheck } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { SvgIconComponent } from '../../ui-kit/icon/svg-icon.component';
import {
  BUILT_IN,
  LONGEST_TEXT,
  LONGEST_TITLE,
  MOST_COMMANDS,
  normalizeQuickCommands,
  quickStorageKey,
  type QuickCommand,
  type StationQuickCommandStore,
  type StoredCommand,
} from './quick-commands';

/** Buttons that say something to the speaker, and the editor of the list, which this device keeps. */
@Component({
  selector: 'app-quick-commands',
  imports: [FormsModule, SvgIconComponent],
  templateUrl: './quick-commands.component.html',
  styleUrls: ['../../ui-kit/field/field.css', './station.css', './quick-commands.component.css'],
})
export class QuickCommandsComponent extends BaseControlComponent implements DoCheck {
  /** For good, and while a command runs. */
  @Input() locked = false;
  @Input() disabled = false;
  /** What to say. */
  @Output() run = new EventEmitter<string>();
  /** For the status line; empty to clear it. */
  @Output() message = new EventEmitter<string>();

  protected readonly longestTitle = LONGEST_TITLE;
  protected readonly longestText = LONGEST_TEXT;
  protected quickCommands: readonly QuickCommand[] = BUILT_IN;
  protected quickDraft: StoredCommand[] = [];
  protected quickEditing = false;

  private quickLoading = false;
  private quickSaving = false;
  /** Whose list is shown. */
  private key: string | null = null;
  private speaker = '';

  @Input({ required: true }) set ident(ident: string) {
    if (ident !== this.speaker) this.show(null);
    this.speaker = ident;
  }

  /**
   * The user is known once the hub has answered, and may be another one later. While the connection is lost for a moment,
   * the list and what is being written stay.
   */
  ngDoCheck(): void {
    const key = this.currentKey;
    if (key && key !== this.key) void this.loadQuickCommands(key);
  }

  protected get quickDisabled(): boolean {
    return this.disabled || this.quickLoading || this.quickSaving || !this.currentKey;
  }

  protected get canAdd(): boolean {
    return !this.quickDisabled && this.quickDraft.length < MOST_COMMANDS;
  }

  protected get canSave(): boolean {
    return !this.quickDisabled && normalizeQuickCommands(this.quickDraft) !== null;
  }

  protected quickTitle(command: QuickCommand): string {
    return 'key' in command ? this.ui.lcl.station[command.key] : command.title;
  }

  protected editQuickCommands(): void {
    this.quickEditing = !this.quickEditing;
    const copy = (command: QuickCommand) => ({ title: this.quickTitle(command), text: command.text });
    this.quickDraft = this.quickEditing ? this.quickCommands.map(copy) : [];
  }

  protected addCommand(): void {
    if (this.canAdd) this.quickDraft.push({ title: '', text: '' });
  }

  protected async saveQuickCommands(): Promise<void> {
    const { key } = this;
    const commands = normalizeQuickCommands(this.quickDraft);
    if (this.quickDisabled || !key || !commands) return;
    this.quickSaving = true;
    this.message.emit('');
    const list: StationQuickCommandStore = { version: 1, commands };
    const saved = await this.storage.setObject(key, list).then(
      () => true,
      () => false,
    );
    // By now another list may be shown.
    if (key !== this.key) return;
    this.quickSaving = false;
    if (saved) {
      this.quickCommands = commands;
      this.quickEditing = false;
    } else {
      this.message.emit(this.ui.lcl.station.quick_save_error);
    }
  }

  private async loadQuickCommands(key: string): Promise<void> {
    this.show(key);
    this.quickLoading = true;
    const stored = await this.storage.getObject<StationQuickCommandStore>(key).catch(() => null);
    if (key !== this.key) return;
    this.quickLoading = false;
    if (stored === null) this.message.emit(this.ui.lcl.station.quick_load_error);
    const commands = stored?.version === 1 ? normalizeQuickCommands(stored.commands) : null;
    if (commands) this.quickCommands = commands;
  }

  /** The built-in list stands until the stored one has come. */
  private show(key: string | null): void {
    this.key = key;
    this.quickCommands = BUILT_IN;
    this.quickDraft = [];
    this.quickEditing = this.quickSaving = this.quickLoading = false;
  }

  private get currentKey(): string | null {
    return quickStorageKey(this.storage.server_id, this.socket.authenticatedUserId, this.speaker);
  }
}
