import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow, insertRow, requireRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { invalid } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { parseJson } from '../../json.ts';
import { audit } from '../audit/audit.ts';
import { getConnection, hasCredentials, type WooConnection } from './connections.ts';
import type { WooJobKind, WooJobRow } from './records.ts';

/** The job queue of each connection. At most one waiting job carries a given dedupe key. */

export const MAX_ATTEMPTS = 8;
const HOUR = 3_600_000;
const LONGEST_ERROR = 500;

type StoredJob = Tables['woo_jobs'];
export type WooJob = Omit<StoredJob, 'payload_json' | 'kind'> & { kind: WooJobKind; payload: unknown };

export type NewJob = {
  kind: WooJobKind;
  entity?: 'product' | 'order' | 'customer';
  local_id?: number;
  remote_id?: number;
  payload?: unknown;
  dedupe_key?: string;
  delay_ms?: number;
};

type RecordKind = Exclude<WooJobKind, 'full' | 'incremental' | 'push_stock'>;

/** The job of one record: a push names the till's id and a pull the store's. The kind keeps their keys apart. */
export function recordJob(kind: RecordKind, id: number): NewJob {
  const [direction, entity] = kind.split('_') as ['push' | 'pull', NonNullable<NewJob['entity']>];
  return { kind, entity, [direction === 'push' ? 'local_id' : 'remote_id']: id, dedupe_key: `${kind}:${id}` };
}

const fromNow = (ms: number) => new Date(Date.now() + ms).toISOString();

export function waitingJob(ctx: ServiceContext, connectionId: number, key: string): StoredJob | undefined {
  return ctx.db
    .prepare<StoredJob>(
      `SELECT * FROM woo_jobs WHERE connection_id = ? AND dedupe_key = ? AND status = 'queued'`,
    )
    .get(connectionId, key);
}

/** Returns the id of the job that stands for the work. One that already waits only takes the newer payload. */
export function enqueue(
  ctx: ServiceContext,
  connection_id: number,
  { payload, delay_ms = 0, ...job }: NewJob,
): number {
  const payload_json = payload === undefined ? null : JSON.stringify(payload);
  const waiting = job.dedupe_key && waitingJob(ctx, connection_id, job.dedupe_key);
  if (waiting) {
    if (payload_json) updateRow(ctx, 'woo_jobs', waiting.id, { payload_json }, false);
    return waiting.id;
  }
  const row = { ...job, connection_id, payload_json, next_attempt_at: fromNow(delay_ms), created_at: now() };
  return insertRow(ctx, 'woo_jobs', row, false);
}

/**
 * Queues a scheduled or nudged pass in the place of a stopped one. After a pass was refused, none is queued for an hour
 * unless the connection was changed: with wrong keys, the store's host would otherwise lock the shop out. One that has
 * given up on a website that was away is followed at once.
 */
export function queueAutomaticPass(
  ctx: ServiceContext,
  connection: WooConnection,
  kind: 'full' | 'incremental',
): void {
  if (waitingJob(ctx, connection.id, kind)) return;
  const stopped = `FROM woo_jobs WHERE connection_id = ? AND status = 'dead' AND kind = ?`;
  const refused = ctx.db
    .prepare(`SELECT 1 ${stopped} AND attempts < ? AND finished_at > MAX(?, ?)`)
    .get(connection.id, kind, MAX_ATTEMPTS, fromNow(-HOUR), connection.updated_at);
  if (refused) return;
  ctx.db.transaction(() => {
    ctx.db.prepare(`DELETE ${stopped}`).run(connection.id, kind);
    enqueue(ctx, connection.id, { kind, dedupe_key: kind });
  });
}

export function requestPass(
  ctx: ServiceContext,
  { id, mode }: ChannelData<'woo.syncNow'>,
): { job_id: number } {
  if (!hasCredentials(getConnection(ctx, id))) throw invalid(msg('errors.woo.add_api_keys_first'));
  return ctx.db.transaction(() => {
    const job_id = enqueue(ctx, id, { kind: mode, dedupe_key: mode });
    // One that has failed may wait for up to an hour, though the website is back by now.
    updateRow(ctx, 'woo_jobs', job_id, { next_attempt_at: now() }, false);
    audit(ctx, 'woo.sync_requested', 'woo_connection', id, null, { mode });
    return { job_id };
  });
}

const JOB_OF_RECORD =
  'SELECT 1 FROM woo_jobs WHERE connection_id = ? AND kind = ? AND local_id IS ? AND remote_id IS ?';

/** Whether this record has a job that is still to run, or to end. */
export function hasOpenJob(ctx: ServiceContext, connectionId: number, job: NewJob): boolean {
  const open = ctx.db
    .prepare(`${JOB_OF_RECORD} AND status IN ('queued', 'running')`)
    .get(connectionId, job.kind, job.local_id, job.remote_id);
  return open !== undefined;
}

/** Whether this record's job has already stopped for this reason, or for any, or was set aside. */
export function hasStoppedWith(
  ctx: ServiceContext,
  connectionId: number,
  job: NewJob,
  error?: string,
): boolean {
  const stopped = ctx.db
    .prepare(`${JOB_OF_RECORD} AND status IN ('dead', 'discarded') AND last_error = IFNULL(?, last_error)`)
    .get(connectionId, job.kind, job.local_id, job.remote_id, error?.slice(0, LONGEST_ERROR));
  return stopped !== undefined;
}

/** Marks due jobs as running and hands them out: orders first, then stock, then the rest, each oldest first. */
export function claimDue(
  ctx: ServiceContext,
  connectionId: number,
  limit = 25,
  without?: WooJobKind,
): WooJob[] {
  return ctx.db.transaction(() => {
    const claimed = { status: 'running', started_at: now() };
    const due = ctx.db
      .prepare<StoredJob & { kind: WooJobKind }>(
        `SELECT * FROM woo_jobs WHERE connection_id = ? AND status = 'queued' AND next_attempt_at <= ? AND kind IS NOT ?
         ORDER BY CASE kind WHEN 'pull_order' THEN 0 WHEN 'push_stock' THEN 1 ELSE 2 END, id LIMIT ?`,
      )
      .all(connectionId, claimed.started_at, without, limit);
    for (const { id } of due) updateRow(ctx, 'woo_jobs', id, claimed, false);
    return due.map(({ payload_json, ...job }) => ({ ...job, ...claimed, payload: parseJson(payload_json) }));
  });
}

/** The payload goes: a webhook's body holds a customer's name and address. */
export function completeJob(ctx: ServiceContext, id: number): void {
  ctx.db
    .prepare(
      `UPDATE woo_jobs SET status = 'done', finished_at = ?, last_error = NULL, dedupe_key = NULL, payload_json = NULL
       WHERE id = ? AND status = 'running'`,
    )
    .run(now(), id);
}

export function backoffMs(attempt: number, random = Math.random): number {
  const base = Math.min(30_000 * 2 ** (Math.max(attempt, 1) - 1), HOUR);
  return Math.round(base * (0.8 + 0.4 * random()));
}

/** A job that was discarded with its connection while it ran stays discarded. */
export function failJob(
  ctx: ServiceContext,
  id: number,
  error: string,
  retryable: boolean,
  random = Math.random,
): 'queued' | 'dead' {
  const job = findRow(ctx, 'woo_jobs', id);
  if (job?.status !== 'running') return 'dead';
  const attempts = job.attempts + 1;
  const failure = { attempts, last_error: error.slice(0, LONGEST_ERROR) };
  if (retryable && attempts < MAX_ATTEMPTS) {
    requeue(ctx, { ...job, ...failure, next_attempt_at: fromNow(backoffMs(attempts, random)) });
    return 'queued';
  }
  const dead = { status: 'dead', next_attempt_at: now(), finished_at: now(), dedupe_key: null };
  updateRow(ctx, 'woo_jobs', id, { ...failure, ...dead }, false);
  return 'dead';
}

/** A job that was queued under the same key meanwhile is merged into this one, so the back-off holds for both. */
function requeue(ctx: ServiceContext, { id, ...job }: StoredJob): void {
  ctx.db.transaction(() => {
    const twin = job.dedupe_key ? waitingJob(ctx, job.connection_id, job.dedupe_key) : undefined;
    if (twin) ctx.db.prepare('DELETE FROM woo_jobs WHERE id = ?').run(twin.id);
    const payload_json = twin?.payload_json ?? job.payload_json;
    updateRow(ctx, 'woo_jobs', id, { ...job, payload_json, status: 'queued', finished_at: null }, false);
  });
}

/** Queues the jobs that the program's last run left running. The interruption is not counted as a failure. */
export function recoverStale(ctx: ServiceContext): number {
  const running = ctx.db
    .prepare<StoredJob>(`SELECT * FROM woo_jobs WHERE status = 'running' ORDER BY id DESC`)
    .all();
  for (const job of running) requeue(ctx, job);
  return running.length;
}

const PARTNER =
  'SELECT local_id FROM woo_links WHERE connection_id = j.connection_id AND entity = j.entity AND remote_id = j.remote_id';

export function listJobs(ctx: ServiceContext, { id, status }: ChannelData<'woo.jobs'>): WooJobRow[] {
  return ctx.db
    .prepare<WooJobRow>(
      `SELECT id, connection_id, kind, entity, local_id, remote_id, status, attempts, next_attempt_at, last_error,
         created_at, finished_at,
         (SELECT name FROM products WHERE entity = 'product' AND id = IFNULL(j.local_id, (${PARTNER}))
          UNION ALL SELECT name FROM customers WHERE entity = 'customer' AND id = IFNULL(j.local_id, (${PARTNER}))) AS name
       FROM woo_jobs j WHERE connection_id = ? ${status ? 'AND status = ?' : ''} ORDER BY id DESC LIMIT 100`,
    )
    .all(id, ...(status ? [status] : []));
}

const RETRY_DEAD = `UPDATE woo_jobs SET status = 'queued', attempts = 0, next_attempt_at = ?, finished_at = NULL
  WHERE status = 'dead'`;

export function retryJob(ctx: ServiceContext, { job_id }: { job_id: number }): void {
  ctx.db.transaction(() => {
    requireRow(ctx, 'woo_jobs', job_id, msg('errors.missing.sync_job'));
    const { changes } = ctx.db.prepare(`${RETRY_DEAD} AND id = ?`).run(now(), job_id);
    if (changes === 0) throw invalid(msg('errors.woo.only_job_stopped_tried_again'));
    audit(ctx, 'woo.job_retried', 'woo_job', job_id);
  });
}

export function retryAllDead(ctx: ServiceContext, { id }: { id: number }): { retried: number } {
  return ctx.db.transaction(() => {
    getConnection(ctx, id);
    const count = ctx.db.prepare(`${RETRY_DEAD} AND connection_id = ?`).run(now(), id).changes;
    if (count > 0) audit(ctx, 'woo.jobs_retried', 'woo_connection', id, null, { count });
    return { retried: count };
  });
}

export function discardJob(ctx: ServiceContext, { job_id }: { job_id: number }): void {
  ctx.db.transaction(() => {
    if (findRow(ctx, 'woo_jobs', job_id)?.status !== 'dead') {
      throw invalid(msg('errors.woo.only_job_stopped_set_aside'));
    }
    updateRow(
      ctx,
      'woo_jobs',
      job_id,
      { status: 'discarded', finished_at: now(), payload_json: null },
      false,
    );
    audit(ctx, 'woo.job_discarded', 'woo_job', job_id);
  });
}

export function pruneJobs(ctx: ServiceContext, keepDays = 14): number {
  return ctx.db
    .prepare(`DELETE FROM woo_jobs WHERE status = 'done' AND finished_at < ?`)
    .run(fromNow(-keepDays * 24 * HOUR)).changes;
}
