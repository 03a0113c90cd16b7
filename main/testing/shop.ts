import { createHash } from 'node:crypto';
import {
  existsSync,
  globSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { BusinessType } from '../../shared/business/businessTypes.ts';
import type { ModuleKey } from '../../shared/business/modules.ts';
import type { ServiceContext } from '../context.ts';
import { type NodeSqliteDriver, openDatabase } from '../db/driver.ts';
import { ensureIndexes } from '../db/indexes.ts';
import { runMigrations } from '../db/migrate.ts';
import { MIGRATIONS } from '../db/migrations/index.ts';
import { insertRow } from '../db/rows.ts';
import { seedDatabase } from '../db/seeds/index.ts';
import { tempPathFor } from '../files.ts';
import { AppContext } from '../host/context.ts';
import type { ChannelAnswer } from '../ipc/answers.ts';
import type { Channel } from '../ipc/contract.ts';
import { dispatch } from '../ipc/dispatch.ts';
import { registerAllHandlers } from '../ipc/handlers.ts';
import type { ChannelInput } from '../ipc/schemas/index.ts';
import { applicationRoot } from '../platform/application.ts';
import { runWithPlatform, setPlatform } from '../platform/platform.ts';
import { CloudServices } from '../services/cloud/cloudServices.ts';
import { completeOnboarding } from '../services/onboarding/completeOnboarding.ts';
import { getSettings } from '../services/settings/settings.ts';
import { hashSecret } from '../services/users/secrets.ts';
import { buildSessionUser } from '../services/users/sessionUser.ts';
import { createTestPlatform, type TestPlatform } from './platform.ts';
import { isRepeating, repeatable } from './repeatable.ts';

export type ShopOptions = {
  type?: BusinessType;
  /** Switched on beside those of the business type. */
  modules?: readonly ModuleKey[];
  currency?: string;
};

/** Everybody's password; the PINs differ. */
export const SHOP_PASSWORD = 'open sesame';

const PEOPLE = {
  owner: { fullName: 'Ada Owner', pin: '1111', role: 'super_admin' },
  manager: { fullName: 'Musa Manager', pin: '2222', role: 'manager' },
  cashier: { fullName: 'Chi Cashier', pin: '3333', role: 'cashier' },
} as const;

export type ShopPerson = keyof typeof PEOPLE;

export type Shop = {
  /** A test that closes and reopens the database may replace it. */
  db: NodeSqliteDriver;
  /** The shop's temporary folder, removed by `close`. */
  readonly folder: string;
  readonly branchId: number;
  readonly warehouseId: number;
  /** A service context, for the owner unless another user is named. With null it is that of work in the background. */
  ctx(as?: ShopPerson | null): ServiceContext;
  /** Sends a request through the dispatcher, as the owner unless another user is named. Rejects with the error. */
  call<C extends Channel>(
    channel: C,
    payload?: ChannelInput<C>,
    options?: { as?: ShopPerson | null },
  ): Promise<ChannelAnswer<C>>;
  /** The application context behind `call`. */
  readonly app: AppContext;
  /** The test platform. Broadcasts are recorded in `sent`. */
  readonly platform: TestPlatform;
  close(): void;
};

const DEVICE = 'test-till';
const ORIGIN = { device: 'Test till', ip: null };

/** A business after set-up, with a branch, a warehouse and three users, in a temporary database. */
export function openShop(options: ShopOptions = {}): Shop {
  const folder = mkdtempSync(join(tmpdir(), 'zorvaline-shop-'));
  const platform = createTestPlatform(folder);
  // For services that a test calls directly. With several shops open, the last one's platform wins.
  setPlatform(platform);
  const { data, database } = platform.paths;
  mkdirSync(data);
  writeFileSync(database, shopTemplate(options));
  const db = openDatabase(database);
  // Tests need no durability.
  db.exec('PRAGMA synchronous = OFF');
  const { id: branchId } = db.prepare<{ id: number }>('SELECT id FROM branches').get()!;
  const { id: warehouseId } = db.prepare<{ id: number }>('SELECT id FROM warehouses').get()!;
  // As at start-up. A program started on a copy of this shop then carries its open shifts over.
  db.prepare(`INSERT OR REPLACE INTO sync_state (key, value) VALUES ('device.self', ?)`).run(
    platform.deviceId(),
  );

  const app = new AppContext();
  app.db = db;
  app.cloud = new CloudServices(app, platform);
  registerAllHandlers();

  return {
    get db() {
      return app.db;
    },
    set db(reopened) {
      app.db = reopened;
    },
    app,
    platform,
    folder,
    branchId,
    warehouseId,
    ctx(as = 'owner') {
      const user = as && buildSessionUser(app.db, userId(app.db, as));
      // What runs in the background is nobody's, and in no branch.
      return { db: app.db, user, branchId: user && branchId, deviceId: platform.deviceId(), origin: ORIGIN };
    },
    async call(channel, payload, { as = 'owner' } = {}) {
      const reply = await runWithPlatform(platform, () =>
        app.withRequest(() => {
          app.setSession(as && buildSessionUser(app.db, userId(app.db, as)));
          return dispatch(app, channel, payload);
        }),
      );
      if (reply.ok) return reply.data as ChannelAnswer<typeof channel>;
      throw Object.assign(new Error(reply.error.message), reply.error);
    },
    close() {
      app.db.close();
      rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
    },
  };
}

function userId(db: NodeSqliteDriver, person: ShopPerson): number {
  return db.prepare<{ id: number }>('SELECT id FROM users WHERE username = ?').get(person)!.id;
}

/** What this process has read of the cached databases, by options. */
const templates = new Map<string, Buffer>();

/**
 * The database that test shops are copied from. Another test process may replace or remove its file at any time, and
 * each build has uuids of its own. The computers of one business must know the same people, so it is read only once.
 */
function shopTemplate(options: ShopOptions): Buffer {
  const key = JSON.stringify([options, isRepeating()]);
  const template = templates.get(key) ?? readFileSync(templateFile(options));
  templates.set(key, template);
  return template;
}

/** The cached file. It is built anew when the code that fills it changes. */
export function templateFile(options: ShopOptions): string {
  const folder = join(applicationRoot, 'node_modules', '.cache', 'shop-templates');
  const wanted = createHash('sha256').update(JSON.stringify(options)).digest('hex').slice(0, 12);
  const path = join(folder, `${codeDigest()}-${wanted}${isRepeating() ? '-same' : ''}.sqlite`);
  if (existsSync(path)) return path;

  mkdirSync(folder, { recursive: true });
  for (const name of readdirSync(folder)) {
    // Those of another ending are still being built, by a process that began before the code changed.
    if (name.endsWith('.sqlite') && !name.startsWith(codeDigest()))
      rmSync(join(folder, name), { force: true });
  }
  // Other test processes may be building the same file; the last rename wins.
  const stop = isRepeating() ? repeatable({ from: '2026-01-01T08:00:00Z', ids: 1 }) : undefined;
  const unfinished = tempPathFor(`${path}.${process.pid}`);
  const db = openDatabase(unfinished);
  db.exec('PRAGMA synchronous = OFF');
  runMigrations(db, MIGRATIONS);
  ensureIndexes(db);
  seedDatabase(db, getSettings(db).business_type);
  setUp(db, options);
  db.close();
  stop?.();
  renameSync(unfinished, path);
  return path;
}

let digest: string | undefined;

function codeDigest(): string {
  if (digest) return digest;
  const sources = globSync(
    [
      'main/db/**/*.ts',
      'main/services/{onboarding,settings,users}/*.ts',
      'main/services/atelier/{defaults,*/templates}.ts',
      'main/testing/shop.ts',
      'shared/**/*.ts',
    ],
    { cwd: applicationRoot, exclude: (name) => name === 'locales' || name.endsWith('.test.ts') },
  );
  const hash = createHash('sha256');
  for (const source of sources.sort()) hash.update(readFileSync(join(applicationRoot, source)));
  digest = hash.digest('hex').slice(0, 16);
  return digest;
}

function setUp(db: NodeSqliteDriver, { type = 'retail', modules = [], currency = 'USD' }: ShopOptions): void {
  const nobody: ServiceContext = { db, user: null, branchId: null, deviceId: DEVICE, origin: ORIGIN };
  const { owner, ...staff } = PEOPLE;
  completeOnboarding(nobody, {
    business_name: 'Corner Shop',
    business_type: type,
    currency,
    modules: Object.fromEntries(modules.map((key) => [key, true])),
    admin: { username: 'owner', full_name: owner.fullName, password: SHOP_PASSWORD, pin: owner.pin },
  });
  for (const [username, { fullName, pin, role }] of Object.entries(staff)) {
    const id = insertRow(nobody, 'users', {
      username,
      full_name: fullName,
      password_hash: hashSecret(SHOP_PASSWORD),
      pin_hash: hashSecret(pin),
    });
    db.prepare('INSERT INTO user_roles (user_id, role_id) SELECT ?, id FROM roles WHERE code = ?').run(
      id,
      role,
    );
  }
  // Tests that look at the outbox expect it to start empty.
  db.exec('DELETE FROM sync_queue');
}
