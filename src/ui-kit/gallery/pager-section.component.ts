/*
 * Shows a swipe pager over four floors, with pages taller than the pager and a range input inside
 * each. The selected event sets floor, which goes back in as selectedKey and is printed below. The
 * buttons do not touch floor; they call select on the pager directly.
 */
import { Component, ViewChild } from '@angular/core';
import { ButtonComponent } from '../button/button.component';
import { SwipePagerComponent } from '../swipe-pager/swipe-pager.component';

@Component({
  selector: 'app-pager-section',
  imports: [ButtonComponent, SwipePagerComponent],
  template: `
    <app-swipe-pager
      [items]="floors"
      [selectedKey]="floor"
      [pageTemplate]="page"
      (selected)="floor = $any($event).id"
    />
    <ng-template #page let-item let-active="active">
      <div class="page" [class.active]="active" (click)="clicks = clicks + 1">
        <h3>{{ item.title }}</h3>
        <input type="range" aria-label="Not a swipe" />
        <p class="long">Scrolls by itself</p>
      </div>
    </ng-template>
    <div class="line">
      @for (item of floors; track item.id) {
        <app-button
          class="secondary"
          presentation="settings"
          [title]="item.title"
          (onClick)="pager.select(item.id)"
        />
      }
      <span id="pager-state">{{ floor ?? 'top' }}, clicks: {{ clicks }}</span>
    </div>
  `,
  styles: `
    app-swipe-pager {
      height: 240px;
    }

    .line {
      --button-background: var(--secondary-background);
      display: flex;
      flex-wrap: wrap;
      gap: 8px;
      align-items: center;
      margin-top: 16px;
    }

    .page {
      height: 400px;
      margin: 0 4px;
      padding: 16px;
      border-radius: var(--radius-card);
      background: var(--secondary-background);
    }

    .long {
      margin-top: 240px;
    }
  `,
})
export class PagerSectionComponent {
  /**
   * Static works because the pager is not inside a condition or loop; the buttons in the template
   * need it to call select.
   */
  @ViewChild(SwipePagerComponent, { static: true }) protected pager!: SwipePagerComponent;

  /**
   * Home has null as its real key, not as a sign of no selection. The state line prints it as
   * "top", and floor starts there.
   */
  protected readonly floors = [
    { id: null, title: 'Home' },
    { id: 1, title: 'First floor' },
    { id: 2, title: 'Second floor' },
    { id: 3, title: 'Garden' },
  ];
  protected floor: number | null = null;
  protected clicks = 0;
}
