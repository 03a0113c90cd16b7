import type { HtmlContent } from '../../../../shared/html.ts';
import { paperSpec } from '../../../../shared/printing/paper.ts';
import type { PaperSize } from '../../../../shared/settings/receipt.ts';
import type { DocWords } from '../docWords.ts';
import { documentPage, plainPageCss } from '../page.ts';

/** In a table of `facts` the labels keep their line and the values wrap; in any other the amounts never wrap. */
export const SLIP_CSS = `body{overflow-wrap:anywhere}
b,.strong{font-weight:700}
.centre{text-align:center}
.end{text-align:end}
.muted{font-size:.9em;color:#222}
.brand{font-size:1.4em;font-weight:700}
.big{font-size:1.3em;font-weight:700}
.box{margin-top:6px;padding:4px;border:1px solid #000;break-inside:avoid}
hr{margin:6px 0;border:0;border-top:1px dashed #000}
table{width:100%;border-collapse:collapse}
tr{break-inside:avoid}
td,th{padding:2px 0;vertical-align:top;text-align:start}
.amount{padding-inline-start:8px;text-align:end;white-space:nowrap}
.facts td{white-space:nowrap}.facts .amount{white-space:normal}
.money{break-inside:avoid}.money td:first-child{width:100%;text-align:end}
.quantity{padding-inline-end:.5em;white-space:nowrap}.quantity+td{width:100%}`;

/** The page of every slip, ticket and job card. */
export function base(
  words: DocWords,
  title: string,
  paper: PaperSize | null | undefined,
  body: HtmlContent,
): string {
  const spec = paperSpec(paper);
  const css = `${plainPageCss(spec, words, '12pt')}\n${SLIP_CSS}`;
  return documentPage(words, { title, css, body, bodyClass: `paper-${spec.size}` });
}
