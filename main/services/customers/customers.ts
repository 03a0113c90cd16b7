import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { likeAnywhere } from '../../db/like.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { pick } from '../../pick.ts';
import { audit } from '../audit/audit.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import type { CustomerDetail, CustomerRow } from './records.ts';

const WITH_GROUP = `SELECT customers.*, customer_groups.name AS group_name, customer_groups.color AS group_color
  FROM customers
  LEFT JOIN customer_groups
    ON customer_groups.id = customers.customer_group_id AND customer_groups.deleted_at IS NULL`;

/** The active customers that a text finds, for pickers; the walk-in customer leads where nothing was typed. */
export function searchCustomers(ctx: ServiceContext, text = '', limit = 20): CustomerRow[] {
  const wanted = text.trim();
  const like = likeAnywhere(wanted);
  const found = ['name', 'phone', 'email', 'code'].map((column) => `customers.${column} LIKE ? ESCAPE '\\'`);
  return ctx.db
    .prepare<CustomerRow>(
      `${WITH_GROUP}
       WHERE customers.deleted_at IS NULL AND customers.is_active = 1
       ${wanted ? `AND (${found.join(' OR ')})` : ''}
       ORDER BY ${wanted ? '' : 'customers.is_walk_in DESC,'} customers.name LIMIT ?`,
    )
    .all(...(wanted ? found.map(() => like) : []), limit);
}

/** Also answers for a deleted customer, whose sales stay in the books. */
export function getCustomer(ctx: ServiceContext, { id }: { id: number }): CustomerDetail {
  const customer = ctx.db.prepare<CustomerRow>(`${WITH_GROUP} WHERE customers.id = ?`).get(id);
  if (!customer) throw notFound(msg('errors.missing.customer'));
  const stats = ctx.db
    .prepare<CustomerDetail['stats']>(
      `SELECT COUNT(*) AS sales_count, COALESCE(SUM(total), 0) AS total_spent, MAX(created_at) AS last_sale_at
       FROM sales WHERE customer_id = ? AND status <> 'voided'`,
    )
    .get(id)!;
  return { ...customer, stats };
}

export type CustomerInput = ChannelData<'customers.save'>;

/**
 * The one way in which a customer is made or changed. It writes the whole record: what an edit leaves out is
 * cleared, but for the payment terms, the choice of reminders, what only some screens know of a client, and the
 * custom fields. Balance, points and number are never its business.
 */
export function saveCustomer(ctx: ServiceContext, input: CustomerInput): number {
  requireUser(ctx);
  const name = input.name.trim();
  const email = input.email?.trim() || null;
  if (!name) throw invalid(msg('errors.customers.customer_name_required'));
  if (email && !/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email)) {
    throw invalid(msg('errors.customers.email_address_not_valid'));
  }
  return ctx.db.transaction(() => {
    const stored = input.id ? storedCustomer(ctx, input.id) : null;
    const customer = {
      name,
      phone: input.phone?.trim() || null,
      email,
      address: input.address ?? null,
      birthday: input.birthday || null,
      notes: input.notes ?? null,
      credit_limit: input.credit_limit ?? 0,
      is_active: input.is_active !== false,
      customer_group_id: input.customer_group_id ?? null,
      ...carried(input),
    };
    if (customer.phone) refuseTakenPhone(ctx, customer.phone, stored?.id);
    if (customer.customer_group_id) requireGroup(ctx, customer.customer_group_id);
    if (input.referrer_id) storedCustomer(ctx, input.referrer_id);

    const id = stored ? changeCustomer(ctx, stored, customer) : addCustomer(ctx, customer, input.tier);
    saveValuesForId(ctx, 'customers', id, input.custom_fields, { creating: !stored });
    return id;
  });
}

/** The customer's row, deleted or not. */
export function storedCustomer(ctx: ServiceContext, id: number): Tables['customers'] {
  const customer = ctx.db.prepare<Tables['customers']>('SELECT * FROM customers WHERE id = ?').get(id);
  if (!customer) throw notFound(msg('errors.missing.customer'));
  return customer;
}

const CLIENT_TEXTS = [
  'whatsapp',
  'gender',
  'anniversary',
  'style_preferences',
  'body_notes',
  'photo_path',
  'source',
] as const;

/** What is written only when the request names it, since most screens don't know of it. */
function carried(input: CustomerInput) {
  const texts: { [column in (typeof CLIENT_TEXTS)[number]]?: string | null } = {};
  for (const column of CLIENT_TEXTS) {
    if (input[column] !== undefined) texts[column] = input[column]?.trim() || null;
  }
  return {
    ...texts,
    ...(input.referrer_id !== undefined && { referrer_id: input.referrer_id }),
    ...(input.payment_terms_days !== undefined && { payment_terms_days: input.payment_terms_days }),
    ...(input.reminders_opt_out !== undefined && { reminders_opt_out: input.reminders_opt_out }),
  };
}

function refuseTakenPhone(ctx: ServiceContext, phone: string, ownId = 0): void {
  const other = ctx.db
    .prepare<{ name: string }>(
      'SELECT name FROM customers WHERE phone = ? AND id <> ? AND deleted_at IS NULL LIMIT 1',
    )
    .get(phone, ownId);
  if (!other) return;
  throw invalid(msg('errors.customers.phone_number_already_belongs_dup_name', { dup_name: other.name }));
}

function requireGroup(ctx: ServiceContext, id: number): void {
  if (!ctx.db.prepare('SELECT 1 FROM customer_groups WHERE id = ? AND deleted_at IS NULL').get(id)) {
    throw invalid(msg('errors.customers.customer_group_no_longer_exists'));
  }
}

type WrittenCustomer = Parameters<typeof updateRow<'customers'>>[3];

function changeCustomer(ctx: ServiceContext, stored: Tables['customers'], customer: WrittenCustomer): number {
  updateRow(ctx, 'customers', stored.id, customer);
  const before = pick(stored, ['name', 'phone', 'email', 'credit_limit', 'customer_group_id']);
  audit(ctx, 'customer.updated', 'customer', stored.id, before, customer);
  return stored.id;
}

function addCustomer(ctx: ServiceContext, customer: WrittenCustomer, tier: CustomerInput['tier']): number {
  const id = insertRow(ctx, 'customers', {
    ...customer,
    code: nextDocumentNumber(ctx, 'customer'),
    tier: tier?.trim() || 'standard',
  });
  audit(ctx, 'customer.created', 'customer', id, null, customer);
  return id;
}
