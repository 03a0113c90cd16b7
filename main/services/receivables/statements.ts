/*
 * Puts together a customer's account statement and either renders it for printing or queues it as
 * a message. Both ways start from statementContext, which joins the letterhead, today's date and
 * one entry per customer id, so paper, text and e-mail show the same figures. Each entry combines
 * the stored customer, what is receivable, the cheques held and the latest payments. Nothing is
 * kept between calls: the entries are read afresh each time.
 */
import type { ReminderChannel } from '../../../shared/receivables/paymentReminders.ts';
import type { ServiceContext } from '../../context.ts';
import { now } from '../../db/time.ts';
import { pick } from '../../pick.ts';
import { storedCustomer } from '../customers/storedCustomer.ts';
import {
  renderStatementHtml,
  renderStatementText,
  type StatementContext,
} from '../documents/account/statement.ts';
import { renderStatementEmail } from '../documents/email/statement.ts';
import { fmt } from '../documents/format.ts';
import { letterhead } from '../documents/letterhead.ts';
import { today } from '../settings/clock.ts';
import { ownerClause } from '../users/visibility.ts';
import { type QueuedMessage, queueCustomerMessage } from './customerMessages.ts';
import { customerReceivable } from './receivables.ts';
import type { StatementCustomer } from './records.ts';
import { chequesHeld, reminderValues } from './reminders.ts';

/** What the printed statement, its plain text and its e-mail are rendered from. */
export function statementContext(ctx: ServiceContext, customerIds: readonly number[]): StatementContext {
  return {
    ...letterhead(ctx),
    customers: customerIds.map((id) => statementCustomer(ctx, id)),
    date: today(ctx),
  };
}

/** One document with a statement for each customer, and the name of its file. Hundreds take long, so it is a long read. */
export function statementHtml(ctx: ServiceContext, ids: readonly number[]): { name: string; html: string } {
  const context = statementContext(ctx, ids);
  // A single customer with code C7 on 2026-01-05 gives "statement-C7-2026-01-05"; an empty code is
  // dropped together with its hyphen. Several customers, or none, give "statements-2026-01-05".
  const name = ids.length === 1 ? ['statement', context.customers[0]!.code] : ['statements'];
  return { name: [...name, context.date].filter(Boolean).join('-'), html: renderStatementHtml(context) };
}

/** Also for a customer who owes nothing or has opted out of reminders. */
export function sendStatement(
  ctx: ServiceContext,
  customerId: number,
  channel: ReminderChannel,
): QueuedMessage | null {
  const context = statementContext(ctx, [customerId]);
  const { t } = context.t;
  // The names and the sale come from the reminder's values, but the balance in the next line is
  // the context's own, so the message can't name another sum than the statement it carries.
  const { sale_id, customer, business } = reminderValues(ctx, context.t, customerId, context.date);
  const values = { customer, business, balance: fmt(context.customers[0]!.balance, context.currency) };
  const text = renderStatementText(context);
  // The moment is part of the dedupe key, so the same statement can be sent again later over the
  // same channel.
  const message = {
    customer_id: customerId,
    channel,
    kind: 'statement',
    sale_id,
    subject: t('notifications.statement.subject', values),
    dedupe_key: `statement:${customerId}:${channel}:${now()}`,
  } as const;
  // An SMS carries only the plain text, without introduction, HTML or attachment.
  if (channel === 'sms') return queueCustomerMessage(ctx, { ...message, body: text });

  const introduction = t('notifications.statement.body', values);
  return queueCustomerMessage(ctx, {
    ...message,
    body: `${introduction}\n\n${text}`,
    html: renderStatementEmail(context, introduction).html,
    attachment: {
      name: `${t('printing.statement.file_name')}-${context.date}.html`,
      mime: 'text/html',
      content: renderStatementHtml(context),
    },
  });
}

function statementCustomer(ctx: ServiceContext, id: number): StatementCustomer {
  return {
    ...pick(storedCustomer(ctx, id), ['name', 'code', 'phone', 'email', 'address', 'account_balance']),
    ...pick(customerReceivable(ctx, id), ['balance', 'ageing', 'open']),
    cheques: chequesHeld(ctx, id),
    payments: recentAccountPayments(ctx, id),
  };
}

/** Newest first, and only those that the asking person may see. */
function recentAccountPayments(
  ctx: ServiceContext,
  customerId: number,
  limit = 10,
): StatementCustomer['payments'] {
  // The clause goes into the SQL as text, so its parameters must be bound between the customer and
  // the limit, in the order of the question marks. Payments of the same moment are ordered by id.
  const owner = ownerClause(ctx, 'payment', 'p.user_id');
  return ctx.db
    .prepare<StatementCustomer['payments'][number]>(
      `SELECT p.id, p.receipt_no, p.created_at, m.name AS method, p.amount
       FROM customer_payments p LEFT JOIN payment_methods m ON m.id = p.payment_method_id
       WHERE p.customer_id = ? AND p.is_opening = 0 AND ${owner.sql} ORDER BY p.created_at DESC, p.id DESC LIMIT ?`,
    )
    .all(customerId, ...owner.params, limit);
}
