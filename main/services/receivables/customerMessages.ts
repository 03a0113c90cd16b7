/*
 * Keeps the record of reminders and statements for customers and hands the messages to the outbox.
 * A message is stored in `payment_reminders` first, then queued, and the two rows are linked, all
 * in one transaction. The history reads those rows back with the state of their outbox message.
 * The opt-out flag is only stored here; queueing doesn't look at it, so a caller has to respect
 * it.
 */
import { recipientFor } from '../../../shared/customers/contact.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ReminderChannel } from '../../../shared/receivables/paymentReminders.ts';
import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { AppError, requireUser } from '../../errors.ts';
import { audit } from '../audit/audit.ts';
import { storedCustomer } from '../customers/storedCustomer.ts';
import { type OutgoingMessage, queueMessage } from '../messages/outbox.ts';
import type { PaymentReminder, ReminderKind } from './records.ts';

export type CustomerMessage = Pick<
  OutgoingMessage,
  'subject' | 'body' | 'html' | 'attachment' | 'dedupe_key'
> & {
  customer_id: number;
  channel: ReminderChannel;
  kind: ReminderKind;
  /** The step of an automatic reminder. */
  rule?: string;
  sale_id: number | null;
};

/**
 * `outbox_id` may be null: the reminder is then on record without a message linked to it.
 */
export type QueuedMessage = { reminder_id: number; outbox_id: number | null };

/** Records a reminder or statement in the customer's history and queues it. Null when its key was used before. */
export function queueCustomerMessage(ctx: ServiceContext, message: CustomerMessage): QueuedMessage | null {
  const { customer_id, channel, kind, rule, sale_id, dedupe_key, subject, body, html, attachment } = message;
  const customer = storedCustomer(ctx, customer_id);
  const recipient = recipientFor(customer, channel);
  // Checked before the transaction, so a customer who can't be reached on the channel leaves
  // neither a record nor a message.
  if (!recipient) {
    const key = channel === 'email' ? 'errors.receivables.no_email' : 'errors.receivables.no_phone';
    throw new AppError('no_contact', msg(key, { name: customer.name }));
  }
  return ctx.db.transaction(() => {
    // A customer in credit is recorded as owing nothing: -2000 becomes 0, while 1500 stays 1500.
    const balance = Math.max(customer.account_balance, 0);
    const record = ctx.db
      .prepare<{ id: number }>(
        `INSERT INTO payment_reminders
           (customer_id, sale_id, kind, rule, channel, recipient, balance, dedupe_key, user_id, created_at)
         VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?) ON CONFLICT (dedupe_key) DO NOTHING RETURNING id`,
      )
      .get(customer_id, sale_id, kind, rule, channel, recipient, balance, dedupe_key, ctx.user?.id, now());
    // The insert returns no row when the key is already there, and then nothing is queued a second
    // time.
    if (!record) return null;
    const outbox_id = queueMessage(ctx, {
      customer_id,
      channel,
      recipient,
      subject,
      body,
      ...(channel === 'email' && { html, attachment }),
      dedupe_key: `receivables:${dedupe_key}`,
      source: kind === 'statement' ? 'customer.statement' : 'customer.payment_reminder',
      source_id: customer_id,
    });
    // The reminder has to be inserted before the message is queued, because its key decides
    // whether there is a message at all. The outbox id is therefore filled in afterwards.
    updateRow(ctx, 'payment_reminders', record.id, { outbox_id }, false);
    return { reminder_id: record.id, outbox_id };
  });
}

export function reminderHistory(ctx: ServiceContext, { id }: { id: number }): PaymentReminder[] {
  // Left joins keep the entries that have no sale, outbox message or user. The id orders entries
  // made at the same moment.
  return ctx.db
    .prepare<PaymentReminder>(
      `SELECT r.*, s.receipt_no, o.status AS outbox_status, u.full_name AS user_name
       FROM payment_reminders r
       LEFT JOIN sales s ON s.id = r.sale_id
       LEFT JOIN notification_outbox o ON o.id = r.outbox_id
       LEFT JOIN users u ON u.id = r.user_id
       WHERE r.customer_id = ? ORDER BY r.created_at DESC, r.id DESC LIMIT 50`,
    )
    .all(id);
}

/** Statements can still be sent to a customer who opted out. */
export function setOptOut(ctx: ServiceContext, { id, opt_out }: { id: number; opt_out: boolean }): void {
  requireUser(ctx);
  // One transaction, so the flag doesn't change without its audit entry.
  ctx.db.transaction(() => {
    storedCustomer(ctx, id);
    updateRow(ctx, 'customers', id, { reminders_opt_out: opt_out });
    audit(ctx, opt_out ? 'customer.reminders_off' : 'customer.reminders_on', 'customer', id);
  });
}
