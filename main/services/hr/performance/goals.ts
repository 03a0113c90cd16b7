/*
 * Lists, saves and updates performance goals. The list is narrowed in SQL to the owners the caller
 * may see, and a single goal passes a check on its owner and supervisor before it is changed. What
 * a goal says and how far it has come are changed separately: saving replaces the content,
 * updating touches progress and status. Both write their audit entry in the same transaction as
 * the change.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { filters } from '../../../db/filters.ts';
import { insertRow, requireRow, updateRow } from '../../../db/rows.ts';
import type { Tables } from '../../../db/tables.ts';
import { requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { audit } from '../../audit/audit.ts';
import { assertVisible, ownerClause } from '../../users/visibility.ts';
import { forbidden, self, supervisorOf } from '../access.ts';
import { optionalDay, requirePerson } from '../input.ts';
import { manages } from './manages.ts';
import type { Goal } from './records.ts';

/** Open goals first, then by due date. */
export function listGoals(ctx: ServiceContext, filter: ChannelData<'performance.goals'> = {}): Goal[] {
  // The column names rely on the aliases g and w in the query below. The profile is joined with
  // LEFT JOIN, so a goal stays in reach even if its owner has no profile.
  const visible = ownerClause(ctx, 'performance', 'g.user_id', { also: ['w.supervisor_id'] });
  // Each condition is added together with its parameters, which keeps the placeholders and the
  // values in the same order.
  const { conditions, params, where } = filters();
  where(visible.sql, ...visible.params);
  if (filter.user_id) where('g.user_id = ?', filter.user_id);
  if (filter.status) where('g.status = ?', filter.status);
  // The comparison with 'open' is 0 for open goals and 1 for the rest, so open ones sort first.
  // Goals without a due date follow the dated ones, and equal dates put the newest first.
  return ctx.db
    .prepare<Goal>(
      `SELECT g.id, g.user_id, u.full_name, g.title, g.description, g.target, g.progress, g.unit, g.weight, g.due_date,
         g.status, s.full_name AS set_by_name, g.updated_at
       FROM performance_goals g JOIN users u ON u.id = g.user_id LEFT JOIN users s ON s.id = g.set_by
       LEFT JOIN worker_profiles w ON w.user_id = g.user_id AND w.deleted_at IS NULL
       WHERE g.deleted_at IS NULL AND ${conditions.join(' AND ')}
       ORDER BY g.status <> 'open', g.due_date NULLS LAST, g.id DESC`,
    )
    .all(...params);
}

/** An edit replaces everything but the status, the progress and who set the goal. */
export function saveGoal(ctx: ServiceContext, input: ChannelData<'performance.saveGoal'>): number {
  const actor = requireUser(ctx);
  const { user_id, title } = input;
  if (!self(ctx, user_id) && !manages(ctx, user_id)) throw forbidden();
  // A field that is not sent becomes null, or 1 for the weight, so an edit has to send the whole
  // goal. A target of 0 is kept, because ?? replaces only null and undefined.
  const values = {
    user_id,
    title,
    description: input.description || null,
    target: input.target ?? null,
    unit: input.unit || null,
    weight: input.weight ?? 1,
    due_date: optionalDay(input.due_date, 'due_date'),
  };
  return ctx.db.transaction(() => {
    requirePerson(ctx, user_id);
    // The check above was about the person named in the input. This one is about the goal as
    // stored, which may belong to somebody else.
    if (input.id) updateRow(ctx, 'performance_goals', visibleGoal(ctx, input.id).id, values);
    const id = input.id ?? insertRow(ctx, 'performance_goals', { ...values, set_by: actor.id });
    audit(ctx, 'performance.goal_saved', 'performance_goal', id, null, { user_id, title });
    return id;
  });
}

export function updateGoal(
  ctx: ServiceContext,
  { id, progress, status }: ChannelData<'performance.updateGoal'>,
): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    // The owner is taken from the stored goal, as the input names only the goal.
    const { user_id } = visibleGoal(ctx, id);
    // People may reopen their own goal, but somebody else says how it ended.
    if (status && status !== 'open' && self(ctx, user_id) && !manages(ctx, user_id)) throw forbidden();
    // Progress may be set to 0, hence the test against undefined. Whatever is not sent is left out
    // altogether, since updateRow would store undefined as NULL.
    const values = { ...(progress !== undefined && { progress }), ...(status && { status }) };
    updateRow(ctx, 'performance_goals', id, values);
    audit(ctx, 'performance.goal_updated', 'performance_goal', id, null, values);
  });
}

/**
 * Fetches a goal for changing it. The check is given the owner and the owner's supervisor, the
 * same two people by whom the list is narrowed.
 */
function visibleGoal(ctx: ServiceContext, id: number): Tables['performance_goals'] {
  const goal = requireRow(ctx, 'performance_goals', id, msg('errors.missing.goal'));
  assertVisible(ctx, 'performance', [goal.user_id, supervisorOf(ctx, goal.user_id)]);
  return goal;
}
