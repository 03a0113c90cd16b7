/*
 * Exports what is stored about a customer, erases a person on request, and keeps erasures and
 * refusals in force when older data comes back. Forgetting first collects the open matters, then
 * overwrites the customer's row, the copies in linked tables, the custom field answers and the
 * messages. The row itself is the mark of a forgotten person: the placeholder name with no phone
 * and no e-mail, which the functions for restore and sync look for. Around a restore, the lists of
 * forgotten customers and refusals must be read from the newer database before they are applied to
 * the older copy.
 */
import type { DatabaseSync } from 'node:sqlite';
import { FORGOTTEN_NAME, recipientFor } from '../../../shared/customers/contact.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { DELIVERY_STATUSES, isOpenDelivery } from '../../../shared/sales/deliveries.ts';
import type { ServiceContext } from '../../context.ts';
import type { SqlRow, SqlValue } from '../../db/driver.ts';
import { OPEN_HELD_SALES } from '../../db/heldSales.ts';
import { type RowData, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { AppError, invalid, requireUser } from '../../errors.ts';
import { pick } from '../../pick.ts';
import { audit } from '../audit/audit.ts';
import { exportColumns } from '../customFields/exportColumns.ts';
import { eraseAnswers } from '../customFields/lifecycle.ts';
import { today } from '../settings/clock.ts';
import { getSettings } from '../settings/settings.ts';
import { storedCustomer } from './storedCustomer.ts';
import { dropRefusedOffers, dropUnsentOffers } from './unsentOffers.ts';

type ById = { id: number };

/**
 * Deleted customers pass, because the lookup doesn't filter on `deleted_at`, so their data can
 * still be exported or erased. The walk-in customer is refused: that row stands for no one person.
 */
function requirePerson(ctx: ServiceContext, id: number): Tables['customers'] {
  const customer = storedCustomer(ctx, id);
  if (customer.is_walk_in) throw invalid(msg('errors.privacy.walk_customer_not_person'));
  return customer;
}

/** Everything the shop holds about one customer, as it is stored. */
export function exportCustomerData(ctx: ServiceContext, { id }: ById) {
  requireUser(ctx);
  const customer = requirePerson(ctx, id);
  // Only the id is bound. Columns, table and condition become part of the SQL text, so they must
  // stay literals written here. The default condition leaves out deleted rows, and 'TRUE' takes
  // every row of the customer.
  const rows = (columns: string, table: string, condition = 'deleted_at IS NULL') =>
    ctx.db
      .prepare(`SELECT ${columns} FROM ${table} WHERE customer_id = ? AND ${condition} ORDER BY id`)
      .all(id);
  const group = ctx.db
    .prepare<{ name: string }>('SELECT name FROM customer_groups WHERE id = ?')
    .get(customer.customer_group_id);

  const data = {
    exported_at: now(),
    customer: {
      ...pick(customer, [
        'code',
        'name',
        'phone',
        'email',
        'address',
        'birthday',
        'notes',
        'loyalty_points',
        'account_balance',
      ]),
      customer_since: customer.created_at,
      group: group?.name ?? null,
    },
    custom_fields: customFieldAnswers(ctx, customer.uuid),
    purchases: purchases(ctx, id),
    account_payments: rows('amount, reference, note, created_at', 'customer_payments', 'TRUE'),
    loyalty: rows('kind, points, created_at', 'loyalty_transactions', 'TRUE'),
    gift_cards: rows('code, balance, expires_at, created_at', 'gift_cards').map((card) => ({
      ...card,
      code: maskCode(String(card.code)),
    })),
    deliveries: rows('delivery_no, contact_name, phone, address, status, created_at', 'deliveries'),
    appointments: rows('appointment_no, service, starts_at, status', 'appointments'),
    leads: rows('lead_no, title, stage, value, created_at', 'crm_leads'),
    contact_log: rows('kind, summary, due_at, done_at, created_at', 'crm_activities'),
    marketing_consent: customer.marketing_consent === 1,
    serial_numbers: rows(
      '(SELECT name FROM products WHERE id = product_id) AS product, serial',
      'product_serials',
      'TRUE',
    ),
  };
  // Written once all the data has been read, so an export that throws on the way leaves no entry
  // saying it was made.
  audit(ctx, 'customer.data_exported', 'customer', id);
  return data;
}

/** A card's code is money, so the file shows only its end. */
function maskCode(code: string): string {
  // For example 'GIFT123456' becomes '••••3456'. The number of dots is fixed, so it doesn't tell
  // how long the code is.
  return code.length > 4 ? `••••${code.slice(-4)}` : code;
}

/**
 * Two queries instead of one for each sale: all the items are read at once and then matched to
 * their sales. Sales of every status are included, with the status shown.
 */
function purchases(ctx: ServiceContext, customerId: number) {
  const items = ctx.db
    .prepare<{ sale_id: number; product: string; quantity: number; unit_price: number; line_total: number }>(
      `SELECT i.sale_id, i.name AS product, i.quantity, i.unit_price, i.line_total
       FROM sales s JOIN sale_items i ON i.sale_id = s.id WHERE s.customer_id = ? ORDER BY i.id`,
    )
    .all(customerId);
  // Grouping keeps the order of the query, so items stay in the order of their ids. A sale without
  // items has no entry here and gets an empty list below. The sale's id serves only for this match
  // and is left out of the result.
  const bySale = Map.groupBy(items, (item) => item.sale_id);
  return ctx.db
    .prepare<Pick<Tables['sales'], 'id' | 'receipt_no' | 'sale_date' | 'status' | 'total'>>(
      'SELECT id, receipt_no, sale_date, status, total FROM sales WHERE customer_id = ? ORDER BY id',
    )
    .all(customerId)
    .map(({ id, ...sale }) => ({
      ...sale,
      items: (bySale.get(id) ?? []).map((item) =>
        pick(item, ['product', 'quantity', 'unit_price', 'line_total']),
      ),
    }));
}

/** By field label. Empty for a person who may not see the fields. */
function customFieldAnswers(ctx: ServiceContext, uuid: string): Record<string, string> {
  try {
    const { columns, cells } = exportColumns(ctx, 'customers', [uuid], getSettings(ctx.db).decimal_places);
    // A field without an answer becomes an empty text here and is dropped in the next step, so the
    // export lists only fields that were filled in.
    const answers = columns.map(({ key, label }) => [label, cells.get(uuid)?.get(key) ?? ''] as const);
    return Object.fromEntries(answers.filter(([, text]) => text !== ''));
  } catch (error) {
    // Only the program's own errors, such as a missing permission, give an empty result. Anything
    // else goes on up and stops the export, so a broken query doesn't look like a customer without
    // answers.
    if (error instanceof AppError) return {};
    throw error;
  }
}

/** What must be settled before the customer can be forgotten. */
export function openMatters(ctx: ServiceContext, { id }: ById): string[] {
  // The sign of the balance tells who owes: 250 is the customer's debt, -40 is credit the shop
  // still owes them, and 0 adds nothing. The matters are finished English sentences, which
  // `forgetCustomer` joins into one error.
  const { account_balance } = requirePerson(ctx, id);
  const matters: string[] = [];
  if (account_balance > 0) matters.push(english('errors.privacy.open_debt'));
  if (account_balance < 0) matters.push(english('errors.privacy.open_credit'));
  // Only a lay-by stands in the way. Another held sale of this customer doesn't count.
  if (ctx.db.prepare(`SELECT 1 FROM ${OPEN_HELD_SALES} WHERE customer_id = ? AND layby = 1`).get(id)) {
    matters.push(english('errors.privacy.open_lay_by'));
  }
  const numbers = unfinishedWork(ctx, id);
  if (numbers.length > 0) matters.push(english('errors.privacy.open_work', { numbers: numbers.join(', ') }));
  // Asked separately because a consignment points to its customer by `partner_customer_id`, while
  // the query for unfinished work relies on `customer_id`.
  const consigned = ctx.db.prepare(
    `SELECT 1 FROM consignments WHERE partner_customer_id = ? AND status = 'open' AND deleted_at IS NULL`,
  );
  if (consigned.get(id)) matters.push(english('errors.privacy.open_consignment'));
  return matters;
}

/**
 * A quoted list for an SQL `IN`, in the form 'a','b'. It is derived from the shared rule, so a
 * change to what counts as an open delivery reaches this check too.
 */
const OPEN_DELIVERIES = DELIVERY_STATUSES.filter(isOpenDelivery)
  .map((status) => `'${status}'`)
  .join();

/** The shop has the customer's things or their money, or expects them, and could no longer tell whom. */
function unfinishedWork(ctx: ServiceContext, id: number): string[] {
  // The numbered parameters let one id and one day serve every branch of the union, however often
  // they appear.
  const theirs = 'customer_id = ?1 AND deleted_at IS NULL';
  // Names the finished statuses rather than the open ones, so a status added later blocks the
  // erasure until it is listed here.
  const open = `${theirs} AND status NOT IN ('cancelled', 'collected', 'delivered')`;
  // Appointments from before today no longer count, even if they were never closed. An active
  // membership counts up to and including its last day. A frozen one counts whatever its end date
  // says.
  return ctx.db
    .prepare<{ number: string }>(
      `SELECT ticket_no AS number FROM laundry_tickets WHERE ${open}
       UNION ALL SELECT job_no FROM repair_jobs WHERE ${open}
       UNION ALL SELECT order_no FROM atelier_orders WHERE ${open}
       UNION ALL SELECT preorder_no FROM preorders WHERE ${open}
       UNION ALL SELECT delivery_no FROM deliveries WHERE ${theirs} AND status IN (${OPEN_DELIVERIES})
       UNION ALL SELECT appointment_no FROM appointments
         WHERE ${theirs} AND status IN ('booked', 'arrived') AND starts_at >= ?2
       UNION ALL SELECT membership_no FROM gym_memberships
         WHERE ${theirs} AND status IN ('active', 'frozen') AND (status = 'frozen' OR ends_on >= ?2)`,
    )
    .all(id, today(ctx))
    .map(({ number }) => number);
}

/** Erases the customer's personal details, also where other records copied them. Sales and payments stay. */
export function forgetCustomer(ctx: ServiceContext, { id, reason }: ById & { reason: string }): void {
  requireUser(ctx);
  if (!reason.trim()) throw invalid(msg('errors.privacy.say_why_record_usually_asked_forgotten'));
  // The check and the erasure share a transaction, so nothing can be opened between them, and an
  // error halfway leaves the customer as they were.
  ctx.db.transaction(() => {
    const customer = requirePerson(ctx, id);
    const open = openMatters(ctx, { id });
    if (open.length > 0) throw invalid(msg('errors.privacy.settle_first_open', { open: open.join('; ') }));
    // A customer who was deleted earlier keeps that time of deletion.
    erasePerson(ctx, customer, { is_active: false, deleted_at: customer.deleted_at ?? now() });
    // The log gets the customer's code and the reason, but not the name that has just been erased.
    audit(ctx, 'customer.forgotten', 'customer', id, null, { code: customer.code, reason: reason.trim() });
  });
}

/**
 * `customer` must be the row as it was read before the erasure, because `eraseMessages` finds
 * messages by the old phone number and e-mail. `ended` holds the fields that close the record, and
 * an empty object leaves it open or closed as it is.
 */
function erasePerson(ctx: ServiceContext, customer: Tables['customers'], ended: RowData<'customers'>): void {
  // The name, phone and e-mail set here are what `isForgotten` tests, so the two must change
  // together. Consent is stored as a dated no, which `refusalsIn` then counts as a refusal.
  updateRow(ctx, 'customers', customer.id, {
    name: FORGOTTEN_NAME,
    phone: null,
    email: null,
    address: null,
    birthday: null,
    notes: null,
    marketing_consent: false,
    marketing_consent_at: now(),
    ...ended,
  });
  eraseCopies(ctx, customer);
  eraseAnswers(ctx, 'customers', customer.uuid);
  eraseMessages(ctx, customer);
}

/** The uuids of forgotten customers whom an older copy of the database still knows. */
export function customersRememberedIn(copy: DatabaseSync, { db }: Pick<ServiceContext, 'db'>): string[] {
  // The name alone doesn't decide: a record that bears it but still has a phone number or e-mail
  // is filtered out.
  const forgotten = db
    .prepare<Tables['customers']>('SELECT * FROM customers WHERE name = ?')
    .all(FORGOTTEN_NAME)
    .filter(isForgotten);
  // The uuids travel as one JSON array, so a single parameter holds any number of them. Customers
  // whom the copy already has as forgotten are left out.
  return copy
    .prepare('SELECT uuid FROM customers WHERE name <> ? AND uuid IN (SELECT value FROM json_each(?))')
    .all(FORGOTTEN_NAME, JSON.stringify(forgotten.map(({ uuid }) => uuid)))
    .map(({ uuid }) => String(uuid));
}

/** After a restore. What was settled before they were forgotten may be open again, and stays on a record without a name. */
export function forgetCustomersAgain(ctx: ServiceContext, uuids: readonly string[]): void {
  const customers = ctx.db
    .prepare<Tables['customers']>('SELECT * FROM customers WHERE uuid IN (SELECT value FROM json_each(?))')
    .all(JSON.stringify(uuids));
  for (const customer of customers) {
    // Must be asked for each customer before erasing, because it decides whether the record is
    // closed. With a debt of 100 in the restored data, the name goes but the record's active and
    // deleted state stays as restored.
    const isOpen = openMatters(ctx, customer).length > 0;
    erasePerson(ctx, customer, isOpen ? {} : { is_active: false, deleted_at: customer.deleted_at ?? now() });
  }
}

/** The customers who want no offers, with the time of their answer, and those who want no payment reminders, by uuid. */
export type Refusals = { offers: { uuid: string; at: string }[]; reminders: string[] };

/**
 * A consent of 0 without a time means that the customer was never asked, so it isn't reported as a
 * refusal.
 */
export function refusalsIn({ db }: Pick<ServiceContext, 'db'>): Refusals {
  return {
    offers: db
      .prepare<Refusals['offers'][number]>(
        `SELECT uuid, marketing_consent_at AS at FROM customers
         WHERE marketing_consent = 0 AND marketing_consent_at IS NOT NULL`,
      )
      .all(),
    reminders: db
      .prepare<{ uuid: string }>('SELECT uuid FROM customers WHERE reminders_opt_out = 1')
      .all()
      .map(({ uuid }) => uuid),
  };
}

/** After a restore: an older copy lacks the later refusals, and may hold messages that were taken back for them. */
export function refuseAgain(ctx: ServiceContext, { offers, reminders }: Refusals): void {
  const { db } = ctx;
  // Finds the customer only if the refusal is news to this copy. For a refusal made at noon, a yes
  // from the morning or no answer at all is overruled, while a yes from the afternoon stands.
  const askedBefore = db.prepare<Tables['customers']>(
    `SELECT * FROM customers WHERE uuid = ?1
       AND (marketing_consent = 1 AND marketing_consent_at < ?2 OR marketing_consent_at IS NULL)`,
  );
  for (const { uuid, at } of offers) {
    const customer = askedBefore.get(uuid, at);
    if (!customer) continue;
    // Keeps the time of the original answer. With the present time, the refusal would look newer
    // than a yes given after it.
    updateRow(ctx, 'customers', customer.id, { marketing_consent: false, marketing_consent_at: at });
    dropUnsentOffers(ctx, customer);
  }
  // Customers who are already opted out aren't found, so no needless change is written for them.
  const reminded = db.prepare<ById>('SELECT id FROM customers WHERE uuid = ? AND reminders_opt_out = 0');
  for (const uuid of reminders) {
    const customer = reminded.get(uuid);
    if (customer) updateRow(ctx, 'customers', customer.id, { reminders_opt_out: true });
  }
}

/** What other records repeat of the person. */
function eraseCopies(ctx: ServiceContext, { id }: ById): void {
  updateLinked(ctx, 'deliveries', id, {
    contact_name: FORGOTTEN_NAME,
    phone: null,
    address: 'Removed',
    note: null,
  });
  // The appointment itself stays, with its number, service and time.
  updateLinked(ctx, 'appointments', id, { customer_name: FORGOTTEN_NAME, phone: null, note: null });
  updateLinked(ctx, 'crm_activities', id, { summary: english('finance.memo.customer_forgotten') });
  updateLinked(ctx, 'crm_leads', id, { notes: null, lost_reason: null, deleted_at: now() });
  // The card loses its link to the person but isn't otherwise changed, so its balance remains.
  updateLinked(ctx, 'gift_cards', id, { customer_id: null });
}

/** Messages stay on the computer where they were made, so each one takes back its own. */
export function takeBackMessagesHere(ctx: Pick<ServiceContext, 'db'>, row: SqlRow, before?: SqlRow): void {
  // Without an earlier row there is no old phone number or e-mail to look for.
  if (!before) return;
  // The earlier row, because the one that arrives for a forgotten customer no longer has the
  // addresses the messages were sent to.
  const customer = before as Tables['customers'];
  if (isForgotten(row)) eraseMessages(ctx, customer);
  // A deletion concerns this record alone, so only its own offers go. A refusal is the person's
  // answer, so it also reaches their other records.
  if (row.deleted_at) dropUnsentOffers(ctx, customer);
  else if (row.marketing_consent_at && !row.marketing_consent) dropRefusedOffers(ctx, customer);
}

/** Follows a customer whom another computer has forgotten: it didn't know of what was written down here meanwhile. */
export function forgetArrived(ctx: ServiceContext, ids: ReadonlySet<number>): void {
  const arrived = ctx.db.prepare<Tables['customers']>(
    'SELECT * FROM customers WHERE id IN (SELECT value FROM json_each(?))',
  );
  // Arrivals that aren't forgotten are passed over. Messages aren't handled here, since finding
  // them takes the old addresses, which these rows have lost.
  for (const customer of arrived.all(JSON.stringify([...ids])).filter(isForgotten)) {
    eraseCopies(ctx, customer);
    eraseAnswers(ctx, 'customers', customer.uuid);
  }
}

/** A debt that another computer knew of may have brought the record back since, but nothing brings the person back. */
function isForgotten({ name, phone, email }: SqlRow | Tables['customers']): boolean {
  // Doesn't look at `deleted_at` or `is_active`, since a record that was reopened still belongs to
  // a forgotten person. An empty text counts like null.
  return name === FORGOTTEN_NAME && !phone && !email;
}

type LinkedTable = 'deliveries' | 'appointments' | 'crm_activities' | 'crm_leads' | 'gift_cards';

/** Row by row, so that each change syncs. */
function updateLinked<T extends LinkedTable>(
  ctx: ServiceContext,
  table: T,
  customerId: number,
  data: RowData<T>,
): void {
  // `IS NOT` also compares nulls: a phone that is already null doesn't differ from null, and a
  // filled one does. With `<>`, a comparison with null would never be true and the row would be
  // missed.
  const differs = Object.keys(data).map((column) => `${column} IS NOT ?`);
  // The values must follow the order of the columns, which holds because both come from the same
  // object. Rows that already have all the values are skipped, so they cause no new change to
  // sync. Deleted rows are included.
  const rows = ctx.db
    .prepare<ById>(`SELECT id FROM ${table} WHERE customer_id = ? AND (${differs.join(' OR ')})`)
    .all(customerId, ...(Object.values(data) as SqlValue[]));
  for (const { id } of rows) updateRow(ctx, table, id, data);
}

/** An SMS is addressed to the phone number without its spaces and dashes, so that form is looked for too. */
function eraseMessages(ctx: Pick<ServiceContext, 'db'>, customer: Tables['customers']): void {
  // Blank entries are dropped, so a customer without an e-mail doesn't match messages with an
  // empty recipient.
  const recipients = [customer.email, customer.phone, recipientFor(customer, 'sms')].filter((text) =>
    text?.trim(),
  );
  const removed = "Removed at the customer's request";
  // A queued message becomes failed, so it no longer waits to be sent, while the others keep their
  // status and only lose their content. Both tests for 'queued' see the status from before the
  // update, as SQL evaluates all the assignments against the old row.
  ctx.db
    .prepare(
      `UPDATE notification_outbox
       SET recipient = 'removed', body = ?, subject = NULL, html = NULL, attachment_body = NULL, updated_at = ?,
         last_error = iif(status = 'queued', ?, last_error), status = iif(status = 'queued', 'failed', status)
       WHERE recipient IN (SELECT value FROM json_each(?))`,
    )
    .run(removed, now(), removed, JSON.stringify(recipients));
  // The customer's page lists them, and a return can bring that back.
  ctx.db.prepare(`UPDATE payment_reminders SET recipient = 'removed' WHERE customer_id = ?`).run(customer.id);
}
