import { msg } from '../../../../shared/i18n/descriptor.ts';
import { english } from '../../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../../context.ts';
import { RECOVERED } from '../../../db/documentSums.ts';
import { updateRow } from '../../../db/rows.ts';
import { asSameAct } from '../../../db/sameAct.ts';
import { now } from '../../../db/time.ts';
import { invalid, requireUser } from '../../../errors.ts';
import { cancelApproval } from '../../approvals/engine.ts';
import { audit } from '../../audit/audit.ts';
import { correctTaken } from '../../cash/drawer.ts';
import { postJournal } from '../../ledger/posting.ts';
import { dayOf } from '../../settings/clock.ts';
import { need } from '../access.ts';
import { journalLines, PUT_AWAY } from './postRun.ts';
import type { RunDetail } from './records.ts';
import { getRun, paidRunWithin, RUN_THAT_STAYED } from './runs.ts';

/** Throws a draft away, or withdraws a run that two computers recorded although its wages were paid once. */
export function discardRun(ctx: ServiceContext, { id }: { id: number }): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    const detail = getRun(ctx, id);
    if (detail.run.status === 'posted') return withdraw(ctx, detail);
    if (detail.run.status !== 'draft') throw invalid(msg('errors.workforce.paid_run_stays_record'));
    updateRow(ctx, 'payroll_runs', id, { status: 'discarded', deleted_at: now() });
    cancelApproval(ctx, 'payroll_run', id, 'Payroll run discarded');
    audit(ctx, 'payroll.discarded', 'payroll_run', id);
  });
}

function withdraw(ctx: ServiceContext, detail: RunDetail): void {
  const { id, period_from: from, period_to: to } = detail.run;
  need(ctx, 'payroll.approve', 'workforce.manage');
  if (!paidRunWithin(ctx, { from, to }, id)) throw invalid(msg('errors.workforce.paid_run_stays_record'));
  updateRow(ctx, 'payroll_runs', id, { status: 'withdrawn', deleted_at: now() });
  takeBackPosting(ctx, detail);
  releaseWithdrawn(ctx);
  oweAgain(ctx, id);
  audit(ctx, 'payroll.withdrawn', 'payroll_run', id, { status: 'posted' }, { status: 'withdrawn' });
}

/**
 * On the day of the run's own entry, so that its month comes right. What had left a drawer goes back into it,
 * which only the computer with that drawer can do (`correctTaken`).
 */
function takeBackPosting(ctx: ServiceContext, { run, lines }: RunDetail): void {
  const { id, uuid, run_no, posted_at, paid_from } = run;
  const reference = { reference_type: 'payroll_run', reference_id: id } as const;
  const entry = ctx.db
    .prepare<{ entry_date: string }>(
      `SELECT entry_date FROM journal_entries WHERE reference_type = 'payroll_run' AND reference_id = ? ORDER BY id`,
    )
    .get(id);
  const heading = {
    // The entry of a run from another computer may still be on its way.
    entry_date: entry?.entry_date ?? dayOf(ctx, posted_at!),
    memo: english('finance.memo.void', { number: run_no }),
    ...reference,
  };
  const drawers = ctx.db
    .prepare<{ shift_id: number }>(
      `SELECT shift_id FROM cash_movements
       WHERE kind = 'cash_out' AND reference_type = 'payroll_run' AND reference_id = ?`,
    )
    .all(id);
  // What left a drawer is over at its count.
  const tender = paid_from === 'cash' ? '6100' : paid_from === PUT_AWAY ? '1000' : '1010';
  asSameAct(ctx, [uuid, 'withdraw'], () =>
    postJournal(ctx, {
      ...heading,
      reverses: reference,
      lines: journalLines(lines, tender).map(({ account, debit, credit }) => ({
        account,
        debit: credit,
        credit: debit,
      })),
    }),
  );
  for (const { shift_id } of drawers) {
    const taken = { shift_id, kind: 'cash_out', reason: heading.memo, ...reference } as const;
    if (correctTaken(ctx, { ...taken, amount: 0 })) {
      postJournal(ctx, {
        ...heading,
        lines: [
          { account: '1000', debit: run.total },
          { account: '6100', credit: run.total },
        ],
      });
    }
  }
}

/**
 * What a withdrawn run had settled was settled by the other one too, or waits for the next. Taxes that were paid for it
 * count for the other one. Call it also for what arrives from computers that had not heard of that.
 */
export function releaseWithdrawn(ctx: ServiceContext): void {
  const withdrawn = ctx.db
    .prepare<{ id: number }>(`SELECT id FROM payroll_runs WHERE status = 'withdrawn'`)
    .all()
    .map(({ id }) => id);
  if (withdrawn.length === 0) return;
  for (const table of ['worker_tasks', 'payroll_adjustments', 'employee_components'] as const) {
    const settled = ctx.db
      .prepare<{ id: number; payroll_run_id: number | null }>(
        `SELECT own.id, (
           SELECT r.id FROM payroll_runs r CROSS JOIN payroll_lines l ON l.run_id = r.id
           CROSS JOIN json_each(l.detail_json, '$.counted') list CROSS JOIN json_each(list.value) counted
           WHERE r.status = 'posted' AND counted.value ->> 'uuid' = own.uuid LIMIT 1
         ) AS payroll_run_id
         FROM ${table} own WHERE own.payroll_run_id IN (SELECT value FROM json_each(?))`,
      )
      .all(JSON.stringify(withdrawn));
    for (const { id, payroll_run_id } of settled) updateRow(ctx, table, id, { payroll_run_id });
  }
  const taxesPaid = ctx.db
    .prepare<{ id: number; run_id: number }>(
      `SELECT p.id, ${RUN_THAT_STAYED} AS run_id FROM payroll_remittances p JOIN payroll_runs r ON r.id = p.run_id
       WHERE r.status = 'withdrawn' AND ${RUN_THAT_STAYED} IS NOT NULL`,
    )
    .all();
  for (const { id, run_id } of taxesPaid) updateRow(ctx, 'payroll_remittances', id, { run_id });
}

/** Other computers work it out from the runs that arrive. */
function oweAgain(ctx: ServiceContext, id: number): void {
  const loans = ctx.db
    .prepare<{ id: number; recovered: number }>(
      `SELECT own.id, ${RECOVERED} AS recovered FROM payroll_adjustments own
       WHERE own.uuid IN (
         SELECT recovery.value ->> 'uuid' FROM payroll_lines l
         CROSS JOIN json_each(l.detail_json, '$.counted.recoveries') recovery WHERE l.run_id = ?)`,
    )
    .all(id);
  for (const { id: loan, recovered } of loans) updateRow(ctx, 'payroll_adjustments', loan, { recovered });
}
