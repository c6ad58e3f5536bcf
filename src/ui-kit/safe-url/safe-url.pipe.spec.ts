import { SecurityContext } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { DomSanitizer } from '@angular/platform-browser';
import { SafeUrlPipe } from './safe-url.pipe';

test.each([
  ['http://10.0.0.5/cam?token=a%2Bb&t=1', 'http://10.0.0.5/cam?token=a%2Bb&t=1'],
  ['/preview/door/1.jpeg?at=12:30', '/preview/door/1.jpeg?at=12:30'],
  ['data:image/jpeg;base64,AAAA', 'data:image/jpeg;base64,AAAA'],
  ['javascript:alert(1)', ''],
  [' java\nscript:alert(1)', ''],
  ['data:text/html,<script>1</script>', ''],
  [undefined, ''],
])('%s is bound as "%s"', (address, bound) => {
  const sanitizer = TestBed.inject(DomSanitizer);
  const value = new SafeUrlPipe(sanitizer).transform(address);
  expect(sanitizer.sanitize(SecurityContext.RESOURCE_URL, value)).toBe(bound);
});
