/*
 * Turns the bills of materials into costing rows: the limit cuts the list before the mapping, and
 * the markup stays null without a positive unit cost or a known profit.
 */
import { listBoms } from '../../production/boms.ts';
import { percent, type ReportQuery } from '../query.ts';

export const fashionCosting: ReportQuery = (ctx, q) =>
  listBoms(ctx)
    .slice(0, q.limit)
    .map(({ product_name, is_composite, cost }) => {
      const { unit_cost, profit_per_unit } = cost;
      return {
        ...cost,
        style: product_name,
        kind: is_composite ? 'Sub-assembly' : 'Style',
        margin: cost.actual_margin_percent ?? 0,
        markup: unit_cost > 0 && profit_per_unit !== null ? percent(profit_per_unit, unit_cost) : null,
      };
    });
