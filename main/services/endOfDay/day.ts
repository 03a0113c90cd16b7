import { dayWindow, type TimeZone } from '../../../shared/days.ts';
import { joinSql, Sql, sql } from '../reports/sql.ts';

export type Day = ReturnType<typeof dayOf>;

/** The conditions for what belongs to a local day in some branches, or in all without any. */
export function dayOf(date: string, zone: TimeZone, branchIds: readonly number[]) {
  const window = dayWindow(date, zone);
  const during = (column: string) => new Sql(`${column} >= ? AND ${column} < ?`, [window.start, window.end]);
  const ids = joinSql(
    branchIds.map((id) => sql`${id}`),
    ', ',
  );
  const inBranches = (table: string) =>
    branchIds.length > 0 ? sql`${new Sql(table)}.branch_id IN (${ids})` : sql`TRUE`;
  const live = (table: string) => sql`${new Sql(table)}.deleted_at IS NULL AND ${inBranches(table)}`;
  const made = (table: string) => sql`${during(`${table}.created_at`)} AND ${live(table)}`;
  return {
    window,
    during,
    inBranches,
    live,
    made,
    /** For the sales as `s`, which keep the day on which they were made. */
    sales: sql`s.sale_date = ${date} AND ${live('s')} AND s.status <> 'voided'`,
    /** For the expenses as `e`, which belong to the day written on them. */
    expenses: sql`e.expense_date = ${date} AND ${live('e')}`,
    /** For the journal entries as `e`. */
    entries: sql`e.entry_date = ${date} AND ${live('e')}`,
  };
}
