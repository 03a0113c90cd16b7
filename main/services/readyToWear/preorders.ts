/*
 * Takes, changes and cancels clients' pre-orders and reads them for lists. Reads share the SELECT
 * built by preordersOf, and what they return passes through withoutHiddenCard. Changing and
 * cancelling begin with openPreorder, which refuses a closed one. Each write runs its checks on
 * stored rows, its updates and its audit entry inside one transaction. Money that comes with a new
 * pre-order is billed as a deposit against the saved row, and a cancellation splits the paid
 * amount into a kept part, cash and store credit.
 */
import { keptOnCancellation } from '../../../shared/fashion/orders.ts';
import { isOpenPreorder, makesForTheDay } from '../../../shared/fashion/preorders.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { LARGEST_AMOUNT, roundMoney } from '../../../shared/money.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { may } from '../../may.ts';
import { fashionOf } from '../atelier/settings.ts';
import { audit } from '../audit/audit.ts';
import { requireShift } from '../cash/drawer.ts';
import { groupOf, memberPriceWithTax } from '../customers/groupPrices.ts';
import { type Goods, requireGoods } from '../inventory/goods.ts';
import { requireRightToCancel } from '../sales/approvals.ts';
import { releaseDeposit, takeDeposits } from '../sales/deposits.ts';
import { sumOf } from '../sales/tenders.ts';
import { mayOversell } from '../settings/modules.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { getSettings } from '../settings/settings.ts';
import { billWork } from '../tradeWork/till.ts';
import { requirePriceRight } from '../users/priceRights.ts';
import type { Preorder } from './records.ts';

/**
 * The pre-orders `o` with their client `c` and style `p`, ready for further conditions. What isn't ready can be collected
 * where nobody counts its stock, where goods are sold before they are entered, and where it is made for its day.
 */
export function preordersOf(ctx: ServiceContext): string {
  const settings = getSettings(ctx.db);
  const mayCollectAny = mayOversell(ctx.db) || makesForTheDay(settings);
  // The text ends inside its WHERE clause, so callers append "AND ..." and must use the aliases o,
  // c, p, v and g. In SQLite, CROSS JOIN also fixes the join order: pre-orders are read first,
  // then client and product are looked up by id. A waiting pre-order for a style with counted
  // stock gets can_collect 0 unless mayCollectAny holds.
  return `SELECT o.*, c.name AS customer_name, c.phone AS customer_phone, c.customer_group_id,
    p.name AS product_name, v.name AS variant_name, g.code AS gift_card,
    (SELECT allow_decimal FROM units WHERE id = p.unit_id) AS unit_allow_decimal,
    o.status = 'ready' OR (o.status = 'waiting'
      AND (p.track_stock = 0 OR ${mayCollectAny})) AS can_collect
  FROM preorders o CROSS JOIN customers c ON c.id = o.customer_id CROSS JOIN products p ON p.id = o.product_id
  LEFT JOIN product_variants v ON v.id = o.variant_id LEFT JOIN gift_cards g ON g.id = o.gift_card_id WHERE o.deleted_at IS NULL`;
}

/**
 * Relies on the alias `o`, so it fits behind preordersOf or another query that names the
 * pre-orders that way.
 */
export const OPEN_PREORDER = `o.status IN ('waiting', 'ready')`;

/** Soonest due first. */
export function listPreorders(
  ctx: ServiceContext,
  status: ChannelData<'rtw.preorders'>['status'] = 'open',
): Preorder[] {
  // The condition becomes part of the SQL text, so values belong in `params`, where they are
  // bound. Pre-orders without a due date come last, and equal dates are ordered by id.
  const list = (condition: string, ...params: string[]) =>
    ctx.db
      .prepare<Preorder>(`${preordersOf(ctx)} AND ${condition} ORDER BY o.due_date NULLS LAST, o.id`)
      .all(...params)
      .map((preorder) => withoutHiddenCard(ctx, preorder));
  if (status === 'open') return list(OPEN_PREORDER);
  // 'TRUE' keeps the appended AND valid when there is nothing to filter.
  return status === 'all' ? list('TRUE') : list('o.status = ?', status);
}

export function getPreorder(ctx: ServiceContext, id: number): Preorder {
  // A deleted pre-order counts as missing here, because preordersOf leaves it out.
  const preorder = ctx.db.prepare<Preorder>(`${preordersOf(ctx)} AND o.id = ?`).get(id);
  if (!preorder) throw notFound(msg('errors.missing.pre_order'));
  return withoutHiddenCard(ctx, preorder);
}

/** Whoever knows a gift card's code can spend it. */
function withoutHiddenCard(ctx: ServiceContext, preorder: Preorder): Preorder {
  // Works on a copy and blanks the code alone, so the rest of the pre-order stays readable without
  // the right.
  return may(ctx, 'customer.view') ? preorder : { ...preorder, gift_card: null };
}

/** A pre-order that is neither collected nor cancelled. */
export function openPreorder(ctx: ServiceContext, id: number): Preorder {
  const preorder = getPreorder(ctx, id);
  const { status, preorder_no } = preorder;
  if (!isOpenPreorder(status)) throw invalid(msg('errors.rtw.preorder_no_closed', { preorder_no }));
  return preorder;
}

/** "Linen shirt (M)" */
export function itemName({ product_name, variant_name }: Preorder): string {
  return variant_name ? `${product_name} (${variant_name})` : product_name;
}

/** Payments that come with it are taken as a deposit at once, so they need an open shift. */
export function createPreorder(ctx: ServiceContext, input: ChannelData<'rtw.createPreorder'>): Preorder {
  const user = requireUser(ctx);
  const { customer_id, product_id, variant_id = null, payments } = input;
  // No quantity means one piece. The check comes after tidying because the tidied figure is what
  // gets priced and stored.
  const quantity = tidyQuantity(input.quantity ?? 1);
  if (quantity <= 0) throw invalid(msg('errors.rtw.how_many'));

  return ctx.db.transaction(() => {
    const client = requireRow(ctx, 'customers', customer_id, msg('errors.missing.client'));
    // The deposit, and store credit after a cancellation, are booked to this client, so the
    // pre-order needs somebody it can be traced to.
    if (client.is_walk_in) throw invalid(msg('errors.rtw.pre_order_needs_named_client_call'));
    const list_price = memberPriceWithTax(ctx, styleToOrder(ctx, input), client.customer_group_id);
    const unit_price = input.unit_price ?? list_price;
    // What the client is let off against the list price, tax included. List price 120, agreed 100,
    // two pieces: 40. An agreed price of 130 gives 0 and not a negative discount.
    const given = Math.max(0, list_price - unit_price) * quantity;
    const authorized_by = requirePriceRight(ctx, { given }, input.authorized_by);
    const total = totalOf(unit_price, quantity);
    const paying = sumOf(payments);
    if (paying > total) throw invalid(msg('errors.rtw.more_than_pre_order_comes'));
    // Without an agreed deposit, what is paid now counts as the agreed one. It is capped at the
    // total: 250 asked on a total of 200 is stored as 200.
    const deposit = Math.min(input.deposit ?? paying, total);

    const preorder_no = nextDocumentNumber(ctx, 'preorder');
    // `paid` starts at 0 even when money comes along, because the deposit is billed below against
    // this row's id and the row has to exist first. An empty due date or note is stored as null.
    const id = insertRow(ctx, 'preorders', {
      preorder_no,
      customer_id,
      product_id,
      variant_id,
      quantity,
      unit_price,
      total,
      paid: 0,
      deposit_requested: deposit,
      status: 'waiting',
      due_date: input.due_date || null,
      notes: input.notes || null,
      user_id: user.id,
    });
    // The billed amount is the sum of the payments, so the deposit lines and the money handed over
    // agree.
    if (paying > 0) {
      const { lines } = billWork(ctx, { kind: 'preorder', id, part: 'deposit', amount: paying });
      takeDeposits(ctx, { lines, payments, customer_id });
    }
    // The list price and who approved it are noted just when the price was lowered; spreading
    // `false` adds no fields.
    audit(ctx, 'preorder.created', 'preorder', id, null, {
      preorder_no,
      total,
      deposit,
      paid: paying,
      ...(given > 0 && { list_price, authorized_by }),
    });
    // Read again, so that the answer carries the joined names and the row as it stands after the
    // deposit.
    return getPreorder(ctx, id);
  });
}

/** A client wants something else, another day or more of it. Goods that stay the same keep the price that was agreed. */
export function changePreorder(ctx: ServiceContext, input: ChannelData<'rtw.changePreorder'>): void {
  requireUser(ctx);
  const { id, product_id, variant_id = null } = input;
  const quantity = tidyQuantity(input.quantity);
  if (quantity <= 0) throw invalid(msg('errors.rtw.how_many'));
  ctx.db.transaction(() => {
    const before = openPreorder(ctx, id);
    // An omitted variant_id was defaulted to null above. Left undefined, it would differ from the
    // null in the database, and unchanged goods would get a new price.
    const isSame = product_id === before.product_id && variant_id === before.variant_id;
    // Agreed at 80 with a list price of 95 today, going from two pieces to three costs 240. Since
    // styleToOrder is skipped as well, a style that got sizes in the meantime can still be given
    // another day.
    const unit_price = isSame
      ? before.unit_price
      : memberPriceWithTax(ctx, styleToOrder(ctx, input), groupOf(ctx, before.customer_id));
    const total = totalOf(unit_price, quantity);
    // The total may come down to what was paid, but not below it. With 100 paid, going from two
    // pieces at 80 to one gives 80 and is refused.
    if (total < before.paid) throw invalid(msg('errors.rtw.less_than_paid'));
    // An omitted deposit keeps the earlier one, capped at the new total, whereas an omitted due
    // date or note is cleared. Callers that want to keep those two must send them again.
    const changed = {
      product_id,
      variant_id,
      quantity,
      unit_price,
      total,
      deposit_requested: Math.min(input.deposit ?? before.deposit_requested, total),
      due_date: input.due_date || null,
      notes: input.notes || null,
    };
    updateRow(ctx, 'preorders', id, changed);
    // `before` was read ahead of the update, so it still holds the old figures for the audit.
    const { quantity: ordered, total: price, due_date } = before;
    audit(ctx, 'preorder.changed', 'preorder', id, { quantity: ordered, total: price, due_date }, changed);
  });
}

function totalOf(unitPrice: number, quantity: number): number {
  // Rounded once, after multiplying, so that a fractional quantity doesn't multiply a rounding
  // difference.
  const total = roundMoney(unitPrice * quantity);
  if (total > LARGEST_AMOUNT) throw invalid(msg('errors.sales.amount_too_large'));
  return total;
}

/** A style in sizes needs one: its stock comes by size, and a pre-order without would wait for ever. */
function styleToOrder(
  ctx: ServiceContext,
  { product_id, variant_id }: Pick<ChannelData<'rtw.createPreorder'>, 'product_id' | 'variant_id'>,
): Goods {
  // In the order requireGoods takes them: first the style, then the size. `as const` makes this a
  // tuple, which TypeScript needs for spreading it into the arguments.
  const missing = [msg('errors.missing.style'), msg('errors.missing.size_colour')] as const;
  const goods = requireGoods(ctx, { product_id, variant_id }, ...missing);
  const sizes = ctx.db.prepare(
    'SELECT 1 FROM product_variants WHERE product_id = ? AND is_active = 1 AND deleted_at IS NULL',
  );
  // Sizes that are inactive or deleted don't count, so a style left with none in use can be
  // ordered without one.
  if (!variant_id && sizes.get(product_id))
    throw invalid(msg('errors.stock_issues.choose_which_p_name_wanted', { p_name: goods.product.name }));
  return goods;
}

/** The house keeps its share of the deposits and gives the rest back. The deposit receipts stay as they are. */
export function cancelPreorder(ctx: ServiceContext, input: ChannelData<'rtw.cancelPreorder'>): Preorder {
  requireUser(ctx);
  const { id, refund_as, payment_method_id } = input;
  const reason = input.reason.trim();
  if (!reason) throw invalid(msg('errors.rtw.say_why'));

  return ctx.db.transaction(() => {
    const { preorder_no, customer_id, paid } = openPreorder(ctx, id);
    const approved_by = requireRightToCancel(ctx, 'sale.refund', input.authorized_by);
    const percent = fashionOf(ctx).cancellation_keep_percent;
    // With 'none' the house keeps everything that was paid. Otherwise, if 60 of 200 is kept, 140
    // goes back: as cash when refund_as is 'cash', else as store credit.
    const kept = refund_as === 'none' ? paid : keptOnCancellation(paid, percent, input.keep_amount);
    const back = paid - kept;
    const refund = refund_as === 'cash' ? back : 0;
    const noShift = msg('errors.atelier.open_your_shift_before_paying_money');

    // An open shift is demanded here just when cash leaves the drawer; store credit and a full
    // keep go on without this check.
    if (refund > 0) requireShift(ctx, noShift, input.drawer);
    // Kept part, refund and store credit add up to `held`, so a change to one of them has to be
    // balanced by another.
    const card = releaseDeposit(ctx, {
      reference_type: 'preorder',
      reference_id: id,
      memo: english('finance.memo.cancelled', { number: preorder_no }),
      held: paid,
      refund: {
        amount: refund,
        method_id: payment_method_id,
        drawer: input.drawer,
        reason: english('finance.memo.refund', { number: preorder_no }),
        noShift,
      },
      storeCredit: { amount: back - refund, customer_id },
    });
    // The reason replaces the notes the pre-order had. There may be no card, hence the optional
    // id.
    updateRow(ctx, 'preorders', id, {
      status: 'cancelled',
      cancelled_at: now(),
      gift_card_id: card?.id,
      notes: reason,
    });
    audit(ctx, 'preorder.cancelled', 'preorder', id, null, { kept, back, as: refund_as, approved_by });
    return getPreorder(ctx, id);
  });
}
