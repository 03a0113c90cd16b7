/*
 * Reads approval requests and turns each stored row into an object with its levels, its steps and,
 * when somebody is signed in, a verdict on whether that person may decide it. Lists and single
 * requests take the same path through readRows and toRequest, so they carry the same fields. That
 * verdict also steers visibility: isInvolved lets whoever can decide a request follow it.
 * OVERSIGHT adds, for each area, who else may look.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { englishOf } from '../../../shared/i18n/english.ts';
import type { PermissionCode } from '../../../shared/permissions/catalog.ts';
import type { VisibilityEntityKey } from '../../../shared/permissions/visibilityEntities.ts';
import type { ApprovalArea, ApprovalLevel } from '../../../shared/settings/approvals.ts';
import type { ServiceContext } from '../../context.ts';
import type { SqlParam } from '../../db/driver.ts';
import type { Tables } from '../../db/tables.ts';
import { notFound } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { may } from '../../may.ts';
import { getSettings } from '../settings/settings.ts';
import { seesAll } from '../users/visibility.ts';
import { areaOf, hasArea } from './areas.ts';
import { blockedReason } from './deciders.ts';
import type { ApprovalRequest, ApprovalStep } from './records.ts';

type Oversight = {
  /** Whoever sees everybody's documents of this kind, or approves them, sees all their requests. */
  records?: VisibilityEntityKey;
  /** The trail tells what only some may know: a pay run's amount, why somebody is away. */
  trail?: PermissionCode;
};

/**
 * An area without `records` shows in the recent list only to the people involved. An area without
 * `trail` gets no extra check in trailFor.
 */
const OVERSIGHT: Record<ApprovalArea, Oversight> = {
  requisition: { records: 'requisition' },
  purchase_order: { records: 'purchase' },
  stock_issue: { records: 'stock' },
  stock_transfer: { records: 'stock' },
  stock_count: { records: 'stock' },
  leave_request: { trail: 'hr.view' },
  payroll_run: { trail: 'payroll.view' },
};

type Row = Tables['approval_requests'] & { requester_name: string | null };

/**
 * `rest` becomes part of the SQL text, so it must be fixed text from this module; values belong in
 * `params`, in the order of the placeholders. The left join keeps a request whose requester has no
 * user row, with a null name.
 */
function readRows(ctx: ServiceContext, rest: string, ...params: SqlParam[]): ApprovalRequest[] {
  return ctx.db
    .prepare<Row>(
      `SELECT r.*, u.full_name AS requester_name
       FROM approval_requests r LEFT JOIN users u ON u.id = r.requested_by WHERE ${rest}`,
    )
    .all(...params)
    .map((row) => toRequest(ctx, row));
}

function toRequest(ctx: ServiceContext, { levels_json, ...row }: Row): ApprovalRequest {
  // The workflow is read as it is set now, while the levels come from the request's own row.
  const workflow = getSettings(ctx.db).approval_workflows?.[row.area as ApprovalArea];
  const request: ApprovalRequest = {
    ...row,
    status: row.status as ApprovalRequest['status'],
    levels: parseLevels(levels_json),
    // Who needed two people and has only one left can switch that off, also for what waits already.
    distinct_approvers: row.distinct_approvers === 1 && workflow?.distinct_approvers !== false,
    steps: ctx.db
      .prepare<ApprovalStep>(
        `SELECT s.*, u.full_name AS user_name FROM approval_steps s LEFT JOIN users u ON u.id = s.user_id
         WHERE s.request_id = ? ORDER BY s.created_at, s.id`,
      )
      .all(row.id),
  };
  // Without a user, or in an area that hasArea does not know, `can_decide` stays undefined, which
  // the callers treat as no.
  if (!ctx.user || !hasArea(row.area)) return request;
  const reason = blockedReason(ctx.db, ctx.user, request);
  return { ...request, blocked_reason: reason && englishOf(reason), can_decide: reason === null };
}

/**
 * Unreadable JSON, or JSON that is not an array, gives no levels, so one bad row does not fail a
 * whole list.
 */
function parseLevels(json: string): ApprovalLevel[] {
  try {
    const levels: unknown = JSON.parse(json);
    return Array.isArray(levels) ? levels : [];
  } catch {
    return [];
  }
}

export function getRequest(ctx: ServiceContext, requestId: number): ApprovalRequest {
  const [request] = readRows(ctx, 'r.id = ? AND r.deleted_at IS NULL', requestId);
  if (!request) throw notFound(msg('errors.missing.approval_request'));
  return request;
}

export function pendingFor(ctx: ServiceContext, area: string, id: number): ApprovalRequest | null {
  const pending = `r.area = ? AND r.entity_id = ? AND r.status = 'pending' AND r.deleted_at IS NULL`;
  return readRows(ctx, pending, area, id)[0] ?? null;
}

/** The document's newest request, whatever became of it. Ids follow the order in which this computer heard of them. */
export function trail(ctx: ServiceContext, area: string, id: number): ApprovalRequest | null {
  const newest =
    'r.area = ? AND r.entity_id = ? AND r.deleted_at IS NULL ORDER BY r.created_at DESC, r.id DESC LIMIT 1';
  return readRows(ctx, newest, area, id)[0] ?? null;
}

export function trailFor(
  ctx: ServiceContext,
  { area, entity_id }: ChannelData<'approvals.trail'>,
): ApprovalRequest | null {
  // A hidden trail is answered with null, just like a document that was never sent.
  const request = trail(ctx, area, entity_id);
  const needed = OVERSIGHT[area].trail;
  if (!request || !needed || isInvolved(ctx, request) || may(ctx, needed)) return request;
  return null;
}

/** Read in slices: most of what waits may wait for others. */
const SLICE = 200;

export function listRequests(
  ctx: ServiceContext,
  { scope = 'waiting', limit = 200 }: ChannelData<'approvals.list'> = {},
): ApprovalRequest[] {
  // The id settles ties in time, so rows keep one order from slice to slice and OFFSET neither
  // repeats nor skips them.
  const wanted =
    scope === 'recent'
      ? 'r.deleted_at IS NULL ORDER BY r.updated_at DESC, r.id DESC'
      : `r.deleted_at IS NULL AND r.status = 'pending' ORDER BY r.created_at, r.id`;
  // hasArea has to come first: mayFollow destructures the area's OVERSIGHT entry and would throw
  // for an unknown area.
  const shown = (request: ApprovalRequest) =>
    hasArea(request.area) && (scope === 'waiting' ? request.can_decide : mayFollow(ctx, request));
  const kept: ApprovalRequest[] = [];
  // `can_decide` is worked out in code, so SQL cannot apply the limit. With 450 rows waiting, 60
  // of them for this person, and a limit of 200, it reads 200, 200 and 50, then stops at the short
  // slice.
  for (let from = 0; kept.length < limit; from += SLICE) {
    const slice = readRows(ctx, `${wanted} LIMIT ? OFFSET ?`, SLICE, from);
    kept.push(...slice.filter(shown));
    if (slice.length < SLICE) break;
  }
  return kept.slice(0, limit);
}

/**
 * Background work has no user and sees everything.
 */
function mayFollow(ctx: ServiceContext, request: ApprovalRequest): boolean {
  if (!ctx.user || isInvolved(ctx, request)) return true;
  const { records } = OVERSIGHT[request.area as ApprovalArea];
  return records !== undefined && (may(ctx, areaOf(request.area).permission) || seesAll(ctx, records));
}

function isInvolved({ user }: ServiceContext, request: ApprovalRequest): boolean {
  return Boolean(user?.is_super_admin || request.can_decide || request.requested_by === user?.id);
}
