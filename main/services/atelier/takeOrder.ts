/*
 * Takes a new order with its garments, fittings and first payments, and later changes one that is
 * still open. Each of the two exported operations runs in one transaction, so a throw in any step
 * takes back what the earlier steps wrote. On creation, insertOrder checks the links, fixes the
 * money and writes the order with its lines; the steps that need the order's id follow. On a
 * change, the order is read first, and that stored state serves the link checks, the move of
 * measurements and the audit entry. Both end by returning the order afresh from the database.
 */
import { randomBytes } from 'node:crypto';
import { prioritySurcharge, suggestedDeposit } from '../../../shared/fashion/orders.ts';
import { FIRST_STAGE } from '../../../shared/fashion/stages.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { LARGEST_AMOUNT, roundMoney } from '../../../shared/money.ts';
import { clamp } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { assertLink, insertRow, requireRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { requireMoment } from '../../moments.ts';
import { audit } from '../audit/audit.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { onOrderEvent } from './events.ts';
import { bookFitting } from './fittings.ts';
import { chooseFabric, cleanLine, type LineInput } from './lines.ts';
import { addHistory, getOrder, openOrder, readOrder } from './orders.ts';
import { takePayments } from './payments.ts';
import type { AtelierOrderDetail, OrderWithNames } from './records.ts';
import { fashionOf } from './settings.ts';
import { supplyChosenFabric } from './stages.ts';

/**
 * Only the client and the lines are required here. Each other field may be left out, and
 * insertOrder then fills in a default or stores nothing.
 */
export type OrderInput = Partial<Omit<ChannelData<'atelier.createOrder'>, 'lines'>> & {
  customer_id: number;
  lines: readonly LineInput[];
  /** For sample data: the payments are taken without the till. */
  without_shift?: boolean;
};

/**
 * Refuses the shared walk-in customer as well as a missing one, since an order's measurements must
 * belong to a named person.
 */
export function namedClient(ctx: ServiceContext, customerId: number): Tables['customers'] {
  const client = requireRow(ctx, 'customers', customerId, msg('errors.missing.client'));
  if (client.is_walk_in) throw invalid(msg('errors.atelier.bespoke_order_needs_named_client_measure'));
  return client;
}

export function createOrder(ctx: ServiceContext, input: OrderInput): AtelierOrderDetail {
  requireUser(ctx);
  if (input.lines.length === 0) throw invalid(msg('errors.laundry.add_least_one_garment'));
  return ctx.db.transaction(() => {
    const id = insertOrder(ctx, input);
    saveValuesForId(ctx, 'atelier_orders', id, input.custom_fields, { creating: true });
    for (const scheduled_at of input.fittings ?? []) bookFitting(ctx, { order_id: id, scheduled_at });
    // A list with nothing but zero amounts counts as no payment. With one positive amount, the
    // whole list is passed on.
    if (input.payments?.some(({ amount }) => amount > 0)) {
      takePayments(ctx, id, input.payments, 'deposit', { without_shift: input.without_shift });
    }
    // Comes after the fittings and payments, so whatever reacts to the event finds them already
    // stored.
    onOrderEvent(ctx, 'order_created', id);
    return getOrder(ctx, id);
  });
}

function insertOrder(ctx: ServiceContext, input: OrderInput): number {
  const { customer_id, measurement_version_id, group_id, parent_order_id, priority = 'normal' } = input;
  namedClient(ctx, customer_id);
  const lines = input.lines.map((line) => cleanLine(ctx, line));
  assertLink(ctx, 'measurement_versions', measurement_version_id, null, msg('errors.missing.measurements'));
  assertLink(ctx, 'atelier_groups', group_id, null, msg('errors.missing.group'));
  assertStaff(ctx, input);
  // Read for the check alone; the parent order itself isn't used.
  if (parent_order_id) readOrder(ctx, parent_order_id);
  const expected_at = dueTime(input.expected_at);

  const settings = fashionOf(ctx);
  const subtotal = lines.reduce((sum, line) => sum + line.line_total, 0);
  // A line's estimated cost is for one piece, while line_total already covers the quantity. Two
  // pieces at a cost of 300 add 600 here.
  const estimated_cost = lines.reduce((sum, line) => sum + line.estimated_cost * line.quantity, 0);
  if (Math.max(subtotal, estimated_cost) > LARGEST_AMOUNT)
    throw invalid(msg('errors.atelier.amount_too_large'));
  const surcharge = prioritySurcharge(subtotal, priority, settings);
  // The discount can't exceed what it is taken from, so the total never drops below zero. With a
  // subtotal of 10,000, a surcharge of 1,000 and a discount of 15,000, the discount becomes 11,000
  // and the total 0.
  const discount = clamp(roundMoney(input.discount ?? 0), 0, subtotal + surcharge);
  const total = subtotal + surcharge - discount;
  // A deposit of 0 is kept as a choice; only a missing one gets the suggested share of the total.
  // The insert below then holds it between 0 and the total.
  const deposit = input.deposit ?? suggestedDeposit(total, settings.deposit_percent);

  // Drawn only after the checks above, because the work order codes of the lines are built from it
  // too.
  const order_no = nextDocumentNumber(ctx, 'atelier_order');
  const id = insertRow(ctx, 'atelier_orders', {
    order_no,
    customer_id,
    measurement_version_id,
    order_type: input.order_type ?? 'bespoke',
    occasion: input.occasion?.trim() || null,
    event_date: input.event_date || null,
    measurement_date: input.measurement_date || null,
    fabric_ready_date: input.fabric_ready_date || null,
    expected_at,
    priority,
    sales_rep_id: input.sales_rep_id ?? requireUser(ctx).id,
    designer_id: input.designer_id,
    order_date: now(),
    subtotal,
    surcharge,
    discount,
    total,
    balance_due: total,
    deposit_required: clamp(roundMoney(deposit), 0, total),
    group_id,
    parent_order_id,
    estimated_cost,
    notes: input.notes?.trim() || null,
    terms_signature: input.terms_signature || null,
    track_token: randomBytes(9).toString('base64url'),
  });
  // Codes count from 1 and sort_order from 0: the second garment of order A7 gets the code A7-2
  // and position 1.
  for (const [index, line] of lines.entries()) {
    const place = { order_id: id, work_order_code: `${order_no}-${index + 1}`, sort_order: index };
    // A garment's own measurements win over the order's. Since version is spread in last, it
    // replaces whatever the line held.
    const version = line.measurement_version_id ?? measurement_version_id;
    insertRow(ctx, 'atelier_order_lines', { ...line, ...place, measurement_version_id: version }, false);
  }
  addHistory(ctx, { order_id: id, to_stage: FIRST_STAGE, note: english('finance.memo.order_taken') });
  // Points the client's place in the group at this order. It replaces an earlier order of the same
  // client there, and changes nothing if the client isn't a member.
  if (group_id) {
    ctx.db
      .prepare('UPDATE atelier_group_members SET order_id = ? WHERE group_id = ? AND customer_id = ?')
      .run(id, group_id, customer_id);
  }
  audit(ctx, 'atelier.order_created', 'atelier_order', id, null, {
    order_no,
    total,
    priority,
    garments: lines.length,
  });
  return id;
}

/** Lines, prices, priority and client stay as they were taken. An empty field is cleared. */
export function updateOrder(
  ctx: ServiceContext,
  id: number,
  { custom_fields, fabric, ...patch }: Omit<ChannelData<'atelier.updateOrder'>, 'id'>,
): AtelierOrderDetail {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    const order = openOrder(ctx, id);
    assertStaff(ctx, patch, order);
    // Undefined leaves the measurements alone, while null takes them off the order, so the test
    // can't be for a falsy value.
    if (patch.measurement_version_id !== undefined) cutFrom(ctx, order, patch.measurement_version_id);
    const estimated_cost = fabric ? chooseFabric(ctx, id, fabric) : order.estimated_cost;
    // A field that is present but undefined counts as not sent. With notes '' and occasion
    // undefined, notes becomes null and occasion stays as it was.
    const fields = (Object.keys(patch) as (keyof typeof patch)[]).filter(
      (field) => patch[field] !== undefined,
    );
    const after = Object.fromEntries(
      fields.map((field) => [field, field === 'expected_at' ? dueTime(patch[field]) : patch[field] || null]),
    );
    saveValuesForId(ctx, 'atelier_orders', id, custom_fields, { creating: false });
    if (fields.length > 0 || custom_fields || fabric)
      updateRow(ctx, 'atelier_orders', id, {
        ...after,
        ...(fabric && { ordered_at: now(), estimated_cost }),
      });
    if (fabric) supplyChosenFabric(ctx, id, fabric.line_id);
    // Custom fields alone add no entry here. The earlier values come from the order as read before
    // the update, limited to the fields that were sent.
    if (fields.length > 0 || fabric) {
      const before = Object.fromEntries(fields.map((field) => [field, order[field]]));
      audit(ctx, 'atelier.order_updated', 'atelier_order', id, before, { ...after, fabric });
    }
    return getOrder(ctx, id);
  });
}

/** Garments that have measurements of their own keep them. */
function cutFrom(ctx: ServiceContext, order: OrderWithNames, versionId: number | null): void {
  const stored = order.measurement_version_id;
  assertLink(ctx, 'measurement_versions', versionId, stored, msg('errors.missing.measurements'));
  // Moves the garments that followed the order's old version. If the order goes from 4 to 7, lines
  // with null, 4 and 9 end with 7, 7 and 9. Where the order had none, only the lines without a
  // version move, as SQL never finds anything equal to NULL.
  ctx.db
    .prepare(
      `UPDATE atelier_order_lines SET measurement_version_id = ?
       WHERE order_id = ? AND (measurement_version_id IS NULL OR measurement_version_id = ?)`,
    )
    .run(versionId, order.id, stored);
}

/**
 * An order may have no due time: empty text, null and undefined all become null. Any other text
 * has to pass requireMoment.
 */
function dueTime(text: string | null | undefined): string | null {
  return text ? requireMoment(text, 'expected_at', msg('errors.atelier.choose_when_order_due')) : null;
}

type Staff = Pick<OrderInput, 'sales_rep_id' | 'designer_id'>;

/** No foreign key checks a person. */
function assertStaff(ctx: ServiceContext, named: Staff, stored: Staff = {}): void {
  // On a new order there is no stored person to compare with, hence the empty default for stored.
  for (const role of ['sales_rep_id', 'designer_id'] as const) {
    assertLink(ctx, 'users', named[role], stored[role], msg('errors.missing.person'));
  }
}
