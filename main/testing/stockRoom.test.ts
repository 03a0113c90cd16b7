import { expect, test } from 'vitest';
import { StockRoom } from './stockRoom.ts';

/** Set SEED to try another run. */
const seed = Number(process.env.SEED ?? 4);

test('batches, numbers, sizes and sets can be sold as long as they are there, whatever was oversold, returned or moved', {
  timeout: 60_000,
}, async () => {
  const room = new StockRoom(seed);
  try {
    expect({ problems: await room.trade(200), last: room.log.slice(-9) }).toMatchObject({ problems: [] });
    expect(room.done.size).toBeGreaterThan(12);
  } finally {
    room.shop.close();
  }
});
