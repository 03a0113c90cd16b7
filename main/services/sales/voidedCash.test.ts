/*
 * Checks where the cash is missing once a payment is voided after its drawer was counted. Each of
 * five ways to take 1000 in cash meets each of five answers to the question of where the money
 * went. Three shifts are opened in turn: the first takes the cash, the second is counted after it,
 * and the third is still open when the void is made. The counts, the ledger and the summary of the
 * day must then agree.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { eodConfig } from '../../../shared/reports/endOfDay.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { billedLines, type Till, tillOf } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';
import { repairCase } from '../../testing/trades/repair.ts';
import { buildEndOfDay } from '../endOfDay/summary.ts';

/** The owner has no drawer, and voids what the cashier took in cash. */

let shop: Shop;
/**
 * Both are made anew for each test, and the helpers below read them when they are called, not when
 * they are defined.
 */
let till: Till;

beforeEach(() => {
  shop = openShop({ type: 'phone_repair', modules: ['accounting', 'layby'] });
  till = tillOf(shop);
});
// Every test ends with a check of the whole database, which has to come before the shop is closed.
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

const AMOUNT = 1000;
const FLOAT = 10_000;
const as = 'cashier' as const;

/** Each takes the amount in cash, and answers what it is and which channel voids it. */
const TAKEN = {
  async sale() {
    const { sale } = await till.sell([till.line(await till.product())], [till.pay('cash', AMOUNT)], { as });
    return { type: 'sale', id: sale.id, channel: 'sales.void' } as const;
  },
  // Recorded by the owner into the cashier's drawer, which is why the open shift has to be named.
  async payment() {
    const customer_id = await till.customer({ owed_before: AMOUNT });
    const payment = { customer_id, amount: AMOUNT, payment_method_id: till.methodId('cash') };
    const drawer = till.value('SELECT MAX(id) FROM cash_shifts');
    await shop.call('payments.record', { ...payment, drawer });
    const id = till.value('SELECT MAX(id) FROM customer_payments');
    return { type: 'customer_payment', id, channel: 'payments.void' } as const;
  },
  async deposit() {
    const id = await repairCase.create(shop, await till.customer());
    const part = { kind: 'repair_job', part: 'deposit', amount: AMOUNT } as const;
    const lines = billedLines(await shop.call('tradeWork.bill', { id, ...part }, { as }));
    await shop.call('sales.checkout', { lines, payments: [till.pay('cash', AMOUNT)] }, { as });
    const receipt = till.value('SELECT MAX(id) FROM deposit_receipts');
    return { type: 'deposit_receipt', id: receipt, channel: 'deposits.void' } as const;
  },
  // The lay-by costs 3000. Its deposit goes by card, so that the instalment is the only cash, and
  // 1000 stays owed so that it isn't paid off.
  async instalment() {
    const lines = [till.line(await till.product({ selling_price: 3 * AMOUNT }))];
    const layby = { lines, total: 3 * AMOUNT, customer_id: await till.customer() };
    const byCard = { deposit: AMOUNT, payment_method_id: till.methodId('card') };
    const { id } = await shop.call('layby.create', { ...layby, ...byCard }, { as });
    const inCash = { id, amount: AMOUNT, payment_method_id: till.methodId('cash') };
    await shop.call('layby.pay', inCash, { as });
    const payment = till.value('SELECT MAX(id) FROM layby_payments');
    return { type: 'layby_payment', id: payment, channel: 'layby.voidPayment' } as const;
  },
  async 'gift card'() {
    const card = { amount: AMOUNT, paid: 'cash' } as const;
    const { id } = await shop.call('giftcards.issue', card, { as });
    return { type: 'gift_card', id, channel: 'giftcards.void' } as const;
  },
};

/** Only a gift card may also be cancelled without its money. */
const VOID = { reason: 'Mistake', paid_back: 'cash' } as const;

type Answer = Pick<ChannelInput<'sales.void'>, 'drawer' | 'explains_shortage' | 'moved_by_hand'>;
type Shifts = { took: number; later: number; open: number; byHand: number };
type Case = {
  /** What the later drawer lacked when it was counted. */
  lacked?: number;
  /** Somebody had recorded there by hand that the cash was taken out. */
  byHand?: boolean;
  /**
   * A function, because the ids of the shifts exist only once the test has opened them.
   */
  answer: (shifts: Shifts) => Answer;
  /** What the counts of both earlier drawers are off by then, what the open one should hold, and how much cash there is. */
  counts: [number, number];
  /**
   * In the open drawer, after the void.
   */
  holds: number;
  cash: number;
};

const ANSWERS: Record<string, Case> = {
  // As much had been paid in cash and rung up as card, so that the count was right.
  'It was never paid in cash': {
    // The first drawer should have held only its float of 10,000 but was counted at 11,000, so it
    // is now 1000 over, and that cash stays in the ledger.
    answer: ({ took }) => ({ explains_shortage: took }),
    counts: [AMOUNT, 0],
    holds: FLOAT,
    cash: AMOUNT,
  },
  'It was given back before a later count, which lacked it': {
    lacked: AMOUNT,
    // The second drawer was counted at 9000 against a float of 10,000. The void explains the
    // missing 1000, and its difference goes from -1000 to 0.
    answer: ({ later }) => ({ explains_shortage: later }),
    counts: [0, 0],
    holds: FLOAT,
    cash: 0,
  },
  'It was taken out by hand before': {
    byHand: true,
    // The movement had already lowered what the second drawer should hold. Tying the void to it
    // keeps the 1000 from leaving twice.
    answer: ({ byHand }) => ({ moved_by_hand: byHand }),
    counts: [0, 0],
    holds: FLOAT,
    cash: 0,
  },
  'It leaves the open drawer now': {
    answer: ({ open }) => ({ drawer: open }),
    counts: [0, 0],
    holds: FLOAT - AMOUNT,
    cash: 0,
  },
  'It comes out of the safe': {
    answer: () => ({ drawer: 'none' }),
    counts: [0, 0],
    holds: FLOAT,
    cash: 0,
  },
};

const openDrawer = async () => (await shop.call('cash.openShift', { opening_float: FLOAT }, { as })).id;
/**
 * A count may be off on purpose here, so each brings the approval for a difference.
 */
const count = async (actual_cash: number) => {
  const authorized_by = await till.approval('cash.override_difference');
  await shop.call('cash.closeShift', { actual_cash, authorized_by }, { as });
};

describe.each(Object.keys(TAKEN) as (keyof typeof TAKEN)[])('a %s in cash that is voided', (kind) => {
  // What remains in `expected` is compared whole further down. A new field of `Case` that isn't an
  // outcome has to be taken out here as well.
  test.each(Object.entries(ANSWERS))('%s', async (_, { lacked = 0, byHand, answer, ...expected }) => {
    const took = await openDrawer();
    const { channel, ...gives_back } = await TAKEN[kind]();
    await count(FLOAT + AMOUNT);
    const later = await openDrawer();
    const out = { kind: 'cash_out', amount: AMOUNT, reason: 'Given back' } as const;
    if (byHand) await shop.call('cash.movement', out, { as });
    // Both missing amounts give 9000, but only the one without a movement is a shortage.
    await count(FLOAT - lacked - (byHand ? AMOUNT : 0));
    const open = await openDrawer();

    const places = await shop.call('cash.places', { came_in: false, gives_back });
    // A place that isn't offered becomes 0, as `by_hand` does when nobody recorded a movement.
    const idOf = (kind: string) => places.find((place) => place.kind === kind)?.id ?? 0;
    expect([idOf('drawer'), idOf('never_paid')]).toEqual([open, took]);
    // Both counted drawers are offered, the later one first.
    expect(places.filter((place) => place.kind === 'counted').map(({ id }) => id)).toEqual([later, took]);
    const said = answer({ took, later, open, byHand: idOf('by_hand') });
    const request = { ...VOID, id: gives_back.id, authorized_by: till.personId('owner') };
    await shop.call(channel, { ...request, ...said });

    const { rows } = await shop.call('cash.shifts', { status: 'closed' });
    const counts = [took, later].map((id) => rows.find((row) => row.id === id)!.difference);
    expect({ counts, holds: await till.expectedCash(as), cash: till.ledger()['1000'] ?? 0 }).toEqual(
      expected,
    );
    // An overage of 1000 stands as -1000 in this account. Subtracting from 0 matters: negating a
    // count of 0 would give -0, which `toBe` tells apart from 0.
    expect(till.ledger()['6100'] ?? 0).toBe(0 - counts[0]! - counts[1]!);
    const day = buildEndOfDay(shop.ctx(), eodConfig({}), today(), { at: new Date(), syncs: false });
    // The third shift has not been counted, so it has no difference.
    expect(day.shifts.map(({ difference }) => difference)).toEqual([...counts, null]);
    expect(day.cash_outside_shifts.map(({ amount }) => amount)).toEqual(
      said.drawer === 'none' ? [-AMOUNT] : [],
    );
    expect(day.status).toBe('warning');
  });

  // The first drawer has not been counted, so it is the only place offered. It goes back from
  // 11,000 to its float, and the ledger to 0.
  test('leaves the drawer that took it while that is open, and nobody is asked', async () => {
    const id = await openDrawer();
    const { channel, ...gives_back } = await TAKEN[kind]();
    const places = await shop.call('cash.places', { came_in: false, gives_back });
    expect(places).toEqual([{ kind: 'took', id, cashier_name: 'Chi Cashier', is_own: false }]);
    const request = { ...VOID, id: gives_back.id, authorized_by: till.personId('owner') };
    await shop.call(channel, { ...request, drawer: id });
    expect([await till.expectedCash(as), till.ledger()['1000'] ?? 0]).toEqual([FLOAT, 0]);
  });
});
