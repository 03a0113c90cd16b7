import { readdirSync, readFileSync } from 'node:fs';
import { setTimeout as wait } from 'node:timers/promises';

import { now } from '../../main/db/time.ts';
import { storeIntegrityCheck } from '../../main/services/backups/integrityCheck.ts';
import { setSetting } from '../../main/services/settings/options.ts';
import { startProgram } from '../../main/testing/window.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';

/** The dashboard asks once more for what the copy after the start changed, and then the workers of long reads end. */
const SETTLING_MS = 120_000;
/** The engine keeps an ended worker's memory for some twenty seconds, in case another one starts. */
const GIVEN_BACK_MS = 30_000;

/** What the main process takes once somebody is signed in, sees the dashboard and every channel has been asked for. */
export async function benchMemory(): Promise<BenchRow[]> {
  const { buildWhatChanged, thriftyMemory } = await import('../setup.mjs');
  buildWhatChanged();
  const shop = await openLargeShop();
  // The day's backup and check, which begin a minute after the start, are no rest.
  setSetting(shop.db, 'last_backup_at', now());
  storeIntegrityCheck(shop.db, { ok: true, message: '' });
  const program = await startProgram({ shop, headless: true, env: thriftyMemory });
  try {
    const till = await program.window();
    await till.signIn();
    const refused = Number(await till.page.evaluate(ASK_EVERY_CHANNEL));
    const busy = readMemory(program.pid());
    await wait(SETTLING_MS);
    await restFromReads(program.pid());
    return [
      { name: 'schemas known to the main process', value: refused, unit: '' },
      { name: 'memory of the main process right after that', value: busy, unit: 'MB' },
      {
        name: 'memory of the main process at rest',
        value: readMemory(program.pid()),
        unit: 'MB',
        limit: 160,
      },
    ];
  } finally {
    await program.close();
    shop.close();
  }
}

/** A schema is built when its channel is first asked, and no schema takes a bare number: nothing else happens. */
const ASK_EVERY_CHANNEL = `(async () => {
  let refused = 0;
  for (const [group, methods] of Object.entries(pos)) {
    if (typeof methods !== 'object') continue;
    for (const method of Object.keys(methods)) {
      await pos.invoke(group + '.' + method, 17).catch(({ code }) => (refused += code === 'validation'));
    }
  }
  return refused;
})()`;

/** A quarter of an hour may have begun, in which the dashboard reads its figures once more. */
async function restFromReads(pid: number): Promise<void> {
  const latest = Date.now() + SETTLING_MS;
  const threads = `/proc/${pid}/task`;
  const isReading = () =>
    readdirSync(threads).some((id) =>
      readFileSync(`${threads}/${id}/comm`, 'utf8').startsWith('WorkerThread'),
    );
  for (let rested = 0; rested < GIVEN_BACK_MS && Date.now() < latest; rested += 1000) {
    if (isReading()) rested = 0;
    await wait(1000);
  }
}

function readMemory(pid: number): number {
  const status = readFileSync(`/proc/${pid}/status`, 'utf8');
  return Number(/VmRSS:\s+(\d+)/.exec(status)?.[1]) / 1024;
}
