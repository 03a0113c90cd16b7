import { afterEach, beforeEach, expect, test } from 'vitest';
import { WORK_TABLES } from '../../db/references.ts';
import type { Shop } from '../../testing/shop.ts';
import type { Line } from '../../testing/till.ts';
import { atelierCase } from '../../testing/trades/atelier.ts';
import { TRADE_CASES } from '../../testing/trades/index.ts';
import type { TradeCase } from '../../testing/trades/tradeCase.ts';
import { openTwoComputers, type TwoComputers } from '../../testing/twoComputers.ts';

/** Work that two computers charge while they are apart, and whose sales are voided. It is paid while one of them stands. */

let apart: TwoComputers;
beforeEach(async () => {
  apart = await openTwoComputers();
});
afterEach(() => apart.business.close());

type Place = 0 | 1;

const stateOf = ({ kind }: TradeCase) =>
  `SELECT w.status, s.uuid AS sale FROM ${WORK_TABLES[kind]} w LEFT JOIN sales s ON s.id = w.sale_id`;

async function charge(on: Place, { kind, part }: TradeCase) {
  const till = apart.tills[on];
  const id = till.value<number>(`SELECT MAX(id) FROM ${WORK_TABLES[kind]}`);
  const { lines, due } = await apart.computers[on].call('tradeWork.bill', { kind, id, part });
  const { sale } = await till.sell(lines as Line[], [till.pay('cash', due)]);
  return sale;
}

const voidSale = (on: Place, { uuid }: { uuid: string }) =>
  apart.tills[on].voidSale(apart.tills[on].value<number>('SELECT id FROM sales WHERE uuid = ?', uuid));

const sendOnly = (shop: Shop) => shop.app.sync.runOnce();

async function create(trade: TradeCase) {
  await trade.create(apart.computers[0], await apart.tills[0].customer({ name: 'Ann' }));
  await apart.business.settle();
}

const variants = TRADE_CASES.flatMap((trade) =>
  [false, true].flatMap((sent) => [false, true].map((voidedLast) => ({ ...trade, sent, voidedLast }))),
);

test.each(variants)(
  '$kind charged and voided here stays paid by the sale that was made there (sent before: $sent, voided last: $voidedLast)',
  async ({ sent, voidedLast, ...trade }) => {
    await create(trade);
    const first = await charge(0, trade);
    if (sent) await sendOnly(apart.computers[0]);
    if (!voidedLast) await voidSale(0, first);
    const second = await charge(1, trade);
    if (voidedLast) await voidSale(0, first);
    expect(await apart.afterSync(stateOf(trade))).toEqual({ status: trade.statuses.paid, sale: second.uuid });
    for (const on of [0, 1] as const) await expect(charge(on, trade)).rejects.toThrow();

    await voidSale(0, second);
    expect(await apart.afterSync(stateOf(trade))).toMatchObject({ status: trade.statuses.reopened });
    if (trade.endsWithSale) return;
    const third = await charge(1, trade);
    expect(await apart.afterSync(stateOf(trade))).toEqual({ status: trade.statuses.paid, sale: third.uuid });
  },
);

test.each(TRADE_CASES)(
  '$kind that was charged twice opens again when each computer voids another of its sales',
  async (trade) => {
    await create(trade);
    const sales = [await charge(0, trade), await charge(1, trade)];
    await apart.business.settle();
    await voidSale(0, sales[0]!);
    await voidSale(1, sales[1]!);
    expect(await apart.afterSync(stateOf(trade))).toMatchObject({ status: trade.statuses.reopened });
    if (trade.endsWithSale) return;
    const third = await charge(1, trade);
    expect(await apart.afterSync(stateOf(trade))).toEqual({ status: trade.statuses.paid, sale: third.uuid });
  },
);

test('the garments of an order go with it, though another computer edited it since', async () => {
  await create(atelierCase);
  await charge(0, atelierCase);
  const id = apart.tills[1].value<number>('SELECT id FROM atelier_orders');
  await apart.computers[1].call('atelier.updateOrder', { id, notes: 'Silk lining' });
  const stages = `SELECT o.stage, o.notes, (SELECT json_group_array(DISTINCT stage) FROM atelier_order_lines) AS garments
    FROM atelier_orders o`;
  expect(await apart.afterSync(stages)).toEqual({
    stage: 'delivered',
    notes: 'Silk lining',
    garments: '["delivered"]',
  });
});
