import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { SafeHtmlPipe } from './safe-html.pipe';

@Component({ imports: [SafeHtmlPipe], template: '<p [innerHTML]="text | safeHtml"></p>' })
class Page {
  text =
    '<b>Шаг</b><br><a href="//a.b/" class="start-mark">a</a><a href="javascript:alert(1)">b</a>' +
    '<img src="x.png" onerror="alert(1)"><img src=" //10.0.0.1/on" srcset="http://10.0.0.1/on 2x" alt="c">' +
    '<script>alert(1)</script><style>p{}</style><iframe src="x"></iframe>';
}

it('shows formatted texts of the hub without what could run, ask others, lead away or cover the page', () => {
  vi.spyOn(console, 'warn').mockReturnValue(undefined);
  const fixture = TestBed.createComponent(Page);
  fixture.detectChanges();
  const shown: HTMLElement = fixture.nativeElement.firstElementChild;
  expect(shown.querySelector('b')?.textContent).toBe('Шаг');
  expect(shown.querySelector('a')?.outerHTML).toBe(
    '<a href="//a.b/" target="_blank" rel="noopener noreferrer">a</a>',
  );
  expect(shown.querySelector('img')?.outerHTML).toBe('<img src="x.png">');
  expect(shown.querySelector('[alt]')?.outerHTML).toBe('<img alt="c">');
  expect(shown.querySelector('script, style, iframe')).toBeNull();
  expect(shown.innerHTML).not.toContain('"javascript:');
});
