import { afterEach, expect, test } from 'vitest';
import { assertConsistent } from '../../../../main/testing/consistency.ts';
import { openShop, type Shop } from '../../../../main/testing/shop.ts';
import { tillOf } from '../../../../main/testing/till.ts';
import { randomFrom } from '../../../../shared/testing/random.ts';
import { openTill, type TestTill } from '../../../testing/till.ts';
import { quickMethod, sumOfTenders } from '../sale/tenders.ts';
import { complete, openPay } from './checkout.ts';
import { holdSale, resumeHeld } from './held.ts';
import { putCartAside, returnToCart } from './leftCart.ts';
import { scan } from './scan.ts';
import { closeSheet } from './till.ts';

const PEOPLE = ['owner', 'manager'] as const;
type Person = (typeof PEOPLE)[number];

let shop: Shop;
afterEach(() => shop.close());

/** The test keeps each drawer's cash by what was handed over and what the screen gave back. */
test.each([1, 2])(
  'two busy tills take what their screens show, though prices change and answers get lost (seed %i)',
  async (seed) => {
    shop = openShop();
    const { whole, draw, pick } = randomFrom(seed);
    const desk = tillOf(shop);
    await desk.openShifts(PEOPLE);
    for (let n = 0; n < 8; n++) {
      const fields = { barcode: `CODE-${n}`, selling_price: whole(99, 4999), opening_stock: 5000 };
      await desk.product(fields);
    }
    const screens: Record<Person, TestTill> = {
      owner: await openTill(shop, 'owner'),
      manager: await openTill(shop, 'manager'),
    };
    const drawers: Record<Person, number> = { owner: 0, manager: 0 };
    const salesOf = (person: Person) =>
      desk.value('SELECT COUNT(*) FROM sales WHERE user_id = ?', desk.personId(person));
    const raisePrices = shop.db.prepare('UPDATE products SET selling_price = selling_price + 7');
    const seen = new Set<string>();

    async function pay(person: Person) {
      const { till, wire, done } = screens[person];
      await openPay(till);
      const { priced, sale, sheet } = till.getState();
      if (done()?.earlier) seen.add('sold before, as Pay says');
      if (sheet?.kind !== 'pay') return closeSheet(till);
      const { due } = priced;
      const cash = quickMethod(till.host.app().payment_methods ?? [], 'cash')!;
      const method = draw() < 0.6 ? cash : quickMethod(till.host.app().payment_methods ?? [], 'card')!;
      const first = draw() < 0.4 ? whole(1, due - 1) : 0;
      const last = method === cash ? Math.ceil((due - first) / 500) * 500 : due - first;
      const tenders = [
        { method: cash, amount: first },
        { method, amount: last },
      ].filter(({ amount }) => amount > 0);
      const change = first + last - due;

      const lost = draw() < 0.2 && pick(['request', 'answer']);
      const repriced = draw() < 0.2;
      wire.carry = async (channel, send) => {
        if (channel === 'sales.checkout' && lost === 'request') throw new Error('The connection broke');
        const answer = await send();
        if (channel === 'sales.checkout' && lost) throw new Error('The connection broke');
        if (channel === 'sales.tryCheckout' && repriced) raisePrices.run();
        return answer;
      };
      const before = salesOf(person);
      await complete(till, tenders);
      wire.carry = (_, send) => send();

      const isNew = salesOf(person) > before;
      if (isNew) drawers[person] += sumOfTenders(tenders.filter((tender) => tender.method === cash)) - change;
      const result = done()?.result;
      if (result?.kind === 'sale') {
        const charged = { total: result.sale.total, change: result.change_due };
        expect(charged).toEqual({ total: priced.totals.total, change });
        seen.add(sale.unanswered ? 'paid again, not sold before' : 'sold');
      } else if (!lost && repriced) seen.add('stopped for a new price');
      closeSheet(till);
    }

    const steps: ((person: Person) => Promise<unknown>)[] = [
      pay,
      pay,
      (person) => holdSale(screens[person].till),
      async (person) => {
        const [held] = await shop.call('sales.heldList', {}, { as: person });
        if (held) await resumeHeld(screens[person].till, held);
      },
      async (person) => {
        await putCartAside(screens[person].till, person);
        screens[person] = await openTill(shop, person);
        returnToCart(screens[person].till, person);
      },
    ];
    for (let step = 0; step < 200; step++) {
      const person = pick(PEOPLE);
      await scan(screens[person].till, `CODE-${whole(0, 7)}`);
      await pick(steps as [(typeof steps)[0], ...typeof steps])(person);
      expect([await desk.expectedCash('owner'), await desk.expectedCash('manager')]).toEqual([
        drawers.owner,
        drawers.manager,
      ]);
    }
    expect([...seen].sort()).toEqual([
      'paid again, not sold before',
      'sold',
      'sold before, as Pay says',
      'stopped for a new price',
    ]);
    assertConsistent(shop.db);
  },
);
