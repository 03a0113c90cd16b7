import { appendFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { StockRoom } from './stockRoom.ts';

const seeds = (process.env.SEEDS ?? '1').split('-').map(Number);
for (let seed = seeds[0]!; seed <= seeds.at(-1)!; seed++)
  test(`seed ${seed}`, { timeout: 60_000 }, async () => {
    const room = new StockRoom(seed);
    try {
      const problems = await room.trade(Number(process.env.STEPS ?? 150));
      if (problems.length) appendFileSync('/tmp/stock70/found', [`### seed ${seed} step ${room.log.length}`, ...problems.slice(0, 3), ...room.log.slice(-14).map((line) => `   ${line}`), ''].join('\n'));
      expect(problems.length).toBe(0);
    } finally {
      room.shop.close();
    }
  });
