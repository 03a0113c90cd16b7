/*
 * Binds the approval channels to the functions that answer them. Deciding alone has a wrapper,
 * because a last yes may start further work in the document's area.
 */
import type { AppContext } from '../../host/context.ts';
import { handle, serve } from '../../ipc/registry.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { areaOf } from './areas.ts';
import { eligibleApprovers } from './deciders.ts';
import { decide } from './engine.ts';
import type { ApprovalAnswers } from './records.ts';
import { listRequests, trailFor } from './requests.ts';

export function registerApprovalHandlers(): void {
  serve('approvals.list', {}, listRequests);
  serve('approvals.trail', {}, trailFor);
  handle('approvals.decide', {}, decideAndStart);
  serve('approvals.approvers', { permission: 'settings.manage' }, eligibleApprovers);
}

async function decideAndStart(
  app: AppContext,
  { id, ...decision }: ChannelData<'approvals.decide'>,
): Promise<ApprovalAnswers['approvals.decide']> {
  const ctx = app.serviceContext();
  const answer = decide(ctx, id, decision);
  const { area, entity_id } = answer.request;
  // `decide` has returned, so its transaction is over. An error from here reaches the caller
  // without undoing the decision.
  if (answer.finalized) await areaOf(area).afterwards?.(app, entity_id, ctx.user!);
  return answer;
}
