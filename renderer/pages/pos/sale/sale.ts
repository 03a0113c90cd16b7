import type { BesideRequest } from '../../../../main/ipc/once.ts';
import type { ChannelInput } from '../../../../main/ipc/schemas/index.ts';
import type { CartGoods } from '../../../../main/services/catalogue/records.ts';
import type { CustomerRow } from '../../../../main/services/customers/records.ts';
import type { QuoteCart } from '../../../../main/services/quotes/records.ts';
import type { ResumedSale } from '../../../../main/services/sales/records.ts';
import type { TradeBill } from '../../../../main/services/tradeWork/records.ts';
import type { LineModifier } from '../../../../shared/catalogue/modifiers.ts';
import type { CustomFieldValues } from '../../../../shared/customFields/definition.ts';
import { numberedGoods } from '../../../../shared/inventory/serials.ts';
import { allowsFractionalQuantity, tidyQuantity } from '../../../../shared/quantity.ts';
import { canMergeInto } from '../../../../shared/sales/cart.ts';
import { validateQuantity } from '../../../../shared/sales/lineProblems.ts';
import { applyOffers } from '../../../../shared/sales/offers.ts';
import { type TradeSource, tradeSourceKey } from '../../../../shared/tradeWork/tradeWork.ts';
import type { DiscountMode, DiscountTarget } from '../sheets/discount.ts';
import {
  agreedDiscount,
  hasOwnSerials,
  type Item,
  laidByLine,
  newLine,
  type SaleLine,
  type SoldVariant,
  stockCeiling,
  withCatalogue,
  withQuantity,
  withVariant,
} from './lines.ts';

/** The sale being rung up and every change to it, as pure functions. Nothing here draws, asks or sends. */

export type SaleCustomer = Pick<CustomerRow, 'id' | 'name'> & Partial<CustomerRow>;
export type OrderDiscount = { mode: 'percent' | 'amount'; value: number; reason: string | null };

export type Sale = Readonly<{
  /** Counts the sales of this screen, so that what belongs to one sale can start afresh with the next. */
  serial: number;
  /** Given at the first attempt to pay, and sent again with every later one until the main till has given it up. */
  idempotencyKey: string | null;
  /** A checkout got no answer, so these goods may be sold already. Only the same key can tell. */
  unanswered: boolean;
  /** At shelf or agreed prices and with discounts given by hand only. `priceSale` adds group prices and promotions. */
  lines: readonly SaleLine[];
  linesMade: number;
  selected: string | null;
  /** Never the walk-in customer. */
  customer: SaleCustomer | null;
  orderType: string | null;
  /** The cashier's choice, while goods that were loaded into the cart have an order type of their own. */
  usualOrderType: string | null;
  orderDiscount: OrderDiscount | null;
  couponCode: string | null;
  /** The customer's points pay for as much of it as they can. */
  spendsPoints: boolean;
  /** The held sale or lay-by that this one was resumed from. */
  held: {
    id: number;
    reference: string;
    layby: boolean;
    paid: number;
    customer: SaleCustomer | null;
    /** What is kept for the customer of a lay-by. */
    kept: readonly SaleLine[];
  } | null;
  /** A request to hold this cart, or to lay it by, that got no answer: it may be done already. */
  holding: ((ChannelInput<'sales.hold'> | ChannelInput<'layby.create'>) & BesideRequest) | null;
  quote: { id: number; no: string; total: number } | null;
  /** Custom-field answers that came with a held sale or a quote. */
  carriedAnswers: CustomFieldValues;
  work: readonly { bill: TradeBill; customer: SaleCustomer | null }[];
  /** Typed on the keypad for the next item. */
  typedQuantity: string;
  /** An item was refused since that was typed. */
  quantityTried: boolean;
}>;

export type Refusal =
  | { reason: 'goods_with_deposit' | 'deposit_with_goods' | 'work_in_cart' }
  | { reason: 'stock'; name: string; ceiling: number }
  | { reason: 'whole_units'; name: string; problem: string }
  | { reason: 'serial_needed'; name: string }
  | { reason: 'serial_in_cart'; serial: string };

export type Outcome = { sale: Sale } | { refused: Refusal };

export type StockRules = { allowNegativeStock: boolean };
export type AddRules = StockRules & { serialsOn: boolean; hasModifiers(productId: number): boolean };

const SMALLEST_PART = 0.001;

export const EMPTY_SALE: Sale = {
  serial: 0,
  idempotencyKey: null,
  unanswered: false,
  lines: [],
  linesMade: 0,
  selected: null,
  customer: null,
  orderType: null,
  usualOrderType: null,
  orderDiscount: null,
  couponCode: null,
  spendsPoints: false,
  held: null,
  holding: null,
  quote: null,
  carriedAnswers: {},
  work: [],
  typedQuantity: '',
  quantityTried: false,
};

/** The order type that the cashier chose stays: it is usually the same for the next customer. */
export function clearSale({ serial, orderType, usualOrderType }: Sale): Sale {
  return { ...EMPTY_SALE, serial: serial + 1, orderType: usualOrderType ?? orderType };
}

function withOrderType(sale: Sale, orderType: string | null | undefined): Sale {
  if (!orderType) return sale;
  return { ...sale, orderType, usualOrderType: sale.usualOrderType ?? sale.orderType };
}

export const isDepositCart = (sale: Sale) => sale.lines.some((line) => line.source?.part === 'deposit');
export const selectedLine = (sale: Sale) => sale.lines.find((line) => line.key === sale.selected);
export const serialsInCart = (sale: Sale) => sale.lines.flatMap((line) => line.serials ?? []);

/** The numbers of what the cart was loaded from, by which goods may have been packed and sent already. */
export function knownAs({ held, quote, work }: Sale): string[] {
  const preorders = work.filter(({ bill }) => bill.source.kind === 'preorder').map(({ bill }) => bill.ref);
  return [held?.reference, quote?.no, ...preorders].flatMap((name) => name ?? []);
}

/** What is weighed or measured is one item, however much of it is sold. */
export function itemCount({ lines }: Sale): number {
  return lines.reduce((count, { quantity, unit_allow_decimal }) => {
    return count + (unit_allow_decimal || !Number.isInteger(quantity) ? 1 : quantity);
  }, 0);
}

const quantities = new WeakMap<Sale['lines'], ReadonlyMap<number, number>>();

/** By product. Every tile asks after each change, so the lines are counted once. */
export function quantitiesIn({ lines }: Pick<Sale, 'lines'>): ReadonlyMap<number, number> {
  const known = quantities.get(lines);
  if (known) return known;
  const counted = new Map<number, number>();
  for (const { product_id, quantity } of lines)
    counted.set(product_id, tidyQuantity((counted.get(product_id) ?? 0) + quantity));
  quantities.set(lines, counted);
  return counted;
}

/** Adds the item, or says what the cashier must choose first. The answer then comes back in the same item. */
export function addProduct(
  sale: Sale,
  item: Item,
  rules: AddRules,
): Outcome | { sale: Sale; ask: 'serials' | 'modifiers'; item: Item } {
  if (isDepositCart(sale)) return { refused: { reason: 'goods_with_deposit' } };
  const { product, serials, choice } = item;
  let quantity = item.quantity ?? 1;

  const typed = Number(sale.typedQuantity);
  if (typed > 0 && !serials && !choice && !product.track_serials) {
    const problem = validateQuantity(typed, product);
    if (problem) return { refused: { reason: 'whole_units', name: product.name, problem } };
    quantity = tidyQuantity(quantity * typed);
    sale = { ...sale, typedQuantity: '' };
  }

  if (product.track_serials && rules.serialsOn && !serials) return { sale, ask: 'serials', item };
  const taken = serials?.find((serial) => serialsInCart(sale).includes(serial));
  if (taken) return { refused: { reason: 'serial_in_cart', serial: taken } };
  quantity = serials?.length ?? choice?.quantity ?? quantity;
  if (!choice && rules.hasModifiers(product.id))
    return { sale, ask: 'modifiers', item: { ...item, quantity } };

  const added = newLine(`line-${sale.linesMade + 1}`, item, quantity);
  const same = sale.lines.find((line) => canMergeInto(line, added));
  const line: SaleLine = same
    ? {
        ...same,
        quantity: tidyQuantity(same.quantity + quantity),
        available: added.available ?? same.available,
        ...(serials && { serials: [...(same.serials ?? []), ...serials] }),
      }
    : added;
  const refused = aboveStock(sale, line, line.quantity, rules);
  if (refused) return { refused };

  const next = same ? replaceLine(sale, line) : { ...sale, lines: [...sale.lines, line] };
  // Also one that numbered goods ignored: left behind, it would multiply the next item.
  return { sale: { ...next, linesMade: sale.linesMade + 1, selected: line.key, typedQuantity: '' } };
}

/** The same goods may stand on several lines, and all of them leave the same shelf. */
function aboveStock({ lines }: Sale, line: SaleLine, quantity: number, rules: StockRules): Refusal | null {
  const ceiling = stockCeiling(line, rules.allowNegativeStock);
  const total = lines.reduce(
    (sum, other) =>
      other.key !== line.key &&
      other.product_id === line.product_id &&
      (other.variant_id || null) === (line.variant_id || null)
        ? sum + other.quantity
        : sum,
    quantity,
  );
  return ceiling !== null && tidyQuantity(total) > ceiling
    ? { reason: 'stock', name: line.name, ceiling }
    : null;
}

function replaceLine(sale: Sale, changed: SaleLine): Sale {
  return { ...sale, lines: sale.lines.map((line) => (line.key === changed.key ? changed : line)) };
}

/** Lines of trade work can only be removed. */
function editableLine(sale: Sale, key: string | null): SaleLine | undefined {
  return sale.lines.find((line) => line.key === key && !line.source);
}

function editLine(sale: Sale, key: string | null, change: Partial<SaleLine>): Sale {
  const line = editableLine(sale, key);
  return line ? replaceLine(sale, { ...line, ...change }) : sale;
}

export function setLineQuantity(sale: Sale, key: string, wanted: number, rules: StockRules): Outcome {
  const line = editableLine(sale, key);
  if (!line) return { sale };
  const { name, serials = [] } = line;
  const quantity = tidyQuantity(wanted);
  // A resumed line may be above today's stock, and must still be able to come down.
  const refused = quantity > line.quantity && aboveStock(sale, line, quantity, rules);
  if (refused) return { refused };

  if (hasOwnSerials(line)) {
    if (quantity > line.quantity) return { refused: { reason: 'serial_needed', name } };
    const kept = Math.max(1, Math.round(quantity));
    return { sale: replaceLine(sale, { ...withQuantity(line, kept), serials: serials.slice(0, kept) }) };
  }
  const problem = validateQuantity(quantity, line);
  if (problem) return { refused: { reason: 'whole_units', name, problem } };
  const least = allowsFractionalQuantity(line) ? SMALLEST_PART : 1;
  return { sale: replaceLine(sale, withQuantity(line, Math.max(least, quantity))) };
}

export function setLineVariant(sale: Sale, key: string, variant: SoldVariant, rules: StockRules): Outcome {
  const line = editableLine(sale, key);
  if (!line) return { sale };
  const changed = withVariant(line, variant);
  const refused = aboveStock(sale, changed, changed.quantity, rules);
  return refused ? { refused } : { sale: replaceLine(sale, changed) };
}

/** An older quote may not say which variant it offers, and the shelf holds none of the product itself. */
export function lineWithoutVariant({ lines }: Sale): SaleLine | undefined {
  return lines.find(
    ({ has_variants, variant_id, track_stock, source, quantity, available }) =>
      has_variants && !variant_id && track_stock && !source && quantity > (available ?? 0),
  );
}

/** Sets and lines that come from a quote or from trade work don't say yet which numbered units are sold. */
export function lineWithoutSerials({ lines }: Sale): SaleLine | undefined {
  return lines.find((line) => {
    const numbered = line.source?.part === 'deposit' ? [] : numberedGoods(line, line);
    const needed = numbered.reduce((sum, goods) => sum + goods.quantity, 0);
    return needed > 0 && needed !== (line.serials?.length ?? 0);
  });
}

export function setLineSerials(sale: Sale, key: string, serials: readonly string[]): Sale {
  const line = sale.lines.find((one) => one.key === key);
  return line ? replaceLine(sale, { ...line, serials: [...serials] }) : sale;
}

export function setLinePrice(sale: Sale, key: string, unit_price: number): Sale {
  // What a quote or a lay-by had promised for the line no longer counts.
  const promised = { price_agreed: false, today: undefined, agreed: undefined };
  return editLine(sale, key, { ...promised, unit_price, base_price: null, own_price: true });
}

export function setLineNote(sale: Sale, key: string, note: string | null): Sale {
  return editLine(sale, key, { note: note?.trim() || null });
}

/** Who earns the commission; null for whoever takes the money. */
export function setLineStaff(sale: Sale, key: string, staff_user_id: number | null): Sale {
  return editLine(sale, key, { staff_user_id });
}

export function setLineModifiers(sale: Sale, key: string, modifiers: readonly LineModifier[]): Sale {
  return editLine(sale, key, { modifiers: modifiers.length > 0 ? [...modifiers] : undefined });
}

/** Work goes as a whole. With the last line goes all that belonged to these goods; the customer stays. */
export function removeLine(sale: Sale, key: string): Sale {
  const index = sale.lines.findIndex((line) => line.key === key);
  if (index < 0) return sale;
  const source = sale.lines[index]?.source;
  const rest = source ? withoutWork(sale, source) : { ...sale, lines: sale.lines.toSpliced(index, 1) };
  if (rest.lines.length === 0) return { ...clearSale(sale), customer: sale.customer };
  return { ...rest, selected: selectedLine(rest)?.key ?? null };
}

/** So many fewer of goods that were rung up from their tile. */
export function takeOff(sale: Sale, goods: Pick<SaleLine, 'product_id' | 'variant_id' | 'quantity'>): Sale {
  const line = sale.lines.findLast(
    ({ product_id, variant_id, source }) =>
      product_id === goods.product_id && (!goods.variant_id || variant_id === goods.variant_id) && !source,
  );
  if (!line) return sale;
  const left = tidyQuantity(line.quantity - goods.quantity);
  return left > 0 ? replaceLine(sale, withQuantity(line, left)) : removeLine(sale, line.key);
}

export function selectLine(sale: Sale, selected: string | null): Sale {
  return { ...sale, selected };
}

/** Without a selection, either direction starts at the newest line. */
export function moveSelection(sale: Sale, step: 1 | -1): Sale {
  const index = sale.lines.findIndex((line) => line.key === sale.selected);
  const line = index < 0 ? sale.lines.at(-1) : sale.lines[index + step];
  return line ? selectLine(sale, line.key) : sale;
}

export function applyDiscount(
  sale: Sale,
  target: DiscountTarget,
  mode: DiscountMode,
  value: number,
  reason: string | null,
): Sale {
  if (target === 'line') {
    const line = editableLine(sale, sale.selected);
    if (!line) return sale;
    const discount = {
      discount_percent: { comp: 100, percent: Math.min(value, 100), amount: 0 }[mode],
      discount_amount: mode === 'amount' ? value : 0,
      is_comp: mode === 'comp',
      discount_reason: reason,
    };
    // It comes off what a lay-by agreed or off today's price, and takes the place of any agreed discount.
    const today = line.today && { ...line.today, ...discount };
    const [discounted] = applyOffers([{ ...line, ...discount, today }]);
    return replaceLine(sale, { ...discounted!, today: undefined, agreed: undefined });
  }
  if (mode === 'comp' || isDepositCart(sale)) return sale;
  const capped = mode === 'percent' ? Math.min(value, 100) : value;
  return { ...sale, orderDiscount: value > 0 ? { mode, value: capped, reason } : null };
}

export function removeDiscount(sale: Sale, target: DiscountTarget): Sale {
  return applyDiscount(sale, target, 'percent', 0, null);
}

/** Without a customer, checkout takes that of the lay-by or the work, so the till shows and prices for them too. */
export function setCustomer(sale: Sale, chosen: SaleCustomer | null): Sale {
  const implied = sale.held?.customer ?? sale.work.find((work) => work.customer)?.customer;
  const customer = registered(chosen) ?? implied ?? null;
  return { ...sale, customer, spendsPoints: sale.spendsPoints && customer?.id === sale.customer?.id };
}

function registered(customer: SaleCustomer | null): SaleCustomer | null {
  return customer && !customer.is_walk_in ? customer : null;
}

export function workRefusal(sale: Sale, source: TradeSource): Refusal | null {
  if (sale.lines.some((line) => isOf(line, source))) return { reason: 'work_in_cart' };
  if (source.part === 'deposit') return sale.lines.length > 0 ? { reason: 'deposit_with_goods' } : null;
  return isDepositCart(sale) ? { reason: 'goods_with_deposit' } : null;
}

/** Puts the bill's lines at the end, in place of any earlier bill of the same work. */
export function loadWork(sale: Sale, bill: TradeBill, customer: SaleCustomer | null): Sale {
  const { source } = bill;
  const rest = withoutWork(sale, source);
  const lines = bill.lines.map((line) => ({
    ...line,
    source,
    key: `work-${tradeSourceKey(source)}-${line.key}`,
  }));
  const loaded = {
    ...withOrderType(rest, bill.order_type),
    lines: [...rest.lines, ...lines],
    work: [...rest.work, { bill, customer: registered(customer) }],
    selected: null,
  };
  return setCustomer(loaded, sale.customer);
}

function isOf(billed: { source?: TradeSource | null }, source: TradeSource): boolean {
  return tradeSourceKey(billed.source) === tradeSourceKey(source);
}

export function billOf(sale: Sale, { source }: SaleLine): TradeBill | undefined {
  return source ? billedWork(sale, source) : undefined;
}

export function billedWork(sale: Sale, source: TradeSource): TradeBill | undefined {
  return sale.work.find(({ bill }) => isOf(bill, source))?.bill;
}

function withoutWork(sale: Sale, source: TradeSource): Sale {
  return {
    ...sale,
    lines: sale.lines.filter((line) => !isOf(line, source)),
    work: sale.work.filter(({ bill }) => !isOf(bill, source)),
  };
}

/** What was rung up beside the trade work. */
export function withoutAnyWork(sale: Sale): Sale {
  return { ...sale, lines: sale.lines.filter(({ source }) => !source), work: [] };
}

export function resumeSale(sale: Sale, resumed: ResumedSale): Sale {
  const { id, reference, paid } = resumed;
  const layby = Boolean(resumed.layby);
  const customer = registered(resumed.customer);
  const started = startWith(sale, resumed.lines.map(layby ? laidByLine : unpriced));
  const held = layby ? { paid, customer, kept: started.lines } : { paid: 0, customer: null, kept: [] };
  return {
    ...withOrderType(started, resumed.order_type),
    customer,
    held: { id, reference, layby, ...held },
    carriedAnswers: resumed.custom_fields,
  };
}

/**
 * Held lines were priced for that day and that customer. `withGoods` then brings today's prices, except where the cashier
 * had typed one.
 */
function unpriced(line: SaleLine): SaleLine {
  const price = line.base_price ?? line.unit_price;
  return {
    ...line,
    unit_price: price,
    base_price: line.own_price ? null : price,
    ...(line.promotion_id && { promotion_id: null, discount_amount: 0, discount_percent: 0 }),
  };
}

export type PriceChange = { name: string; before: number; after: number };

/** The sale with its goods as they are now, and what that changed in its prices. Lines that stay as they are stay the same objects. */
export function withGoods(sale: Sale, goods: readonly CartGoods[]): { sale: Sale; repriced: PriceChange[] } {
  const ofProduct = new Map(goods.map((one) => [one.product.id, one]));
  const lines = sale.lines.map((line) => {
    const current = ofProduct.get(line.product_id);
    const fresh = current ? withCatalogue(line, current) : line;
    return JSON.stringify(fresh) === JSON.stringify(line) ? line : fresh;
  });
  const repriced = lines.flatMap(({ name, unit_price }, index) => {
    const before = sale.lines[index]!.unit_price;
    return before === unit_price ? [] : { name, before, after: unit_price };
  });
  return {
    sale: lines.some((line, index) => line !== sale.lines[index]) ? { ...sale, lines } : sale,
    repriced,
  };
}

/**
 * Starts a sale with the quote's lines, or puts them in place of those that the same quote has brought before: what the
 * cashier has added stays. They already hold their shares of its order discount.
 */
export function loadQuote(sale: Sale, quote: QuoteCart, customer: SaleCustomer | null): Sale {
  const { invoice_id: id, invoice_no: no, quoted_total: total } = quote;
  const begun = sale.quote?.id === id ? sale : { ...clearSale(sale), carriedAnswers: quote.custom_fields };
  const ofQuote = `quote-${id}-`;
  const lines = quote.lines.map((line, index) => ({
    ...line,
    key: `${ofQuote}${index}`,
    price_agreed: true,
    agreed: agreedDiscount(line),
  }));
  const added = begun.lines.filter(({ key }) => !key.startsWith(ofQuote));
  return {
    ...begun,
    lines: [...lines, ...added],
    selected: null,
    customer: registered(customer),
    quote: { id, no, total },
  };
}

function startWith(sale: Sale, lines: readonly SaleLine[]): Sale {
  const keyed = lines.map((line, index) => ({ ...line, key: `line-${index + 1}` }));
  return { ...clearSale(sale), lines: keyed, linesMade: keyed.length };
}
