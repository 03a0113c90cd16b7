import { english } from '../../../shared/i18n/english.ts';
import { roundMoney } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import { STOCK_COST } from '../inventory/goods.ts';
import { postStockValue } from '../inventory/stockValue.ts';
import { accountByCode, accountMapping, mappedCode } from '../ledger/mapping.ts';

/**
 * The stock stays as the cleared sales and deliveries left it, while what they had posted is gone: brings Inventory to
 * the stock at cost, as if it were opened today. Only the computer that makes the reset posts this. The others get it.
 * Answers what was missing.
 */
export function openStockValue(ctx: ServiceContext): number {
  const account = accountByCode(ctx, mappedCode(accountMapping(ctx), '1200'));
  const { held, posted } = ctx.db
    .prepare<{ held: number; posted: number }>(
      `SELECT (SELECT TOTAL(l.quantity * ${STOCK_COST}) FROM inventory_levels l JOIN products p ON p.id = l.product_id
           LEFT JOIN product_variants v ON v.id = l.variant_id) AS held,
         (SELECT TOTAL(debit - credit) FROM journal_lines WHERE account_id = ?) AS posted`,
    )
    .get(account?.id)!;
  const missing = roundMoney(held) - posted;
  postStockValue(ctx, { opening: missing }, english('finance.memo.stock_after_reset'));
  return missing;
}
