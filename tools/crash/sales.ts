/*
 * Runs checkouts and refunds through the dispatcher and checks that each took effect in every
 * table it touches, or in none. `moneyScene` turns a button press and a set of counting queries
 * into a `Scene`: it stocks a shop, presses with rising numbers and notes what the cashier is
 * told. After the restart it compares the counts with the notes and sends the last presses again.
 * This works because a press builds its key from its number, so that the same number is the same
 * request.
 */
import { deepStrictEqual, ok, strictEqual } from 'node:assert';

import { insertRow } from '../../main/db/rows.ts';
import type { AppContext } from '../../main/host/context.ts';
import type { ChannelAnswer } from '../../main/ipc/answers.ts';
import type { Channel } from '../../main/ipc/contract.ts';
import { dispatch } from '../../main/ipc/dispatch.ts';
import { registerAllHandlers } from '../../main/ipc/handlers.ts';
import type { ChannelInput } from '../../main/ipc/schemas/index.ts';
import { pathsWithin } from '../../main/platform/paths.ts';
import { runWithPlatform } from '../../main/platform/platform.ts';
import { openShift } from '../../main/services/cash/shifts.ts';
import { issueCard } from '../../main/services/giftCards/cards.ts';
import { recordMovement } from '../../main/services/inventory/movements.ts';
import { checkout as ringUp } from '../../main/services/sales/checkout/checkout.ts';
import { updateSettings } from '../../main/services/settings/settings.ts';
import { assertConsistent } from '../../main/testing/consistency.ts';
import { createTestPlatform } from '../../main/testing/platform.ts';
import { openShop, type Shop } from '../../main/testing/shop.ts';
import { openApplication, type Scene, versionLeft } from './scene.ts';

const PRESSES = 40;
/**
 * Ids of rows, which requests and queries below name directly. `stockUp` inserts the product and
 * the customer under them.
 */
const [TEA, CUSTOMER, OWNER] = [1, 2, 1];

type MoneyScene = {
  name: string;
  prepare?(shop: Shop): void;
  /** The nth press of the button, the same however often it is sent. Returns what the cashier is told. */
  press(app: AppContext, n: number): Promise<string>;
  /** Queries that each count, in a different table, how many presses took effect. */
  counts: Record<string, string>;
};

/** Whatever was answered is there, whole, exactly once, also when it is sent again after the restart. */
function moneyScene({ name, prepare, press, counts }: MoneyScene): Scene {
  // Each query is scaled to give the number of presses, so a healthy database gives one number
  // throughout. If 12 sales are stored but only 11 journal entries, the set holds two values and
  // the message shows them by name. Since they agree, the first one can stand for the rest.
  const counted = ({ db }: AppContext): number => {
    const found = Object.entries(counts).map(([what, sql]) => [
      what,
      db.prepare(`SELECT (${sql}) AS n`).get()!.n,
    ]);
    ok(new Set(found.map(([, n]) => n)).size === 1, `Half of one is left: ${JSON.stringify(found)}`);
    assertConsistent(db);
    return Number(found[0]![1]);
  };
  return {
    name,
    prepare() {
      const shop = openShop({ modules: ['loyalty'] });
      stockUp(shop);
      // Runs after `stockUp`, because a scene's own preparation may sell the stock that it puts
      // there.
      prepare?.(shop);
      shop.db.close();
      return shop.folder;
    },
    async act(_, note) {
      registerAllHandlers();
      const app = await openApplication();
      for (let n = 1; n <= PRESSES; n++) note(await press(app, n));
      app.db.close();
    },
    async check(folder, noted) {
      versionLeft(pathsWithin(folder).database);
      await runWithPlatform(createTestPlatform(folder), async () => {
        const app = await openApplication();
        try {
          // Press numbers start at 1 and each answer leaves one note, so this is also the number
          // of the last answered press. With 12 notes, 12 or 13 may be there. Repeating 12 must
          // give the noted number again, and 13 is sent until its answer is known to repeat. In
          // the end there must be exactly 13, whether or not 13 had been committed before the
          // restart.
          const answered = noted.length;
          // The last one may have been committed without its answer getting out.
          ok(
            [answered, answered + 1].includes(counted(app)),
            `${answered} were answered, ${counted(app)} are there`,
          );
          strictEqual(await press(app, answered), noted.at(-1));
          deepStrictEqual(await press(app, answered + 1), await press(app, answered + 1));
          strictEqual(counted(app), answered + 1);
        } finally {
          app.db.close();
        }
      });
    },
  };
}

/**
 * Gives the presses enough to draw on: 1000 pieces and a gift card of 100,000 outlast the 41
 * sales, at 100 each from the card, that a full run and its check can make. Loyalty is switched on
 * so that a sale also writes points.
 */
function stockUp(shop: Shop): void {
  const ctx = shop.ctx();
  updateSettings(ctx, { loyalty: { enabled: true } });
  insertRow(ctx, 'products', {
    id: TEA,
    name: 'Tea',
    cost_price: 100,
    selling_price: 300,
    track_stock: true,
  });
  insertRow(ctx, 'customers', { id: CUSTOMER, name: 'Amina' });
  recordMovement(ctx, {
    product_id: TEA,
    warehouse_id: shop.warehouseId,
    movement_type: 'opening_stock',
    quantity: 1000,
    unit_cost: 100,
  });
  issueCard(ctx, { amount: 100_000, code: 'GIFT-1' });
  openShift(ctx, 0, null);
}

/**
 * Turns a refusal into an exception, so that a refused press ends the scene instead of being noted
 * as done. The channel's name fixes the types of the input and the answer.
 */
async function send<C extends Channel>(
  app: AppContext,
  channel: C,
  input: ChannelInput<C> & { request_key?: string },
): Promise<ChannelAnswer<C>> {
  const reply = await dispatch(app, channel, input);
  if (!reply.ok) throw new Error(`${channel} was refused: ${reply.error.message}`);
  return reply.data as ChannelAnswer<C>;
}

/**
 * Looks the payment method up by its code, because a payment names it by id. `reference` carries
 * the gift card's code.
 */
function tender({ db }: Pick<Shop, 'db'>, code: string, amount: number, reference?: string) {
  const { id } = db.prepare<{ id: number }>('SELECT id FROM payment_methods WHERE code = ?').get(code)!;
  return { payment_method_id: id, amount, reference };
}

const tea = (quantity: number) => [{ key: 'tea', product_id: TEA, name: 'Tea', quantity, unit_price: 300 }];

/** A third each in cash, by gift card and on account, so that every kind of record is written. */
export const checkout = moneyScene({
  name: 'checkout',
  // One tea costs 300, of which cash and card pay 100 each; the last 100 goes on the customer's
  // account. So the queries divide payments by 200, card and account by 100 and points by 3.
  // Dividing by 100.0 or a `TOTAL` keeps fractions, which would otherwise be cut off and hide a
  // partly written sale.
  async press(app, n) {
    const payments = [tender(app, 'cash', 100), tender(app, 'gift_card', 100, 'GIFT-1')];
    const cart = { lines: tea(1), payments, customer_id: CUSTOMER, idempotency_key: `cart-${n}` };
    return (await send(app, 'sales.checkout', cart)).receipt_no;
  },
  counts: {
    sales: 'SELECT COUNT(*) FROM sales',
    lines: 'SELECT COUNT(*) FROM sale_items',
    payments: 'SELECT TOTAL(amount) / 200 FROM sale_payments',
    stock: 'SELECT 1000 - quantity FROM inventory_levels',
    card: 'SELECT (100000 - balance) / 100.0 FROM gift_cards',
    account: `SELECT account_balance / 100.0 FROM customers WHERE id = ${CUSTOMER}`,
    points: `SELECT loyalty_points / 3.0 FROM customers WHERE id = ${CUSTOMER}`,
    journal: `SELECT COUNT(*) FROM journal_entries WHERE reference_type = 'sale'`,
    audit: `SELECT COUNT(*) FROM audit_logs WHERE action = 'sale.completed'`,
    outbox: `SELECT COUNT(*) FROM sync_queue WHERE entity = 'sales'`,
  },
});

export const refund = moneyScene({
  name: 'refund',
  // Sells 100 teas for 30,000 in one sale, for the presses to return one by one. That leaves 900
  // of the 1000 in stock, which is why the stock query subtracts 900: after 7 returns it reads 907
  // - 900 = 7. The other queries look only at what returns write, so this sale doesn't count.
  prepare: (shop) => ringUp(shop.ctx(), { lines: tea(100), payments: [tender(shop, 'cash', 30_000)] }),
  async press(app, n) {
    const request = {
      sale_id: 1,
      items: [{ sale_item_id: 1, quantity: 1 }],
      reason: 'Stale',
      authorized_by: OWNER,
    };
    return (await send(app, 'sales.refund', { ...request, request_key: `return-${n}-of-tea` })).return_no;
  },
  counts: {
    returns: 'SELECT TOTAL(payout) / 300 FROM sale_returns',
    line: 'SELECT returned_quantity FROM sale_items',
    stock: 'SELECT quantity - 900 FROM inventory_levels',
    drawer: `SELECT COUNT(*) FROM cash_movements WHERE kind = 'refund'`,
    journal: `SELECT COUNT(*) FROM journal_entries WHERE reference_type = 'sale_return'`,
    audit: `SELECT COUNT(*) FROM audit_logs WHERE action = 'sale.refunded'`,
    outbox: `SELECT COUNT(*) FROM sync_queue WHERE entity = 'sale_returns'`,
  },
});
