/*
 * Random sales, returns and voids on three computers are checked against a plain model kept beside
 * them. Each round sells twice, settles, lets six acts happen apart, settles again and compares
 * every computer with the model. The sales array is that model: sell adds to it and takeBack
 * records each act in it, so an act that bypasses them would break the sums.
 */
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { randomFrom } from '../../../shared/testing/random.ts';
import { findInconsistencies } from '../../testing/consistency.ts';
import { repeatable } from '../../testing/repeatable.ts';
import { openSyncedShops } from '../../testing/syncedShops.ts';
import { type Goods, tillOf } from '../../testing/till.ts';
import type { CheckoutResult } from './records.ts';

/**
 * Both returned and lost add up over all computers, so either may exceed quantity when the same
 * pieces came back twice.
 */
type Sold = { goods: string; quantity: number; price: number; returned: number; lost: number };
type Sale = { uuid: string; paid: number; voided: boolean; lines: Sold[] };

const ROUNDS = 4;

beforeEach(() => repeatable());

/**
 * Ann buys tea, cups and sets of both, and computers that are apart take some of it back, also the same pieces. Beside them
 * stands what is still hers: no piece comes back more often than it was sold.
 */
test.each([3, 142])(
  'goods and accounts come to plain sums after returns and voids apart (%i)',
  async (seed) => {
    const { draw, whole, pick } = randomFrom(seed);
    const business = await openSyncedShops(3);
    onTestFinished(() => business.close());
    const { shops } = business;
    const tills = shops.map(tillOf);
    for (const till of tills) await till.openShifts(['owner']);
    const [first] = tills as [(typeof tills)[0]];
    const tea = await first.product({ name: 'Tea', opening_stock: 100 });
    const cup = await first.product({ name: 'Cup', opening_stock: 100 });
    const bundle_items = [
      { component_product_id: tea.id, quantity: 1 },
      { component_product_id: cup.id, quantity: 2 },
    ];
    const set = await first.product({ name: 'Set', product_type: 'bundle', bundle_items });
    // What one unit takes from the shelf: a set is one tea and two cups.
    const parts: { [name: string]: [tea: number, cups: number] } = { Tea: [1, 0], Cup: [0, 1], Set: [1, 2] };
    await first.customer({ name: 'Ann' });
    await business.settle();

    const sales: Sale[] = [];
    const sell = async (till: (typeof tills)[0]) => {
      // Ids are looked up by name at the till that sells, since the goods were created on the
      // first computer and may have other ids here.
      const idOf = (table: string, name: string) =>
        till.value<number>(`SELECT id FROM ${table} WHERE name = ?`, name);
      const basket: Goods[] = [pick([tea, cup, set]), pick([tea, cup, set])];
      const lines = basket.map((goods) =>
        till.line({ ...goods, id: idOf('products', goods.name) }, whole(1, 3)),
      );
      const paid = pick([0, 500, 1000]);
      const payments = paid ? [till.pay('cash', paid)] : [];
      const { sale } = await till.sell(lines, payments, { customer_id: idOf('customers', 'Ann') });
      const sold = lines.map(({ name: goods, quantity, unit_price: price }) => ({ goods, quantity, price }));
      sales.push({
        ...{ uuid: sale.uuid, paid, voided: false },
        lines: sold.map((line) => ({ ...line, returned: 0, lost: 0 })),
      });
    };
    const takeBack = async (on: number, sale: Sale) => {
      const till = tills[on]!;
      const id = till.value<number>('SELECT id FROM sales WHERE uuid = ?', sale.uuid);
      const known = (await shops[on]!.call('sales.get', { id })) as unknown as CheckoutResult;
      // A void is tried only while this computer sees no return, as it is refused afterwards.
      // Another computer may have taken goods back all the same.
      if (known.sale.status === 'completed' && draw() < 0.3) {
        await till.voidSale(id);
        sale.voided = true;
        return;
      }
      // This is what the computer knows, not what is true: returns made elsewhere since the last
      // sync are missing. After a sync more may have come back than was sold, so the rest is kept
      // from going below 0.
      const left = known.items.map(({ quantity, returned_quantity }) => quantity - returned_quantity);
      const back = left.map((quantity) => whole(0, Math.max(0, quantity)));
      if (known.sale.status === 'voided' || back.every((quantity) => quantity === 0)) return;
      const restock = draw() < 0.8;
      // All refunds go onto the account, so the balance alone shows them.
      await till.refund(known, back, { restock, refund_method_id: till.methodId('credit') });
      for (const [place, line] of sale.lines.entries()) {
        line.returned += back[place]!;
        if (!restock) line.lost += back[place]!;
      }
    };

    for (let round = 0; round < ROUNDS; round++) {
      await sell(pick(tills as [(typeof tills)[0]]));
      await sell(pick(tills as [(typeof tills)[0]]));
      await business.settle();
      // The acts draw on the last three sales, so the same one is often hit on several computers
      // before they settle.
      for (let act = 0; act < 6; act++) await takeBack(whole(0, 2), pick(sales.slice(-3) as [Sale]));
      await business.settle();

      const expected = { tea: 100, cups: 100, owed: 0, problems: [] as string[] };
      for (const { paid, voided, lines } of sales) {
        // A payment counts towards the balance until the void gives it back.
        if (!voided) expected.owed -= paid;
        for (const { goods, quantity, price, returned, lost } of lines) {
          const kept = voided ? 0 : Math.max(0, quantity - returned);
          // Gone is what she keeps plus what was written off. With 3 sold and 2 lost on each of
          // two computers, kept is 0 and 4 lost are capped at 3. A void brings back everything but
          // the lost pieces.
          const gone = Math.min(quantity, kept + lost);
          expected.owed += kept * price;
          expected.tea -= gone * parts[goods]![0];
          expected.cups -= gone * parts[goods]![1];
        }
      }
      for (const [on, till] of tills.entries()) {
        const stockOf = (name: string) =>
          till.stock({ id: till.value<number>('SELECT id FROM products WHERE name = ?', name) });
        const owed = till.value<number>(`SELECT account_balance FROM customers WHERE name = 'Ann'`);
        const problems = findInconsistencies(shops[on]!.db);
        expect({ tea: stockOf('Tea'), cups: stockOf('Cup'), owed, problems }).toEqual(expected);
      }
    }
  },
);
