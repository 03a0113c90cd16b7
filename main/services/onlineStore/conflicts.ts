/*
 * Keeps the questions a person has to settle about a product here and its counterpart in the
 * store, as rows of woo_conflicts. Rows with entity 'product' carry differing fields, and rows
 * with entity 'variation' ask about variants. resolveConflict closes a row and queues the job that
 * follows from the choice in one transaction. For a product conflict, hasOpenConflict then stops
 * matching that row and hasPendingDecision takes over, finding the job by its dedupe key until it
 * is no longer queued or running.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, requireRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { invalid } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { parseJson } from '../../json.ts';
import { audit } from '../audit/audit.ts';
import { enqueue } from './queue.ts';
import type { ConflictField, WooConflict } from './records.ts';

type NewConflict = {
  local_id: number;
  remote_id: number;
  label: string;
  fields: ConflictField[];
  remote: unknown;
};

/**
 * Starts at FROM so that each caller can put its own SELECT in front and add conditions behind.
 * The connection id is bound first, then the local id.
 */
const OPEN = `FROM woo_conflicts WHERE connection_id = ? AND status = 'open' AND entity = 'product' AND local_id = ?`;

/**
 * resolveConflict writes this key and hasPendingDecision looks it up, so both must build it here.
 * Product 7 gives 'resolve:7'.
 */
const decisionKey = (productId: number) => `resolve:${productId}`;

/** Opens a conflict for a pair of products, or refreshes the one that is open. */
export function openConflict(
  ctx: ServiceContext,
  connection_id: number,
  { local_id, remote_id, label, fields, remote }: NewConflict,
): void {
  // A settled row doesn't match, so a later disagreement over the same pair gets a new row and the
  // old choice is kept.
  const open = ctx.db
    .prepare<{ id: number }>(`SELECT id ${OPEN} AND remote_id = ?`)
    .get(connection_id, local_id, remote_id);
  // The time is part of the refresh too: an open conflict that is met again carries the latest
  // time but keeps its id, and so its place in the list.
  const row = {
    label,
    fields_json: JSON.stringify(fields),
    remote_json: JSON.stringify(remote),
    created_at: now(),
  };
  if (open) updateRow(ctx, 'woo_conflicts', open.id, row, false);
  else
    insertRow(ctx, 'woo_conflicts', { ...row, connection_id, entity: 'product', local_id, remote_id }, false);
}

type Goods = { local_id: number; remote_id: number };

/**
 * Asks once how the store is to sell a product that has variants here and none there. Its fields go on meanwhile. Returns
 * whether the question is new.
 */
export function askForVariants(
  ctx: ServiceContext,
  connection_id: number,
  { local_id, remote_id, label }: Goods & { label: string },
): boolean {
  // The order of these keys matters: their values are bound by position to the four placeholders
  // below.
  const pair = { connection_id, entity: 'variation', local_id, remote_id };
  // Status is left out on purpose of the lookup: a question already answered counts as asked and
  // isn't put again.
  const asked = ctx.db
    .prepare(
      'SELECT 1 FROM woo_conflicts WHERE connection_id = ? AND entity = ? AND local_id = ? AND remote_id = ?',
    )
    .get(...Object.values(pair));
  const row = { ...pair, label, fields_json: '[]', created_at: now() };
  if (!asked) insertRow(ctx, 'woo_conflicts', row, false);
  return !asked;
}

/** For a product that somebody has given variants there meanwhile. */
export function dropQuestionForVariants(
  { db }: ServiceContext,
  connectionId: number,
  { local_id, remote_id }: Goods,
): void {
  db.prepare(
    `DELETE FROM woo_conflicts WHERE connection_id = ? AND entity = 'variation' AND local_id = ? AND remote_id = ?
     AND status = 'open'`,
  ).run(connectionId, local_id, remote_id);
}

export function hasOpenConflict(ctx: ServiceContext, connectionId: number, productId: number): boolean {
  return ctx.db.prepare(`SELECT 1 ${OPEN}`).get(connectionId, productId) !== undefined;
}

/** Whether somebody has chosen a side and the job that carries it out has not finished. */
export function hasPendingDecision(ctx: ServiceContext, connectionId: number, productId: number): boolean {
  const job = ctx.db
    .prepare(
      `SELECT 1 FROM woo_jobs WHERE connection_id = ? AND status IN ('queued', 'running') AND dedupe_key = ?`,
    )
    .get(connectionId, decisionKey(productId));
  return job !== undefined;
}

export function listConflicts(
  ctx: ServiceContext,
  { id, status = 'open' }: ChannelData<'woo.conflicts'>,
): WooConflict[] {
  return ctx.db
    .prepare<Tables['woo_conflicts']>(
      'SELECT * FROM woo_conflicts WHERE connection_id = ? AND status = ? ORDER BY id DESC LIMIT 200',
    )
    .all(id, status)
    .map(({ fields_json, ...conflict }) => {
      // Anything that doesn't parse to an array is listed as a conflict without fields, so one bad
      // row can't break the list.
      const fields = parseJson(fields_json);
      return { ...conflict, fields: Array.isArray(fields) ? fields : [] };
    });
}

/** Records the choice and queues the job that carries it out. */
export function resolveConflict(
  ctx: ServiceContext,
  { conflict_id, keep }: ChannelData<'woo.resolveConflict'>,
): void {
  // The early returns below still keep the choice and its audit entry; they only skip the job.
  ctx.db.transaction(() => {
    const conflict = requireRow(ctx, 'woo_conflicts', conflict_id, msg('errors.missing.conflict'));
    if (conflict.status !== 'open') throw invalid(msg('errors.woo.conflict_already_been_settled'));
    const resolved = { status: 'resolved', resolution: keep, resolved_by: ctx.user?.id, resolved_at: now() };
    updateRow(ctx, 'woo_conflicts', conflict_id, resolved, false);
    audit(ctx, 'woo.conflict_resolved', 'woo_conflict', conflict_id, null, { resolution: keep });
    const { entity, local_id, remote_id } = conflict;
    if (!local_id || !remote_id) return;
    if (entity === 'variation') {
      // Any other choice needs no job. The resolved row is itself the answer, since askForVariants
      // goes on finding it.
      if (keep !== 'core') return;
      const job = { kind: 'push_product', entity: 'product', local_id, remote_id } as const;
      // A key apart from decisionKey, so hasPendingDecision doesn't report this job.
      const dedupe_key = `variants:${local_id}`;
      enqueue(ctx, conflict.connection_id, { ...job, payload: { by_variant: true }, dedupe_key });
      return;
    }
    if (entity !== 'product') return;
    // 'core' sends the product to the store, and any other choice fetches the store's.
    enqueue(ctx, conflict.connection_id, {
      kind: keep === 'core' ? 'push_product' : 'pull_product',
      entity,
      local_id,
      remote_id,
      payload: { keep },
      dedupe_key: decisionKey(local_id),
    });
  });
}
