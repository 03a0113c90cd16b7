import { roundMoney } from '../money.ts';
import { tidyQuantity } from '../quantity.ts';

/** The screens ask for a reason of at least this many characters before a void or a return. */
export const SHORTEST_REASON = 3;

/**
 * What `quantity` units of a sold line are worth of `whole` (its total, its tax or its cost), after earlier returns
 * of the `earlier` quantities. The last unit takes what rounding left, so a line's returns add up to exactly the whole.
 */
export function returnedShare(
  whole: number,
  sold: number,
  earlier: readonly number[],
  quantity: number,
): number {
  let moneyLeft = whole;
  let unitsLeft = sold;
  let share = 0;
  for (const units of [...earlier, quantity]) {
    unitsLeft = tidyQuantity(unitsLeft - units);
    const within = whole < 0 ? Math.max : Math.min;
    share = unitsLeft > 0 ? within(roundMoney((whole * units) / sold), moneyLeft) : moneyLeft;
    moneyLeft -= share;
  }
  return share;
}

type Returned = { sale_item_id: number; quantity: number; amount: number; tax_amount: number | null };

/**
 * What so many more units of a sold line are worth after these returns, and the tax in that. Money that was paid back while the
 * customer kept the goods, in a row without units, has lowered what the rest is worth.
 */
export function returnedValue(
  line: { id: number; quantity: number; line_total: number; tax_amount: number },
  returns: readonly Returned[],
  units: number,
): { amount: number; tax: number } {
  const rows = returns.filter(({ sale_item_id }) => sale_item_id === line.id);
  const since = rows.findLastIndex(({ quantity }) => quantity === 0) + 1;
  const before = (column: 'quantity' | 'amount' | 'tax_amount') =>
    rows.slice(0, since).reduce((sum, row) => sum + (row[column] ?? 0), 0);
  const sold = tidyQuantity(line.quantity - before('quantity'));
  const earlier = rows.slice(since).map(({ quantity }) => quantity);
  return {
    amount: returnedShare(line.line_total - before('amount'), sold, earlier, units),
    tax: returnedShare(line.tax_amount - before('tax_amount'), sold, earlier, units),
  };
}

/** The note of a line that stands for money which a customer has paid, and an online order no longer costs. */
export const OVERPAID = 'overpaid';

/** What lowered a whole online order, such as a discount for paying at once, has a line below 0. */
export const isDiscountLine = ({ line_total }: { line_total: number }) => line_total < 0;

/**
 * How much of a sale's discount lines comes back with these units: as much as of its value, or the customer would get
 * more than was paid.
 */
export function returnedDiscounts(
  items: readonly { id: number; quantity: number; returned_quantity: number; line_total: number }[],
  returning: ReadonlyMap<number, number>,
): Map<number, number> {
  const priced = items.filter((item) => item.line_total > 0);
  const whole = priced.reduce((sum, { line_total }) => sum + line_total, 0);
  const back = priced.reduce((sum, { id, line_total, quantity, returned_quantity }) => {
    const units = tidyQuantity(returned_quantity + (returning.get(id) ?? 0));
    return sum + line_total * Math.min(units / quantity, 1);
  }, 0);
  return new Map(
    items
      .filter(isDiscountLine)
      .map(
        (item) => [item.id, tidyQuantity((item.quantity * back) / whole - item.returned_quantity)] as const,
      )
      .filter(([, units]) => units > 0),
  );
}

type Deposit = { source_uuid: string | null; amount: number };

type Sold<D extends Deposit> = {
  items: readonly {
    id: number;
    source_uuid: string | null;
    quantity: number;
    returned_quantity: number;
    line_total: number;
  }[];
  payments: readonly D[];
  returned_items: readonly { sale_item_id: number; amount: number }[];
};

/**
 * The deposits of the work that this return brings back whole, so that it opens again. `held` is what the work then
 * holds of each: earlier returns of parts were paid out of the money of the handover first, and out of the deposit
 * only beyond that.
 */
export function returnedDeposits<D extends Deposit>(
  { items, payments, returned_items }: Sold<D>,
  returning: ReadonlyMap<number, number>,
): { deposit: D; held: number }[] {
  const onWork = Map.groupBy(payments, ({ source_uuid }) => source_uuid);
  return [...onWork].flatMap(([source_uuid, rows]) => {
    // A later row may have taken some of the deposit off the sale.
    const deposit = { ...rows[0]!, amount: rows.reduce((sum, { amount }) => sum + amount, 0) };
    const lines = source_uuid ? items.filter((item) => item.source_uuid === source_uuid) : [];
    const staysSold = lines.some(
      ({ id, quantity, returned_quantity }) =>
        tidyQuantity(quantity - returned_quantity - (returning.get(id) ?? 0)) > 0,
    );
    if (staysSold || !lines.some(({ id }) => returning.has(id))) return [];
    const price = lines.reduce((sum, line) => sum + line.line_total, 0);
    const paidBack = returned_items
      .filter((row) => lines.some(({ id }) => id === row.sale_item_id))
      .reduce((sum, row) => sum + row.amount, 0);
    // Two computers that worked apart may have paid more back than the work cost.
    return { deposit, held: Math.max(Math.min(deposit.amount, price - paidBack), 0) };
  });
}

/** The numbered units that a line still has. Older sales didn't store on which line each was sold. */
export function serialsOfLine(
  line: { id: number; product_id: number | null },
  sold: readonly { serial: string; product_id: number; sale_item_id: number | null }[],
): string[] {
  return sold
    .filter(({ sale_item_id, product_id }) =>
      sale_item_id ? sale_item_id === line.id : product_id === line.product_id,
    )
    .map(({ serial }) => serial);
}

/**
 * How many numbers must be named, at least and at most, when so many of the pieces that are left come back: a part of a
 * line doesn't say by itself which of them they are. A repair may have sold pieces without a number among the others.
 */
export function numbersToName(
  returning: number,
  { pieces, numbered }: { pieces: number; numbered: number },
): { least: number; most: number } {
  if (returning <= 0 || returning >= pieces) return { least: 0, most: 0 };
  // A set may hold several numbered goods.
  const each = Math.round((numbered * returning) / pieces);
  return numbered < pieces
    ? { least: Math.max(0, returning + numbered - pieces), most: Math.min(numbered, returning) }
    : { least: each, most: each };
}
