/*
 * Gathers the numbers and findings for one morning's brief about the day before. briefFigures gets
 * sales, balances and business findings from long reads, and the rest from the stored insights and
 * the waiting drafts, then returns plain data for the wording. Stored insights pass through
 * toFinding, which gives them the shape of the other findings, so that both kinds can share one
 * short list.
 */
import { addDays, WEEKDAY_NAMES, weekdayOf } from '../../../../shared/days.ts';
import { findingParams } from '../../../../shared/insights/findingParams.ts';
import { roundHalfUp } from '../../../../shared/rounding.ts';
import type { ServiceContext } from '../../../context.ts';
import { longRead } from '../../../platform/longReads/longRead.ts';
import type { Inference, Insight } from '../../insights/records.ts';
import { listInsights } from '../../insights/storedInsights.ts';
import { daysTraded } from '../../reports/businessFigures.ts';
import { sum } from '../../reports/query.ts';
import { moneyText } from '../../settings/moneyText.ts';
import { waitingCount } from '../proposals/store.ts';

type BriefFinding = Omit<Inference, 'key' | 'path'> & {
  /** Set where its texts name one, so that the masker knows the name. */
  supplier?: string;
};

export type BriefFigures = {
  date: string;
  /** The day before, which the brief is about. */
  day: string;
  weekday: string;
  takings: number;
  sales_count: number;
  usual_takings: number | null;
  change_percent: number | null;
  owed_to_you: number;
  owed_to_suppliers: number;
  findings: BriefFinding[];
  drafts_waiting: number;
  staff_findings: number;
};

const WEEKS_COMPARED = 4;
const MOST_FINDINGS = 3;

/** For the whole business, whoever asks. */
export async function briefFigures(
  asking: ServiceContext,
  date: string,
  withFindings: boolean,
): Promise<BriefFigures> {
  // A copy without a user or branch, so that the reads below are not narrowed to the asker; the
  // caller's context stays as it was.
  const ctx = { ...asking, user: null, branchId: null };
  const day = addDays(date, -1);
  // Both ends count: 29 days, which hold the day itself and the same weekday in each of the four
  // weeks before it.
  const compared = { from: addDays(day, -7 * WEEKS_COMPARED), to: day };
  const { rows } = await longRead(ctx, 'reports.run', 'sales_daily', { ...compared, limit: 100 });
  const summary = await longRead(ctx, 'dashboard.summary', day);
  const { inferences } = await longRead(ctx, 'insights.business', { from: addDays(day, -6), to: day });

  // The key is the first ten characters, so a row is found by its plain date even if the value
  // carries a time.
  const byDate = new Map(rows.map((row) => [String(row.date).slice(0, 10), row]));
  const takings = Number(byDate.get(day)?.gross ?? 0);
  // 29 days traded give 4 weeks and 15 give 2. With 7 or fewer there is nothing to compare, and
  // the usual takings stay null.
  const weeks = Math.floor((daysTraded(ctx, compared) - 1) / 7);
  const earlier = Array.from({ length: weeks }, (_, week) =>
    byDate.get(addDays(day, -7 * (week + 1))),
  ).filter((row) => row !== undefined);
  // A week without a row counts as a day without sales.
  const usual = earlier.length > 0 ? roundHalfUp(sum(earlier, 'gross') / weeks) : null;

  const detected = withFindings ? listInsights(ctx, { limit: MOST_FINDINGS }) : [];
  // The key and path are taken off because a BriefFinding has neither.
  const urgent = inferences
    .filter(({ level }) => level === 'act' || level === 'watch')
    .map(({ key: _, path: __, ...finding }) => finding);
  // Read only to be counted: nothing but the number of staff findings goes into the result.
  const withStaff = withFindings ? listInsights(ctx, { includeStaff: true, limit: 200 }) : [];
  // Takings of 120 against a usual 100 give a change of 20. A usual of zero gives null, like a
  // missing one, since it cannot be a divisor. Detected insights come before urgent findings, so
  // they take the places first.
  return {
    date,
    day,
    weekday: WEEKDAY_NAMES[weekdayOf(day)]!,
    takings,
    sales_count: Number(byDate.get(day)?.transactions ?? 0),
    usual_takings: usual,
    change_percent: usual ? roundHalfUp(((takings - usual) / usual) * 100) : null,
    owed_to_you: summary.customer_balances.total,
    owed_to_suppliers: summary.supplier_balances.total,
    findings: [...detected.map((insight) => toFinding(ctx, insight)), ...urgent].slice(0, MOST_FINDINGS),
    drafts_waiting: waitingCount(ctx),
    staff_findings: withStaff.filter(({ about_staff }) => about_staff).length,
  };
}

/**
 * Any severity but high becomes watch. Title and detail share the same params, in which amounts
 * are already money text.
 */
function toFinding(ctx: ServiceContext, insight: Insight): BriefFinding {
  const { code, severity, title, detail, entity } = insight;
  const params = findingParams(insight, (minor) => moneyText(ctx.db, minor));
  return {
    level: severity === 'high' ? 'act' : 'watch',
    title,
    detail,
    title_msg: { key: `ai.finding.${code}.title`, params },
    detail_msg: { key: `ai.finding.${code}.detail`, params },
    ...(entity.type === 'supplier' && { supplier: entity.name }),
  };
}
