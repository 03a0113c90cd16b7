/*
 * Sends requests through `dispatch` as a window would, against a fresh database and a test
 * platform for each test, and checks the reply, what was broadcast and what stayed in the tables.
 * The handlers are the real ones; where a test needs a failing, writing or counting handler, it
 * swaps the registration for its own duration. The registry outlives a single test, while context,
 * platform and database do not. Around that core, the tests cover request keys, guards, pushes to
 * waiters, callbacks at the end of a request and sessions kept apart between concurrent requests.
 */
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';

import { AppError } from '../errors.ts';
import { AppContext } from '../host/context.ts';
import { setPlatform } from '../platform/platform.ts';
import { queuePush } from '../services/waiters/pushes.ts';
import { asOwner, openEmptyDatabase } from '../testing/database.ts';
import { createTestPlatform, type TestPlatform } from '../testing/platform.ts';
import { dispatch } from './dispatch.ts';
import { registerAllHandlers } from './handlers.ts';
import { once, pruneRequestKeys } from './once.ts';
import { guard, handle, type Registration, registrationOf, serve } from './registry.ts';
import { whenRequestEnds } from './request.ts';

let ctx: AppContext;
let platform: TestPlatform;
let close: () => void;

// Runs once for the file and not before each test, because registering a channel a second time
// throws. It must also come before the describe blocks, one of which reads a registration while
// tests are being collected.
registerAllHandlers();

beforeEach(() => {
  const database = openEmptyDatabase();
  close = database.close;
  platform = createTestPlatform(database.folder);
  setPlatform(platform);
  ctx = new AppContext();
  ctx.db = database.db;
  ctx.setSession(asOwner(ctx.db).user);
});
afterEach(() => close());

/** Other test files share the registry, so it is put back after the test. */
function replaceRegistration(channel: string, changes: Partial<Registration>): void {
  // The registered object itself is changed, since that is what `dispatch` finds. The saved copy
  // is shallow: it restores replaced properties, but not changes made inside `meta` or `guards`.
  const registration = registrationOf(channel)!;
  const original = { ...registration };
  Object.assign(registration, changes);
  onTestFinished(() => void Object.assign(registration, original));
}

/**
 * Keeps the signed-in user but leaves a single right and no super admin flag, so that permission
 * checks really apply.
 */
const asCashier = () =>
  ctx.setSession({ ...ctx.session!, permissions: ['product.view'], is_super_admin: false });
/**
 * Reduces a reply to its error, or to the word "answered", so that one expectation can cover both
 * outcomes.
 */
const refusal = async (channel: string, payload?: unknown) => {
  const reply = await dispatch(ctx, channel, payload);
  return reply.ok ? 'answered' : reply.error;
};

it('carries a change to the database and back, and tells every window', async () => {
  const reply = await dispatch(ctx, 'categories.save', { name: '  Tea ', unknown: 1 });
  expect(reply).toMatchObject({ ok: true, data: [{ name: 'Tea', product_count: 0 }] });
  expect(platform.sent).toEqual([{ channel: 'event.dataChanged', payload: { channel: 'categories.save' } }]);
});

// A preview flag silences the announcement just for the two import channels. Here the category is
// really saved, so the windows must hear of it.
it('announces a write that merely carries a preview flag', async () => {
  await dispatch(ctx, 'categories.save', { name: 'Tea', preview: true });
  expect(platform.sent).toHaveLength(1);
});

// `wrote` reports a change that the channel's name does not give away. "units.save" is announced
// as a write and needs no mark; "units.list" counts as a read, so a delete inside it must be
// marked.
it('marks the reply of a write that is not announced, and no other', async () => {
  expect(await dispatch(ctx, 'units.list', null)).not.toHaveProperty('wrote');
  expect(await dispatch(ctx, 'units.save', { name: 'Box' })).not.toHaveProperty('wrote');
  replaceRegistration('units.list', { handler: () => ctx.db.exec('DELETE FROM units') });
  expect(await dispatch(ctx, 'units.list', null)).toHaveProperty('wrote', true);
  // As "payroll.post" does when it sends the run for approval.
  replaceRegistration('units.list', {
    handler() {
      ctx.db.exec('DELETE FROM units');
      throw new Error('Waiting');
    },
  });
  // The delete ran outside a transaction, so it outlasts the error. A refused request can
  // therefore still have written.
  expect(await dispatch(ctx, 'units.list', null)).toMatchObject({ ok: false, wrote: true });
  // As "sales.tryCheckout" does, which leaves nothing behind.
  replaceRegistration('units.list', {
    handler() {
      ctx.db.transaction(() => {
        ctx.db.exec('DELETE FROM units');
        throw new Error('Undone');
      });
    },
  });
  expect(await dispatch(ctx, 'units.list', null)).not.toHaveProperty('wrote');
});

describe('refuses', () => {
  it('what nobody has the right to ask, before anything else is looked at', async () => {
    expect(await refusal('sales.nothing')).toMatchObject({
      code: 'unknown_channel',
      details: { channel: 'sales.nothing' },
    });
    asCashier();
    // The payload 17 would fail validation as well. Getting "forbidden" shows that rights are
    // checked before the input is parsed.
    expect(await refusal('categories.save', 17)).toMatchObject({
      code: 'forbidden',
      details: { permission: 'product.edit' },
    });
    ctx.setSession(null);
    expect(await refusal('categories.list')).toMatchObject({
      code: 'unauthenticated',
      key: 'errors.session_ended',
    });
  });

  it('input that breaks a rule, naming the field', async () => {
    // No payload at all is reported like an empty form: the first required field is named.
    expect(await refusal('categories.save')).toEqual({
      code: 'validation',
      message: 'name is required',
      details: { field: 'name' },
      key: 'errors.validation.field_required',
      params: { field: 'name' },
    });
    expect(await refusal('categories.save', { name: 'Tea', sort_order: 'first' })).toMatchObject({
      key: 'errors.validation.field_invalid',
      params: { field: 'sort_order' },
    });
    // The key "A b" breaks the rule for record keys. Zod nests that rule's own message inside an
    // `invalid_key` issue, and `firstProblem` has to dig it out for the user to see it.
    expect(await refusal('categories.save', { name: 'Tea', custom_fields: { 'A b': 1 } })).toMatchObject({
      message: 'That is not a custom field',
    });
  });

  it('and says no more than is safe when something breaks', async () => {
    const error = vi.spyOn(platform.log, 'error');
    // The query then fails with "no such table", which `toClientError` maps to the code "schema".
    // The exact comparison below would fail if the reply carried details; the original text goes
    // to the log.
    ctx.db.exec('DROP TABLE categories');
    const reply = await refusal('categories.list');
    expect(reply).toEqual({ code: 'schema', key: 'errors.schema', message: expect.any(String) });
    expect(error).toHaveBeenCalledOnce();
  });
});

describe('a request with a key', () => {
  const channel = 'brands.save';
  // Taken while tests are being collected, before `beforeEach` puts the counting handler in its
  // place. Read later, it could be that wrapper, which would then call itself.
  const { handler: saveBrand } = registrationOf(channel)!;
  let runs = 0;

  beforeEach(() => {
    runs = 0;
    // Replaces the whole `meta`, so the channel keeps no permission or module rule here, just
    // `once`.
    replaceRegistration(channel, {
      meta: { once: true },
      handler(context, input) {
        runs += 1;
        return saveBrand(context, input);
      },
    });
  });

  it('runs once and gives every repeat the first answer', async () => {
    const payload = { name: 'Acme', request_key: 'press-0001' };
    const first = await dispatch(ctx, channel, payload);
    expect(await dispatch(ctx, channel, payload)).toEqual(first);
    expect(runs).toBe(1);
    // The request key is the same but the name differs, so the handler runs again: a stored answer
    // belongs to key and payload together.
    await dispatch(ctx, channel, { ...payload, name: 'Bolt' });
    expect(runs).toBe(2);
  });

  it('leaves nothing behind when it fails, so that the next try runs', async () => {
    await dispatch(ctx, channel, { name: 'Acme' });
    const again = { name: 'acme', request_key: 'press-0002' };
    // "acme" is refused while "Acme" exists. After the delete the same key succeeds, which shows
    // that the failed try stored neither an answer nor its key.
    expect(await refusal(channel, again)).toMatchObject({ code: 'validation' });
    ctx.db.exec('DELETE FROM brands');
    expect(await refusal(channel, again)).toBe('answered');
  });

  it('is refused whole by a full disk, and runs at the next press once there is room', async () => {
    const pages = ctx.db.prepare<{ page_count: number }>('PRAGMA page_count').get()!.page_count;
    const rows = () => ctx.db.prepare<{ n: number }>('SELECT COUNT(*) AS n FROM brands').get()!.n;
    // With the limit at the current size the file cannot grow, so inserts use up the free space in
    // existing pages until one is refused. The bound of 2000 ends the loop if that never happens,
    // and the next expectation then fails.
    ctx.db.exec(`PRAGMA max_page_count = ${pages}`);
    let stored = 0;
    let refused: unknown = 'answered';
    while (refused === 'answered' && stored < 2000) {
      refused = await refusal(channel, { name: `Brand ${++stored}`, request_key: `press-${stored}-long` });
    }
    expect(refused).toMatchObject({ code: 'disk_full' });
    // `stored` counts tries, including the refused one. If the 40th is refused, 39 rows must
    // exist; repeating it with the same key makes 40.
    expect(rows()).toBe(stored - 1);

    ctx.db.exec(`PRAGMA max_page_count = ${pages * 2}`);
    expect(await refusal(channel, { name: `Brand ${stored}`, request_key: `press-${stored}-long` })).toBe(
      'answered',
    );
    expect(rows()).toBe(stored);
  });

  it('writes nothing when its handler returns a promise', async () => {
    // The brand is saved before the promise is returned, so an empty result from both tables
    // proves that the write was rolled back along with the key.
    replaceRegistration(channel, { handler: (context, input) => Promise.resolve(saveBrand(context, input)) });
    expect(await refusal(channel, { name: 'Acme', request_key: 'press-0004' })).toMatchObject({
      code: 'unexpected',
    });
    expect(ctx.db.prepare('SELECT name FROM brands UNION SELECT key FROM request_keys').all()).toEqual([]);
  });

  it('waits for the first run on a channel that may be async', async () => {
    const printer = Promise.withResolvers<string>();
    const print = vi.fn(() => printer.promise);
    const retry = () => once(ctx, 'printing.retryJob', 'press-0003', { id: 1 }, print);
    // Both calls start before the printer answers, so the second has to join the pending run. The
    // third, made after it has ended, gets the remembered answer.
    const both = [retry(), retry()];
    printer.resolve('printed');
    expect(await Promise.all(both)).toEqual(['printed', 'printed']);
    expect(await retry()).toBe('printed');
    expect(print).toHaveBeenCalledOnce();
  });

  it('is remembered for seven days', async () => {
    const payload = { name: 'Acme', request_key: 'press-0005' };
    // Backdates the stored keys instead of moving the clock: 6.9 days is still remembered, 7.1 is
    // pruned. The second run meets the brand that the first one saved, but `runs` goes up before
    // the save, so its outcome does not matter.
    const repeatAfter = (days: number) => {
      const stored = new Date(Date.now() - days * 86_400_000);
      ctx.db.prepare('UPDATE request_keys SET created_at = ?').run(stored);
      pruneRequestKeys(ctx);
      return dispatch(ctx, channel, payload);
    };
    await dispatch(ctx, channel, payload);
    await repeatAfter(6.9);
    expect(runs).toBe(1);
    await repeatAfter(7.1);
    expect(runs).toBe(2);
  });
});

it('refuses a second registration of a channel, and keeps the first with its rights', () => {
  expect(() => handle('units.list', { public: true }, () => [])).toThrow('registered twice');
  expect(registrationOf('units.list')!.meta.public).toBeUndefined();
});

it('refuses an async handler on a once-only channel', () => {
  // @ts-expect-error its writes would be committed before its request key
  expect(() => serve('units.save', { once: true }, async () => [])).toThrow('cannot be async');
});

it('lets guards change or refuse what reaches the handler', async () => {
  guard('units.save', (_, input) => (input.name === 'secret' ? { ...input, name: 'Known' } : undefined));
  // Guards are pushed onto the shared registration, so this one is taken off again. `pop` is right
  // as long as no other guard is added to the channel after it.
  onTestFinished(() => void registrationOf('units.save')!.guards.pop());
  expect(await dispatch(ctx, 'units.save', { name: 'secret' })).toMatchObject({ data: [{ name: 'Known' }] });
});

it('still answers when the windows cannot be told: what was asked is settled by then', async () => {
  // Both requests have something to send: the save announces its change and has a push waiting,
  // the refused one just the push. Neither reply may turn into the broadcast's error.
  platform.broadcast = () => {
    throw new Error('no window');
  };
  const ready = () => queuePush({ user_ids: [3], kind: 'ready', table_id: 1, order_id: null });
  ready();
  expect(await refusal('categories.save', { name: 'Tea' })).toBe('answered');
  ready();
  expect(await refusal('sales.nothing')).toMatchObject({ code: 'unknown_channel' });
});

it('sends the waiters their pushes after a refusal too', async () => {
  queuePush({ user_ids: [3], kind: 'ready', table_id: 1, order_id: null });
  await refusal('sales.nothing');
  expect(platform.sent.map((event) => event.channel)).toEqual(['event.waiter']);
});

it('tells what waits for the end of a request how it ended', async () => {
  const done: boolean[] = [];
  const run = async (fails: boolean) => {
    replaceRegistration('categories.list', {
      handler() {
        // Registered from inside the handler, while the request is running. The flag says whether
        // it succeeded, and a failure must call back too.
        whenRequestEnds((succeeded) => done.push(succeeded));
        if (fails) throw new Error('no');
        return [];
      },
    });
    await dispatch(ctx, 'categories.list', null);
  };
  await run(true);
  await run(false);
  expect(done).toEqual([false, true]);
});

it('keeps the person of one request apart from everybody else’s, across waits', async () => {
  const seen = (name: string) =>
    ctx.withRequest(async () => {
      // Each request starts without a session, although the owner is signed in on the context
      // outside.
      expect(ctx.session).toBeNull();
      ctx.setSession({ ...asOwner(ctx.db).user!, full_name: name });
      // The wait lets both requests set their person before either reads it back. With one shared
      // session, both would see the name set last.
      await new Promise((resolve) => setTimeout(resolve, 2));
      return ctx.serviceContext().user?.full_name;
    });
  expect(await Promise.all([seen('Ben'), seen('Cem')])).toEqual(['Ben', 'Cem']);
  expect(ctx.session?.full_name).toBe('Ada Owner');
});

/** Never run: the type checker tests it. */
export function misuse() {
  // @ts-expect-error a misspelt channel
  handle('units.lst', {}, () => []);
  // @ts-expect-error a right that nobody has
  handle('units.list', { permission: 'unit.view' }, () => []);
  // @ts-expect-error an answer without the fields that the screens read
  handle('units.list', {}, () => [{ id: 1 }]);
  // @ts-expect-error a field that the schema lacks
  handle('units.save', {}, (_, unit) => [unit.nam]);
  // @ts-expect-error a promise on a once-only channel
  handle('units.save', { once: true }, () => Promise.resolve([]));
  // @ts-expect-error a misspelt error code
  new AppError('not_fuond', 'No such unit');
  // @ts-expect-error an event with the wrong payload
  ctx.broadcast('event.dataChanged', { chanel: 'units.save' });
  // @ts-expect-error the same through the platform
  platform.broadcast('event.notification', { title: 'No kind' });
}
