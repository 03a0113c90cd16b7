import { type CostingSheet, costingSheet } from '../../../../shared/fashion/costing.ts';
import { roundMoney } from '../../../../shared/money.ts';
import type { Tables } from '../../../db/tables.ts';
import { getSettings } from '../../settings/settings.ts';
import { percent, type ReportQuery, select } from '../query.ts';
import { sql } from '../sql.ts';

type Bill = Tables['style_boms'] & { style: string; selling_price: number; labour: number };
type BillItem = Tables['bom_items'] & { cost_price: number };

/** How deep sub-assemblies without a cost price are costed from their own bills. It also ends any loop. */
const DEEPEST_BILL = 5;

export const fashionCosting: ReportQuery = (ctx, q) => {
  const house = getSettings(ctx.db).fashion;
  const bills = select<Bill>(
    ctx,
    sql`SELECT b.*, p.name AS style, p.selling_price,
      COALESCE((SELECT SUM(rate) FROM bom_labour WHERE bom_id = b.id),
        (SELECT TOTAL(rate) FROM piece_rates WHERE COALESCE(garment_type, '') = '' AND deleted_at IS NULL)) AS labour
    FROM style_boms b JOIN products p ON p.id = b.product_id WHERE b.deleted_at IS NULL
    ORDER BY p.name COLLATE NOCASE, b.id`,
  );
  const items = select<BillItem>(
    ctx,
    sql`SELECT i.*, iif(v.cost_price > 0, v.cost_price, p.cost_price) AS cost_price
    FROM bom_items i JOIN products p ON p.id = i.component_product_id
    LEFT JOIN product_variants v ON v.id = i.component_variant_id`,
  );
  const itemsOf = Map.groupBy(items, ({ bom_id }) => bom_id);
  const newestBillOf = new Map(bills.map((bill) => [bill.product_id, bill]));

  function unitCost(item: BillItem, depth: number): number {
    if (item.cost_price > 0) return item.cost_price;
    const bill = newestBillOf.get(item.component_product_id);
    return bill && depth < DEEPEST_BILL ? sheetOf(bill, depth + 1).unit_cost : 0;
  }

  function sheetOf(bill: Bill, depth: number): CostingSheet {
    const materials = (itemsOf.get(bill.id) ?? []).reduce(
      (total, item) => total + unitCost(item, depth) * item.quantity * (1 + item.wastage_percent / 100),
      0,
    );
    return costingSheet({
      ...bill,
      materials: roundMoney(materials),
      embellishment: bill.embellishment_cost,
      packaging: bill.packaging_cost,
      overhead_percent: bill.overhead_percent ?? house.overhead_percent,
      target_margin_percent: bill.target_margin_percent ?? house.target_margin_percent,
    });
  }

  return bills.slice(0, q.limit).map((bill) => {
    const sheet = sheetOf(bill, 0);
    const { unit_cost, selling_price } = sheet;
    return {
      ...sheet,
      style: bill.style,
      kind: bill.is_composite ? 'Sub-assembly' : 'Style',
      margin: sheet.actual_margin_percent ?? 0,
      markup: unit_cost > 0 && selling_price > 0 ? percent(selling_price - unit_cost, unit_cost) : null,
    };
  });
};
