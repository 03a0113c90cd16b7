import { isEmailAddress } from '../../../../shared/customers/contact.ts';
import { english } from '../../../../shared/i18n/english.ts';
import { decimalText } from '../../../../shared/money.ts';
import { WOO_ORDER_STATUSES } from '../../../../shared/onlineStore/onlineStore.ts';
import { OVERPAID } from '../../../../shared/sales/returns.ts';
import { latinDigits } from '../../../../shared/typedNumbers.ts';
import { now } from '../../../db/time.ts';
import type { StoreBilling, StoreCustomer, StoreOrder, StoreOrderItem, StoreRefund } from '../api/types.ts';
import { decodeEntities, entriesOf, normaliseGmt, plainName, textOf, toMinor } from '../api/values.ts';
import { fingerprint } from '../links.ts';
import type { SkuHolder } from '../products/local.ts';

/** Store orders and customers in the till's terms. Money is in minor units. */

export type MappedOrderLine = {
  kind: 'item' | 'shipping' | 'fee' | typeof OVERPAID;
  remote_product_id: number | null;
  remote_variation_id: number | null;
  sku: string | null;
  name: string;
  product_name: string;
  quantity: number;
  unit_price: number;
  discount_amount: number;
  tax_amount: number;
  line_total: number;
  /** Its parts are lines of their own, and take the goods out of stock. */
  has_parts: boolean;
  /** What its sale has of it, where the store has deleted the product since. */
  sold_before?: SkuHolder | undefined;
};

export type MappedCustomer = {
  name: string;
  email: string | null;
  phone: string | null;
  address: string | null;
};

export type MappedOrder = ReturnType<typeof mapWooOrder>;

const joined = (separator: string, ...parts: unknown[]) => parts.map(textOf).filter(Boolean).join(separator);

/** What was ordered. A line of which nothing is left may stay in an order. */
export const itemsOf = ({ line_items }: { line_items?: StoreOrderItem[] }): StoreOrderItem[] =>
  entriesOf(line_items).filter(({ quantity }) => Number(quantity ?? 1) !== 0);

/** Where customers come to the shop: in the store's classic checkout, and in the one of blocks. */
const PICKUP_METHODS = ['local_pickup', 'pickup_location'];

const nameOfLine = ({ name }: StoreOrderItem) => plainName(decodeEntities(textOf(name)));

const deliveryName = ({ method_title }: { method_title?: string }) =>
  english('pos.work_line.store_delivery', { name: textOf(method_title) });

/** The store leaves the options out of a variation's name where there are many. Then only its id tells which one it is. */
const namelessSize = ({ name, parent_name, variation_id }: StoreOrderItem) =>
  variation_id && name === parent_name ? ` #${variation_id}` : '';

/**
 * Plugins add statuses of their own, such as "shipped", and an order may get one before the till sees it. Once it is paid, or
 * is to be paid on delivery, it is sold like one that is processed.
 */
function statusOf({ status, date_paid_gmt, payment_method }: StoreOrder): string {
  const isOfPlugin = ![...WOO_ORDER_STATUSES, 'checkout-draft', 'trash'].includes(status);
  return isOfPlugin && (date_paid_gmt || payment_method === 'cod') ? 'processing' : status;
}

/** The least that the store counts in: many show their prices without cents, and round each amount of an order so. */
function leastAmount(order: StoreOrder, decimals: number): number {
  const amounts = [order, ...itemsOf(order)].flatMap(({ total, total_tax }) => [total, total_tax]);
  const places = amounts.map((amount) => /\.(\d+)$/.exec(textOf(amount))?.[1]?.length ?? 0);
  return 10 ** Math.max(0, decimals - Math.max(...places));
}

export function mapWooOrder(order: StoreOrder, decimals: number) {
  const status = statusOf(order);
  const least_amount = leastAmount(order, decimals);
  const minor = (amount: string | undefined) => toMinor(amount, decimals);
  const line = (kind: MappedOrderLine['kind'], item: StoreOrderItem): MappedOrderLine => {
    const quantity = Number(item.quantity) || 1;
    const subtotal = minor(kind === 'item' ? item.subtotal : item.total);
    return {
      kind,
      remote_product_id: item.product_id || null,
      remote_variation_id: item.variation_id || null,
      sku: textOf(item.sku) || null,
      name: nameOfLine(item),
      product_name: textOf(item.parent_name) || textOf(item.name),
      quantity,
      unit_price: Math.round(subtotal / quantity),
      discount_amount: Math.max(0, subtotal - minor(item.total)),
      tax_amount: minor(item.total_tax),
      line_total: minor(item.total) + minor(item.total_tax),
      has_parts: [item.bundled_items, item.composite_children].some((parts) => parts && parts.length > 0),
    };
  };
  const items = itemsOf(order);
  const lines = [
    ...items.map((item) => line('item', item)),
    ...entriesOf(order.shipping_lines)
      .map((shipping) => line('shipping', { ...shipping, name: deliveryName(shipping) }))
      .filter(({ unit_price, tax_amount }) => unit_price !== 0 || tax_amount !== 0),
    ...entriesOf(order.fee_lines).map((fee) => line('fee', fee)),
  ];
  addOddCents(lines, 'tax_amount', minor(order.total_tax), least_amount);
  addOddCents(lines, 'line_total', minor(order.total), least_amount);
  // Gift cards and store credit lower an order's total without a line of their own, and some plugins add to it.
  const rest = oddSum(lines, 'line_total', minor(order.total));
  const tax = oddSum(lines, 'tax_amount', minor(order.total_tax));
  if (rest !== 0 || tax !== 0) {
    const name = rest < 0 ? 'Gift card or credit' : 'Other charges';
    const amount = (value: number) => decimalText(value, decimals);
    lines.push(line('fee', { name, total: amount(rest - tax), total_tax: amount(tax) }));
  }
  // Each line is rounded by itself where the store's prices have their tax in them, and so may miss the order's discount.
  const discount_total = lines.reduce((sum, line) => sum + line.discount_amount, 0);
  // The store prepares an order for cash on delivery like a paid one, and dates its payment once it is completed.
  const isPaid =
    Boolean(order.date_paid_gmt) ||
    status === 'completed' ||
    (status === 'processing' && order.payment_method !== 'cod');
  const paid_back = entriesOf(order.refunds).map(({ id, total }) => ({ id, amount: Math.abs(minor(total)) }));
  const payment_title = textOf(order.payment_method_title || order.payment_method) || 'Online';
  return {
    remote_id: order.id,
    /** Changes when goods are added, taken out or exchanged. */
    goods: fingerprint(
      ...items
        .map(
          (item) => `${decodeEntities(textOf(item.name))}${namelessSize(item)} ${Number(item.quantity) || 1}`,
        )
        .sort(),
    ),
    /** Tells it from one that had its id before. Sync adds a suffix after a dash to the key of a sale. */
    key: order.order_key ? fingerprint(order.order_key).replaceAll('-', '_') : '',
    number: textOf(order.number) || String(order.id),
    status,
    currency: textOf(order.currency),
    created_at: normaliseGmt(order.date_created_gmt) ?? now(),
    modified_at: normaliseGmt(order.date_modified_gmt),
    completed_at: normaliseGmt(order.date_completed_gmt),
    /** Nobody knows what a status of a plugin says of the goods: "Packed", "Partially shipped" or "Shipped". */
    sent_at: ['pending', 'on-hold', 'processing'].includes(order.status)
      ? null
      : (normaliseGmt(order.date_completed_gmt) ??
        (order.status === 'completed' ? (normaliseGmt(order.date_modified_gmt) ?? now()) : null)),
    on_delivery: order.payment_method === 'cod',
    is_picked_up: entriesOf(order.shipping_lines).some(({ method_id }) =>
      PICKUP_METHODS.includes(textOf(method_id)),
    ),
    /** What the store has been paid: it tells whether, and not how much. */
    paid_total: isPaid ? minor(order.total) : 0,
    paid_at:
      normaliseGmt(order.date_paid_gmt) ??
      normaliseGmt(order.date_completed_gmt) ??
      normaliseGmt(order.date_modified_gmt) ??
      now(),
    // Unit prices are rounded, so their sum would not add up to the total.
    subtotal: minor(order.total) - minor(order.total_tax) + discount_total,
    discount_total,
    tax_total: minor(order.total_tax),
    total: minor(order.total),
    least_amount,
    lines,
    payment_title,
    /** Such as "Local pickup": what costs nothing has no line that says it. */
    free_delivery: joined(
      ', ',
      ...entriesOf(order.shipping_lines)
        .filter(({ total, total_tax }) => !minor(total) && !minor(total_tax))
        .map(({ method_title }) => decodeEntities(textOf(method_title))),
    ),
    payment_reference: joined(' · ', payment_title, order.transaction_id),
    note: decodeEntities(textOf(order.customer_note)) || null,
    customer_id: order.customer_id || null,
    customer: mapPerson(order.billing ?? {}, order.billing),
    refunded: paid_back.reduce((sum, { amount }) => sum + amount, 0),
    /** Each time. */
    paid_back,
  };
}

export type MappedRefund = ReturnType<typeof mapRefunds>[number];

/** What the store paid back of an order, each time, and for which of its lines: for goods that came back, or only money. */
export function mapRefunds(
  stored: StoreOrder,
  { lines }: MappedOrder,
  refunds: readonly StoreRefund[],
  decimals: number,
) {
  const minor = (amount: string | undefined) => toMinor(amount, decimals);
  const linesOf = ({ line_items, shipping_lines, fee_lines }: StoreRefund): StoreOrderItem[] => [
    ...entriesOf(line_items),
    ...entriesOf(shipping_lines).map((shipping) => ({ ...shipping, name: deliveryName(shipping) })),
    ...entriesOf(fee_lines),
  ];
  const unitsOf = (items: readonly StoreOrderItem[]) =>
    items.reduce((sum, { quantity = 0 }) => sum + Math.abs(Number(quantity)), 0);
  // Whoever adds more of the same goods to an order gives it a second line of them.
  const keyOf = ({ remote_product_id, remote_variation_id, name }: MappedOrderLine) =>
    [remote_product_id, remote_variation_id, name].join(' ');
  const ordered = [...new Map(lines.map((line) => [keyOf(line), line])).values()].map((line) => {
    const isOf = (item: StoreOrderItem) =>
      (item.product_id || null) === line.remote_product_id &&
      (item.variation_id || null) === line.remote_variation_id &&
      nameOfLine(item) === line.name;
    const items = itemsOf(stored).filter(isOf);
    const kept = unitsOf(items) - unitsOf(refunds.flatMap(linesOf).filter(isOf));
    // How many the store holds for gone. It has no such figure for goods that it doesn't count.
    const counted = items
      .flatMap(({ meta_data }) => entriesOf(meta_data))
      .filter(({ key }) => key === '_reduced_stock');
    const gone = counted.reduce((sum, { value }) => sum + Number(value), 0);
    return { line, isOf, lost: counted.length > 0 ? Math.max(0, gone - kept) : null };
  });
  return refunds.map((refund) => ({
    id: refund.id,
    amount: Math.abs(minor(refund.amount)),
    is_sent: refund.refunded_payment === true,
    paid_at: normaliseGmt(refund.date_created_gmt),
    reason: decodeEntities(textOf(refund.reason)),
    lines: ordered.flatMap(({ line, isOf, lost }) => {
      const same = linesOf(refund).filter(isOf);
      const quantity = unitsOf(same);
      const paid_back = same.reduce((sum, { total, total_tax }) => sum - minor(total) - minor(total_tax), 0);
      return quantity > 0 || paid_back > 0 ? [{ ...line, quantity, paid_back, lost }] : [];
    }),
  }));
}

/** Where an order costs less by now than was paid, the rest is a line that can be paid back, and so is what was `paidBack` of that. */
export function withPaid(
  order: MappedOrder,
  { paidBack, offDebt }: { paidBack: number; offDebt: number },
): MappedOrder {
  const rest = Math.max(paidBack, order.paid_total + offDebt - order.total);
  if (rest <= 0) return order;
  const line: MappedOrderLine = {
    ...{
      kind: OVERPAID,
      name: english('pos.work_line.to_be_paid_back'),
      product_name: '',
      sku: null,
      has_parts: false,
    },
    ...{ remote_product_id: null, remote_variation_id: null },
    ...{ quantity: 1, unit_price: rest, discount_amount: 0, tax_amount: 0, line_total: rest },
  };
  const lines = [...order.lines, line];
  return { ...order, lines, total: order.total + rest, subtotal: order.subtotal + rest };
}

type Summed = 'tax_amount' | 'line_total';

/** What the lines leave of an order's sum. */
const oddSum = (lines: readonly MappedOrderLine[], column: Summed, whole: number) =>
  whole - lines.reduce((sum, line) => sum + line[column], 0);

/** A store that rounds the tax of the whole order leaves its lines a few cents off. The largest one takes them. */
function addOddCents(lines: MappedOrderLine[], column: Summed, whole: number, least: number): void {
  const odd = oddSum(lines, column, whole);
  if (lines.length === 0 || Math.abs(odd) > lines.length * least) return;
  lines.reduce((one, other) => (other.line_total > one.line_total ? other : one))[column] += odd;
}

export const fromWooCustomer = (customer: StoreCustomer) => mapPerson(customer, customer.billing);

const nameOf = (person: StoreBilling | undefined) => joined(' ', person?.first_name, person?.last_name);

/** Accounts may have no name of their own, and companies order without a person's. */
function mapPerson(person: StoreBilling, billing: StoreBilling | undefined): MappedCustomer {
  const address = textOf(person.email).toLowerCase();
  const email = isEmailAddress(address) ? address : null;
  return {
    name:
      decodeEntities(nameOf(person) || nameOf(billing) || textOf(billing?.company)) ||
      email ||
      'Online customer',
    email,
    // As the till keeps it, or nobody would be known by it.
    phone: latinDigits(textOf(billing?.phone)) || null,
    address: joined(', ', billing?.address_1, billing?.city) || null,
  };
}

export function toWooCustomer(customer: { name: string; email: string; phone: string | null }) {
  const [first_name = '', ...others] = customer.name.trim().split(/\s+/);
  const person = { email: customer.email.toLowerCase(), first_name, last_name: others.join(' ') };
  return { ...person, billing: { ...person, phone: customer.phone ?? '' } };
}
