/*
 * Lays out the e-mail around a scheduled report, with the number of rows, a small table of the
 * first ones and a link to opt out of that schedule. `reportEmail` makes one set of formatters in
 * the language of the documents and hands it down to the table and its cells, so words and figures
 * agree. It queues nothing: `renderAndQueue` does that, and sends plain text if this throws.
 */
import type { ServiceContext } from '../../../context.ts';
import type { EmailBlock } from '../../documents/email/content.ts';
import { type RenderedEmail, renderEmail } from '../../documents/email/renderEmail.ts';
import { documentTranslator } from '../../i18n/translatorFor.ts';
import type { ReportFile } from '../../reports/csv.ts';
import type { ReportSchedule } from '../../reports/schedules/records.ts';
import { businessBrand, type Formatting, formatting } from '../emails/formatting.ts';
import { optOutReason } from '../emails/optOut.ts';

const COLUMNS_SHOWN = 4;
const FIGURES = ['money', 'number', 'percent'];

/** The e-mail that a scheduled report is attached to. It shows the start of the report. */
export function reportEmail(
  ctx: ServiceContext,
  schedule: ReportSchedule,
  report: ReportFile,
  { title, stamp }: { title: string; stamp: string },
): RenderedEmail {
  const format = formatting(ctx, documentTranslator(ctx.db));
  const { t, translator, num } = format;
  const brand = businessBrand(ctx);
  return renderEmail({
    brand,
    t: translator,
    eyebrow: t('notifications.email.report.eyebrow'),
    tone: 'info',
    headline: title,
    intro: [t('notifications.email.report.intro', { name: schedule.name, business: brand.name })],
    summary: {
      label: t('notifications.email.report.rows'),
      value: num(report.rows),
      caption: t('notifications.email.report.prepared', { time: stamp }),
    },
    blocks: firstRows(report, format),
    closing: [t('notifications.email.report.attached')],
    reason: optOutReason(translator, `schedule:${schedule.id}`, brand.name),
    unsubscribe: true,
  });
}

function firstRows(report: ReportFile, format: Formatting): EmailBlock[] {
  const rows = report.firstRows;
  // Columns that are blank in the rows shown go before the cut, so they don't take one of the four
  // places. A 0 is not blank and keeps its column.
  const columns = report.columns
    .filter(({ key }) => rows.some((row) => (row[key] ?? '') !== ''))
    .slice(0, COLUMNS_SHOWN);
  // A report without rows goes out without a table.
  if (columns.length === 0 || rows.length === 0) return [];
  return [
    {
      title: format.t('notifications.email.report.first_rows', { count: rows.length }),
      table: {
        columns: columns.map(({ label, type }) => ({
          label,
          align: FIGURES.includes(type) ? 'end' : 'start',
        })),
        rows: rows.map((row) => ({
          cells: columns.map(({ key, type }) => cellText(row[key], type, format)),
        })),
      },
    },
  ];
}

function cellText(value: unknown, type: string | undefined, { money, num, when }: Formatting): string {
  if (type === 'datetime' && typeof value === 'string') return when(value);
  if (typeof value !== 'number') return String(value ?? '');
  if (type === 'money') return money(value);
  // Percentages keep one decimal place: 12.345 is rounded to 12.3 before `num` writes it.
  return type === 'percent' ? `${num(Math.round(value * 10) / 10)}%` : num(value);
}
