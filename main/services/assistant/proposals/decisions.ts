/** How a draft ends: approved, failed, discarded or lapsed. Each is final. */

import { msg } from '../../../../shared/i18n/descriptor.ts';
import { english } from '../../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../../context.ts';
import type { NodeSqliteDriver } from '../../../db/driver.ts';
import { now } from '../../../db/time.ts';
import { AppError, notFound, requireUser } from '../../../errors.ts';
import type { AppContext } from '../../../host/context.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { parseJson } from '../../../json.ts';
import { audit } from '../../audit/audit.ts';
import { today } from '../../settings/clock.ts';
import { type CallChannel, ChannelRefused, channelCaller, isNotAllowed } from '../callChannel.ts';
import type { DraftCard } from '../records.ts';
import type { ProposalKind } from './kind.ts';
import { BY_KIND, schemaProblem } from './proposalTools.ts';
import { canApprove, detailsOf, type Proposal, proposalCard } from './store.ts';

/**
 * Kept per database, since ids from two databases may coincide. It lives in memory and is empty
 * after a restart, which is why `apply` also marks the row itself.
 */
const approvalsByDatabase = new WeakMap<NodeSqliteDriver, Set<number>>();

/** The drafts whose approval is running. No second approval, discard or expiry touches them. */
function approving({ db }: ServiceContext): Set<number> {
  const ids = approvalsByDatabase.get(db) ?? new Set();
  approvalsByDatabase.set(db, ids);
  return ids;
}

const notAllowed = () => new AppError('forbidden', msg('errors.ai.proposal_not_allowed'), undefined, 403);
/**
 * Gives a non-empty text even for an empty message or a thrown non-Error, because `apply` tells a
 * problem by its text being truthy.
 */
const wordsOf = (error: unknown) => (error instanceof Error && error.message) || 'failed';

/**
 * The gate for both approving and discarding: it returns a draft that is still undecided, has no
 * approval running and has time left, and throws otherwise.
 */
function openDraft(ctx: ServiceContext, id: number): Proposal {
  const draft = ctx.db.prepare<Proposal>('SELECT * FROM ai_proposals WHERE id = ?').get(id);
  if (!draft) throw notFound(msg('errors.ai.proposal_not_found'));
  // Comes before the expiry check, so a draft whose time runs out during its approval is not
  // marked expired underneath it.
  if (draft.status !== 'draft' || approving(ctx).has(id)) {
    throw new AppError('ai_proposal_decided', msg('errors.ai.proposal_decided'), undefined, 409);
  }
  // A draft that expires exactly now is over, as in `expireProposals`. The row is updated before
  // the throw, so it does not have to wait for that sweep.
  if (draft.expires_at <= now()) {
    ctx.db.prepare(`UPDATE ai_proposals SET status = 'expired', updated_at = ? WHERE id = ?`).run(now(), id);
    throw new AppError('ai_proposal_expired', msg('errors.ai.proposal_expired'), undefined, 409);
  }
  return draft;
}

type Outcome =
  | { status: 'approved'; result_ref: string | null }
  | { status: 'failed' | 'discarded'; error: string | null };

/** Runs the draft's channel as the approver. A draft that can't be applied is an answer, not a refusal. */
export async function approveProposal(
  app: AppContext,
  { id, before_count }: ChannelData<'ai.proposals.approve'>,
): Promise<DraftCard> {
  const ctx = app.serviceContext();
  const draft = openDraft(ctx, id);
  const kind = BY_KIND.get(draft.kind);
  if (!kind || !canApprove(ctx, draft.kind)) throw notAllowed();
  // Nothing is awaited between `openDraft` and this line, so two approvals of one draft cannot
  // both get past the gate.
  approving(ctx).add(id);
  try {
    // The id stays in the set until `decide` has written the row. If `apply` throws, `decide` is
    // skipped and the draft remains open.
    return decide(ctx, draft, await apply(ctx, channelCaller(app), kind, draft, { before_count }));
  } finally {
    // Also runs after a throw; otherwise the draft would stay blocked for as long as the process
    // lives.
    approving(ctx).delete(id);
  }
}

async function apply(
  ctx: ServiceContext,
  call: CallChannel,
  kind: ProposalKind,
  draft: Proposal,
  said: Pick<ChannelData<'ai.proposals.approve'>, 'before_count'>,
): Promise<Outcome> {
  const payload: object = parseJson(draft.payload_json) ?? {};
  // The first problem found wins. An open draft with `decided_at` set had an approval that started
  // and never reached its decision, so it fails here instead of running again. A `stale` that
  // rejects counts as a problem too, with its message as the reason.
  const problem =
    (draft.decided_at ? english('errors.ai.proposal_interrupted') : undefined) ??
    schemaProblem(kind, payload) ??
    (await kind.stale?.(call, detailsOf(draft).check ?? {}, payload, today(ctx)).catch(wordsOf));
  if (problem) return { status: 'failed', error: problem };

  // The channel commits by itself. This mark keeps a crash before the decision from letting it run a second time.
  const markStarted = ctx.db.prepare('UPDATE ai_proposals SET decided_at = ? WHERE id = ?');
  markStarted.run(now(), draft.id);
  try {
    const answer = await call(kind.channel, kind.asksBeforeCount ? { ...payload, ...said } : payload);
    return { status: 'approved', result_ref: kind.result?.(answer, payload) || null };
  } catch (error) {
    // Two errors leave the draft open: the channel's question about the count, and a missing
    // permission. For these the mark is cleared, or the next attempt would be taken for an
    // interrupted one. Any other error is returned as a final failure.
    const isQuestion = error instanceof ChannelRefused && error.code === 'before_count';
    if (!isQuestion && !isNotAllowed(error)) return { status: 'failed', error: wordsOf(error) };
    markStarted.run(null, draft.id);
    throw isQuestion
      ? new AppError('before_count', msg('errors.inventory.before_count'), error.details)
      : notAllowed();
  }
}

export function discardProposal(
  ctx: ServiceContext,
  { id, reason }: ChannelData<'ai.proposals.discard'>,
): DraftCard {
  const draft = openDraft(ctx, id);
  // Whoever asked for the draft may discard it without the right to approve it; others need that
  // right.
  if (draft.created_by_user_id !== requireUser(ctx).id && !canApprove(ctx, draft.kind)) throw notAllowed();
  return decide(ctx, draft, { status: 'discarded', error: reason || null });
}

function decide(ctx: ServiceContext, { id, kind }: Proposal, outcome: Outcome): DraftCard {
  const { status, result_ref, error } = { result_ref: null, error: null, ...outcome };
  const { action, ...details } = {
    approved: {
      action: 'ai.proposal.approved',
      proposal: id,
      channel: BY_KIND.get(kind)?.channel,
      result_ref,
    },
    failed: { action: 'ai.proposal.failed', error },
    discarded: { action: 'ai.proposal.discarded', reason: error },
  }[status];
  // The decision and its audit entry are written together or not at all.
  ctx.db.transaction(() => {
    const at = now();
    ctx.db
      .prepare(
        `UPDATE ai_proposals SET status = ?, decided_by_user_id = ?, decided_at = ?, result_ref = ?, error = ?,
           updated_at = ? WHERE id = ?`,
      )
      .run(status, requireUser(ctx).id, at, result_ref, error, at, id);
    audit(ctx, action, 'ai_proposals', id, null, { via: 'ai_proposal', kind, ...details });
  });
  return proposalCard(ctx, id);
}

/**
 * Returns how many drafts lapsed. The running approvals are passed as one JSON array, which
 * `json_each` unpacks into rows, so the statement stays the same for any number of ids; with none
 * running the array is empty and excludes nothing.
 */
export function expireProposals(ctx: ServiceContext): number {
  const at = now();
  return ctx.db
    .prepare(
      `UPDATE ai_proposals SET status = 'expired', updated_at = ?
       WHERE status = 'draft' AND expires_at <= ? AND id NOT IN (SELECT value FROM json_each(?))`,
    )
    .run(at, at, JSON.stringify([...approving(ctx)])).changes;
}
