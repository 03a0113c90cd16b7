import { addMonths } from '../../../shared/days.ts';
import { fashionStageLabel } from '../../../shared/fashion/labels.ts';
import { DEFAULT_FASHION_STAGES } from '../../../shared/fashion/stages.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { roundHalfUp } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { fashionOf } from '../atelier/settings.ts';
import { audit } from '../audit/audit.ts';
import { documentTranslator } from '../i18n/translatorFor.ts';
import { beginningOf, today } from '../settings/clock.ts';
import { checkedCost } from './checkedCost.ts';
import type { PieceRate, WorkerTask } from './records.ts';
import { addLabour, getTask } from './tasks.ts';

export function listPieceRates(ctx: ServiceContext): PieceRate[] {
  return ctx.db
    .prepare<PieceRate>(
      `SELECT id, stage, NULLIF(garment_type, '') AS garment_type, rate FROM piece_rates
       WHERE deleted_at IS NULL ORDER BY stage, garment_type COLLATE NOCASE, id`,
    )
    .all();
}

export function savePieceRate(ctx: ServiceContext, input: ChannelData<'workforce.savePieceRate'>): number {
  requireUser(ctx);
  const { id } = input;
  return ctx.db.transaction(() => {
    if (id) requireRow(ctx, 'piece_rates', id, msg('errors.missing.piece_rate'));
    if (id && input.remove) {
      updateRow(ctx, 'piece_rates', id, { deleted_at: now() });
      audit(ctx, 'workforce.piece_rate_removed', 'piece_rate', id);
      return id;
    }
    const rate = {
      stage: input.stage.trim(),
      garment_type: input.garment_type?.trim() || null,
      rate: Math.round(input.rate),
    };
    if (!rate.stage) throw invalid(msg('errors.workforce.which_stage'));
    if (input.rate < 0) throw invalid(msg('errors.workforce.rate_cannot_negative'));
    const taken = listPieceRates(ctx).some(
      (other) => other.id !== id && other.stage === rate.stage && other.garment_type === rate.garment_type,
    );
    if (taken) throw invalid(msg('errors.workforce.stage_already_rate_garment'));

    const savedId = id ?? insertRow(ctx, 'piece_rates', rate);
    if (id) updateRow(ctx, 'piece_rates', id, rate);
    else rateWaitingTasks(ctx, 'stage = ?', rate.stage);
    audit(ctx, 'workforce.piece_rate_saved', 'piece_rate', savedId, null, rate);
    return savedId;
  });
}

/**
 * Work that was given before its stage had a rate, in the house or in its bill, earns the first one, also if it is finished,
 * until a payroll has counted it. What was finished months ago was not meant to be paid by the piece.
 */
export function rateWaitingTasks(ctx: ServiceContext, which: string, value: string | number): void {
  const waiting = ctx.db
    .prepare<{ id: number }>(
      `SELECT id FROM worker_tasks WHERE ${which} AND rate = 0 AND status <> 'cancelled' AND payroll_run_id IS NULL
         AND deleted_at IS NULL AND COALESCE(finished_at, assigned_at) >= ?`,
    )
    .all(value, beginningOf(ctx, addMonths(today(ctx), -2)));
  for (const { id } of waiting) {
    const task = getTask(ctx, id);
    const rate = rateOf(ctx, task);
    const earnings = task.status === 'done' ? roundHalfUp(rate * task.pieces) : 0;
    if (rate > 0) updateRow(ctx, 'worker_tasks', id, { rate, earnings });
    addLabour(ctx, task, earnings);
  }
}

/** What a piece of a task earns, fixed when it is given. */
export function rateOf(
  ctx: ServiceContext,
  { batch_id, stage, garment, pieces }: Pick<WorkerTask, 'batch_id' | 'stage' | 'garment' | 'pieces'>,
): number {
  const rate = batchRate(ctx, batch_id, stage) ?? rateFor(ctx, stage, garment ?? '');
  checkedCost(rate * pieces);
  return rate;
}

/** The garment's own rate (spelt exactly so, or else in any letter case), then the house-wide rate, then 0. */
function rateFor(ctx: ServiceContext, stage: string, garment: string): number {
  const rates = listPieceRates(ctx).filter((rate) => rate.stage === stage);
  const name = garment.trim();
  const match =
    rates.find(({ garment_type }) => garment_type === name) ??
    rates.find(({ garment_type }) => garment_type?.toLowerCase() === name.toLowerCase()) ??
    rates.find(({ garment_type }) => garment_type === null);
  return match?.rate ?? 0;
}

/** What the batch's bill of materials pays for the stage, if it names the stage. */
function batchRate(ctx: ServiceContext, batchId: number | null, code: string): number | null {
  const isNamed = stageMatcher(ctx, code);
  const rates = ctx.db
    .prepare<{ stage: string; rate: number }>(
      'SELECT l.stage, l.rate FROM production_batches b JOIN bom_labour l ON l.bom_id = b.bom_id WHERE b.id = ?',
    )
    .all(batchId)
    .filter(({ stage }) => isNamed(stage));
  return rates.length > 0 ? rates.reduce((sum, { rate }) => sum + rate, 0) : null;
}

/** A bill names a stage by its code. Older ones may have the word that somebody typed for it. */
function stageMatcher(ctx: ServiceContext, code: string): (named: string) => boolean {
  const plain = (text: string) => text.trim().toLowerCase();
  const translator = documentTranslator(ctx.db);
  const stages = [...fashionOf(ctx).stages, ...DEFAULT_FASHION_STAGES];
  const codes = new Set(stages.map((stage) => plain(stage.code)));
  const words = stages
    .filter((stage) => stage.code === code)
    .flatMap((stage) => [stage.label, fashionStageLabel(translator, stage)].map(plain));
  return (named) =>
    plain(named) === plain(code) || (!codes.has(plain(named)) && words.includes(plain(named)));
}

/** What a bill pays for the pieces of a batch that nobody earned anything by making, stage by stage. */
export function unpaidLabour(ctx: ServiceContext, batchId: number, bomId: number, pieces: number): number {
  const paid = ctx.db
    .prepare<{ stage: string; pieces: number }>(
      `SELECT stage, SUM(pieces) AS pieces FROM worker_tasks
       WHERE batch_id = ? AND is_rework = 0 AND earnings > 0 AND deleted_at IS NULL GROUP BY stage`,
    )
    .all(batchId)
    .map((task) => ({ ...task, isNamed: stageMatcher(ctx, task.stage) }));
  const own = ctx.db
    .prepare<{ stage: string; rate: number }>('SELECT stage, rate FROM bom_labour WHERE bom_id = ?')
    .all(bomId);
  return (own.length > 0 ? own : houseRates(ctx)).reduce((sum, { stage, rate }) => {
    const made = paid.reduce((made, task) => made + (task.isNamed(stage) ? task.pieces : 0), 0);
    return sum + roundHalfUp(rate * Math.max(0, pieces - made));
  }, 0);
}

/** The rates for any garment. A bill without any of its own takes them. */
function houseRates(ctx: ServiceContext): PieceRate[] {
  return listPieceRates(ctx).filter(({ garment_type }) => !garment_type);
}

/** The labour of one piece at the rates for any garment. */
export function houseLabour(ctx: ServiceContext): number {
  return houseRates(ctx).reduce((sum, { rate }) => sum + rate, 0);
}
