/** The look that quotes, statements and payment receipts share: a letter under the business's letterhead. */

import { type Html, type HtmlContent, html } from '../../../shared/html.ts';
import type { PaperSpec } from '../../../shared/printing/paper.ts';
import { TABLE_CSS } from './columns.ts';
import type { DocWords } from './docWords.ts';
import { businessContact, type Letterhead, resolveReceiptLogo } from './letterhead.ts';
import { line, paperCss, SHEET_FONT, typed } from './page.ts';

/** The business at the start, and at the end what kind of document this is, with its `details`. */
export function letterHead(ctx: Letterhead, words: DocWords, kind: string, details: HtmlContent): Html {
  return html`<header><div>${businessBlock(ctx, words)}</div>
<div class="document">${line('kind', kind)}${details}</div></header>`;
}

/**
 * Missing parts leave no gap: `line` gives nothing for empty content, and the logo is drawn only
 * when there is one.
 */
function businessBlock(
  { organization, settings, branding, branch }: Letterhead,
  words: DocWords,
): HtmlContent {
  const logo = resolveReceiptLogo(settings, branding, organization.logo_path);
  // A blank setting such as '  ' falls back to the organization's own detail, as `businessContact`
  // trims before it chooses. `tax_id` is taken out because it has a switch of its own.
  const { tax_id, ...contact } = businessContact(organization, settings);
  const taxLine =
    settings.show_tax_id && tax_id && words.T('printing.receipt.tax_id', { id: words.ltr(tax_id) });
  // `branch_line` is filled for a branch that isn't the default one, and holds its name, address
  // and phone. The default branch gets its bare name.
  return [
    logo && html`<img class="logo" src="${logo}" alt="">`,
    line('brand', typed(organization.name)),
    contactLines({ ...contact, email: organization.email }, words),
    line('muted', taxLine),
    line('muted', branch && typed(organization.branch_line || branch)),
  ];
}

type Contact = { address?: string | null; phone?: string | null; email?: string | null };

export function contactLines({ address, phone, email }: Contact, { ltr }: DocWords): HtmlContent {
  return [address && typed(address), phone && ltr(phone), email && ltr(email)].map((text) =>
    line('muted', text),
  );
}

/** The calendar day of a stored day or moment, which no time zone moves. */
export function day({ date }: DocWords, value: string | null | undefined): string {
  // Needs text that starts as YYYY-MM-DD: '2026-03-02T00:30:00Z' is cut to '2026-03-02' before
  // `date` writes it. Null and '' both give the dash.
  return value ? date(value.slice(0, 10)) : '—';
}

/** `margin` and `textSize` are those of a sheet. */
export function letterCss(
  words: DocWords,
  spec: PaperSpec,
  sheet: { margin: string; textSize: string },
): string {
  const textSize = spec.thermal ? (spec.size === 58 ? '7.5pt' : '8.5pt') : sheet.textSize;
  // Has to come last in the style sheet: these selectors are no more specific than the same ones
  // above them, so on a roll the cell padding of 3px 2px beats 6px 4px only by its place.
  const narrow = `header{display:block}
.document{max-width:none;margin-top:8px;text-align:start}
td,th{padding:3px 2px}
.amount{padding-inline-start:2px}`;
  // `paperCss` goes first because the style sheet has to begin with the paper's markers, which
  // printing looks for.
  return `${paperCss(spec, sheet.margin)}
body{font-family:${words.font(SHEET_FONT)};font-size:${textSize};line-height:1.45}
header{display:flex;justify-content:space-between;align-items:flex-start;gap:24px}
.logo{display:block;margin-bottom:8px}
.brand,.kind{font-weight:700;line-height:1.25;margin-bottom:2px}
.document{flex:none;max-width:50%;text-align:end}
.kind,.label,th{letter-spacing:.5px;text-transform:uppercase}
.muted{font-size:.88em;color:#333}
.label{font-size:.8em;color:#333;break-after:avoid}
${TABLE_CSS}
td,th{padding:6px 4px}
th{border-bottom:2px solid #111;font-size:.8em}
td{border-bottom:1px solid #ddd}
.amount{padding-inline-start:${spec.size === 'a5' ? 8 : 16}px}
${spec.thermal ? narrow : ''}`;
}
