/*
 * Shows one event as a title, rows, device blocks and actions, and sends the requests for those
 * actions. All that is shown is derived from the event in one go by show, which runs at the start,
 * when the description has changed and after a reply with a new action. Such a reply is written
 * into the event's own description, so the record stays the one source of the view. Typed input
 * holds back a refresh by ngDoCheck until the forms are pristine again.
 */
import { CdkTrapFocus } from '@angular/cdk/a11y';
import { Component, type DoCheck, EventEmitter, Input, Output } from '@angular/core';
import { BaseControlComponent } from '../../../ui-kit/base/base-control.component';
import { buildForm } from '../../../ui-kit/base/forms';
import { ButtonComponent } from '../../../ui-kit/button/button.component';
import { FormComponent } from '../../../ui-kit/form/form.component';
import { SvgIconComponent } from '../../../ui-kit/icon/svg-icon.component';
import { LayerDirective } from '../../../ui-kit/layer/layer.directive';
import { KIND } from '../event-kinds';
import type { EventRecord, EventSeverity } from '../event-records';
import { getEventPayload, normalizeEventSeverity } from '../event-texts';
import {
  buildStructuredActionPayload,
  canRequestStructuredAction,
  getStructuredActions,
  getStructuredActionStatus,
  missingFields,
  type EventActionReply,
  type ShownAction,
} from './event-actions';
import {
  getEventDetailsTitle,
  getGenericDetailsRows,
  getManualDetailsRows,
  getStructuredDetailsRows,
  getStructuredDeviceBlocks,
  type EventDetailRow,
  type EventDeviceBlock,
} from './event-details';
import type { DetailSources } from './event-values';

/** Everything that is known of one event, and what the hub offers to do about it. */
@Component({
  selector: 'app-event-details',
  imports: [CdkTrapFocus, ButtonComponent, FormComponent, LayerDirective, SvgIconComponent],
  templateUrl: './event-details.component.html',
  styleUrl: './event-details.component.css',
})
export class EventDetailsComponent extends BaseControlComponent implements DoCheck {
  @Input({ required: true }) event!: EventRecord;
  /** Who acted, by name. */
  @Input() user = '';

  @Output() onClose = new EventEmitter<void>();

  protected title = '';
  protected severity: EventSeverity = '';
  protected rows: EventDetailRow[] = [];
  protected devices: EventDeviceBlock[] = [];
  protected actions: ShownAction[] = [];
  protected raw = '';
  /** The action whose fields were found empty. */
  protected incomplete?: ShownAction;
  /**
   * A template reaches the members of its class, not the imports, hence this field.
   */
  protected readonly canRequestStructuredAction = canRequestStructuredAction;

  /**
   * The description from which the view was last built, for ngDoCheck to compare.
   */
  private shownDescription: EventRecord['description'];

  override onInit(): void {
    this.show();
  }

  /** The hub may have news of the event; what somebody has typed into its forms stays. */
  ngDoCheck(): void {
    if (this.event.description === this.shownDescription) return;
    // While a form is dirty shownDescription stays old, so the change is found again on each check
    // and shown once the forms are pristine.
    if (!this.actions.some(({ form }) => form.dirty)) this.show();
  }

  protected statusOf(action: ShownAction): string {
    return getStructuredActionStatus(action, this.ui.lcl.events);
  }

  protected async requestStructuredAction(action: ShownAction): Promise<void> {
    if (!canRequestStructuredAction(action)) return;
    const missing = missingFields(action);
    this.incomplete = missing.length ? action : undefined;
    // Keyed by field name; with nothing missing this is an empty object, which clears the messages
    // of the last attempt.
    this.ui.errors = Object.fromEntries(missing.map((name) => [name, this.ui.lcl.errors.required]));
    if (missing.length) return;
    // Set before the await, so that a second call for this action is turned away by the check
    // above.
    action.busy = true;
    // What was typed is on its way: news of the event may take its place.
    action.form.markAsPristine();
    try {
      const payload = buildStructuredActionPayload(action);
      this.applyStructuredActionResponse(
        await this.socket.requestEventAction<EventActionReply>(this.event.id, action.id, payload),
      );
    } catch (error) {
      // The hub's reason stands in a notice.
      console.error(error);
    }
    // Reached after success and failure alike. Where a reply has rebuilt the list, this object is
    // no longer shown, and the new action has its busy from the status.
    action.busy = false;
  }

  private applyStructuredActionResponse(reply?: EventActionReply): void {
    const { event } = this;
    const payload = getEventPayload(event);
    // -1 stands for no payload, no list of actions or no such id; ids are compared strictly, so 1
    // and '1' differ.
    const index = payload?.actions?.findIndex?.(({ id }) => id === reply?.action_id) ?? -1;
    if (!reply?.action || !payload?.actions || index < 0) return;
    payload.actions[index] = reply.action;
    // Stored as text again, because the view is built from the event; show also remembers the new
    // text, so ngDoCheck does not rebuild it a second time.
    event.description = JSON.stringify(payload);
    this.show();
  }

  private show(): void {
    const { event, ui } = this;
    const sources: DetailSources = { texts: ui.lcl, rooms: ui.rooms };
    const isManual = event.kind === KIND.manual;
    // A manual event is not searched for a payload, so it gets no device blocks and no actions,
    // whatever its description holds.
    const payload = isManual ? null : getEventPayload(event);
    this.shownDescription = event.description;
    this.title = isManual ? ui.lcl.events.manual : getEventDetailsTitle(event, payload, sources);
    this.severity = normalizeEventSeverity(payload?.severity);
    this.devices = payload ? getStructuredDeviceBlocks(payload, sources) : [];
    this.actions = payload ? getStructuredActions(payload, (inputs) => buildForm(inputs, 'defined')) : [];
    // Filled just for events that are neither manual nor structured; the value stands in for an
    // empty description.
    this.raw = isManual || payload ? '' : String(event.description || event.value || '');
    if (isManual) this.rows = getManualDetailsRows(event, this.user, sources);
    else if (payload) this.rows = getStructuredDetailsRows(event, payload, sources);
    else this.rows = getGenericDetailsRows(event, sources);
  }
}
