import { roundMoney } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import { AppError } from '../../errors.ts';
import { checkout } from '../sales/checkout/checkout.ts';
import type { CheckoutInput } from '../sales/checkout/request.ts';
import { inThePast } from './past.ts';
import type { Cents } from './seeds/seedSet.ts';

type SampleShop = {
  products: readonly number[];
  customers: readonly number[];
  methods: { cash: number; card: number };
};
type Sellable = {
  product_id: number;
  name: string;
  unit_price: number;
  tax_rate: number;
  /** What comes on top of the price, in percent. */
  tax_added: number;
};

const HOUR = 3_600_000;
/** Products with less are left alone, so that what starts low on stock stays as it is. */
const LEAST_STOCK = 20;
const CHANGE = 500;

/** A week of sales up to now, the same in every database with the same catalogue. Returns how many went through. */
export function seedSales(
  ctx: ServiceContext,
  { products, customers, methods }: SampleShop,
  cents: Cents,
): number {
  const sellable = sellableProducts(ctx, products);
  if (sellable.length === 0) return 0;
  const draw = fixedRandom();
  const upTo = (count: number) => Math.floor(draw() * count);

  let sales = 0;
  for (let daysAgo = 6; daysAgo >= 0; daysAgo--) {
    const salesOfDay = 2 + upTo(3);
    for (let nth = 0; nth < salesOfDay; nth++) {
      let total = 0;
      const lines = Array.from({ length: 1 + upTo(3) }, (_, line) => {
        const { tax_added, ...item } = sellable[upTo(sellable.length)]!;
        const quantity = 1 + upTo(2);
        total += roundMoney((item.unit_price * quantity * (100 + tax_added)) / 100);
        return { key: String(line), ...item, quantity };
      });
      const payment =
        nth % 3 === 0
          ? { payment_method_id: methods.card, amount: total }
          : { payment_method_id: methods.cash, amount: total + cents(CHANGE) };
      const customer_id = draw() > 0.6 ? customers[upTo(customers.length)] : null;
      // The last one of a day has its highest number.
      const hoursAgo = daysAgo * 24 + salesOfDay - 1 - nth;
      const at = new Date(Date.now() - hoursAgo * HOUR).toISOString();
      if (sellAt(ctx, { lines, payments: [payment], customer_id, without_shift: true }, at)) sales += 1;
    }
  }
  return sales;
}

function sellableProducts({ db }: ServiceContext, ids: readonly number[]): Sellable[] {
  return db
    .prepare<Sellable>(
      `SELECT p.id AS product_id, p.name, p.selling_price AS unit_price, COALESCE(t.rate, 0) AS tax_rate,
         IIF(p.tax_inclusive, 0, COALESCE(t.rate, 0)) AS tax_added
       FROM products p LEFT JOIN tax_rates t ON t.id = p.tax_rate_id
       WHERE p.id IN (SELECT value FROM json_each(?)) AND (p.track_stock = 0
         OR (p.track_batches = 0 AND (SELECT TOTAL(quantity) FROM inventory_levels WHERE product_id = p.id) >= ?))
       ORDER BY p.id`,
    )
    .all(JSON.stringify(ids), LEAST_STOCK);
}

/** A linear congruential generator: numbers from 0 up to, but not including, 1. */
function fixedRandom(): () => number {
  let state = 42;
  return () => {
    state = (state * 9301 + 49297) % 233280;
    return state / 233280;
  };
}

/** A sale that the shop's rules refuse is skipped. */
function sellAt(ctx: ServiceContext, cart: CheckoutInput, at: string): boolean {
  try {
    inThePast(ctx, at, () => checkout(ctx, cart));
    return true;
  } catch (error) {
    if (error instanceof AppError) return false;
    throw error;
  }
}
