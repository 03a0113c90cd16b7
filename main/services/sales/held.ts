import { isEmptyValue } from '../../../shared/customFields/answers.ts';
import type { CustomFieldValues } from '../../../shared/customFields/definition.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { roundMoney } from '../../../shared/money.ts';
import type { CartLine } from '../../../shared/sales/cart.ts';
import type { ServiceContext } from '../../context.ts';
import { OPEN_HELD_SALES, STANDING, storedCart } from '../../db/heldSales.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { AppError, invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { parseJson } from '../../json.ts';
import { may } from '../../may.ts';
import { audit } from '../audit/audit.ts';
import { getCustomer } from '../customers/customers.ts';
import { formFields } from '../customFields/answers.ts';
import { isPlainObject } from '../customFields/kinds.ts';
import { serialsOnShelf } from '../inventory/serials.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { assertVisible, ownerClause } from '../users/visibility.ts';
import type { HeldSale, HeldSaleRow, ResumedSale } from './records.ts';

/** Carts that were parked. They stay on this database, and checkout prices them again. */

export type HoldInput = Omit<ChannelData<'sales.hold'>, 'lines'> & {
  lines: readonly CartLine[];
  /** Whoever is at the till rings it up, such as what a customer ordered ahead. */
  forAnybody?: boolean;
};

export function laybyPaid(ctx: ServiceContext, heldId: number): number {
  return ctx.db
    .prepare<{ paid: number }>(
      `SELECT COALESCE(SUM(amount), 0) AS paid FROM layby_payments WHERE held_sale_id = ? AND ${STANDING}`,
    )
    .get(heldId)!.paid;
}

export function holdSale(ctx: ServiceContext, input: HoldInput): HeldSale {
  const user = requireUser(ctx);
  if (input.lines.length === 0) throw invalid(msg('errors.sales.nothing_hold'));
  const answered = Object.values(input.custom_fields ?? {}).some((answer) => !isEmptyValue(answer));
  return ctx.db.transaction(() => {
    if (input.customer_id) getCustomer(ctx, { id: input.customer_id });
    const former = input.held_sale_id ? findHeld(ctx, input.held_sale_id) : undefined;
    // Two tills that resumed the same cart would park the same goods twice, and the customer would pay for both.
    if (input.held_sale_id && !former) throw heldSaleGone();
    if (former) deleteHeld(ctx, former);
    const reference = input.reference?.trim() || nextNumber(ctx);
    const total = roundMoney(input.total);
    const parkedNow = { user_id: input.forAnybody ? null : user.id, created_at: now() };
    // A cart that is parked again stays whose it was: a manager who looked into it must not take it from the cashier.
    // Goods may have been sent for it since it was parked for the first time.
    const { user_id, created_at } = reference === former?.reference ? former : parkedNow;
    const held = {
      reference,
      total,
      customer_id: input.customer_id,
      user_id,
      created_at,
      order_type: input.order_type,
      cart_json: JSON.stringify(input.lines),
      custom_fields_json: answered ? JSON.stringify(input.custom_fields) : null,
    };
    const id = insertRow(ctx, 'held_sales', held, false);
    audit(ctx, 'sale.held', 'held_sale', id, null, { reference, total });
    return requireHeld(ctx, id);
  });
}

export function heldSaleGone(): AppError {
  return new AppError('held_sale_gone', msg('errors.sales.held_sale_gone'), undefined, 409);
}

/**
 * Other computers of the business don't hear of the cart, but may pack it by its number. So where there are others, none of
 * them gives out the same.
 */
function nextNumber(ctx: ServiceContext): string {
  const number = nextDocumentNumber(ctx, 'held');
  const heard = ctx.db.prepare(`SELECT 1 FROM sync_state WHERE key = 'pull_cursor' AND value > 0`).get();
  return heard ? `${number}-${ctx.deviceId.slice(-4)}` : number;
}

/**
 * A parked cart is for whoever parked it, and for those who see everybody's sales. A lay-by is its customer's: they pay
 * it off with whoever is at the till.
 */
export function assertMayRingUp(ctx: ServiceContext, held: HeldSale): void {
  if (!held.layby) assertVisible(ctx, 'sale', held.user_id, { orUnowned: true });
}

export function listHeld(ctx: ServiceContext): HeldSaleRow[] {
  const own = ownerClause(ctx, 'sale', 'h.user_id', { orUnowned: true });
  return ctx.db
    .prepare<HeldSaleRow>(
      `SELECT h.*, c.name AS customer_name, u.full_name AS user_name,
         (SELECT COALESCE(SUM(amount), 0) FROM layby_payments WHERE held_sale_id = h.id AND ${STANDING}) AS paid
       FROM ${OPEN_HELD_SALES} h LEFT JOIN customers c ON c.id = h.customer_id LEFT JOIN users u ON u.id = h.user_id
       WHERE h.layby = 1 OR ${own.sql} ORDER BY h.id DESC`,
    )
    .all(...own.params);
}

/** Changes nothing: the held sale stays listed until it is rung up or deleted. */
export function resumeHeld(ctx: ServiceContext, { id }: { id: number }): ResumedSale {
  const held = requireHeld(ctx, id);
  assertMayRingUp(ctx, held);
  return {
    ...held,
    lines: withoutSoldSerials(ctx, storedCart(ctx.db, held.cart_json)),
    customer: held.customer_id ? getCustomer(ctx, { id: held.customer_id }) : null,
    paid: laybyPaid(ctx, id),
    custom_fields: visibleAnswers(ctx, held),
  };
}

/** A unit that was sold to somebody else since is left out, so that the till asks which one goes in its place. */
function withoutSoldSerials(ctx: ServiceContext, lines: CartLine[]): CartLine[] {
  const left = serialsOnShelf(
    ctx,
    lines.flatMap(({ serials = [] }) => serials),
  );
  return lines.map((line) =>
    line.serials ? { ...line, serials: line.serials.filter((serial) => left.has(serial)) } : line,
  );
}

/** A held sale that is already gone is no refusal: another till may have rung it up. */
export function deleteHeld(ctx: ServiceContext, { id }: { id: number }): void {
  ctx.db.transaction(() => {
    const held = findHeld(ctx, id);
    if (!held) return;
    assertMayRingUp(ctx, held);
    if (laybyPaid(ctx, id) > 0) throw invalid(msg('errors.sales.money_been_paid_against_lay_call'));
    removeHeld(ctx, id);
    audit(ctx, 'sale.held_deleted', 'held_sale', id);
  });
}

export function removeHeld(ctx: ServiceContext, id: number): void {
  ctx.db.prepare('DELETE FROM held_sales WHERE id = ?').run(id);
}

/** Pick lists may name a cart by its number also after it was rung up. A typed name may be anybody's by then. */
export function keepNumber(ctx: ServiceContext, id: number, sale_id: number): void {
  const emptied = { customer_id: null, user_id: null, cart_json: '[]', custom_fields_json: null };
  updateRow(ctx, 'held_sales', id, { ...emptied, sale_id }, false);
}

export function findHeld({ db }: ServiceContext, id: number): HeldSale | undefined {
  return db.prepare<HeldSale>(`SELECT * FROM ${OPEN_HELD_SALES} WHERE id = ?`).get(id);
}

function requireHeld(ctx: ServiceContext, id: number): HeldSale {
  const held = findHeld(ctx, id);
  if (!held) throw notFound(msg('errors.missing.held_sale'));
  return held;
}

function visibleAnswers(ctx: ServiceContext, held: HeldSale): CustomFieldValues {
  const stored = parseJson(held.custom_fields_json);
  if (!isPlainObject(stored) || !may(ctx, 'sale.view')) return {};
  const visible = new Set(formFields(ctx, 'sales').map((field) => field.field_key));
  return Object.fromEntries(Object.entries(stored).filter(([key]) => visible.has(key))) as CustomFieldValues;
}
