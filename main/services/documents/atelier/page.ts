/*
 * Builds the page shell that the atelier's documents share, and the small pieces of markup that go
 * into it. `page` settles the paper, writes one stylesheet for it and hands title, styles and body
 * to `documentPage`. The helpers return fragments that a caller places in the body first. Their
 * classes, such as `row` and `qr`, get their look from the stylesheet in `page`, so a class
 * renamed in one place must be renamed in the other.
 */
import { type Html, type HtmlContent, html, rawHtml } from '../../../../shared/html.ts';
import { paperSpec } from '../../../../shared/printing/paper.ts';
import type { PaperSize } from '../../../../shared/settings/receipt.ts';
import { TABLE_CSS } from '../columns.ts';
import type { DocWords } from '../docWords.ts';
import { documentPage, line, paperCss, typed, WORKSHOP_FONT } from '../page.ts';
import { qrSvg } from '../qr.ts';

/** The page of the atelier's papers and of payslips. */
export function page(words: DocWords, title: string, body: HtmlContent, paper?: PaperSize | null): string {
  const spec = paperSpec(paper ?? 'a5');
  // Used for thermal paper alone. It has to come last in the stylesheet, because rules of equal
  // weight win by order: measurements drop from three columns to two there.
  const narrow = `body{font-size:8.5pt}
.row{flex-wrap:wrap;row-gap:0}
header.row{row-gap:6px}
.row>.amount{margin-inline-start:auto}
.measurements{grid-template-columns:repeat(2,minmax(0,1fr));column-gap:10px}
.box{padding:4px}
td,th{padding:3px 2px}`;
  // Headings are sized in `em` so that they follow the body: an `h1` is 15pt at 10pt text and
  // 12.75pt at the narrow 8.5pt.
  const css = `${paperCss(spec, '8mm')}
body{font-family:${words.font(WORKSHOP_FONT)};font-size:10pt;line-height:1.4}
h1{margin:0;font-size:1.5em;line-height:1.25}
h2{margin:10px 0 4px;font-size:1.1em;break-after:avoid}
.muted{font-size:.9em;color:#444}
.row{display:flex;justify-content:space-between;align-items:flex-start;gap:12px}
.qr{flex:none;text-align:center}.qr svg{display:block;margin:0 auto}
${TABLE_CSS}
td,th{padding:3px 4px;border-bottom:1px solid #ddd}
th{font-size:.8em;letter-spacing:.5px;text-transform:uppercase}
.apart{margin-top:8px}.sums{margin-top:6px;break-inside:avoid}
.box{margin-top:8px;padding:6px 8px;border:1px solid #111;border-radius:6px;break-inside:avoid}
.measurements{display:grid;grid-template-columns:repeat(3,minmax(0,1fr));gap:3px 20px}
.measurements .row{column-gap:6px}
.barcode{margin-top:6px}.barcode svg{display:block;max-width:100%}
.sketch{display:block;max-width:100%;max-height:60mm;margin:0 auto;image-rendering:auto}
.stages{table-layout:fixed}
.tag{margin-top:14px;border-style:dashed}.tag b{flex:none;max-width:100%}
.figures td{padding-block:1px}
.net td{border-block:1px solid #111}
${spec.thermal ? narrow : ''}`;
  return documentPage(words, { title, css, body, bodyClass: `paper-${spec.size}` });
}

/** The house's name over `lines`, and a QR code beside them. */
export function head(house: { name: string }, lines: HtmlContent, code?: HtmlContent): Html {
  return html`<header class="row"><div><h1>${typed(house.name)}</h1>${lines}</div>${line('qr', code)}</header>`;
}

export function heading(text: HtmlContent): Html {
  return html`<h2>${text}</h2>`;
}

/**
 * The SVG is already markup, so it goes in raw; escaped, it would print as text.
 */
export function qrCode(text: string, size: number): Html {
  return rawHtml(qrSvg(text, { size }));
}

/** A translated sentence with one value in bold, wherever the language puts that value. */
export function bold(sentence: (value: string) => string, value: string): HtmlContent {
  const [before, ...after] = sentence('\uE000').split('\uE000');
  return [before, after.map((text) => html`<b>${value}</b>${text}`)];
}

export function priorityLabel({ t }: DocWords, priority: string): string {
  return t.tk(`printing.fashion.priority_level.${priority}`, {}, priority);
}
