import type { PageRequest, PageResult } from '../../../shared/paging.ts';
import type { ServiceContext } from '../../context.ts';
import { paginate } from '../../db/paginate.ts';
import { now } from '../../db/time.ts';
import type { MessageChannel, OutboxCounts, OutboxEntry, OutboxStatus } from './records.ts';

export type OutgoingMessage = {
  channel: MessageChannel;
  /** An e-mail address, a phone number or the id of a push device. */
  recipient: string;
  /** Set for news to a customer, which goes to the address that they have when it leaves. */
  customer_id?: number;
  subject?: string | null;
  body: string;
  /** Kept for e-mail only. */
  html?: string | null;
  attachment?: { name: string; mime: string; content: string } | null;
  /** Made from what the message is about and who gets it, so that queueing twice sends once. */
  dedupe_key: string;
  source?: string | null;
  source_id?: number | string | null;
  /** For offers to thousands of customers, which a receipt must not wait behind: what has a time comes after new messages. */
  afterOthers?: boolean;
};

/**
 * Queues a message, in the caller's transaction if there is one. Returns its id, or null when its dedupe key is
 * taken, even by a message that failed.
 */
export function queueMessage(ctx: ServiceContext, message: OutgoingMessage): number | null {
  return insertMessage(ctx, message, 'DO NOTHING');
}

/**
 * `queueMessage` for what a person sends by hand: a message with the same key that failed, was meant for another
 * address or says something else by now, goes back into the queue with the new content. Null therefore means that just
 * this was sent or is on its way.
 */
export function queueOrRetryMessage(ctx: ServiceContext, message: OutgoingMessage): number | null {
  return insertMessage(
    ctx,
    message,
    `DO UPDATE SET status = 'queued', attempts = 0, next_attempt_at = NULL,
       created_at = excluded.created_at, updated_at = excluded.updated_at,
       recipient = excluded.recipient, subject = excluded.subject, body = excluded.body, html = excluded.html,
       attachment_name = excluded.attachment_name, attachment_mime = excluded.attachment_mime,
       attachment_body = excluded.attachment_body, sent_at = NULL
     WHERE status = 'failed'
       OR status <> 'sending' AND (recipient <> excluded.recipient COLLATE NOCASE OR body <> excluded.body)`,
  );
}

function insertMessage(ctx: ServiceContext, message: OutgoingMessage, onConflict: string): number | null {
  const moment = now();
  const queued = ctx.db
    .prepare<{ id: number }>(
      `INSERT INTO notification_outbox (channel, recipient, subject, body, html, attachment_name, attachment_mime,
         attachment_body, dedupe_key, source, source_id, customer_id, next_attempt_at, created_at, updated_at)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?) ON CONFLICT (dedupe_key) ${onConflict} RETURNING id`,
    )
    .get(
      message.channel,
      message.recipient,
      message.subject,
      message.body,
      message.channel === 'email' ? message.html : null,
      message.attachment?.name,
      message.attachment?.mime,
      message.attachment?.content,
      message.dedupe_key,
      message.source,
      message.source_id?.toString(),
      message.customer_id,
      message.afterOthers ? moment : null,
      moment,
      moment,
    );
  return queued?.id ?? null;
}

/** Whoever knows a card's code can spend it, so the list shows only its end. */
const WITHOUT_CARD_CODE = `COALESCE((SELECT REPLACE(body, code, '••••' || SUBSTR(code, -4)) FROM gift_cards
  WHERE source = 'giftcard.batch' AND id = source_id), body)`;

/** A text only where there is no subject, and its beginning: a report holds figures that whoever manages the settings may not see. */
export function listOutbox(
  ctx: ServiceContext,
  { status, page, pageSize }: Pick<PageRequest, 'page' | 'pageSize'> & { status?: OutboxStatus | null } = {},
): PageResult<OutboxEntry> {
  return paginate(
    ctx.db,
    `SELECT id, channel, recipient, subject, iif(subject <> '', '', SUBSTR(${WITHOUT_CARD_CODE}, 1, 80)) AS body, attachment_name,
       attachment_mime, dedupe_key, status, attempts, next_attempt_at, last_error, source, source_id, created_at, updated_at, sent_at
     FROM notification_outbox ${status ? 'WHERE status = ?' : ''}`,
    status ? [status] : [],
    { page, pageSize, orderBy: 'id DESC' },
  );
}

export function outboxCounts(ctx: ServiceContext): OutboxCounts {
  const counts: OutboxCounts = { queued: 0, failed: 0, sent: 0 };
  const rows = ctx.db
    .prepare<{ status: OutboxStatus; count: number }>(
      'SELECT status, COUNT(*) AS count FROM notification_outbox GROUP BY status',
    )
    .all();
  for (const { status, count } of rows) counts[status === 'sending' ? 'queued' : status] += count;
  return counts;
}

/** Puts every failed message back in the queue and returns how many there were. */
export function retryFailed(ctx: ServiceContext): number {
  return ctx.db
    .prepare(
      `UPDATE notification_outbox SET status = 'queued', attempts = 0, next_attempt_at = NULL, updated_at = ?
       WHERE status = 'failed'`,
    )
    .run(now()).changes;
}
