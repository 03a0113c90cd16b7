/*
 * Keeps the assistant's drafts in ai_proposals and turns their rows into cards for a given user.
 * createProposal writes a row; the readers that return cards go through visibleRows, which limits
 * them to what the user may see, and then through toCard. What a row needs beyond its columns,
 * such as the approval right and the route, comes from its kind in BY_KIND at the time of reading,
 * so a card follows later changes of rights and modules.
 */
import { maySee } from '../../../may.ts';
/** The drafts that the assistant made, and their cards. They stay on this computer. */

import { msg } from '../../../../shared/i18n/descriptor.ts';
import { aiPreferences } from '../../../../shared/insights/preferences.ts';
import { isPlainObject } from '../../../../shared/settings/merge.ts';
import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';
import { now, uuid } from '../../../db/time.ts';
import { notFound, requireUser } from '../../../errors.ts';
import { parseJson } from '../../../json.ts';
import { pick } from '../../../pick.ts';
import { select } from '../../reports/query.ts';
import { type Sql, sql } from '../../reports/sql.ts';
import { enabledModules } from '../../settings/modules.ts';
import { getSettings } from '../../settings/settings.ts';
import type { DraftCard, DraftStatus } from '../records.ts';
import type { NewDraft } from '../tools/tool.ts';
import { BY_KIND } from './proposalTools.ts';

export type Proposal = Tables['ai_proposals'] & { status: DraftStatus };
/** The answer during which a draft is made. */
export type ProposalSource = { conversationId: number; messageId: number };

const DAY = 86_400_000;

/**
 * Lines, evidence and check share one JSON column, which detailsOf reads back. The expiry is fixed
 * here from the setting, so changing the setting later does not move existing drafts: 7 days would
 * add 7 × 86,400,000 ms.
 */
export function createProposal(ctx: ServiceContext, draft: NewDraft, source: ProposalSource): number {
  const { kind, title, payload, rationale, lines, evidence, check = {} } = draft;
  const days = aiPreferences(getSettings(ctx.db).ai).proposal_expiry_days;
  const at = now();
  return ctx.db
    .prepare<{ id: number }>(
      `INSERT INTO ai_proposals (uuid, branch_id, conversation_id, message_id, kind, title, payload_json, rationale,
         evidence_json, created_by_user_id, expires_at, created_at, updated_at)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?) RETURNING id`,
    )
    .get(
      uuid(),
      ctx.branchId,
      source.conversationId,
      source.messageId,
      kind,
      title.slice(0, 200),
      JSON.stringify(payload),
      rationale,
      JSON.stringify({ lines, evidence, check }),
      requireUser(ctx).id,
      new Date(Date.now() + days * DAY).toISOString(),
      at,
      at,
    )!.id;
}

/**
 * Needs the kind's module, the ai_intelligence module and both rights: to approve drafts, and to
 * do what this kind does. An unknown kind or a missing user gives false, not an error.
 */
export function canApprove(ctx: ServiceContext, kindKey: string): boolean {
  const kind = BY_KIND.get(kindKey);
  if (!kind || !ctx.user) return false;
  const modules = enabledModules(ctx.db);
  return (
    modules[kind.module] &&
    modules.ai_intelligence &&
    maySee(ctx, 'ai.proposals.approve') &&
    maySee(ctx, kind.permission)
  );
}

export function proposalCard(ctx: ServiceContext, id: number): DraftCard {
  const [row] = visibleRows(ctx, sql`p.id = ${id}`);
  // A draft that the user may not see ends here too, so the answer does not reveal that it exists.
  if (!row) throw notFound(msg('errors.ai.proposal_not_found'));
  return toCard(ctx, row);
}

/** Waiting drafts first, then the newest. */
export function listProposals(
  ctx: ServiceContext,
  { status = 'all' }: { status?: DraftStatus | 'all' },
): DraftCard[] {
  const wanted = status === 'all' ? sql`TRUE` : sql`p.status = ${status}`;
  // The comparison is 1 for drafts and 0 for the rest, so DESC puts drafts on top. The ordering
  // can travel in the condition because visibleRows puts that last in its query.
  const rows = visibleRows(ctx, sql`${wanted} ORDER BY p.status = 'draft' DESC, p.id DESC LIMIT 100`);
  return rows.map((row) => toCard(ctx, row));
}

export function proposalsByMessage(
  ctx: ServiceContext,
  conversationId: number,
): Map<number | null, DraftCard[]> {
  // Ordered by id, and grouping keeps that order, so the cards of a message stand as they were
  // made.
  const rows = visibleRows(ctx, sql`p.conversation_id = ${conversationId} ORDER BY p.id`);
  const groups = Map.groupBy(rows, (row) => row.message_id);
  return new Map([...groups].map(([messageId, group]) => [messageId, group.map((row) => toCard(ctx, row))]));
}

/**
 * Counts the drafts of all users. One past its expiry is left out even while its status still says
 * draft.
 */
export function waitingCount({ db }: ServiceContext): number {
  return db
    .prepare<{ count: number }>(
      `SELECT COUNT(*) AS count FROM ai_proposals WHERE status = 'draft' AND expires_at > ?`,
    )
    .get(now())!.count;
}

export function detailsOf({
  evidence_json,
}: Proposal): Partial<Pick<NewDraft, 'lines' | 'evidence' | 'check'>> {
  const details = parseJson(evidence_json);
  // Stored JSON that is not an object gives no details, and toCard then falls back to empty lists.
  return isPlainObject(details) ? details : {};
}

type NamedProposal = Proposal & Pick<DraftCard, 'created_by_name' | 'decided_by_name'>;

/** Approvers see every draft; others see those of their own questions. */
function visibleRows(ctx: ServiceContext, condition: Sql): NamedProposal[] {
  const { id } = requireUser(ctx);
  // The user's limit is joined by AND to whatever the caller asks for, so no condition passed in
  // as a plain test can widen it.
  const visible = maySee(ctx, 'ai.proposals.approve') ? sql`TRUE` : sql`p.created_by_user_id = ${id}`;
  // Left joins, because an undecided draft has no decider and would otherwise drop out of the
  // result.
  return select<NamedProposal>(
    ctx,
    sql`SELECT p.*, maker.full_name AS created_by_name, decider.full_name AS decided_by_name FROM ai_proposals p
    LEFT JOIN users maker ON maker.id = p.created_by_user_id LEFT JOIN users decider ON decider.id = p.decided_by_user_id
    WHERE ${visible} AND ${condition}`,
  );
}

/**
 * A kind that BY_KIND does not know still gets a card, with the route "/" and no approval.
 */
function toCard(ctx: ServiceContext, row: NamedProposal): DraftCard {
  const { lines = [], evidence = [] } = detailsOf(row);
  return {
    ...pick(row, ['id', 'kind', 'title', 'rationale', 'status', 'result_ref', 'error']),
    ...pick(row, ['decided_at', 'expires_at', 'created_at', 'created_by_name', 'decided_by_name']),
    lines,
    evidence,
    route: BY_KIND.get(row.kind)?.route ?? '/',
    can_approve: row.status === 'draft' && canApprove(ctx, row.kind),
  };
}
