import { createHash } from 'node:crypto';
import { copyFileSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

import { type NodeSqliteDriver, openDatabase } from '../../main/db/driver.ts';
import { runMigrations } from '../../main/db/migrate.ts';
import { MIGRATIONS } from '../../main/db/migrations/index.ts';
import { seedDatabase } from '../../main/db/seeds/index.ts';
import { now } from '../../main/db/time.ts';
import { setPlatform } from '../../main/platform/platform.ts';
import { getSettings } from '../../main/services/settings/settings.ts';
import { openShop, type Shop, type ShopOptions } from '../../main/testing/shop.ts';
import { DOMAIN_ROWS } from './rows/index.ts';
import { copyFromCache, findCached, storeInCache, trackWorkingCopy } from './shopCache.ts';

/**
 * A private copy of the one large shop that all benches use: see `rows/base.ts` for what is in it. The options choose
 * its settings, not its rows. Commits wait for the disk, as in the program. Close it when done: it is over 1 GB.
 */
export async function openLargeShop(options?: ShopOptions): Promise<Shop> {
  const shop = openShop(options);
  trackWorkingCopy(shop.folder);
  try {
    const { path } = shop.db;
    const small = join(shop.folder, 'small.sqlite');
    shop.db.close();
    copyFileSync(path, small);
    await writeLargeDatabase(path);
    // The generator's own shop made its platform the current one.
    setPlatform(shop.platform);
    shop.db = openDatabase(path);
    // A cached one may lack migrations that change no table. The program would copy all of it before it ran them.
    runMigrations(shop.db, MIGRATIONS);
    copySettings(shop.db, small);
    seedDatabase(shop.db, getSettings(shop.db).business_type);
    return shop;
  } catch (error) {
    shop.db = openDatabase(':memory:');
    shop.close();
    throw error;
  }
}

function copySettings(db: NodeSqliteDriver, from: string): void {
  db.prepare('ATTACH ? AS small').run(from);
  db.exec(`
    INSERT OR REPLACE INTO settings SELECT * FROM small.settings;
    INSERT OR REPLACE INTO business_settings SELECT * FROM small.business_settings;
    DETACH small;
  `);
}

type Step = { file: string; key: string };

/** Starts from the cached database that has the most steps done, and does only the rest. */
async function writeLargeDatabase(destination: string): Promise<void> {
  const shop = openShop();
  try {
    const indexes = schemaOf(shop.db, 'index');
    const steps = generatorSteps(shop.db);
    const fileName = ({ key }: Step) => `${key}-${digest(...indexes.values())}.sqlite`;
    const last = steps.at(-1)!;
    if (!findCached(fileName(last))) await generate(shop, steps, indexes, fileName);
    copyFromCache(fileName(last), destination);
  } finally {
    shop.close();
  }
}

/**
 * A step's key covers the tables, its own source and that of the steps before it. It covers the date too: the sales
 * end at the moment of generation, and a report of "today" must not find an empty day.
 */
function generatorSteps(db: NodeSqliteDriver): Step[] {
  const source = (file: string) => readFileSync(join(import.meta.dirname, 'rows', file), 'utf8');
  let key = digest(now().slice(0, 10), ...schemaOf(db, 'table').values(), source('sql.ts'));
  return ['base.ts', ...DOMAIN_ROWS].map((file, position) => {
    key = digest(key, source(file));
    return { file, key: `${position === 0 ? 'base' : 'full'}-${key}` };
  });
}

async function generate(
  shop: Shop,
  steps: Step[],
  indexes: Map<string, string>,
  fileName: (step: Step) => string,
): Promise<void> {
  const { path } = shop.db;
  const done = steps.findLastIndex(({ key }) => findCached(key));
  if (done >= 0) {
    shop.db.close();
    copyFromCache(findCached(steps[done]!.key)!, path);
    shop.db = openDatabase(path);
  }
  const { db } = shop;
  // Random uuids land all over their indexes: without a cache that holds those, this takes ten times as long.
  db.exec('PRAGMA journal_mode = MEMORY; PRAGMA synchronous = OFF; PRAGMA cache_size = -1000000');

  if (done < 0) {
    // Building an index at the end is much quicker than keeping it up to date.
    setIndexes(db, new Map([...indexes].filter(([, sql]) => sql.startsWith('CREATE UNIQUE'))));
    await addRows(shop, steps[0]!);
  }
  setIndexes(db, indexes);
  if (done < 0 && steps.length > 1) storeInCache(path, fileName(steps[0]!));
  for (const step of steps.slice(Math.max(done, 0) + 1)) await addRows(shop, step);
  storeInCache(path, fileName(steps.at(-1)!));
}

async function addRows(shop: Shop, { file }: Step): Promise<void> {
  const began = performance.now();
  const { default: add }: { default: (shop: Shop) => void } = await import(`./rows/${file}`);
  shop.db.transaction(() => add(shop));
  console.error(`Large shop: rows/${file} took ${Math.round((performance.now() - began) / 1000)} s`);
}

/** Makes the indexes exactly the wanted ones: a cached database may come from a checkout that has others. */
function setIndexes(db: NodeSqliteDriver, wanted: Map<string, string>): void {
  const present = schemaOf(db, 'index');
  for (const [name, sql] of present) if (wanted.get(name) !== sql) db.exec(`DROP INDEX ${name}`);
  for (const [name, sql] of wanted) if (present.get(name) !== sql) db.exec(sql);
}

function schemaOf(db: NodeSqliteDriver, type: 'table' | 'index'): Map<string, string> {
  const rows = db
    .prepare<{ name: string; sql: string }>(
      'SELECT name, sql FROM sqlite_schema WHERE type = ? AND sql IS NOT NULL ORDER BY name',
    )
    .all(type);
  return new Map(rows.map(({ name, sql }) => [name, sql]));
}

function digest(...texts: string[]): string {
  return createHash('sha256').update(JSON.stringify(texts)).digest('hex').slice(0, 16);
}
