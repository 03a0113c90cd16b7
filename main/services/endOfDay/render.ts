/*
 * Turns a finished summary into the five texts in which it is sent or shown. `contentOf` first
 * words what the formats share, such as the subject, the status line, the problems and the blocks
 * of rows, and each layout function then arranges these for its medium. Figures are only formatted
 * here, never worked out again, so the formats can't disagree about them. What differs is how much
 * each one leaves out and how it escapes names.
 */
import { cellSeparator, csvField } from '../../../shared/csvField.ts';
import { escapeFormula } from '../../../shared/csvFormulas.ts';
import { html } from '../../../shared/html.ts';
import { writesDecimalComma } from '../../../shared/i18n/amountNotation.ts';
import { dateTimeFormat } from '../../../shared/i18n/localeFormats.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { type Block, type BlockRow, moneyFor, summaryBlocks, wordsFor } from './blocks.ts';
import { checkText } from './checks.ts';
import type { EndOfDayRendering, EndOfDaySummary } from './records.ts';

/**
 * Rows shown of each block; the rest of a longer block is dropped without a note.
 */
const WHATSAPP_ROWS = 6;
/**
 * Counted as JavaScript counts a string, in UTF-16 units, so an emoji can take two or more.
 */
const WHATSAPP_LENGTH = 3800;
const STATUS_COLOURS = { error: '#b42318', warning: '#b54708', ok: '#067647' };

/**
 * `at` is the moment named in the footer, and now if it is left out.
 */
type RenderOptions = { test?: boolean; at?: Date };
type Content = ReturnType<typeof contentOf>;

export function renderEndOfDay(
  report: EndOfDaySummary,
  words: Translator,
  options: RenderOptions = {},
): EndOfDayRendering {
  const content = contentOf(report, words, options);
  return {
    subject: content.subject,
    text: asText(content),
    whatsapp: asWhatsApp(content),
    html: asHtml(content),
    csv: asCsv(content),
  };
}

/**
 * The subject can carry two marks, first the one for a test and then the one for a report with
 * errors. The date is a calendar day without a zone, so it is read as noon UTC and also formatted
 * in UTC; in the shop's zone it could slip to a neighbouring day. The footer's time is a real
 * moment and does use that zone. A null zone becomes undefined because Intl rejects null but takes
 * undefined as the computer's own zone.
 */
function contentOf(report: EndOfDaySummary, words: Translator, { test, at = new Date() }: RenderOptions) {
  const { business, date, branches, status, summary } = report;
  const w = wordsFor(words);
  const money = moneyFor(report, words);
  const format = (moment: Date, options: Intl.DateTimeFormatOptions) =>
    dateTimeFormat(words.locale, options).format(moment);
  return {
    report,
    words,
    w,
    money,
    subject: `${test ? `[${w('test')}] ` : ''}${status === 'error' ? `⚠ ${w('subject_flag')} · ` : ''}${w('subject', { business, date })}`,
    covers: w('covers', {
      date: format(new Date(`${date}T12:00:00Z`), { dateStyle: 'full', timeZone: 'UTC' }),
      branches: branches.length === 1 ? branches[0]!.name : w('all_branches'),
    }),
    statusLine: w(`status_${status}`),
    problems: report.checks
      .filter((check) => check.status !== 'ok')
      .map((check) => `${check.status === 'error' ? '✗' : '!'} ${checkText(words, check)}`),
    salesCount: w('sales_count', { count: summary.transactions }),
    blocks: summaryBlocks(report, words),
    footer: w('footer', {
      time: format(at, { dateStyle: 'medium', timeStyle: 'short', timeZone: report.timezone ?? undefined }),
    }),
  };
}

/**
 * A row without a value is its label alone, without a dangling colon.
 */
const rowText = ([label, value]: BlockRow) => (value ? `${label}: ${value}` : label);

/**
 * A block without rows still appears here, with its sentence for that case in place of the rows.
 */
function asText({ report, w, covers, statusLine, problems, blocks, footer }: Content): string {
  const paragraphs = [
    [`${w('heading')} — ${report.business}`, covers, statusLine],
    problems,
    ...blocks.map(({ title, rows, empty }) => [
      title.toUpperCase(),
      ...(rows.length > 0 ? rows.map(rowText) : [empty]).map((line) => `  ${line}`),
    ]),
    [footer],
  ];
  // An empty paragraph, such as the problems of a report in order, vanishes altogether; joined as
  // it is, it would leave a double gap.
  return paragraphs.flatMap((lines) => (lines.length > 0 ? lines.join('\n') : [])).join('\n\n');
}

/**
 * Shorter than the text: the opening figures stand in for the sales block, shifts are left out,
 * and so are blocks without rows. Expenses and net profit are named only if their sections were
 * chosen.
 */
function asWhatsApp({ report, w, money, covers, statusLine, problems, salesCount, blocks }: Content): string {
  const { summary, sections, profit } = report;
  const paragraphs = [
    [`*${w('heading')}* — ${report.business}`, covers],
    [
      `*${w('net')}: ${money(summary.net)}* (${salesCount})`,
      `${w('average')}: ${money(summary.average)}`,
      ...(sections.includes('expenses') ? [`${w('expenses_total')}: ${money(profit.expenses)}`] : []),
      ...(sections.includes('profit') ? [`${w('net_profit')}: ${money(profit.net_profit)}`] : []),
    ],
    ...blocks
      .filter(({ key, rows }) => key !== 'sales' && key !== 'shifts' && rows.length > 0)
      .map(({ title, rows }) => [
        `*${title}*`,
        ...rows.slice(0, WHATSAPP_ROWS).map((row) => `• ${rowText(row)}`),
      ]),
    [statusLine, ...problems],
  ];
  const text = paragraphs.map((lines) => lines.join('\n')).join('\n\n');
  // A text of 3801 units becomes its first 3790 and an ellipsis. The cut can split an emoji in
  // two, and `toWellFormed` replaces the half that remains with a valid character.
  return text.length > WHATSAPP_LENGTH ? `${text.slice(0, WHATSAPP_LENGTH - 10).toWellFormed()}…` : text;
}

/** Mail programs drop style sheets, so every style is inline. */
function asHtml({
  report,
  words,
  w,
  money,
  subject,
  covers,
  statusLine,
  problems,
  salesCount,
  blocks,
  footer,
}: Content): string {
  const colour = STATUS_COLOURS[report.status];
  const card = 'margin:0 0 12px;padding:16px;background:#fff;border:1px solid #e4e7ec;border-radius:10px';
  const muted = 'margin:0;color:#667085';
  const cell = 'padding:6px 0;border-top:1px solid #f2f4f7;vertical-align:top';
  // Amounts stand at the far end of the row, which is on the left in a language written from right
  // to left.
  const end = words.dir === 'rtl' ? 'left' : 'right';
  // Strings put into the `html` template are escaped, while nested `html` pieces stay markup. Rows
  // must therefore be built with the template too, or their tags would show up as text.
  const table = ({ rows, empty }: Block) =>
    rows.length === 0
      ? html`<p style="${muted}">${empty}</p>`
      : html`<table style="width:100%;border-collapse:collapse;font-size:14px">${rows.map(
          ([label, value]) =>
            html`<tr><td style="${cell}">${label}</td><td style="${cell};text-align:${end};white-space:nowrap">${value}</td></tr>\n`,
        )}</table>`;
  return String(html`<!doctype html>
<html lang="${words.locale}" dir="${words.dir}">
<head><meta charset="utf-8"><meta name="viewport" content="width=device-width,initial-scale=1"><title>${subject}</title></head>
<body style="margin:0;padding:20px 12px;background:#f5f6f8;color:#101828;font:14px/1.45 system-ui,'Segoe UI',Arial,sans-serif">
<div style="max-width:620px;margin:0 auto">
<h1 style="margin:0;font-size:20px">${w('heading')} — ${report.business}</h1>
<p style="${muted};margin-bottom:14px">${covers}</p>
<div style="${card};border-color:${colour};color:${colour}"><strong>${statusLine}</strong>${problems.map((line) => html`<br>${line}`)}</div>
<div style="${card}"><p style="${muted}">${w('net')}</p>
<p style="margin:0;font-size:30px;font-weight:700">${money(report.summary.net)}</p>
<p style="${muted}">${salesCount} · ${w('average')} ${money(report.summary.average)}</p></div>
${blocks.map((block) => html`<div style="${card}"><h2 style="margin:0 0 8px;font-size:15px">${block.title}</h2>\n${table(block)}</div>\n`)}
<p style="${muted};font-size:12px">${footer}</p>
</div>
</body>
</html>`);
}

/** Labels hold names that came from outside, and must not run as formulas. Values start with our own figures. */
function asCsv({ report, words, w, statusLine, blocks }: Content): string {
  // Lists every check, also those that are ok, with its key and status beside the wording. The
  // empty line before each block becomes a blank row. A name such as `=1+1, <b>` comes out as
  // `"'=1+1, <b>"` where commas separate the cells.
  const lines = [
    [w('heading'), escapeFormula(report.business), report.date],
    [w('checks'), statusLine],
    ...report.checks.map((check) => [check.key, check.status, checkText(words, check)]),
    ...blocks.flatMap(({ title, rows }) => [
      [],
      [title],
      ...rows.map(([label, value]) => [escapeFormula(label), value]),
    ]),
  ];
  // Depends on whether the language writes decimals with a comma. `csvField` must get the same
  // separator as the join, so that it can quote the cells that contain it.
  const separator = cellSeparator(writesDecimalComma(words.locale));
  return lines.map((cells) => cells.map((cell) => csvField(cell, separator)).join(separator)).join('\r\n');
}
