import { type Html, type HtmlContent, html, multiline, rawHtml } from '../../../shared/html.ts';
import { CRISP, pageCss, pageRule, THERMAL_FONT } from '../../../shared/printing/pageCss.ts';
import type { PaperSpec } from '../../../shared/printing/paper.ts';
import type { DocWords } from './docWords.ts';

export const SHEET_FONT = "'Segoe UI', Arial, sans-serif";
export const WORKSHOP_FONT = "Manrope, 'Helvetica Neue', Arial, sans-serif";

type Page = {
  title: string;
  /** Our own style sheet, beginning with the paper's markers. It is not escaped. */
  css: string;
  body: HtmlContent;
  bodyClass?: string;
};

/** A complete printed document. */
export function documentPage(
  { htmlAttrs }: Pick<DocWords, 'htmlAttrs'>,
  { title, css, body, bodyClass }: Page,
): string {
  const content = html`<title>${title}</title></head>
<body${bodyClass && html` class="${bodyClass}"`}>${body}</body></html>`;
  // Printing looks for markers anywhere in the text, so a guest's note must not be able to spell one.
  const withoutMarkers = String(content).replaceAll('/*zorvaline-', '/&#42;zorvaline-');
  return String(html`<!doctype html>
<html ${htmlAttrs}><head><meta charset="utf-8"><style>${rawHtml(css)}</style>${rawHtml(withoutMarkers)}`);
}

/** `pageCss` in the usual typeface of the paper, with the fonts that the document's language needs. */
export function plainPageCss(spec: PaperSpec, { font }: DocWords, sheetFont?: string): string {
  return `${pageCss(spec, { sheetFont })}
body{font-family:${font(spec.thermal ? THERMAL_FONT : SHEET_FONT)}}${spec.thermal ? '' : previewMargins(spec.margin)}`;
}

/** The paper of a document that sets its own type: a sheet with this margin, or the printable width of a roll. */
export function paperCss(spec: PaperSpec, sheetMargin: string): string {
  const body = spec.thermal
    ? `body{width:${spec.printableMm}mm;margin:0 auto;padding:2mm 0}`
    : `body{margin:0}${previewMargins(sheetMargin)}`;
  return `${pageRule(spec, spec.thermal ? '0' : sheetMargin)}
${CRISP}
*{box-sizing:border-box}
body{color:#111;overflow-wrap:anywhere}${body}
b,.strong{font-weight:700}
${PAGES_CSS}`;
}

/** A preview has no sheets, so it draws a line where one ends. */
export const PAGES_CSS = `.cut{break-after:page}
@media screen{.cut{margin-bottom:8mm;padding-bottom:8mm;border-bottom:1px dashed #999}}`;

/** Each on a sheet of its own, with no empty sheet after the last. */
export function pages(contents: readonly HtmlContent[]): Html[] {
  return contents.map(
    (content, i) => html`<section${i < contents.length - 1 && html` class="cut"`}>${content}</section>\n`,
  );
}

/** A screen ignores the page's margins, so a preview gets them as padding. */
export function previewMargins(margin: string): string {
  return `@media screen{html{padding:${margin}}}`;
}

/** What somebody typed: it keeps its line breaks, and its own direction in a document that runs the other way. */
export function typed(text: string): Html {
  return html`<bdi>${multiline(text)}</bdi>`;
}

/** A line of its own, or nothing for empty content. */
export function line(className: string, content: HtmlContent): Html | null {
  return isEmpty(content) ? null : html`<div class="${className}">${content}</div>`;
}

/** A table, or nothing without rows. */
export function table(className: string, rows: HtmlContent): Html | null {
  return isEmpty(rows) ? null : html`<table class="${className}">${rows}</table>`;
}

const COPY_PLACE = '<!--copy-->';

/** Says on a receipt that it is a copy. On a first one it keeps the place, for a printer that may have had it. */
export function copyMark(label: string | null): Html {
  return label
    ? html`<div class="badges strong"><span class="badge">${label}</span></div>`
    : rawHtml(COPY_PLACE);
}

/** The same document with that mark. One without a place for it stays as it is. */
export function markedAsCopy(document: string, label: string): string {
  return document.replace(COPY_PLACE, () => String(copyMark(label)));
}

/** A label and its figure. */
export function row(label: HtmlContent, figure: HtmlContent, className?: string): Html {
  return html`<tr${className && html` class="${className}"`}><td>${label}</td><td class="amount">${figure}</td></tr>`;
}

/** The parts that are not empty, with a dot between them. */
export function dotted(...parts: HtmlContent[]): HtmlContent[] {
  return parts.filter((part) => !isEmpty(part)).map((part, i) => (i === 0 ? part : [' · ', part]));
}

export function isEmpty(content: HtmlContent): boolean {
  return Array.isArray(content) ? content.every(isEmpty) : !content && content !== 0;
}
