import { NgTemplateOutlet } from '@angular/common';
import { Component, ContentChild, Directive, inject, Input, TemplateRef } from '@angular/core';
import { UiService } from '../../core/ui/ui.service';

/** Marks content that is made when its page opens and ends when it closes: `<app-users *appFrameContent />`. */
@Directive({ selector: '[appFrameContent]' })
export class FrameContentDirective {
  readonly template = inject<TemplateRef<unknown>>(TemplateRef);
}

/** One page of a view: there while the frames service shows it, with the movement it has at the moment. */
@Component({
  selector: 'app-frame',
  imports: [NgTemplateOutlet],
  template: `
    @if (ui.frames.getVisible(id, view)) {
      <div
        class="frame hide-scrollbar"
        [class]="classes"
        [class.current]="ui.frames.subFrameCurrent === id"
        [style.height]="height"
      >
        <ng-content />
        <ng-container [ngTemplateOutlet]="content?.template ?? null" />
      </div>
    }
  `,
  styleUrl: './frame.component.css',
})
export class FrameComponent {
  protected readonly ui = inject(UiService);

  /** Its name in the frames table. */
  @Input({ required: true }) id!: string;
  /** "extension" leaves room for the bar under the header. */
  @Input() class = '';
  @Input() height?: string;
  @Input() animate = true;

  @ContentChild(FrameContentDirective) protected content?: FrameContentDirective;

  /** The one that comes, not the one that still leaves: a new view must not start empty. */
  protected get view(): string | null {
    return this.ui.frames.frameCurrent;
  }

  protected get classes(): string {
    const movement = this.ui.frames.getAnimation(this.id, this.view);
    return this.ui.getAnimationClasses(movement, this.class, this.animate).join(' ');
  }
}
