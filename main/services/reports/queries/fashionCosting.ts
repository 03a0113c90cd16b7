import { listBoms } from '../../production/boms.ts';
import { percent, type ReportQuery } from '../query.ts';

export const fashionCosting: ReportQuery = (ctx, q) =>
  listBoms(ctx)
    .slice(0, q.limit)
    .map(({ product_name, is_composite, cost }) => {
      const { unit_cost, selling_price } = cost;
      return {
        ...cost,
        style: product_name,
        kind: is_composite ? 'Sub-assembly' : 'Style',
        margin: cost.actual_margin_percent ?? 0,
        markup: unit_cost > 0 && selling_price > 0 ? percent(selling_price - unit_cost, unit_cost) : null,
      };
    });
