/*
 * Turns a report into one complete HTML page, returned as a string. Each row's values go through
 * cellText, which gives them their format and wording, while the title, the lines of `about` and
 * the column labels are placed as they come. The styles sit in the page itself.
 */
import { html } from '../../../shared/html.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import type { ReportColumn } from '../../../shared/reports/columns.ts';
import type { ReportResult } from '../../../shared/reports/report.ts';
import { cellText } from './cellText.ts';

/** The page that is saved as a PDF: the title, what the figures cover, and the rows. */
export function reportDocument(
  { title, rows }: ReportResult,
  columns: readonly ReportColumn[],
  about: readonly string[],
  translator: Translator,
): string {
  const { locale, dir } = translator;
  // Cells are found by column key, so the body keeps the order of the header. A key that a row
  // lacks gives undefined, which cellText prints as a dash.
  const cells = rows.map(
    (row) =>
      html`<tr>${columns.map((column) => html`<td>${cellText(column, row[column.key], translator)}</td>`)}</tr>`,
  );
  return String(html`<!doctype html><html lang="${locale}" dir="${dir}"><head><meta charset="utf-8"><title>${title}</title>
<style>
  body { margin: 24px; color: #111; font-family: system-ui, sans-serif; font-size: 11px; }
  h1 { margin: 0; font-size: 16px; }
  p { color: #666; }
  table { width: 100%; border-collapse: collapse; }
  th, td { padding: 4px 6px; border-bottom: 1px solid #ddd; text-align: start; vertical-align: top; }
  th { background: #f3f3f3; font-weight: 600; }
  tr { break-inside: avoid; }
</style></head><body><h1>${title}</h1>${about.map((line) => html`<p>${line}</p>`)}
<table><thead><tr>${columns.map(({ label }) => html`<th>${label}</th>`)}</tr></thead><tbody>${cells}</tbody></table>
</body></html>`);
}
