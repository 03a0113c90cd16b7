import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { AssignmentRole } from '../../../shared/waiters/waiters.ts';
import type { ServiceContext } from '../../context.ts';
import { now } from '../../db/time.ts';
import { notFound } from '../../errors.ts';
import { pushTo } from './pushes.ts';
import { waitersOn } from './settings.ts';

export type NamedTable = { id: number; name: string };

/** The distinct tables with these ids. Refuses when one is missing or removed. */
export function requireTables(ctx: ServiceContext, tableIds: readonly number[]): NamedTable[] {
  const tables = ctx.db
    .prepare<NamedTable>(
      `SELECT id, name FROM restaurant_tables
       WHERE id IN (SELECT value FROM json_each(?)) AND deleted_at IS NULL ORDER BY id`,
    )
    .all(JSON.stringify(tableIds));
  if (tables.length !== new Set(tableIds).size) throw notFound(msg('errors.missing.table'));
  return tables;
}

/** For the stored English texts of alerts. A removed table keeps its name. */
export function tableName(ctx: ServiceContext, tableId: number | null | undefined): string {
  if (!tableId) return english('notifications.notice.takeaway');
  const table = ctx.db
    .prepare<{ name: string }>('SELECT name FROM restaurant_tables WHERE id = ?')
    .get(tableId);
  return table?.name ?? `#${tableId}`;
}

/** The ids of the tables that a waiter holds now. */
export function tablesOf(ctx: ServiceContext, userId: number): number[] {
  return ctx.db
    .prepare<{ table_id: number }>(
      'SELECT table_id FROM waiter_assignments WHERE user_id = ? AND ended_at IS NULL ORDER BY table_id',
    )
    .all(userId)
    .map((row) => row.table_id);
}

/** The ids of the waiters who hold a table now. */
export function waitersOf(ctx: ServiceContext, tableId: number): number[] {
  return ctx.db
    .prepare<{ user_id: number }>(
      'SELECT user_id FROM waiter_assignments WHERE table_id = ? AND ended_at IS NULL ORDER BY role, id',
    )
    .all(tableId)
    .map((row) => row.user_id);
}

/** Whose table it is now, or null. */
export function waiterOf(ctx: ServiceContext, tableId: number): number | null {
  const waiters = waitersOn(ctx) ? waitersOf(ctx, tableId) : [];
  // Those who only cover come first.
  return waiters.at(-1) ?? null;
}

/** Answers false when the waiter already holds the table. */
export function startAssignment(
  ctx: ServiceContext,
  userId: number,
  tableId: number,
  role: AssignmentRole,
  note: string | null,
): boolean {
  return (
    ctx.db
      .prepare(
        `INSERT INTO waiter_assignments (user_id, table_id, role, assigned_by, assigned_at, note)
         VALUES (?, ?, ?, ?, ?, ?) ON CONFLICT DO NOTHING`,
      )
      .run(userId, tableId, role, ctx.user?.id, now(), note).changes > 0
  );
}

/** Ends a waiter's assignments to the given tables, or to all, and answers how many there were. */
export function endAssignments(
  ctx: ServiceContext,
  userId: number,
  note: string,
  tableIds: readonly number[] = tablesOf(ctx, userId),
): number {
  const { changes } = ctx.db
    .prepare(
      `UPDATE waiter_assignments SET ended_at = ?, ended_by = ?, note = COALESCE(note, ?)
       WHERE user_id = ? AND ended_at IS NULL AND table_id IN (SELECT value FROM json_each(?))`,
    )
    .run(now(), ctx.user?.id, note, userId, JSON.stringify(tableIds));
  if (changes > 0) pushTo(ctx, [userId], 'assignments');
  return changes;
}

/** Makes the screens of a table's waiters read the order again. */
export function pushOrderUpdate(ctx: ServiceContext, tableId: number | null, orderId: number): void {
  if (tableId) pushTo(ctx, waitersOf(ctx, tableId), 'order_update', { table_id: tableId, order_id: orderId });
}
