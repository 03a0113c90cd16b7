/*
 * Keeps the open rows of waiter_assignments, which say who looks after which table; a row is open
 * while its ended_at is NULL. Assigning, giving up, freeing and handing over all follow one path:
 * check the input, then, inside one transaction, end or start rows through tables.ts and call
 * moveReadyCalls once the new holders are in place. Alerts, log and audit entries are made within
 * that transaction too, so a failure halfway leaves no row that tells of a change that was undone.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { closesAccount } from '../../../shared/waiters/waiters.ts';
import type { ServiceContext } from '../../context.ts';
import { LIVE } from '../../db/liveOrders.ts';
import { updateRow } from '../../db/rows.ts';
import { TABLE_ORDER } from '../../db/tableBranches.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { alertUsers } from './alerts.ts';
import { requireWaiter } from './identity.ts';
import { logWaiter } from './log.ts';
import { moveReadyCalls } from './pickups.ts';
import { onFloorIds } from './presence.ts';
import { pushTo } from './pushes.ts';
import type { HandedOver, WaiterAssignment } from './records.ts';
import { endAssignments, type NamedTable, requireTables, startAssignment, tablesOf } from './tables.ts';

/**
 * Gives one row per open assignment, so a table with two waiters appears twice and one without a
 * waiter not at all. SQLite keeps the order of a CROSS JOIN, so it walks the tables first and
 * looks up their assignments.
 */
export function listAssignments(ctx: ServiceContext): WaiterAssignment[] {
  // Fetched once before the query, so that the rows need no presence lookup of their own.
  const onFloor = onFloorIds(ctx);
  return ctx.db
    .prepare<Omit<WaiterAssignment, 'on_floor'>>(
      `SELECT a.id, a.user_id, u.full_name, p.code, a.table_id, t.name AS table_name, s.name AS section_name,
         a.role, a.assigned_at
       FROM restaurant_tables t
       CROSS JOIN waiter_assignments a ON a.table_id = t.id AND a.ended_at IS NULL
       JOIN users u ON u.id = a.user_id
       LEFT JOIN waiter_profiles p ON p.user_id = a.user_id
       LEFT JOIN restaurant_sections s ON s.id = t.section_id
       WHERE t.deleted_at IS NULL ORDER BY ${TABLE_ORDER}, a.role, a.id`,
    )
    .all()
    .map((row) => ({ ...row, on_floor: onFloor.has(row.user_id) }));
}

/**
 * In "replace" mode table_ids becomes the waiter's whole list; otherwise it is added to what they
 * hold. A waiter with tables 1, 2 and 3 who is given [2, 4] loses 1 and 3, keeps the row of 2 and
 * gets a new one for 4 in "replace" mode, and would keep all three in the other.
 */
export function assignTables(ctx: ServiceContext, input: ChannelData<'waiters.assign'>): void {
  requireUser(ctx);
  const { user_id, table_ids, mode = 'replace', role = 'primary' } = input;
  // A blank note becomes null here, or the ?? below would not fall back to "reassigned".
  const note = input.note || null;
  const waiter = requireWaiter(ctx, user_id);
  if (closesAccount(waiter.employment_status)) throw invalid(msg('errors.waiters.not_employed'));

  ctx.db.transaction(() => {
    const tables = requireTables(ctx, table_ids);
    if (mode === 'replace') {
      const dropped = tablesOf(ctx, user_id).filter((id) => !table_ids.includes(id));
      endAssignments(ctx, user_id, note ?? 'reassigned', dropped);
    }
    // A primary role is exclusive: whoever else holds it at these tables loses it before this
    // waiter gets it. Waiters who cover a table keep their rows, and assigning someone in another
    // role ends nobody's primary.
    if (role === 'primary') endOtherPrimaries(ctx, user_id, table_ids, `handed to ${waiter.full_name}`);
    // Tables the waiter already holds take the new role in their existing row, which keeps its id
    // and assigned_at. This is why "replace" ends just the dropped tables instead of all of them.
    ctx.db
      .prepare(
        `UPDATE waiter_assignments SET role = ?
         WHERE user_id = ? AND ended_at IS NULL AND table_id IN (SELECT value FROM json_each(?))`,
      )
      .run(role, user_id, JSON.stringify(table_ids));
    // The filter does the work as well as the choosing: it calls startAssignment for each table
    // and keeps those for which it answers yes. The alert below names these alone.
    const added = tables.filter((table) => startAssignment(ctx, user_id, table.id, role, note));
    if (added.length > 0) {
      // One new table is named in the title. With three, the title carries the count "3" and the
      // names stand in the body.
      const tables =
        added.length === 1
          ? namesOf(added)
          : english('notifications.notice.more_tables', { count: String(added.length) });
      alertUsers(ctx, [user_id], {
        kind: 'assignment',
        title: english('notifications.notice.look_after', { tables }),
        body: namesOf(added),
      });
    }
    // Has to follow the changes of rows above, so that ready food is called to those who hold the
    // tables now.
    moveReadyCalls(ctx);
    // Records the full list that was asked for, including tables the waiter held before.
    const detail = { tables: table_ids, mode, role };
    logWaiter(ctx, 'info', 'assignments.changed', { user_id, detail });
    pushTo(ctx, [user_id], 'assignments');
    audit(ctx, 'waiter.tables_assigned', 'user', user_id, null, detail);
  });
}

/**
 * Groups the rows by waiter, so that endAssignments runs once for each. If waiter 5 is primary at
 * tables 1 and 2 and waiter 8 at 3, it is called with [1, 2] and then with [3]. The receiver is
 * left out and keeps their own primaries.
 */
function endOtherPrimaries(ctx: ServiceContext, userId: number, tableIds: number[], note: string): void {
  const others = ctx.db
    .prepare<{ user_id: number; table_ids: string }>(
      `SELECT user_id, json_group_array(table_id) AS table_ids FROM waiter_assignments
       WHERE table_id IN (SELECT value FROM json_each(?)) AND ended_at IS NULL AND role = 'primary' AND user_id <> ?
       GROUP BY user_id`,
    )
    .all(JSON.stringify(tableIds), userId);
  for (const other of others) endAssignments(ctx, other.user_id, note, JSON.parse(other.table_ids));
}

export function unassignTable(ctx: ServiceContext, input: ChannelData<'waiters.deleteAssignment'>): void {
  requireUser(ctx);
  const { user_id, table_id } = input;
  requireWaiter(ctx, user_id);
  // A removed table can still be held, so it may be given up.
  if (!ctx.db.prepare('SELECT 1 FROM restaurant_tables WHERE id = ?').get(table_id)) {
    throw notFound(msg('errors.missing.table'));
  }
  ctx.db.transaction(() => {
    // The list limits this to one table. Without it, endAssignments would end all of the waiter's
    // assignments, as freeTablesOfClosedAccounts wants.
    endAssignments(ctx, user_id, 'unassigned', [table_id]);
    moveReadyCalls(ctx);
    audit(ctx, 'waiter.table_unassigned', 'user', user_id, null, { table: table_id });
  });
}

/** Call it after an account may have been switched off: others can then take that waiter's tables and ready food. */
export function freeTablesOfClosedAccounts(ctx: ServiceContext, note = 'account closed'): void {
  // DISTINCT matters because a waiter with three tables has three open rows, but should be handled
  // once.
  const closed = ctx.db
    .prepare<{ user_id: number }>(
      `SELECT DISTINCT a.user_id FROM waiter_assignments a JOIN users u ON u.id = a.user_id
       WHERE a.ended_at IS NULL AND (u.is_active = 0 OR u.deleted_at IS NOT NULL)`,
    )
    .all();
  // With nothing to free, the call costs one query and leaves ready calls alone.
  if (closed.length === 0) return;
  ctx.db.transaction(() => {
    for (const { user_id } of closed) endAssignments(ctx, user_id, note);
    moveReadyCalls(ctx);
  });
}

/** Passes all of one waiter's tables to another: for good with their open orders ("move"), or as cover. */
export function handOver(ctx: ServiceContext, input: ChannelData<'waiters.transferTables'>): HandedOver {
  requireUser(ctx);
  const { from_user_id: from, to_user_id: to, mode } = input;
  if (from === to) throw invalid(msg('errors.waiters.same_waiter'));
  requireWaiter(ctx, from);
  // The receiver must be active, while the giver's status is not looked at, so the tables of
  // someone who no longer works can still be passed on.
  const receiver = requireWaiter(ctx, to);
  if (receiver.employment_status !== 'active') throw invalid(msg('errors.waiters.not_employed'));

  return ctx.db.transaction(() => {
    // Must be read before endAssignments runs: on a move the giver holds nothing afterwards, and
    // there would be no list to hand over.
    const tableIds = tablesOf(ctx, from);
    const tables = requireTables(ctx, tableIds);
    const moving = mode === 'move';
    if (moving) endAssignments(ctx, from, `handed over to ${receiver.full_name}`);
    // Say the giver holds 4 and 7. On a move their rows have just ended and the receiver starts as
    // primary at both; as cover the giver keeps both rows and the receiver joins with the role
    // "cover".
    for (const id of tableIds) {
      startAssignment(ctx, to, id, moving ? 'primary' : 'cover', moving ? 'handed over' : 'covering');
    }
    const orders = moving ? moveOrders(ctx, from, to, tableIds) : 0;
    // A giver without tables causes no alert, yet the handover is still logged and answers 0
    // tables.
    if (tables.length > 0) {
      const title = moving
        ? english('notifications.notice.tables_handed_over')
        : english('notifications.notice.covering_tables', { count: String(tables.length) });
      alertUsers(ctx, [to], { kind: 'assignment', priority: 'high', title, body: namesOf(tables) });
    }
    moveReadyCalls(ctx);
    const detail = { to, mode, tables: tableIds, orders };
    logWaiter(ctx, 'info', 'assignments.handed_over', { user_id: from, detail });
    pushTo(ctx, [from, to], 'assignments');
    audit(ctx, 'waiter.handed_over', 'user', from, null, detail);
    return { tables: tables.length, orders };
  });
}

/**
 * Takes live orders that are both at these tables and the giver's own. A colleague's order at the
 * same table stays with the colleague, and a takeaway order, having no table, stays with the
 * giver. The unary plus in the query keeps SQLite from using an index on that column, which leaves
 * the choice of index to the LIVE condition.
 */
function moveOrders(ctx: ServiceContext, from: number, to: number, tableIds: number[]): number {
  const orders = ctx.db
    .prepare<{ id: number }>(
      `SELECT id FROM restaurant_orders o
       WHERE ${LIVE} AND +waiter_id = ? AND +table_id IN (SELECT value FROM json_each(?))`,
    )
    .all(from, JSON.stringify(tableIds));
  // Like a change of status, this reaches other devices with the next synced write of the order.
  for (const { id } of orders)
    updateRow(ctx, 'restaurant_orders', id, { waiter_id: to, updated_at: new Date() }, false);
  return orders.length;
}

function namesOf(tables: readonly NamedTable[]): string {
  return tables.map((table) => table.name).join(', ');
}
