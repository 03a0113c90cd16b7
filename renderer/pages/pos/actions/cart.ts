import type { ChannelInput } from '../../../../main/ipc/schemas/index.ts';
import type { TradeWorkItem } from '../../../../main/services/tradeWork/records.ts';
import { money, number, todayInZone } from '../../../core/formatting.ts';
import { currentT } from '../../../core/language.ts';
import { storedText } from '../../../core/refusals.ts';
import type { ModifierChoice } from '../../../features/modifiers/index.ts';
import type { ConfirmOptions } from '../../../kit/index.ts';
import type { Item, SaleLine, SoldVariant } from '../sale/lines.ts';
import { priceSale } from '../sale/pricing.ts';
import * as sales from '../sale/sale.ts';
import type { DiscountMode, DiscountTarget } from '../sheets/discount.ts';
import { mayOversell } from '../tillContext.ts';
import { endIfSold } from './finish.ts';
import { agreesToGiveBack, asHandedOver, mayBeSold, maybeSoldText, takenSoFar } from './partPayments.ts';
import { changeSaleAndPrices, startNextSale } from './prices.ts';
import { checkRegister } from './register.ts';
import {
  ask,
  changeSale,
  closeSheet,
  noteQuantityTried,
  openSheet,
  reportFailure,
  run,
  type Till,
  warn,
} from './till.ts';

function stockRules(till: Till): sales.StockRules {
  return { allowNegativeStock: mayOversell(till.host.app()) };
}

export function refuse(till: Till, refusal: sales.Refusal): void {
  noteQuantityTried(till);
  const [title, body] = refusalText(refusal);
  if (refusal.reason === 'serial_needed') till.host.notify({ title, body, level: 'info' });
  else warn(till, title, body);
}

function refusalText(refusal: sales.Refusal): [title: string, body?: string] {
  const { t } = currentT();
  switch (refusal.reason) {
    case 'goods_with_deposit':
      return [t('pos.work.deposit_alone_title'), t('pos.work.deposit_alone_goods')];
    case 'deposit_with_goods':
      return [t('pos.work.deposit_alone_title'), t('pos.work.deposit_alone_cart')];
    case 'work_in_cart':
      return [t('pos.work.already_title'), t('pos.work.already_body')];
    case 'whole_units':
      return [refusal.name, storedText(refusal.problem)];
    case 'serial_in_cart':
      return [t('pos.till.serial.in_cart', { serial: refusal.serial })];
    case 'serial_needed':
      return [refusal.name, t('pos.till.serial.tap_again')];
    case 'stock': {
      const left = t('pos.till.stock.only', { qty: number(refusal.ceiling) });
      return [refusal.name, refusal.ceiling > 0 ? left : t('pos.till.stock.none')];
    }
  }
}

/** Takes the changed sale, or tells the cashier why not. */
function accept(till: Till, outcome: sales.Outcome): boolean {
  if ('refused' in outcome) refuse(till, outcome.refused);
  else changeSale(till, () => outcome.sale);
  return 'sale' in outcome;
}

/** False when the item was refused. It may still wait for serial numbers or modifiers in a sheet. */
export function addProduct(till: Till, item: Item): boolean {
  if (!checkRegister(till, () => addProduct(till, item))) return false;
  const { app, hasModifiers } = till.host;
  const rules = { ...stockRules(till), serialsOn: app().moduleOn('serials'), hasModifiers };
  const outcome = sales.addProduct(till.getState().sale, item, rules);
  if ('ask' in outcome) openSheet(till, { kind: outcome.ask, item: outcome.item });
  const accepted = accept(till, outcome);
  if (accepted) askForPrice(till, till.getState().sale.selected);
  // A membership needs its member, so only the Gym page can make one.
  if (accepted && item.product.is_gym_plan && app().moduleOn('gym')) {
    const { t } = currentT();
    warn(till, t('pos.till.gym_plan.title'), t('pos.till.gym_plan.body'));
  }
  // Checkout refuses it, and the customer should hear that before the whole basket is rung up.
  if (accepted && item.product.is_restricted && app().moduleOn('pharmacy')) {
    const { name } = item.product;
    warn(till, name, currentT().t('errors.pharmacy.restricted_needs_prescription', { name }));
  }
  if (accepted) {
    const { id, name, product_type } = item.product;
    const kind = product_type === 'service' ? 'appointment' : 'preorder';
    void offerWork(till, kind, { product_id: id, variant_id: item.variant?.id, name });
  }
  return accepted;
}

/** Goods without a price would go out for nothing. True while `key`, or else any line, waits for one. */
export function askForPrice(till: Till, key?: string | null): boolean {
  const { unpriced } = till.getState().priced;
  if (!unpriced || (key !== undefined && unpriced.key !== key)) return false;
  selectLine(till, unpriced.key);
  openSheet(till, { kind: 'price' });
  return true;
}

/** Some pay as they come in. Whoever is booked for the evening is another client. */
const PAYS_AHEAD_MS = 60 * 60_000;

type Sold = Pick<SaleLine, 'product_id' | 'variant_id' | 'name'>;

/**
 * What was booked or ordered ahead and is sold like any other goods leaves its booking or pre-order unpaid: whoever did the
 * work gets no commission, the deposit isn't taken off, and the piece is missing when its client comes.
 */
export async function offerWork(till: Till, kind: 'appointment' | 'preorder', sold: Sold): Promise<void> {
  if (!till.host.app().moduleOn(kind === 'appointment' ? 'appointments' : 'production')) return;
  const { product_id, variant_id, name } = sold;
  const { serial } = till.getState().sale;
  const open = await till.host.call('tradeWork.open', { kinds: [kind], limit: 200 }).catch(() => []);
  const { sale } = till.getState();
  const agreed = open.filter(
    (work) =>
      work.product_id === product_id &&
      (!work.variant_id || work.variant_id === variant_id) &&
      !sale.work.some(({ bill: { source } }) => source.kind === kind && source.id === work.id),
  );
  const waiting = kind === 'appointment' ? clientsDue(sale, agreed) : keptFor(sale, sold, agreed);
  if (waiting.length === 0 || sale.serial !== serial) return;
  const { t, list } = currentT();
  const clients = list([...new Set(waiting.map(({ customer_name }) => customer_name ?? ''))]);
  const [body, label] =
    kind === 'appointment'
      ? [t('pos.till.booked.body', { clients }), t('pos.till.booked.charge')]
      : [t('pos.till.preordered.body', { clients }), t('pos.till.preordered.charge')];
  till.host.notify({
    title: name,
    body,
    level: 'warning',
    actions: [
      {
        label,
        // Once it is paid, the work must not be charged on top.
        onClick() {
          const { sale: now, confirmation } = till.getState();
          if (now.serial !== serial) return;
          // The message stays above the question whether it was paid.
          confirmation?.decide(null);
          openSheet(till, { kind: 'work', found: null, insteadOf: product_id });
        },
      },
    ],
  });
}

/** Anybody may be a client of today. What was done earlier and never paid, or paid back, is a matter of its own client. */
function clientsDue({ customer }: sales.Sale, bookings: readonly TradeWorkItem[]): readonly TradeWorkItem[] {
  return bookings.filter(({ customer_id, status, at }) => {
    const startsAt = new Date(at!);
    const isToday = todayInZone(startsAt) === todayInZone();
    const isTheirs = customer && customer_id ? customer_id === customer.id : isToday;
    return isTheirs && (status !== 'booked' || startsAt.getTime() < Date.now() + PAYS_AHEAD_MS);
  });
}

/** The customer's own pre-orders that are ready, or everybody's once this sale leaves too little for them. */
function keptFor(
  { customer, lines }: sales.Sale,
  { product_id, variant_id = null }: Sold,
  preorders: readonly TradeWorkItem[],
): readonly TradeWorkItem[] {
  const ready = preorders.filter(({ status }) => status === 'ready');
  const same = lines.filter(
    (line) => line.product_id === product_id && (line.variant_id ?? null) === variant_id,
  );
  const onShelf = same.find(({ available }) => available != null)?.available ?? Number.POSITIVE_INFINITY;
  const wanted = [...same, ...ready].reduce((sum, { quantity = 0 }) => sum + quantity, 0);
  return wanted > onShelf ? ready : ready.filter(({ customer_id }) => customer_id === customer?.id);
}

/** The same, but a product with variants first asks which one, unless a scale's label has named the price. */
export function pickProduct(till: Till, item: Item): boolean {
  if (item.product.variant_count === 0 || item.variant || item.scannedCode) return addProduct(till, item);
  if (!checkRegister(till, () => pickProduct(till, item))) return false;
  openSheet(till, { kind: 'options', item });
  return true;
}

/** Adds the item that the open sheet was asking about. The sheet closes last, since waiting scans go on at once. */
export function addChosen(till: Till, item: Item): void {
  const asked = till.getState().sheet;
  if (!asked) return;
  addProduct(till, item);
  if (till.getState().sheet === asked) closeSheet(till);
}

export function setLineQuantity(till: Till, key: string, quantity: number): void {
  if (till.getState().busy || !checkRegister(till)) return;
  const line = till.getState().sale.lines.find((one) => one.key === key);
  const accepted = accept(till, sales.setLineQuantity(till.getState().sale, key, quantity, stockRules(till)));
  if (accepted && line?.track_stock && quantity > line.quantity) void offerWork(till, 'preorder', line);
}

/** One more or one fewer of the selected line. */
export function stepQuantity(till: Till, step: 1 | -1): void {
  const line = sales.selectedLine(till.getState().sale);
  if (!line || (step < 0 && line.quantity <= 1)) return;
  setLineQuantity(till, line.key, Math.max(1, line.quantity + step));
}

export function setLineVariant(till: Till, key: string, variant: SoldVariant): void {
  accept(till, sales.setLineVariant(till.getState().sale, key, variant, stockRules(till)));
}

export function setLineChoice(till: Till, key: string, { modifiers, note, quantity }: ModifierChoice): void {
  changeSale(till, (sale) => sales.setLineNote(sales.setLineModifiers(sale, key, modifiers), key, note));
  setLineQuantity(till, key, quantity);
}

export function removeLine(till: Till, key: string): void {
  const { sale, busy } = till.getState();
  if (busy) return;
  const isLast = sales.removeLine(sale, key).lines.length === 0;
  if (isLast && mayBeSold(till)) return;
  const remove = () => changeSale(till, (now) => sales.removeLine(now, key));
  // Part payments go with the last line.
  if (isLast && takenSoFar(till).length > 0) {
    void run(till, currentT().t('common.state.did_not_work'), async () => {
      if (await agreesToGiveBack(till)) remove();
    });
  } else {
    remove();
  }
}

export function selectLine(till: Till, key: string | null): void {
  changeSale(till, (sale) => sales.selectLine(sale, key));
}

/** False when it would take a line below its minimum price. */
export function giveDiscount(
  till: Till,
  target: DiscountTarget,
  mode: DiscountMode,
  value: number,
  reason: string | null,
): boolean {
  const { sale, rules } = till.getState();
  const discounted = sales.applyDiscount(sale, target, mode, value, reason);
  const { belowMinimum } = priceSale(discounted, rules);
  if (belowMinimum) refuseBelowMinimum(till, belowMinimum);
  else changeSale(till, () => discounted);
  return !belowMinimum;
}

export function refuseBelowMinimum(till: Till, { name }: SaleLine): void {
  warn(till, name, currentT().t('errors.sale_line.below_minimum_price'));
}

function canDiscountSale(till: Till): boolean {
  return till.host.app().can('sale.discount') && !sales.isDepositCart(till.getState().sale);
}

export function openOrderDiscount(till: Till): void {
  if (till.getState().sale.lines.length === 0 || !canDiscountSale(till)) return;
  openSheet(till, { kind: 'discount', target: 'order' });
}

export function chooseCustomer(till: Till, customer: sales.SaleCustomer | null): Promise<void> {
  const priced = changeSaleAndPrices(till, (sale) => sales.setCustomer(sale, customer));
  closeSheet(till);
  return priced;
}

/** Rejects after telling the cashier, so that the sheet can mark the fields. */
export async function createCustomer(
  till: Till,
  { name, phone, custom_fields }: Pick<ChannelInput<'customers.save'>, 'name' | 'phone' | 'custom_fields'>,
  customerWord: string,
): Promise<void> {
  if (till.getState().busy) return;
  till.setState({ busy: true });
  try {
    const saved = await till.host.call('customers.save', { name, phone: phone || null, custom_fields });
    await chooseCustomer(till, saved);
  } catch (failure) {
    reportFailure(till, currentT().t('pos.till.customer.save_failed', { customer: customerWord }), failure);
    throw failure;
  } finally {
    till.setState({ busy: false });
  }
}

/** Asks before a cart is thrown away with its part payments. One that turns out to be paid ends as that sale instead. */
async function agreesToDropCart(till: Till, question: ConfirmOptions): Promise<boolean> {
  const isSold = await endIfSold(till, []).catch(() => null);
  if (isSold) return false;
  const { t, list } = currentT();
  const { holding } = till.getState().sale;
  const laidBy = holding && 'deposit' in holding ? [money(holding.deposit)] : [];
  if (isSold === false && laidBy.length === 0) return (await ask(till, question)) && agreesToGiveBack(till);
  const [title, message] = maybeSoldText();
  const amount = list([...laidBy, asHandedOver(takenSoFar(till))].filter(Boolean));
  const lookFirst = amount && t('pos.till.give_back.look_first', { amount });
  return ask(till, { ...question, title, message: `${message} ${lookFirst}`.trim() });
}

/** An unpaid sale has no record. Only the audit log hears of it. */
export async function voidSale(till: Till): Promise<void> {
  if (till.getState().sale.lines.length === 0) return;
  const { t } = currentT();
  await run(till, t('common.state.did_not_work'), async () => {
    const agreed = await agreesToDropCart(till, {
      title: t('pos.till.confirm.void_title'),
      message: t('pos.till.confirm.void_message'),
      confirmLabel: t('pos.till.confirm.void_action'),
    });
    if (!agreed) return;
    noteDiscardedCart(till);
    startNextSale(till);
  });
}

/** The cashier does not wait for it, and it stops nobody. Work isn't lost: its own page still asks for the money. */
function noteDiscardedCart(till: Till): void {
  const { sale, rules } = till.getState();
  const goods = sales.withoutAnyWork(sale);
  const items = sales.itemCount(goods);
  if (items === 0 || till.host.app().training) return;
  const { total } = priceSale(goods, rules).totals;
  till.host.call('sales.discardCart', { total, items }).catch(() => {});
}

/** Empties the till for somebody who has agreed to leave it. */
export function discardCart(till: Till): void {
  noteDiscardedCart(till);
  changeSale(till, sales.clearSale);
}

/** Takes a step that leaves the till, after asking if a cart would be lost. */
export function leaveTill(till: Till, then: () => unknown): Promise<void> {
  return run(till, currentT().t('common.state.did_not_work'), async () => {
    if (!(await agreesToLeave(till))) return;
    discardCart(till);
    await then();
  });
}

/** For ways out that are not the till's own, such as the search or the browser's Back. */
export async function mayLeaveTill(till: Till): Promise<boolean> {
  let left = false;
  await leaveTill(till, () => {
    left = true;
  });
  return left;
}

/** Asks first when leaving would throw a cart away. */
export async function agreesToLeave(till: Till): Promise<boolean> {
  const { t } = currentT();
  const { sale } = till.getState();
  const count = sales.itemCount(sale);
  const isWork = sales.withoutAnyWork(sale).lines.length === 0;
  const waiting = sale.work.map(({ bill }) => `${bill.ref}: ${t('pos.work.waits')}`);
  const question = {
    title: t('pos.cashier.leave_title'),
    message: isWork ? waiting.join(' ') : t('pos.cashier.leave_message', { count }),
    confirmLabel: t('pos.cashier.leave_confirm'),
  };
  return count === 0 || agreesToDropCart(till, question);
}
