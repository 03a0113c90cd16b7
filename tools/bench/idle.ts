import { readdirSync, readFileSync } from 'node:fs';
import { setTimeout as wait } from 'node:timers/promises';

import { openShop, type Shop } from '../../main/testing/shop.ts';
import { startProgram } from '../../main/testing/window.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';

const SETTLING_MS = 75_000;
/** Two rounds of what runs each minute. */
const MEASURED_MS = 120_000;

const SCREENS = { 'the sign-in screen': undefined, 'the dashboard': '/', 'the till': '/pos' };

/**
 * What the program takes of a core while nobody touches it: the main process and all of the browser's. Processor time
 * hardly depends on what else the computer does, so the three screens are measured at once.
 */
export async function benchIdle(): Promise<BenchRow[]> {
  (await import('../setup.mjs')).buildWhatChanged();
  const rows: BenchRow[] = [];
  for (const [name, open] of [['small', openShop] as const, ['large', openLargeShop] as const]) {
    const shop = await open();
    try {
      const screens = Object.entries(SCREENS).map(async ([screen, address]) => ({
        name: `idle: ${screen}, ${name} shop`,
        value: await measureIdle(shop, address),
        unit: '% of a core',
        limit: 1,
      }));
      rows.push(...(await Promise.all(screens)));
    } finally {
      shop.close();
    }
  }
  return rows;
}

async function measureIdle(shop: Shop, address: string | undefined): Promise<number> {
  const program = await startProgram({ shop });
  try {
    const till = await program.window();
    if (address) {
      await till.signIn();
      await till.open(address);
    }
    // The first press opens the sound output, which has to fall asleep again.
    await till.page.mouse.click(720, 5);
    await till.page.browser().disconnect();
    await wait(SETTLING_MS);
    const before = processorSeconds(program.pid());
    const began = performance.now();
    await wait(MEASURED_MS);
    const used = processorSeconds(program.pid()) - before;
    return (100 * used) / ((performance.now() - began) / 1000);
  } finally {
    await program.close();
  }
}

const TICKS_PER_SECOND = 100;

/** Of a process and all that it started, with those that have ended meanwhile. */
function processorSeconds(root: number): number {
  const processes = new Map<number, { parent: number; ticks: number }>();
  for (const entry of readdirSync('/proc')) {
    const stat = /^\d+$/.test(entry) && readStat(entry);
    if (!stat) continue;
    // After the name in brackets: state, parent, …; the 12th to the 15th are its own times and those of ended children.
    const fields = stat.slice(stat.lastIndexOf(')') + 2).split(' ').map(Number);
    const ticks = fields.slice(11, 15).reduce((sum, time) => sum + time, 0);
    processes.set(Number(entry), { parent: fields[1]!, ticks });
  }
  const ticksOf = (pid: number): number => {
    const children = [...processes].filter(([, { parent }]) => parent === pid);
    return (processes.get(pid)?.ticks ?? 0) + children.reduce((sum, [child]) => sum + ticksOf(child), 0);
  };
  return ticksOf(root) / TICKS_PER_SECOND;
}

function readStat(pid: string): string | undefined {
  try {
    return readFileSync(`/proc/${pid}/stat`, 'utf8');
  } catch {
    return undefined; // It has just ended.
  }
}
