/*
 * Builds the gallery page: a header with links and pickers for theme and language, and below it
 * the sections chosen by the hash. The hash passes through choose into shown, and a directive
 * creates the component of each shown section in place. Stored settings give the theme and
 * language unless the query names them; the pickers can change both later.
 */
import { Component, Directive, inject, Input, type OnInit, ViewContainerRef, type Type } from '@angular/core';
import { themeBodyClasses, THEMES } from '../../core/settings/client-settings';
import { StorageService } from '../../core/store/storage.service';
import { UiService } from '../../core/ui/ui.service';
import { SvgDefinitionsComponent } from '../../assets/sprite/svg-definitions.component';
import { SECTIONS } from './sections';

/** Draws a section where it stands. */
@Directive({ selector: '[appSection]' })
export class SectionDirective implements OnInit {
  @Input({ required: true }) appSection!: Type<unknown>;
  private readonly place = inject(ViewContainerRef);

  /**
   * The input is not yet set in the constructor, so creation waits for this hook. It runs once:
   * giving the same directive another component later would not redraw it.
   */
  ngOnInit(): void {
    this.place.createComponent(this.appSection);
  }
}

/**
 * All controls in their states, without a hub: open the address with "#kit". "#kit/slider" shows one section,
 * "?theme=light&language=en" before the hash chooses the look.
 */
@Component({
  selector: 'app-gallery',
  imports: [SectionDirective, SvgDefinitionsComponent],
  template: `
    <svg-definitions />
    <header>
      <h1>Vesk</h1>
      <nav>
        @for (section of sections; track section.name) {
          <a [href]="'#kit/' + section.name">{{ section.name }}</a>
        }
      </nav>
      <select aria-label="Theme" [value]="theme" (change)="setTheme($any($event.target).value)">
        @for (name of themes; track name) {
          <option [selected]="name === theme">{{ name }}</option>
        }
      </select>
      <select aria-label="Language" (change)="ui.setLocalization($any($event.target).value)">
        <option [selected]="ui.lc_code === 'ru'">ru</option>
        <option [selected]="ui.lc_code === 'en'">en</option>
      </select>
    </header>
    @for (section of shown; track section.name) {
      <section [id]="section.name">
        <h2>{{ section.name }}</h2>
        <ng-container [appSection]="section.component" />
      </section>
    }
  `,
  styles: `
    :host {
      display: block;
      max-width: 960px;
      height: 100%;
      margin: 0 auto;
      padding: 16px;
      overflow: hidden auto;
    }

    h1 {
      font: var(--font-heading);
    }

    header,
    nav {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 8px 16px;
    }

    a {
      padding: 4px 0;
      text-decoration: none;
    }

    a:hover {
      text-decoration: underline;
    }

    select {
      height: 44px;
      padding: 0 12px;
      border: 1px solid var(--control-border-color);
      border-radius: var(--radius-control);
      background: var(--third-background);
    }

    section {
      margin-top: 24px;
    }

    h2 {
      margin-bottom: 8px;
      font: var(--font-label);
      color: var(--primary-shaded-color);
    }
  `,
})
export class GalleryComponent {
  protected readonly ui = inject(UiService);
  private readonly storage = inject(StorageService);

  protected readonly themes = THEMES;
  protected readonly sections = SECTIONS;
  protected theme = 'dark';
  protected shown = SECTIONS;

  constructor() {
    const query = new URLSearchParams(location.search);
    // The stored settings come first, so that the address has the last word.
    this.storage.settingsSub().subscribe(() => {
      // The query is read once, but this runs on each emission. With theme=light in the address
      // and green in the settings, light is applied every time.
      this.ui.setLocalization(query.get('language') ?? this.storage.settings.localization);
      this.setTheme(query.get('theme') ?? this.storage.settings.theme);
    });
    this.choose();
    // The header links change only the hash, which does not reload the page, so this listener is
    // what updates the shown sections.
    window.addEventListener('hashchange', () => this.choose());
  }

  protected setTheme(theme: string): void {
    // A name outside THEMES, whether from the query or the settings, leaves the current theme as
    // it is.
    if (!THEMES.includes(theme)) return;
    this.theme = theme;
    // Remove before adding, or the class of the former theme would stay beside the new one.
    document.body.classList.remove(...THEMES);
    document.body.classList.add(...themeBodyClasses(theme));
  }

  private choose(): void {
    // "#kit/slider" splits into "#kit" and "slider". With "#kit", "#kit/" or no hash the name is
    // undefined or empty and all sections are shown; an unknown name matches nothing and leaves
    // the page without sections.
    const name = location.hash.split('/')[1];
    this.shown = name ? SECTIONS.filter((section) => section.name === name) : SECTIONS;
  }
}
