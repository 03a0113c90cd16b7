import { isEmailAddress } from '../../../shared/customers/contact.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { PageResult } from '../../../shared/paging.ts';
import { latinDigits } from '../../../shared/typedNumbers.ts';
import type { ServiceContext } from '../../context.ts';
import { contains } from '../../db/like.ts';
import { paginate } from '../../db/paginate.ts';
import { assertLink, insertRow, requireRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { maySee } from '../../may.ts';
import { pick } from '../../pick.ts';
import { audit } from '../audit/audit.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { requireApprover } from '../users/supervisors.ts';
import { ownerClause } from '../users/visibility.ts';
import { openingDebt, setOpeningDebt } from './openingDebt.ts';
import type { CustomerDetail, CustomerRow, CustomerSale } from './records.ts';
import { storedCustomer } from './storedCustomer.ts';
import { dropUnsentOffers } from './unsentOffers.ts';

export const WITH_GROUP = `SELECT c.*, g.name AS group_name, g.color AS group_color
  FROM customers c LEFT JOIN customer_groups g ON g.id = c.customer_group_id AND g.deleted_at IS NULL`;

/** Lets a query use `idx_customers_search`. */
export const BY_NAME_INDEX = 'c.id > 0';

/** The condition, followed by its values, for customers whose name, phone, e-mail or code contains the text. */
export function matchesText(text: string): [condition: string, ...values: string[]] {
  return contains(text, { names: ['c.name'], phones: ['c.phone'], others: ['c.email', 'c.code'] });
}

/** Active customers for a picker, by name. When nothing was typed, the walk-in customer comes first. */
export function searchCustomers(ctx: ServiceContext, text = '', limit = 20): CustomerRow[] {
  const find = (condition: string, ...values: string[]) =>
    ctx.db
      .prepare<CustomerRow>(
        `${WITH_GROUP} WHERE c.deleted_at IS NULL AND c.is_active = 1 AND ${BY_NAME_INDEX} AND ${condition}
         ORDER BY c.name COLLATE NOCASE LIMIT ?`,
      )
      .all(...values, limit);
  if (text.trim()) return find(...matchesText(text.trim()));
  return [...find('c.is_walk_in = 1'), ...find('c.is_walk_in = 0')].slice(0, limit);
}

/** Also answers for a deleted customer, whose sales still name them. */
export function getCustomer(ctx: ServiceContext, { id }: { id: number }): CustomerDetail {
  const customer = ctx.db.prepare<CustomerRow>(`${WITH_GROUP} WHERE c.id = ?`).get(id);
  if (!customer) throw notFound(msg('errors.missing.customer'));
  const owed_before = openingDebt(ctx, id);
  // What those without a name have spent is the shop's takings, of which some people see only their own.
  const seen = customer.is_walk_in ? ownerClause(ctx, 'sale', 'user_id') : { sql: 'TRUE', params: [] };
  const stats = ctx.db
    .prepare<CustomerDetail['stats']>(
      `SELECT COUNT(*) AS sales_count, COALESCE(SUM(total), 0) AS total_spent, MAX(created_at) AS last_sale_at
       FROM sales WHERE customer_id = ? AND status <> 'voided' AND ${seen.sql}`,
    )
    .get(id, ...seen.params)!;
  return { ...customer, owed_before, stats };
}

export type CustomerInput = ChannelData<'customers.save'>;

/**
 * Writes the whole record: what an edit leaves out is cleared, except the payment terms, the reminder opt-out, the
 * client fields, what they owed before and the custom fields. It never writes the balance, the points or the code.
 */
/** `uuid` is what a new customer has on another computer. */
export function saveCustomer(ctx: ServiceContext, input: CustomerInput, uuid?: string | null): number {
  requireUser(ctx);
  const name = input.name.trim();
  const email = input.email?.trim() || null;
  if (!name) throw invalid(msg('errors.customers.customer_name_required'));
  if (email && !isEmailAddress(email)) {
    throw invalid(msg('errors.customers.email_address_not_valid'));
  }
  return ctx.db.transaction(() => {
    const stored = input.id ? requireRow(ctx, 'customers', input.id, msg('errors.missing.customer')) : null;
    const customer = {
      name,
      phone: telephone(input.phone),
      email,
      address: input.address ?? null,
      birthday: input.birthday || null,
      notes: input.notes ?? null,
      credit_limit: input.credit_limit ?? 0,
      is_active: input.is_active !== false || stored?.is_walk_in === 1,
      customer_group_id: input.customer_group_id ?? null,
      ...optionalFields(input),
    };
    // Two computers may each have added the same person, who must still be editable.
    if (customer.phone && customer.phone !== stored?.phone) assertPhoneFree(ctx, customer.phone, stored?.id);
    const groupMissing = msg('errors.customers.customer_group_no_longer_exists');
    assertLink(ctx, 'customer_groups', customer.customer_group_id, stored?.customer_group_id, groupMissing);
    if (input.referrer_id) storedCustomer(ctx, input.referrer_id);
    if (givesTerms(ctx, input, stored)) requireTermsRight(ctx, input.authorized_by);

    const id = stored
      ? updateCustomer(ctx, stored, customer)
      : insertCustomer(ctx, uuid ? { ...customer, uuid } : customer, input.tier);
    if (input.owed_before !== undefined && !stored?.is_walk_in)
      setOpeningDebt(ctx, storedCustomer(ctx, id), input.owed_before);
    saveValuesForId(ctx, 'customers', id, input.custom_fields, { creating: !stored });
    return id;
  });
}

/**
 * A group brings its prices, a tier its points, a credit limit goods without money, more days to pay a later due date, and a
 * lower debt is a present.
 */
function givesTerms(
  ctx: ServiceContext,
  { customer_group_id, credit_limit = 0, payment_terms_days, tier, owed_before }: CustomerInput,
  stored: Tables['customers'] | null,
): boolean {
  return (
    (Boolean(customer_group_id) && customer_group_id !== stored?.customer_group_id) ||
    credit_limit !== (stored?.credit_limit ?? 0) ||
    (payment_terms_days !== undefined && payment_terms_days !== (stored?.payment_terms_days ?? null)) ||
    (owed_before !== undefined && owed_before !== (stored ? openingDebt(ctx, stored.id) : 0)) ||
    (!stored && !['', 'standard'].includes(tier?.trim() ?? ''))
  );
}

function requireTermsRight(ctx: ServiceContext, authorizedBy: number | null | undefined): void {
  if (maySee(ctx, 'customer.credit')) return;
  requireApprover(ctx, 'customer.credit', authorizedBy, {
    needed: msg('errors.customers.terms_need_approval'),
    notAllowed: msg('errors.sales.user_not_allowed_approve_action'),
  });
}

const CLIENT_TEXTS = [
  'gender',
  'anniversary',
  'style_preferences',
  'body_notes',
  'photo_path',
  'source',
] as const;

/** Fields that most screens don't show, and that are therefore written only when the request has them. */
function optionalFields(input: CustomerInput) {
  const texts: { [column in (typeof CLIENT_TEXTS)[number]]?: string | null } = {};
  for (const column of CLIENT_TEXTS) {
    if (input[column] !== undefined) texts[column] = input[column]?.trim() || null;
  }
  return {
    ...texts,
    ...(input.whatsapp !== undefined && { whatsapp: telephone(input.whatsapp) }),
    ...(input.referrer_id !== undefined && { referrer_id: input.referrer_id }),
    ...(input.payment_terms_days !== undefined && { payment_terms_days: input.payment_terms_days }),
    ...(input.reminders_opt_out !== undefined && { reminders_opt_out: input.reminders_opt_out }),
  };
}

/** In Latin digits, whatever the keyboard: searches, messages and the check for duplicates know no others. */
function telephone(typed: string | null | undefined): string | null {
  return (typed && latinDigits(typed).trim()) || null;
}

function assertPhoneFree(ctx: ServiceContext, phone: string, ownId = 0): void {
  const other = ctx.db
    .prepare<{ name: string }>(
      'SELECT name FROM customers WHERE phone = ? AND id <> ? AND deleted_at IS NULL LIMIT 1',
    )
    .get(phone, ownId);
  if (!other) return;
  throw invalid(msg('errors.customers.phone_number_already_belongs_dup_name', { dup_name: other.name }));
}

type WrittenCustomer = Parameters<typeof updateRow<'customers'>>[3];

function updateCustomer(ctx: ServiceContext, stored: Tables['customers'], customer: WrittenCustomer): number {
  updateRow(ctx, 'customers', stored.id, customer);
  const before = pick(stored, ['name', 'phone', 'email', 'credit_limit', 'customer_group_id']);
  audit(ctx, 'customer.updated', 'customer', stored.id, before, customer);
  return stored.id;
}

function insertCustomer(ctx: ServiceContext, customer: WrittenCustomer, tier: CustomerInput['tier']): number {
  const id = insertRow(ctx, 'customers', {
    ...customer,
    code: nextDocumentNumber(ctx, 'customer'),
    tier: tier?.trim() || 'standard',
  });
  audit(ctx, 'customer.created', 'customer', id, null, customer);
  return id;
}

/** A soft delete: their sales, payments and points stay. */
export function deleteCustomer(ctx: ServiceContext, { id }: { id: number }): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    const customer = storedCustomer(ctx, id);
    if (customer.is_walk_in) throw invalid(msg('errors.customers.walk_customer_cannot_deleted'));
    if (customer.account_balance > 0)
      throw invalid(msg('errors.customers.customer_still_owes_balance_cannot'));
    updateRow(ctx, 'customers', id, { deleted_at: now(), is_active: false });
    dropUnsentOffers(ctx, customer);
    audit(ctx, 'customer.deleted', 'customer', id);
  });
}

/** The customer's sales that the asking person may see, voided ones too, newest first. */
export function customerHistory(
  ctx: ServiceContext,
  { id, page, pageSize = 25 }: ChannelData<'customers.history'>,
): PageResult<CustomerSale> {
  const owner = ownerClause(ctx, 'sale', 's.user_id');
  return paginate(
    ctx.db,
    `SELECT s.id, s.receipt_no, s.status, s.sale_date, s.due_date, s.created_at, s.total, s.paid_total, s.balance_due,
       (SELECT full_name FROM users WHERE id = s.user_id) AS cashier_name
     FROM sales s WHERE s.customer_id = ? AND ${owner.sql}`,
    [id, ...owner.params],
    { page, pageSize, orderBy: 's.id DESC' },
  );
}
