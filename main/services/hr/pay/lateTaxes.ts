import { addMonths } from '../../../../shared/days.ts';
import {
  type LateTaxes,
  type Pay,
  type PayTerms,
  partOfPay,
  taxesOnPaid,
} from '../../../../shared/hr/payroll/payLine.ts';
import { type PayrollRules, sameTaxes } from '../../../../shared/hr/payroll/rules.ts';
import { combineShares, NO_SHARES, type Shares } from '../../../../shared/hr/payroll/tax.ts';
import { kept } from '../../../../shared/i18n/kept.ts';
import type { ServiceContext } from '../../../context.ts';
import { parseJson } from '../../../json.ts';
import type { Period } from './records.ts';
import { rulesInForce } from './rulesInForce.ts';
import { getRun } from './runs.ts';

type OfPerson = { user_id: number };

/**
 * Answers what somebody's payslips before a day would have paid the authorities by the rules that count for them now, beyond
 * what they got: the tables of a new year are often entered when its first weeks are paid.
 */
export function lateTaxes(ctx: ServiceContext, before: string): (person: PayTerms & OfPerson) => LateTaxes[] {
  const since = addMonths(before, -12);
  const taken = takenSince(ctx, since);
  const runs = ctx.db
    .prepare<Period & { id: number; uuid: string; rules: string | null }>(
      `SELECT id, uuid, period_from AS "from", period_to AS "to",
         (SELECT detail_json -> '$.basis.rules' FROM payroll_lines WHERE run_id = r.id LIMIT 1) AS rules
       FROM payroll_runs r WHERE status = 'posted' AND deleted_at IS NULL AND period_to < ? AND period_to >= ?
       ORDER BY period_to, id`,
    )
    .all(before, since)
    .flatMap(({ id, uuid, rules, ...dates }) => {
      // Older runs don't say by which they were paid.
      const then = parseJson(rules) as PayrollRules | null;
      const now = rulesInForce(ctx, dates.to);
      if (!then || !now || (sameTaxes(then, now) && !taken.has(uuid))) return [];
      const corrected = corrections(ctx, { id, uuid });
      const lines = new Map(getRun(ctx, id).lines.map((line) => [line.user_id, line]));
      return { uuid, then, now, dates, corrected, lines };
    });
  return (person) =>
    runs.flatMap(({ uuid, then, now, dates, corrected, lines }) => {
      const line = lines.get(person.user_id);
      if (!line) return [];
      const own = corrected.filter(({ user_id }) => user_id === person.user_id);
      const changes = {
        bonuses: own.filter(({ kind }) => kind === 'bonus'),
        deductions: own.filter(({ kind }) => kind === 'deduction'),
      };
      const by = (rules: PayrollRules) =>
        taxesOnPaid({ ...dates, rules, working_days: 1 }, person, line, changes);
      const [due, paid] = [by(now), by(then)];
      const before = taken.get(uuid)?.get(person.user_id) ?? NO_SHARES;
      const late = combineShares((key) => due[key] - paid[key] - before[key]);
      return Object.values(late).some(Boolean) ? { uuid, ...late } : [];
    });
}

/**
 * What payrolls have taken or given back of earlier ones, by the uuid of those and by person. Few lines have any, and reading the
 * JSON of all takes several times as long as finding those.
 */
function takenSince({ db }: ServiceContext, since: string): Map<string, Map<number, Shares>> {
  const rows = db
    .prepare<OfPerson & { late: string }>(
      `SELECT l.user_id, late.value AS late
       FROM payroll_runs r CROSS JOIN payroll_lines l ON l.run_id = r.id
       CROSS JOIN json_each(l.detail_json, '$.counted.taxes') late
       WHERE r.status = 'posted' AND r.deleted_at IS NULL AND r.period_to >= ? AND instr(l.detail_json, '"taxes":[{')`,
    )
    .all(since);
  const taken = new Map<string, Map<number, Shares>>();
  for (const { user_id, late } of rows) {
    const { uuid, ...shares } = JSON.parse(late) as LateTaxes;
    const people = kept(taken, uuid, () => new Map<number, Shares>());
    const before = people.get(user_id) ?? NO_SHARES;
    people.set(
      user_id,
      combineShares((key) => before[key] + shares[key]),
    );
  }
  return taken;
}

/** The bonuses that a run paid, since contributions are due on pay for earlier days, and what was taken back of its own pay. */
function corrections({ db }: ServiceContext, { id, uuid }: { id: number; uuid: string }) {
  return db
    .prepare<OfPerson & Pay & { uuid: string; kind: string; recovered: number }>(
      `SELECT user_id, uuid, kind, amount, recovered, basic_pay, pensionable_pay, unpaid_leave
       FROM payroll_adjustments
       WHERE deleted_at IS NULL
         AND (kind = 'bonus' AND payroll_run_id = ? OR kind = 'deduction' AND corrects_uuid = ? AND recovered > 0)`,
    )
    .all(id, uuid)
    .map((one) => (one.kind === 'bonus' ? one : { ...one, ...partOfPay(one, one.recovered), is_pay: true }));
}
