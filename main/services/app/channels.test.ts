/*
 * Sends requests through the IPC dispatcher to the channels of the app and of onboarding, and
 * checks the replies with what they leave behind. Handlers are registered once, while each test
 * gets an empty database, a new context and a test platform of its own. Nobody is signed in at
 * first, so a test that needs a session sets one itself. A reply is an envelope: ok with data, or
 * ok false with an error, so refusals are read from the reply and not caught.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { seedDatabase } from '../../db/seeds/index.ts';
import { AppContext } from '../../host/context.ts';
import { dispatch } from '../../ipc/dispatch.ts';
import { registerAllHandlers } from '../../ipc/handlers.ts';
import type { SaveFileRequest } from '../../platform/platform.ts';
import { setPlatform } from '../../platform/platform.ts';
import { asOwner, openEmptyDatabase } from '../../testing/database.ts';
import { createTestPlatform } from '../../testing/platform.ts';
import { CloudServices } from '../cloud/cloudServices.ts';

registerAllHandlers();

let database: ReturnType<typeof openEmptyDatabase>;
let app: AppContext;

beforeEach(() => {
  database = openEmptyDatabase();
  app = new AppContext();
  app.db = database.db;
  const platform = createTestPlatform(database.folder);
  setPlatform(platform);
  app.cloud = new CloudServices(app, platform);
});
afterEach(() => database.close());

test('a window gets what it draws before anybody signs in, and no secret with it', async () => {
  const add = database.db.prepare(
    `INSERT INTO users (username, full_name, password_hash, pin_hash, uuid, created_at, updated_at)
     VALUES (?, ?, 'hash', ?, ?, '', '')`,
  );
  // Ada gets an enabled TOTP row besides her PIN, Ben has the PIN only. A PIN alone doesn't sign
  // in somebody with codes, hence has_pin 0 for Ada and 1 for Ben.
  const codes = add.run('codes', 'Ada', 'pin-hash', 'a').lastInsertRowid;
  add.run('pin', 'Ben', 'pin-hash', 'b');
  database.db
    .prepare(`INSERT INTO user_totp (user_id, secret, enabled_at, created_at) VALUES (?, 's', 'now', '')`)
    .run(codes);

  const reply = await dispatch(app, 'app.bootstrap', {});
  expect(reply).toMatchObject({
    ok: true,
    data: {
      onboarded: false,
      session: null,
      needs_demo: true,
      sign_in: { layout: 'centred' },
      users: [
        { full_name: 'Ada', has_pin: 0 },
        { full_name: 'Ben', has_pin: 1 },
      ],
    },
  });
  // Both stored values, 'hash' and 'pin-hash', contain this word, and so do the column names, so
  // one search covers them all.
  expect(JSON.stringify(reply)).not.toContain('hash');
});

test('a business is set up once, and its owner is signed in', async () => {
  seedDatabase(database.db, 'general');
  const answers = {
    business_name: 'Corner Shop',
    business_type: 'bakery',
    currency: 'JPY',
    admin: { full_name: 'Ada Owner', username: 'ada', password: 'open sesame' },
  };
  // The yen has no smaller unit, which is why zero decimal places are expected.
  expect(await dispatch(app, 'settings.completeOnboarding', answers)).toMatchObject({
    ok: true,
    data: { onboarded: true, session: { username: 'ada' }, settings: { decimal_places: 0 } },
  });
  // Signed out first, or the session left by the first setup would hide whether the refused second
  // one signed anybody in.
  app.setSession(null);
  const second = { ...answers, admin: { ...answers.admin, username: 'eve' } };
  expect(await dispatch(app, 'settings.completeOnboarding', second)).toMatchObject({ ok: false });
  expect(app.session).toBeNull();
  expect(database.db.prepare('SELECT username FROM users').all()).toEqual([{ username: 'ada' }]);
});

test('exported logs hold no secret, and only web addresses are opened', async () => {
  let saved: SaveFileRequest | undefined;
  const opened: string[] = [];
  const platform = createTestPlatform(database.folder, {
    saveFile: async (request) => {
      saved = request;
      return { path: '/chosen.txt' };
    },
    openExternal: async (url) => {
      opened.push(url);
    },
  });
  setPlatform(platform);
  app.setSession(asOwner(database.db).user);
  mkdirSync(platform.paths.logs, { recursive: true });
  // The value has a space in it: redaction has to take everything between the quotes, not just the
  // first word.
  writeFileSync(join(platform.paths.logs, 'main.log'), 'push {"api_key":"abc def"} failed');
  expect(await dispatch(app, 'app.exportLogs', {})).toEqual({ ok: true, data: { path: '/chosen.txt' } });
  expect(saved?.contents).toMatch(/^Zorvaline .+ diagnostics\nHost: desktop\n/);
  expect(saved?.contents).toContain('===== main.log =====\npush {"api_key":"[redacted]"} failed');

  // The upper-case scheme has to pass and reach the platform unchanged, as the last check shows.
  await dispatch(app, 'app.openExternal', { url: 'HTTPS://example.com' });
  expect(await dispatch(app, 'app.openExternal', { url: 'file:///etc/passwd' })).toMatchObject({
    ok: false,
    error: { code: 'invalid_url' },
  });
  expect(opened).toEqual(['HTTPS://example.com']);
});

test('a computer whose clock has fallen back says when it was last used, until most was recorded since', async () => {
  // The rows are told apart by the order in which they are added, not by their day, since the
  // clock check reads the latest 500 by id.
  const record = (day: string, entries: number) => {
    const add = database.db.prepare('INSERT INTO audit_logs (action, entity, created_at) VALUES (?, ?, ?)');
    for (let n = 0; n < entries; n++) add.run('sale.completed', 'sale', `${day}T10:00:00.000Z`);
  };
  const fellBackFrom = async () => {
    const reply = await dispatch(app, 'app.bootstrap', {});
    return reply.ok && (reply.data as { clock_fell_back_from: string | null }).clock_fell_back_from;
  };
  expect(await fellBackFrom()).toBeNull();
  record('2026-01-05', 5);
  expect(await fellBackFrom()).toBeNull();
  record('2999-12-30', 20);
  record('2026-01-06', 2);
  // Of the 27 entries recorded here 20 lie ahead, and 40 > 27, so the latest of them is the
  // answer.
  expect(await fellBackFrom()).toBe('2999-12-30T10:00:00.000Z');
  record('2026-01-06', 30);
  // Thirty more bring it to 20 of 57, and 40 > 57 fails: the far date now counts as the mistake.
  expect(await fellBackFrom()).toBeNull();
});
