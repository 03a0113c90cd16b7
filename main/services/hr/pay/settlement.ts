/*
 * Turns the records named in a draft's lines into database rows, then marks those rows with the
 * run that pays them. The first step only reads and compares, and throws when the rows no longer
 * match the draft. The second writes what the first returned and checks nothing again, so the same
 * tables must not change between the two.
 */
import type { CountedRecord } from '../../../../shared/hr/payroll/payLine.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { updateRow } from '../../../db/rows.ts';
import { invalid } from '../../../errors.ts';
import type { ComponentAssignment } from '../records.ts';
import { setEmployeeComponent } from './components.ts';
import { OWED, overpaid } from './overpaid.ts';
import type { RunDetail } from './records.ts';

/** A run settles the tasks, adjustments and one-off pay components that its draft counted, and no others: so none is paid twice or never. */

type Settlement = {
  tasks: { id: number }[];
  adjustments: { id: number }[];
  /** `recovered` is the new sum. */
  recoveries: { id: number; recovered: number }[];
  components: (Pick<ComponentAssignment, 'id' | 'component_id' | 'note'> & {
    user_id: number;
    left: number;
  })[];
};

/** Finds the rows that a draft counted. Refuses when one of them has since been settled, changed or removed. */
export function settlementOf(ctx: ServiceContext, { run, lines }: RunDetail): Settlement {
  const stale = () => invalid(msg('errors.payroll.draft_out_of_date', { run_no: run.run_no }));
  // A line with piece earnings, a bonus, deductions or advances but no `counted` can't be traced
  // to its rows, so the whole draft is refused. A line with none of these amounts may lack it.
  const saysNothing = lines.some(
    ({ detail: { counted, basis }, ...line }) =>
      (!counted && line.piece_earnings + line.bonus + line.deductions + line.advances > 0) ||
      // Older drafts don't name the one-offs that they pay.
      (!counted?.components && basis?.components?.some(({ regular }) => !regular)),
  );
  if (saysNothing) throw stale();

  // `kind` is also the key under `detail.counted`, so the names in `Settlement` must match those
  // stored with the lines. A row that fails `condition` drops out of the join: with three tasks
  // counted and one deleted since, two rows come back and the draft is stale.
  const stillOpen = <Row>(kind: keyof Settlement, columns: string, table: string, condition: string) => {
    const counted: CountedRecord[] = lines.flatMap((line) => line.detail.counted?.[kind] ?? []);
    const rows = ctx.db
      .prepare<Row>(
        `WITH counted AS (
           SELECT value ->> 'uuid' AS uuid, value ->> 'amount' AS amount, value ->> 'value' AS value, value ->> 'left' AS left
           FROM json_each(?))
         SELECT ${columns} FROM counted CROSS JOIN ${table} a ON a.uuid = counted.uuid
         WHERE a.deleted_at IS NULL AND ${condition}`,
      )
      .all(JSON.stringify(counted));
    if (rows.length !== counted.length) throw stale();
    return rows;
  };
  // The query for recoveries sets only an upper limit, so a negative amount has to be compared
  // with the exact `due` of today.
  const givenBack = lines.flatMap((line) =>
    (line.detail.counted?.recoveries ?? []).filter(({ amount }) => amount < 0),
  );
  if (givenBack.length > 0) {
    const tooMuch = new Map(overpaid(ctx).map(({ uuid, due }) => [uuid, due]));
    if (givenBack.some(({ uuid, amount }) => tooMuch.get(uuid) !== amount)) throw stale();
  }
  return {
    tasks: stillOpen(
      'tasks',
      'a.id',
      'worker_tasks',
      `a.payroll_run_id IS NULL AND a.status = 'done' AND a.earnings = counted.amount`,
    ),
    adjustments: stillOpen(
      'adjustments',
      'a.id',
      'payroll_adjustments',
      'a.payroll_run_id IS NULL AND a.amount = counted.amount',
    ),
    recoveries: stillOpen(
      'recoveries',
      'a.id, a.recovered + MAX(counted.amount, 0) AS recovered',
      'payroll_adjustments',
      `counted.amount <= ${OWED}`,
    ),
    components: stillOpen(
      'components',
      'a.id, a.user_id, a.component_id, a.note, counted.left',
      'employee_components',
      'a.payroll_run_id IS NULL AND a.value = counted.value',
    ),
  };
}

export function settle(ctx: ServiceContext, payroll_run_id: number, settlement: Settlement): void {
  for (const { id } of settlement.tasks) updateRow(ctx, 'worker_tasks', id, { payroll_run_id });
  for (const { id } of settlement.adjustments) updateRow(ctx, 'payroll_adjustments', id, { payroll_run_id });
  // The query has already added up `recovered`: 300 before and 200 counted give 500, while a
  // counted -200 leaves 300.
  for (const { id, recovered } of settlement.recoveries)
    updateRow(ctx, 'payroll_adjustments', id, { payroll_run_id, recovered });
  for (const { id, left, ...given } of settlement.components) {
    updateRow(ctx, 'employee_components', id, { payroll_run_id });
    // When 2000 is left of a one-off of 5000, the old row belongs to this run and a new one of
    // 2000 is entered for later.
    if (left > 0) setEmployeeComponent(ctx, { ...given, value: left });
  }
}
