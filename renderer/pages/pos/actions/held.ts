import type { ChannelAnswer } from '../../../../main/ipc/answers.ts';
import type { ChannelInput } from '../../../../main/ipc/schemas/index.ts';
import type { HeldSaleRow, LaybyInstalment } from '../../../../main/services/sales/records.ts';
import { timeOrderedUuid } from '../../../../shared/timeOrderedUuid.ts';
import { wasRefused } from '../../../core/calls.ts';
import { money } from '../../../core/formatting.ts';
import { currentT } from '../../../core/language.ts';
import { errorMessage } from '../../../core/refusals.ts';
import { quantitiesIn, resumeSale, type Sale, withoutAnyWork } from '../sale/sale.ts';
import type { LaybyPayment } from '../sheets/index.ts';
import { askForPrice, offerWork } from './cart.ts';
import { agreesToGiveBack, mayBeSold } from './partPayments.ts';
import { changeSaleOncePriced, startNextSale } from './prices.ts';
import { finishScans } from './queue.ts';
import { loadShift, withApproval, withPracticeNote } from './register.ts';
import { requestLines } from './requests.ts';
import { answerTo, ask, changeSale, closeSheet, run, type Till, warn } from './till.ts';

/** Held sales and lay-bys. */

export async function holdSale(till: Till): Promise<void> {
  if (!(await finishScans(till)) || till.getState().sale.lines.length === 0) return;
  await run(till, currentT().t('pos.till.held.hold_failed'), async () => {
    if (await parkCart(till)) closeSheet(till);
  });
}

/** Whether the cart can be held as it is, so that nobody has to be asked and no payment gets lost. */
export function isHeldUnasked(till: Till): boolean {
  const { sale, tenders, busy } = till.getState();
  const { lines, unanswered, work, held, orderDiscount, couponCode, quote } = sale;
  const needsCashier = busy || unanswered || work.length > 0 || tenders.length > 0 || held?.layby;
  return lines.length > 0 && !needsCashier && !orderDiscount && !couponCode && !quote;
}

/** False when the cart stays. Trade work keeps it there, unless it may go back to its own page. */
export async function parkCart(till: Till, { leavesWork = false } = {}): Promise<boolean> {
  const { t } = currentT();
  const { host } = till;
  if (!(leavesWork ? !mayBeSold(till) : canBeKept(till)) || !(await agreesToGiveBack(till))) return false;
  await followLostHold(till);
  const { held, work } = till.getState().sale;
  if (held?.layby) {
    // Its record still stands, with the money paid on it.
    host.notify({ title: t('pos.till.layby.put_back', { reference: held.reference }), level: 'info' });
  } else {
    if (!(await agreesToLoseExtras(till))) return false;
    changeSale(till, withoutAnyWork);
    if (till.getState().sale.lines.length > 0) {
      const { reference } = await sendHold(till, { ...cartToKeep(till), reference: held?.reference });
      host.notify({ title: t('pos.till.held.held', { reference }), level: 'success' });
    }
  }
  for (const { bill } of work) host.notify({ title: bill.ref, body: t('pos.work.waits'), level: 'info' });
  startNextSale(till);
  return true;
}

/** Where the answer to Hold or Lay-by got lost, asks once more: the cart then goes on as the one that was kept. */
export async function followLostHold(till: Till): Promise<void> {
  const { holding } = till.getState().sale;
  if (!holding) return;
  await sendHold(till, holding).catch((failure) => {
    if (!wasRefused(failure)) throw failure;
  });
}

async function sendHold(
  till: Till,
  request: NonNullable<Sale['holding']>,
): Promise<NonNullable<Sale['held']>> {
  const { call } = till.host;
  changeSale(till, (sale) => ({ ...sale, holding: request }));
  const layby = 'deposit' in request;
  const sent = layby ? call('layby.create', request) : call('sales.hold', request);
  const { id, reference } = await sent.catch((failure) => {
    if (wasRefused(failure)) changeSale(till, (sale) => ({ ...sale, holding: null }));
    throw failure;
  });
  const { customer, lines } = till.getState().sale;
  const held = {
    id,
    reference,
    layby,
    paid: layby ? request.deposit : 0,
    customer: layby ? customer : null,
    kept: layby ? lines : [],
  };
  // From now on a lay-by knows its quote itself.
  changeSale(till, (sale) => ({ ...sale, holding: null, held, quote: null }));
  return held;
}

function canBeKept(till: Till): boolean {
  // A stored cart comes back with a new idempotency key, and would be charged a second time.
  if (mayBeSold(till)) return false;
  const { t } = currentT();
  const hasWork = till.getState().sale.work.length > 0;
  if (hasWork) warn(till, t('pos.work.not_held_title'), t('pos.work.not_held_body'));
  return !hasWork;
}

function cartToKeep(till: Till) {
  const { sale, priced } = till.getState();
  const key = timeOrderedUuid();
  return {
    idempotency_key: key,
    request_key: key,
    lines: requestLines(priced.lines),
    customer_id: sale.customer?.id,
    held_sale_id: sale.held?.id,
    order_type: sale.orderType,
    total: priced.totals.total,
    custom_fields: till.saleFields?.payload(),
  };
}

/**
 * A held sale keeps only its lines, its customer and its answers. The rest is taken off, so that its total is right. The
 * customer's points are theirs again without a question.
 */
async function agreesToLoseExtras(till: Till, { keepsQuote = false } = {}): Promise<boolean> {
  changeSale(till, (sale) => ({ ...sale, spendsPoints: false }));
  const { t, list } = currentT();
  const { orderDiscount, couponCode, quote } = till.getState().sale;
  const lost = [
    orderDiscount && t('pos.till.held.extra_discount'),
    couponCode && t('pos.till.held.extra_coupon', { code: couponCode }),
    quote && !keepsQuote && t('pos.till.held.extra_quote', { number: quote.no }),
  ].filter((extra) => typeof extra === 'string');
  if (lost.length === 0) return true;
  const agreed = await ask(till, {
    title: t('pos.till.held.extras_title'),
    message: t('pos.till.held.extras_message', { list: list(lost) }),
    confirmLabel: t('common.actions.continue'),
    tone: 'primary',
  });
  const left = { orderDiscount: null, couponCode: null, ...(!keepsQuote && { quote: null }) };
  if (agreed) changeSale(till, (sale) => ({ ...sale, ...left }));
  return agreed;
}

export function resumeHeld(till: Till, { id, reference, layby }: HeldSaleRow): Promise<void> {
  const { t } = currentT();
  return run(till, t('pos.till.held.resume_failed'), async () => {
    await followLostHold(till);
    const { sale } = till.getState();
    if (sale.held?.id === id) return closeSheet(till);
    if (sale.lines.length > 0 && !(await parkCart(till))) return;
    const resumed = await till.host.call('sales.resumeHeld', { id });
    await changeSaleOncePriced(till, (now) => resumeSale(now, resumed));
    closeSheet(till);
    till.host.notify({ title: t('pos.till.held.resumed', { reference }), level: 'success' });
    // The deposit for a booking was taken as a lay-by, before its client was due.
    if (layby)
      for (const line of till.getState().sale.lines)
        if (!line.track_stock) void offerWork(till, 'appointment', line);
  });
}

export function deleteHeld(till: Till, { id, reference }: HeldSaleRow): Promise<void> {
  const { t } = currentT();
  return run(till, t('pos.till.held.delete_failed'), async () => {
    const agreed = await ask(till, {
      title: t('pos.till.held.delete_title', { reference }),
      message: t('pos.till.held.delete_message'),
      confirmLabel: t('common.actions.delete'),
    });
    if (!agreed) return;
    await till.host.call('sales.deleteHeld', { id });
    changeSale(till, (sale) => (sale.held?.id === id ? { ...sale, held: null } : sale));
  });
}

function confirmLaybyMoney(till: Till, title: string, { amount, payment_method_id }: LaybyPayment) {
  const { t } = currentT();
  const method = till.host.app().payment_methods?.find(({ id }) => id === payment_method_id)?.name ?? '';
  return ask(till, {
    title,
    message: withPracticeNote(
      till,
      t('pos.till.confirm_money.layby_message', { amount: money(amount), method }),
    ),
    confirmLabel: t('pos.till.confirm_money.take_payment'),
    tone: 'primary',
  });
}

/** Asked before the lay-by sheet opens, so that it shows the price that will be collected. */
export function prepareLayby(till: Till): Promise<void> {
  return run(till, currentT().t('pos.till.layby.failed'), async () => {
    if (!canBeKept(till) || askForPrice(till) || !(await agreesToGiveBack(till))) return;
    await followLostHold(till);
    if (till.getState().sale.held?.layby) return finishLayby(till);
    if (await agreesToLoseExtras(till, { keepsQuote: true }))
      till.setState({ sheet: { kind: 'layby', held: null } });
  });
}

export function startLayby(till: Till, payment: LaybyPayment): Promise<void> {
  const { t } = currentT();
  const { amount, payment_method_id, due_date } = payment;
  return run(till, t('pos.till.layby.failed'), async () => {
    // Before the customer pays, perhaps another deposit than the one that was saved.
    await followLostHold(till);
    if (till.getState().sale.held?.layby) return finishLayby(till);
    if (!(await confirmLaybyMoney(till, t('pos.till.confirm_money.layby_start_title'), payment))) return;
    const { quote } = till.getState().sale;
    const quoted = { invoice_id: quote?.id, quoted_total: quote?.total };
    const request = { ...cartToKeep(till), ...quoted, deposit: amount, payment_method_id, due_date };
    const started = await withApproval(till, t('pos.till.checkout.approval'), (authorized_by) =>
      sendHold(till, { ...request, authorized_by }),
    );
    if (started) finishLayby(till);
  });
}

function finishLayby(till: Till): void {
  const { t } = currentT();
  const { reference, paid } = till.getState().sale.held!;
  void loadShift(till);
  startNextSale(till);
  closeSheet(till);
  till.host.notify({
    title: t('pos.till.layby.started', { reference }),
    body: t('pos.till.layby.deposit_taken', { amount: money(paid) }),
    level: 'success',
  });
}

/** A lay-by ends with its sale, also where the customer takes only a part. */
export async function agreesToEndLayby(till: Till): Promise<boolean> {
  const { sale } = till.getState();
  const { held } = sale;
  if (!held) return true;
  // Goods that were taken out and scanned again are another line, and so may be the size that they are exchanged for.
  const [taken, promised] = [quantitiesIn(sale), quantitiesIn({ lines: held.kept })];
  const left = held.kept.filter(({ product_id: id }) => (taken.get(id) ?? 0) < promised.get(id)!);
  if (left.length === 0) return true;
  const { t, list } = currentT();
  return ask(till, {
    title: t('pos.till.layby.part_title', { reference: held.reference }),
    message: t('pos.till.layby.part_message', { names: list([...new Set(left.map(({ name }) => name))]) }),
    confirmLabel: t('common.actions.continue'),
    tone: 'primary',
  });
}

export function payLayby(
  till: Till,
  { id, paid: booked_so_far }: HeldSaleRow,
  payment: LaybyPayment,
): Promise<void> {
  const { t } = currentT();
  const { amount, payment_method_id } = payment;
  return run(till, t('pos.till.layby.failed'), async () => {
    if (!(await confirmLaybyMoney(till, t('pos.till.confirm_money.layby_pay_title'), payment))) return;
    const request = { id, amount, payment_method_id, booked_so_far };
    const { paid, remaining } = await till.host.sendOnce('layby.pay', request);
    void loadShift(till);
    changeSale(till, (sale) => (sale.held?.id === id ? { ...sale, held: { ...sale.held, paid } } : sale));
    closeSheet(till);
    till.host.notify({
      title: t('pos.till.layby.amount_taken', { amount: money(amount) }),
      body: t('pos.till.layby.left_to_pay', { amount: money(remaining) }),
      level: 'success',
    });
  });
}

/** A supervisor may have to approve it, and whoever has no shift open says whose drawer the cash comes out of. */
function payingBack<Answer>(
  till: Till,
  send: (said: Pick<ChannelInput<'layby.cancel'>, 'authorized_by' | 'drawer'>) => Promise<Answer>,
): Promise<Answer | null> {
  return withApproval(till, currentT().t('sales.list.refund.approval_message'), (authorized_by) =>
    answerTo(
      till,
      till.host.askingDrawer((drawer) => send({ authorized_by, drawer })),
    ),
  );
}

/** False when nobody approved it. */
export async function voidLaybyPayment(
  till: Till,
  { id }: HeldSaleRow,
  payment: LaybyInstalment,
  said: Pick<ChannelInput<'layby.voidPayment'>, 'drawer' | 'explains_shortage' | 'moved_by_hand'>,
): Promise<boolean> {
  const message = currentT().t('sales.list.refund.approval_message');
  const voided = await withApproval(till, message, (authorized_by) =>
    till.host.call('layby.voidPayment', { id: payment.id, authorized_by, ...said }),
  );
  if (!voided) return false;
  const { paid } = voided;
  void loadShift(till);
  changeSale(till, (sale) => (sale.held?.id === id ? { ...sale, held: { ...sale.held, paid } } : sale));
  return true;
}

/** `why` goes before the question, when the till suggests it. */
export function callOffLayby(
  till: Till,
  layby: Pick<HeldSaleRow, 'id' | 'reference' | 'paid'>,
  why = '',
): Promise<void> {
  const { t, list } = currentT();
  const isInCart = () => till.getState().sale.held?.id === layby.id;

  async function cancel(why: string): Promise<ChannelAnswer<'layby.cancel'> | null> {
    const message = `${why} ${t('pos.till.layby.call_off_message', { amount: money(layby.paid) })}`.trim();
    const agreed = await ask(till, {
      title: t('pos.till.layby.call_off_title', layby),
      message: withPracticeNote(till, message),
      confirmLabel: t('pos.till.layby.call_off_action'),
    });
    if (!agreed || (isInCart() && (mayBeSold(till) || !(await agreesToGiveBack(till))))) return null;
    return payingBack(till, (said) =>
      till.host.call('layby.cancel', { id: layby.id, reason: 'Called off at the till', ...said }),
    ).catch((failure) => {
      if (wasRefused(failure)) throw failure;
      // It may be gone from the list by now, and this question is the last place that can say what to give back.
      return cancel(errorMessage(failure));
    });
  }

  return run(till, t('pos.till.layby.call_off_failed'), async () => {
    const cancelled = await cancel(why);
    if (!cancelled) return;
    void loadShift(till);
    if (isInCart()) startNextSale(till);
    // Money that came by card is not in the drawer.
    const paidBack = cancelled.payments.map(({ name, amount }) => `${money(amount)} (${name})`);
    till.host.notify({
      title: t('pos.till.layby.called_off', layby),
      body: t('pos.till.layby.give_back', { amount: list(paidBack) }),
      level: 'success',
    });
  });
}
