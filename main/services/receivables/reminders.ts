import { randomInt } from 'node:crypto';

import { recipientFor } from '../../../shared/customers/contact.ts';
import { addDays, localTime } from '../../../shared/days.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { formatMoney } from '../../../shared/money.ts';
import { inQuietHours } from '../../../shared/notifications/quietHours.ts';
import { allocatePayment, oldestDue } from '../../../shared/receivables/credit.ts';
import {
  dueReminder,
  fillReminder,
  type ReminderChannel,
  type ReminderRules,
  type ReminderValues,
  remindersBetween,
} from '../../../shared/receivables/paymentReminders.ts';
import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { AppContext } from '../../host/context.ts';
import { audit } from '../audit/audit.ts';
import { remindersWait, SETTLED_SINCE_BACKUP } from '../customers/changedSinceBackup.ts';
import { SALE_IS_OPEN } from '../customers/customerList.ts';
import { openingDebts } from '../customers/openingDebt.ts';
import { storedCustomer } from '../customers/storedCustomer.ts';
import { docWords } from '../documents/docWords.ts';
import { documentTranslator } from '../i18n/translatorFor.ts';
import { claimAutomaticChannels, sentElsewhereUntil } from '../messages/automaticSender.ts';
import type { OutboxRow } from '../messages/records.ts';
import { reminderChannels } from '../messages/reminderChannels.ts';
import { dayOf, today } from '../settings/clock.ts';
import { getSettings } from '../settings/settings.ts';
import { type QueuedMessage, queueCustomerMessage } from './customerMessages.ts';
import { whoCollects } from './onDelivery.ts';
import { openSales } from './receivables.ts';
import type { ReminderChannels, ReminderScan } from './records.ts';

/**
 * What a reminder says of the account, and the sale that it is about: the one due first, else the oldest. It leaves out what the
 * customer's cheques will pay, and what a carrier collects.
 */
export function reminderValues(
  ctx: ServiceContext,
  t: Translator,
  customerId: number,
  day = today(ctx),
): ReminderValues & { owed: number; from_carrier: number; sale_id: number | null } {
  const { business_name, currency_symbol, decimal_places, locale } = getSettings(ctx.db);
  const { name, account_balance } = storedCustomer(ctx, customerId);
  const cheques = chequesHeld(ctx, customerId);
  const { sales = [], orders = [] } = Object.groupBy(openSales(ctx, customerId, day), (sale) =>
    sale.carrier_collects ? 'orders' : 'sales',
  );
  const from_carrier = orders.reduce((sum, order) => sum + order.balance_due, 0);
  const owed = Math.max(account_balance - cheques - from_carrier, 0);
  const paid = new Map(allocatePayment(sales, cheques).allocations.map(({ id, amount }) => [id, amount]));
  const open = sales.filter(({ id, balance_due }) => paid.get(id) !== balance_due);
  const due = oldestDue(open);
  const anchor = due ? open.find((sale) => sale.due_date === due) : open[0];
  // What was taken over from before had been due by then.
  const before = due ? undefined : openingDebts(ctx, [customerId]).get(customerId);
  const first = before?.owed ? before.since : due;
  return {
    customer: name,
    owed,
    from_carrier,
    balance: formatMoney(owed, {
      symbol: currency_symbol,
      decimals: decimal_places,
      locale,
    }),
    due_date: first ? docWords(t, { locale }).date(first.slice(0, 10)) : '—',
    business: business_name,
    sale_id: anchor?.id ?? null,
  };
}

/** The shop's own wording where it has one, else the built-in text. */
function reminderText(rules: ReminderRules, t: Translator, values: ReminderValues, channel: ReminderChannel) {
  const { customer, balance, due_date, business } = values;
  const filled = { customer, balance, due_date, business };
  const own = (template: string) => (template.trim() ? fillReminder(template, filled) : null);
  if (channel === 'sms') {
    return { subject: null, body: own(rules.sms_body) ?? t.t('notifications.payment_reminder.sms', filled) };
  }
  return {
    subject: own(rules.email_subject) ?? t.t('notifications.payment_reminder.subject', filled),
    body: own(rules.email_body) ?? t.t('notifications.payment_reminder.body', filled),
  };
}

/** A reminder by hand. Its key is new every time, so each press sends again. */
export function sendReminderNow(
  ctx: ServiceContext,
  t: Translator,
  customerId: number,
  channel: ReminderChannel,
): QueuedMessage | null {
  requireUser(ctx);
  const { name, account_balance, reminders_opt_out } = storedCustomer(ctx, customerId);
  if (reminders_opt_out) throw invalid(msg('errors.receivables.opted_out', { name }));
  if (account_balance <= 0) throw invalid(msg('errors.receivables.nothing_owed', { name }));
  const values = reminderValues(ctx, t, customerId);
  if (values.owed === 0 && values.from_carrier > 0)
    throw invalid(msg('settings.online_store.editor.cash_on_delivery.bank'));
  if (values.owed === 0) throw invalid(msg('errors.receivables.covered_by_cheque', { name }));
  const random = randomInt(36 ** 6)
    .toString(36)
    .padStart(6, '0');
  return ctx.db.transaction(() => {
    const queued = queueCustomerMessage(ctx, {
      customer_id: customerId,
      channel,
      kind: 'manual',
      sale_id: values.sale_id,
      ...reminderText(getSettings(ctx.db).credit.reminders, t, values, channel),
      dedupe_key: `manual:${customerId}:${channel}:${now()}:${random}`,
    });
    audit(ctx, 'customer.reminder_sent', 'customer', customerId, null, { channel });
    return queued;
  });
}

/**
 * What a waiting reminder by hand says once the balance has changed: no scan writes it anew. The customer's history gets
 * the address that a reminder or statement goes to now.
 */
export function correctedReminder(
  ctx: ServiceContext,
  { id, source, source_id, recipient }: OutboxRow,
): Pick<OutboxRow, 'subject' | 'body'> | undefined {
  if (source !== 'customer.payment_reminder' && source !== 'customer.statement') return;
  const waiting = ctx.db
    .prepare<Tables['payment_reminders'] & { channel: ReminderChannel; owed: number }>(
      `SELECT r.*, c.account_balance AS owed
       FROM payment_reminders r JOIN customers c ON c.id = r.customer_id WHERE r.customer_id = ? AND r.outbox_id = ?`,
    )
    .get(Number(source_id), id);
  if (!waiting) return;
  const { channel, customer_id, kind, balance, owed } = waiting;
  if (recipient !== waiting.recipient) updateRow(ctx, 'payment_reminders', waiting.id, { recipient }, false);
  if (kind !== 'manual' || balance === owed) return;
  const t = documentTranslator(ctx.db);
  const { reminders } = getSettings(ctx.db).credit;
  const text = reminderText(reminders, t, reminderValues(ctx, t, customer_id), channel);
  ctx.db.transaction(() => {
    updateRow(ctx, 'payment_reminders', waiting.id, { balance: owed }, false);
    ctx.db
      .prepare('UPDATE notification_outbox SET subject = ?, body = ? WHERE id = ?')
      .run(text.subject, text.body, id);
  });
  return text;
}

/** Keeps the first scan of a large shop from holding up the till. The next scan, a minute later, goes on. */
const CUSTOMERS_PER_SCAN = 100;

/** The scan on the channels that are set up now. The notification cycle calls it every minute. */
export function scanRemindersAt(app: AppContext, at: Date): ReminderScan {
  return scanReminders(app.serviceContext(), { at, channels: reminderChannels(app) });
}

/** Queues the reminder step that is due for each customer who owes. */
export function scanReminders(
  ctx: ServiceContext,
  { at, channels }: { at: Date; channels: ReminderChannels },
): ReminderScan {
  const { credit, timezone } = getSettings(ctx.db);
  const rules = credit.reminders;
  const nothing = { checked: 0, sent: 0, quiet: false };
  const day = dayOf(ctx, at);
  if (!rules.enabled || remindersWait(ctx, day)) return nothing;
  const usable = claimAutomaticChannels(
    ctx,
    rules.channels.filter((channel) => channels[channel]),
    at,
  );
  if (usable.length === 0) return nothing;
  if (inQuietHours(localTime(at, timezone), rules.quiet_start, rules.quiet_end))
    return { ...nothing, quiet: true };

  const { checked, debtors } = findDebtors(ctx, rules, usable, day);
  const elsewhere = sentElsewhereUntil(ctx, usable);
  const due = debtors.flatMap((debtor) => {
    const { due_date, steps_sent } = debtor;
    let rule = dueReminder(rules, due_date, day, steps_sent);
    if (rule && elsewhere) {
      const before = remindedUntil(ctx, rules, debtor, elsewhere);
      rule = dueReminder(rules, due_date, day, [...new Set([...before, ...steps_sent])]);
    }
    const reachable = rule ? usable.filter((channel) => recipientFor(debtor, channel)) : [];
    return rule && reachable.length > 0 ? { ...debtor, rule, reachable } : [];
  });
  if (due.length === 0) return { ...nothing, checked };

  // Only now: reading another language's texts would hold up the start.
  const t = documentTranslator(ctx.db);
  let sent = 0;
  ctx.db.transaction(() => {
    for (const { customer_id, sale_id, due_date, rule, reachable } of due.slice(0, CUSTOMERS_PER_SCAN)) {
      const values = reminderValues(ctx, t, customer_id, day);
      for (const channel of reachable) {
        const dedupe_key = `auto:${customer_id}:${sale_id}:${rule}:${channel}:${due_date}`;
        const text = reminderText(rules, t, values, channel);
        if (
          queueCustomerMessage(ctx, {
            customer_id,
            channel,
            kind: 'auto',
            rule,
            sale_id,
            dedupe_key,
            ...text,
          })
        ) {
          sent += 1;
        }
      }
    }
  });
  return { checked, sent, quiet: false };
}

/** What another computer has sent of a sale by that day. It began once no earlier debt was open. */
function remindedUntil(
  ctx: ServiceContext,
  rules: ReminderRules,
  { customer_id, sale_id, due_date, sold_on }: Debtor,
  day: string,
): string[] {
  const { paid } = ctx.db
    .prepare<{ paid: string | null }>(
      `SELECT MAX(a.created_at) AS paid FROM sales s JOIN customer_payment_allocations a ON a.sale_id = s.id
       WHERE s.customer_id = ? AND s.id <> ? AND s.due_date <= ?`,
    )
    .get(customer_id, sale_id, due_date)!;
  const paidOn = paid ? dayOf(ctx, paid) : sold_on;
  const from = paidOn > sold_on ? paidOn : sold_on;
  return from <= day ? remindersBetween(rules, due_date, from, day) : [];
}

type Contact = Pick<Tables['customers'], 'email' | 'phone'>;

type Debtor = Contact & {
  customer_id: number;
  /** The open sale that is due first, and of several the oldest. */
  sale_id: number;
  due_date: string;
  sold_on: string;
  steps_sent: string[];
};

/** What customers have given cheques for. These lower the balance only once the bank has paid them. */
const HELD = `SELECT customer_id, SUM(amount) AS held FROM cheques WHERE customer_id IS NOT NULL AND direction = 'received'
  AND status IN ('pending', 'deposited') AND purpose = 'account' AND deleted_at IS NULL GROUP BY customer_id`;

export function chequesHeld({ db }: ServiceContext, customerId: number): number {
  return (
    db.prepare<{ held: number }>(`SELECT held FROM (${HELD}) WHERE customer_id = ?`).get(customerId)?.held ??
    0
  );
}

/** The open sales that the cheques will pay in full, which go to the oldest first. */
const PAID_BY_CHEQUE = `SELECT id FROM (
  SELECT s.id, held, SUM(balance_due) OVER (PARTITION BY s.customer_id ORDER BY sale_date, s.id) AS owed
  FROM (${HELD}) q CROSS JOIN sales s ON s.customer_id = q.customer_id WHERE ${SALE_IS_OPEN}) WHERE owed <= held`;

/** Added to ids, which then sort as text: of sales that are due on one day the oldest comes first. */
const SAME_LENGTH = 1_000_000_000;

/**
 * Counts the customers with a due sale, and returns those for whom a step may be due. The rest stay inside SQLite:
 * handing thousands of rows to JavaScript every minute would take longer than finding them.
 */
function findDebtors(
  ctx: ServiceContext,
  rules: ReminderRules,
  channels: readonly ReminderChannel[],
  day: string,
) {
  // A postponed sale is reminded of its new day from the start. The keys of older versions end without a day ("-31"), and
  // to look for its last hyphen is quicker than a pattern.
  const steps = `FROM payment_reminders r INDEXED BY idx_payment_reminders_steps
    WHERE r.kind = 'auto' AND r.customer_id = c.id AND r.sale_id = due.sale_id
      AND (substr(r.dedupe_key, -3, 1) <> '-' OR r.dedupe_key LIKE '%:' || due.due_date)`;
  const hasAddress = channels
    .map((channel) => (channel === 'email' ? "c.email <> ''" : "c.phone <> ''"))
    .join(' OR ');
  const { checked, debtors } = ctx.db
    .prepare<{ checked: number; debtors: string }>(
      `SELECT COUNT(*) AS checked,
         json_group_array(json_object('customer_id', c.id, 'email', c.email, 'phone', c.phone, 'sale_id', due.sale_id,
           'due_date', due.due_date, 'sold_on', (SELECT sale_date FROM sales WHERE id = due.sale_id), 'steps_sent', json((SELECT json_group_array(DISTINCT rule) ${steps}))))
         FILTER (WHERE due.due_date <= ? AND (${hasAddress}) AND (SELECT COUNT(DISTINCT rule) ${steps}) < ?) AS debtors
       FROM (
         SELECT customer_id, substr(first, 1, 10) AS due_date, substr(first, 11) - ${SAME_LENGTH} AS sale_id FROM (
           SELECT customer_id, MIN(due_date || (id + ${SAME_LENGTH})) AS first FROM sales INDEXED BY idx_sales_open
           WHERE ${SALE_IS_OPEN} AND due_date <> '' AND (paid_on_delivery IS NULL OR ?)
             AND id NOT IN (${PAID_BY_CHEQUE}) GROUP BY customer_id
         )
       ) due
       CROSS JOIN customers c INDEXED BY idx_customers_owing ON c.id = due.customer_id
       WHERE c.account_balance > 0 AND c.deleted_at IS NULL AND c.is_walk_in = 0 AND c.reminders_opt_out = 0
         AND c.id NOT IN (${SETTLED_SINCE_BACKUP})`,
    )
    .get(addDays(day, Math.max(rules.days_before, 0)), rules.max_count, Number(whoCollects(ctx) === 'till'))!;
  return { checked, debtors: JSON.parse(debtors) as Debtor[] };
}
