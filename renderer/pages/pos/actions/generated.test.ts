/*
 * Plays random carts on the real till code against a shop opened for each test, and checks that
 * what checkout records matches the till's own prices. A seeded generator stocks the shop, edits
 * every cart and decides how it starts, so the order of the draws is part of each scenario: one
 * draw more or less changes all that follow. The last test instead delays every call at random, to
 * show that scans are sold in the order they were made.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { addRow } from '../../../../main/testing/addRow.ts';
import { assertConsistent } from '../../../../main/testing/consistency.ts';
import { repeatable } from '../../../../main/testing/repeatable.ts';
import { openShop, type Shop } from '../../../../main/testing/shop.ts';
import { tillOf } from '../../../../main/testing/till.ts';
import { plainTradeOf } from '../../../../main/testing/tradeWork.ts';
import { buildLineModifiers } from '../../../../shared/catalogue/modifiers.ts';
import { randomFrom } from '../../../../shared/testing/random.ts';
import { openTill } from '../../../testing/till.ts';
import { applyDiscount } from '../sale/sale.ts';
import { addChosen, chooseCustomer, selectLine, setLineQuantity } from './cart.ts';
import { payNow } from './checkout.ts';
import { holdSale, resumeHeld } from './held.ts';
import { setCoupon } from './prices.ts';
import { scan } from './scan.ts';
import { changeSale, closeSheet } from './till.ts';
import { loadQuote, loadWork } from './work.ts';

/**
 * Each test opens its own shop here before it does anything else, because the teardown closes
 * whatever this holds.
 */
let shop: Shop;
beforeEach(() => repeatable());
afterEach(() => shop.close());

/** Twelve products in two categories and a collection, with every kind of promotion, tax, option and price. */
async function stockShop(random: ReturnType<typeof randomFrom>) {
  const desk = tillOf(shop);
  const { whole } = random;
  await desk.openShifts(['owner']);
  await shop.call('settings.update', { pos: { price_embedded_barcodes: true } });
  const tax = desk.value('SELECT id FROM tax_rates WHERE rate > 0');
  const ids: number[] = [];
  // The suffix keeps the SKUs apart: n = 1 gives 100001 and n = 11 gives 100001X. Tax varies on
  // two cycles, so products 1 and 5 have a tax rate that their price includes, while 0, 3, 6 and 9
  // have no rate.
  for (let n = 0; n < 12; n++) {
    const { id } = await desk.product({
      sku: `10000${n % 10}${n > 9 ? 'X' : ''}`,
      barcode: `CODE-${n}`,
      category_name: n % 2 ? 'Food' : 'Drink',
      selling_price: whole(99, 4999),
      tax_rate_id: n % 3 ? tax : null,
      tax_inclusive: n % 4 === 1,
      track_stock: false,
      opening_stock: null,
      extra_barcodes: [{ barcode: `PACK-${n}`, pack_quantity: 6 }],
    });
    ids.push(id);
  }
  const collection_id = addRow(shop.db, 'collections', {});
  // This goes by database id, not by n, so the collection cuts across the two categories and
  // promotions on both can meet on one product.
  shop.db.prepare('UPDATE products SET collection_id = ? WHERE id % 3 = 0').run(collection_id);
  await shop.call('products.saveVariant', {
    product_id: ids[0]!,
    name: 'Large',
    barcode: 'LARGE',
    selling_price: 777,
  });
  // Unlike Large, this variant brings no price of its own.
  await shop.call('products.saveVariant', { product_id: ids[0]!, name: 'Plain', barcode: 'PLAIN' });
  await shop.call('restaurant.saveModifierGroup', {
    name: 'Extras',
    max_select: 0,
    free_quantity: 1,
    options: [35, 50, 120].map((price) => ({ name: `Extra ${price}`, price })),
    product_ids: ids.slice(1, 4),
  });

  await shop.call('customerGroups.save', { name: 'Trade' });
  const group_id = desk.value('SELECT MAX(id) FROM customer_groups');
  for (const product_id of ids.slice(0, 8)) {
    await shop.call('customerGroups.setPrices', {
      product_id,
      prices: [{ group_id, price: whole(50, 3000) }],
    });
  }
  const customers = [await desk.customer({ customer_group_id: group_id }), await desk.customer()];
  shop.db.prepare(`UPDATE customers SET tier = 'gold' WHERE id = ?`).run(customers[1]!);

  const category_id = desk.value(`SELECT id FROM categories WHERE name = 'Food'`);
  // Several promotions can apply to the same line. Those with a limit on uses may run out partway
  // through the 75 carts, and the till has to agree with checkout before and after that.
  for (const promotion of [
    { kind: 'percentage', value: 12.5, category_id },
    { kind: 'percentage', value: 17, collection_id },
    { kind: 'fixed', value: 45, product_id: ids[4], min_spend: 6000 },
    { kind: 'quantity', value: 22, min_quantity: 6, max_uses: 7 },
    { kind: 'buy_x_get_y', min_quantity: 2, free_quantity: 1, product_id: ids[6] },
    { kind: 'percentage', value: 9, customer_group_id: group_id },
    { kind: 'percentage', value: 19, customer_tier: 'gold', max_uses_per_customer: 4 },
    { kind: 'percentage', value: 3, customer_tier: 'standard' },
    { kind: 'coupon', value: 30, coupon_code: 'SAVE', max_uses: 5 },
  ] as const) {
    await shop.call('promotions.save', { name: promotion.kind, ...promotion });
  }
  return { ids, customers };
}

test.each([1, 2, 3, 4])(
  'the till’s total is checkout’s, line by line, on 75 generated carts (seed %i)',
  async (seed) => {
    shop = openShop({ type: 'restaurant', modules: ['promotions'] });
    const random = randomFrom(seed);
    const { whole, draw, pick, shuffle } = random;
    const { ids, customers } = await stockShop(random);
    const trade = plainTradeOf(shop);
    const { till, menu, seen, done } = await openTill(shop);
    const anyCustomer = () => customers[whole(0, 1)]!;

    // The digits after the leading 2 are the SKU of product 5, followed by a five-digit amount: 42
    // gives 2100005000420.
    const weighed = () => `2100005${String(whole(1, 9999)).padStart(5, '0')}0`;
    async function scanSomething() {
      // CODE-0 is never drawn. Product 0 has variants and is scanned by their barcodes, since a
      // line without its variant can't be paid.
      await scan(
        till,
        pick([
          `CODE-${whole(1, 11)}`,
          `CODE-${whole(1, 11)}`,
          `PACK-${whole(1, 11)}`,
          'LARGE',
          'PLAIN',
          weighed(),
        ]),
      );
      const { sheet } = till.getState();
      // Only products with extras stop at this sheet. It has to be answered here, or the scanned
      // item would not get into the cart.
      if (sheet?.kind !== 'modifiers') return;
      const options = shuffle(menu!.groups[0]!.options.map(({ id }) => id)).slice(0, whole(0, 3));
      const choice = {
        modifiers: buildLineModifiers(menu!.groups, options),
        quantity: whole(1, 3),
        note: null,
      };
      addChosen(till, { ...sheet.item, choice });
    }
    // Needs a cart with at least one line, which the scan before the edits provides.
    const anyLine = () => shuffle(till.getState().sale.lines)[0]!.key;
    // Scanning is listed three times among nine entries, so carts tend to grow between the other
    // edits.
    const edits = [
      scanSomething,
      scanSomething,
      scanSomething,
      () => setLineQuantity(till, anyLine(), pick([0.375, 2, 3, 7])),
      async () =>
        chooseCustomer(till, draw() < 0.25 ? null : await shop.call('customers.get', { id: anyCustomer() })),
      () => setCoupon(till, 'save'),
      () =>
        changeSale(till, (sale) =>
          applyDiscount(sale, 'order', pick(['percent', 'amount']), whole(1, 60), null),
        ),
      () => {
        // The discount is given no line key, so the line has to be selected first.
        selectLine(till, anyLine());
        changeSale(till, (sale) =>
          applyDiscount(sale, 'line', pick(['percent', 'amount', 'comp']), whole(1, 120), 'Why'),
        );
      },
      async () => {
        // A cart with trade work is refused and stays in the till. The list may then be empty, and
        // there is nothing to resume.
        await holdSale(till);
        const [held] = await shop.call('sales.heldList');
        if (held) await resumeHeld(till, held);
      },
    ] as const;

    const covered = new Set<string>();
    for (let cart = 0; cart < 75; cart++) {
      const start = draw();
      // A draw of 0.10 starts from a quote, 0.20 from a repair job, and anything from 0.3 up from
      // an empty cart.
      if (start < 0.15) {
        const lines = shuffle(ids.slice(4))
          .slice(0, 3)
          .map((product_id) => ({ product_id, quantity: whole(1, 7) }));
        await shop.call('invoices.save', { customer_id: anyCustomer(), lines });
        await loadQuote(till, tillOf(shop).value('SELECT MAX(id) FROM invoices'));
      } else if (start < 0.3) {
        const id = trade.addJob(anyCustomer(), 2 * whole(1000, 5000));
        await loadWork(till, { kind: 'repair_job', id, part: 'deposit', amount: whole(100, 900) });
        // The deposit is a sale of its own and must be paid before the balance is loaded, so that
        // the balance has a deposit to count.
        await payNow(till, 'card');
        closeSheet(till);
        await loadWork(till, { kind: 'repair_job', id, part: 'balance' });
      }
      await scanSomething();
      for (let step = whole(0, 9); step > 0; step--) await pick(edits)();

      // Read before paying, because a finished payment starts the next sale and this cart is gone
      // from the state.
      const { sale, priced } = till.getState();
      await payNow(till, 'card');
      const result = done()?.result;
      // A refused payment ends in a toast and not in an exception, so the last toast is put into
      // the error to say why.
      if (result?.kind !== 'sale')
        throw new Error(`Cart ${cart} was not sold: ${JSON.stringify(seen.toasts.at(-1))}`);
      // The lines are compared on their own, in order, so that two wrong lines can't cancel out in
      // a matching total.
      const { lines, ...totals } = priced.totals;
      expect(result.sale).toMatchObject({ ...totals, balance_due: 0, change_due: 0 });
      expect(result.items.map((item) => item.line_total)).toEqual(lines.map((line) => line.line_total));
      closeSheet(till);

      const features = {
        promotion: priced.lines.some((line) => line.promotion_id),
        options: priced.lines.some((line) => line.modifiers),
        groupPrice: priced.lines.some((line) => line.base_price && line.unit_price !== line.base_price),
        scaleLabel: priced.lines.some((line) => line.scanned_code),
        resumed: sale.held,
        quote: sale.quote,
        deposit: priced.deposits,
      };
      for (const [feature, present] of Object.entries(features)) if (present) covered.add(feature);
    }
    // One for each feature above, so every seed must meet all of them at least once. A feature
    // added there raises this number.
    expect(covered.size).toBe(7);
    expect(await shop.call('sales.heldList')).toEqual([]);
    assertConsistent(shop.db);
  },
);

test.each([1, 2, 3])('scans keep their order however late each answer comes (seed %i)', async (seed) => {
  shop = openShop();
  const { whole, shuffle } = randomFrom(seed);
  const desk = tillOf(shop);
  await desk.openShifts(['owner']);
  const codes = shuffle(Array.from({ length: 30 }, (_, n) => `4000${n}`));
  // The name equals the barcode, so the sold items can be compared directly with the list of
  // codes.
  for (const code of codes) await desk.product({ name: code, barcode: code });
  const { till, wire, seen, done } = await openTill(shop);
  // Each call waits 0 to 6 ms before it is sent, so a later scan can be answered before an earlier
  // one.
  wire.carry = (_, send) => new Promise((resolve) => setTimeout(resolve, whole(0, 6))).then(send);

  // The scans are not awaited. The unknown code goes in at index 0 to 29 of 30, so at least one
  // real code follows it and must still be sold.
  for (const code of codes.toSpliced(whole(0, 29), 0, 'UNKNOWN')) void scan(till, code);
  // Pressed before the first answer has come.
  await payNow(till, 'cash');

  expect(done()?.result).toMatchObject({ items: codes.map((name) => ({ name, quantity: 1 })) });
  // The unknown code costs one message and no line, and neither holds up the payment.
  expect(seen.toasts.map(({ title }) => title)).toEqual(['Nothing found']);
});
