import { readdirSync, readFileSync } from 'node:fs';
import { setTimeout as wait } from 'node:timers/promises';

import { now } from '../../main/db/time.ts';
import { storeIntegrityCheck } from '../../main/services/backups/integrityCheck.ts';
import { setSetting } from '../../main/services/settings/options.ts';
import { openShop, type Shop } from '../../main/testing/shop.ts';
import { type Program, startProgram } from '../../main/testing/window.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';

const SETTLING_MS = 75_000;
/** Two rounds of what runs each minute. */
const MEASURED_MS = 120_000;
/** So often the dashboard adds up its figures though nothing was written. In two minutes that would weigh too much. */
const ADDED_UP_MS = 15 * 60_000;

const SCREENS = { 'the sign-in screen': undefined, 'the dashboard': '/', 'the till': '/pos' };

/**
 * What the program takes of a core while nobody touches it: the main process and all of the browser's. Processor time
 * hardly depends on what else the computer does, so the three screens are measured at once.
 */
export async function benchIdle(): Promise<BenchRow[]> {
  (await import('../setup.mjs')).buildWhatChanged();
  return [
    ...(await measureShop('small', openShop())),
    ...(await measureShop('large', await openLargeShop())),
  ];
}

async function measureShop(size: string, shop: Shop): Promise<BenchRow[]> {
  const programs: Program[] = [];
  try {
    // The day's backup and check, which begin a minute after the start, are no rest.
    setSetting(shop.db, 'last_backup_at', now());
    storeIntegrityCheck(shop.db, { ok: true, message: '' });
    for (const address of Object.values(SCREENS)) {
      const program = await startProgram({ shop });
      programs.push(program);
      await openScreen(program, address);
    }
    await wait(SETTLING_MS);
    // It does so up to a minute after each quarter of an hour.
    while ((Date.now() + MEASURED_MS) % ADDED_UP_MS < MEASURED_MS + 60_000) await wait(1000);
    const used = () => programs.map((program) => processorSeconds(program.pid()));
    const before = used();
    const began = performance.now();
    await wait(MEASURED_MS);
    const after = used();
    const seconds = (performance.now() - began) / 1000;
    return Object.keys(SCREENS).map((screen, index) => ({
      name: `idle: ${screen}, ${size} shop`,
      value: (100 * (after[index]! - before[index]!)) / seconds,
      unit: '% of a core',
      limit: 1,
    }));
  } finally {
    for (const program of programs) await program.close();
    shop.close();
  }
}

async function openScreen(program: Program, address: string | undefined): Promise<void> {
  const till = await program.window();
  if (address) {
    await till.signIn();
    await till.open(address);
  }
  // The first press opens the sound output, which has to fall asleep again.
  await till.page.mouse.click(720, 5);
  await till.page.browser().disconnect();
}

const TICKS_PER_SECOND = 100;

/** Of a process and all that it started, with those that have ended meanwhile. */
function processorSeconds(root: number): number {
  const processes = new Map<number, { parent: number; ticks: number }>();
  for (const entry of readdirSync('/proc')) {
    const stat = /^\d+$/.test(entry) && readStat(entry);
    if (!stat) continue;
    // After the name in brackets: state, parent, …; the 12th to the 15th are its own times and those of ended children.
    const fields = stat
      .slice(stat.lastIndexOf(')') + 2)
      .split(' ')
      .map(Number);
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
