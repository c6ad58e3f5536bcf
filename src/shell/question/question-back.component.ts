import { CdkTrapFocus } from '@angular/cdk/a11y';
import { Component } from '@angular/core';
import { BaseControlComponent } from '../../ui-kit/base/base-control.component';
import { LayerDirective } from '../../ui-kit/layer/layer.directive';

/** The second tap on an answer must not answer the next question. */
const PAUSE = 500;

/**
 * The one question dialog. By itself it asks whether to leave unsaved changes; whoever wants to ask something else puts
 * the texts and the answers into the interaction service first.
 */
@Component({
  selector: 'app-question-back',
  imports: [CdkTrapFocus, LayerDirective],
  templateUrl: './question-back.component.html',
  styleUrl: './question-back.component.css',
})
export class QuestionBackComponent extends BaseControlComponent {
  protected get heading(): string {
    return this.interaction.questionText2 || this.interaction.questionText1;
  }

  protected get explanation(): string | null {
    const { questionText1, questionText2 } = this.interaction;
    return questionText1 && questionText2 ? questionText1 : null;
  }

  override onDestroy(): void {
    this.ui.resetQuestion();
    this.forgetAnswers();
    setTimeout(() => this.interaction.askNext(), PAUSE);
  }

  protected yes(): void {
    const { questionYes, backEvent, backEventData, asksToLeave } = this.interaction;
    if (asksToLeave) {
      this.interaction.dropQuestions();
      this.ui.needToSave();
    }
    this.close();
    if (questionYes) questionYes();
    else if (backEvent) backEvent.emit(backEventData);
    else this.ui.clickBack();
  }

  protected no(): void {
    const { questionNo } = this.interaction;
    this.close();
    questionNo?.();
  }

  /** Each answer serves once: the next question must not repeat an old navigation. */
  private close(): void {
    this.interaction.questionVisible = false;
    this.forgetAnswers();
  }

  private forgetAnswers(): void {
    this.interaction.questionYes = null;
    this.interaction.questionNo = null;
    this.interaction.asksToLeave = false;
    this.interaction.backEvent = null;
    this.interaction.backEventData = null;
  }
}
