import { type Sensitivity, threshold } from '../../../../shared/insights/anomalies.ts';
import type { ServiceContext } from '../../../context.ts';
import type { Finding, FindingCode } from '../records.ts';
import { belowCost, marginDrops, negativeStock, stockWithoutSale } from './goods.ts';
import { duplicatePayments, expenseSpikes, supplierPriceJumps } from './spending.ts';
import { drawerShortfalls, outsideHours, staffRates } from './till.ts';

export type DetectorOptions = {
  /** The business's local date. */
  today: string;
  sensitivity?: Sensitivity;
  /** What the feedback on each kind of finding has made of its threshold. */
  multipliers?: Partial<Record<FindingCode, number>>;
  /** A light pass, which may run every hour, leaves out the slower half. */
  full?: boolean;
};

export function detectAnomalies(ctx: ServiceContext, options: DetectorOptions): Finding[] {
  const { today, sensitivity = 'normal', multipliers = {}, full } = options;
  const thresholdOf = (code: FindingCode) => threshold(sensitivity, multipliers[code]);
  const light = [
    ...staffRates(ctx, today, thresholdOf),
    ...drawerShortfalls(ctx, today, thresholdOf('drawer_shortfall')),
    ...negativeStock(ctx, today),
    ...belowCost(ctx, today),
    ...outsideHours(ctx, today, thresholdOf('outside_hours')),
  ];
  if (!full) return light;
  return [
    ...light,
    ...marginDrops(ctx, today, thresholdOf('margin_drop')),
    ...stockWithoutSale(ctx, today, thresholdOf('stock_without_sale')),
    ...supplierPriceJumps(ctx, today, sensitivity),
    ...duplicatePayments(ctx, today),
    ...expenseSpikes(ctx, today, thresholdOf('expense_spike')),
  ];
}
