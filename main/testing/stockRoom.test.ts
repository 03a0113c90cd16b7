/*
 * Lets a stock room and a packing room trade at random from a fixed seed, and expects no problems.
 * Each test also asks for a minimum of work done, since a run that did little would prove little.
 */
import { beforeEach, expect, test } from 'vitest';
import { PackingRoom } from './packingRoom.ts';
import { repeatable } from './repeatable.ts';
import { StockRoom } from './stockRoom.ts';

/** Set SEED to try another run. */
const seedOr = (usual: number) => Number(process.env.SEED ?? usual);

beforeEach(() => repeatable());

test('batches, numbers, sizes and sets can be sold as long as they are there, whatever was oversold, returned or moved', async () => {
  const room = new StockRoom(seedOr(4));
  try {
    // The last nine log entries aren't checked. They stand beside the problems so that a failure
    // shows what led up to it.
    expect({ problems: await room.trade(200), last: room.log.slice(-9) }).toMatchObject({ problems: [] });
    expect(room.done.size).toBeGreaterThan(12);
  } finally {
    room.shop.close();
  }
});

test('goods that are picked, packed and sent leave the stock once, whichever place sold them and whatever is called off', async () => {
  const room = new PackingRoom(seedOr(5));
  try {
    expect({ problems: await room.trade(600), last: room.log.slice(-9) }).toMatchObject({ problems: [] });
    expect(room.done.get('dispatch')).toBeGreaterThan(4);
  } finally {
    room.shop.close();
  }
});
