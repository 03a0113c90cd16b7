/** The HTML part of an e-mail. Mail programs drop style sheets and know little CSS, hence tables and inline styles. */

import { isHttpsUrl } from '../../../../shared/cloud/platform.ts';
import { type Html, type HtmlContent, html, multiline, rawHtml } from '../../../../shared/html.ts';
import type { DocWords } from '../docWords.ts';
import {
  type EmailBlock,
  type EmailBrand,
  type EmailFact,
  type EmailSpec,
  type EmailTable,
  type EmailTone,
  type EmailTotal,
  footerLines,
} from './content.ts';

/** Where the mail transport puts the link to stop such e-mails. */
export const UNSUBSCRIBE_MARKER = '<!--zorvaline:unsubscribe-->';

type Tone = { ink: string; soft: string; line: string };

const TONES: Readonly<Record<EmailTone, Tone>> = {
  success: { ink: '#067647', soft: '#ecfdf3', line: '#abefc6' },
  warning: { ink: '#b54708', soft: '#fffaeb', line: '#fedf89' },
  error: { ink: '#b42318', soft: '#fef3f2', line: '#fecdca' },
  info: { ink: '#175cd3', soft: '#eff8ff', line: '#b2ddff' },
  neutral: { ink: '#344054', soft: '#f2f4f7', line: '#e4e7ec' },
};

const INK = '#101828';
const SECONDARY = '#475467';
const MUTED = '#667085';
const RULE = '1px solid #eaecf0';
const CAPITALS = 'text-transform:uppercase;letter-spacing:0.05em';
const FONT = "-apple-system, BlinkMacSystemFont, 'Segoe UI', Roboto, Helvetica, Arial, sans-serif";

const STYLE_SHEET = `
@media (max-width:620px){.gutter{padding-left:16px !important;padding-right:16px !important}}
@media (prefers-color-scheme:dark){
.page{background:#0c111d !important}
.card{background:#161b26 !important;border-color:#333741 !important}
.panel{background:#1f242f !important;border-color:#333741 !important}
.ink{color:#f5f5f6 !important}
.muted{color:#94969c !important}
.rule{border-color:#333741 !important}
}`;

/** Mail programs don't know CSS's "start" and "end". */
type Sides = { start: 'left' | 'right'; center: 'center'; end: 'left' | 'right' };

export function emailPage(spec: EmailSpec, words: DocWords): string {
  const sides: Sides = words.rtl
    ? { start: 'right', center: 'center', end: 'left' }
    : { start: 'left', center: 'center', end: 'right' };
  const tone = TONES[spec.tone ?? 'neutral'];
  const section = (content: HtmlContent) =>
    html`<div class="gutter" style="padding:0 32px 24px">${content}</div>\n`;
  const card = [
    heading(spec, tone),
    spec.summary && section(summaryPanel(spec.summary, tone)),
    spec.blocks?.map((block) => section(blockContent(block, sides))),
    spec.closing?.length ? section(spec.closing.map((text) => paragraph(text, 15))) : null,
  ];
  const column = html`
<tr><td class="gutter" style="background:${INK};border-radius:16px 16px 0 0;padding:20px 32px;text-align:${sides.start}">${mark(spec.brand, sides)}</td></tr>
<tr><td class="card" style="background:#ffffff;border:1px solid #e4e7ec;border-top:0;border-radius:0 0 16px 16px;text-align:${sides.start}">
${card}</td></tr>
<tr><td class="muted gutter" style="padding:20px 32px;text-align:center;font-size:12px;line-height:18px;color:${MUTED}">${footer(spec, words)}</td></tr>`;

  return String(html`<!doctype html>
<html ${words.htmlAttrs}><head>
<meta charset="utf-8"><meta name="viewport" content="width=device-width, initial-scale=1">
<meta name="color-scheme" content="light dark"><meta name="supported-color-schemes" content="light dark">
<title>${spec.headline}</title><style>${rawHtml(STYLE_SHEET)}</style>
</head><body class="page" style="margin:0;background:#f2f4f7">
${spec.preheader && html`<div style="display:none;max-height:0;overflow:hidden;opacity:0;color:transparent">${spec.preheader}</div>`}
<div class="page" dir="${words.t.dir}" style="background:#f2f4f7;padding:24px 12px;font-family:${words.font(FONT)}">
${layoutTable(column, 'max-width:600px;margin:0 auto')}
</div>
</body></html>`);
}

function layoutTable(rows: HtmlContent, style = ''): Html {
  return html`<table role="presentation" width="100%" cellpadding="0" cellspacing="0" style="${style}">${rows}</table>\n`;
}

function paragraph(text: string, size: number, colour: typeof INK | typeof SECONDARY = INK): Html {
  return html`<p class="${colour === INK ? 'ink' : 'muted'}" style="margin:0 0 12px;font-size:${size}px;line-height:1.55;color:${colour}">${multiline(text)}</p>\n`;
}

/** The first character of a name, for the tile that stands in for a logo. */
export function monogram(name: string): string {
  const [first = '•'] = name.trim().toUpperCase();
  return first;
}

function mark({ name, logo_url }: EmailBrand, { start }: Sides): Html {
  if (isHttpsUrl(logo_url)) {
    return html`<img src="${logo_url}" alt="${name}" height="40" style="height:40px;max-width:200px;border:0">`;
  }
  const white = 'color:#ffffff;font-size:18px;font-weight:700';
  return layoutTable(html`<tr>
<td width="40"><div style="width:40px;height:40px;line-height:40px;border-radius:10px;background:#12b76a;text-align:center;${white}">${monogram(name)}</div></td>
<td style="padding-${start}:12px;${white}">${name}</td></tr>`);
}

function heading({ eyebrow, headline, intro }: EmailSpec, { ink, soft, line }: Tone): Html {
  const pill =
    eyebrow &&
    html`<span style="display:inline-block;padding:3px 10px;border-radius:999px;background:${soft};border:1px solid ${line};color:${ink};font-size:12px;font-weight:600">${eyebrow}</span>`;
  return html`<div class="gutter" style="padding:28px 32px 8px">${pill}
<h1 class="ink" style="margin:${eyebrow ? 12 : 0}px 0 8px;font-size:24px;line-height:1.3;font-weight:700;color:${INK}">${headline}</h1>
${intro?.map((text) => paragraph(text, 15, SECONDARY))}</div>\n`;
}

function summaryPanel(
  { label, value, caption }: NonNullable<EmailSpec['summary']>,
  { ink, soft, line }: Tone,
): Html {
  return html`<div class="panel" style="padding:16px 20px;background:${soft};border:1px solid ${line};border-radius:12px">
<div class="muted" style="font-size:12px;font-weight:600;${CAPITALS};color:${ink}">${label}</div>
<div class="ink" style="font-size:30px;line-height:1.4;font-weight:700;color:${INK}">${value}</div>
${caption && html`<div class="muted" style="font-size:14px;color:${SECONDARY}">${multiline(caption)}</div>`}</div>`;
}

function blockContent({ title, facts, table, totals, paragraphs }: EmailBlock, sides: Sides): HtmlContent {
  return [
    title &&
      html`<h2 class="ink" style="margin:0 0 8px;font-size:13px;font-weight:700;${CAPITALS};color:${INK}">${title}</h2>\n`,
    facts?.length ? layoutTable(facts.map((fact, i) => factRow(fact, i > 0, sides))) : null,
    table?.rows.length ? dataTable(table, sides) : null,
    totals?.length
      ? layoutTable(
          totals.map((total) => totalRow(total, sides)),
          'margin-top:8px',
        )
      : null,
    paragraphs?.map((text) => paragraph(text, 14)),
  ];
}

function factRow([label, value]: EmailFact, ruled: boolean, { start, end }: Sides): Html {
  const cell = `padding:8px 0;font-size:14px;vertical-align:top;border-top:${ruled ? RULE : 0}`;
  return html`<tr><td class="muted rule" width="42%" style="${cell};text-align:${start};color:${MUTED}">${label}</td>
<td class="ink rule" style="${cell};text-align:${end};font-weight:600;color:${INK}">${multiline(value)}</td></tr>\n`;
}

function dataTable({ columns, rows }: EmailTable, sides: Sides): Html {
  const cell = (column: number) =>
    `padding:10px 0;padding-${sides.end}:${column < columns.length - 1 ? 8 : 0}px;vertical-align:top;border-bottom:${RULE};text-align:${sides[columns[column]?.align ?? 'start']}`;
  const head = columns.map(
    ({ label }, i) =>
      html`<th class="muted rule" scope="col" style="${cell(i)};font-size:12px;font-weight:600;${CAPITALS};color:${MUTED}">${label}</th>\n`,
  );
  const body = rows.map(({ cells, note }) => {
    const noteLine =
      note &&
      html`<div class="muted" style="font-size:12px;font-weight:400;color:${MUTED}">${multiline(note)}</div>`;
    const row = cells.map(
      (text, i) =>
        html`<td class="ink rule" style="${cell(i)};font-size:14px;color:${INK};${i === 0 ? 'font-weight:600;overflow-wrap:anywhere' : 'white-space:nowrap'}">${text}${i === 0 && noteLine}</td>\n`,
    );
    return html`<tr>${row}</tr>`;
  });
  return html`<table width="100%" cellpadding="0" cellspacing="0"><tr>${head}</tr>${body}</table>\n`;
}

function totalRow({ label, value, strong }: EmailTotal, { start, end }: Sides): Html {
  const cell = strong
    ? `padding:10px 0 4px;border-top:2px solid ${INK};font-size:16px;font-weight:700`
    : 'padding:4px 0;font-size:14px';
  return html`<tr><td class="${strong ? 'ink' : 'muted'} rule" style="${cell};text-align:${start};color:${strong ? INK : MUTED}">${label}</td>
<td class="ink rule" style="${cell};text-align:${end};white-space:nowrap;color:${INK}" dir="ltr">${value}</td></tr>\n`;
}

function footer({ brand, reason, unsubscribe }: EmailSpec, { t, ltr }: DocWords): HtmlContent {
  return [
    html`<div class="ink" style="font-weight:600;color:#344054">${brand.name}</div>\n`,
    footerLines(brand, t, ltr).map((line) => html`<div>${multiline(line)}</div>\n`),
    reason && html`<div style="margin-top:8px">${reason}</div>\n`,
    unsubscribe && html`<div style="font-size:11px">${rawHtml(UNSUBSCRIBE_MARKER)}</div>`,
  ];
}
