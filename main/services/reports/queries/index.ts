import type { ReportQuery } from '../query.ts';
import { accountQueries } from './accounts.ts';
import { cashQueries } from './cash.ts';
import { fashionOrderQueries } from './fashionOrders.ts';
import { fashionWorkshopQueries } from './fashionWorkshop.ts';
import { hrQueries } from './hr.ts';
import { itemTrace } from './itemTrace.ts';
import { ledgerQueries } from './ledger.ts';
import { productSalesQueries } from './productSales.ts';
import { purchasingQueries } from './purchasing.ts';
import { restaurantQueries } from './restaurant.ts';
import { reversalQueries } from './reversals.ts';
import { salesQueries } from './sales.ts';
import { staffQueries } from './staff.ts';
import { stockLevelQueries } from './stockLevels.ts';
import { stockMovementQueries } from './stockMovements.ts';
import { taxQueries } from './tax.ts';
import { tradeQueries } from './trades.ts';

/** The query of each report, under the key of its definition in `shared/reports/catalogue/`. */
export const REPORT_QUERIES: ReadonlyMap<string, ReportQuery> = new Map(
  Object.entries({
    ...salesQueries,
    ...productSalesQueries,
    ...reversalQueries,
    ...cashQueries,
    ...accountQueries,
    ...taxQueries,
    ...ledgerQueries,
    ...stockLevelQueries,
    ...stockMovementQueries,
    item_trace: itemTrace,
    ...purchasingQueries,
    ...staffQueries,
    ...tradeQueries,
    ...restaurantQueries,
    ...fashionOrderQueries,
    ...fashionWorkshopQueries,
    ...hrQueries,
  }),
);
