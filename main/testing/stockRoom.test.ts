import { appendFileSync } from "node:fs";
import { expect, test } from 'vitest';
import { StockRoom } from './stockRoom.ts';

const seeds = (process.env.SEEDS ?? '1').split('-').map(Number);
const found: string[] = [];
for (let seed = seeds[0]!; seed <= seeds.at(-1)!; seed++)
  test(`seed ${seed}`, { timeout: 60_000 }, async () => {
    const room = new StockRoom(seed);
    try {
      const problems = await room.trade(Number(process.env.STEPS ?? 150));
      const last = room.log.at(-1)!.split(' ');
      if (problems.length) {
        const name = room.items.find(({ name }) => problems[0]!.includes(name))?.name ?? room.items.find(({ name }) => last.includes(name))?.name;
        appendFileSync("/tmp/stock70/found", [`### seed ${seed} step ${room.log.length}`, ...problems.slice(0, 3), ...room.log.filter((line) => !name || line.includes(name) || /Hamper|Soup|set/i.test(line) ).slice(-14).map((line) => `   ${line}`)].concat("").join("\n"));
      }
      if (seed === seeds[0]) console.log(room.done);
      expect(problems.length).toBe(0);
    } finally {
      room.shop.close();
    }
  });
