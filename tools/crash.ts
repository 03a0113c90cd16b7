// `npm run crash`: ends the program at random moments of what it does with the books, some hundreds of times, and
// looks whether they open again with everything that was committed. `npm run crash -- restore 50` tries one thing.
import { spawn } from 'node:child_process';
import { rmSync, writeSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';

import { setPlatform } from '../main/platform/platform.ts';
import { createTestPlatform } from '../main/testing/platform.ts';
import { backup } from './crash/backup.ts';
import { count } from './crash/count.ts';
import { dataReset } from './crash/dataReset.ts';
import { flush } from './crash/flush.ts';
import { migration } from './crash/migration.ts';
import { onlineStore } from './crash/onlineStore.ts';
import { request } from './crash/request.ts';
import { restore } from './crash/restore.ts';
import { checkout, refund } from './crash/sales.ts';
import type { Scene } from './crash/scene.ts';
import { shift } from './crash/shift.ts';
import { sync } from './crash/sync.ts';

// biome-ignore format: one scene a line, so that additions never meet
export const SCENES: readonly Scene[] = [
  backup,
  checkout,
  count,
  dataReset,
  onlineStore,
  flush,
  migration,
  refund,
  request,
  restore,
  shift,
  sync,
];

const AT_ONCE = 4;

/** Interrupts a scene `runs` times, as often between any two of its notes, and answers what went wrong. */
export async function crash(scene: Scene, runs: number): Promise<string[]> {
  const problems: string[] = [];
  const attempt = async (moment?: Moment): Promise<number[]> => {
    const folder = scene.prepare();
    try {
      const { noted, times } = await run(scene, folder, moment);
      await scene.check(folder, noted);
      rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
      return times;
    } catch (error) {
      problems.push(`${scene.name}: ${error instanceof Error ? error.message : error} (left in ${folder})`);
      return [];
    }
  };
  // One that ends by itself tells what there is to interrupt.
  const times = await attempt();
  let started = 0;
  const work = async () => {
    while (started++ < runs) {
      const note = Math.floor(Math.random() * (times.length - 1));
      await attempt({ note, wait: Math.random() * (times[note + 1]! - times[note]!) });
    }
  };
  await Promise.all(Array.from({ length: times.length > 1 ? AT_ONCE : 0 }, work));
  return problems;
}

/** So many milliseconds after the note with this number. */
type Moment = { note: number; wait: number };

/** Runs a scene in a process of its own and kills it at a moment, or lets it end. */
function run(scene: Scene, folder: string, moment?: Moment): Promise<{ noted: string[]; times: number[] }> {
  return new Promise((resolve, reject) => {
    const child = spawn(process.execPath, [import.meta.filename, '--act', scene.name, folder], {
      stdio: ['ignore', 'pipe', 'inherit'],
      env: { ...process.env, NODE_COMPILE_CACHE: join(tmpdir(), 'zorvaline-crash-cache') },
    });
    const noted: string[] = [];
    const times: number[] = [];
    createInterface(child.stdout).on('line', (fact) => {
      noted.push(fact);
      times.push(performance.now());
      if (moment && noted.length === moment.note + 1) setTimeout(() => child.kill('SIGKILL'), moment.wait);
    });
    child.on('close', (code, signal) => {
      if (signal === 'SIGKILL' || code === 0) resolve({ noted, times: [...times, performance.now()] });
      else reject(new Error(`It failed by itself with code ${code}`));
    });
  });
}

async function act(name: string | undefined, folder: string): Promise<void> {
  setPlatform(createTestPlatform(folder));
  const scene = SCENES.find((known) => known.name === name);
  await scene?.act(folder, (fact) => writeSync(1, `${fact}\n`));
}

if (import.meta.main) {
  const [first, second, third] = process.argv.slice(2);
  if (first === '--act' && third) {
    await act(second, third);
  } else {
    const runs = Number(second ?? 200);
    if (!(runs > 0)) throw new Error(`${second} isn't a number of crashes`);
    const scenes = SCENES.filter(({ name }) => !first || name === first);
    if (scenes.length === 0) throw new Error(`There is no scene named ${first}`);
    for (const scene of scenes) {
      const problems = await crash(scene, runs);
      console.log(`${scene.name}: ${runs} crashes, ${problems.length} problems`);
      for (const problem of problems) console.log(`  ${problem}`);
      if (problems.length > 0) process.exitCode = 1;
    }
  }
}
