/** The log of end-of-day summaries. A run's messages are the outbox rows with the source "report_run" and its id. */

import type { ServiceContext } from '../../../context.ts';
import { findRow, insertRow, updateRow } from '../../../db/rows.ts';
import type { Tables } from '../../../db/tables.ts';
import { now } from '../../../db/time.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { parseJson } from '../../../json.ts';
import { maySee } from '../../../may.ts';
import type { OutboxRow } from '../../messages/records.ts';
import type { ReportRun, RunDelivery, RunStatus, RunSummary } from './records.ts';

type RunRow = Tables['report_runs'];
type RunMessage = Pick<OutboxRow, 'source_id' | 'status' | 'recipient' | 'channel' | 'last_error'>;

export type NewRun = Pick<
  ReportRun,
  'schedule_id' | 'report_key' | 'name' | 'period_from' | 'period_to' | 'status'
> &
  Partial<Pick<ReportRun, 'is_test' | 'checks' | 'summary' | 'error'>>;

/**
 * Flags and lists are turned into what the table holds: `is_test` as 1 or 0, missing checks as an
 * empty JSON list, a missing summary as null. Error text is cut to 1000 characters. The returned
 * id is what the run's outbox messages carry as their `source_id`.
 */
export function recordRun(ctx: ServiceContext, { is_test, checks, summary, error, ...run }: NewRun): number {
  const row = {
    ...run,
    is_test: is_test ? 1 : 0,
    checks_json: JSON.stringify(checks ?? []),
    summary_json: summary ? JSON.stringify(summary) : null,
    error: error?.slice(0, 1000) ?? null,
    created_at: now(),
  };
  return insertRow(ctx, 'report_runs', row, false);
}

export function setQueued(ctx: ServiceContext, runId: number, queued: number): void {
  updateRow(ctx, 'report_runs', runId, { queued }, false);
}

/**
 * Goes through the same step as the list, with a single row, so one run and many are read and
 * restricted alike.
 */
export function getRun(ctx: ServiceContext, id: number): ReportRun | undefined {
  const row = findRow(ctx, 'report_runs', id);
  return row && withDelivery(ctx, [row])[0];
}

/** Newest first. */
export function listRuns(
  ctx: ServiceContext,
  { schedule_id, limit }: ChannelData<'notifications.reportRuns'> = {},
): ReportRun[] {
  // The placeholder and its value hang on the same condition and must change together. The limit
  // is kept within 1 to 100: 500 becomes 100, 0 becomes 1, and none given means 20.
  const rows = ctx.db
    .prepare<RunRow>(
      `SELECT * FROM report_runs ${schedule_id ? 'WHERE schedule_id = ?' : ''} ORDER BY id DESC LIMIT ?`,
    )
    .all(...(schedule_id ? [schedule_id] : []), Math.min(100, Math.max(1, limit ?? 20)));
  return withDelivery(ctx, rows);
}

/**
 * Fetches the messages of all the given runs in one query. The ids travel as a single JSON
 * parameter that `json_each` unfolds, so the statement stays the same for any number of runs.
 */
function withDelivery(ctx: ServiceContext, rows: readonly RunRow[]): ReportRun[] {
  const messages = ctx.db
    .prepare<RunMessage>(
      `SELECT source_id, status, recipient, channel, last_error FROM notification_outbox
       WHERE source = 'report_run' AND source_id IN (SELECT value FROM json_each(?)) ORDER BY id`,
    )
    .all(JSON.stringify(rows.map(({ id }) => String(id))));
  // A Map does not match '7' with 7, so the key is made a number here to be found by `row.id`
  // below.
  const byRun = Map.groupBy(messages, ({ source_id }) => Number(source_id));
  // The raw JSON columns are taken out of the row, since `summary_json` would otherwise carry the
  // profit that `knownFigures` removes.
  return rows.map(({ checks_json, summary_json, ...row }) => {
    const checks = parseJson(checks_json);
    return {
      ...row,
      status: row.status as RunStatus,
      is_test: row.is_test === 1,
      checks: Array.isArray(checks) ? checks : [],
      summary: knownFigures(ctx, (parseJson(summary_json) ?? null) as RunSummary | null),
      delivery: delivery(byRun.get(row.id) ?? []),
    };
  });
}

/**
 * Somebody without the right to see profit still gets the summary, without its `net_profit`. The
 * stored run is not changed.
 */
function knownFigures(ctx: ServiceContext, summary: RunSummary | null): RunSummary | null {
  if (!summary || maySee(ctx, 'reports.profit')) return summary;
  const { net_profit: _, ...known } = summary;
  return known;
}

function delivery(messages: readonly RunMessage[]): RunDelivery {
  const sent = messages.filter(({ status }) => status === 'sent').length;
  const failed = messages.filter(({ status }) => status === 'failed').length;
  // A message still waiting is listed too if an earlier error is noted on it; one that was sent in
  // the end is not.
  const errors = messages.flatMap(({ status, recipient, channel, last_error: error }) =>
    error && status !== 'sent' ? { recipient, channel, error } : [],
  );
  // Whatever is neither sent nor failed counts as waiting: of 5 messages with 3 sent and 1 failed,
  // 1 is waiting.
  return { sent, waiting: messages.length - sent - failed, failed, errors };
}
