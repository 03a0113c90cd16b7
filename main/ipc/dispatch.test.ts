import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import { AppContext } from '../host/context.ts';
import { setPlatform } from '../host/platform.ts';
import { queuePush } from '../services/waiters/pushes.ts';
import { asOwner, openEmptyDatabase } from '../testing/database.ts';
import { createTestPlatform, type TestPlatform } from '../testing/platform.ts';
import { dispatch } from './dispatch.ts';
import { registerAllHandlers } from './handlers.ts';
import { guard, handle, registrationOf } from './registry.ts';
import { whenRequestEnds } from './request.ts';

let ctx: AppContext;
let platform: TestPlatform;
let close: () => void;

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

const asCashier = () =>
  ctx.setSession({ ...ctx.session!, permissions: ['product.view'], is_super_admin: false });
const refusal = async (channel: string, payload?: unknown) => {
  const reply = await dispatch(ctx, channel, payload);
  return reply.ok ? 'answered' : reply.error;
};

it('carries a change to the books and back, and tells every window', async () => {
  const reply = await dispatch(ctx, 'categories.save', { name: '  Tea ', unknown: 1 });
  expect(reply).toMatchObject({ ok: true, data: [{ name: 'Tea', product_count: 0 }] });
  expect(platform.sent).toEqual([{ channel: 'event.dataChanged', payload: { channel: 'categories.save' } }]);
});

describe('refuses', () => {
  it('what nobody has the right to ask, before anything else is looked at', async () => {
    expect(await refusal('sales.nothing')).toMatchObject({
      code: 'unknown_channel',
      details: { channel: 'sales.nothing' },
    });
    asCashier();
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
    expect(await refusal('categories.save')).toEqual({
      code: 'validation',
      message: 'name is required',
      key: 'errors.validation.field_required',
      params: { field: 'name' },
    });
    expect(await refusal('categories.save', { name: 'Tea', sort_order: 'first' })).toMatchObject({
      key: 'errors.validation.field_invalid',
      params: { field: 'sort_order' },
    });
    expect(await refusal('categories.save', { name: 'Tea', custom_fields: { 'A b': 1 } })).toMatchObject({
      message: 'That is not a custom field',
    });
  });

  it('and says no more than is safe when something breaks', async () => {
    const error = vi.spyOn(platform.log, 'error');
    ctx.db.exec('DROP TABLE categories');
    const reply = await refusal('categories.list');
    expect(reply).toEqual({ code: 'schema', key: 'errors.schema', message: expect.any(String) });
    expect(error).toHaveBeenCalledOnce();
  });
});

describe('a request with a key', () => {
  const channel = 'brands.save';
  const original = registrationOf(channel)!;
  let runs = 0;

  beforeEach(() => {
    runs = 0;
    handle(channel, { once: true }, (context, input) => {
      runs += 1;
      return original.handler(context, input) as never;
    });
  });
  afterEach(() => handle(channel, original.meta, original.handler as never));

  it('runs once and gives every repeat the first answer', async () => {
    const payload = { name: 'Acme', request_key: 'press-0001' };
    const first = await dispatch(ctx, channel, payload);
    expect(await dispatch(ctx, channel, payload)).toEqual(first);
    expect(runs).toBe(1);
    await dispatch(ctx, channel, { ...payload, name: 'Bolt' });
    expect(runs).toBe(2);
  });

  it('leaves nothing behind when it fails, so that the next try runs', async () => {
    await dispatch(ctx, channel, { name: 'Acme' });
    const again = { name: 'acme', request_key: 'press-0002' };
    expect(await refusal(channel, again)).toMatchObject({ code: 'validation' });
    ctx.db.exec('DELETE FROM brands');
    expect(await refusal(channel, again)).toBe('answered');
  });

  it('is refused whole by a full disk, and runs at the next press once there is room', async () => {
    const pages = ctx.db.prepare<{ page_count: number }>('PRAGMA page_count').get()!.page_count;
    const rows = () => ctx.db.prepare<{ n: number }>('SELECT COUNT(*) AS n FROM brands').get()!.n;
    ctx.db.exec(`PRAGMA max_page_count = ${pages}`);
    let stored = 0;
    let refused: unknown = 'answered';
    while (refused === 'answered' && stored < 2000) {
      refused = await refusal(channel, { name: `Brand ${++stored}`, request_key: `press-${stored}-long` });
    }
    expect(refused).toMatchObject({ code: 'unexpected' });
    expect(rows()).toBe(stored - 1);

    ctx.db.exec(`PRAGMA max_page_count = ${pages * 2}`);
    expect(await refusal(channel, { name: `Brand ${stored}`, request_key: `press-${stored}-long` })).toBe(
      'answered',
    );
    expect(rows()).toBe(stored);
  });

  it('waits for the first run when that is still at work', async () => {
    let finish = () => {};
    handle(channel, { once: true }, async () => {
      runs += 1;
      await new Promise<void>((resolve) => {
        finish = resolve;
      });
      return [];
    });
    const payload = { name: 'Acme', request_key: 'press-0003' };
    const both = [dispatch(ctx, channel, payload), dispatch(ctx, channel, payload)];
    finish();
    expect(await Promise.all(both)).toEqual([
      { ok: true, data: [] },
      { ok: true, data: [] },
    ]);
    expect(runs).toBe(1);
  });
});

it('lets guards change or refuse what reaches the handler', async () => {
  guard('units.save', (_, input) => (input.name === 'secret' ? { ...input, name: 'Known' } : undefined));
  expect(await dispatch(ctx, 'units.save', { name: 'secret' })).toMatchObject({ data: [{ name: 'Known' }] });
});

it('still answers when the windows cannot be told: what was asked is settled by then', async () => {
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
  const { meta, handler } = registrationOf('categories.list')!;
  const run = async (fails: boolean) => {
    handle('categories.list', {}, () => {
      whenRequestEnds((succeeded) => done.push(succeeded));
      if (fails) throw new Error('no');
      return [];
    });
    await dispatch(ctx, 'categories.list', null);
  };
  await run(true);
  await run(false);
  handle('categories.list', meta, handler as never);
  expect(done).toEqual([false, true]);
});

it('keeps the person of one request apart from everybody else’s, across waits', async () => {
  const seen = (name: string) =>
    ctx.withRequest(async () => {
      expect(ctx.session).toBeNull();
      ctx.setSession({ ...asOwner(ctx.db).user!, full_name: name });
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
}
