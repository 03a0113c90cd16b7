/*
 * Books goods that go back to a supplier, and lists and reads such returns. returnToSupplier opens
 * the return, has returnItem settle price, stock and return line for one item after another, and
 * turns the amounts they hand back into the totals, the supplier's balance and the journal entry.
 * The items share the order's lines in memory, where takeFromLine counts up what has gone back.
 * Deliveries that have gone back whole are dealt with after that, ending with repricing. The
 * booking runs in one transaction, so a refused item leaves nothing behind.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { roundMoney } from '../../../shared/money.ts';
import type { PageResult } from '../../../shared/paging.ts';
import {
  type LineAmounts,
  lineAmounts,
  sumAmounts,
  takeBack,
  taxOfReturned,
} from '../../../shared/purchasing/costs.ts';
import { stockQuantity, tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import { paginate } from '../../db/paginate.ts';
import { insertRow, requireRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import { stockCost } from '../inventory/goods.ts';
import { branchOfPlace, stockPlaceId } from '../inventory/places.ts';
import { revaluing } from '../inventory/stockValue.ts';
import { fromStock, toStock } from '../inventory/units.ts';
import { postJournal, signedLine } from '../ledger/posting.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { purchasesOf } from './access.ts';
import { assertAmountFits, changeSupplierBalance } from './balance.ts';
import { deliveredLines } from './billedPrices.ts';
import { orderItems, orderOfSupplier } from './orders.ts';
import type {
  BookedCorrection,
  DeliveredLine,
  PurchaseOrder,
  PurchaseOrderItem,
  SupplierReturnDetail,
  SupplierReturnRow,
} from './records.ts';
import { repriceWithout } from './repricing.ts';
import { takeOutOfStock } from './returnedStock.ts';
import { forgetDeliveries, wholeDeliveries } from './wholeDeliveries.ts';

type ReturnInput = ChannelData<'purchasing.returnToSupplier'>;
type Item = ReturnInput['items'][number];
type Product = Tables['products'];
type NamedOrder = PurchaseOrder & { lines: PurchaseOrderItem[]; delivered: DeliveredLine[] };
type OpenReturn = Pick<ReturnInput, 'before_count' | 'written_off'> & {
  id: number;
  warehouse_id: number;
  note: string;
  order: NamedOrder | null;
};

/**
 * Sends goods back and credits the supplier's balance. Goods that came on an order go back at the price that its latest
 * deliveries were billed at, without the freight. The order's status stays as it is, and so does the product's average cost
 * unless a whole delivery goes back.
 */
export function returnToSupplier(ctx: ServiceContext, input: ReturnInput): BookedCorrection {
  const user = requireUser(ctx);
  const reason = input.reason.trim();
  if (!reason) throw invalid(msg('errors.purchasing.say_why_goods_going_back'), { field: 'reason' });
  const items = input.items.filter(({ quantity }) => quantity > 0);
  if (items.length === 0) throw invalid(msg('errors.purchasing.enter_what_going_back'));

  return ctx.db.transaction(() => {
    const supplier = requireRow(ctx, 'suppliers', input.supplier_id, msg('errors.missing.supplier'));
    const purchase_order_id = input.purchase_order_id ?? null;
    const order = purchase_order_id
      ? {
          ...orderOfSupplier(ctx, purchase_order_id, supplier.id),
          lines: orderItems(ctx, purchase_order_id),
          delivered: deliveredLines(ctx, purchase_order_id),
        }
      : null;
    const warehouse_id =
      order && !input.warehouse_id ? order.warehouse_id : stockPlaceId(ctx, input.warehouse_id);
    const return_no = nextDocumentNumber(ctx, 'supplier_return');
    const heading = { return_no, supplier_id: supplier.id, purchase_order_id };
    // The heading goes in before the totals are known, because the return lines and movements need
    // its id; the sums are filled in below.
    const id = insertRow(ctx, 'supplier_returns', {
      ...heading,
      warehouse_id,
      branch_id: branchOfPlace(ctx, warehouse_id),
      reason: reason.slice(0, 500),
      user_id: user.id,
    });

    const opened = {
      id,
      warehouse_id,
      order,
      before_count: input.before_count,
      written_off: input.written_off,
      note: english('finance.memo.sent_back_to', { number: return_no, name: supplier.name }),
    };
    const returned = items.map((item) => returnItem(ctx, opened, item));
    const sums = sumAmounts(returned);
    const { total, tax_total } = sums;
    // Leaves out untracked goods, tracked ones that were written off, and those whose stock cost
    // is 0.
    const stocked = returned.filter(({ cost }) => cost > 0);
    const whole = purchase_order_id ? wholeDeliveries(ctx, { id, purchase_order_id }, stocked) : [];
    const cost = [...returned, ...whole.map(({ beyond }) => ({ cost: beyond }))].reduce(
      (sum, item) => sum + item.cost,
      0,
    );
    const uncounted = returned.reduce((sum, item) => sum + item.uncounted, 0);
    // Balances the entry: goods with a stock cost of 60 that are credited at 50 plus 10 tax give
    // 60 + 0 + 10 - 60 = 10, a debit on 5100. A credit above the cost makes it negative.
    const lost = cost + uncounted + tax_total - total;

    assertAmountFits(total);
    updateRow(ctx, 'supplier_returns', id, sums);
    changeSupplierBalance(ctx, supplier.id, -total);
    const memo = english('finance.memo.returned_to', { name: supplier.name, number: return_no });
    // The movements carry the supplier's price, but the stock loses its own cost. For 10 pieces
    // credited at 5 that cost 6, `moved` is 50 and `cost` is 60, so the product is corrected by
    // -10.
    postJournal(ctx, {
      memo,
      reference_type: 'supplier_return',
      reference_id: id,
      // Their movements say what the supplier pays for them.
      ...revaluing(
        ctx,
        [
          ...returned.map(
            ({ product_id, moved, cost }) => [product_id, { corrected: moved - cost }] as const,
          ),
          ...whole.map(({ product_id, beyond }) => [product_id, { corrected: -beyond }] as const),
        ],
        [
          { account: '2000', debit: total },
          { account: '1200', credit: cost },
          { account: '5200', credit: uncounted },
          { account: '2100', credit: tax_total },
          // What the supplier doesn't credit, such as freight, or credits beyond the goods' cost.
          signedLine('5100', lost),
        ],
      ),
    });
    forgetDeliveries(ctx, memo, whole);
    audit(ctx, 'purchase.returned', 'supplier_return', id, null, { ...heading, total, reason });
    saveValuesForId(ctx, 'supplier_returns', id, input.custom_fields, { creating: true });
    // Repricing looks for the latest delivery that has no return against it, so it has to run
    // after the lines of this return are written.
    return { return_id: id, return_no, total, repriced: repriceWithout(ctx, whole) };
  });
}

/**
 * Works in two units: the item's quantity and price are in the unit that was entered, while stock,
 * limits and unit cost are in stock units. `factor` leads from one to the other.
 */
function returnItem(
  ctx: ServiceContext,
  { id, warehouse_id, note, order, before_count, written_off }: OpenReturn,
  item: Item,
): LineAmounts & {
  product_id: number;
  variant_id: number | null;
  quantity: number;
  moved: number;
  cost: number;
  uncounted: number;
} {
  const product = ctx.db.prepare<Product>('SELECT * FROM products WHERE id = ?').get(item.product_id);
  if (!product) throw notFound(msg('errors.missing.product'));
  const line = order && orderLineOf(order, product, item);
  const variant_id = item.variant_id ?? line?.variant_id ?? null;
  const factor = item.unit_id ? toStock(ctx, product.id, item.unit_id, 1).factor : (line?.unit_factor ?? 1);
  const quantity = line
    ? takeFromLine(order, line, product, item, factor)
    : tidyQuantity(item.quantity * factor);

  const deliveries = order && line ? order.delivered.filter((one) => one.item_id === line.id) : [];
  const tax_rate = item.tax_rate ?? taxOfReturned(deliveries) ?? line?.tax_rate ?? 0;
  const billed = takeBack(deliveries, quantity);
  // Billed prices are per unit of the order line: 24 for a box of 12 becomes 24 / 12 * 1 = 2 when
  // pieces go back. An entered price is taken as it is. With neither a price nor an order line
  // this is null, and the stock cost is used.
  const price = item.unit_cost ?? (line && ((billed ?? line.billed_in_unit) / line.unit_factor) * factor);
  const unit_cost =
    price === null ? stockCost(ctx, { product_id: product.id, variant_id }) : roundMoney(price / factor);
  // Worked out in the entered unit so that rounding doesn't multiply: a box of 3 at 10 gives 10,
  // while 3 pieces at a rounded 3.33 would give 9.99.
  const amounts =
    price === null
      ? lineAmounts(quantity, unit_cost, tax_rate)
      : lineAmounts(quantity / factor, price, tax_rate);
  // Below one unit the unit cost can exceed the total, as with 0.1 at 50, so the larger of the two
  // is checked.
  assertAmountFits(Math.max(amounts.total, unit_cost));

  const goods = {
    product_id: product.id,
    variant_id,
    quantity,
    unit_cost,
  };
  const sent = { ...goods, batch_id: item.batch_id, warehouse_id, reference_id: id, note };
  const { serials } = item;
  // Written-off goods have left the stock already, so taking them out here would count them twice.
  const batch_id = written_off
    ? null
    : takeOutOfStock(ctx, product, line, { ...sent, serials, before_count });
  const returnLine = {
    ...goods,
    return_id: id,
    batch_id,
    purchase_order_item_id: line?.id,
    name: line?.name ?? product.name,
    tax_rate,
    line_total: amounts.total,
  };
  // It syncs inside its return.
  insertRow(ctx, 'supplier_return_items', returnLine, false);
  // What was written off was booked as lost, and the credit makes up for that.
  if (written_off && product.track_stock) return { ...amounts, ...goods, moved: 0, cost: 0, uncounted: 0 };
  // Untracked goods have no stock value to reduce, so their net amount is credited to 5200 through
  // `uncounted` instead of to 1200.
  return {
    ...amounts,
    ...goods,
    ...(product.track_stock
      ? {
          moved: roundMoney(quantity * unit_cost),
          cost: roundMoney(quantity * stockCost(ctx, goods)),
          uncounted: 0,
        }
      : { moved: 0, cost: 0, uncounted: amounts.net }),
  };
}

/** The line sets the price and the limit, so it must be one for the very product that goes back. */
function orderLineOf(order: NamedOrder, product: Product, item: Item): PurchaseOrderItem {
  // If the item names neither variant nor line, the first line of the product is taken, and
  // returnItem gets the variant from it.
  const line = order.lines.find(
    ({ id, product_id, variant_id }) =>
      product_id === product.id &&
      (!item.variant_id || item.variant_id === variant_id) &&
      (!item.purchase_order_item_id || item.purchase_order_item_id === id),
  );
  if (line) return line;
  throw invalid(
    msg('errors.purchasing.product_name_not_po_number', {
      product_name: product.name,
      po_number: order.po_number,
    }),
  );
}

/** Counts the item against what arrived on its line and has not gone back yet. Returns it in stock units. */
function takeFromLine(
  order: NamedOrder,
  line: PurchaseOrderItem,
  product: Product,
  item: Item,
  factor: number,
): number {
  // For 36 received and 12 returned, 24 can still go back; in boxes of 12 the message says 2.
  const returnable = tidyQuantity(line.received_quantity - line.returned_quantity);
  const quantity = stockQuantity(item.quantity, factor, returnable, line);
  if (quantity > returnable) {
    throw invalid(
      msg('errors.purchasing.only_returnable_product_name_arrived_po', {
        returnable: String(fromStock(returnable, factor)),
        product_name: product.name,
        po_number: order.po_number,
      }),
    );
  }
  // Changes the loaded line, so that a second item for it meets the lower limit: with 6 returnable
  // and two items of 4, the second finds only 2 left.
  line.returned_quantity = tidyQuantity(line.returned_quantity + quantity);
  return quantity;
}

/**
 * The order is a left join because a return can be booked without one and would otherwise drop
 * out.
 */
const WITH_NAMES = `supplier_returns r JOIN suppliers s ON s.id = r.supplier_id
  LEFT JOIN purchase_orders o ON o.id = r.purchase_order_id`;

export function listSupplierReturns(
  ctx: ServiceContext,
  query: ChannelData<'purchasing.supplierReturns'>,
): PageResult<SupplierReturnRow> {
  const { conditions, params, where } = filters('r.deleted_at IS NULL');
  // The limit that purchasesOf puts on `r.user_id` becomes one more condition, so the filters
  // below can only narrow the list further.
  const owner = purchasesOf(ctx, 'r.user_id');
  where(owner.sql, ...owner.params);
  if (query.supplier_id) where('r.supplier_id = ?', query.supplier_id);
  if (query.purchase_order_id) where('r.purchase_order_id = ?', query.purchase_order_id);
  // `orderBy` comes after the query's own fields and so wins over them: the highest ids come
  // first.
  return paginate(
    ctx.db,
    `SELECT r.*, s.name AS supplier_name, o.po_number, u.full_name AS user_name,
       (SELECT COUNT(*) FROM supplier_return_items WHERE return_id = r.id) AS item_count
     FROM ${WITH_NAMES} LEFT JOIN users u ON u.id = r.user_id WHERE ${conditions.join(' AND ')}`,
    params,
    { ...query, orderBy: 'r.id DESC' },
  );
}

export function getSupplierReturn(ctx: ServiceContext, { id }: { id: number }): SupplierReturnDetail {
  const found = ctx.db
    .prepare<Omit<SupplierReturnDetail, 'items'>>(
      `SELECT r.*, s.name AS supplier_name, o.po_number FROM ${WITH_NAMES} WHERE r.id = ?`,
    )
    .get(id);
  if (!found) throw notFound(msg('errors.missing.supplier_return'));
  // Sorted by id, the lines come in the order in which returnItem inserted them.
  const items = ctx.db
    .prepare<Tables['supplier_return_items']>(
      'SELECT * FROM supplier_return_items WHERE return_id = ? ORDER BY id',
    )
    .all(id);
  return { ...found, items };
}
