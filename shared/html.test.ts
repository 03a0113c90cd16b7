/*
 * Checks that each value is escaped exactly once and that absent values leave no trace.
 */
import { expect, it } from 'vitest';
import { html, multiline, rawHtml } from './html.ts';

it('escapes values once, however deeply templates are nested', () => {
  const typed = `<b>"Tom" & 'Jerry'`;
  const escaped = '&lt;b&gt;&quot;Tom&quot; &amp; &#39;Jerry&#39;';
  // These items are already `Html`, so the list takes them as they are; the bare string beside
  // them is still escaped.
  const items = [typed].map((name) => html`<li title="${name}">${name}</li>`);
  expect(String(html`<ul>${items}${[typed]}</ul>`)).toBe(
    `<ul><li title="${escaped}">${escaped}</li>${escaped}</ul>`,
  );
});

it('leaves out what is missing, and keeps zero, line breaks and trusted markup', () => {
  expect(String(html`${null}${undefined}${false}${0}${multiline('a<\r\nb')}${rawHtml('<hr>')}`)).toBe(
    '0a&lt;<br>b<hr>',
  );
});
