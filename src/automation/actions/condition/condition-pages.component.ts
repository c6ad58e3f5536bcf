/*
 * Shows the steps by which a condition is made and leaves the decisions to the wizard it is given.
 * The class itself holds the fixed choices for the template: the kind of condition, the kind of
 * time and the comparisons for the sun. Their ids are what the wizard and the condition
 * understand, so they must stay in step with those, while the titles come from the dictionary.
 */
import { Component, Input } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { BaseControlComponent } from '../../../ui-kit/base/base-control.component';
import type { SelectOption } from '../../../ui-kit/base/forms';
import { ButtonComponent } from '../../../ui-kit/button/button.component';
import { FrameComponent, FrameContentDirective } from '../../../ui-kit/frame/frame.component';
import { InputComponent } from '../../../ui-kit/input/input.component';
import { ListComponent } from '../../../ui-kit/list/list.component';
import { SelectComponent } from '../../../ui-kit/select/select.component';
import { SelectTimeComponent } from '../../pickers/select-time.component';
import { SelectWeekdayComponent } from '../../pickers/select-weekday.component';
import { ZonePickerComponent } from '../../zone-picker.component';
import type { ActionsModel } from '../model/actions-model';
import type { RuleCondition } from '../model/rule-condition';
import { TIME_KIND, type ConditionWizard } from './condition-wizard';

/** The pages on which a condition is put together. */
@Component({
  selector: 'app-condition-pages',
  imports: [
    ButtonComponent,
    FormsModule,
    FrameComponent,
    FrameContentDirective,
    InputComponent,
    ListComponent,
    SelectComponent,
    SelectTimeComponent,
    SelectWeekdayComponent,
    ZonePickerComponent,
  ],
  templateUrl: './condition-pages.component.html',
  styleUrls: ['../../page.css', './condition-pages.component.css'],
})
export class ConditionPagesComponent extends BaseControlComponent {
  @Input({ required: true }) wizard!: ConditionWizard;
  @Input({ required: true }) actions!: ActionsModel;
  /**
   * Null until a condition has been begun, and again after the page has dropped it; the input must
   * be bound even then.
   */
  @Input({ required: true }) condition!: RuleCondition | null;

  /**
   * The ids go to the wizard's selectConditionType: 1 starts a condition on the clock, 2 leads to
   * the choice of a setting. Names are read once, when the component is created.
   */
  protected readonly conditionTypes = [
    { id: 1, name: this.ui.lcl.actions.type_by_time, icon: 'by_time' },
    { id: 2, name: this.ui.lcl.actions.type_by_condition, icon: 'by_condition' },
  ];
  /**
   * These ids are the values of the wizard's formTime, whose changes switch the condition to the
   * other kind of time.
   */
  protected readonly timeTypes: SelectOption[] = [
    { id: TIME_KIND.clock, title: this.ui.lcl.actions.time_type_time },
    { id: TIME_KIND.weekday, title: this.ui.lcl.actions.time_type_weekday },
    { id: TIME_KIND.sunrise, title: this.ui.lcl.actions.time_type_sunrise },
    { id: TIME_KIND.sunset, title: this.ui.lcl.actions.time_type_sunset },
  ];
  /**
   * Ids of comparisons as the condition stores them. A new sunrise condition starts with 8, so
   * that id has to be among these for the field to show a selection.
   */
  protected readonly sunConditions: SelectOption[] = [
    { id: 8, title: this.ui.lcl.actions.condition_equals },
    { id: 3, title: this.ui.lcl.actions.condition_less },
    { id: 4, title: this.ui.lcl.actions.condition_more },
  ];
}
