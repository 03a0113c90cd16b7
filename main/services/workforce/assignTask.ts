import { msg } from '../../../shared/i18n/descriptor.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { uuidOf } from '../../db/links.ts';
import { findRow, insertRow, updateRow } from '../../db/rows.ts';
import { asSameAct, nextTime } from '../../db/sameAct.ts';
import { now } from '../../db/time.ts';
import { AppError, invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { requireMoment } from '../../moments.ts';
import { momentText } from '../atelier/reminders/orderVars.ts';
import { remindStaff } from '../atelier/reminders/send.ts';
import { fashionOf } from '../atelier/settings.ts';
import { audit } from '../audit/audit.ts';
import { rateOf } from './pieceRates.ts';
import type { WorkerTask } from './records.ts';
import { cancelTask, getTask, isWorkforceManager } from './tasks.ts';
import { openTaskCount } from './workers.ts';

/** The garment or batch that a task is for. A batch's `order_no` is its own number. */
type Work = { order_id: number | null; order_no: string; reference: string; garment: string; pieces: number };

/**
 * The rate is fixed now: later changes of the piece rates leave the task alone. Somebody gets the pieces that nobody has at
 * this stage yet. Everybody is paid for their own, so a manager is asked before some are given twice.
 */
export function assignTask(ctx: ServiceContext, input: ChannelData<'workforce.assign'>): WorkerTask {
  const user = requireUser(ctx);
  const { user_id, stage, line_id = null, batch_id = null } = input;
  if (!line_id === !batch_id) throw invalid(msg('errors.workforce.task_one_garment_one_batch'));
  const due_at = input.due_at ? requireMoment(input.due_at, 'due_at') : null;

  return ctx.db.transaction(() => {
    if (input.instead_of) handOver(ctx, input.instead_of, input.pieces);
    const worker = findRow(ctx, 'users', user_id);
    if (!worker?.is_active) throw notFound(msg('errors.missing.worker'));
    const { open, limit } = openTaskCount(ctx, user_id);
    const isFull = open >= limit;
    const work = line_id ? garmentWork(ctx, line_id) : batchWork(ctx, batch_id);
    const is_rework = input.is_rework === true;
    const given = is_rework ? [] : piecesGiven(ctx, input);
    const count = given.reduce((sum, one) => sum + one.pieces, 0);
    const left = tidyQuantity(work.pieces - count);
    const pieces = input.pieces ?? (left > 0 ? left : work.pieces);
    const isTooMany = !is_rework && pieces > left;
    if ((isFull || isTooMany) && !(input.override && isWorkforceManager(user))) {
      const planned = work.pieces;
      const names = given.map(({ full_name }) => full_name).join(', ');
      const refusal = isTooMany
        ? count > 0
          ? msg('errors.workforce.pieces_already_given', { names, given: tidyQuantity(count), planned })
          : msg('errors.workforce.more_than_planned', { planned })
        : msg('errors.workforce.full_name_already_open_tasks_open', {
            full_name: worker.full_name,
            open: String(open),
            limit: String(limit),
          });
      throw new AppError('over_assigned', refusal, { open, limit });
    }

    const rate = rateOf(ctx, { batch_id, stage, garment: work.garment, pieces });
    const uuid = line_id
      ? uuidOf(ctx.db, 'atelier_order_lines', line_id)
      : uuidOf(ctx.db, 'production_batches', batch_id!);
    const task = [uuid ?? '', 'task', stage, worker.uuid, String(pieces), String(is_rework)];
    // Two computers that give somebody the same work have given it once, and it is paid once.
    const id = asSameAct(ctx, nextTime(ctx.db, 'worker_tasks', task), () =>
      insertRow(ctx, 'worker_tasks', {
        order_id: work.order_id,
        line_id,
        batch_id,
        stage,
        user_id,
        status: 'assigned',
        assigned_at: now(),
        due_at,
        pieces,
        rate,
        is_rework,
      }),
    );
    if (isFull) audit(ctx, 'workforce.over_assigned', 'worker_task', id, null, { open, limit, by: user.id });

    const values = {
      stage: fashionOf(ctx).stages.find(({ code }) => code === stage)?.label ?? stage,
      work_order: work.reference,
      garment: work.garment,
      order_no: work.order_no,
      due: momentText(ctx, due_at, 'dateTime') ?? 'when you can',
      worker: worker.full_name,
    };
    remindStaff(ctx, 'task_assigned', [user_id], values, `task:${id}`, {
      entity: 'worker_task',
      entity_id: id,
    });
    audit(ctx, 'workforce.task_assigned', 'worker_task', id, null, {
      user_id,
      stage,
      reference: work.reference,
    });
    return getTask(ctx, id);
  });
}

/** Whoever gives up only some pieces keeps the others. */
function handOver(ctx: ServiceContext, id: number, pieces: number | null | undefined): void {
  const task = getTask(ctx, id);
  if (!pieces || pieces >= task.pieces) cancelTask(ctx, id);
  else updateRow(ctx, 'worker_tasks', id, { pieces: tidyQuantity(task.pieces - pieces) });
}

/** Who has been given how much of a stage, by name. Rework is paid beside it. */
function piecesGiven(
  ctx: ServiceContext,
  { stage, line_id, batch_id }: ChannelData<'workforce.assign'>,
): { full_name: string; pieces: number }[] {
  return ctx.db
    .prepare<{ full_name: string; pieces: number }>(
      `SELECT u.full_name, SUM(t.pieces) AS pieces FROM worker_tasks t JOIN users u ON u.id = t.user_id
       WHERE t.stage = ? AND ${line_id ? 't.line_id' : 't.batch_id'} = ? AND t.status <> 'cancelled'
         AND t.is_rework = 0 AND t.deleted_at IS NULL
       GROUP BY u.id ORDER BY u.full_name COLLATE NOCASE`,
    )
    .all(stage, line_id ?? batch_id);
}

function garmentWork(ctx: ServiceContext, lineId: number): Work {
  const work = ctx.db
    .prepare<Work>(
      `SELECT l.order_id, o.order_no, l.work_order_code AS reference, l.garment_type AS garment, l.quantity AS pieces
       FROM atelier_order_lines l JOIN atelier_orders o ON o.id = l.order_id WHERE l.id = ?`,
    )
    .get(lineId);
  if (!work) throw notFound(msg('errors.missing.garment'));
  return work;
}

function batchWork(ctx: ServiceContext, batchId: number | null): Work {
  const work = ctx.db
    .prepare<Work>(
      `SELECT NULL AS order_id, b.batch_no AS order_no, b.batch_no AS reference, p.name AS garment,
         b.planned_qty AS pieces
       FROM production_batches b JOIN products p ON p.id = b.product_id WHERE b.id = ? AND b.deleted_at IS NULL`,
    )
    .get(batchId);
  if (!work) throw notFound(msg('errors.missing.batch'));
  return work;
}
