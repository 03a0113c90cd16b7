/*
 * Lists worker tasks, sums them up as a workload for each person, and moves single tasks between
 * assigned, started, done and cancelled. Each change runs in one transaction that reads the task
 * first, checks its state, writes the row and leaves an audit entry. Finishing books the earnings
 * through `addLabour`, and a later correction books only the difference, so the labour cost of a
 * garment or batch follows what its tasks earn.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import { roundHalfUp } from '../../../shared/rounding.ts';
import type { ServiceContext, SessionUser } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import { findRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { AppError, invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { addLabourCost } from '../atelier/stages.ts';
import { audit } from '../audit/audit.ts';
import { beginningOf, endOf } from '../settings/clock.ts';
import { seesPayOf } from '../users/auditedPay.ts';
import { checkedCost } from './checkedCost.ts';
import type { WorkerTask, WorkloadEntry } from './records.ts';
import { listWorkers } from './workers.ts';

/**
 * A task may hang on a garment line or on a batch. The left joins keep it in either case, and
 * COALESCE takes the side that was found.
 */
const TASK_SELECT = `SELECT t.*, COALESCE(l.work_order_code, b.batch_no) AS reference,
    COALESCE(l.garment_type, p.name) AS garment, COALESCE(o.status, b.status) = 'cancelled' AS work_cancelled
  FROM worker_tasks t
  LEFT JOIN atelier_order_lines l ON l.id = t.line_id
  LEFT JOIN atelier_orders o ON o.id = t.order_id
  LEFT JOIN production_batches b ON b.id = t.batch_id
  LEFT JOIN products p ON p.id = b.product_id`;

/** The order of `idx_worker_tasks_list`. */
const TASK_ORDER = `t.status = 'done', t.due_at IS NULL, t.due_at, t.id DESC`;
/**
 * The cut falls at the end of the task order, so finished tasks drop out before unfinished ones.
 */
const LONGEST_LIST = 500;

/**
 * Unfinished tasks first, then by due time. A period goes by the finish, or the assignment of an unfinished task. What
 * others earn with theirs reads 0 for whoever may not know it.
 */
export function listTasks(ctx: ServiceContext, filter: ChannelData<'workforce.tasks'> = {}): WorkerTask[] {
  const { conditions, params, where } = filters('t.deleted_at IS NULL');
  // The plus keeps SQLite on the list's own index, instead of sorting all of one worker's tasks.
  if (filter.user_id) where('+t.user_id = ?', filter.user_id);
  if (filter.open) where(`t.status IN ('assigned', 'started')`);
  // Both bounds are whole days: `from` counts from its beginning and `to` up to its end, so the
  // same day in both gives that one day.
  if (filter.from) where('COALESCE(t.finished_at, t.assigned_at) >= ?', beginningOf(ctx, filter.from));
  if (filter.to) where('COALESCE(t.finished_at, t.assigned_at) < ?', endOf(ctx, filter.to));
  // The inner query picks and limits the ids before the other tables are joined. It is sorted
  // again outside because `IN` promises no order.
  return ctx.db
    .prepare<WorkerTask>(
      `${TASK_SELECT} WHERE t.id IN (
         SELECT t.id FROM worker_tasks t WHERE ${conditions.join(' AND ')} ORDER BY ${TASK_ORDER} LIMIT ${LONGEST_LIST})
       ORDER BY ${TASK_ORDER}`,
    )
    .all(...params)
    .map((task) => (seesPayOf(ctx, task.user_id) ? task : { ...task, rate: 0, earnings: 0 }));
}

/**
 * Groups the open tasks by person and then splits them: people whom `listWorkers` returns get an
 * entry even with no tasks, and others get one only while they hold some.
 */
export function workload(ctx: ServiceContext): WorkloadEntry[] {
  const tasksOf = Map.groupBy(listTasks(ctx, { open: true }), (task) => task.user_id);
  const present = listWorkers(ctx);
  const working = new Set(present.map(({ user_id }) => user_id));
  const left = [...tasksOf].filter(([user_id]) => !working.has(user_id));
  // The ids travel as one JSON array, so the statement stays the same for however many there are,
  // and an empty array finds no names.
  const names = new Map(
    ctx.db
      .prepare<{ id: number; full_name: string }>(
        'SELECT id, full_name FROM users WHERE id IN (SELECT value FROM json_each(?))',
      )
      .all(JSON.stringify(left.map(([id]) => id)))
      .map(({ id, full_name }) => [id, full_name]),
  );
  // With a limit of 0 and `full` set, a person who left is not shown as having room for more work.
  const orphaned = left.map(([user_id, tasks]) => ({
    user_id,
    full_name: names.get(user_id) ?? '—',
    role_name: null,
    clocked_in: null,
    open: tasks.length,
    limit: 0,
    full: true,
    has_left: true,
    tasks,
  }));
  // Somebody at the limit is already full: 5 open tasks of 5 count as full, 4 do not.
  const entries = present.map(({ user_id, full_name, role_name, job_role, max_open_tasks, clocked_in }) => {
    const tasks = tasksOf.get(user_id) ?? [];
    return {
      user_id,
      full_name,
      role_name: role_name ?? job_role,
      open: tasks.length,
      limit: max_open_tasks,
      full: tasks.length >= max_open_tasks,
      has_left: false,
      clocked_in,
      tasks,
    };
  });
  return [...orphaned, ...entries];
}

export function getTask(ctx: ServiceContext, id: number): WorkerTask {
  const task = ctx.db.prepare<WorkerTask>(`${TASK_SELECT} WHERE t.id = ? AND t.deleted_at IS NULL`).get(id);
  if (!task) throw notFound(msg('errors.missing.task'));
  return task;
}

/** A grant of the whole workforce group opens the channels, but does not make a manager. */
export function isWorkforceManager({ is_super_admin, permissions }: SessionUser): boolean {
  return is_super_admin || permissions.includes('workforce.manage') || permissions.includes('*');
}

/** Returns the id of a task that the user may start and finish: their own, or anybody's for a manager. */
export function ownTask(ctx: ServiceContext, id: number): number {
  // `startTask` and `finishTask` do not look at whose task it is, so this check has to come before
  // them. An unknown id fails in `getTask` as not found, before ownership is considered.
  const user = requireUser(ctx);
  if (getTask(ctx, id).user_id !== user.id && !isWorkforceManager(user)) {
    throw new AppError('forbidden', msg('errors.fashion.task_belongs_someone_else'), undefined, 403);
  }
  return id;
}

/**
 * The shared gate of start, finish and cancel: a done or cancelled task throws, which is what
 * stops a task from earning twice.
 */
function openTask(ctx: ServiceContext, id: number): WorkerTask {
  const task = getTask(ctx, id);
  if (task.status !== 'assigned' && task.status !== 'started')
    throw invalid(msg('errors.workforce.task_closed'));
  return task;
}

export function startTask(ctx: ServiceContext, id: number): WorkerTask {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    // A second start would overwrite `started_at`, from which `finishTask` counts the minutes.
    if (openTask(ctx, id).status === 'started') throw invalid(msg('errors.workforce.already_started'));
    updateRow(ctx, 'worker_tasks', id, { status: 'started', started_at: now() });
    audit(ctx, 'workforce.task_started', 'worker_task', id);
    return getTask(ctx, id);
  });
}

/** Fixes what the worker earned, and adds it to the labour cost of the garment or batch. */
export function finishTask(ctx: ServiceContext, id: number): WorkerTask {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    const task = openTask(ctx, id);
    // A task that was finished without being started counts its time from the assignment.
    const started_at = task.started_at ?? task.assigned_at;
    const finished_at = now();
    // A finish that lies before the start, as after the clock was set back, gives 0 and not
    // negative minutes.
    const minutes = Math.max(0, roundHalfUp((Date.parse(finished_at) - Date.parse(started_at)) / 60_000));
    // Pieces can be fractions, so the product is rounded: 2.5 pieces at 1 earn 3.
    const earnings = roundHalfUp(task.rate * task.pieces);
    updateRow(ctx, 'worker_tasks', id, { status: 'done', started_at, finished_at, minutes, earnings });
    addLabour(ctx, task, earnings);
    audit(ctx, 'workforce.task_done', 'worker_task', id, null, { minutes, earnings });
    return getTask(ctx, id);
  });
}

/**
 * An open task has no earnings booked yet, so there is no labour to take back here.
 */
export function cancelTask(ctx: ServiceContext, id: number): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    const { status } = openTask(ctx, id);
    updateRow(ctx, 'worker_tasks', id, { status: 'cancelled' });
    audit(ctx, 'workforce.task_cancelled', 'worker_task', id, { status }, { status: 'cancelled' });
  });
}

/** Somebody finished fewer pieces than their task had, or none. Whoever made more gets a task for the others. */
export function correctTask(ctx: ServiceContext, id: number, made: number): WorkerTask {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    const task = getTask(ctx, id);
    if (task.status !== 'done') throw invalid(msg('errors.workforce.task_closed'));
    // Once a payroll run holds the task, its amount is settled and must not change.
    if (task.payroll_run_id) throw invalid(msg('errors.workforce.adjustment_stays'));
    const pieces = tidyQuantity(made);
    if (pieces > task.pieces)
      throw invalid(msg('errors.workforce.more_than_planned', { planned: task.pieces }));
    const earnings = roundHalfUp(task.rate * pieces);
    // No pieces left means cancelled, with earnings of 0; the row then keeps its old piece count.
    // With some left the task stays done.
    updateRow(ctx, 'worker_tasks', id, pieces > 0 ? { pieces, earnings } : { status: 'cancelled', earnings });
    // Only the difference is booked: from 3 pieces to 2 at 1500, earnings fall from 4500 to 3000
    // and the labour cost changes by -1500.
    addLabour(ctx, task, earnings - task.earnings);
    const before = { pieces: task.pieces, earnings: task.earnings };
    audit(ctx, 'workforce.task_corrected', 'worker_task', id, before, { pieces, earnings });
    return getTask(ctx, id);
  });
}

export function addLabour(ctx: ServiceContext, { line_id, batch_id }: WorkerTask, earnings: number): void {
  if (line_id) addLabourCost(ctx, line_id, earnings);
  if (batch_id) addBatchLabour(ctx, batch_id, earnings);
}

/** A completed batch keeps the labour that was charged to its pieces. */
export function addBatchLabour(ctx: ServiceContext, batchId: number, amount: number): void {
  const batch = findRow(ctx, 'production_batches', batchId);
  // A missing batch or an amount of 0 writes nothing. `checkedCost` throws before the update if
  // the new sum is too large.
  if (batch && batch.status !== 'completed' && amount)
    updateRow(ctx, 'production_batches', batchId, { labour_cost: checkedCost(batch.labour_cost + amount) });
}
