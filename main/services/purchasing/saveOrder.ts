/*
 * Saves purchase orders while they are drafts. Each incoming line is checked and priced first, the
 * header takes its totals from the sum of the line amounts, and then header, lines, audit entry
 * and custom fields are written in one transaction, so a failure at a late step undoes the earlier
 * ones. An edit replaces the stored lines as a whole. Whether a warehouse must be chosen is a
 * separate check that saving does not run itself, so a caller that wants it has to run it too.
 */
import { setProblem } from '../../../shared/catalogue/goods.ts';
import { type PriceRule, priceRuleColumns, priceRuleProblem } from '../../../shared/catalogue/priceRules.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { roundMoney } from '../../../shared/money.ts';
import { hasPermission } from '../../../shared/permissions/hasPermission.ts';
import { lineAmounts, sumAmounts } from '../../../shared/purchasing/costs.ts';
import { LARGEST_QUANTITY } from '../../../shared/quantity.ts';
import type { ServiceContext, SessionUser } from '../../context.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import { AppError, invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { cancelApproval } from '../approvals/engine.ts';
import { audit } from '../audit/audit.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import { requireGoods } from '../inventory/goods.ts';
import { branchOfPlace, stockPlaceId } from '../inventory/places.ts';
import { toWholeStock } from '../inventory/units.ts';
import { today } from '../settings/clock.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { getSettings } from '../settings/settings.ts';
import { assertAmountFits } from './balance.ts';
import { requireOrder } from './orders.ts';
import { KEEPS_PRICE } from './repricing.ts';
import { storedSupplier } from './suppliers.ts';

type OrderInput = ChannelData<'purchasing.save'>;

/** A business with several warehouses says where each new order goes. Orders drafted from suggestions may leave it open. */
export function assertWarehouseChosen(ctx: ServiceContext, { id, warehouse_id }: OrderInput): void {
  if (!id && !warehouse_id && getSettings(ctx.db).inventory.warehouses) {
    throw invalid(msg('errors.purchasing.warehouse_required'), { field: 'warehouse_id' });
  }
}

/** Creates a draft, or rewrites one, and returns its id. Lines arrive in the unit ordered and are stored in stock units. */
export function savePurchaseOrder(ctx: ServiceContext, input: OrderInput): number {
  const user = requireUser(ctx);
  if (input.items.length === 0) throw invalid(msg('errors.inventory.add_least_one_item'));
  return ctx.db.transaction(() => {
    const supplier = storedSupplier(ctx, input.supplier_id);
    // A deleted supplier stops a new order but not an edit, so a draft can still be changed after
    // its supplier was deleted.
    if (!input.id && supplier.deleted_at) throw notFound(msg('errors.missing.supplier'));
    const lines = input.items.map((item) => priceLine(ctx, user, item));
    const warehouse_id = stockPlaceId(ctx, input.warehouse_id);
    const order = {
      supplier_id: supplier.id,
      warehouse_id,
      branch_id: branchOfPlace(ctx, warehouse_id),
      order_date: input.order_date || today(ctx),
      expected_date: input.expected_date || null,
      note: input.note || null,
      ...sumAmounts(lines.map(({ amounts }) => amounts)),
    };
    assertAmountFits(order.total);

    let id = input.id;
    if (id) {
      if (requireOrder(ctx, id).status !== 'draft') {
        throw invalid(msg('errors.purchasing.only_draft_purchase_orders_edited'));
      }
      // The header carries no number, status or user, so an edit by somebody else leaves the order
      // with its number and with the user who created it.
      updateRow(ctx, 'purchase_orders', id, { ...order, state_since: null });
      cancelApproval(ctx, 'purchase_order', id, 'Changed after it was sent for approval');
      // The lines are deleted and inserted anew rather than matched up, so nothing may rely on a
      // line keeping its id across an edit of the draft.
      ctx.db.prepare('DELETE FROM purchase_order_items WHERE purchase_order_id = ?').run(id);
    } else {
      const po_number = nextDocumentNumber(ctx, 'purchase_order');
      id = insertRow(ctx, 'purchase_orders', { ...order, po_number, status: 'draft', user_id: user.id });
    }
    // The lines sync inside their order.
    for (const { row } of lines)
      insertRow(ctx, 'purchase_order_items', { ...row, purchase_order_id: id }, false);

    // By now `id` is set for new orders too, so only `input.id` still tells an edit from a
    // creation.
    const action = input.id ? 'purchase.updated' : 'purchase.created';
    audit(ctx, action, 'purchase_order', id, null, { total: order.total, items: lines.length });
    saveValuesForId(ctx, 'purchase_orders', id, input.custom_fields, { creating: !input.id });
    return id;
  });
}

function priceLine(ctx: ServiceContext, user: SessionUser, item: OrderInput['items'][number]) {
  if (item.quantity <= 0) throw invalid(msg('errors.inventory.quantities_must_positive'));
  if (item.unit_cost < 0) throw invalid(msg('errors.purchasing.unit_cost_cannot_negative'));
  if (item.price_rule) assertMaySetPrice(user, item.price_rule);
  const { product, variant, name } = requireGoods(ctx, item);
  // Its stock could never be sold.
  const problem = setProblem(product);
  if (problem) throw invalid(problem);

  const stock = toWholeStock(ctx, product.id, item.unit_id, item.quantity);
  // A line that no delivery could complete would keep the order open for ever.
  if (stock.quantity <= 0) throw invalid(msg('errors.inventory.quantities_must_positive'));
  if (stock.quantity > LARGEST_QUANTITY) throw invalid(msg('errors.purchasing.amount_too_large'));
  const tax_rate = item.tax_rate ?? 0;
  // The quantity is divided back out of the stock quantity, so the amounts belong to what is
  // stored. They use the price of the ordered unit: 2 boxes of 1000 at 400 give 2000 / 1000 * 400
  // = 800.
  const amounts = lineAmounts(stock.quantity / stock.factor, item.unit_cost, tax_rate);
  // The cost of one stock unit is rounded and may lose a lot: 400 for a box of 1000 is 0.4 each,
  // which rounds to 0. Totals must therefore not be worked out again from this column.
  const unit_cost = roundMoney(item.unit_cost / stock.factor);
  assertAmountFits(unit_cost);
  // A price rule of null is stored as the decision to keep the selling price, whereas a rule left
  // undefined goes through `priceRuleColumns` like a real one. The two must not be merged.
  const row = {
    product_id: product.id,
    variant_id: variant?.id,
    name,
    quantity: stock.quantity,
    unit_cost,
    tax_rate,
    line_total: amounts.total,
    unit_id: stock.unit_id,
    unit_uuid: stock.unit_uuid,
    unit_factor: stock.factor,
    ...(item.price_rule === null ? { price_basis: KEEPS_PRICE } : priceRuleColumns(item.price_rule)),
  };
  return { row, amounts };
}

/** A rule on a line changes the product's selling price when the goods arrive. */
function assertMaySetPrice(user: SessionUser, rule: PriceRule): void {
  if (priceRuleProblem(rule) === 'margin_too_high') throw invalid(msg('errors.catalog.margin_too_high'));
  // The rule ends up changing a product, so being allowed to order is not enough. Lines without a
  // rule never get here and need no such permission.
  if (!user.is_super_admin && !hasPermission(user.permissions, 'product.edit')) {
    throw new AppError('forbidden', msg('errors.permission'), { permission: 'product.edit' }, 403);
  }
}
