import type { ReminderChannel, ReminderKey } from '../../../../shared/fashion/reminders.ts';
import type { TemplateValues } from '../../../../shared/fillTemplate.ts';
import type { ServiceContext } from '../../../context.ts';
import type { SqlParam } from '../../../db/driver.ts';
import { platform } from '../../../platform/platform.ts';
import { clientTemplates, remindClient, remindStaff, staffTemplates } from './send.ts';
import { enabledTemplates } from './templates.ts';

/**
 * The scan finds everything that is due again each minute. The dedupe keys of the outbox and of the notices are its
 * only memory, and they are tested in the same query, so what was sent before never leaves the database.
 */

export type Scan = {
  ctx: ServiceContext;
  /** The scan's moment as ISO text, in seconds since 1970, and as its day. */
  at: string;
  seconds: number;
  today: string;
  /** The channels on which this computer sends. */
  channels: readonly ReminderChannel[];
  /** The last scan of the computer that sent to clients before this one. Its outbox doesn't sync. */
  elsewhere?: Scan | null;
};

/** A query for the records that are due. Its rows have a `scope`. */
type Due<Row> = { sql: string; params: SqlParam[]; vars?: (row: Row) => TemplateValues };

/** Of each reminder. A backlog is worked off over several scans, so that it holds up neither the till nor the outbox. */
const MOST_PER_SCAN = 20;

const HAS_ADDRESS: Record<ReminderChannel, string> = {
  whatsapp: `(c.whatsapp GLOB '*[0-9]*' OR c.phone GLOB '*[0-9]*')`,
  sms: `c.phone GLOB '*[0-9]*'`,
  email: `trim(c.email) <> ''`,
};

/** The keys of a scope and channel end in ":" and the recipient. ";" is the character after ":". */
function notQueued(prefix: 'reminder' | 'staff', key: ReminderKey, channel: ReminderChannel): string {
  const start = `'${prefix}:${key}:' || due.scope || ':${channel}`;
  return `NOT EXISTS (SELECT 1 FROM notification_outbox WHERE dedupe_key > ${start}:' AND dedupe_key < ${start};')`;
}

/** The others' messages have gone, or wait: to a person whose number has changed since, they would go twice. */
function channelsLeft(
  { ctx, channels }: Scan,
  prefix: 'reminder' | 'staff',
  key: ReminderKey,
  scope: string,
): ReminderChannel[] {
  return channels.filter((channel) =>
    ctx.db
      .prepare(`SELECT 1 FROM (SELECT ? AS scope) due WHERE ${notQueued(prefix, key, channel)}`)
      .get(scope),
  );
}

/** The rows also have a `customer_id`. Returns how many messages are new. */
export function remindDueClients<Row = object>(
  scan: Scan,
  key: ReminderKey,
  dueAt: (scan: Scan) => Due<Row>,
): number {
  const { ctx, channels, elsewhere } = scan;
  const due = dueAt(scan);
  if (elsewhere) {
    const sent = dueAt(elsewhere);
    due.sql = `SELECT * FROM (${due.sql}) WHERE scope NOT IN (SELECT scope FROM (${sent.sql}))`;
    due.params = [...due.params, ...sent.params];
  }
  const unsent = clientTemplates(ctx, key, channels).map(
    ({ channel }) => `${notQueued('reminder', key, channel)} AND EXISTS (
      SELECT 1 FROM customers c
      WHERE c.id = due.customer_id AND c.deleted_at IS NULL AND c.is_walk_in = 0 AND ${HAS_ADDRESS[channel]})`,
  );
  return sendEach<Row & { customer_id: number }>(ctx, due, unsent, (row) =>
    remindClient(
      ctx,
      key,
      row.customer_id,
      due.vars?.(row) ?? {},
      row.scope,
      channelsLeft(scan, 'reminder', key, row.scope),
    ),
  );
}

/** The rows also have the `entity_id` of the notice's record, and `people`, a JSON array of user ids. */
export function remindDueStaff<Row = object>(
  scan: Scan,
  key: ReminderKey,
  entity: string,
  due: Due<Row & { entity_id: number }>,
): number {
  const { ctx, channels } = scan;
  if (enabledTemplates(ctx, key).length === 0) return 0;
  const unsent = [
    `NOT EXISTS (SELECT 1 FROM notifications WHERE dedupe_key = 'staff:${key}:' || due.scope)`,
    ...staffTemplates(ctx, key, channels).map(
      ({ channel }) => `${notQueued('staff', key, channel)} AND EXISTS (
        SELECT 1 FROM json_each(due.people) named CROSS JOIN users u ON u.id = named.value
        WHERE u.is_active = 1 AND u.deleted_at IS NULL AND u.phone GLOB '*[0-9]*')`,
    ),
  ];
  return sendEach<Row & { entity_id: number; people: string }>(ctx, due, unsent, (row) => {
    const link = { entity, entity_id: row.entity_id };
    return remindStaff(
      ctx,
      key,
      JSON.parse(row.people),
      due.vars?.(row) ?? {},
      row.scope,
      link,
      channelsLeft(scan, 'staff', key, row.scope),
    );
  });
}

function sendEach<Row>(
  ctx: ServiceContext,
  { sql, params }: Omit<Due<Row>, 'vars'>,
  unsent: readonly string[],
  send: (row: Row & { scope: string }) => number,
): number {
  if (unsent.length === 0) return 0;
  const rows = ctx.db
    .prepare<Row & { scope: string }>(
      `SELECT * FROM (${sql}) due WHERE ${unsent.join(' OR ')} LIMIT ${MOST_PER_SCAN}`,
    )
    .all(...params);
  if (rows.length === 0) return 0;
  return ctx.db.transaction(() => {
    let sent = 0;
    for (const row of rows) {
      // One record that fails must not silence the other reminders.
      try {
        sent += ctx.db.transaction(() => send(row));
      } catch (error) {
        platform().log.error(`The reminder for ${row.scope} could not be prepared`, error);
      }
    }
    return sent;
  });
}
