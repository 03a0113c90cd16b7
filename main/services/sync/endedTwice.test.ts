/*
 * Each test lets two computers of one business end, undo or pay for the same thing while neither
 * has heard of the other, then compares what the books, stock or records say after both have
 * synced. The building blocks are acts, functions that do one step on one computer. A test runs
 * its setup on the first computer, settles so that both know it, runs one act on each and passes
 * an SQL query to `afterSync`. Acts find records by looking in the database of the computer they
 * run on, so their order inside a test decides which record they touch. The pair of computers is
 * shared through module variables that are filled anew before each test.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { TradeWorkKind } from '../../../shared/tradeWork/tradeWork.ts';
import { atelierOf } from '../../testing/atelier.ts';
import { buyerOf } from '../../testing/buyer.ts';
import { Refusal } from '../../testing/cloud/server.ts';
import { SHOP_PASSWORD, type Shop } from '../../testing/shop.ts';
import type { Line, Till } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';
import { TRADE_CASES } from '../../testing/trades/index.ts';
import { repairCase } from '../../testing/trades/repair.ts';
import { openTwoComputers, type TwoComputers } from '../../testing/twoComputers.ts';
import { workshopOf } from '../../testing/workshop.ts';
import type { UploadedChange } from '../cloud/wire.ts';
import { reportLeftDeposits } from '../sales/leftDeposits.ts';
import { updateSettings } from '../settings/settings.ts';

/** What ends on two computers before they hear of each other, once each or in opposite ways. */

type Computer = { shop: Shop; till: Till };
/**
 * An act gets one computer and does its work there alone. Acts are kept as values so that tables
 * can combine them, run them in either order and hand the same act to both computers. The result
 * is `unknown` because the runners wait for it and then drop it.
 */
type Act = (computer: Computer) => Promise<unknown>;

/**
 * Both variables are read when an act or test runs, not when the acts are defined, so the
 * constants below may refer to them although they are still empty while the module loads.
 */
let apart: TwoComputers;
let both: [Computer, Computer];

beforeEach(async () => {
  apart = await openTwoComputers();
  // A shop and its till are paired by index, so position 0 is "here" in the titles and position 1
  // is "there". The cast is needed because `map` returns an array of unknown length, while the
  // tests take the result apart as a pair.
  both = apart.computers.map((shop, index) => ({ shop, till: apart.tills[index]! })) as [Computer, Computer];
});
// The pair is opened anew for each test, so it has to be closed after each one, also when an
// expectation failed.
afterEach(() => apart.business.close());

/**
 * The highest id stands for the record added last on this computer, so it finds the wanted one
 * only while nothing newer of that kind was added. Ids are looked up again on each computer
 * instead of being carried over from the other. On an empty table `MAX` gives null, whatever the
 * type says.
 */
const newest = ({ till }: Computer, table: string) => till.value<number>(`SELECT MAX(id) FROM ${table}`);

/**
 * Bills part of the work as a deposit and checks those lines out with one cash payment of the same
 * amount. The amount is in hundredths, so 1000 is 10.00.
 */
async function takeDeposit({ shop, till }: Computer, kind: TradeWorkKind, amount: number) {
  // Adding an "s" to the kind gives its table: `atelier_order` becomes `atelier_orders` and
  // `repair_job` becomes `repair_jobs`. A kind whose table is not formed this way would not work
  // here.
  const id = newest({ shop, till }, `${kind}s`);
  const { lines } = await shop.call('tradeWork.bill', { kind, id, part: 'deposit', amount });
  return shop.call('sales.checkout', { lines: lines as Line[], payments: [till.pay('cash', amount)] });
}

/**
 * Bills what is left to pay and sells it for exactly that in cash. What is due depends on the
 * deposits this computer knows of: a dress of 10,000 with a deposit of 1000 leaves 9000. The sale
 * is returned so that a caller can refund some of its lines.
 */
async function handOver({ shop, till }: Computer, kind: TradeWorkKind) {
  const id = newest({ shop, till }, `${kind}s`);
  const { lines, due } = await shop.call('tradeWork.bill', { kind, id, part: 'balance' });
  return till.sell(lines as Line[], [till.pay('cash', due)]);
}

/**
 * Takes back the last deposit receipt on this computer. With two deposits on one piece of work
 * that is the later one, which the tests with a second deposit of 3.00 rely on.
 */
const voidDeposit: Act = (computer) =>
  computer.shop.call('deposits.void', {
    id: newest(computer, 'deposit_receipts'),
    reason: 'Wanted it back',
    authorized_by: computer.till.personId('owner'),
  });

/**
 * Voids the last sale on this computer, which may be one that came from the other. Steps in front
 * of it must therefore not add a further sale.
 */
const voidSale: Act = (computer) =>
  computer.shop.call('sales.void', {
    id: newest(computer, 'sales'),
    reason: 'Wrong customer',
    authorized_by: computer.till.personId('owner'),
  });

/**
 * Act 0 runs on computer 0 and act 1 on computer 1 whatever `first` says, which changes only the
 * order in time. With `first` 1 the loop visits 1 and then 0. There is no sync between the two, so
 * the second computer acts without news of the first. `first` has to be 0 or 1.
 */
async function inEitherOrder(first: number, acts: readonly [Act, Act]) {
  for (const index of [first, 1 - first]) await acts[index]!(both[index]!);
}

/**
 * Sums debit less credit per account, so money and stock come out positive, and income, debts and
 * opening stock negative. Accounts that cancel out are dropped, which is why a deed that was fully
 * undone leaves `{}`. The result is compared as text: `JSON.stringify` writes integer-like keys in
 * ascending order, so the groups have to come in that order too.
 */
const LEDGER = `(SELECT json_group_object(posted_as, balance) FROM (SELECT posted_as, SUM(debit - credit) AS balance
  FROM journal_lines GROUP BY 1 HAVING balance <> 0)) AS ledger`;

/** A ready dress of 100.00, with cloth of 20.00 cut for it. */
const unpaidDress: Act = async ({ shop }) => {
  // One roll of 10 m at 5.00 is worth 5000, and the dress takes 4 m of it, or 2000. That leaves 6
  // m, or 3000, which are the figures in the cases that end a dress.
  const { order, cloth, scan } = atelierOf(shop);
  const fabric = { fabric_product_id: await cloth('Silk', [10]), fabric_qty: 4 };
  const taken = await order({ lines: [{ garment_type: 'Gown', unit_price: 10_000, ...fabric }] });
  await scan(taken.order.order_no, 'ready');
};
/** The same with a deposit of 10.00. */
const dress: Act = async (computer) => {
  // The order must exist before the deposit, because the deposit goes to the newest order.
  await unpaidDress(computer);
  await takeDeposit(computer, 'atelier_order', 1000);
};
/**
 * With a deposit of 1000 on the dress, each computer takes 9000. Handed over twice, that makes
 * 1000 + 9000 + 9000 = 19,000 in cash for sales of 20,000. The deposit can pay for only one of
 * them, so 1000 stays owed in account 1100.
 */
const handDressOver: Act = (computer) => handOver(computer, 'atelier_order');
/**
 * The three ways differ in what happens to a deposit of 1000. With `none` the shop keeps it,
 * although `keep_amount` is 0, and it shows as -1000 in account 4300. With `store_credit` it
 * becomes a gift card in 2350, and with `cash` it leaves the drawer. In each of them the 2000 of
 * cut cloth ends as a loss in 5100.
 */
const cancelDress =
  (refund_as: 'none' | 'cash' | 'store_credit'): Act =>
  (computer) =>
    computer.shop.call('atelier.cancel', {
      order_id: newest(computer, 'atelier_orders'),
      reason: 'Wedding called off',
      refund_as,
      keep_amount: 0,
    });

/** A ready repair of 50.00 with two parts that cost 6.00 each. */
const repair: Act = async ({ shop, till }) => repairCase.create(shop, await till.customer());
/**
 * Without `refund` the shop keeps the deposit. Deposits of 1000 and 300 then show as 1300 in cash
 * and -1300 in account 4300.
 */
const cancelRepair: Act = (computer) =>
  computer.shop.call('repair.setStatus', { id: newest(computer, 'repair_jobs'), status: 'cancelled' });
/**
 * Each computer pays out the deposits it knows of. If one knows 1000 and 300 and the other only
 * 1000, the drawers take in 1300 and pay 2300, which leaves -1000. That 1000 is booked in 6100 as
 * the cost of paying twice.
 */
const cancelRepairForCash: Act = (computer) =>
  computer.shop.call('repair.setStatus', {
    id: newest(computer, 'repair_jobs'),
    status: 'cancelled',
    refund: true,
  });

/** A phone that was handed over with five parts of 6.00 each, at 10.00. */
const soldParts: Act = async (computer) => {
  // The steps keep this order because each needs the one before: parts and labour set the price,
  // the status makes it ready, and the handover bills it. The bill is 3000 for labour and 5 × 1000
  // for parts, so 8000.
  const { shop, till } = computer;
  const { id } = await shop.call('repair.create', {
    ...{ customer_id: await till.customer(), device_type: 'Phone', complaint: 'No picture' },
  });
  await shop.call('repair.addPart', { job_id: id, product_id: (await till.product()).id, quantity: 5 });
  await shop.call('repair.update', { id, labour_charge: 3000 });
  await shop.call('repair.setStatus', { id, status: 'ready' });
  await handOver(computer, 'repair_job');
};
/**
 * The list gives a quantity per line of the sale in their order: nothing of the labour, then
 * `quantity` of the parts. Returns of 2 and 4 make 6 of 5 sold parts, so the shelf stops at 10.
 * Both drawers did pay: 8000 - 2000 - 4000 = 2000.
 */
const bringBackParts =
  (quantity: number): Act =>
  async ({ shop, till }) => {
    // The sale is fetched through the shop because it may have been made on the other computer,
    // where its ids need not be the same. The cast only quiets the type check for a sale that has
    // this shape.
    const sold = await shop.call('sales.get', { id: newest({ shop, till }, 'sales') });
    await till.refund(sold as never, [0, quantity]);
  };

/** Ten shirts, of which a partner gets five. */
const consign: Act = async ({ shop, till }) => {
  // The product starts with ten pieces, so five stay on the shelf and five go to the partner.
  const lines = [{ product_id: (await till.product()).id, quantity: 5 }];
  await shop.call('rtw.sendConsignment', { partner_customer_id: await till.customer(), lines });
};
/**
 * Reports pieces that came back, with none sold. When both computers report 4 of the 5 pieces
 * sent, the shelf must hold 5 + 5 = 10 and not 5 + 8.
 */
const reportBack =
  (returned: number): Act =>
  (computer) =>
    computer.shop.call('rtw.settleConsignment', {
      id: newest(computer, 'consignments'),
      lines: [{ line_id: newest(computer, 'consignment_lines'), sold: 0, returned }],
    });

/**
 * Without `id` a new transfer is saved; with it the items of that transfer are replaced. The
 * destination is found by its code on this computer, so the warehouse has to be there first.
 */
const saveTransfer = (
  { shop, till }: Computer,
  items: { product_id: number; quantity: number }[],
  id?: number,
) =>
  shop.call('inventory.saveTransfer', {
    id,
    from_warehouse_id: shop.warehouseId,
    to_warehouse_id: till.value<number>(`SELECT id FROM warehouses WHERE code = 'ANNEX'`),
    items,
  });
/**
 * The warehouse comes first because `saveTransfer` looks it up by its code. The transfer is only
 * written down here, and both pieces are still in the shop until it is dispatched.
 */
const transfer: Act = async (computer) => {
  await computer.shop.call('inventory.saveWarehouse', { code: 'ANNEX', name: 'Annex' });
  await saveTransfer(computer, [{ product_id: (await computer.till.product()).id, quantity: 2 }]);
};
/**
 * Takes the goods off the shelf where they start. Until they are received they are at neither
 * place, which is what the cases on short receipts and lost goods play on.
 */
const dispatch: Act = (computer) =>
  computer.shop.call('inventory.dispatchTransfer', { id: newest(computer, 'stock_transfers') });
/**
 * Receives a given quantity of the newest item, which suits a transfer with a single item. Sent 2
 * and received 1, the shelves hold 8 and 1, and the missing piece costs 600.
 */
const receive =
  (quantity: number): Act =>
  (computer) =>
    computer.shop.call('inventory.receiveTransfer', {
      id: newest(computer, 'stock_transfers'),
      received: [{ item_id: newest(computer, 'stock_transfer_items'), quantity }],
    });

/** Ten pieces of other goods, of which one has the number N1. */
async function numberedGoods({ shop, till }: Computer, warehouse_id: number): Promise<number> {
  // The setting is made on this computer straight away and must come before the product that
  // tracks numbers. No sync has happened at this point, so the other computer knows nothing of
  // these goods.
  updateSettings(shop.ctx(), { modules: { serials: true } });
  const { id: product_id } = await till.product({ opening_stock: 0, track_serials: true });
  // Ten pieces arrive by an adjustment, since the product opened with none, and then one of the
  // ten is given its number. Sending that one leaves nine, which is the 9 in the expected stock.
  await shop.call('inventory.adjust', { product_id, warehouse_id, quantity: 10, reason: 'adjustment' });
  await shop.call('serials.register', { product_id, warehouse_id, serials: ['N1'] });
  return product_id;
}

/** The same with a piece of other goods, in the place of those that were on it. */
const dispatchWithMore: Act = async (computer) => {
  // The product has to be read before `numberedGoods` adds another, which would then be the
  // newest. The transfer can be read later, as no new one is made in between.
  const product_id = newest(computer, 'products');
  const more_id = await numberedGoods(computer, computer.shop.warehouseId);
  // The added piece stands in front of the old item, so the first item here is not the one that
  // the other computer has in that place.
  const more = { product_id: more_id, quantity: 1, serials: ['N1'] };
  await saveTransfer(computer, [more, { product_id, quantity: 2 }], newest(computer, 'stock_transfers'));
  await dispatch(computer);
};
/**
 * No quantities are given, and the cases expect what was sent to arrive in full, also when the
 * transfer has several items.
 */
const receiveAll: Act = (computer) =>
  computer.shop.call('inventory.receiveTransfer', { id: newest(computer, 'stock_transfers') });

/**
 * Sets up a request for 3 of 10 pieces in a back store. If they arrive somewhere, they go to the
 * shop's own warehouse and have to be signed for. Otherwise a department uses them up: 3 × 600 =
 * 1800 goes to account 5400 and 4200 stays in stock.
 */
const issue =
  (arrives: boolean): Act =>
  async ({ shop, till }) => {
    await shop.call('settings.update', { stock_issuing: { enabled: true } });
    await shop.call('inventory.saveWarehouse', { code: 'STORE', name: 'Back store', purpose: 'store' });
    const from_warehouse_id = till.value<number>(`SELECT id FROM warehouses WHERE code = 'STORE'`);
    // The product opens with nothing and is then counted into the store, so that the shop's own
    // warehouse holds none. A stock of 3 there can then come only from this issue.
    const { id: product_id } = await till.product({ opening_stock: 0 });
    const found = {
      product_id,
      warehouse_id: from_warehouse_id,
      quantity: 10,
      reason: 'adjustment',
    } as const;
    await shop.call('inventory.adjust', found);
    const items = [{ product_id, quantity: 3 }];
    // The purpose decides which other field goes with it: a warehouse for `sales`, a department
    // for `processing`. `as const` keeps the two purposes apart as literal types.
    const to = arrives
      ? ({ purpose: 'sales', to_warehouse_id: shop.warehouseId } as const)
      : ({ purpose: 'processing', department: 'Kitchen' } as const);
    await shop.call('stockIssues.save', { ...to, from_warehouse_id, items });
  };
/**
 * Hands out the newest request as it stands. Done on both computers for a department, the store
 * must lose 3 and not 6.
 */
const handOut: Act = (computer) =>
  computer.shop.call('stockIssues.issue', { id: newest(computer, 'stock_issues') });
/** The same with a piece of other goods, in the place of those that were on it. */
const handOutWithMore: Act = async (computer) => {
  const { shop } = computer;
  const id = newest(computer, 'stock_issues');
  // The whole request is read first because saving it again needs its purpose and places as well
  // as its items.
  const { items, purpose, department, from_warehouse_id, to_warehouse_id } = await shop.call(
    'stockIssues.get',
    { id },
  );
  // The goods go into the warehouse the request takes from, otherwise there would be none to hand
  // out. With one piece of them added, the department uses 4 × 600 = 2400 and the store is left
  // with 7 and 9.
  const product_id = await numberedGoods(computer, from_warehouse_id);
  const asked = [
    { product_id, quantity: 1 },
    { product_id: items[0]!.product_id, quantity: 3 },
  ];
  // One of the two destinations is meant for the other purpose, and the cast lets both pass
  // through one object for either kind of request.
  const to = { purpose, department, to_warehouse_id } as { purpose: 'sales' };
  // The item ids are taken from the saved request and not from the one read before, since saving
  // may replace the items. The number N1 goes with the first line, which is the numbered piece
  // only as long as the items come back in the order asked.
  const saved = await shop.call('stockIssues.save', { id, ...to, from_warehouse_id, items: asked });
  const lines = saved.items.map((line) => ({ item_id: line.id, quantity: line.quantity_requested }));
  await shop.call('stockIssues.issue', { id, lines: [{ ...lines[0]!, serials: ['N1'] }, lines[1]!] });
};
/**
 * Signs without naming quantities, which the cases expect to cover what was issued in full.
 */
const signForAll: Act = (computer) =>
  computer.shop.call('stockIssues.receive', { id: newest(computer, 'stock_issues') });
/**
 * Signs for part of the newest item. Of 3 pieces issued, signing for 1 leaves 1 in the shop and 7
 * in the store, and 2 × 600 = 1200 is booked as lost.
 */
const signFor =
  (quantity: number): Act =>
  (computer) =>
    computer.shop.call('stockIssues.receive', {
      id: newest(computer, 'stock_issues'),
      lines: [{ item_id: newest(computer, 'stock_issue_items'), quantity }],
    });

/**
 * Brings goods back from either kind of issue. Two of three brought back on both computers would
 * make four, so the store may gain no more than the three it gave and ends at 10.
 */
const returnToStore =
  (quantity: number): Act =>
  (computer) =>
    computer.shop.call('stockIssues.returnToStore', {
      id: newest(computer, 'stock_issues'),
      lines: [{ item_id: newest(computer, 'stock_issue_items'), quantity }],
    });

/** 8 were counted of 10. */
const count: Act = async (computer) => {
  // The count is started and its figure saved, but not applied, so the stock is still 10 when the
  // two computers part.
  const product_ids = [(await computer.till.product()).id];
  const warehouse_id = computer.shop.warehouseId;
  const { id: count_id } = await computer.shop.call('inventory.startCount', {
    kind: 'cycle',
    warehouse_id,
    product_ids,
  });
  const items = [{ id: newest(computer, 'stock_count_items'), counted_quantity: 8 }];
  await computer.shop.call('inventory.saveCountItems', { count_id, items });
};
/**
 * Applied twice, a count must still mean 8 pieces. Taking off the difference of 2 a second time
 * would leave 6.
 */
const applyCount: Act = (computer) =>
  computer.shop.call('inventory.completeCount', { id: newest(computer, 'stock_counts') });

/** Five shirts of 2 m cloth each, which costs 1.00. */
const batch: Act = async ({ shop }) => {
  // There are 100 m of cloth, and five shirts at 2 m use 10 m, or 1000. Completing them adds 15
  // percent: 1000 + 150 makes 1150 for five shirts, or 230 each. With 90 m left, stock is worth
  // 9000 + 1150 = 10,150.
  const workshop = workshopOf(shop);
  const style = await workshop.style('Shirt');
  await workshop.bill(style, [[await workshop.material('Cloth', 100), 2]]);
  await workshop.plan(style, { M: 5 });
};
/**
 * Reads the batch anew for each step, since the steps before it change its stage, its cloth and
 * its sizes.
 */
const batchOf = (computer: Computer) =>
  computer.shop.call('production.batch', { id: newest(computer, 'production_batches') });
/**
 * This step takes the cloth off the shelf: after it 90 m are left. A batch that is cancelled
 * before its cloth was cut therefore loses nothing on that computer, while the one that cut has
 * 1000 to account for.
 */
const cut: Act = async (computer) => workshopOf(computer.shop).advance(await batchOf(computer), 'finishing');
/**
 * Without a count the batch is completed with the planned five pieces.
 */
const complete: Act = async (computer) => workshopOf(computer.shop).complete(await batchOf(computer));
/**
 * Moves cloth between shelf and batch. If both computers bring back 8 m of the 10 m used, the
 * shelf gets 10 m and not 16. If one of them then completes, its pieces hold only 2 m: 200 + 30 =
 * 230 in all, and the other 2 m come back later as -200 in account 5100.
 */
const moveCloth =
  (kind: 'issue' | 'return', quantity: number): Act =>
  async (computer) => {
    // A batch here has a single material, so the highest product id in its list is the cloth.
    const cloth = computer.till.value<number>('SELECT MAX(product_id) FROM batch_materials');
    return workshopOf(computer.shop).move(await batchOf(computer), kind, cloth, quantity);
  };
/**
 * Cancelling writes off the cloth that was cut. If the other computer completed the batch, the
 * pieces exist, so this loss must not stand beside them.
 */
const cancelBatch: Act = (computer) =>
  computer.shop.call('production.cancel', { id: newest(computer, 'production_batches'), reason: 'Flood' });

/** Five tubes of glue that nobody had counted in, and one other product. */
const oversale: Act = async ({ till }) => {
  // The permission is given on both computers, because the void on the other one also has to deal
  // with goods that were sold without being in stock.
  for (const { shop } of both) updateSettings(shop.ctx(), { pos: { allow_negative_stock: true } });
  // The glue starts at 0 and the tape at 10. Five tubes and three rolls at 1000 each make the 8000
  // that is paid. A void on each computer pays that out twice, so cash ends at 8000 - 16,000 =
  // -8000.
  const glue = await till.product({ track_batches: true, opening_stock: 0 });
  const tape = await till.product();
  await till.sell([till.line(glue, 5), till.line(tape, 3)], [till.pay('cash', 8000)]);
};
/**
 * The glue is found by its batch tracking, as the newest product is the tape. Two tubes found here
 * and a sale voided twice must leave 2 tubes and 10 tapes, or 12 × 600 = 7200.
 */
const findGlue =
  (quantity: number): Act =>
  ({ shop, till }) =>
    shop.call('inventory.adjust', {
      product_id: till.value<number>('SELECT id FROM products WHERE track_batches = 1'),
      warehouse_id: shop.warehouseId,
      quantity,
      reason: 'adjustment',
    });

/** 20 pillows in a store, in batches of 2 and 18, of which 5 are asked for elsewhere. */
const pillows =
  (
    ask: (
      computer: Computer,
      from_warehouse_id: number,
      item: { product_id: number; quantity: number },
    ) => unknown,
  ): Act =>
  async (computer) => {
    // Two batches of 2 and 18 are put in the store, and then `ask` requests 5 in its own way. Five
    // is more than the small batch holds, so the batches matter to what is taken. When 2 are lost
    // here before the goods go out, 20 - 2 - 5 = 13 must be left, whatever batches each computer
    // took from.
    const { shop, till } = computer;
    await shop.call('inventory.saveWarehouse', { code: 'STORE', name: 'Back store', purpose: 'store' });
    const warehouse_id = till.value<number>(`SELECT id FROM warehouses WHERE code = 'STORE'`);
    const { id: product_id } = await till.product({ track_batches: true, opening_stock: 0 });
    // The entries keep the order in which they are written, so the small batch is entered first.
    for (const [batch_no, quantity] of Object.entries({ OLD: 2, NEW: 18 }))
      await shop.call('products.saveBatch', { product_id, warehouse_id, batch_no, quantity });
    await ask(computer, warehouse_id, { product_id, quantity: 5 });
  };
/**
 * Asks for the pillows with a transfer to the shop, which has to be received there.
 */
const pillowsToShop = pillows(({ shop }, from_warehouse_id, item) =>
  shop.call('inventory.saveTransfer', {
    from_warehouse_id,
    to_warehouse_id: shop.warehouseId,
    items: [item],
  }),
);
/**
 * Asks for them with an issue to a department, which uses them up: 5 × 600 = 3000. Issuing has to
 * be switched on before the request is saved.
 */
const pillowsToLaundry = pillows(async ({ shop }, from_warehouse_id, item) => {
  await shop.call('settings.update', { stock_issuing: { enabled: true } });
  const to = { purpose: 'processing', department: 'Laundry' } as const;
  await shop.call('stockIssues.save', { ...to, from_warehouse_id, items: [item] });
});
/**
 * Both computers enter the same batch number with the same quantity. That has to be read as one
 * batch of 6, worth 3600, and not as 12 pieces.
 */
const enterBatch: Act = (computer) =>
  computer.shop.call('products.saveBatch', {
    ...{ product_id: newest(computer, 'products'), warehouse_id: computer.shop.warehouseId },
    ...{ batch_no: 'LOT-7', quantity: 6 },
  });
/**
 * Product and warehouse are read without naming them, which works because a single product is
 * tracked in batches and its batches lie in one warehouse when this runs. Cloth rolls are batches
 * too, so the act serves for the dress as well.
 */
const loseTwo: Act = ({ shop, till }) =>
  shop.call('inventory.adjust', {
    product_id: till.value<number>('SELECT id FROM products WHERE track_batches = 1'),
    warehouse_id: till.value<number>('SELECT warehouse_id FROM product_batches'),
    quantity: 2,
    reason: 'damage',
  });

/** 12 m of cloth on rolls of 2 and 10, of which a dress takes 5. */
const dressFromRolls: Act = async ({ shop }) => {
  // The dress needs 5 m and the first roll has 2 m. Of 12 m, 2 are lost and 5 are cut, so 5 lie on
  // the shelf. Account 1200 still shows 5000, the worth of 10 m, because cut cloth counts as stock
  // until the dress is handed over or cancelled.
  const { order, cloth } = atelierOf(shop);
  const fabric = { fabric_product_id: await cloth('Silk', [2, 10]), fabric_qty: 5 };
  await order({ lines: [{ garment_type: 'Gown', unit_price: 10_000, ...fabric }] });
};
/**
 * Moving the order to sewing takes its cloth from the rolls. The dress was not made ready at
 * setup, so this is left for both computers to do.
 */
const cutDress: Act = ({ shop, till }) =>
  atelierOf(shop).scan(till.value('SELECT order_no FROM atelier_orders'), 'sewing');

/** One of three, whose cost nobody knows yet. */
const sellBox: Act = async ({ till }) => {
  // Three boxes open without a cost, so the first sale has no cost of goods either.
  const box = await till.product({ name: 'Box', cost_price: 0, opening_stock: 3, selling_price: 500 });
  await till.sell([till.line(box)], [till.pay('cash', 500)]);
};
/**
 * Gives the box its cost after one was sold. When the sale is voided on both, three boxes at 200
 * must be in stock for 600, including the one that was sold at no cost. Cash ends at 500 - 500 -
 * 500 = -500.
 */
const typeCost: Act = ({ shop, till }) =>
  shop.call('products.save', {
    ...{ id: till.value<number>(`SELECT id FROM products WHERE name = 'Box'`), name: 'Box' },
    ...{ cost_price: 200, selling_price: 500 },
  });

/** Ten tubes of glue, of which five were sold before. */
const deliverGlue: Act = async ({ shop, till }) => {
  // The delivery covers the five tubes that were sold before they existed. When that sale is
  // voided on the other computer, all ten have to lie in the delivered batch, and 10 × 600 = 6000
  // is owed to the supplier.
  const buyer = buyerOf(shop);
  const product_id = till.value<number>('SELECT id FROM products WHERE track_batches = 1');
  const order = await buyer.order([{ product_id, quantity: 10, unit_cost: 600 }], {
    warehouse_id: shop.warehouseId,
  });
  await buyer.receive(order, [{ quantity: 10, batch_no: 'G-1' }]);
};

/**
 * Joins steps into one act on one computer. They wait for each other because most look up the
 * newest record, which the step before may have made. No sync happens between them unless a step
 * asks for it.
 */
const andThen =
  (...steps: Act[]): Act =>
  async (computer) => {
    for (const step of steps) await step(computer);
  };

/** Another 2 m of the dress's cloth, which costs 5.00. */
const moreCloth: Act = (computer) =>
  computer.shop.call('atelier.issueMaterial', {
    order_id: newest(computer, 'atelier_orders'),
    product_id: computer.till.value<number>('SELECT MAX(product_id) FROM atelier_order_materials'),
    quantity: 2,
  });

/**
 * Takes cloth back from the dress. When both take back 3 of its 4 m, the shelf may gain 4 m and
 * must stop at 10.
 */
const clothBack =
  (quantity: number): Act =>
  (computer) =>
    computer.shop.call('atelier.issueMaterial', {
      order_id: newest(computer, 'atelier_orders'),
      product_id: computer.till.value<number>('SELECT MAX(product_id) FROM atelier_order_materials'),
      quantity,
      return: true,
    });

/** A press of 2.00 that is worth nothing after three months, at 0.67, 0.67 and 0.66. */
const press: Act = ({ shop }) =>
  shop.call('finance.addAsset', { name: 'Press', cost: 200, purchase_date: '2026-01-10', life_months: 3 });
/**
 * Writes off one month. The month is put behind a zero, so it has to have a single digit. The
 * first charge is 67, which leaves 133 of the 200.
 */
const charge =
  (month: number): Act =>
  ({ shop }) =>
    shop.call('finance.depreciate', { month: `2026-0${month}` });
/**
 * Changes the asset's own record without touching money. It is used to give one computer a later
 * edit that must not undo a month charged on the other.
 */
const readMeter: Act = (computer) =>
  computer.shop.call('equipment.hours', { asset_id: newest(computer, 'fixed_assets'), hours: 3 });
/**
 * Takes the asset out of the books for nothing, so what it is still worth becomes a cost. After
 * one month that is 133, and together with the 67 it gives 200. A month charged elsewhere may
 * change how this splits, but not the sum.
 */
const dispose: Act = (computer) =>
  computer.shop.call('finance.disposeAsset', { id: newest(computer, 'fixed_assets') });

/** 50.00 from the drawer, or from the safe. */
const expense =
  (from_drawer: boolean): Act =>
  ({ shop, till }) =>
    shop.call('expenses.save', { ...spent(till), amount: 5000, from_drawer });
/**
 * Gives the fields an expense cannot do without. The category is the one with the lowest id on
 * this computer.
 */
const spent = (till: Computer['till']) => ({
  category_id: till.value<number>('SELECT MIN(id) FROM expense_categories'),
  expense_date: today(),
});
/**
 * Saves over the newest expense, so the amount replaces the old one and does not add to it. The
 * drawer is not mentioned, and the case with a drawer expects it to have paid the corrected 8000.
 */
const correctExpense =
  (amount: number): Act =>
  (computer) =>
    computer.shop.call('expenses.save', {
      ...spent(computer.till),
      id: newest(computer, 'expenses'),
      amount,
      description: 'Diesel',
    });
/**
 * An expense that is deleted must cost nothing even if the other computer corrected it. Only if a
 * drawer paid it does the money stay gone, as 8000 in account 6100.
 */
const deleteExpense: Act = (computer) =>
  computer.shop.call('expenses.delete', { id: newest(computer, 'expenses') });

/** 50.00 for diesel. */
const requisition: Act = async (computer) => {
  // The manager submits the request and a call without that role approves it. Both steps are
  // needed before money can be spent on it.
  const { shop, till } = computer;
  const items = [{ category_id: spent(till).category_id, unit_amount: 5000 }];
  await shop.call('requisitions.save', { title: 'Diesel', submit: true, items }, { as: 'manager' });
  await shop.call('requisitions.decide', { id: newest(computer, 'expense_requisitions'), approve: true });
};
/**
 * Pays the request out of the drawer. When both computers pay 5000, both drawers are really short,
 * so cash shows -10,000. The request costs 5000 once, and the other 5000 goes to account 6100.
 */
const spendOfRequisition =
  (amount: number): Act =>
  (computer) =>
    computer.shop.call('expenses.save', {
      ...spent(computer.till),
      amount,
      from_drawer: true,
      requisition_id: newest(computer, 'expense_requisitions'),
    });
const spendRequisition = spendOfRequisition(5000);

const brokenPress: Act = async (computer) => {
  await press(computer);
  const asset_id = newest(computer, 'fixed_assets');
  await computer.shop.call('equipment.reportFault', { asset_id, fault: 'No power' });
};
/**
 * Closes the newest repair with its bill. Unlike money out of a drawer, a bill of 900 entered on
 * both computers leaves the bank once: 200 for the press and 900 make 1100.
 */
const payForRepair =
  (cost: number): Act =>
  (computer) =>
    computer.shop.call('equipment.updateRepair', {
      id: newest(computer, 'asset_repairs'),
      status: 'fixed',
      cost,
    });
const payRepair = payForRepair(900);

const servicedPress: Act = async (computer) => {
  await press(computer);
  const asset_id = newest(computer, 'fixed_assets');
  await computer.shop.call('equipment.saveSchedule', { asset_id, task: 'New belt', interval_days: 90 });
};
/**
 * Logs a service with its bill of 500. Logged on both computers it is one service, so the bank
 * pays 200 + 500 = 700.
 */
const logService: Act = (computer) =>
  computer.shop.call('equipment.logService', {
    maintenance_id: newest(computer, 'asset_maintenance'),
    cost: 500,
  });

/** 50.00 for the rent. */
const cheque: Act = async ({ shop }) => {
  // The cheque needs the account it is drawn on, so that is saved first. Writing the cheque down
  // does not yet move money from the bank; clearing it does.
  const { id: bank_account_id } = await shop.call('cheques.saveBankAccount', { name: 'Current account' });
  const rent = { purpose: 'other', party_name: 'Landlord', cheque_no: '12', amount: 5000 } as const;
  await shop.call('cheques.record', { direction: 'issued', ...rent, bank_account_id });
};
/**
 * This is the stronger of the two outcomes: a cheque that was paid on one computer counts as paid,
 * even if it was reported as bounced on the other, and later.
 */
const clearCheque: Act = (computer) =>
  computer.shop.call('cheques.clear', { id: newest(computer, 'cheques') });
const bounceCheque: Act = (computer) =>
  computer.shop.call('cheques.bounce', { id: newest(computer, 'cheques'), reason: 'No funds' });

/**
 * The loan is paid from the bank, so noting it on both computers is one payment of 5000 and the
 * cashier owes 5000.
 */
const lend: Act = ({ shop, till }) =>
  shop.call('workforce.addAdjustment', {
    ...{ user_id: till.personId('cashier'), kind: 'loan', reason: 'School fees' },
    ...{ amount: 5000, installment: 1000, paid_from: 'bank' },
  });
/**
 * Pays the whole loan back at once. Recorded twice it must still leave nothing owed, and not a
 * debt of the shop to the cashier.
 */
const payBack: Act = (computer) =>
  computer.shop.call('workforce.recordRepayment', {
    ...{ id: newest(computer, 'payroll_adjustments'), amount: 5000, paid_into: 'bank' },
  });

/**
 * A deposit that only one computer knows of. It differs in size from the first one, so the totals
 * show which deposits were counted.
 */
const anotherDeposit: Act = (computer) => takeDeposit(computer, 'repair_job', 300);
const sellCard: Act = ({ shop }) => shop.call('giftcards.issue', { amount: 1000, paid: 'cash' });
/**
 * Cancels the card without paying, so what was paid for it would be earned by the shop. Where the
 * other computer paid it back in cash, nothing may be left as earned.
 */
const voidCard: Act = (computer) =>
  computer.shop.call('giftcards.void', { id: newest(computer, 'gift_cards'), reason: 'Lost' });
/**
 * Pays the 1000 back from the drawer. On both computers that is 1000 - 2000 = -1000 in cash, and
 * the second payment becomes a cost of 1000.
 */
const payCardBack: Act = (computer) =>
  computer.shop.call('giftcards.void', {
    id: newest(computer, 'gift_cards'),
    reason: 'Not wanted',
    paid_back: 'cash',
  });
const repairWithDeposit: Act = async (computer) => {
  await repair(computer);
  await takeDeposit(computer, 'repair_job', 1000);
};

/** It was cancelled here and handed over there, whose sale was voided: the deposit is held once more. */
const openedAgain: Act = async (computer) => {
  // The settling in between matters: both must know the repair before it ends in two ways, and
  // both must know of the handover before its sale is voided. The last void is not settled here,
  // as the test does that before it runs its own acts.
  await repairWithDeposit(computer);
  await apart.business.settle();
  await cancelRepair(both[0]);
  await handOver(both[1], 'repair_job');
  await apart.business.settle();
  await voidSale(both[1]);
};

/**
 * `stock` lists the quantities that are not zero, by product and then by warehouse, so a place
 * that is empty has no entry. `ledger` has the balances by account, debit less credit, without
 * those that are zero.
 */
type Books = { stock: number[]; ledger: Record<string, number> };

/** `hereLast` is for what follows the later act: the books when that was the first of the two. */
const cases: [string, Books & { before: Act; acts: [Act, Act]; hereLast?: Books }][] = [
  [
    'a dress cancelled twice loses its cloth once',
    {
      before: dress,
      acts: [cancelDress('none'), cancelDress('none')],
      stock: [6],
      ledger: { 1000: 1000, 1200: 3000, 3000: -5000, 4300: -1000, 5100: 2000 },
    },
  ],
  [
    'a dress cancelled twice for store credit gives one gift card',
    {
      before: dress,
      acts: [cancelDress('store_credit'), cancelDress('store_credit')],
      stock: [6],
      ledger: { 1000: 1000, 1200: 3000, 2350: -1000, 3000: -5000, 5100: 2000 },
    },
  ],
  [
    'a dress cancelled here for store credit and there for cash has cost the shop the one of them',
    {
      before: dress,
      acts: [cancelDress('store_credit'), cancelDress('cash')],
      stock: [6],
      ledger: { 1200: 3000, 2350: -1000, 3000: -5000, 4300: 1000, 5100: 2000 },
    },
  ],
  [
    'a dress cancelled here for store credit and there for nothing has its gift card',
    {
      before: dress,
      acts: [cancelDress('store_credit'), cancelDress('none')],
      stock: [6],
      ledger: { 1000: 1000, 1200: 3000, 2350: -1000, 3000: -5000, 5100: 2000 },
    },
  ],
  [
    'cloth issued here for a dress that was handed over there is part of its cost',
    {
      before: dress,
      acts: [moreCloth, handDressOver],
      stock: [4],
      ledger: { 1000: 10_000, 1200: 2000, 3000: -5000, 4000: -10_000, 5000: 3000 },
    },
  ],
  [
    'a dress handed over twice costs its cloth once',
    {
      before: dress,
      acts: [handDressOver, handDressOver],
      stock: [6],
      ledger: { 1000: 19_000, 1100: 1000, 1200: 3000, 3000: -5000, 4000: -20_000, 5000: 2000 },
    },
  ],
  [
    'a dress cancelled here and handed over there costs its cloth once',
    {
      before: dress,
      acts: [cancelDress('none'), handDressOver],
      stock: [6],
      ledger: { 1000: 10_000, 1200: 3000, 3000: -5000, 4000: -10_000, 5000: 2000 },
    },
  ],
  [
    'a repair cancelled here and handed over there has its parts',
    {
      before: repair,
      acts: [cancelRepair, (there) => handOver(there, 'repair_job')],
      stock: [8],
      ledger: { 1000: 5000, 1200: 4800, 3000: -6000, 4000: -5000, 5000: 1200 },
    },
  ],
  [
    'a part taken off a repair here and brought back from it there is on the shelf once',
    {
      before: repair,
      acts: [
        (here) => here.shop.call('repair.removePart', { part_id: newest(here, 'repair_job_parts') }),
        async (there) => {
          // The repair brings in 5000, and its two parts go back for 2000, so 3000 stays. Taking
          // the part off on the other computer puts the same two pieces back, and the shelf must
          // show 10 and not 12.
          const sold = await handOver(there, 'repair_job');
          await there.till.refund(sold, [0, 2]);
        },
      ],
      stock: [10],
      ledger: { 1000: 3000, 1200: 6000, 3000: -6000, 4000: -3000 },
    },
  ],
  [
    'a repair cancelled here and handed over there has its parts, but for the one that came back',
    {
      before: repair,
      acts: [
        cancelRepair,
        async (there) => {
          // The cancelled repair did go out with its parts, so 8 are left. One of them is returned
          // for 1000, which gives 9 on the shelf and 4000 in cash.
          const sold = await handOver(there, 'repair_job');
          await there.till.refund(sold, [0, 1]);
        },
      ],
      stock: [9],
      ledger: { 1000: 4000, 1200: 5400, 3000: -6000, 4000: -4000, 5000: 600 },
    },
  ],
  [
    'a repair cancelled twice keeps both deposits, of which only one computer knew the second',
    {
      before: repairWithDeposit,
      acts: [andThen(anotherDeposit, cancelRepair), cancelRepair],
      stock: [10],
      ledger: { 1000: 1300, 1200: 6000, 3000: -6000, 4300: -1300 },
    },
  ],
  [
    'a repair cancelled twice, after a handover had opened it again, keeps its deposit once',
    {
      before: openedAgain,
      acts: [cancelRepair, cancelRepair],
      stock: [10],
      ledger: { 1000: 1000, 1200: 6000, 3000: -6000, 4300: -1000 },
    },
  ],
  [
    'a repair cancelled twice for cash has cost the shop the deposit that was paid out twice',
    {
      before: repairWithDeposit,
      acts: [andThen(anotherDeposit, cancelRepairForCash), cancelRepairForCash],
      stock: [10],
      ledger: { 1000: -1000, 1200: 6000, 3000: -6000, 6100: 1000 },
    },
  ],
  [
    'a gift card cancelled twice for cash has cost the shop what was paid out twice',
    { before: sellCard, acts: [payCardBack, payCardBack], stock: [], ledger: { 1000: -1000, 6100: 1000 } },
  ],
  [
    'a gift card cancelled for cash here and for nothing there has earned nothing',
    { before: sellCard, acts: [payCardBack, voidCard], stock: [], ledger: {} },
  ],
  [
    'a part fitted here goes back to the shelf when the repair was cancelled there',
    {
      before: repair,
      acts: [
        (here) =>
          here.shop.call('repair.addPart', {
            job_id: newest(here, 'repair_jobs'),
            product_id: newest(here, 'products'),
            quantity: 1,
          }),
        cancelRepair,
      ],
      stock: [10],
      ledger: { 1200: 6000, 3000: -6000 },
    },
  ],
  [
    'a transfer carried out twice moves its goods once',
    {
      before: transfer,
      acts: [andThen(dispatch, receive(2)), andThen(dispatch, receive(2))],
      stock: [8, 2],
      ledger: { 1200: 6000, 3000: -6000 },
    },
  ],
  [
    'a transfer sent here with more than there moves all of it once',
    {
      before: transfer,
      acts: [andThen(dispatchWithMore, receiveAll), andThen(dispatch, receiveAll)],
      stock: [8, 2, 9, 1],
      ledger: { 1200: 12_000, 3000: -12_000 },
    },
  ],
  [
    'what was sent here for a transfer that there was received without it is lost',
    {
      before: transfer,
      acts: [dispatchWithMore, andThen(dispatch, receiveAll)],
      stock: [8, 2, 9],
      ledger: { 1200: 11_400, 3000: -12_000, 5100: 600 },
    },
  ],
  [
    'a transfer received short here and in full there follows the later receipt',
    {
      before: andThen(transfer, dispatch),
      acts: [receive(1), receive(2)],
      stock: [8, 2],
      ledger: { 1200: 6000, 3000: -6000 },
      hereLast: { stock: [8, 1], ledger: { 1200: 5400, 3000: -6000, 5100: 600 } },
    },
  ],
  [
    'goods handed to a department twice leave the store once',
    {
      before: issue(false),
      acts: [handOut, handOut],
      stock: [7],
      ledger: { 1200: 4200, 3000: -6000, 5400: 1800 },
    },
  ],
  [
    'an issue that arrived short here and in full there follows the later receipt',
    {
      before: andThen(issue(true), handOut),
      acts: [signFor(1), signFor(3)],
      stock: [3, 7],
      ledger: { 1200: 6000, 3000: -6000 },
      hereLast: { stock: [1, 7], ledger: { 1200: 4800, 3000: -6000, 5100: 1200 } },
    },
  ],
  [
    'goods handed to a department here, and some of them there, are used up once',
    {
      before: issue(false),
      acts: [handOutWithMore, handOut],
      stock: [7, 9],
      ledger: { 1200: 9600, 3000: -12_000, 5400: 2400 },
    },
  ],
  [
    'goods issued here, and some of them there, all arrive once',
    {
      before: issue(true),
      acts: [andThen(handOutWithMore, signForAll), andThen(handOut, signForAll)],
      stock: [3, 7, 1, 9],
      ledger: { 1200: 12_000, 3000: -12_000 },
    },
  ],
  [
    'what was issued here besides what arrived there is lost',
    {
      before: issue(true),
      acts: [handOutWithMore, andThen(handOut, signForAll)],
      stock: [3, 7, 9],
      ledger: { 1200: 11_400, 3000: -12_000, 5100: 600 },
    },
  ],
  [
    'a count applied twice sets the stock to what was counted',
    {
      before: count,
      acts: [applyCount, applyCount],
      stock: [8],
      ledger: { 1200: 4800, 3000: -6000, 5100: 1200 },
    },
  ],
  [
    'a batch cut and completed twice uses its cloth and makes its pieces once',
    {
      before: batch,
      acts: [andThen(cut, complete), andThen(cut, complete)],
      stock: [5, 90],
      ledger: { 1200: 10_150, 3000: -10_000, 5200: -150 },
    },
  ],
  [
    'a batch cancelled here and completed there has lost nothing',
    {
      before: andThen(batch, cut),
      acts: [cancelBatch, complete],
      stock: [5, 90],
      ledger: { 1200: 10_150, 3000: -10_000, 5200: -150 },
    },
  ],
  [
    'cloth issued here to a batch that was completed there is lost',
    {
      before: andThen(batch, cut),
      acts: [moveCloth('issue', 3), complete],
      stock: [5, 87],
      ledger: { 1200: 9850, 3000: -10_000, 5100: 300, 5200: -150 },
    },
  ],
  [
    'cloth brought back there from a batch that was completed here is in stock again',
    {
      before: andThen(batch, cut),
      acts: [complete, moveCloth('return', 2)],
      stock: [5, 92],
      ledger: { 1200: 10_350, 3000: -10_000, 5100: -200, 5200: -150 },
    },
  ],
  [
    'cloth that both brought back from a batch is on the shelf once',
    {
      before: andThen(batch, cut),
      acts: [moveCloth('return', 8), moveCloth('return', 8)],
      stock: [100],
      ledger: { 1200: 10_000, 3000: -10_000 },
    },
  ],
  [
    'cloth that both brought back from a batch which one of them completed is on the shelf once',
    {
      before: andThen(batch, cut),
      acts: [moveCloth('return', 8), andThen(moveCloth('return', 8), complete)],
      stock: [5, 100],
      ledger: { 1200: 10_230, 3000: -10_000, 5100: -200, 5200: -30 },
    },
  ],
  [
    'parts of a repair that both took back are on the shelf once',
    {
      before: soldParts,
      acts: [bringBackParts(2), bringBackParts(4)],
      stock: [10],
      ledger: { 1000: 2000, 1200: 6000, 3000: -6000, 4000: -2000 },
    },
  ],
  [
    'pieces that a partner sent back are on the shelf once, though both computers reported them',
    {
      before: consign,
      acts: [reportBack(4), reportBack(4)],
      stock: [10],
      ledger: { 1200: 6000, 3000: -6000 },
    },
  ],
  [
    'goods that both brought back to the store are there once',
    {
      before: andThen(issue(true), handOut, signForAll),
      acts: [returnToStore(2), returnToStore(2)],
      stock: [10],
      ledger: { 1200: 6000, 3000: -6000 },
    },
  ],
  [
    'goods that a department gave back on both are in the store once',
    {
      before: andThen(issue(false), handOut),
      acts: [returnToStore(2), returnToStore(2)],
      stock: [10],
      ledger: { 1200: 6000, 3000: -6000 },
    },
  ],
  [
    'cloth that both took back from a dress is on the shelf once',
    {
      before: unpaidDress,
      acts: [clothBack(3), clothBack(3)],
      stock: [10],
      ledger: { 1200: 5000, 3000: -5000 },
    },
  ],
  [
    'cloth cut here for a batch that was cancelled there is lost',
    {
      before: batch,
      acts: [cut, cancelBatch],
      stock: [90],
      ledger: { 1200: 9000, 3000: -10_000, 5100: 1000 },
    },
  ],
  [
    'a sale voided twice puts back once what was oversold, though some of it was found here meanwhile',
    {
      before: oversale,
      acts: [andThen(findGlue(2), voidSale), voidSale],
      stock: [2, 10],
      ledger: { 1000: -8000, 1200: 7200, 3000: -7200, 6100: 8000 },
    },
  ],
  [
    'goods in batches that two computers sent to another warehouse left once, though two were lost here',
    {
      before: pillowsToShop,
      acts: [andThen(loseTwo, dispatch), andThen(dispatch, receive(5))],
      stock: [5, 13],
      ledger: { 1200: 10_800, 3000: -12_000, 5100: 1200 },
    },
  ],
  [
    'goods in batches that two computers handed to a department left once, though two were lost here',
    {
      before: pillowsToLaundry,
      acts: [andThen(loseTwo, handOut), handOut],
      stock: [13],
      ledger: { 1200: 7800, 3000: -12_000, 5100: 1200, 5400: 3000 },
    },
  ],
  [
    'cloth that two computers cut for one dress left its rolls once, though two metres were lost here',
    {
      before: dressFromRolls,
      acts: [andThen(loseTwo, cutDress), cutDress],
      stock: [5],
      ledger: { 1200: 5000, 3000: -6000, 5100: 1000 },
    },
  ],
  [
    'goods delivered here lie in their batch, with those whose sale was voided there',
    {
      before: oversale,
      acts: [deliverGlue, voidSale],
      stock: [10, 10],
      ledger: { 1200: 12_000, 2000: -6000, 3000: -6000 },
    },
  ],
  [
    'a month charged here stays charged, though the asset was edited there',
    {
      before: press,
      acts: [charge(2), readMeter],
      stock: [],
      ledger: { 1010: -200, 1500: 200, 1510: -67, 6200: 67 },
    },
  ],
  [
    'an asset disposed of here while a month was charged there has cost its price',
    {
      before: andThen(press, charge(2)),
      acts: [dispose, charge(3)],
      stock: [],
      ledger: { 1010: -200, 6200: 200 },
    },
  ],
  [
    'an asset disposed of twice, once with another month, has cost its price',
    {
      before: andThen(press, charge(2)),
      acts: [dispose, andThen(charge(3), dispose)],
      stock: [],
      ledger: { 1010: -200, 6200: 200 },
    },
  ],
  ...[5000, 8000].map((amount): (typeof cases)[number] => [
    `an expense that was deleted there has cost nothing, though it was corrected to ${amount} here`,
    { before: expense(false), acts: [correctExpense(amount), deleteExpense], stock: [], ledger: {} },
  ]),
  [
    'a sale voided twice earned nothing, though only one computer knew by then what its goods cost',
    {
      before: sellBox,
      acts: [andThen(typeCost, voidSale), voidSale],
      stock: [3],
      ledger: { 1000: -500, 1200: 600, 3000: -600, 6100: 500 },
    },
  ],
  [
    'an expense that was deleted there leaves the drawer that paid it short of what it was corrected to here',
    {
      before: expense(true),
      acts: [correctExpense(8000), deleteExpense],
      stock: [],
      ledger: { 1000: -8000, 6100: 8000 },
    },
  ],
  [
    'the money of an expense that was deleted twice is back in its drawer',
    { before: expense(true), acts: [deleteExpense, deleteExpense], stock: [], ledger: {} },
  ],
  [
    'an expense that was corrected twice here and once there costs what the later correction says',
    {
      before: expense(false),
      acts: [andThen(correctExpense(8000), correctExpense(7000)), correctExpense(9000)],
      stock: [],
      ledger: { 1000: -9000, 6201: 9000 },
      hereLast: { stock: [], ledger: { 1000: -7000, 6201: 7000 } },
    },
  ],
  [
    'a requisition that was spent out of two drawers has cost its amount, and one drawer is short',
    {
      before: requisition,
      acts: [spendRequisition, spendRequisition],
      stock: [],
      ledger: { 1000: -10_000, 6100: 5000, 6201: 5000 },
      hereLast: { stock: [], ledger: { 1000: -10_000, 6100: 5000, 6202: 5000 } },
    },
  ],
  [
    'the repair of a machine that was paid twice has cost its bill',
    {
      before: brokenPress,
      acts: [payRepair, payRepair],
      stock: [],
      ledger: { 1010: -1100, 1500: 200, 6207: 900 },
      hereLast: { stock: [], ledger: { 1010: -1100, 1500: 200, 6208: 900 } },
    },
  ],
  [
    'the service of a machine that was logged twice has cost its bill',
    {
      before: servicedPress,
      acts: [logService, logService],
      stock: [],
      ledger: { 1010: -700, 1500: 200, 6207: 500 },
      hereLast: { stock: [], ledger: { 1010: -700, 1500: 200, 6208: 500 } },
    },
  ],
  [
    'a machine that both computers registered was bought once',
    { before: async () => {}, acts: [press, press], stock: [], ledger: { 1010: -200, 1500: 200 } },
  ],
  [
    'a batch that both computers entered is in stock once',
    {
      // The product is made in the setup so that both computers know it before each enters the
      // batch. It opens with nothing, so the stock that is found comes from the batch alone.
      before: ({ till }) => till.product({ track_batches: true, opening_stock: 0 }),
      acts: [enterBatch, enterBatch],
      stock: [6],
      ledger: { 1200: 3600, 3000: -3600 },
    },
  ],
  [
    'a loan that both computers wrote down was paid out once',
    { before: async () => {}, acts: [lend, lend], stock: [], ledger: { 1010: -5000, 1300: 5000 } },
  ],
  [
    'a loan that came back, as both computers wrote down, is not owed',
    { before: lend, acts: [payBack, payBack], stock: [], ledger: {} },
  ],
  [
    'a cheque that was paid there has left the bank, though it was taken for bounced here',
    {
      before: cheque,
      acts: [bounceCheque, clearCheque],
      stock: [],
      ledger: { 1010: -5000, 6000: 5000 },
    },
  ],
];

// Each case runs twice, once with either computer first, so that no result may depend by chance on
// who acted earlier.
test.each(cases.flatMap(([name, one]) => [0, 1].map((first) => ({ name, first, ...one }))))(
  '$name ($first first)',
  async ({ before, acts, first, hereLast, ...hereFirst }) => {
    // The second set of books applies only when computer 1 acted first, so computer 0 was last.
    // Cases without one fall back to the books they give for both orders.
    const { stock, ledger } = (first === 1 && hereLast) || hereFirst;
    await before(both[0]);
    // Both computers have to know the setup before they part, otherwise the second act would find
    // no record to work on.
    await apart.business.settle();
    await inEitherOrder(first, acts);
    // Quantities are cast to whole numbers because SQLite writes a real 6 as 6.0 in JSON, while
    // `JSON.stringify` writes 6. No rows give `[]` and `{}`, which match the empty lists and
    // objects of the cases.
    const books = `SELECT ${LEDGER}, (SELECT json_group_array(CAST(quantity AS INTEGER) ORDER BY product_id, warehouse_id)
      FROM inventory_levels WHERE quantity <> 0) AS stock`;
    expect(await apart.afterSync(books)).toEqual({
      stock: JSON.stringify(stock),
      ledger: JSON.stringify(ledger),
    });
  },
);

test.each([
  { before: transfer, send: [dispatchWithMore, dispatch], receive: receiveAll },
  { before: issue(true), send: [handOutWithMore, handOut], receive: signForAll },
] as const)(
  'a numbered piece that only one computer knew of is on the shelf where it arrived ($#)',
  async ({ before, send, receive }) => {
    await before(both[0]);
    await apart.business.settle();
    // Only computer 0 knows the numbered piece when both send. The settling after it brings that
    // news to computer 1, which then receives everything.
    await inEitherOrder(0, send);
    await apart.business.settle();
    await receive(both[1]);
    // Joining on the warehouse of the number itself proves both facts at once. The source holds
    // nine such goods and the destination one, so `here` is 1 only if the number N1 moved to where
    // the piece arrived.
    const piece = `SELECT s.status, TOTAL(l.quantity) AS here FROM product_serials s JOIN inventory_levels l
      ON l.product_id = s.product_id AND l.warehouse_id = s.warehouse_id`;
    expect(await apart.afterSync(piece)).toEqual({ status: 'in_stock', here: 1 });
  },
);

test.each([
  { paid: 'requisition', before: requisition, pay: spendOfRequisition },
  { paid: 'repair', before: brokenPress, pay: payForRepair },
])('a $paid that was paid at different amounts is named on both computers', async ({ before, pay }) => {
  await before(both[0]);
  await apart.business.settle();
  // The amounts differ on purpose. Two bills of 900 and 800 cannot be taken for one that was
  // entered twice, so both stay and people are told.
  await inEitherOrder(0, [pay(900), pay(800)]);
  await apart.business.settle();
  for (const { shop, till } of both) {
    // Both expenses still count: 900 + 800 = 1700.
    expect(till.value('SELECT TOTAL(amount) FROM expenses WHERE deleted_at IS NULL')).toBe(1700);
    const { rows } = await shop.call('notifications.list', {});
    const titles = rows.flatMap(({ kind, title }) => (kind === 'expense_paid_twice' ? title : []));
    // Each computer must have exactly one such notice. The pattern remembers the first expense
    // number and refuses the same one in the second place, so the notice has to name two different
    // expenses.
    expect(titles).toEqual([expect.stringMatching(/^(EXP\S+) and (?!\1 )EXP\S+ pay for the same thing$/)]);
  }
});

/**
 * The date is fixed so that "same day" and "another day" in the table do not depend on when the
 * tests run.
 */
const TAXI = { expense_date: '2026-03-01', amount: 900, description: 'Taxi to the market' };
const spend =
  (more = {}): Act =>
  ({ shop, till }) => {
    // Ordering by name picks the same category on both computers even if its id differs between
    // them.
    const category_id = till.value<number>('SELECT id FROM expense_categories ORDER BY name');
    return shop.call('expenses.save', { ...TAXI, ...more, category_id });
  };
/**
 * A balanced entry that moves `debit` from the bank to cash. Only the amount varies, so the table
 * can compare equal entries with entries that share just the memo.
 */
const journal =
  (debit: number): Act =>
  ({ shop }) => {
    const lines = [
      { account: '1000', debit },
      { account: '1010', credit: debit },
    ];
    return shop.call('accounting.postManual', {
      memo: 'Cash from the bank',
      entry_date: '2026-03-01',
      lines,
    });
  };

// `told` counts the questions on both computers together, so 1 means that one is asked and not
// both. Another wording still counts as the same expense, while another day or amount does not.
// Two drawers that each paid are two payments, so nobody is asked.
test.each([
  { typed: 'same expense', acts: [spend(), spend({ description: 'Market, by taxi' })], told: 1 },
  {
    typed: 'same expense out of two drawers',
    acts: [spend({ from_drawer: true }), spend({ from_drawer: true })],
    told: 0,
  },
  { typed: 'same taxi on two days', acts: [spend(), spend({ expense_date: '2026-03-02' })], told: 0 },
  { typed: 'same journal entry', acts: [journal(500), journal(500)], told: 1 },
  { typed: 'same memo for other amounts', acts: [journal(500), journal(400)], told: 0 },
] as const)('people are asked whether the $typed was typed on both', async ({ acts, told }) => {
  // Entries by hand need the accounting module, so it is switched on for both computers before the
  // acts.
  for (const { shop } of both) updateSettings(shop.ctx(), { modules: { accounting: true } });
  await inEitherOrder(0, acts);
  await apart.business.settle();
  const titles = both.map(({ shop }) =>
    shop.db.prepare(`SELECT title FROM notifications WHERE dedupe_key LIKE 'entered-twice-%'`).all(),
  );
  expect(titles.flat()).toHaveLength(told);
  // With nothing told this loop has no turns. Otherwise the two names in the title must differ, as
  // one record cannot be a copy of itself.
  for (const { title } of titles.flat()) expect(title).toMatch(/^(\S+) and (?!\1 )\S+ say the same$/);
});

test('a month charged here reaches the others, though two edits here were both sent after a later one of theirs', async () => {
  const [here, there] = both;
  // The options object is shared with the cloud, so setting `network` on it changes how requests
  // are answered from then on. The working one is kept to be put back later.
  const { options } = apart.business.cloud.sync;
  const sound = options.network;
  await press(here);
  await apart.business.settle();
  await charge(2)(here);
  // The record is edited once more while its first edit gets lost on its way.
  options.network = async () => {
    // The replacement is set before anything is awaited. Further requests of this run then fail at
    // once, and the extra edit is made only during the first one.
    options.network = () => lost();
    await readMeter(here);
    // The request ends as a timeout, after which the sender cannot know whether its change
    // arrived. In fact it did not, so both edits have to be sent again.
    return lost();
  };
  await here.shop.app.sync.runOnce();
  options.network = sound;
  // The other computer edits the asset later but sends first. When the two older edits follow, the
  // month charged with them must still get through.
  await readMeter(there);
  await there.shop.app.sync.runOnce();
  expect(await apart.afterSync('SELECT month FROM asset_depreciation')).toEqual({ month: '2026-02' });
});

test('a budget that was removed here stays removed, though another computer had set it before', async () => {
  const setBudget = ({ shop, till }: Computer, amount: number) =>
    shop.call('finance.setBudget', { category_id: spent(till).category_id, month: '2026-03', amount });
  // The older figure is set on the other computer, and it is sent before the removal. Only the
  // time of each change, not its arrival, may decide which one stands.
  await setBudget(both[1], 300);
  await setBudget(both[0], 200);
  // An amount of 0 removes the budget. The query below sums with `TOTAL`, which gives 0 and not
  // null when no row is left.
  await setBudget(both[0], 0);
  await both[1].shop.app.sync.runOnce();
  expect(
    await apart.afterSync('SELECT TOTAL(amount) AS amount FROM expense_budgets WHERE deleted_at IS NULL'),
  ).toEqual({ amount: 0 });
});

test('an account and an expense category that were deleted here come back with what was posted to them there', async () => {
  const [{ shop }, there] = both;
  await shop.call('accounting.saveAccount', { code: '1020', name: 'Savings', type: 'asset' });
  await shop.call('expenses.saveCategory', { name: 'Guard dog' });
  await apart.business.settle();
  // Both computers know the account and the category before they are deleted here. The other one
  // then still posts to them in good faith, and money may not sit on an account or category that
  // is gone.
  await shop.call('accounting.deleteAccount', { id: newest(both[0], 'accounts') });
  await shop.call('expenses.deleteCategory', { id: newest(both[0], 'expense_categories') });
  await there.shop.call('finance.bank', { amount: 700, to: '1020' });
  const category_id = there.till.value<number>(`SELECT id FROM expense_categories WHERE name = 'Guard dog'`);
  await there.shop.call('expenses.save', { ...spent(there.till), category_id, amount: 300 });
  // The 700 moved and the 300 spent both leave cash, which gives -1000. The expectation checks
  // only the start of the ledger because the account of the new category follows after it.
  const found = `SELECT ${LEDGER}, (SELECT name FROM expense_categories WHERE id = category_id AND deleted_at IS NULL) AS category,
    (SELECT name FROM accounts WHERE code = '1020' AND deleted_at IS NULL) AS account FROM expenses`;
  expect(await apart.afterSync(found)).toEqual({
    ledger: expect.stringContaining('{"1000":-1000,"1020":700,'),
    category: 'Guard dog',
    account: 'Savings',
  });
});

test.each([
  { before: 'a new one here', deleted: false },
  { before: 'one that was deleted here', deleted: true },
])(
  'accounts that got one code on two computers stay apart: $before and another one there',
  async ({ deleted }) => {
    const [here, there] = both;
    const van = { code: '1530', name: 'Van', type: 'asset' } as const;
    const fees = { code: '1530', name: 'Legal fees', type: 'expense' } as const;
    // A deleted account has to be known to both first, so in that case the other computer creates
    // it, and this one deletes it and takes the code for something else. Otherwise each computer
    // simply creates its own.
    const [first, second] = deleted ? [there, here] : [here, there];
    await first.shop.call('accounting.saveAccount', van);
    if (deleted) {
      await apart.business.settle();
      await here.shop.call('accounting.deleteAccount', { id: newest(here, 'accounts') });
    }
    // In the deleted case the other computer has not heard of the deletion and still posts 900 to
    // its account. That money must not end up in the new account of the same code.
    await first.shop.call('finance.bank', { amount: 900, to: '1530' });
    await second.shop.call('accounting.saveAccount', fees);
    await second.shop.call('finance.bank', { amount: 20, to: '1530' });
    // The pattern also finds a code that begins with 1530, as two accounts cannot both go by one
    // code. Names and sums show that 900 and 20 were not mixed.
    const balances = `SELECT json_group_object(name, balance) AS balances FROM (SELECT a.name, SUM(debit - credit) AS balance
      FROM journal_lines l JOIN accounts a ON a.id = l.account_id WHERE a.code LIKE '1530%' AND deleted_at IS NULL
      GROUP BY a.id ORDER BY a.name)`;
    expect(await apart.afterSync(balances)).toEqual({ balances: '{"Legal fees":20,"Van":900}' });
  },
);

test('the accounts chosen for sales here and for the bank there are both posted to', async () => {
  const [here, there] = both;
  await here.shop.call('accounting.saveAccount', { code: '1040', name: 'Savings', type: 'asset' });
  await here.shop.call('accounting.saveAccount', { code: '4040', name: 'Shop sales', type: 'income' });
  await apart.business.settle();
  // Each computer changes one entry of the same mapping. Taking the mapping of either one as a
  // whole would lose the choice of the other.
  await here.shop.call('accounting.saveMapping', { mapping: { 4000: '4040' } });
  await there.shop.call('accounting.saveMapping', { mapping: { 1010: '1040' } });
  await apart.business.settle();
  for (const { shop } of both)
    expect((await shop.call('accounting.mapping')).mapping).toEqual({ 1010: '1040', 4000: '4040' });
});

test('a supplier who was removed here for good has what another computer paid them', async () => {
  const [{ shop }, there] = both;
  await shop.call('suppliers.save', { name: 'Mills' });
  await apart.business.settle();
  const id = newest(both[0], 'suppliers');
  // The supplier is removed in two steps, first deleted and then purged, so nothing of the record
  // is left here when the payment arrives.
  await shop.call('suppliers.delete', { id });
  await shop.call('records.purge', { entity: 'suppliers', id, reason: 'Entered by mistake' });
  await there.shop.call('suppliers.pay', { supplier_id: newest(there, 'suppliers'), amount: 500 });
  const found =
    'SELECT name, balance, amount FROM suppliers s JOIN supplier_payments p ON p.supplier_id = s.id';
  expect(await apart.afterSync(found)).toEqual({ name: 'Mills', balance: -500, amount: 500 });
  // The payment refers to a record that no longer exists here. It has to bring the supplier back
  // and must not leave the sync stuck on it.
  expect(shop.app.sync.status().blocked).toBeNull();
});

/**
 * Throws instead of returning, and `never` tells the type checker so. As a function declaration it
 * can be used by tests further up.
 */
function lost(): never {
  throw new Refusal(504, 'gateway_timeout');
}

test('voiding the sale of a dress takes back what was issued to it elsewhere meanwhile', async () => {
  await dress(both[0]);
  await apart.business.settle();
  await inEitherOrder(0, [moreCloth, handDressOver]);
  await apart.business.settle();
  // The void happens on the computer that did not sell. Its newest sale is the one that came over
  // by sync.
  await voidSale(both[0]);
  // The order holds all its cloth again.
  expect(await apart.afterSync(`SELECT ${LEDGER}`)).toEqual({
    ledger: JSON.stringify({ 1000: 1000, 1200: 5000, 2200: -1000, 3000: -5000 }),
  });
  // Sold again, the dress costs its whole 6 m: 2000 of the first cloth and 1000 of what was added.
  // The first row by falling id is this last sale.
  await handOver(both[0], 'atelier_order');
  expect(await apart.afterSync('SELECT cost_total FROM sales ORDER BY id DESC')).toEqual({
    cost_total: 3000,
  });
});

const returnSale: Act = async (computer) => {
  const { shop, till } = computer;
  // The sale is the one the order itself points to, not the newest. After a first undo the order
  // has to point to the other sale, so that running this again ends that one.
  const sale_id = till.value<number>('SELECT sale_id FROM atelier_orders');
  const { sale, items } = await shop.call('sales.get', { id: sale_id });
  await shop.call('sales.refund', {
    sale_id: sale.id,
    items: items.map(({ id, quantity }) => ({ sale_item_id: id, quantity })),
    reason: 'Does not fit',
    refund_method_id: till.methodId('cash'),
    authorized_by: till.personId('owner'),
  });
};
const voidOrderSale: Act = ({ till }) =>
  till.voidSale(till.value<number>('SELECT sale_id FROM atelier_orders'));

test.each(
  [0, 1].flatMap((on) => [
    { on, undone: 'voided', undo: voidOrderSale },
    { on, undone: 'returned', undo: returnSale },
  ]),
)(
  'a dress that was handed over twice costs its cloth until both sales are $undone (on computer $on)',
  async ({ on, undo }) => {
    // There is no deposit, so each of the two handovers is paid in full and neither sale leaves a
    // debt.
    await unpaidDress(both[0]);
    await apart.business.settle();
    await inEitherOrder(0, [handDressOver, handDressOver]);
    // `stock` and `cost` are the balances of the two accounts the cloth moves between. One undone
    // sale leaves them at 3000 and 2000, since the dress is still with the customer by the other.
    // After the second, all 5000 are back in stock and the order is open.
    const cost = `SELECT (SELECT status FROM atelier_orders) AS status, TOTAL(iif(posted_as = '1200', debit - credit, 0)) AS stock,
      TOTAL(iif(posted_as = '5000', debit - credit, 0)) AS cost FROM journal_lines`;
    const sold = { status: 'delivered', stock: 3000, cost: 2000 };
    expect(await apart.afterSync(cost)).toEqual(sold);
    await undo(both[on]!);
    expect(await apart.afterSync(cost)).toEqual(sold);
    await undo(both[on]!);
    expect(await apart.afterSync(cost)).toEqual({ status: 'open', stock: 5000, cost: 0 });
  },
);

test('a dress costs its cloth in the sale that stands, though another computer voided its own', async () => {
  await unpaidDress(both[0]);
  await apart.business.settle();
  // The void here pays back its own 10,000, so one sale is left. It has to carry the 2000 of
  // cloth, although the void had put that cloth back on the order here.
  await inEitherOrder(0, [andThen(handDressOver, voidSale), handDressOver]);
  expect(await apart.afterSync(`SELECT ${LEDGER}`)).toEqual({
    ledger: JSON.stringify({ 1000: 10_000, 1200: 3000, 3000: -5000, 4000: -10_000, 5000: 2000 }),
  });
});

test('the cost of a sale stays corrected, though another computer takes goods back that it sold', async () => {
  await unpaidDress(both[0]);
  const tea = await both[0].till.product();
  await apart.business.settle();
  // The other computer adds 2 m that the sale here knows nothing of, so the sale is first made
  // with cloth for 2000.
  await moreCloth(both[1]);
  const { shop, till } = both[0];
  const work = { kind: 'atelier_order', id: newest(both[0], 'atelier_orders'), part: 'balance' } as const;
  const { lines, due } = await shop.call('tradeWork.bill', work);
  // The dress and the tea go into one sale, with the tea as its last line, which is how it is
  // found for the refund below.
  await till.sell([...(lines as Line[]), till.line(tea)], [till.pay('cash', due + 1000)]);
  // The sale goes there with its first cost, while the cloth comes here.
  for (const one of [both[0], both[1], both[1], both[0]]) await one.shop.app.sync.runOnce();
  // At this point the sale may still have its first cost on this computer. Returning the tea
  // writes to the same sale, and that must not bring the old cost back: 3000 for the dress and 600
  // for the tea make 3600.
  const sold = await both[1].shop.call('sales.get', { id: newest(both[1], 'sales') });
  await both[1].shop.call('sales.refund', {
    sale_id: sold.sale.id,
    items: [{ sale_item_id: sold.items.at(-1)!.id, quantity: 1 }],
    reason: 'Not wanted',
    authorized_by: both[1].till.personId('owner'),
  });
  const cost = `SELECT cost_total, (SELECT MAX(cost_price) FROM sale_items WHERE source_kind IS NOT NULL) AS dress FROM sales`;
  expect(await apart.afterSync(cost)).toEqual({ cost_total: 3600, dress: 3000 });
});

test('material that both computers issued to a batch is part of what its pieces cost', async () => {
  await andThen(batch, cut)(both[0]);
  await apart.business.settle();
  // The two amounts differ and both were really used, so they add up: 10 + 3 + 4 = 17 m, or 1700.
  // With 15 percent more that is 1955 for five shirts, or 391 each. The 83 m left are worth 8300,
  // which makes 10,255 in stock.
  await inEitherOrder(0, [moveCloth('issue', 3), moveCloth('issue', 4)]);
  await apart.business.settle();
  await complete(both[1]);
  const books = `SELECT ${LEDGER}, (SELECT unit_cost FROM production_batches) AS unit_cost`;
  expect(await apart.afterSync(books)).toEqual({
    ledger: JSON.stringify({ 1200: 10_255, 3000: -10_000, 5200: -255 }),
    unit_cost: 391,
  });
});

test('store credit that both computers gave is one gift card, under the code that both printed', async () => {
  await dress(both[0]);
  await apart.business.settle();
  await inEitherOrder(0, [cancelDress('store_credit'), cancelDress('store_credit')]);
  // The codes are read before any sync. Both customers' slips must already show the same code, so
  // the computers have to arrive at it without asking each other.
  const printed = both.map(({ till }) => till.value<string>('SELECT code FROM gift_cards'));
  expect(printed[0]).toBe(printed[1]);
  const cards = 'SELECT code, balance, (SELECT COUNT(*) FROM gift_cards) AS cards FROM gift_cards';
  expect(await apart.afterSync(cards)).toEqual({ code: printed[0], balance: 1000, cards: 1 });

  // Both computers cancel the card. Its 1000 may be taken off once, so the balance is 0 and not
  // -1000.
  await inEitherOrder(
    1,
    [0, 1].map(
      () => (computer: Computer) =>
        computer.shop.call('giftcards.void', { id: newest(computer, 'gift_cards'), reason: 'Paid out' }),
    ) as [Act, Act],
  );
  expect(await apart.afterSync(cards)).toMatchObject({ balance: 0 });
});

test.each([0, 1])(
  'store credit that both computers gave is worth every deposit that one of them knew of (%i first)',
  async (first) => {
    await dress(both[0]);
    await apart.business.settle();
    // Only this computer knows the 700. The card has to be worth 1000 + 700 = 1700 even if the
    // other computer, which knew of 1000, cancelled last.
    await takeDeposit(both[0], 'atelier_order', 700);
    await inEitherOrder(first, [cancelDress('store_credit'), cancelDress('store_credit')]);
    const credit = `SELECT balance, initial_balance, (SELECT store_credit FROM atelier_orders) AS given, ${LEDGER} FROM gift_cards`;
    expect(await apart.afterSync(credit)).toEqual({
      ...{ balance: 1700, initial_balance: 1700, given: 1700 },
      ledger: JSON.stringify({ 1000: 1700, 1200: 3000, 2350: -1700, 3000: -5000, 5100: 2000 }),
    });
  },
);

const spendCard: Act = async ({ till }) => {
  // The product costs 1000, as much as the card is worth, so one sale uses it up. The code goes
  // along as the reference of the payment.
  const [code, product] = [till.value<string>('SELECT MAX(code) FROM gift_cards'), await till.product()];
  await till.sell([till.line(product)], [till.pay('gift_card', product.selling_price, { reference: code })]);
};

test.each([
  { act: 'spent', here: spendCard, there: 'spent', does: spendCard, status: 'spent' },
  { act: 'voided', here: voidCard, there: 'spent', does: spendCard, status: 'void' },
  {
    act: 'voided',
    here: voidCard,
    there: 'spent and voided',
    does: andThen(spendCard, voidCard),
    status: 'void',
  },
])('a gift card $act here and $there there is overdrawn, and pays for nothing more', async (one) => {
  const { code, balance } = await both[0].shop.call('giftcards.issue', { amount: 1000 });
  await apart.business.settle();
  // Each of the pairs takes 1000 off the card twice, by spending or by cancelling, so it ends at
  // 1000 - 2000 = -1000. Where one of them cancelled it, the card stays void.
  await inEitherOrder(0, [one.here, one.does]);
  const card = 'SELECT balance, status FROM gift_cards';
  expect(await apart.afterSync(card)).toEqual({ balance: -balance, status: one.status });
  // An overdrawn card must be refused on both computers, whatever its status says.
  for (const { shop } of both) await expect(shop.call('giftcards.check', { code })).rejects.toThrow();

  // The customer makes good for it.
  await voidSale(both[0]);
  expect(await apart.afterSync(card)).toEqual({ balance: 0, status: one.status });
});

test('a gift card paid back here, as the bank statement says, and cancelled there after some was spent, is worth nothing', async () => {
  await both[0].shop.call('giftcards.issue', { amount: 3000, paid: 'bank' });
  await apart.business.settle();
  // The other computer spends 1000 of the 3000 and then cancels the remaining 2000, while this one
  // pays back the full 3000.
  await spendCard(both[1]);
  await voidCard(both[1]);
  const { shop } = both[0];
  await shop.call('giftcards.void', {
    id: newest(both[0], 'gift_cards'),
    reason: 'Not wanted',
    paid_back: 'bank',
  });
  // Paid in and paid back through the bank, the card leaves two lines that cancel out, so the
  // statement balance is 0. Both are marked as seen on the statement before the other computer's
  // news arrives.
  const { lines } = await shop.call('finance.unreconciled', { account_code: '1010' });
  await shop.call('finance.reconcile', {
    ...{ account_code: '1010', line_ids: lines.map(({ id }) => id) },
    ...{ statement_date: today(), statement_balance: 0 },
  });
  expect(await apart.afterSync('SELECT balance, status FROM gift_cards')).toEqual({
    balance: 0,
    status: 'void',
  });
});

/**
 * Only kinds of work that take deposits and can be cancelled are used. That is why the tests below
 * may call `cancel` without checking that it exists.
 */
const WITH_DEPOSITS = TRADE_CASES.filter(({ deposits, cancel }) => deposits && cancel);

test.each(
  WITH_DEPOSITS.flatMap((trade) =>
    [true, false].flatMap((refund) => [0, 1].map((first) => ({ ...trade, refund, first }))),
  ),
)(
  'the deposit of a $kind that was voided here while the work was cancelled there is given back once (refund: $refund, $first first)',
  async ({ kind, create, cancel, refund, first }) => {
    await create(both[0].shop, await both[0].till.customer());
    // Both computers know this deposit before one voids it and the other cancels the work. Both
    // act on the same 1000.
    await takeDeposit(both[0], kind, 1000);
    await apart.business.settle();
    await inEitherOrder(first, [
      voidDeposit,
      (there) => cancel!(there.shop, newest(there, `${kind}s`), refund),
    ]);
    // Stock and its opening entry are left out because each kind of work uses other goods. What
    // remains is the money of the deposit.
    const money = `SELECT json_group_object(posted_as, balance) AS ledger FROM (SELECT posted_as,
      SUM(debit - credit) AS balance FROM journal_lines WHERE posted_as NOT IN ('1200', '3000') GROUP BY 1 HAVING balance <> 0)`;
    // Both drawers paid it out, and one of them in vain.
    const ledger = refund ? { 1000: -1000, 6100: 1000 } : {};
    // With a refund both drawers pay: 1000 - 1000 - 1000 = -1000, and the second payment is a
    // cost. Without one, only the void pays it out, so nothing may be left as kept by the shop.
    expect(await apart.afterSync(money)).toEqual({ ledger: JSON.stringify(ledger) });
  },
);

test.each(
  WITH_DEPOSITS.flatMap((trade) => ['cancelled', 'handed over'].map((ended) => ({ ...trade, ended }))),
)(
  'a deposit taken here on a $kind that was $ended there can be given back',
  async ({ kind, create, cancel, ended }) => {
    await create(both[0].shop, await both[0].till.customer());
    await takeDeposit(both[0], kind, 1000);
    await apart.business.settle();
    // The new deposit of 300 is taken while the work is ending elsewhere, so no later bill will
    // use it up.
    await inEitherOrder(0, [
      (here) => takeDeposit(here, kind, 300),
      (there) =>
        ended === 'cancelled' ? cancel!(there.shop, newest(there, `${kind}s`), true) : handOver(there, kind),
    ]);
    // The first deposit is settled by the cancellation or the handover, so what is still held is
    // the 300 alone.
    const held = `SELECT -TOTAL(debit - credit) AS held, (SELECT TOTAL(balance_due) FROM atelier_orders) AS due
      FROM journal_lines WHERE posted_as = '2200'`;
    expect(await apart.afterSync(held)).toEqual({ held: 300, due: 0 });
    const receipts = await both[0].shop.call('deposits.forWork', { kind, id: newest(both[0], `${kind}s`) });
    expect(receipts.map(({ total, left_over }) => [total, left_over])).toEqual([
      [1000, false],
      [300, true],
    ]);
    for (const { shop } of both) {
      // The report is made on both computers, and each must show exactly one notice for the
      // deposit that was left over.
      reportLeftDeposits(shop.ctx());
      const { rows } = await shop.call('notifications.list', {});
      expect(rows.filter((row) => row.kind === 'deposit_left_over')).toHaveLength(1);
    }
    // The newest receipt is the one of 300, which is the one that can still be given back.
    await voidDeposit(both[0]);
    expect(await apart.afterSync(held)).toEqual({ held: 0, due: 0 });
  },
);

/** What is left of the first lines of the last sale. */
const takeBack =
  (lines = 99): Act =>
  async (computer) => {
    const { shop, till } = computer;
    const sale_id = newest(computer, 'sales');
    // The quantities returned so far are subtracted and finished lines are left out, so a second
    // call goes on where the first one stopped. The order by id decides which lines are the first.
    const items = shop.db
      .prepare<{ sale_item_id: number; quantity: number }>(
        `SELECT id AS sale_item_id, quantity - returned_quantity AS quantity FROM sale_items
         WHERE sale_id = ? AND quantity > returned_quantity ORDER BY id LIMIT ?`,
      )
      .all(sale_id, lines);
    const authorized_by = till.personId('owner');
    await shop.call('sales.refund', { sale_id, items, reason: 'Not wanted', authorized_by });
  };
const handRepairOver: Act = (computer) => handOver(computer, 'repair_job');

/** A repair of 50.00 with a deposit of 25.00. A return of its labour, which costs 30.00, pays some of that back. */
const halfPaidRepair: Act = async (computer) => {
  // The deposit of 2500 leaves 2500 to pay at the handover. A return of the labour gives back
  // 3000, which is 500 more than was paid then, so 500 come out of the deposit and 2000 are left
  // of it.
  await repair(computer);
  await takeDeposit(computer, 'repair_job', 2500);
};
const soldRepair = andThen(halfPaidRepair, handRepairOver);

/**
 * `held` is what the customer must still have with the shop. A return in parts has paid out 500 of
 * the 2500, so 2000 are left even if the other computer returned the whole sale. Once the deposit
 * was given back or kept, nothing is left. In the last case the second handover uses 2500 of 2800,
 * which leaves 300.
 */
const undone: { name: string; before: Act; acts: [Act, Act]; held: number }[] = [
  {
    name: 'returned whole here and in parts there',
    before: soldRepair,
    acts: [takeBack(), andThen(takeBack(1), takeBack())],
    held: 2000,
  },
  {
    name: 'voided here and returned in parts there',
    before: soldRepair,
    acts: [voidSale, andThen(takeBack(1), takeBack())],
    held: 2000,
  },
  {
    name: 'returned here, where its deposit was given back, and returned in part there',
    before: soldRepair,
    acts: [andThen(takeBack(), voidDeposit), takeBack(1)],
    held: 0,
  },
  {
    name: 'voided here, where its deposit was given back, and returned in part there',
    before: soldRepair,
    acts: [andThen(voidSale, voidDeposit), takeBack(1)],
    held: 0,
  },
  {
    name: 'returned and cancelled here, and returned in parts there',
    before: soldRepair,
    acts: [andThen(takeBack(), cancelRepair), andThen(takeBack(1), takeBack())],
    held: 0,
  },
  {
    name: 'handed over on both, and returned here with another deposit',
    before: halfPaidRepair,
    acts: [
      andThen((here) => takeDeposit(here, 'repair_job', 300), handRepairOver, takeBack()),
      handRepairOver,
    ],
    held: 300,
  },
];

test.each(undone.flatMap((one) => [0, 1].map((first) => ({ ...one, first }))))(
  'the customer deposits hold what is left of that of a repair that was $name ($first first)',
  async ({ before, acts, first, held }) => {
    await before(both[0]);
    await apart.business.settle();
    await inEitherOrder(first, acts);
    // Held deposits are a debt, so they are summed as credit less debit. The second figure makes
    // sure that no sale is left with something owing once the deposits were moved about.
    const deposits = `SELECT TOTAL(credit - debit) AS held, (SELECT TOTAL(balance_due) FROM sales) AS owed
      FROM journal_lines WHERE posted_as = '2200'`;
    expect(await apart.afterSync(deposits)).toEqual({ held, owed: 0 });
  },
);

test('a deposit that went back with a voided sale is not owed, though news of both arrives in two transactions', async () => {
  await soldRepair(both[0]);
  await apart.business.settle();
  // Changes are applied 40 at a time, customers first.
  for (let i = 0; i < 38; i++) await both[1].till.customer({ name: `Customer ${i}` });
  // The 38 new customers take up most of the first 40 changes, so the news of the voided sale and
  // of the voided deposit is applied in separate transactions.
  await andThen(voidSale, voidDeposit)(both[1]);
  await takeBack(1)(both[0]);
  const deposits = `SELECT TOTAL(credit - debit) AS held FROM journal_lines WHERE posted_as = '2200'`;
  expect(await apart.afterSync(deposits)).toEqual({ held: 0 });
});

/** The connection breaks off while the computer sends, behind its first record of the kind. */
async function sendUpTo(entity: string, { shop }: Computer) {
  // Stands in for the network during one run: it hands the cloud the records up to and including
  // the first one of the given kind, then fails. The sender sees a failure and does not know that
  // some arrived. If a request has no such record, `findIndex` gives -1 and nothing of it is
  // passed on.
  const { options, business } = apart.business.cloud.sync;
  const { network } = options;
  options.network = (request) => {
    const { items } = request.json<{ items: UploadedChange[] }>();
    const sent = items.slice(0, items.findIndex((item) => item.entity === entity) + 1);
    for (const item of sent) business().accept(item);
    throw new Refusal(503, 'unavailable');
  };
  await shop.app.sync.runOnce();
  // The network is put back so that the rest can be sent by the next sync. The other computer can
  // run before that and see only the first part.
  options.network = network;
}

test('a batch that both computers completed has made as many pieces as the later one counted, though its cloth arrives first', async () => {
  await andThen(batch, cut)(both[0]);
  await apart.business.settle();
  // This local helper hides the act of the same name above. It completes the batch with a given
  // number of pieces of its one size.
  const count = async (computer: Computer, pieces: number) =>
    workshopOf(computer.shop).complete(await batchOf(computer), [pieces]);
  // Changes are applied 40 at a time, customers first.
  for (let i = 0; i < 36; i++) await both[1].till.customer({ name: `Customer ${i}` });
  // The cloth is moved before the batch is completed, and 36 customers go in front of both, so the
  // cloth can be applied before the count that belongs to it is known.
  await moveCloth('issue', 3)(both[1]);
  await count(both[0], 2);
  // The later count stands as it is, so 4 pieces were made, not 2 and not 2 + 4.
  await count(both[1], 4);
  const made = `SELECT produced_qty, (SELECT quantity FROM inventory_levels l WHERE l.product_id = b.product_id) AS stock
    FROM production_batches b`;
  expect(await apart.afterSync(made)).toEqual({ produced_qty: 4, stock: 4 });
});

const countPart: Act = async (computer) => {
  // Counts two pieces of each size and says that more will come, so the batch stays open for
  // `countRest`. There is one size, so this makes 2 of the 5.
  const { batch, outputs } = await batchOf(computer);
  await computer.shop.call('production.complete', {
    batch_id: batch.id,
    outputs: outputs.map(({ id }) => ({ output_id: id, produced: 2 })),
    more_to_come: true,
  });
};
/**
 * Completes the batch with the other three: 2 + 3 = 5.
 */
const countRest: Act = async (computer) => workshopOf(computer.shop).complete(await batchOf(computer), [3]);
/**
 * Opens a completed batch so that it can be counted again. The pieces of the first count must not
 * stay in stock beside those of the next.
 */
const openAgain: Act = (computer) =>
  computer.shop.call('production.openAgain', { id: newest(computer, 'production_batches') });
const countParts = andThen(countPart, countRest);
/**
 * The batch, its sizes and the shelf each keep a number of pieces, and a wrong merge could leave
 * them apart. All three have to agree.
 */
const MADE = `SELECT produced_qty, (SELECT TOTAL(produced) FROM batch_outputs) AS sizes,
  (SELECT quantity FROM inventory_levels l WHERE l.product_id = b.product_id) AS stock FROM production_batches b`;

test.each([
  { counted: 'the first ones', part: countPart, first: 0 },
  { counted: 'the first ones', part: countPart, first: 1 },
  { counted: 'the first ones, and then the others', part: andThen(countPart, countRest), first: 0 },
  { counted: 'the first ones, and then the others', part: andThen(countPart, countRest), first: 1 },
])(
  'pieces that were completed here are in stock once, though another computer counted $counted ($first first)',
  async ({ part, first }) => {
    await andThen(batch, cut)(both[0]);
    await apart.business.settle();
    // A whole count of 5 and a part of 2 are about the same pieces, so the result is 5 and not 7.
    // With the remaining 3 counted as well it must not become 10.
    await inEitherOrder(first, [complete, part]);
    expect(await apart.afterSync(MADE)).toEqual({ produced_qty: 5, sizes: 5, stock: 5 });
  },
);

/**
 * Both computers open the completed batch and go on in different ways. In the last entry one of
 * them does nothing more, so the count of the other has to finish the batch.
 */
const madeAgain: { what: string; acts: [Act, Act] }[] = [
  { what: 'opened again, and counted as a whole and in parts', acts: [complete, countParts] },
  { what: 'opened again, and of one only a part was counted', acts: [complete, countPart] },
  {
    what: 'opened again, and by one of them twice',
    acts: [andThen(complete, openAgain, complete), countParts],
  },
  { what: 'opened again, and only one completed', acts: [countParts, async () => {}] },
];

test.each(madeAgain.flatMap((one) => [0, 1].map((first) => ({ ...one, first }))))(
  'a batch that two computers $what has made its pieces once ($first first)',
  async ({ acts: [here, there], first }) => {
    await andThen(batch, cut, complete)(both[0]);
    await apart.business.settle();
    await inEitherOrder(first, [andThen(openAgain, here), andThen(openAgain, there)]);
    expect(await apart.afterSync(MADE)).toEqual({ produced_qty: 5, sizes: 5, stock: 5 });
  },
);

test('a batch that was opened again makes all its pieces, though another computer had counted some of them', async () => {
  await andThen(batch, cut)(both[0]);
  await apart.business.settle();
  await inEitherOrder(0, [andThen(complete, openAgain), countPart]);
  await apart.business.settle();
  // The part counted on the other computer has arrived before this last completion, which must
  // then bring the batch to five and not to seven.
  await complete(both[0]);
  expect(await apart.afterSync(MADE)).toEqual({ produced_qty: 5, sizes: 5, stock: 5 });
});

test.each([
  { counts: [1, 5], cost_price: 230 },
  { counts: [5, 1], cost_price: 383 },
])(
  'a batch counted twice, $counts, brings the cost of the pieces in stock with it',
  async ({ counts, cost_price }) => {
    const [{ shop, till }] = both;
    await andThen(batch, cut, complete)(both[0]);
    const id = till.value<number>('SELECT product_id FROM production_batches');
    // A second batch of the same shirt follows the first one, so the pieces in stock have the
    // mixed cost of both.
    await workshopOf(shop).plan(id, { M: 5 });
    await cut(both[0]);
    await apart.business.settle();
    // The counts go to computer 0 and then 1, and the later one stands. Both batches cost 1150, or
    // 2300 together. With 5 counted last there are 10 shirts at 230; with 1 counted last there are
    // 6 at 2300 / 6 = 383.
    for (const [place, pieces] of counts.entries())
      await workshopOf(both[place]!.shop).complete(await batchOf(both[place]!), [pieces]);
    await apart.business.settle();
    // Whoever moves them last posts what their stock is worth more or less.
    const shirt = { id, name: 'Shirt', selling_price: 12_000 };
    await till.sell([till.line(shirt)], [till.pay('cash', shirt.selling_price)]);
    expect(await apart.afterSync(`SELECT cost_price FROM products WHERE name = 'Shirt'`)).toEqual({
      cost_price,
    });
  },
);

test.each([0, 1])(
  'pieces that two computers counted in other parts are worth what they cost (%i first)',
  async (first) => {
    // Pieces of an earlier batch cost more.
    await andThen(batch, cut)(both[0]);
    // The first batch makes only 2 shirts from the same cloth, so each costs 1150 / 2 = 575
    // instead of 230.
    await workshopOf(both[0].shop).complete(await batchOf(both[0]), [2]);
    const id = both[0].till.value<number>('SELECT product_id FROM production_batches');
    await workshopOf(both[0].shop).plan(id, { M: 5 });
    await cut(both[0]);
    await apart.business.settle();
    // Counted whole on one computer and as 2 and 3 on the other, the second batch adds 5 pieces,
    // so 2 + 5 = 7 are in stock.
    await inEitherOrder(first, [complete, andThen(countPart, countRest)]);
    const held = `SELECT quantity FROM inventory_levels WHERE product_id = (SELECT product_id FROM production_batches)`;
    expect(await apart.afterSync(held)).toEqual({ quantity: 7 });
  },
);

test('cloth that arrives before news of a later count is in the pieces that were counted', async () => {
  await andThen(batch, cut)(both[0]);
  await apart.business.settle();
  await workshopOf(both[0].shop).complete(await batchOf(both[0]), [2]);
  await moveCloth('issue', 3)(both[1]);
  await workshopOf(both[1].shop).complete(await batchOf(both[1]), [4]);
  // Only the cloth gets through at first, without the later count of 4. To the other computer it
  // looks like 3 m given to a batch that was already completed, which would be a loss of 300. Once
  // the count is known, the cloth belongs to its pieces and no loss may be left.
  await sendUpTo('stock_movements', both[1]);
  await both[0].shop.app.sync.runOnce();
  const lost = `SELECT TOTAL(debit - credit) AS lost FROM journal_lines WHERE posted_as = '5100'`;
  expect(await apart.afterSync(lost)).toEqual({ lost: 0 });
});

test.each([
  ['given back', voidDeposit],
  ['kept', cancelRepair],
])(
  'a deposit that was %s after the last of two returns is gone, though news of it comes before that return',
  async (_, end) => {
    await soldRepair(both[0]);
    await apart.business.settle();
    // The deposit ends after both returns, but its record is sent before that of the last return.
    // The computer that gets it early has to end with nothing held once the return follows, and
    // must not put the deposit back.
    await andThen(takeBack(1), takeBack(), end)(both[1]);
    await sendUpTo('deposit_receipts', both[1]);
    await both[0].shop.app.sync.runOnce();
    const deposits = `SELECT TOTAL(credit - debit) AS held, (SELECT TOTAL(balance_due) FROM sales) AS owed
    FROM journal_lines WHERE posted_as = '2200'`;
    expect(await apart.afterSync(deposits)).toEqual({ held: 0, owed: 0 });
  },
);

/** Two repairs of 50.00 whose deposits of 10.00 stand on one receipt. The second is handed over. */
const twoRepairs: Act = async (computer) => {
  const { shop, till } = computer;
  const customer = await till.customer();
  // Both repairs belong to one customer, so their deposits can be paid on one receipt. The second
  // is created last, which makes it the one `handRepairOver` finds.
  const ids = [await repairCase.create(shop, customer), await repairCase.create(shop, customer)];
  const bills = [];
  for (const id of ids)
    bills.push(await shop.call('tradeWork.bill', { kind: 'repair_job', id, part: 'deposit', amount: 1000 }));
  // The lines of both bills go into one checkout of 2 × 1000 = 2000, so voiding or reading this
  // receipt touches two pieces of work.
  const lines = bills.flatMap(({ lines }) => lines) as Line[];
  await shop.call('sales.checkout', { lines, payments: [till.pay('cash', 2000)] });
  await handRepairOver(computer);
};
const cancelFirstRepair: Act = ({ shop, till }) =>
  shop.call('repair.setStatus', {
    id: till.value<number>('SELECT MIN(id) FROM repair_jobs'),
    status: 'cancelled',
  });

test('deposits of one receipt are gone once both repairs are cancelled, though news of the receipt comes first', async () => {
  await twoRepairs(both[0]);
  await apart.business.settle();
  // The first repair is cancelled directly. The second was handed over, so its sale has to be
  // voided before it can be cancelled as well. After that neither deposit is held.
  await andThen(cancelFirstRepair, voidSale, cancelRepair)(both[1]);
  await sendUpTo('deposit_receipts', both[1]);
  await both[0].shop.app.sync.runOnce();
  const deposits = `SELECT TOTAL(credit - debit) AS held, (SELECT TOTAL(balance_due) FROM sales) AS owed
    FROM journal_lines WHERE posted_as = '2200'`;
  expect(await apart.afterSync(deposits)).toEqual({ held: 0, owed: 0 });
});

test.each([
  {
    name: 'a repair that is handed over twice, whose first deposit was voided,',
    before: andThen(halfPaidRepair, voidDeposit, (here) => takeDeposit(here, 'repair_job', 1000)),
    acts: [handRepairOver, handRepairOver] as [Act, Act],
    found: { held: 0, owed: 1000 },
  },
  {
    name: 'a repair that was handed over and is returned twice',
    before: soldRepair,
    acts: [takeBack(), andThen(takeBack(1), takeBack())] as [Act, Act],
    found: { held: 2000, owed: 0 },
  },
])('the deposit of $name is settled though the accounts were cleared before', async (one) => {
  await one.before(both[0]);
  await apart.business.settle();
  const phrase = both[0].till.value<string>('SELECT name FROM organizations');
  const answer = { phrase, password: SHOP_PASSWORD, acknowledged: true };
  // Clearing the finance group asks for the name of the organization, the password and a
  // confirmation. It is done before the two computers part, so the acts cannot rely on earlier
  // entries to learn what became of a deposit.
  await both[0].shop.call('dataReset.perform', { groups: ['finance'], ...answer });
  await apart.business.settle();
  await inEitherOrder(0, one.acts);
  // In the first case each handover takes 4000 and counts on the same deposit of 1000, so one of
  // the sales still lacks 1000. In the second, 2500 - 500 = 2000 are held, just as with full
  // accounts.
  const deposits = `SELECT TOTAL(credit - debit) AS held, (SELECT TOTAL(balance_due) FROM sales) AS owed
    FROM journal_lines WHERE posted_as = '2200'`;
  expect(await apart.afterSync(deposits)).toEqual(one.found);
});

test('a month that both computers charged at different amounts has the one that is in the ledger', async () => {
  await press(both[0]);
  await apart.business.settle();
  await charge(2)(both[0]);
  // Charged in this order, February is the last of the three months and gets what is left: 200 -
  // 67 - 67 = 66. The first computer has 67 for it. The charges must add up to 200 and agree with
  // the ledger, whichever amount February keeps.
  await andThen(charge(4), charge(3), charge(2))(both[1]);
  await readMeter(both[0]);
  const charged = `SELECT TOTAL(amount) AS charged, (SELECT TOTAL(credit) FROM journal_lines WHERE posted_as = '1510') AS posted
    FROM asset_depreciation`;
  expect(await apart.afterSync(charged)).toEqual({ charged: 200, posted: 200 });
});

test('two owners who switch each other off leave one who can sign in', async () => {
  const [{ shop: first, till }, { shop: second }] = both;
  const musa = { id: till.personId('manager'), username: 'manager', full_name: 'Musa Manager' };
  // The manager is made an owner first, so that either of the two may switch the other off.
  await first.call('users.save', { ...musa, role_codes: ['super_admin'] });
  await apart.business.settle();
  await first.call('users.setActive', { user_id: till.personId('manager'), active: false });
  const user_id = both[1].till.personId('owner');
  // This call is made as the manager, who does not yet know of being switched off. Both would now
  // be shut out, and the owner, who was switched off last, has to stay active.
  await second.call('users.setActive', { user_id, active: false }, { as: 'manager' });
  // The cashier is left out because that account was active all along and says nothing about the
  // two owners.
  const active = `SELECT group_concat(username) AS active FROM users WHERE is_active = 1 AND username <> 'cashier'`;
  expect(await apart.afterSync(active)).toEqual({ active: 'owner' });
});

test('of two owners who take that role from each other, the one who lost it last keeps it', async () => {
  const [{ shop: first, till }, { shop: second }] = both;
  const musa = { id: till.personId('manager'), username: 'manager', full_name: 'Musa Manager' };
  await first.call('users.save', { ...musa, role_codes: ['super_admin'] });
  await apart.business.settle();
  await first.call('users.save', { ...musa, role_codes: ['cashier'] });
  const ada = { id: both[1].till.personId('owner'), username: 'owner', full_name: 'Ada Owner' };
  // The same clash by roles: each takes the owner's role from the other. The owner lost it last
  // and gets it back, so that the business is not left without one.
  await second.call('users.save', { ...ada, role_codes: ['manager'] }, { as: 'manager' });
  // Whoever got other rights later was never an owner.
  const cashier = { id: both[1].till.personId('cashier'), username: 'cashier', full_name: 'Chidi Cashier' };
  // This later change of rights must not be mistaken for the last loss of the role.
  await second.call('users.save', { ...cashier, role_codes: ['manager'] }, { as: 'manager' });
  const owners = `SELECT group_concat(username) AS owners FROM users u JOIN user_roles l ON l.user_id = u.id
    JOIN roles r ON r.id = l.role_id WHERE r.code = 'super_admin'`;
  expect(await apart.afterSync(owners)).toEqual({ owners: 'owner' });
});

test('a partner’s report that both computers recorded shows as one too many, and goes when either takes it back', async () => {
  const [{ shop, till }, other] = both;
  const style = await till.product({ cost_price: 2000, selling_price: 5000, opening_stock: 20 });
  await shop.call('rtw.sendConsignment', {
    partner_customer_id: await till.customer(),
    lines: [{ product_id: style.id, quantity: 10 }],
  });
  await apart.business.settle();
  // Both computers record the same report without a sync in between: 6 sold and 1 returned of 10.
  // Unlike goods that came back, sold pieces are added up, so 12 are sold at 5000 each and 60,000
  // are owed until someone takes a report back.
  for (const computer of both) {
    const { id, consignment_id } = computer.shop.db
      .prepare<{ id: number; consignment_id: number }>('SELECT id, consignment_id FROM consignment_lines')
      .get()!;
    const lines = [{ line_id: id, sold: 6, returned: 1 }];
    await computer.shop.call('rtw.settleConsignment', { id: consignment_id, lines });
  }
  const figures = `SELECT qty_sold, qty_returned, (SELECT status FROM consignments) AS status,
    (SELECT MAX(account_balance) FROM customers) AS owed, (SELECT SUM(quantity) FROM inventory_levels) AS stock
    FROM consignment_lines`;
  expect(await apart.afterSync(figures)).toMatchObject({ qty_sold: 12, owed: 60_000, stock: 12 });
  expect(await shop.call('rtw.consignments')).toMatchObject([{ over_reported: 1 }]);

  // Both take back the first report in their list, again without hearing of each other. One report
  // has to remain: 6 sold for 30,000, 10 + 1 = 11 in stock and 10 - 6 - 1 = 3 with the partner.
  for (const computer of both) {
    const [consignment] = await computer.shop.call('rtw.consignments');
    const { reports } = await computer.shop.call('rtw.consignment', { id: consignment!.id });
    await computer.shop.call('rtw.takeReportBack', {
      id: consignment!.id,
      reported_at: reports[0]!.reported_at,
    });
  }
  const right = { qty_sold: 6, qty_returned: 1, status: 'open', owed: 30_000, stock: 11 };
  expect(await apart.afterSync(figures)).toEqual(right);
  expect(await other.shop.call('rtw.consignments')).toMatchObject([{ over_reported: 0, with_partner: 3 }]);
});

/**
 * Runs the sync of one computer only. With it a test can decide who learns what, and when, instead
 * of bringing both up to date at once.
 */
const syncAlone: Act = ({ shop }) => shop.app.sync.runOnce();
/**
 * `fitted` and `stock` have to add up to the ten parts of the product for as long as the repair is
 * not sold.
 */
const REPAIR = `SELECT status, (SELECT TOTAL(quantity) FROM repair_job_parts) AS fitted,
  (SELECT TOTAL(quantity) FROM inventory_levels) AS stock FROM repair_jobs`;

test('a repair is open again once its sale was voided where it had been cancelled before', async () => {
  const [here, there] = both;
  await repair(here);
  await apart.business.settle();
  await handOver(there, 'repair_job');
  await cancelRepair(here);
  // The computer that sold sends first, so the other learns of the handover after it had cancelled
  // the repair. It then voids that sale itself.
  for (const computer of [there, here]) await syncAlone(computer);
  await voidSale(here);
  // The void must bring back a repair that is ready and holds its two parts, and not the cancelled
  // one from before.
  expect(await apart.afterSync(REPAIR)).toEqual({ status: 'ready', fitted: 2, stock: 8 });
});

test('a part that was taken off a repair is on the shelf, though it was fitted again elsewhere', async () => {
  const [here, there] = both;
  await repair(here);
  await apart.business.settle();
  await handOver(here, 'repair_job');
  await syncAlone(here);
  await cancelRepair(there);
  // The void here reopens the repair with its parts before the cancellation from the other
  // computer is known. When that arrives, both have changed what happened to the parts.
  await voidSale(here);
  await syncAlone(there);
  // Taking the part off is the last thing done, so it decides: none is fitted and all ten are on
  // the shelf.
  await here.shop.call('repair.removePart', { part_id: newest(here, 'repair_job_parts') });
  expect(await apart.afterSync(REPAIR)).toEqual({ status: 'ready', fitted: 0, stock: 10 });
});

test('a repair keeps the parts that neither computer took back', async () => {
  await soldParts(both[0]);
  await apart.business.settle();
  // Both returns are for other pieces as long as they fit into what was sold: 2 + 2 of 5 leaves
  // one part, at 1000.
  await inEitherOrder(0, [bringBackParts(2), bringBackParts(2)]);
  const left =
    'SELECT p.quantity, j.parts_total FROM repair_job_parts p JOIN repair_jobs j ON j.id = p.job_id';
  expect(await apart.afterSync(left)).toEqual({ quantity: 1, parts_total: 1000 });
});

test('a partner has the pieces of a report that was taken back, though both computers had reported them', async () => {
  await consign(both[0]);
  await apart.business.settle();
  await inEitherOrder(0, [reportBack(4), reportBack(3)]);
  await apart.business.settle();
  const { shop } = both[1];
  const id = newest(both[1], 'consignments');
  const { reports } = await shop.call('rtw.consignment', { id });
  // Of reports of 4 and 3, the one of 3 goes, so 5 + 4 = 9 pieces are on the shelf. The limit of
  // five pieces that hid part of the second report must not have changed what the first one is
  // worth.
  await shop.call('rtw.takeReportBack', { id, reported_at: reports[0]!.reported_at });
  expect(await apart.afterSync('SELECT quantity FROM inventory_levels')).toEqual({ quantity: 9 });
});

test('a cheque of a customer that both computers saw paid settles the same sale on both', async () => {
  const [{ shop, till }] = both;
  const customer = await till.customer({ name: 'Ann' });
  const { id: bank_account_id } = await shop.call('cheques.saveBankAccount', { name: 'Current account' });
  // Sells a product for 1000 without payment, so the customer owes it. The customer is looked up
  // by name, because the id may differ on each computer.
  const sell = async (computer: Computer) => {
    const customer_id = computer.till.value<number>(`SELECT id FROM customers WHERE name = 'Ann'`);
    await computer.till.sell([computer.till.line(await computer.till.product())], [], { customer_id });
  };
  await sell(both[0]);
  const received = { direction: 'received', cheque_no: '7', amount: 400, customer_id: customer } as const;
  const { id } = await shop.call('cheques.record', received);
  await shop.call('cheques.deposit', { id, bank_account_id });
  const cash = { amount: 1000, payment_method_id: till.methodId('cash') };
  // The cash pays off the first sale. The cheque of 400 is deposited but not yet cleared, so it
  // still has to settle something when both computers clear it.
  await shop.call('payments.record', { customer_id: customer, ...cash });
  await apart.business.settle();
  for (const computer of both) {
    // Each computer adds a sale of its own before it clears the cheque, so each sees a different
    // unpaid sale that the cheque could settle. Both have to choose the same one in the end.
    await sell(computer);
    await computer.shop.call('cheques.clear', { id: newest(computer, 'cheques') });
  }
  const owed = `SELECT json_group_array(balance_due) AS owed, (SELECT MAX(account_balance) FROM customers) AS balance,
      (SELECT COUNT(*) FROM notifications WHERE kind = 'payment_recorded_twice') AS told
    FROM (SELECT balance_due FROM sales ORDER BY uuid)`;
  // Three sales make 3000, less 1000 in cash and 400 by the cheque, once: 1600. The sales are
  // listed by `uuid` so that their order does not depend on local ids. Clearing the same cheque
  // twice is no second payment, so nobody is told of one.
  expect(await apart.afterSync(owed)).toMatchObject({ balance: 1600, told: 0 });
});
