/*
 * Runs the till's actions against a shop that is opened anew for each test, and checks the cart,
 * the toasts, the questions and what the shop has stored. `desk` works on the same shop from
 * outside the till, so prices, stock and shifts can change under an open cart. `screen` plays the
 * cashier, and its `wire.carry` stands between the till and the shop, where a test can lose, delay
 * or refuse an answer. Amounts are in minor units, so 1000 is $10.00.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { insertRow } from '../../../../main/db/rows.ts';
import { currentShift } from '../../../../main/services/cash/drawer.ts';
import { updateSettings } from '../../../../main/services/settings/settings.ts';
import { addRow } from '../../../../main/testing/addRow.ts';
import { restaurantOf } from '../../../../main/testing/restaurant.ts';
import { openShop, type Shop } from '../../../../main/testing/shop.ts';
import { type Till as Desk, type Goods, tillOf } from '../../../../main/testing/till.ts';
import { today } from '../../../../main/testing/today.ts';
import { plainTradeOf } from '../../../../main/testing/tradeWork.ts';
import { addDays } from '../../../../shared/days.ts';
import { useApp } from '../../../core/app.ts';
import { openTill, type TestTill } from '../../../testing/till.ts';
import { typeQuantity } from '../cart/Keypad.tsx';
import { applyDiscount, removeDiscount, setLinePrice, setLineSerials } from '../sale/sale.ts';
import {
  addChosen,
  chooseCustomer,
  giveDiscount,
  pickProduct,
  removeLine,
  selectLine,
  setLineChoice,
  setLineQuantity,
  setLineVariant,
  voidSale,
} from './cart.ts';
import { complete, openPay, payNow } from './checkout.ts';
import { callOffLayby, holdSale, payLayby, prepareLayby, resumeHeld, startLayby } from './held.ts';
import {
  keepCart,
  putCartAside,
  returnToCart,
  storeCart,
  takeOverCarts,
  tellOfLostCarts,
} from './leftCart.ts';
import { loadPrices, setCoupon } from './prices.ts';
import { printReceipt } from './printing.ts';
import { closeShift, offerColleaguesDrawer, openShift, togglePractice } from './register.ts';
import { enterSearch, scan } from './scan.ts';
import { openOrder } from './tables.ts';
import { answerTo, changeSale, closeSheet, openSheet, type Till, until } from './till.ts';
import { billWorkAgain, loadQuote, loadWork } from './work.ts';

const TEA = { name: 'Tea', barcode: 'TEA-1' };

/**
 * Shared by the tests and set again before each one. Some tests open another till and put it in
 * `screen` and `till`, so the helpers below read these variables when they are called.
 */
let shop: Shop;
let desk: Desk;
let screen: TestTill;
let till: Till;
let tea: Goods;

// The shift and the goods are there before the till opens. Tea keeps the default price, which the
// sums below take as 1000, and Jam costs 400, so one of each makes 1400.
beforeEach(async () => {
  shop = openShop({ modules: ['promotions', 'layby', 'serials'] });
  desk = tillOf(shop);
  await desk.openShifts(['cashier']);
  tea = await desk.product(TEA);
  await desk.product({ name: 'Jam', barcode: 'JAM-1', selling_price: 400 });
  screen = await openTill(shop, 'cashier');
  till = screen.till;
});
afterEach(() => shop.close());

/**
 * Counts the rows in the database, so a sale is noticed even when the till never got its answer.
 */
const saleCount = () => desk.value('SELECT COUNT(*) FROM sales');
const heldList = () => shop.call('sales.heldList');
const choose = async (id: number) => chooseCustomer(till, await shop.call('customers.get', { id }));
/** The main till does what it is asked, and this one never hears of it. */
const loseAnswersOf = (channel: string) => {
  // `send` has finished before the error is thrown, so the shop has stored its work while the till
  // sees a broken connection. Other channels get their answers as usual.
  screen.wire.carry = async (asked, send) => {
    const answer = await send();
    if (asked === channel) throw new Error('The connection broke');
    return answer;
  };
};
/**
 * Takes 10 % off the whole order, so one tea goes from 1000 to 900. It changes the sale directly
 * and does not pass through `giveDiscount`.
 */
const discount = () => changeSale(till, (sale) => applyDiscount(sale, 'order', 'percent', 10, null));

describe('paying', () => {
  // The tests in this group start with one tea in the cart, which makes a total of 1000.
  beforeEach(() => scan(till, 'TEA-1'));

  // The receipt goes to the front desk and to the bar, and the bar is out of paper. The second
  // press must reach the bar alone, since the front desk has its slip, and it must work without
  // the right to reprint, because the bar's slip is still the first.
  test.each([true, false])(
    'a bar that missed its slip gets it with one press (right to reprint: %s)',
    async (reprint) => {
      if (!reprint) shop.db.exec(`DELETE FROM role_permissions WHERE permission_code = 'sale.reprint'`);
      // Loads the app's state again, so the till works with the rights that were just changed.
      useApp.setState(await shop.call('app.bootstrap', undefined, { as: 'cashier' }));
      const category_id = insertRow(shop.ctx(), 'categories', { name: 'Drinks' });
      shop.db.prepare('UPDATE products SET category_id = ? WHERE id = ?').run(category_id, tea.id);
      // The bar's printer takes one category, and tea was moved into it above. Without that the
      // printer would have nothing of this sale to print.
      const bar = { name: 'Bar', kind: 'kitchen', address: 'bar', category_ids: `[${category_id}]` };
      const printer_profile_id = insertRow(shop.ctx(), 'printer_profiles', bar);
      await shop.call('printing.saveRoute', { job_type: 'receipt', printer_profile_id });
      const printed: string[] = [];
      let hasPaper = false;
      shop.platform.print = async ({ profile }) => {
        printed.push(profile!.name);
        return { ok: hasPaper || profile!.name !== 'Bar', message: 'Out of paper' };
      };
      await payNow(till, 'cash', 2000);
      await printReceipt(till, screen.done()!.result);
      // Sorted, since the test does not depend on which printer is asked first.
      expect(printed.sort()).toEqual(['Bar', 'Front Desk Printer']);

      hasPaper = true;
      // The press starts the printing without a promise to await, so the list is polled. Its first
      // two entries belong to the first round.
      screen.lastToast()!.actions![0]!.onClick();
      await expect.poll(() => printed.length).toBeGreaterThan(2);
      expect(printed.slice(2)).toEqual(['Bar']);
    },
  );

  // Two payments and a hold start before any of them has an answer, and the first one wins. One
  // sale is stored, 2000 less 1000 gives the change of 1000, and nothing is held.
  test('a double press sells once, and the next sale is a new one', async () => {
    await Promise.all([payNow(till, 'cash', 2000), payNow(till, 'cash', 2000), holdSale(till)]);
    expect([saleCount(), screen.done()?.result.change_due, await heldList()]).toEqual([1, 1000, []]);
    await scan(till, 'TEA-1');
    // The scan has closed the summary of the first sale, so the next payment belongs to a new
    // cart.
    expect(screen.done()).toBeUndefined();
    await payNow(till, 'cash');
    expect(saleCount()).toBe(2);
  });

  // The scan begins while the checkout is on its way. It must neither join the sale that is being
  // paid nor close the summary from which the cashier reads the change.
  test('an item that is scanned before the sale is answered leaves the change on the screen', async () => {
    let scanned: Promise<unknown> | undefined;
    screen.wire.carry = (channel, send) => {
      if (channel === 'sales.checkout') scanned = scan(till, 'JAM-1');
      return send();
    };
    await payNow(till, 'cash', 2000);
    // Gives the waiting scan time to do harm before the cart is checked. It is not awaited here,
    // since it waits for the summary to close.
    await new Promise((resolve) => setTimeout(resolve, 50));
    expect([screen.done()?.result.change_due, screen.cart()]).toEqual([1000, []]);
    closeSheet(till);
    await scanned;
    // Jam went into the next cart, and there is still one sale.
    expect([saleCount(), screen.cart()]).toEqual([1, ['1 × Jam']]);
  });

  // After the cashier's behaviour, the columns say whether the payment was put up for confirmation
  // and how many sales are stored. The approval comes first: without it the customer is not asked
  // for money at all.
  test.each([
    ['goes back at the confirmation', { confirmsPayment: false }, true, 0],
    ['gets no approval', { getsApproval: false }, false, 0],
    ['gets the approval', {}, true, 1],
  ])(
    'a discount by a cashier who %s is approved before any money is taken',
    async (_, behaviour, asked, sold) => {
      Object.assign(screen.cashier, behaviour);
      discount();
      let askedToPay = false;
      // The confirmation is gone again by the time that `payNow` returns, so the subscription
      // remembers whether it was ever there.
      till.subscribe(({ confirmation }) => {
        askedToPay ||= confirmation !== null;
      });
      await payNow(till, 'cash');
      // `approvals` counts the requests, so it is 1 in the row that is turned down as well.
      expect([screen.seen.approvals, askedToPay]).toEqual([1, asked]);
      expect([saleCount(), screen.seen.toasts]).toEqual([sold, []]);
      expect(screen.cart()).toEqual(sold ? [] : ['1 × Tea']);
    },
  );

  // Nothing reaches the shop here, so the till cannot know what the code stands for, and the toast
  // names the code itself. The tea that was there before stays.
  test('a code that is scanned while the main till is away is named, since it is missing in the sale', async () => {
    screen.wire.carry = async () => {
      throw new Error('The connection broke');
    };
    await scan(till, 'JAM-1');
    expect([screen.cart(), screen.lastToast()?.title]).toEqual([['1 × Tea'], 'JAM-1 was not added']);
  });

  // The sale is stored but the till does not know it. Until that is settled the cart must stay as
  // it was paid, so holding, closing the shift and removing a line all leave it alone.
  test('after a lost answer the cart is not held, the shift stays open, and paying again takes no money and names what the first attempt did not charge', async () => {
    loseAnswersOf('sales.checkout');
    await payNow(till, 'cash');
    expect(screen.lastToast()?.body).toContain('complete the payment again');
    expect(screen.cart()).toEqual(['1 × Tea']);

    screen.wire.carry = (_, send) => send();
    await holdSale(till);
    await closeShift(till, 1000);
    expect(till.getState().shift).not.toBeNull();
    // The line is still there afterwards: taking it out would hide goods that may already be paid.
    removeLine(till, till.getState().sale.lines[0]!.key);
    expect([screen.cart(), await heldList()]).toEqual([['1 × Tea'], []]);
    // Adding is still possible. The cart comes to 1400 while the stored sale has the tea for 1000,
    // so the answer names the jam as not charged.
    await scan(till, 'JAM-1');
    // No confirmation may appear on the second attempt, since the customer would then be asked for
    // money twice. The payment in the result is the first one in cash, not the card.
    till.subscribe(({ confirmation }) => expect(confirmation).toBeNull());
    await payNow(till, 'card');
    expect(saleCount()).toBe(1);
    expect(screen.done()).toMatchObject({
      result: { payments: [{ method_code: 'cash' }] },
      earlier: { mismatch: { cartTotal: 1400, notCharged: ['1 × Jam'] } },
    });
  });

  // The opposite case: the request got stuck on its way and nothing was stored. The till cannot
  // tell this from a lost answer until it asks the main till.
  test('a cart whose payment never arrived can be held once Pay has asked, and is not sold when the payment comes late', async () => {
    let arrive: (() => Promise<unknown>) | undefined;
    screen.wire.carry = async (channel, send) => {
      if (channel !== 'sales.checkout') return send();
      // Keeps the request, so the test can let it arrive after the cart was held.
      arrive = send;
      throw new Error('The connection broke');
    };
    await payNow(till, 'cash');
    await holdSale(till);
    // The first hold does nothing, because the cart may have been paid.
    expect([screen.cart(), await heldList()]).toEqual([['1 × Tea'], []]);
    // Opening the payment asks the main till, which has no such sale. From then on the cart is
    // free, and the second hold works.
    await openPay(till);
    closeSheet(till);
    await holdSale(till);
    expect([screen.cart(), await heldList()]).toEqual([[], [expect.objectContaining({ total: 1000 })]]);
    // The late request is refused. Otherwise the tea would be sold and would lie among the held
    // sales as well.
    await expect(arrive!()).rejects.toMatchObject({ key: 'errors.lan.refused' });
    expect(saleCount()).toBe(0);
  });

  // `asked` lists the questions in their order and `left` is the cart afterwards. A saved sale
  // needs no question, an unsaved one gives back the 400 that was already taken, and while the
  // main till is away the till can do no more than warn.
  test.each([
    { main: 'saved it', asked: [], left: [] },
    { main: 'never got it', asked: ['Void this sale?', 'Give back $4.00 first'], left: [] },
    { main: 'is away', asked: ['This sale may be paid already'], left: ['1 × Tea'] },
  ])(
    'whoever empties a cart after a lost answer gives back no money of a sale that was saved: the main till $main',
    async ({ main, asked, left }) => {
      const [cash] = till.host.app().payment_methods!;
      // A part payment of 400 is already in the till, and the 600 below completes the 1000.
      till.setState({ tenders: [{ method: cash!, amount: 400 }] });
      screen.wire.carry = async (channel, send) => {
        if (channel !== 'sales.checkout' || main !== 'never got it') await send();
        if (channel === 'sales.checkout') throw new Error('The connection broke');
        return send();
      };
      await complete(till, [
        { method: cash!, amount: 400 },
        { method: cash!, amount: 600 },
      ]);
      if (main === 'is away') {
        // The cashier says no to the warning, and the call by which the till would find out about
        // the sale loses its answer too, so the cart stays.
        screen.cashier.agrees = false;
        loseAnswersOf('sales.tryCheckout');
      }
      await voidSale(till);
      expect([screen.seen.questions.map(({ title }) => title), screen.cart()]).toEqual([asked, left]);
      // A sale that was saved is shown with its summary. A null mismatch means that it matches the
      // cart.
      expect(screen.done()?.earlier).toEqual(main === 'saved it' ? { mismatch: null } : undefined);
    },
  );

  // The coupon may be used once, and the stored sale has used it. The till must still count it for
  // this cart: 1000 less 25 % stays 750 after the prices are loaded again, and does not jump back
  // to 1000.
  test('a sale whose answer got lost still costs what its only coupon left, and Pay says that it is paid', async () => {
    const coupon = { name: 'Once', kind: 'coupon', value: 25, coupon_code: 'ONCE', max_uses: 1 } as const;
    await shop.call('promotions.save', coupon);
    await loadPrices(till);
    setCoupon(till, 'ONCE');
    loseAnswersOf('sales.checkout');
    await payNow(till, 'cash');
    screen.wire.carry = (_, send) => send();
    await loadPrices(till);
    expect(screen.total()).toBe(750);
    // Opening the payment finds the stored sale and shows it, so no second one is made.
    await openPay(till);
    expect([saleCount(), screen.done()?.earlier]).toEqual([1, { mismatch: null }]);
  });

  // The tenders still show 400, which looks like a rest of 600 to be paid. The sale was stored
  // with both parts, so the cash key must find it and ask for nothing.
  test('the cash key asks for no rest of a cart that was paid in two parts before its answer got lost', async () => {
    const method = till.host.app().payment_methods![0]!;
    till.setState({ tenders: [{ method, amount: 400 }] });
    loseAnswersOf('sales.checkout');
    await complete(till, [
      { method, amount: 400 },
      { method, amount: 600 },
    ]);
    screen.wire.carry = (_, send) => send();
    await payNow(till, 'cash');
    expect([saleCount(), screen.done()?.earlier]).toEqual([1, { mismatch: null }]);
  });

  // The sale was stored, its answer was lost, and somebody voided it since. Opening the payment
  // must not make it again by itself: the count stays at 1, the cart stays, and a toast tells what
  // happened.
  test('a sale that was voided after its answer got lost is only made again with a new payment', async () => {
    loseAnswersOf('sales.checkout');
    await payNow(till, 'cash');
    screen.wire.carry = (_, send) => send();
    await desk.voidSale(desk.value('SELECT id FROM sales'));
    till.setState({ tenders: [{ method: till.host.app().payment_methods![0]!, amount: 400 }] });
    await openPay(till);
    expect([saleCount(), screen.cart(), screen.done()]).toEqual([1, ['1 × Tea'], undefined]);
    expect(screen.lastToast()?.title).toBe('SALE-000001 was saved, and undone since');
    // A payment that the cashier starts now is a new one, with the next receipt number.
    await payNow(till, 'cash');
    expect([saleCount(), screen.done()?.result.receipt_no]).toEqual([2, 'SALE-000002']);
  });

  // The hold was stored at 1000 but the cart is still on the screen. After Jam is added, paying
  // must remove the stored copy, and holding must replace it, so the list ends with nothing or
  // with one entry of 1400.
  test.each<[string, () => Promise<void>, unknown[]]>([
    ['paid', () => payNow(till, 'cash'), [1, []]],
    ['held again', () => holdSale(till), [0, [{ total: 1400 }]]],
  ])('a cart whose Hold got no answer is not left behind as well once it is %s', async (_, end, expected) => {
    loseAnswersOf('sales.hold');
    await holdSale(till);
    expect([screen.cart(), await heldList()]).toMatchObject([['1 × Tea'], [{ total: 1000 }]]);
    screen.wire.carry = (_, send) => send();
    await scan(till, 'JAM-1');
    await end();
    expect([saleCount(), await heldList(), screen.cart()]).toMatchObject([...expected, []]);
  });

  // The shift is closed behind the till's back, so the till still believes that it is open. The
  // first payment fails and corrects that, and the second try opens the register sheet.
  test('a shift that was closed meanwhile keeps the cart, and the next try offers the register', async () => {
    await shop.call('cash.closeShift', { actual_cash: 0 }, { as: 'cashier' });
    await payNow(till, 'cash');
    expect(screen.lastToast()).toMatchObject({ level: 'error', body: expect.stringContaining('shift') });
    await openPay(till);
    expect([screen.cart(), till.getState().sheet]).toEqual([['1 × Tea'], { kind: 'register', mode: 'open' }]);
  });

  // The product is deleted while the payment sheet is open. The shop refuses the sale, and `busy`
  // must be false again, or the cashier could neither close the sheet nor pay.
  test('a refusal keeps the cart and the payment sheet', async () => {
    await openPay(till);
    await shop.call('products.delete', { id: tea.id });
    const method = till.host.app().payment_methods![0]!;
    await complete(till, [{ method, amount: 1000 }]);
    expect(screen.lastToast()).toMatchObject({ level: 'error', body: expect.stringContaining('Tea') });
    expect(till.getState()).toMatchObject({
      sheet: { kind: 'pay' },
      busy: false,
      sale: { lines: [{ name: 'Tea' }] },
    });
  });

  // The desk sells ten teas for 10000, which leaves too few for this cart. The refusal has to come
  // before the confirmation, because by then the customer would be handing over money.
  test('goods that another till has sold meanwhile are refused before the customer pays', async () => {
    await desk.sell([desk.line(tea, 10)], [desk.pay('cash', 10_000)], { as: 'cashier' });
    // A copy of the stored data, compared at the end to show that the refused payment wrote
    // nothing.
    const before = desk.dump();
    screen.cashier.confirmsPayment = false;
    till.subscribe(({ confirmation }) => expect(confirmation).toBeNull());
    await payNow(till, 'cash');
    expect(screen.lastToast()?.body).toContain('Not enough stock of Tea');
    expect([screen.cart(), desk.dump()]).toEqual([['1 × Tea'], before]);
  });

  // The promotion is saved after the tea was rung up, so the cart still shows 1000. Paying by card
  // stops at the payment sheet with 800, and nothing is sold until the cashier goes on from there.
  test('a promotion that has just started is shown before any money is taken', async () => {
    await shop.call('promotions.save', { name: 'Happy hour', kind: 'percentage', value: 20 });
    await payNow(till, 'card');
    expect([saleCount(), screen.total(), till.getState().sheet]).toEqual([0, 800, { kind: 'pay' }]);
  });
});

// The plan can be found like a product, but selling it this way makes no membership. The item is
// still added, with a warning, since the till cannot know who it is for.
test('a gym plan that is rung up like goods says that it makes nobody a member', async () => {
  await shop.call('settings.update', { extra_business_types: ['gym'], modules: { gym: true } });
  await shop.call('gym.savePlan', { name: 'Monthly', duration_days: 30, price: 3000 });
  // The till is opened again after the settings have changed, and the checks below use the new
  // screen.
  screen = await openTill(shop, 'cashier');
  screen.till.search.setState('monthly');
  await enterSearch(screen.till, () => {});
  expect(screen.cart()).toEqual(['1 × Monthly membership']);
  expect(screen.lastToast()).toMatchObject({ level: 'warning', title: 'This makes nobody a member' });
});

// Braids cost 4500 in the shop, and Amina has booked them for 4000. Of the three bookings hers
// alone fits: Cleo's is done, and Bola's is for another service without a product.
test('a booked service that is rung up like goods makes way for its booking', async () => {
  await shop.call('settings.update', { extra_business_types: ['salon'], modules: { appointments: true } });
  const braids = await desk.product({ name: 'Braids', product_type: 'service', selling_price: 4500 });
  const booking = { product_id: braids.id, starts_at: `${today()}T00:00:00`, duration_minutes: 5 };
  await shop.call('appointments.save', { ...booking, customer_name: 'Amina', price: 4000 });
  // Done yesterday, and paid back since.
  const earlier = { ...booking, starts_at: `${addDays(today(), -1)}T00:00:00`, customer_name: 'Cleo' };
  const id = await shop.call('appointments.save', earlier);
  // One after the other, as the booking goes through its states.
  for (const status of ['arrived', 'done'] as const)
    await shop.call('appointments.setStatus', { id, status });
  const trim = { product_id: null, service: 'Trim', price: 1500 };
  await shop.call('appointments.save', { ...booking, ...trim, customer_name: 'Bola' });
  screen = await openTill(shop, 'cashier');
  till = screen.till;
  const ring = async () => {
    till.search.setState('braids');
    await enterSearch(till, () => {});
  };
  // Rung up twice, for the client with the booking and for one without.
  await ring();
  await ring();
  // The hint comes after the search has returned, so it is polled for.
  await expect.poll(() => screen.seen.toasts.length).toBeGreaterThan(1);
  expect(screen.lastToast()).toMatchObject({
    title: 'Braids',
    body: expect.stringMatching(/^Booked for Amina\./),
  });
  // The action of the toast takes out one of the two lines, and the charge below brings the
  // booking in its place. One at 4500 and one at 4000 make 8500.
  screen.lastToast()!.actions![0]!.onClick();
  const [amina] = await shop.call('tradeWork.open', { kinds: ['appointment'], search: 'Amina' });
  await loadWork(till, { kind: 'appointment', id: amina!.id, part: 'charge' });
  expect([screen.cart(), screen.total(), till.getState().sheet]).toEqual([
    ['1 × Braids', '1 × Braids'],
    8500,
    null,
  ]);

  // A further client has walked in.
  const told = screen.seen.toasts.length;
  await ring();
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(screen.seen.toasts.length).toBe(told);
});

// The deposit of 1500 lies on a lay-by, while the bill of the booking asks for the full 4500.
// Whoever charges the booking must hear of the lay-by, and whoever resumes the lay-by must hear of
// the booking.
test('a lay-by that took the deposit for a booking makes way for it once its client comes', async () => {
  await shop.call('settings.update', { extra_business_types: ['salon'], modules: { appointments: true } });
  const braids = await desk.product({ name: 'Braids', product_type: 'service', selling_price: 4500 });
  const customer_id = await desk.customer({ name: 'Amina' });
  const payment_method_id = desk.methodId('cash');
  const layby = { lines: [desk.line(braids)], total: 4500, deposit: 1500, customer_id, payment_method_id };
  await shop.call('layby.create', layby, { as: 'cashier' });
  const starts_at = `${today()}T00:00:00`;
  const id = await shop.call('appointments.save', { customer_id, product_id: braids.id, starts_at });

  screen = await openTill(shop, 'cashier');
  till = screen.till;
  const [held] = await heldList();
  // From its own page, its bill knows of no deposit.
  await loadWork(till, { kind: 'appointment', id, part: 'charge' });
  // The pattern accepts any character before the amount, so it does not depend on the currency
  // sign.
  expect(screen.lastToast()).toMatchObject({
    title: held!.reference,
    body: expect.stringMatching(/^Amina has paid .15\.00/),
  });
  // Empties the cart, so the lay-by is resumed by itself and the hint comes from its side.
  removeLine(till, till.getState().sale.lines[0]!.key);
  await resumeHeld(till, held!);
  await expect.poll(() => screen.lastToast()?.title).toBe('Braids');
  screen.lastToast()!.actions![0]!.onClick();
  await loadWork(till, { kind: 'appointment', id, part: 'charge' });
  // One line is left instead of two, and the deposit counts for it: 4500 less 1500 leaves 3000.
  expect([screen.cart(), till.getState().priced.due]).toEqual([['1 × Braids'], 3000]);
});

// Three cakes are in stock and Zoe waits for two. Selling one leaves enough for her, so nothing is
// said, while selling two would leave one. Ada waits for tea, so her name must not come up.
test('the last pieces that a pre-order waits for are not sold to others without a word', async () => {
  await shop.call('settings.update', { extra_business_types: ['bakery'], modules: { production: true } });
  const cake = await desk.product({ name: 'Cake', barcode: 'CAKE-1', selling_price: 4000, opening_stock: 3 });
  const order = (name: string, product_id: number) =>
    desk
      .customer({ name })
      .then((customer_id) => shop.call('rtw.createPreorder', { customer_id, product_id, quantity: 2 }));
  const { id, customer_id } = await order('Zoe', cake.id);
  await order('Ada', tea.id);
  await shop.call('rtw.preorders');
  screen = await openTill(shop, 'cashier');
  till = screen.till;
  await scan(till, 'CAKE-1');
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(screen.seen.toasts).toEqual([]);

  // The warning depends on the quantity in the cart and not on the scan alone, so raising the line
  // from 1 to 2 brings it.
  setLineQuantity(till, till.getState().sale.lines[0]!.key, 2);
  await expect.poll(() => screen.seen.toasts.length).toBeGreaterThan(0);
  expect(screen.lastToast()).toMatchObject({
    title: 'Cake',
    body: expect.stringMatching(/^Ordered ahead by Zoe\./),
  });
  // The action clears the way, and the pre-order then comes in with its own two cakes: 2 × 4000 is
  // 8000.
  screen.lastToast()!.actions![0]!.onClick();
  await loadWork(till, { kind: 'preorder', id, part: 'balance' });
  expect([screen.cart(), screen.total()]).toEqual([['2 × Cake'], 8000]);

  // Her own piece is offered as such, however many there are.
  await voidSale(till);
  await choose(customer_id);
  // With Zoe as the customer a single cake is enough for the hint, although it would leave two in
  // stock.
  const told = screen.seen.toasts.length;
  await scan(till, 'CAKE-1');
  await expect.poll(() => screen.seen.toasts.length).toBeGreaterThan(told);
});

// The group pays 700 for tea. After the sale is held and resumed, a second tea must join the same
// line at the same price, which makes 1400. Without the customer both go back to 1000.
test('a group’s price comes and goes with its customer, also after the sale was held', async () => {
  await shop.call('customerGroups.save', { name: 'Trade' });
  const group_id = desk.value('SELECT MAX(id) FROM customer_groups');
  await shop.call('customerGroups.setPrices', { product_id: tea.id, prices: [{ group_id, price: 700 }] });
  await scan(till, 'TEA-1');
  await choose(await desk.customer({ customer_group_id: group_id }));
  await holdSale(till);
  await resumeHeld(till, (await heldList())[0]!);
  await scan(till, 'TEA-1');
  expect([screen.cart(), screen.total()]).toEqual([['2 × Tea'], 1400]);
  await chooseCustomer(till, null);
  expect(screen.total()).toBe(2000);
});

// One line has the typed 1500 and the next tea comes at 1000. They must stay two lines of together
// 2500, whatever happens to the cart in between.
test.each<[string, () => Promise<unknown>]>([
  ['at once', async () => {}],
  [
    'after the sale was held',
    async () => {
      await holdSale(till);
      await resumeHeld(till, (await heldList())[0]!);
    },
  ],
  [
    'after it was laid by',
    async () => {
      await choose(await desk.customer());
      await startLayby(till, { amount: 300, payment_method_id: desk.methodId('cash'), due_date: null });
      await resumeHeld(till, (await heldList())[0]!);
    },
  ],
])('a price that the cashier typed is the one that is paid, %s', async (_, meanwhile) => {
  // The product allows a typed price, which is why no approval is expected at the end.
  await desk.product({ ...TEA, id: tea.id, allow_price_override: true });
  await scan(till, 'TEA-1');
  changeSale(till, (sale) => setLinePrice(sale, sale.selected!, 1500));
  await scan(till, 'TEA-1');
  await meanwhile();
  await loadPrices(till);
  expect([screen.cart(), screen.total()]).toEqual([['1 × Tea', '1 × Tea'], 2500]);
  await openPay(till);
  // Read from the till, because the lay-by row has already paid 300 and owes 2200, while the other
  // rows owe 2500. The stored total is 2500 in each of them.
  const { due } = till.getState().priced;
  await complete(till, [{ method: till.host.app().payment_methods![0]!, amount: due }]);
  expect([desk.value('SELECT total FROM sales'), screen.seen.approvals]).toEqual([2500, 0]);
});

// A price of 0 means that the cashier has to type one. The sheet can be closed without an answer,
// so laying by and paying check again.
test('goods without a price ask for one as they are rung up, and again before they are laid by or paid', async () => {
  await desk.product({ name: 'Repair', barcode: 'FIX-1', selling_price: 0, allow_price_override: true });
  await scan(till, 'FIX-1');
  expect(till.getState().sheet).toEqual({ kind: 'price' });
  closeSheet(till);
  await scan(till, 'TEA-1');
  // The tea was scanned last and is the selected line. Each step has to select the repair before
  // it opens the sheet, as the price typed below goes to the selected line: 1500 and 1000 make
  // 2500.
  for (const step of [prepareLayby, openPay]) {
    await step(till);
    expect(till.getState().sheet).toEqual({ kind: 'price' });
    closeSheet(till);
  }
  changeSale(till, (sale) => setLinePrice(sale, sale.selected!, 1500));
  closeSheet(till);
  await payNow(till, 'cash');
  expect(desk.value('SELECT total FROM sales')).toBe(2500);
});

// The cart shows the group's 700 when the customer leaves the group. The first payment sells
// nothing and shows 1000, and the second sells at that price without an approval.
test('a customer who leaves their group while the cart waits is shown today’s price before they pay', async () => {
  await shop.call('customerGroups.save', { name: 'Trade' });
  const group_id = desk.value('SELECT MAX(id) FROM customer_groups');
  await shop.call('customerGroups.setPrices', { product_id: tea.id, prices: [{ group_id, price: 700 }] });
  const member = { name: 'Kofi', customer_group_id: group_id };
  const id = await desk.customer(member);
  await scan(till, 'TEA-1');
  await choose(id);
  expect(screen.total()).toBe(700);
  await desk.customer({ ...member, id, customer_group_id: null });
  await payNow(till, 'cash');
  expect([saleCount(), screen.total(), screen.seen.approvals]).toEqual([0, 1000, 0]);
  await payNow(till, 'cash');
  expect([saleCount(), screen.done()?.result]).toMatchObject([1, { sale: { total: 1000 } }]);
});

describe('a price and a tax that change under a cart', () => {
  // Raises tea to 1200 and puts 10 % tax on top, so one tea goes from 1000 to 1320.
  const change = async () => {
    const tax_rate_id = insertRow(shop.ctx(), 'tax_rates', { name: 'VAT', rate: 10 });
    await desk.product({ ...TEA, id: tea.id, selling_price: 1200, tax_rate_id, tax_inclusive: false });
  };
  // Picks out the toasts that compare two prices, so other messages do not disturb the check.
  const said = () => screen.seen.toasts.flatMap(({ body }) => (String(body).includes('not') ? [body] : []));

  // The price changes while the sale is parked. Resuming it brings the new total and says what has
  // changed, so a single payment is enough. The toast compares the prices before tax, 12.00 with
  // 10.00.
  test('hold for a parked sale, which a cashier can pay alone', async () => {
    await scan(till, 'TEA-1');
    await holdSale(till);
    await change();
    await resumeHeld(till, (await heldList())[0]!);
    expect([screen.total(), said()]).toEqual([1320, ['Tea costs $12.00 now, not $10.00']]);
    await payNow(till, 'cash');
    expect([saleCount(), screen.seen.approvals]).toEqual([1, 0]);
  });

  // Nothing has told the till about the change, so the first payment finds it. It stops at the
  // payment sheet with 1320, and the cashier pays again knowing the price.
  test('are shown before an open cart is paid', async () => {
    await scan(till, 'TEA-1');
    await change();
    await payNow(till, 'cash');
    expect([saleCount(), screen.total(), till.getState().sheet]).toEqual([0, 1320, { kind: 'pay' }]);
    await payNow(till, 'cash');
    expect([saleCount(), screen.seen.approvals]).toEqual([1, 0]);
  });

  // The change slips in right after the check has passed. In the first row the till hears of it
  // before the confirmation, in the second only when the checkout itself fails. Either way nothing
  // is sold, and no approval is asked for.
  test.each([
    ['before', () => loadPrices(till)],
    ['after', () => {}],
  ])('are shown when they come %s the cashier has confirmed the payment', async (_, hear) => {
    await scan(till, 'TEA-1');
    screen.wire.carry = async (channel, send) => {
      const answer = await send();
      if (channel === 'sales.tryCheckout') {
        await change();
        await hear();
      }
      return answer;
    };
    await payNow(till, 'cash');
    expect([saleCount(), screen.total(), screen.seen.approvals]).toEqual([0, 1320, 0]);
    expect(till.getState()).toMatchObject({ sheet: { kind: 'pay' }, confirmation: null });
    // Puts the plain wire back, since the next check would otherwise change the product again.
    screen.wire.carry = (_, send) => send();
    await payNow(till, 'cash');
    expect([saleCount(), screen.seen.approvals]).toEqual([1, 0]);
  });

  // A lay-by costs what was agreed or today's price, whichever is less. At 1200 it stays 1000 and
  // 700 is due; at 800 it falls to 800 and 500 is due.
  test.each([
    [1200, 1000],
    [800, 800],
  ])('a lay-by of 1000 whose goods cost %i by now is collected for %i', async (price, total) => {
    await scan(till, 'TEA-1');
    await choose(await desk.customer());
    await startLayby(till, { amount: 300, payment_method_id: desk.methodId('cash'), due_date: null });
    await desk.product({ ...TEA, id: tea.id, selling_price: price });
    await resumeHeld(till, (await heldList())[0]!);
    expect([screen.total(), till.getState().priced.due]).toEqual([total, total - 300]);
    await openPay(till);
    await complete(till, [{ method: till.host.app().payment_methods![0]!, amount: total - 300 }]);
    expect([saleCount(), screen.seen.approvals]).toEqual([1, 0]);
  });

  // `begun` and `now` are the percentages on offer when the lay-by starts and when it is
  // collected, and `own` is the price of the customer's group. In the third row 1600 at half price
  // is 800, which is above the agreed 750. In the fifth the group's 1100 is what the customer
  // would pay today, so the agreed 1000 holds.
  test.each<[string, { begun?: number; now?: number; price?: number; own?: number }, number]>([
    ['25 % off, and the sale goes to 50 %', { begun: 25, now: 50 }, 500],
    ['25 % off, and the sale is over', { begun: 25 }, 750],
    ['25 % off, and half of a higher price is more', { begun: 25, now: 50, price: 1600 }, 750],
    ['the full price, and half of a higher price is less', { now: 50, price: 1600 }, 800],
    ['the full price, and the customer’s own price is above a lower one', { price: 800, own: 1100 }, 1000],
    ['the full price, and the customer’s own price is the lowest', { price: 800, own: 700 }, 700],
  ])('a lay-by begun at %s, costs that or what its customer would pay today', async (_, world, total) => {
    const { begun = 0, now = 0, price = 1000, own = null } = world;
    // Stops the promotions that run and starts at most one, so two of them never add up. The
    // prices are loaded again, because the cart is priced at the till.
    const offer = async (value: number) => {
      shop.db.exec('UPDATE promotions SET is_active = 0');
      if (value) await shop.call('promotions.save', { name: `${value} % off`, kind: 'percentage', value });
      await loadPrices(till);
    };
    await shop.call('customerGroups.save', { name: 'Trade' });
    const group_id = desk.value('SELECT MAX(id) FROM customer_groups');
    await offer(begun);
    await scan(till, 'TEA-1');
    // The customer is in the group from the start, so what changes later is the group's price and
    // not the membership.
    await choose(await desk.customer({ customer_group_id: group_id }));
    await startLayby(till, { amount: 300, payment_method_id: desk.methodId('cash'), due_date: null });

    await desk.product({ ...TEA, id: tea.id, selling_price: price });
    const prices = [{ group_id, price: own }];
    // Set after the lay-by has begun, so it counts as a price of today.
    await shop.call('customerGroups.setPrices', { product_id: tea.id, prices });
    await offer(now);
    await resumeHeld(till, (await heldList())[0]!);
    expect(screen.total()).toBe(total);
    await openPay(till);
    await complete(till, [{ method: till.host.app().payment_methods![0]!, amount: total - 300 }]);
    expect([screen.done()?.result, screen.seen.approvals]).toMatchObject([{ sale: { total } }, 0]);
  });
});

// The discount comes off the price that the lay-by has by then: 10 % of the agreed 1000 leaves
// 900, and 10 % of the fallen 800 leaves 720.
test.each([
  [1200, 900],
  [800, 720],
])('10 %% off a lay-by of 1000 whose goods cost %i by now leaves %i', async (price, total) => {
  await scan(till, 'TEA-1');
  await choose(await desk.customer());
  await startLayby(till, { amount: 300, payment_method_id: desk.methodId('cash'), due_date: null });
  await desk.product({ ...TEA, id: tea.id, selling_price: price });
  await resumeHeld(till, (await heldList())[0]!);
  // A discount on a line goes to the selected one, so the line is selected first.
  selectLine(till, till.getState().sale.lines[0]!.key);
  giveDiscount(till, 'line', 'percent', 10, 'Scratched');
  expect(screen.total()).toBe(total);
  await openPay(till);
  await complete(till, [{ method: till.host.app().payment_methods![0]!, amount: total - 300 }]);
  expect(screen.done()?.result).toMatchObject({ sale: { total } });
});

// The shirt is laid by at 30 % off, which is 700 of 1000. Changing the size keeps what was agreed:
// without a promotion today the other size costs 700 too, and with 50 % off it costs 500, as that
// is less.
test.each([
  [50, 500],
  [0, 700],
])('another size of goods laid by at 30 off costs, at %i off by now, %i', async (now, total) => {
  const shirt = await desk.product({ name: 'Shirt', opening_stock: 0 });
  await desk.variant(shirt, 'S', { barcode: 'SHIRT-S' });
  await desk.variant(shirt, 'M');
  await shop.call('promotions.save', { name: 'Sale', kind: 'percentage', value: 30 });
  await loadPrices(till);
  await scan(till, 'SHIRT-S');
  await choose(await desk.customer());
  await startLayby(till, { amount: 300, payment_method_id: desk.methodId('cash'), due_date: null });
  // Ends the old promotion, so the 30 % can come from nowhere but the lay-by.
  await shop.call('promotions.delete', { id: desk.value<number>('SELECT id FROM promotions') });
  if (now) await shop.call('promotions.save', { name: 'Last days', kind: 'percentage', value: now });
  await resumeHeld(till, (await heldList())[0]!);
  const { variants } = await shop.call('products.options', { product_id: shirt.id });
  setLineVariant(till, till.getState().sale.lines[0]!.key, variants.find(({ name }) => name === 'M')!);
  expect([screen.cart(), screen.total()]).toEqual([['1 × Shirt · M'], total]);
  await openPay(till);
  await complete(till, [{ method: till.host.app().payment_methods![0]!, amount: total - 300 }]);
  expect(screen.done()?.result).toMatchObject({ sale: { total } });
});

// 20 % off would leave 800, below the minimum of 900, so it is refused at once and not at
// checkout. 10 % leaves exactly 900, which is still allowed.
test('a discount that takes a line below its minimum price is refused when it is given', async () => {
  await desk.product({ ...TEA, id: tea.id, minimum_price: 900 });
  await scan(till, 'TEA-1');
  expect(giveDiscount(till, 'order', 'percent', 20, null)).toBe(false);
  expect(screen.lastToast()).toMatchObject({ title: 'Tea', body: expect.stringContaining('minimum') });
  expect([giveDiscount(till, 'order', 'percent', 10, null), screen.total()]).toEqual([true, 900]);
});

// A point is worth 2, so 350 points pay 700 of the 1000 and leave 300.
test('points pay for the sale of their customer, and come back with the goods', async () => {
  const loyalty = { enabled: true, redemption_value: 2 };
  await shop.call('settings.update', { modules: { loyalty: true }, loyalty });
  screen = await openTill(shop, 'cashier');
  till = screen.till;
  const ann = await desk.customer();
  await shop.call('customers.adjustPoints', { customer_id: ann, points: 350, note: 'Birthday' });
  const points = async () => (await shop.call('customers.get', { id: ann })).loyalty_points;
  const spend = () => changeSale(till, (sale) => ({ ...sale, spendsPoints: true }));

  await scan(till, 'TEA-1');
  await choose(ann);
  spend();
  expect([screen.total(), till.getState().priced.pointsSpent]).toEqual([300, 350]);
  // The points belong to the customer. Without her the total is 1000 again, and after she is
  // chosen anew the cashier has to ask for the points once more.
  await chooseCustomer(till, null);
  expect(screen.total()).toBe(1000);
  await choose(ann);
  spend();
  await holdSale(till);
  // The held sale is listed at its full 1000, so the points are not taken while it waits.
  expect((await heldList())[0]!.total).toBe(1000);

  await scan(till, 'JAM-1');
  await choose(ann);
  spend();
  // Jam costs 400, for which 200 points are enough. Of the 350 there are 150 left, and the refund
  // brings the 200 back.
  await payNow(till, 'cash');
  expect([saleCount(), screen.seen.approvals, await points()]).toEqual([1, 0, 150]);
  await desk.refund((await shop.call('sales.get', { id: 1 })) as never, [1]);
  expect(await points()).toBe(350);
});

describe('holding', () => {
  // The tests in this group start with one tea in the cart as well.
  beforeEach(() => scan(till, 'TEA-1'));

  // Resuming must not lose the jam that lies in the cart, so that is held first. The resumed sale
  // grows to 2000 and goes back under its old reference, which leaves two entries and not three.
  test('resuming holds the cart first, and a sale held again is listed once under its reference', async () => {
    await holdSale(till);
    const [first] = await heldList();
    await scan(till, 'JAM-1');
    await resumeHeld(till, first!);
    await scan(till, 'TEA-1');
    await holdSale(till);
    expect(await heldList()).toMatchObject([{ reference: first!.reference, total: 2000 }, { total: 400 }]);
  });

  // Both tills hold the same parked sale in their carts, and the other one parks it first. This
  // till must not overwrite that or add a copy in silence: the first press warns and keeps the
  // cart, and the second makes a new sale of it.
  test('a cart that two tills have resumed is not parked twice without a word', async () => {
    const other = await openTill(shop, 'owner');
    await holdSale(till);
    const [held] = await heldList();
    for (const at of [till, other.till]) await resumeHeld(at, held!);
    await holdSale(other.till);
    await holdSale(till);
    expect([await heldList(), screen.cart()]).toMatchObject([[{ total: 1000 }], ['1 × Tea']]);
    expect(screen.lastToast()?.body).toContain('makes a new sale');
    await holdSale(till);
    expect(await heldList()).toHaveLength(2);
  });

  // The type is changed on the empty cart, which stands for the next customer. Resuming brings
  // back the type of the sale, and once it is paid the till returns to the one that was set
  // before.
  test('the order type is kept with the sale, and ends with it', async () => {
    changeSale(till, (sale) => ({ ...sale, orderType: 'Takeaway' }));
    await holdSale(till);
    changeSale(till, (sale) => ({ ...sale, orderType: 'Dine-in' }));
    await resumeHeld(till, (await heldList())[0]!);
    expect(till.getState().sale.orderType).toBe('Takeaway');
    await payNow(till, 'cash');
    expect(till.getState().sale.orderType).toBe('Dine-in');
  });

  // Deleting the held sale stands for another till that has finished it. The first payment stops
  // with a warning, and a second one sells the cart as a new sale.
  test('a held sale that was rung up at another till is not sold again without a word', async () => {
    await holdSale(till);
    const [held] = await heldList();
    await resumeHeld(till, held!);
    await shop.call('sales.deleteHeld', { id: held!.id });
    await payNow(till, 'cash');
    expect([saleCount(), screen.cart()]).toEqual([0, ['1 × Tea']]);
    expect(screen.lastToast()?.body).toContain('makes a new sale');
    await payNow(till, 'cash');
    expect(saleCount()).toBe(1);
  });

  // The cash of 500 and the voucher for 200 are in the tenders when the sheet is closed. The card
  // key may not pay the cart in one step then, and opens the sheet with both parts instead.
  test('part payments outlast the payment sheet, and are given back before their cart goes', async () => {
    const method = till.host.app().payment_methods![0]!;
    const voucher = till.host.app().payment_methods!.find(({ kind }) => kind === 'voucher')!;
    await openPay(till);
    // Nothing has left the voucher yet.
    const parts = [
      { method, amount: 500 },
      { method: voucher, amount: 200, reference: 'V-1' },
    ];
    till.setState({ tenders: parts });
    closeSheet(till);
    await payNow(till, 'card');
    expect(till.getState()).toMatchObject({ sheet: { kind: 'pay' }, tenders: parts });
    // The question names $5.00 and leaves out the voucher, since nothing was taken from it yet. A
    // no keeps the cart.
    screen.cashier.agrees = false;
    await holdSale(till);
    expect([screen.cart(), screen.seen.questions.at(-1)?.title]).toEqual([
      ['1 × Tea'],
      'Give back $5.00 first',
    ]);
    // Removing the last line empties the cart too, so it asks the same. `removeLine` is not
    // awaited, which is why the test waits until the till is no longer busy.
    removeLine(till, till.getState().sale.lines[0]!.key);
    await until(till, ({ busy }) => !busy);
    expect([screen.cart(), screen.seen.questions.length]).toEqual([['1 × Tea'], 2]);
    screen.cashier.agrees = true;
    await holdSale(till);
    expect([screen.cart(), till.getState().tenders]).toEqual([[], []]);
  });

  // Preparing a lay-by gives back the 500 in cash. That part must go from the tenders although the
  // cart stays, or it would be counted again at the next payment. The voucher remains, as nothing
  // was given back for it.
  test('a part payment that was given back no longer counts, though the cart stays', async () => {
    const methods = till.host.app().payment_methods!;
    const voucher = {
      method: methods.find(({ kind }) => kind === 'voucher')!,
      amount: 200,
      reference: 'V-1',
    };
    till.setState({ tenders: [{ method: methods[0]!, amount: 500 }, voucher] });
    await choose(await desk.customer());
    await prepareLayby(till);
    closeSheet(till);
    expect([screen.cart(), till.getState().tenders]).toEqual([['1 × Tea'], [voucher]]);
  });

  // Both steps would leave money in the drawer that belongs to no sale. The question names foreign
  // money in its own currency: the 400 in euros, not the 480 that it is worth here.
  test.each<[string, () => Promise<void>]>([
    ['the count of the drawer', () => closeShift(till, 500)],
    ['a switch to practice', () => togglePractice(till, (training) => useApp.setState({ training }))],
  ])('part payments are given back before %s', async (_, step) => {
    const method = till.host.app().payment_methods![0]!;
    const euros = { method, amount: 480, currency: 'EUR', foreign_amount: 400 };
    till.setState({ tenders: [{ method, amount: 500 }, euros] });
    // Either sign counts as done, so one check serves both rows: the shift is closed or the till
    // is in practice.
    const stepped = () => till.getState().shift === null || useApp.getState().training;
    screen.cashier.agrees = false;
    await step();
    const question = 'Give back $5.00 and EUR 4.00 first';
    expect([screen.seen.questions.at(-1)?.title, stepped()]).toEqual([question, false]);
    screen.cashier.agrees = true;
    await step();
    expect(till.getState().tenders).toEqual([]);
    // Where giving the money back was all that happened, the step is taken once more.
    if (!stepped()) await step();
    expect(stepped()).toBe(true);
  });

  // The cart is kept under a key that begins with the user's number, so the 500 is found for user
  // 7 and not for user 8. The voucher does not count, since the drawer holds nothing for it.
  test('whoever closes a shift away from the till hears of the part payments in that cashier’s cart', async () => {
    const paid = (wanted: string) => ({
      method: till.host.app().payment_methods!.find(({ kind }) => kind === wanted)!,
      amount: 500,
    });
    const partPayments = (user_id: number) => till.host.call('carts.partPayments', { user_id });
    till.setState({ tenders: [paid('cash'), paid('voucher')] });
    keepCart(till, '7 1 null');
    expect([await partPayments(7), await partPayments(8)]).toEqual([500, 0]);
    // Money taken in practice is not real, so it must not show up in the count.
    useApp.setState({ training: true });
    till.setState({ tenders: [paid('cash')] });
    expect(await partPayments(7)).toBe(0);
    // The kept cart lies in the session storage, which outlives the test.
    sessionStorage.clear();
  });

  // The tea is in the cart when practice begins. Neither way of leaving may bring it back at the
  // next till or put it among the held sales.
  test.each<[string, () => unknown]>([
    ['a sign-out', () => putCartAside(till, 'counter')],
    ['a sign-out at another window', () => keepCart(till, 'counter')],
  ])('what was rung up in practice is no sale after %s', async (_, end) => {
    await togglePractice(till, (training) => useApp.setState({ training }));
    await end();
    const { till: next } = await openTill(shop, 'cashier');
    returnToCart(next, 'counter');
    expect([next.getState().sale.lines, await heldList()]).toEqual([[], []]);
  });

  // Holding would lose the 10 % off, so the cashier is asked. After a no the cart still costs 900
  // and nothing is held.
  test('a discount on the whole sale is not dropped without asking', async () => {
    discount();
    screen.cashier.agrees = false;
    await holdSale(till);
    expect([screen.seen.questions.length, screen.total(), await heldList()]).toEqual([1, 900, []]);
  });

  // Nobody is there to answer, and a plain cart loses nothing by being held. The cashier who
  // returns finds an empty cart and a toast that says where the sale went.
  test('an unattended till holds the cart without a question', async () => {
    await putCartAside(till, 'counter');
    returnToCart(till, 'counter');
    expect([screen.cart(), await heldList()]).toMatchObject([[], [{ total: 1000 }]]);
    expect(screen.lastToast()?.title).toBe('The sale that you left was held');
  });

  // With a discount the hold would need a question, so the cart is kept under its place instead.
  // Another place does not get it, and the same place gets it back with its discount, at 900.
  test('an unattended till keeps a cart that it would have to ask about, for its own cashier', async () => {
    discount();
    await putCartAside(till, 'counter');
    till = (await openTill(shop, 'cashier')).till;
    returnToCart(till, 'another counter');
    expect(till.getState().sale.lines).toEqual([]);
    returnToCart(till, 'counter');
    expect([till.getState().priced.totals.total, await heldList()]).toEqual([900, []]);
  });

  // The cart is left before the checkout is sent, at the moment when nobody knows how it ends. It
  // must come back with a warning, and paying it at the other till must not store a second sale.
  test.each([
    ['by a power cut', storeCart],
    ['by signing out', keepCart],
  ])('a cart whose payment was cut off %s does not come back as if nothing was paid', async (_, leave) => {
    const back = await openTill(shop, 'cashier');
    screen.wire.carry = async (channel, send) => {
      if (channel === 'sales.checkout') {
        leave(till, 'counter');
        returnToCart(back.till, 'counter');
      }
      return send();
    };
    await payNow(till, 'cash');
    expect([back.cart(), back.lastToast()?.title]).toEqual([['1 × Tea'], 'This sale may be paid already']);
    await payNow(back.till, 'cash');
    expect(saleCount()).toBe(1);
  });

  // Such carts are not put back into the till, since the goods or the program may have changed.
  // The cashier is told in one message what to ring up and what to give back.
  test.each([
    ['the shop has gone back to a backup', { restored_at: '2026-03-10T21:30:00.000Z' }],
    ['the program was updated', { version: '99.0.0' }],
  ])('says what to ring up again and to give back once %s', async (_, changed) => {
    const method = screen.till.host.app().payment_methods!.find(({ code }) => code === 'cash')!;
    till.setState({ tenders: [{ method, amount: 500 }] });
    const held = { id: 7, reference: 'HOLD-7', layby: true, paid: 300, customer: null, kept: [] };
    changeSale(till, (sale) => ({ ...sale, held }));
    keepCart(till, 'counter');
    const back = await openTill(shop, 'cashier');
    useApp.setState(changed);
    // Takes the kept carts out of the storage and lets `carts.left` hand them over instead, the
    // way they come from a window that is gone.
    const left = { ...sessionStorage };
    sessionStorage.clear();
    back.wire.carry = async (channel, send) => (channel === 'carts.left' ? left : send());
    await takeOverCarts(back.till);
    // A no leaves the message open, so the second call asks again. After the yes the third call is
    // silent, which makes two questions.
    back.cashier.agrees = false;
    await tellOfLostCarts(back.till);
    back.cashier.agrees = true;
    await tellOfLostCarts(back.till);
    await tellOfLostCarts(back.till);
    const question = { message: 'Ring this up again: 1 × Tea · HOLD-7. Give back $5.00.' };
    expect(back.seen.questions).toMatchObject([question, question]);
  });

  // The sale is stored but its answer is held back, and the cart is kept in that moment. When the
  // answer arrives the kept copy has to go too, or the next cashier would find goods that are
  // already paid.
  test('a cart that was left while its payment ran does not come back once it is sold', async () => {
    let answer = () => {};
    screen.wire.carry = async (channel, send) => {
      const sent = await send();
      // Hands the way to finish the wait to the test, which calls it once the cart has been kept.
      if (channel === 'sales.checkout') await new Promise<void>((resolve) => (answer = resolve));
      return sent;
    };
    const paying = payNow(till, 'cash');
    await expect.poll(saleCount).toBe(1);
    keepCart(till, 'counter');
    answer();
    await paying;
    const back = await openTill(shop, 'cashier');
    returnToCart(back.till, 'counter');
    expect(back.cart()).toEqual([]);
  });

  // Lays by what is in the cart with 300 down and brings it back. It returns the entry of the list
  // as well, for tests that pay on it or compare it.
  async function resumedLayby() {
    const payment = { amount: 300, payment_method_id: desk.methodId('cash'), due_date: null };
    await choose(await desk.customer());
    await startLayby(till, payment);
    const [layby] = await heldList();
    await resumeHeld(till, layby!);
    return { layby: layby!, payment };
  }

  // The second request has to be identical to the first, so the shop can take it for the same
  // lay-by. A sale at the desk changes the stock in between, and loading the prices must not let
  // that into the request.
  test('a lay-by whose answer got lost is asked for again with the same content, though others sold the same goods', async () => {
    await choose(await desk.customer());
    await scan(till, 'TEA-1');
    // Records the calls to the shop, so the two requests can be compared.
    const asked = vi.spyOn(shop, 'call');
    loseAnswersOf('layby.create');
    const payment = { amount: 600, payment_method_id: desk.methodId('cash'), due_date: null };
    await startLayby(till, payment);
    await desk.sell([desk.line(tea)], [desk.pay('cash', 1000)], { as: 'cashier' });
    await loadPrices(till);
    await startLayby(till, payment);
    const [first, second] = asked.mock.calls.filter(([channel]) => channel === 'layby.create');
    expect(second).toStrictEqual(first);
    // The customer has paid the first one.
    expect(screen.seen.questions).toHaveLength(1);
  });

  // Pays what is still due in one amount. `payNow` only opens the sheet for a lay-by, so the test
  // finishes the payment with this.
  const payRest = () =>
    complete(till, [{ method: till.host.app().payment_methods![0]!, amount: till.getState().priced.due }]);

  // The lay-by was stored with 600 paid, but the till has no answer. Whatever the cashier does
  // next has to take it up: a sale removes it from the list, and holding or laying by leaves one
  // entry that still shows the 600.
  test.each<[string, () => Promise<unknown>, unknown[]]>([
    ['collected', () => payNow(till, 'cash').then(payRest), [1, []]],
    ['held', () => holdSale(till), [0, [{ layby: 1, paid: 600, total: 1000 }]]],
    ['laid by again', () => prepareLayby(till), [0, [{ layby: 1, paid: 600, total: 1000 }]]],
  ])(
    'a cart whose lay-by got no answer keeps the deposit and is not left behind once it is %s',
    async (_, end, expected) => {
      await choose(await desk.customer());
      loseAnswersOf('layby.create');
      await startLayby(till, { amount: 600, payment_method_id: desk.methodId('cash'), due_date: null });
      screen.wire.carry = (_, send) => send();
      await scan(till, 'JAM-1');
      await end();
      expect([saleCount(), await heldList(), screen.cart()]).toMatchObject([...expected, []]);
    },
  );

  // The till may not say that the cart can simply be dropped, as 600 was taken for it. The cart
  // empties after the warning, and the lay-by itself stays in the list to be called off.
  test('after a lost answer the till still says what to give back of a lay-by, dropped or called off', async () => {
    await choose(await desk.customer());
    loseAnswersOf('layby.create');
    await startLayby(till, { amount: 600, payment_method_id: desk.methodId('cash'), due_date: null });
    await voidSale(till);
    expect(screen.seen.questions.at(-1)?.message).toContain('before you give back $6.00');
    expect(screen.cart()).toEqual([]);

    const [layby] = await heldList();
    let first: unknown;
    // Asked again, the main till gives its first answer.
    screen.wire.carry = async (channel, send) => {
      if (channel !== 'layby.cancel') return send();
      // Answers the repeated request with the first result, so the lay-by is cancelled once.
      // `callOffLayby` is called a single time below, so the repetition comes from within it.
      if (first) return first;
      first = await send();
      throw new Error('The connection broke');
    };
    await callOffLayby(till, layby!);
    expect([await heldList(), screen.lastToast()?.body]).toEqual([[], 'Give back $6.00 (Cash).']);
  });

  // The deposit of 300 and the payment of 300 make 600. With money on it the cash key opens the
  // sheet instead of paying at once, and holding puts the lay-by back under its old number with
  // the 600.
  test('a resumed lay-by counts its money, never pays in one step, and goes back as it was', async () => {
    const { layby, payment } = await resumedLayby();
    await payLayby(till, layby, payment);
    await payNow(till, 'cash');
    expect(till.getState()).toMatchObject({ sheet: { kind: 'pay' }, sale: { held: { paid: 600 } } });
    await holdSale(till);
    expect([screen.cart(), await heldList()]).toMatchObject([[], [{ id: layby.id, paid: 600 }]]);
  });

  // The lay-by holds tea and jam. Paying without the jam would end it and leave the jam behind, so
  // the cashier is asked and the message names it.
  test('whoever collects a part of a lay-by learns that it ends with that', async () => {
    await scan(till, 'JAM-1');
    await resumedLayby();
    await openPay(till);
    // The questions so far are counted, so the checks below look at the new ones alone.
    const asked = screen.seen.questions.length;
    closeSheet(till);
    const [tea, jam] = till.getState().sale.lines;
    removeLine(till, jam!.key);
    await openPay(till);
    expect(till.getState().sheet).toEqual({ kind: 'pay' });
    expect(screen.seen.questions.slice(asked)).toMatchObject([
      { title: 'Lay-by HOLD-0001 ends with this sale', message: expect.stringContaining(`: ${jam!.name}.`) },
    ]);
    expect(till.getState().sale.lines).toMatchObject([{ key: tea!.key }]);

    closeSheet(till);
    // With the jam back in the cart nothing is left behind, and the payment opens without another
    // question.
    await scan(till, 'JAM-1');
    await openPay(till);
    expect(till.getState().sheet).toEqual({ kind: 'pay' });
    expect(screen.seen.questions).toHaveLength(asked + 1);
  });

  // 80 % off would leave 200, which is less than the 300 that was paid. The total stops at 300, so
  // nothing is due and the sale is completed with no tenders at all.
  test('a lay-by is never worth less than was paid on it, and can be collected for nothing more', async () => {
    await resumedLayby();
    await shop.call('promotions.save', { name: 'Clearance', kind: 'percentage', value: 80 });
    await loadPrices(till);
    expect([screen.total(), till.getState().priced.due]).toEqual([300, 0]);
    await openPay(till);
    await complete(till, []);
    expect([saleCount(), await heldList()]).toEqual([1, []]);
  });

  // Tea and jam come to 1400, and 600 is paid on them. Without the tea the jam costs 400, less
  // than was paid, so a sale cannot settle it and calling off is offered.
  test('a lay-by whose goods now cost less than was paid is offered for calling off', async () => {
    await scan(till, 'JAM-1');
    const { layby, payment } = await resumedLayby();
    await payLayby(till, layby, payment);
    removeLine(till, till.getState().sale.lines[0]!.key);
    till.setState({ tenders: [{ method: till.host.app().payment_methods![0]!, amount: 500 }] });
    await openPay(till);
    // Calling it off takes somebody who may refund.
    await expect.poll(heldList).toEqual([]);
    expect([screen.seen.approvals, till.getState().sheet]).toEqual([1, null]);
    // The 500 that was taken in this cart is not part of the lay-by, so it gets a question of its
    // own.
    expect(screen.seen.questions.slice(-2)).toMatchObject([
      { message: expect.stringContaining('less than was paid') },
      { title: 'Give back $5.00 first' },
    ]);
  });
});

// Five units at 1000 with 1001 off cost 3999. Two get two fifths of that, 400.4, and three get
// 600.6, both rounded down: 1600 and 2400. A sixth unit earns nothing more, so 6000 less 1001 is
// 4999.
test.each(['lay-by', 'quote'])('fewer units of a %s get their share of its discount', async (kind) => {
  const customer_id = await desk.customer();
  if (kind === 'quote') {
    const lines = [{ product_id: tea.id, quantity: 5, unit_price: 1000, discount_amount: 1001 }];
    await openQuote((await shop.call('invoices.save', { customer_id, lines })).invoice.id);
  } else {
    const line = desk.line(tea, 5, { discount_amount: 1001 });
    const authorized_by = await desk.approval('sale.discount');
    const request = { lines: [line], total: 3999, deposit: 100, payment_method_id: desk.methodId('cash') };
    await shop.call('layby.create', { ...request, customer_id, authorized_by }, { as: 'cashier' });
    await resumeHeld(till, (await heldList())[0]!);
  }
  // The quantity goes down, up and down again, which shows that the share is worked out from the
  // original line and not from the last quantity.
  const totals = [2, 6, 5, 3].map((quantity) => {
    setLineQuantity(till, till.getState().sale.lines[0]!.key, quantity);
    return screen.total();
  });
  expect(totals).toEqual([1600, 4999, 3999, 2400]);
  await openPay(till);
  await complete(till, [
    { method: till.host.app().payment_methods![0]!, amount: till.getState().priced.due },
  ]);
  expect([saleCount(), screen.seen.approvals]).toEqual([1, 0]);
});

// A price of 1000 includes the tax of 10 % or gets it on top, which makes 1100. A quote stays as
// it was agreed, whichever the shop does later. A lay-by keeps 1000 against today's 1100, but
// falls from 1100 to 1000.
test.each([
  ['quote', true, 1000],
  ['quote', false, 1100],
  ['lay-by', true, 1000],
  // Which follows a price that has fallen.
  ['lay-by', false, 1000],
])(
  'a %s with its tax in the price (%s) costs %i once the shop does otherwise',
  async (kind, agreed, total) => {
    const taxed = { ...TEA, id: tea.id, tax_rate_id: addRow(shop.db, 'tax_rates', { rate: 10 }) };
    await desk.product({ ...taxed, tax_inclusive: agreed });
    const customer_id = await desk.customer();
    if (kind === 'quote') {
      const lines = [{ product_id: tea.id, quantity: 1 }];
      const { invoice } = await shop.call('invoices.save', { customer_id, lines });
      await desk.product({ ...taxed, tax_inclusive: !agreed });
      await loadQuote(till, invoice.id);
    } else {
      await scan(till, 'TEA-1');
      await choose(customer_id);
      await startLayby(till, { amount: 300, payment_method_id: desk.methodId('cash'), due_date: null });
      await desk.product({ ...taxed, tax_inclusive: !agreed });
      await resumeHeld(till, (await heldList())[0]!);
    }
    // Loads the prices as the shop has them now, so the agreed price has to hold against them.
    await loadPrices(till);
    const { due } = till.getState().priced;
    await openPay(till);
    await complete(till, [{ method: till.host.app().payment_methods![0]!, amount: due }]);
    const sold = desk.value('SELECT total FROM sales');
    expect([screen.seen.approvals, sold]).toEqual([0, total]);
  },
);

// The product itself costs 300, but the pack's label brings a price of 1234. After the lay-by is
// resumed the line must still have that price, and not be compared with the 300.
test('a weighed pack on a lay-by keeps the price on its label, not that of a kilo', async () => {
  await shop.call('settings.update', { pos: { price_embedded_barcodes: true } });
  await desk.product({ name: 'Ham', sku: '100005', selling_price: 300, allow_price_override: true });
  await scan(till, '2100005012340');
  await choose(await desk.customer());
  await startLayby(till, { amount: 300, payment_method_id: desk.methodId('cash'), due_date: null });
  await resumeHeld(till, (await heldList())[0]!);
  expect(screen.total()).toBe(1234);
});

// The tea on the lay-by was agreed at 1000 with its tax inside. The one that is added later costs
// 1000 and 10 % on top, so the cart comes to 2100, and the 300 paid leaves 1800.
test('more of the goods on a lay-by cost what they do today, once their tax comes on top', async () => {
  const taxed = { ...TEA, id: tea.id, tax_rate_id: addRow(shop.db, 'tax_rates', { rate: 10 }) };
  await desk.product({ ...taxed, tax_inclusive: true });
  await loadPrices(till);
  await scan(till, 'TEA-1');
  await choose(await desk.customer());
  await startLayby(till, { amount: 300, payment_method_id: desk.methodId('cash'), due_date: null });
  await desk.product({ ...taxed, tax_inclusive: false });
  await resumeHeld(till, (await heldList())[0]!);
  await scan(till, 'TEA-1');
  expect(screen.total()).toBe(1000 + 1100);
  await openPay(till);
  await complete(till, [{ method: till.host.app().payment_methods![0]!, amount: 1800 }]);
  expect([saleCount(), screen.seen.approvals]).toEqual([1, 0]);
});

/** At the owner's till, since a cashier may not sell quotes. */
async function openQuote(id: number) {
  // The owner needs an open shift as well. After this call `screen` and `till` are the owner's.
  await desk.openShifts(['owner']);
  screen = await openTill(shop);
  till = screen.till;
  await loadQuote(till, id);
}

// The quote says 1200 while the shop asks 1000. Going from quote to lay-by and back keeps the
// 1200, of which 300 is paid and 900 is due.
test('a price that was agreed in a quote stays when its goods are laid by', async () => {
  const lines = [{ product_id: tea.id, quantity: 1, unit_price: 1200 }];
  await openQuote(
    (await shop.call('invoices.save', { customer_id: await desk.customer(), lines })).invoice.id,
  );
  await prepareLayby(till);
  await startLayby(till, { amount: 300, payment_method_id: desk.methodId('cash'), due_date: null });
  await resumeHeld(till, (await heldList())[0]!);
  expect([screen.total(), till.getState().priced.due]).toEqual([1200, 900]);
});

// The quote became a lay-by that the till knows nothing of. Paying must use up both: the 300
// counts, 700 completes the 1000, the list is empty and the quote is fulfilled.
test('a quote whose lay-by got no answer is sold with that', async () => {
  const lines = [{ product_id: tea.id, quantity: 1, unit_price: 1000 }];
  const { invoice } = await shop.call('invoices.save', { customer_id: await desk.customer(), lines });
  await openQuote(invoice.id);
  await prepareLayby(till);
  expect(screen.seen.questions).toEqual([]);
  loseAnswersOf('layby.create');
  await startLayby(till, { amount: 300, payment_method_id: desk.methodId('cash'), due_date: null });
  screen.wire.carry = (_, send) => send();
  await payNow(till, 'cash');
  await complete(till, [{ method: till.host.app().payment_methods![0]!, amount: 700 }]);
  expect([saleCount(), await heldList()]).toEqual([1, []]);
  expect((await shop.call('invoices.get', { id: invoice.id })).invoice.status).toBe('fulfilled');
});

// The quote needs an empty cart. The jam can be held, but the 100 that was taken for it has to be
// given back first, so a no leaves cart and money as they were.
test('a quote holds the goods that lie in the cart, and does not take the place of money taken for them', async () => {
  const lines = [{ product_id: tea.id, quantity: 3, unit_price: 900 }];
  const { invoice } = await shop.call('invoices.save', { customer_id: await desk.customer(), lines });
  await desk.openShifts(['owner']);
  screen = await openTill(shop);
  till = screen.till;
  await scan(till, 'JAM-1');
  till.setState({ tenders: [{ method: till.host.app().payment_methods![0]!, amount: 100 }] });
  screen.cashier.agrees = false;
  await loadQuote(till, invoice.id);
  expect([screen.cart(), till.getState().tenders]).toMatchObject([['1 × Jam'], [{ amount: 100 }]]);
  screen.cashier.agrees = true;
  await loadQuote(till, invoice.id);
  // After the yes the jam is in the list at 400, and the cart has the three teas of the quote.
  expect([screen.cart(), await heldList()]).toMatchObject([['3 × Tea'], [{ total: 400 }]]);
});

// The quote said 900 and now says less or more. The first payment sells nothing and loads the new
// price, and the jam that was added stays: 3 × 800 and 400 make 2800, 3 × 1000 and 400 make 3400.
test.each([800, 1000])(
  'a quote changed to %i while it is in the cart is loaded again, and what was added stays',
  async (unit_price) => {
    const quote = {
      customer_id: await desk.customer(),
      lines: [{ product_id: tea.id, quantity: 3, unit_price: 900 }],
    };
    const { invoice } = await shop.call('invoices.save', quote);
    await openQuote(invoice.id);
    await scan(till, 'JAM-1');
    await shop.call('invoices.save', {
      ...quote,
      id: invoice.id,
      lines: [{ ...quote.lines[0]!, unit_price }],
    });
    await payNow(till, 'card');
    expect([saleCount(), screen.cart(), screen.total()]).toEqual([
      0,
      ['3 × Tea', '1 × Jam'],
      3 * unit_price + 400,
    ]);
    await payNow(till, 'card');
    expect(screen.done()?.result).toMatchObject({ sale: { total: 3 * unit_price + 400, balance_due: 0 } });
  },
);

// A quote names the product but no unit, so the payment stops and asks for the number. Setting it
// must not bring back the shop's price in place of the quoted 900.
test('a quote for numbered goods asks for their numbers when it is paid, and keeps its price', async () => {
  const phone = await desk.product({ name: 'Phone', track_serials: true });
  await shop.call('serials.register', { product_id: phone.id, serials: ['SN1'] });
  const lines = [{ product_id: phone.id, quantity: 1, unit_price: 900 }];
  const { invoice } = await shop.call('invoices.save', { customer_id: await desk.customer(), lines });
  await openQuote(invoice.id);
  await openPay(till);
  const { sheet, sale } = till.getState();
  expect(sheet).toMatchObject({ kind: 'lineSerials', lineKey: sale.lines[0]!.key });
  changeSale(till, (now) => setLineSerials(now, sale.lines[0]!.key, ['SN1']));
  await payNow(till, 'cash');
  expect(screen.done()?.result).toMatchObject({ sale: { total: 900 } });
});

// The lay-by was made for SN1, which another customer then buys at the same till. Its line has to
// ask for a new number when it is paid.
test('a lay-by whose unit was sold to somebody else asks for another one, at its price', async () => {
  const phone = { name: 'Phone', barcode: 'PHONE', track_serials: true };
  const { id } = await desk.product(phone);
  await shop.call('serials.register', { product_id: id, serials: ['SN1', 'SN2'] });
  await scan(till, 'SN1');
  await choose(await desk.customer());
  await startLayby(till, { amount: 300, payment_method_id: desk.methodId('cash'), due_date: null });
  await scan(till, 'SN1');
  await payNow(till, 'cash');
  // The price goes up as well, to show that the replacement still costs the agreed 1000: 300 was
  // paid, and 700 completes it.
  await desk.product({ ...phone, id, selling_price: 1200 });

  await resumeHeld(till, (await heldList())[0]!);
  await openPay(till);
  const lineKey = till.getState().sale.lines[0]!.key;
  expect(till.getState().sheet).toEqual({ kind: 'lineSerials', lineKey });
  changeSale(till, (now) => setLineSerials(now, lineKey, ['SN2']));
  await openPay(till);
  await complete(till, [{ method: till.host.app().payment_methods![0]!, amount: 700 }]);
  expect(screen.done()?.result).toMatchObject({ sale: { total: 1000 } });
});

// The kit has no number of its own, but the phone inside has one. One kit needs one number, and
// after the quantity goes to 2 the one that was given is no longer enough, so the sheet comes
// again.
test('a set asks for the numbers of the products in it when it is paid, for as many sets as there are by then', async () => {
  const phone = await desk.product({ name: 'Phone', track_serials: true });
  await shop.call('serials.register', { product_id: phone.id, serials: ['SN1', 'SN2'] });
  const kit = await desk.product({
    name: 'Kit',
    barcode: 'KIT',
    product_type: 'bundle',
    opening_stock: 0,
    bundle_items: [{ component_product_id: phone.id, quantity: 1 }],
  });
  await scan(till, 'KIT');
  const lineKey = till.getState().sale.lines[0]!.key;
  // Tries to pay, expects to be asked for the numbers, and gives them. The payment itself is left
  // to the caller.
  const answer = async (...serials: string[]) => {
    await openPay(till);
    expect(till.getState().sheet).toEqual({ kind: 'lineSerials', lineKey });
    changeSale(till, (now) => setLineSerials(now, lineKey, serials));
  };
  await answer('SN2');
  setLineQuantity(till, lineKey, 2);
  expect(screen.cart()).toEqual(['2 × Kit']);
  await answer('SN1', 'SN2');
  await payNow(till, 'cash');
  expect(screen.done()?.result).toMatchObject({ items: [{ product_id: kit.id, quantity: 2 }] });
  // Both phones are gone, so the numbers were taken from the stock of the component.
  expect(await shop.call('serials.available', { product_id: phone.id })).toEqual([]);
});

// The quote says 1200 for a shirt without a size. Choosing Large completes the line and keeps that
// price, 2 × 1200. Going on to Small is a change of goods, so its own price counts, 2 × 1300.
test('a quote that named no variant keeps its price when one is chosen, and one that did takes the other’s', async () => {
  const shirt = await desk.product({ name: 'Shirt', selling_price: 1500, opening_stock: 0 });
  await desk.variant(shirt, 'Large');
  await desk.variant(shirt, 'Small', { selling_price: 1300 });
  const [large, small] = (await shop.call('products.options', { product_id: shirt.id })).variants;
  const lines = [{ product_id: shirt.id, quantity: 2, unit_price: 1200 }];
  const { invoice } = await shop.call('invoices.save', { customer_id: await desk.customer(), lines });
  await openQuote(invoice.id);
  await openPay(till);
  // A product with variants cannot be paid without one, so the line opens instead of the payment.
  expect(till.getState().sheet).toEqual({ kind: 'line' });
  const pick = (variant = large!) => setLineVariant(till, till.getState().sale.lines[0]!.key, variant);
  pick();
  expect([screen.cart(), screen.total()]).toEqual([['2 × Shirt · Large'], 2400]);
  pick(small);
  expect(screen.total()).toBe(2600);
  await openPay(till);
  expect(till.getState().sheet).toEqual({ kind: 'pay' });
});

describe('scanning', () => {
  // The number is registered as W1 and typed as w1. It finds the phone and its variant in one
  // step, with the variant's price of 600, and no sheet asks for either.
  test('a serial number brings the variant that it belongs to', async () => {
    const phone = await desk.product({ name: 'Phone X', track_serials: true, opening_stock: 0 });
    const variant_id = await desk.variant(phone, 'White', { selling_price: 600, opening_stock: 1 });
    await shop.call('serials.register', { product_id: phone.id, variant_id, serials: ['W1'] });
    await scan(till, 'w1');
    expect([screen.cart(), screen.total()]).toEqual([['1 × Phone X · White'], 600]);
    await payNow(till, 'cash');
    expect(screen.done()).toBeDefined();
  });

  // The first 3 outlasts the unknown code and goes to the tea. The second 3 is replaced when the
  // cashier types 2, so the jam gets 2 and not 32.
  test('after an unknown code the typed quantity waits for the next one, or is typed anew', async () => {
    typeQuantity(till, '3');
    await scan(till, 'GONE-1');
    await scan(till, 'TEA-1');
    typeQuantity(till, '3');
    await scan(till, 'GONE-1');
    typeQuantity(till, '2');
    await scan(till, 'JAM-1');
    expect(screen.cart()).toEqual(['3 × Tea', '2 × Jam']);
  });

  // The scanned phone opens a sheet that asks for its number. The two codes after it must not be
  // lost or change that sheet, so they wait and then come in their order.
  test('codes wait behind a sheet that asks about the one before', async () => {
    const phone = await desk.product({ name: 'Phone', barcode: 'PHONE', track_serials: true });
    await shop.call('serials.register', { product_id: phone.id, serials: ['SN1', 'SN2'] });
    await scan(till, 'PHONE');
    // Not awaited here, as they finish only after the sheet has been answered.
    const waiting = [scan(till, 'TEA-1'), scan(till, 'sn 2')];
    const { sheet } = till.getState();
    // Answers the sheet with SN1. The waiting SN2, typed with a space and in small letters, then
    // joins the same line and makes two phones.
    if (sheet?.kind === 'serials') addChosen(till, { ...sheet.item, serials: ['SN1'] });
    await Promise.all(waiting);
    expect(screen.cart()).toEqual(['2 × Phone', '1 × Tea']);
  });

  // A scan normally closes the summary and begins the next sale. While a delivery is typed there
  // it would throw away the text, so the item waits until the cashier closes the sheet.
  test('the next item closes the summary of a sale, but not while a delivery is being typed there', async () => {
    await scan(till, 'TEA-1');
    await payNow(till, 'cash');
    const sheet = { kind: 'done', done: screen.done()! } as const;
    openSheet(till, { ...sheet, delivering: true });
    const waiting = scan(till, 'JAM-1');
    await new Promise((resolve) => setTimeout(resolve, 50));
    expect([screen.done(), screen.cart()]).toEqual([sheet.done, []]);
    closeSheet(till);
    await waiting;
    expect(screen.cart()).toEqual(['1 × Jam']);
  });

  // Behind a question the code is not kept for later, unlike behind a sheet. The cashier therefore
  // has to be told, or the item would leave the shop without being paid.
  test('a code behind a question is turned away, and the cashier is told', async () => {
    const answer = Promise.withResolvers<void>();
    // The till counts as asking until this promise is resolved, so the scan falls into the middle
    // of a question.
    const asked = answerTo(till, answer.promise);
    await scan(till, 'TEA-1');
    answer.resolve();
    await asked;
    expect([screen.cart(), screen.lastToast()?.title]).toEqual([[], 'Not added']);
  });

  // The jam arrives after the payment has begun for the tea alone. Nothing is sold then, and the
  // sheet shows the cart with both, so the customer pays the 1400 that was shown.
  test('an item that is scanned while the payment is being checked is paid with its own cart', async () => {
    await scan(till, 'TEA-1');
    const late: Promise<void>[] = [];
    screen.wire.carry = (channel, send) => {
      // Scans once, at the first check. Without the count the second payment would add another jam
      // and stop again.
      if (channel === 'sales.tryCheckout' && late.length === 0) late.push(scan(till, 'JAM-1'));
      return send();
    };
    await payNow(till, 'cash');
    await Promise.all(late);
    expect([saleCount(), screen.cart(), till.getState().sheet?.kind]).toEqual([
      0,
      ['1 × Tea', '1 × Jam'],
      'pay',
    ]);
    await payNow(till, 'cash');
    expect(screen.done()?.result).toMatchObject({ sale: { total: 1400 } });
  });

  // With an empty cart the receipt's code leads to its sale. With tea in the cart the same code
  // must not leave the till, so one path is seen and not two.
  test('a receipt opens its sale only from an empty cart', async () => {
    await scan(till, 'TEA-1');
    await payNow(till, 'cash');
    const { receipt_no } = screen.done()!.result;
    await scan(till, receipt_no);
    await scan(till, 'TEA-1');
    await scan(till, receipt_no);
    expect(screen.seen.paths).toEqual([`/sales/${desk.value('SELECT id FROM sales')}`]);
  });

  // The letters ja fit Jam alone, so Enter adds it and clears the field. The letter a fits Tea as
  // well, so nothing is chosen and the words stay for the cashier to go on typing.
  test.each([
    ['ja', ['1 × Jam'], ''],
    ['a', [], 'a'],
    ['nothing like it', [], 'nothing like it'],
  ])('Enter on the words “%s”', async (search, cart, left) => {
    till.search.setState(search);
    // Two presses at once, of which one may count: the first row expects one jam, not two.
    await Promise.all([enterSearch(till, () => {}), enterSearch(till, () => {})]);
    expect([screen.cart(), till.search.getState()]).toEqual([cart, left]);
  });
});

// The burger is with the kitchen and the beer is not. The till asks before the bill is paid, and
// after the yes both items are marked as sent.
test('the till offers to send what the kitchen has not got of a table before its bill is paid', async () => {
  updateSettings(shop.ctx(), { extra_business_types: ['restaurant'], modules: { restaurant: true } });
  const house = await restaurantOf(shop);
  const order = await house.add(await house.cooking(null, house.burger), house.beer);
  await loadWork(till, { kind: 'restaurant_order', id: order.id, part: 'full' });
  expect(screen.seen.questions).toMatchObject([{ message: '1 item has not been sent to the kitchen' }]);
  expect((await house.reread(order)).items.map(({ status }) => status)).toEqual(['sent', 'sent']);

  // The guests order more while the cashier is taking their money.
  await house.add(order, house.beer);
  // Billing again finds the new beer. The payment is under way by then, so this comes as a toast
  // and not as a question that stops the cashier.
  await billWorkAgain(till);
  expect(screen.lastToast()).toMatchObject({ body: '1 item has not been sent to the kitchen' });
});

// The cart holds a tea and two bills when it is kept, and a colleague then charges one of them. On
// return the paid bill must be gone, or the guests would pay twice.
test('a bill that another person charged is not in the cart to which its waiter returns, and one that is voided was not thrown away', async () => {
  updateSettings(shop.ctx(), { extra_business_types: ['restaurant'], modules: { restaurant: true } });
  const house = await restaurantOf(shop);
  const [paid, open] = [await house.cooking(null, house.burger), await house.cooking(null, house.beer)];
  await scan(till, 'TEA-1');
  await loadWork(till, { kind: 'restaurant_order', id: paid.id, part: 'full' });
  await loadWork(till, { kind: 'restaurant_order', id: open.id, part: 'full' });
  keepCart(till, 'counter');
  await house.pay(paid, 'cashier');
  const back = await openTill(shop, 'cashier');
  await returnToCart(back.till, 'counter');
  expect(back.cart()).toEqual(['1 × Tea', '1 × Beer']);

  await voidSale(back.till);
  const discarded = () => shop.call('cash.currentShift', undefined, { as: 'cashier' });
  // Voiding reports the tea as thrown away, one for 1000. The beer is not counted, since it still
  // stands on its table's bill. The report follows after the void, so it is polled.
  await expect.poll(async () => (await discarded()).report?.discarded).toEqual({ count: 1, total: 1000 });
});

// The owner's shift is open at this till first, so nothing is offered. Once it belongs to another
// till, the colleague's drawer here is offered in its place, and a no keeps the own one.
test('somebody with a drawer at another till is offered that of the colleague whom they relieve at this one', async () => {
  addRow(shop.db, 'lan_devices', { device_id: 'till 2' });
  const own = await shop.call('cash.openShift', { opening_float: 0 });
  const relieving = await openTill(shop);
  const shiftHere = () => relieving.till.getState().shift?.shift;
  await offerColleaguesDrawer(relieving.till);
  expect([relieving.seen.questions.length, shiftHere()?.id]).toEqual([0, own.id]);

  shop.db.prepare(`UPDATE cash_shifts SET device_id = 'till 2' WHERE id = ?`).run(own.id);
  relieving.cashier.agrees = false;
  await offerColleaguesDrawer(relieving.till);
  expect([relieving.seen.questions.length, shiftHere()?.id]).toEqual([1, own.id]);
  relieving.cashier.agrees = true;
  await offerColleaguesDrawer(relieving.till);
  expect(shiftHere()).toMatchObject({ cashier_name: 'Chi Cashier' });
  // Asked again after the yes, the till stays quiet, so there are two questions in all.
  await offerColleaguesDrawer(relieving.till);
  expect(relieving.seen.questions).toHaveLength(2);
  // Taking over the drawer here has not closed the owner's shift at the other till.
  expect(currentShift({ ...shop.ctx(), deviceId: 'till 2' })?.id).toBe(own.id);
});

// The line brings its quantity, note and extras along: 1000 and 50 for the milk, twice, make 2100.
// A discount has no place on an order, so the till asks first, and a no leaves everything as it
// was.
test('a takeaway takes along what was rung up, unless the cart holds more than an order can', async () => {
  updateSettings(shop.ctx(), { extra_business_types: ['restaurant'], modules: { restaurant: true } });
  const options = [{ name: 'Milk', price: 50 }];
  await shop.call('restaurant.saveModifierGroup', { name: 'Extras', options, product_ids: [tea.id] });
  // Stands for the form of the order, which here gives no values and takes no error on itself.
  const startTakeaway = () => openOrder(till, null, { payload: () => ({}), takeError: () => false });
  const openOrders = async () => (await shop.call('restaurant.orders', { open: true })).rows;
  await scan(till, 'TEA-1');
  const { key } = till.getState().sale.lines[0]!;
  setLineChoice(till, key, { quantity: 2, note: 'Strong', modifiers: options });
  const customer_id = await desk.customer();
  await choose(customer_id);

  discount();
  screen.cashier.agrees = false;
  await startTakeaway();
  expect([screen.seen.questions.length, await openOrders()]).toEqual([1, []]);

  changeSale(till, (sale) => removeDiscount(sale, 'order'));
  // The tea is taken off sale, so the order is refused. The cart must survive that, and neither an
  // order nor a change of page may be left behind.
  shop.db.prepare('UPDATE products SET is_active = 0 WHERE id = ?').run(tea.id);
  await startTakeaway();
  expect([screen.cart(), await openOrders(), screen.seen.paths]).toEqual([['2 × Tea'], [], []]);

  shop.db.prepare('UPDATE products SET is_active = 1 WHERE id = ?').run(tea.id);
  await startTakeaway();
  const [order] = await openOrders();
  expect(await shop.call('restaurant.getOrder', { id: order!.id })).toMatchObject({
    order_type: 'takeaway',
    customer_id,
    subtotal: 2100,
    items: [{ name: 'Tea', quantity: 2, note: 'Strong' }],
  });
  // The questions still number 1, so the start without a discount asked for nothing.
  expect([screen.cart(), screen.seen.questions.length, screen.seen.paths]).toEqual([
    [],
    1,
    [`/restaurant/orders/${order!.id}`],
  ]);
});

// A dish at 0 needs a typed price, and with 1500 it goes on the order at that. A dish at 1000 has
// its price on the menu, so the typed 1500 would be lost, and the cashier is asked; the answer
// here is no.
test.each([
  { menu: 0, typed: null, subtotals: [], questions: 0 },
  { menu: 0, typed: 1500, subtotals: [1500], questions: 0 },
  { menu: 1000, typed: 1500, subtotals: [], questions: 1 },
])('a dish at $menu on the menu and $typed at the till costs $subtotals as a takeaway', async (dish) => {
  updateSettings(shop.ctx(), { extra_business_types: ['restaurant'], modules: { restaurant: true } });
  const open = { selling_price: dish.menu, allow_price_override: true };
  await desk.product({ name: 'Catch of the day', barcode: 'FISH-1', ...open });
  await scan(till, 'FISH-1');
  const { typed } = dish;
  if (typed) changeSale(till, (sale) => setLinePrice(sale, sale.selected!, typed));
  screen.cashier.agrees = false;
  await openOrder(till, null, { payload: () => ({}), takeError: () => false });
  const { rows } = await shop.call('restaurant.orders', { open: true });
  expect([rows.map((order) => order.subtotal), screen.seen.questions.length]).toEqual([
    dish.subtotals,
    dish.questions,
  ]);
});

// The table is free at first and gets the tea without a question. It then has an open bill of
// 1000, so adding to it needs a yes, as the goods would land on the bill of other guests.
test('a table gets what was rung up, also from a held sale, and a taken one only once the cashier agrees', async () => {
  updateSettings(shop.ctx(), { extra_business_types: ['restaurant'], modules: { restaurant: true } });
  const house = await restaurantOf(shop);
  const table = await house.table('Window');
  const chooseTable = async () =>
    openOrder(till, await house.onFloor(table), { payload: () => ({}), takeError: () => false });
  const onTable = async () => (await house.onFloor(table)).order_total;

  await scan(till, 'TEA-1');
  await chooseTable();
  expect([screen.cart(), await onTable(), screen.seen.questions.length]).toEqual([[], 1000, 0]);

  // The second tea goes through a held sale, which must disappear from the list once the table has
  // it. Until the cashier agrees it stays in the cart.
  await scan(till, 'TEA-1');
  await holdSale(till);
  const [held] = await shop.call('sales.heldList');
  await resumeHeld(till, held!);
  screen.cashier.agrees = false;
  await chooseTable();
  expect([screen.cart(), await onTable()]).toEqual([['1 × Tea'], 1000]);
  screen.cashier.agrees = true;
  await chooseTable();
  expect([screen.cart(), await onTable(), await shop.call('sales.heldList')]).toEqual([[], 2000, []]);
});

// The job's products have to be loaded before the cart shows the work, since the cashier may press
// the cash key as soon as it is visible. The cart is therefore still empty when they are asked
// for.
test('work can be paid as soon as the cart shows it, and nothing of it is kept until the cashier confirms', async () => {
  const id = plainTradeOf(shop).addJob(await desk.customer(), 4000);
  screen.wire.carry = async (channel, send) => {
    if (channel === 'products.inCart') expect(screen.cart()).toEqual([]);
    return send();
  };
  await loadWork(till, { kind: 'repair_job', id, part: 'balance' });
  expect(screen.cart()).toEqual(['2 × Labour']);
  // Compared after the payment was turned down at the confirmation, to show that trying it stored
  // nothing.
  const before = desk.dump();
  screen.cashier.confirmsPayment = false;
  await payNow(till, 'cash');
  expect(desk.dump()).toEqual(before);
});

// The job is changed in the database without the till being told. Each row names what must be seen
// before money is taken: 6000 for the new price, 4000 less 1000 for the deposit, and Ada as the
// customer.
test.each([
  ['its price', 'total = 6000', { due: 6000, customer: null }],
  ['a deposit taken at another till', 'deposit = 1000', { due: 3000, customer: null }],
  ['its customer', `customer_id = (SELECT MAX(id) FROM customers)`, { due: 4000, customer: 'Ada' }],
])(
  'work that changed under the cashier is billed again, and nothing is taken: %s',
  async (_, change, now) => {
    await desk.customer({ name: 'Ada' });
    // The job starts with the walk-in customer, whom the till shows as nobody. That is why the
    // first two rows expect null.
    const id = plainTradeOf(shop).addJob(desk.value('SELECT id FROM customers WHERE is_walk_in = 1'), 4000);
    await loadWork(till, { kind: 'repair_job', id, part: 'balance' });
    shop.db.exec(`UPDATE repair_jobs SET ${change}`);
    await payNow(till, 'card');
    const { priced, sale } = till.getState();
    const shown = { due: priced.due, customer: sale.customer?.name ?? null };
    expect([saleCount(), screen.cart(), shown]).toEqual([0, ['2 × Labour'], now]);
    // The second payment is made knowing the new bill, so it goes through.
    await payNow(till, 'card');
    expect(saleCount()).toBe(1);
  },
);

// The same link twice must not bill the job twice, so the cart stays at 4000 and says so. After
// the job has changed, the link brings the new 6000 in place of the old line.
test('work that is sent to the till again is shown at its new price', async () => {
  const id = plainTradeOf(shop).addJob(await desk.customer(), 4000);
  const charge = () => loadWork(till, { kind: 'repair_job', id, part: 'balance' }, { fromLink: true });
  await charge();
  await charge();
  expect([till.getState().priced.due, screen.lastToast()?.title]).toEqual([4000, 'Already in the cart']);
  shop.db.exec('UPDATE repair_jobs SET total = 6000');
  await charge();
  expect([screen.cart(), till.getState().priced.due]).toEqual([['2 × Labour'], 6000]);
});

// The cashier chose a deposit of 1000 while 4000 was owed, and another till then takes one too.
// That leaves 3000, and the first payment stops to show it; the one deposit counted there is the
// other till's.
test.each(['amount is chosen', 'cart is paid'])(
  'a deposit that another till takes before the %s is shown, and another one only taken once that was seen',
  async (moment) => {
    const trade = plainTradeOf(shop);
    const id = trade.addJob(await desk.customer(), 4000);
    const takenElsewhere = async () => {
      const request = { lines: await trade.lines(id, 1000), payments: [desk.pay('cash', 1000)] };
      await shop.call('sales.checkout', request, { as: 'cashier' });
    };
    // `owed` is what was shown when the amount was chosen, so the till can tell that it has
    // changed since.
    const chosen = { kind: 'repair_job', id, part: 'deposit', amount: 1000, owed: 4000 } as const;
    if (moment === 'amount is chosen') await takenElsewhere();
    await loadWork(till, chosen);
    if (moment === 'cart is paid') await takenElsewhere();
    const deposits = () => desk.value('SELECT COUNT(*) FROM deposit_receipts');
    await payNow(till, 'cash');
    expect([deposits(), screen.lastToast()?.body]).toEqual([
      1,
      expect.stringContaining('from $40.00 to $30.00'),
    ]);
    // Now the change has been seen, so a second deposit is taken.
    await payNow(till, 'cash');
    expect(deposits()).toBe(2);
  },
);

// Receipts of two deposits and two printers are mixed here. Each printer has to be remembered for
// each receipt, or the retry of the first one would spoil the first print of the next.
test('who may not reprint still finishes the receipts of a deposit after the next one, each printer its own', async () => {
  shop.db.exec(`DELETE FROM role_permissions WHERE permission_code = 'sale.reprint'`);
  useApp.setState(await shop.call('app.bootstrap', undefined, { as: 'cashier' }));
  const office = { name: 'Office', kind: 'kitchen', address: 'office' };
  const printer_profile_id = insertRow(shop.ctx(), 'printer_profiles', office);
  await shop.call('printing.saveRoute', { job_type: 'receipt', printer_profile_id });
  const printed: string[] = [];
  let trouble = true;
  shop.platform.print = async ({ profile, html }) => {
    printed.push(`${profile!.name}${html.includes('REPRINT') ? ', marked' : ''}`);
    // The front desk has no paper, and prints what it got once it has some.
    return { ok: !trouble, unconfirmed: profile!.name !== 'Office', message: 'Out of paper' };
  };
  const trade = plainTradeOf(shop);
  const takeDeposit = async () => {
    const id = trade.addJob(await desk.customer(), 4000);
    await loadWork(till, { kind: 'repair_job', id, part: 'deposit', amount: 1000 });
    await payNow(till, 'cash');
    return screen.done()!.result;
  };
  const first = await takeDeposit();
  await printReceipt(till, first);
  expect(screen.lastToast()!.body).toContain(`Receipt ${first.receipt_no}`);
  // Kept before the second deposit is taken, since a newer toast may follow.
  const [tryAgain] = screen.lastToast()!.actions!;
  const next = await takeDeposit();
  trouble = false;
  tryAgain!.onClick();
  await expect.poll(() => printed.length).toBe(4);
  await printReceipt(till, next);
  await printReceipt(till, next);
  const pair = (mark: string) => [`Front Desk Printer${mark}`, `Office${mark}`];
  // The retry marks the front desk's slip as a reprint, because the first may exist. The office
  // gets an unmarked one, as it is the first there.
  expect(printed.slice(0, 4).sort()).toEqual([...pair(''), 'Front Desk Printer, marked', 'Office'].sort());
  // The next deposit prints unmarked at both printers, and a further press marks both.
  expect([printed.slice(4, 6).sort(), printed.slice(6).sort()]).toEqual([pair(''), pair(', marked')]);
});

// The cart counts 300 as paid and offers 700. Another till takes 200 more, so the first payment
// sells nothing and corrects the rest to 500, which the second one pays.
test('a lay-by on which another till took money meanwhile is collected for what is left', async () => {
  await scan(till, 'TEA-1');
  await choose(await desk.customer());
  await startLayby(till, { amount: 300, payment_method_id: desk.methodId('cash'), due_date: null });
  const [layby] = await heldList();
  await resumeHeld(till, layby!);
  const instalment = { id: layby!.id, amount: 200, payment_method_id: desk.methodId('cash') };
  await shop.call('layby.pay', instalment, { as: 'cashier' });
  // Reads the due amount at each call, so the second payment offers 500 and not 700 again.
  const payCard = () => {
    const method = till.host.app().payment_methods!.find(({ code }) => code === 'card')!;
    return complete(till, [{ method, amount: till.getState().priced.due }]);
  };
  await payCard();
  expect([saleCount(), till.getState().priced.due]).toEqual([0, 500]);
  await payCard();
  expect(screen.done()?.result).toMatchObject({ sale: { total: 1000, balance_due: 0 } });
});

// A charge from a page starts a new customer, so goods in the cart are held without a question.
// The jam is listed at 400 and later the tea at 1000.
test('work charged from its own page takes the place of what was left in the cart', async () => {
  const trade = plainTradeOf(shop);
  const customer = await desk.customer();
  const charge = (part: 'balance' | 'deposit', amount?: number) => {
    const work = { kind: 'repair_job', id: trade.addJob(customer, 4000), part, amount } as const;
    return loadWork(till, work, { fromLink: true });
  };
  await scan(till, 'JAM-1');
  await charge('balance');
  expect([screen.cart(), await heldList()]).toMatchObject([['2 × Labour'], [{ total: 400 }]]);
  await scan(till, 'TEA-1');
  await charge('deposit', 1000);
  expect([screen.total(), screen.seen.questions]).toEqual([1000, []]);
  expect((await heldList()).map(({ total }) => total)).toEqual([1000, 400]);
  // The deposit in the cart is work and not goods. It is replaced without being held, so the list
  // still has two entries.
  await charge('balance');
  expect([screen.total(), screen.seen.questions, (await heldList()).length]).toEqual([4000, [], 2]);
});

// The work has its own record, which a held copy could contradict. Both ways of keeping the cart
// are refused with the same toast, and no sheet opens.
test('a cart with work is neither held nor laid by', async () => {
  const id = plainTradeOf(shop).addJob(await desk.customer(), 4000);
  await loadWork(till, { kind: 'repair_job', id, part: 'balance' });
  for (const keep of [holdSale, prepareLayby]) {
    await keep(till);
    expect([screen.lastToast()?.title, till.getState().sheet]).toEqual(['Work cannot be held', null]);
  }
});

// Without a shift nothing can be sold, so the tap opens the register sheet and is remembered. The
// jam scanned meanwhile is not added, and once the shift is open the tea alone is in the cart.
test('the product that was tapped while the till was closed is in the cart once the shift is open', async () => {
  await closeShift(till, 0);
  closeSheet(till);
  const [product] = await shop.call('products.search', { q: 'Tea', for_sale: true });
  pickProduct(till, { product: product! });
  expect([screen.cart(), till.getState().sheet]).toMatchObject([[], { kind: 'register', mode: 'open' }]);
  await scan(till, 'JAM-1');
  await openShift(till, 5000);
  expect([screen.cart(), till.getState().sheet]).toEqual([['1 × Tea'], null]);
});

// The drawer should be empty, and 5000 is counted. One approval covers the closing as a whole, so
// the supervisor is not asked again before the summary of the shift appears.
test('a count that is far out asks a supervisor once, and the shift then closes', async () => {
  await closeShift(till, 5000);
  expect(screen.seen.approvals).toBe(1);
  expect(till.getState()).toMatchObject({ shift: null, sheet: { kind: 'shiftClosed' } });
});
