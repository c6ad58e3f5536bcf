/*
 * Owns one Chart.js chart on one canvas. `reset` destroys the present chart and builds another,
 * while `update` puts new data and options into the one that exists. Both keep the work outside
 * the Angular zone and pass the options through `calm`, which may switch animation off. The inputs
 * draw nothing by themselves.
 */
import { Component, type ElementRef, inject, Input, NgZone, type OnDestroy, ViewChild } from '@angular/core';
import {
  ArcElement,
  BarController,
  BarElement,
  CategoryScale,
  Chart,
  type ChartData,
  type ChartOptions,
  type ChartType,
  DoughnutController,
  Filler,
  LinearScale,
  LineController,
  LineElement,
  type Plugin,
  PointElement,
  Tooltip,
} from 'chart.js';
import { cssVar, textScale } from '../../core/helpers/css-vars';
import { reducedMotion } from '../../core/helpers/dom';
import { UiService } from '../../core/ui/ui.service';

// Chart.js can only build from what is registered: a further chart type needs its controller,
// elements and scales here, or the constructor throws.
Chart.register(ArcElement, BarElement, LineElement, PointElement);
Chart.register(BarController, DoughnutController, LineController, CategoryScale, LinearScale);
Chart.register(Filler, Tooltip);

/** The one place that makes charts, and ends them. Nothing is drawn before `reset`. */
@Component({
  selector: 'app-chart',
  template: `
    <div [class.doughnut]="type === 'doughnut'">
      <canvas #canvas role="img" [attr.aria-label]="label"></canvas>
    </div>
  `,
  styles: `
    :host {
      display: block;
      min-width: 0;
    }

    div {
      position: relative;
      height: 100%;
    }

    .doughnut {
      display: grid;
      place-items: center;
    }
  `,
})
export class ChartComponent implements OnDestroy {
  private readonly ui = inject(UiService);
  private readonly zone = inject(NgZone);

  @Input() type?: ChartType;
  @Input() data: ChartData = { datasets: [] };
  @Input() options: ChartOptions = {};
  /**
   * Read only by `reset`; a later change waits for the next one.
   */
  @Input() plugins: Plugin[] = [];
  /** What the chart says, for those who do not see it. */
  @Input() label = '';

  /**
   * Static, so the canvas is there before the first change detection and an early `reset` can use
   * it.
   */
  @ViewChild('canvas', { static: true }) private canvas!: ElementRef<HTMLCanvasElement>;

  private current?: Chart;

  get chart(): Chart | undefined {
    return this.current;
  }

  ngOnDestroy(): void {
    this.current?.destroy();
  }

  reset(type: ChartType, data: ChartData = { datasets: [] }, options: ChartOptions = {}): void {
    // Has to come first: Chart.js refuses a canvas that another chart still holds.
    this.current?.destroy();
    this.type = type;
    // A shallow copy: replacing `datasets` on it leaves the caller's object alone, but the arrays
    // inside are shared.
    this.data = { ...data };
    this.options = this.calm({ ...options });
    // Charts follow the pointer and time: none of that changes anything else on the page.
    this.zone.runOutsideAngular(() => {
      // These defaults are shared by all charts. They are read again at each `reset`, not at
      // `update`; a text scale of 1.5 gives a font size of 18.
      Chart.defaults.font.family = cssVar('--font-family');
      Chart.defaults.font.size = 12 * textScale();
      Chart.defaults.color = cssVar('--primary-shaded-color');
      this.current = new Chart(this.canvas.nativeElement, {
        type,
        data: this.data,
        options: this.options,
        plugins: this.plugins,
      });
    });
  }

  /** Needs a chart. */
  update(data: ChartData, options: ChartOptions): void {
    const { current } = this;
    if (!current) return;
    this.data = { ...data };
    this.options = this.calm({ ...options });
    this.zone.runOutsideAngular(() => {
      current.data = this.data;
      current.options = this.options;
      current.update();
    });
  }

  private calm(options: ChartOptions): ChartOptions {
    // Either the setting or the system's wish for less motion is enough to stop animation. The
    // copy overrides the caller's `animation` without changing the caller's object.
    const isMoving = this.ui.storage.settings.animation && !reducedMotion();
    return isMoving ? options : { ...options, animation: false };
  }
}
