import { setTimeout } from 'node:timers/promises';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { english } from '../../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../../context.ts';
import { AppError, requireUser } from '../../../errors.ts';
import type { AreaHandlers } from '../../approvals/areas.ts';
import { type ApprovalGate, applies, gate, startApproval, workflowFor } from '../../approvals/engine.ts';
import { pendingFor, trail } from '../../approvals/requests.ts';
import { getSettings } from '../../settings/settings.ts';
import { findPerson } from '../../users/person.ts';
import { requireApprover } from '../../users/supervisors.ts';
import { assertRunnable, countHead, countVarianceValue } from './counts.ts';

const permission = 'inventory.adjust';

export const countArea: AreaHandlers = {
  permission,
  describe(ctx, id) {
    const count = countHead(ctx, id);
    return {
      reference: count.count_no,
      summary: english('finance.memo.count_corrects', { place: count.warehouse_name }),
      amount: countVarianceValue(ctx, id),
      requested_by: count.user_id ?? requireUser(ctx).id,
    };
  },
  afterwards(app, id, approver) {
    app.countRunner.start(id, approver.id, true);
  },
};

/** Caches the value that the checks will ask for, so that it and the first batch don't hold up the till together. */
export async function prepareVarianceValue(ctx: ServiceContext, id: number): Promise<void> {
  if (!workflowFor(ctx, 'stock_count') && !getSettings(ctx.db).inventory.count_approval_above) return;
  countVarianceValue(ctx, id);
  await setTimeout(1);
}

/** The workflow's gate. An approval covers only the value that was approved: a larger correction asks again. */
export function countGate(ctx: ServiceContext, id: number): ApprovalGate {
  // Nobody should be asked to approve a count that can't run.
  assertRunnable(ctx, id);
  const answer = gate(ctx, 'stock_count', id);
  if (answer.state !== 'approved' || countVarianceValue(ctx, id) <= answer.request.amount) return answer;
  const request = startApproval(ctx, 'stock_count', id);
  return request ? { state: 'pending', request } : { state: 'free' };
}

/** Refuses while the workflow wants an approval that is not there. Unlike the gate, it opens no request. */
export function assertNotAwaitingApproval(ctx: ServiceContext, id: number): void {
  if (!pendingFor(ctx, 'stock_count', id) && !applies(ctx, 'stock_count', id)) return;
  const newest = trail(ctx, 'stock_count', id);
  if (newest?.status === 'approved' && countVarianceValue(ctx, id) <= newest.amount) return;
  throw new AppError('in_approvals', msg('errors.inventory.count_needs_approval'), undefined, 409);
}

/** The supervisor who allows a correction above the shop's limit; null where the count needs none. */
export function requireSupervisor(
  ctx: ServiceContext,
  id: number,
  authorizedBy: number | null,
): number | null {
  const threshold = getSettings(ctx.db).inventory.count_approval_above ?? 0;
  const value = threshold > 0 ? countVarianceValue(ctx, id) : 0;
  if (value <= threshold) return null;
  const inactive = authorizedBy !== null && findPerson(ctx.db, authorizedBy)?.is_active !== 1;
  const messages = {
    needed: msg(
      inactive
        ? 'errors.inventory.approver_not_active_user'
        : 'errors.inventory.count_moves_more_stock_value_than',
    ),
    notAllowed: msg('errors.inventory.user_not_allowed_approve_stock'),
  };
  return requireApprover(ctx, permission, authorizedBy, messages, {
    details: inactive ? {} : { value, threshold },
  }).id;
}
