/*
 * Runs the same till scenarios against each entry of `TRADE_CASES`, and takes what differs between
 * trades from the entry's flags and hooks. A fresh shop with an open shift, a customer and one
 * piece of work is built before each test, and the helpers reach it through the shared `let`
 * variables. They lead from bill to cart to checkout; the tests then compare the work's status,
 * the money held and the drawer.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import type { TradeWorkPart } from '../../../shared/tradeWork/tradeWork.ts';
import { WORK_TABLES } from '../../db/references.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Line, type Till, tillOf } from '../../testing/till.ts';
import { TRADE_CASES } from '../../testing/trades/index.ts';
import type { CheckoutResult } from '../sales/records.ts';

describe.each(TRADE_CASES)('$kind at the till', (trade) => {
  const { kind, total, statuses } = trade;
  // Two part payments that together stay below the total, so a balance is left to pay: for a total
  // of 1000 they are 200 and 250, leaving 550.
  const [first, second] = [Math.floor(total / 5), Math.floor(total / 4)];
  let shop: Shop;
  let till: Till;
  let id: number;
  let customer: number;

  beforeEach(async () => {
    shop = openShop(trade.shop);
    till = tillOf(shop);
    await till.openShifts(['owner']);
    customer = await till.customer({ name: 'Amina' });
    id = await trade.create(shop, customer);
  });
  afterEach(() => {
    assertConsistent(shop.db);
    shop.close();
  });

  const status = () => till.value<string>(`SELECT status FROM ${WORK_TABLES[kind]} WHERE id = ?`, id);
  // Turns the ledger's sign round, and counts an absent account as 0. `0 - x` gives 0 for an empty
  // account where `-x` gives -0, which `toEqual` tells apart from 0.
  const credit = (account: string) => 0 - (till.ledger()[account] ?? 0);
  const money = async () => ({ held: credit('2200'), drawer: await till.expectedCash() });
  const bill = (part: TradeWorkPart = trade.part, amount?: number) =>
    shop.call('tradeWork.bill', { kind, id, part, amount });
  const offeredParts = async () =>
    (await shop.call('tradeWork.open', { kinds: [kind] })).find((work) => work.id === id)?.parts ?? [];

  /** What the till would send for this part, paid in cash. */
  async function cart(part?: TradeWorkPart, amount?: number) {
    // `due` already has earlier deposits taken off while the lines keep the full price, so after
    // 450 in deposits on 1000 the cash is 550.
    const { lines, due } = await bill(part, amount);
    return { lines: lines as Line[], payments: [till.pay('cash', due)] };
  }

  async function pay(): Promise<CheckoutResult> {
    const { lines, payments } = await cart();
    return till.sell(lines, payments);
  }

  async function takeDeposit(amount: number): Promise<number> {
    const result = await shop.call('sales.checkout', await cart('deposit', amount));
    if (result.kind !== 'deposit') throw new Error('The deposit became a sale');
    return result.deposit.id;
  }

  const voidDeposit = (receiptId: number) =>
    shop.call('deposits.void', {
      id: receiptId,
      reason: 'Wrong amount',
      authorized_by: till.personId('owner'),
    });

  // A return of the full quantities leaves nothing sold, so it can reverse the work as a void
  // does; a partial one would only reach `returnPart`.
  test.each([
    ['voided', (sold: CheckoutResult) => till.voidSale(sold.sale.id)],
    [
      'returned',
      (sold: CheckoutResult) =>
        till.refund(
          sold,
          sold.items.map((item) => item.quantity),
        ),
    ],
  ])('is closed by its sale, and open to be paid again when that is %s', async (how, undo) => {
    const deposits = trade.deposits ? first + second : 0;
    if (trade.deposits) for (const amount of [first, second]) await takeDeposit(amount);
    expect(await money()).toEqual({ held: deposits, drawer: deposits });
    expect(await offeredParts()).toContain(trade.part);

    const sold = await pay();
    expect(sold.sale).toMatchObject({ total, source_ref_id: id });
    expect([status(), await money()]).toEqual([statuses.paid, { held: 0, drawer: total }]);
    expect(await offeredParts()).toEqual([]);
    const paidLedger = till.ledger();

    await undo(sold);
    const staysPaid = how === 'returned' && trade.staysPaidWhenReturned;
    // Undoing the sale pays back only what the sale itself took, 550 of 1000, so the 450 in
    // deposits is held again and still in the drawer.
    expect([status(), await money()]).toEqual([
      staysPaid ? statuses.paid : statuses.reopened,
      { held: deposits, drawer: deposits },
    ]);
    if (trade.endsWithSale || staysPaid) {
      expect(await offeredParts()).toEqual([]);
      return await expect(bill()).rejects.toThrow();
    }
    expect(await offeredParts()).toContain(trade.part);

    await pay();
    expect([status(), await money()]).toEqual([statuses.paid, { held: 0, drawer: total }]);
    // The undo has to cancel the first sale in this account completely, or paying again would
    // leave it different from after one payment.
    expect(till.ledger()['1200']).toBe(paidLedger['1200']);
  });

  test('charges the rest alone, once that has come back after a part', async () => {
    const sold = await pay();
    const pieces = sold.items.map(({ quantity }) => quantity);
    // One unit comes back first, or the entire line when it holds less than one. Quantities of 3
    // and 2 give 1 now, then 2 and 2; a single unit leaves no rest, and the test stops.
    const alone = Math.min(1, pieces[0]!);
    const rest = [pieces[0]! - alone, ...pieces.slice(1)];
    if (!rest.some(Boolean) || trade.endsWithSale || trade.staysPaidWhenReturned) return;
    const { refund_total } = await till.refund(sold, [alone]);
    await till.refund(sold, rest);
    // With a total of 1000 and 200 refunded for the first piece, 800 is owed again, or the full
    // 1000 where `keepsReturned` is set.
    const left = trade.keepsReturned ? total : total - refund_total;
    expect(await bill()).toMatchObject({ due: left });
    expect((await pay()).sale.total).toBe(left);
  });

  test('is given back by a customer who was deleted after paying', async () => {
    const sold = await pay();
    await shop.call('customers.delete', { id: customer });
    await till.voidSale(sold.sale.id);
    expect([status(), (await money()).drawer]).toEqual([statuses.reopened, 0]);
  });

  test('is paid once, by a double press or from two tills', async () => {
    const request = await cart();
    const press = (idempotency_key: string) => shop.call('sales.checkout', { ...request, idempotency_key });
    // Both presses share a key and must succeed with one sale between them; the other till's key
    // is new, so there the paid work itself has to refuse.
    await Promise.all([press('first-till'), press('first-till')]);
    await expect(press('second-till')).rejects.toMatchObject({ key: expect.stringMatching(/^errors\./) });
    expect(till.value('SELECT COUNT(*) FROM sales')).toBe(1);
    expect(await money()).toEqual({ held: 0, drawer: total });
  });

  test('leaves nothing behind when it is asked for a part that it has not', async () => {
    const before = till.dump();
    // Asks for a part other than the trade's own. Billing may create a product first, so comparing
    // the dumps shows whether the refusal rolled that back.
    await expect(bill(trade.part === 'full' ? 'balance' : 'full')).rejects.toMatchObject({
      key: 'errors.trade.part_not_offered',
    });
    expect(till.dump()).toEqual(before);
  });

  const { reprice, cancel } = trade;

  if (reprice) {
    test('is refused when it changed while it lay in the cart', async () => {
      const request = await cart();
      await reprice(shop, id);
      const before = till.dump();
      await expect(shop.call('sales.checkout', request)).rejects.toMatchObject({ code: 'work_changed' });
      expect(till.dump()).toEqual(before);
    });
  }

  if (cancel) {
    test('is refused when it was cancelled while it lay in the cart', async () => {
      const request = await cart();
      await cancel(shop, id, false);
      await expect(shop.call('sales.checkout', request)).rejects.toMatchObject({
        key: expect.stringMatching(/^errors\./),
      });
      expect(await offeredParts()).toEqual([]);
      expect(await money()).toEqual({ held: 0, drawer: 0 });
    });
  }

  if (trade.deposits) {
    test('owes a voided deposit again, and keeps one that its sale has counted', async () => {
      const [voided, counted] = [await takeDeposit(first), await takeDeposit(second)];
      await voidDeposit(voided);
      expect(await money()).toEqual({ held: second, drawer: second });
      // For 1000, voiding the 200 leaves 250 credited and 750 due, and a deposit of 751 is one too
      // many.
      expect(await bill()).toMatchObject({ deposit_credit: second, due: total - second });
      await expect(bill('deposit', total - second + 1)).rejects.toMatchObject({
        key: 'errors.trade.deposit_more_than_owing',
      });
      await pay();
      await expect(voidDeposit(counted)).rejects.toMatchObject({ key: 'errors.trade.deposit_already_used' });
    });
  }

  if (trade.deposits && cancel) {
    test.each([
      { refund: true, kept: 0 },
      { refund: false, kept: first },
    ])('releases its deposit once when cancelled with refund: $refund', async ({ refund, kept }) => {
      const receiptId = await takeDeposit(first);
      await cancel(shop, id, refund);
      await expect(cancel(shop, id, refund)).rejects.toThrow();
      await expect(voidDeposit(receiptId)).rejects.toThrow();
      // The deposit is no longer held either way: a refund takes it out of the drawer, otherwise
      // it stays there and becomes income.
      expect({ ...(await money()), income: credit('4300') }).toEqual({ held: 0, drawer: kept, income: kept });
    });
  }
});
