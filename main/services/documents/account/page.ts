/*
 * Supplies the shared page frame and style sheet for account documents, plus the framed amount box
 * they have in common. Callers build the body and pass it in with a title and a paper size; the
 * size is resolved to a spec that switches the styles between thermal rolls and sheets.
 */
import { type Html, type HtmlContent, html } from '../../../../shared/html.ts';
import { paperSpec } from '../../../../shared/printing/paper.ts';
import type { PaperSize } from '../../../../shared/settings/receipt.ts';
import { rollLinesCss } from '../columns.ts';
import type { DocWords } from '../docWords.ts';
import { letterCss } from '../letter.ts';
import { documentPage } from '../page.ts';

/** The page of a statement and of a payment receipt. */
export function accountPage(
  words: DocWords,
  title: string,
  paper: PaperSize,
  body: HtmlContent,
  ownCss = '',
): string {
  const spec = paperSpec(paper);
  // On thermal paper the brand and kind sizes are relative to the surrounding text, on other paper
  // they are fixed points. ownCss stands last so that a caller's rule wins over one of equal
  // specificity here.
  const css = `${letterCss(words, spec, { margin: '14mm', textSize: '10.5pt' })}
.logo{max-width:min(180px,100%);max-height:70px}
.brand{font-size:${spec.thermal ? '1.3em' : '17pt'}}
.kind{font-size:${spec.thermal ? '1.2em' : '14pt'}}
.label{margin-top:16px}
table{margin-top:10px}
.due{display:flex;flex-wrap:wrap;justify-content:space-between;column-gap:12px;margin-top:16px;padding:${spec.thermal ? '4px 6px' : '8px 14px'};border:2px solid #111;border-radius:6px;font-size:1.25em;font-weight:700;break-inside:avoid}
.due .amount{margin-inline-start:auto;padding:0}
.sales td{overflow-wrap:normal}
.ageing{table-layout:fixed;break-inside:avoid}
.ageing td,.ageing th{text-align:center}
.facts td{white-space:nowrap}.facts .amount{white-space:normal}
.foot{margin-top:22px;padding-top:8px;border-top:1px solid #ddd;break-inside:avoid}
${spec.thermal ? rollLinesCss(2) : ''}${ownCss}`;
  return documentPage(words, { title, css, body });
}

/** The framed figure that the reader looks for first. */
export function dueBox(label: string, amount: string): Html {
  // The amount comes in as finished text, so the caller decides on currency and sign.
  return html`<div class="due"><span>${label}</span> <span class="amount">${amount}</span></div>`;
}
