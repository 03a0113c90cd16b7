import { type Html, type HtmlContent, html } from '../../../shared/html.ts';

export type Column<Row> = {
  heading: string;
  /** Aligned to the end, on one line. */
  amount?: boolean;
  cell(row: Row): HtmlContent;
};

/** A table whose headings repeat on every sheet. Columns that are `false` are left out. */
export function columnTable<Row>(
  className: string,
  rows: readonly Row[],
  offered: readonly (Column<Row> | false)[],
  total?: { label: string; figure: string } | false,
): Html {
  const columns = offered.filter((column) => column !== false);
  const kind = ({ amount }: Column<Row>) => amount && html` class="amount"`;
  const headings = columns.map((column) => html`<th${kind(column)}>${column.heading}</th>`);
  const body = rows.map(
    (row) => html`<tr>${columns.map((column) => html`<td${kind(column)}>${column.cell(row)}</td>`)}</tr>`,
  );
  // Not a <tfoot>, which would put the total under every sheet.
  const foot =
    total &&
    html`<tr class="strong total"><td colspan="${columns.length - 1}">${total.label}</td><td class="amount">${total.figure}</td></tr>`;
  return html`<table class="${className}"><thead><tr>${headings}</tr></thead><tbody>${body}${foot}</tbody></table>`;
}

/** What the tables of all business papers have in common. */
export const TABLE_CSS = `table{width:100%;border-collapse:collapse}
tr{break-inside:avoid}
td,th{text-align:start;vertical-align:top}
th{vertical-align:bottom;overflow-wrap:normal}
.amount{text-align:end;white-space:nowrap;font-variant-numeric:tabular-nums}
.lines td:first-child:not([colspan]){width:100%}
.total{break-before:avoid}`;

/**
 * A roll is too narrow for a name beside several amounts. The name of a `lines` table takes a line of its own there,
 * and the amounts follow `across` to a line, under headings that are laid out alike.
 */
export function rollLinesCss(across: number): string {
  // Just too wide for one more, which leaves a long amount the most room.
  const basis = Math.floor(100 / (across + 1)) + 1;
  return `.lines,.lines thead,.lines tbody{display:block}
.lines tr{display:flex;flex-wrap:wrap;padding:2px 0;border-bottom:1px dotted #000}
.lines thead tr{border-bottom:2px solid #000}
table.lines td,table.lines th{flex:1 1 ${basis}%;min-width:max-content;padding-block:0;border:0}
table.lines tr>:first-child:not([colspan]){flex-basis:100%;min-width:0}`;
}
