/*
 * Drives the renderer's core in a real browser page, where the tests stand in for the main
 * process. A function given to `page.evaluate` runs inside the page: it emits events, holds the
 * requests they cause, and answers or refuses them in the order a test needs. What it returns is
 * checked out here. The short waits let the page act on an answer before its state is read.
 */
import type { Page } from 'puppeteer-core';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { openPages, type Pages } from '../testing/pages.ts';
import { call } from './calls.ts';

let pages: Pages;
let page: Page;

beforeAll(async () => {
  pages = await openPages('testing/core.html');
});
afterAll(() => pages?.close());
beforeEach(async () => {
  page = await pages.open();
});
afterEach(() => page?.close());

describe('the person at the till', () => {
  it('stays signed out when an answer from before arrives late', async () => {
    const person = await page.evaluate(async () => {
      const { useApp, business, emit, asked, wait } = window.core;
      useApp.getState().applyBootstrap(business('ada'));
      emit('event.dataChanged', { channel: 'settings.update' });
      // Held unanswered until the sign-out is over: were this reading applied when it comes back,
      // it would sign the person in again.
      const late = await asked('app.bootstrap');
      const leaving = useApp.getState().logout();
      (await asked('auth.logout')).answer(null);
      await leaving;
      late.answer(business('ada'));
      await wait(20);
      return useApp.getState().session;
    });
    expect(person).toBeNull();
  });

  it('is not sent away when somebody else’s session ended on another till', async () => {
    const people = await page.evaluate(async () => {
      const { useApp, business, emit, asked, wait } = window.core;
      useApp.getState().applyBootstrap(business('ada'));
      const seen: (string | undefined)[] = [];
      // The same event comes twice: first the main process still knows the session, so ada stays;
      // then it answers null, and nobody is signed in.
      for (const session of [business('ada').session, null]) {
        emit('event.sessionExpired', {});
        (await asked('auth.session')).answer({ session });
        await wait(20);
        seen.push(useApp.getState().session?.username);
      }
      return seen;
    });
    expect(people).toEqual(['ada', null]);
  });

  it('follows a sign-in that another window of this computer made', async () => {
    const people = await page.evaluate(async () => {
      const { useApp, business, emit, asked, take, wait } = window.core;
      useApp.getState().applyBootstrap(business('ada'));
      emit('event.sessionExpired', {});
      (await asked('auth.session')).answer({ session: business('grace').session });
      await wait(20);
      // Read before the bootstrap is answered: ada must be gone already, not only once grace's
      // data has arrived.
      const between = useApp.getState().session;
      for (const request of take('app.bootstrap')) request.answer(business('grace'));
      await wait(20);
      return [between, useApp.getState().session?.username];
    });
    expect(people).toEqual([null, 'grace']);
  });

  it('starts afresh when the main till went back to a backup while this till was asleep', async () => {
    // Waiting starts before the reload is set off, or the navigation could be over before anybody
    // listens for it.
    const reloaded = page.waitForNavigation();
    await page.evaluate(() => {
      const { useApp, business } = window.core;
      useApp.getState().applyBootstrap({ ...business('ada'), restored_at: null });
      useApp.getState().applyBootstrap({ ...business('ada'), restored_at: '2026-03-02T10:00:00.000Z' });
    });
    await reloaded;
    // Undefined, not null: a freshly loaded store has not been told yet who is signed in, whereas
    // a sign-out leaves null.
    expect(await page.evaluate(() => window.core.useApp.getState().session)).toBeUndefined();
  });

  it('reads only their own notices on the screen, and none once signed out', async () => {
    const shown = await page.evaluate(async () => {
      const { useApp, business, emit, shown, wait } = window.core;
      // Only the notice that names user 3 may appear: the one without `user_ids` stays hidden from
      // ada too, and the last comes without a session.
      const news = (title: string, kind: string, user_ids?: number[]) =>
        emit('event.notification', { kind, title, user_ids });
      useApp.getState().applyBootstrap(business('ada'));
      news('Large discount', 'large_discount');
      news('Your payslip', 'hr.personal', [3]);
      news('Another payslip', 'hr.personal', [4]);
      await wait(20);
      useApp.setState({ session: null });
      news('Order ready', 'waiter');
      await wait(20);
      return shown;
    });
    expect(shown).toEqual(['Your payslip']);
  });

  it('costs one reading for a burst of changes, and keeps settings that are the same', async () => {
    const outcome = await page.evaluate(async () => {
      const { useApp, business, emit, take, wait } = window.core;
      useApp.getState().applyBootstrap(business('ada'));
      const { settings } = useApp.getState();
      // The events come 50 ms apart, so reading at each would make three requests; one is expected
      // once the 200 ms below have passed.
      for (const channel of ['settings.update', 'users.save', 'sales.checkout']) {
        emit('event.dataChanged', { channel });
        await wait(50);
      }
      await wait(200);
      const readings = take('app.bootstrap');
      readings[0]?.answer(business('ada'));
      await wait(20);
      return [readings.length, useApp.getState().settings === settings];
    });
    expect(outcome).toEqual([1, true]);
  });
});

it('a live list follows changes quietly, and the newest answer counts', async () => {
  const shown = await page.evaluate(async () => {
    const { emit, asked, wait, take } = window.core;
    const seen: (string | null | undefined)[] = [];
    const look = async () => {
      await wait(20);
      seen.push(document.querySelector('output')?.textContent);
    };
    (await asked('units.list')).answer([{ name: 'Box' }]);
    await look();
    emit('event.dataChanged', { channel: 'units.save' });
    const first = await asked('units.list');
    await look();
    emit('event.dataChanged', { channel: 'units.save' });
    (await asked('units.list')).answer([{ name: 'Pack' }]);
    first.answer([{ name: 'Crate' }]);
    await look();
    emit('event.dataChanged', { channel: 'units.save' });
    (await asked('units.list')).refuse('busy');
    await look();
    emit('event.dataChanged', { reason: 'sync_applied', tables: ['expenses'] });
    await wait(100);
    const afterSync = take('units.list').length;
    // What others did while the main till was out of reach was never announced here.
    emit('event.dataChanged', { reason: 'lan_reconnected' });
    await wait(100);
    return [...seen, afterSync, take('units.list').length];
  });
  // In order: Box; still Box while a reload is open; Pack, though the older reading's Crate came
  // after it; Pack again after a refused reload; no reading for a sync of expenses; one after
  // reconnecting.
  expect(shown).toEqual(['Box', 'Box', 'Pack', 'Pack', 0, 1]);
});

it('a live list follows its own window’s writes, but not those that a query makes on the side', async () => {
  const reloads = await page.evaluate(async () => {
    const { emit, asked, wait, take } = window.core;
    (await asked('units.list')).answer([]);
    emit('event.ownWrite', { channel: 'serials.register' });
    (await asked('units.list')).answer([]);
    // Here the write is announced under the list's own query. Taken for a change, each reading
    // could set off the next without end.
    emit('event.ownWrite', { channel: 'units.list' });
    await wait(100);
    return take('units.list').length;
  });
  expect(reloads).toBe(0);
});

describe('an action that moves stock or money', () => {
  // Clicks once, settles the request and returns its `request_key`. `wasRefused` does not count a
  // `lan_` code as a refusal, so `lan_unreachable` plays the lost answer, while `validation` is a
  // real refusal. The pause follows the answer, so it delays the next press.
  const press = (answers: 'answer' | 'lost' | 'refuse', pause = 0) =>
    page.evaluate(
      async (outcome, ms) => {
        const { asked, wait } = window.core;
        document.querySelector('button')?.click();
        const request = await asked('inventory.adjust');
        if (outcome === 'answer') request.answer({});
        else request.refuse(outcome === 'lost' ? 'lan_unreachable' : 'validation');
        await wait(ms);
        return (request.payload as { request_key: string }).request_key;
      },
      answers,
      pause,
    );

  it('carries one key through a double press and a lost answer, and a new one for the next action', async () => {
    // The lost answer keeps its key for the second press. The third comes 200 ms after an answer,
    // within `DOUBLE_PRESS`, and shares it too. After 1100 ms the key has run out, so the fourth
    // gets a new one, which its refusal ends at once.
    const lost = await press('lost');
    expect(await press('answer', 200)).toBe(lost);
    expect(await press('answer', 1100)).toBe(lost);
    const next = await press('refuse');
    expect(next).not.toBe(lost);
    expect(await press('answer')).not.toBe(next);
  });

  it('is a new one when it is asked for again long after its answer got lost', async () => {
    const lost = await press('lost');
    await page.evaluate(() => {
      // Moves only the page's clock, which `useOnce` compares with the time until which a key is
      // held; 301 seconds on, that must have passed.
      const later = Date.now() + 301_000;
      Date.now = () => later;
    });
    expect(await press('answer')).not.toBe(lost);
  });
});

it('a large photograph leaves small, and an animation as it is', async () => {
  const sizes = await page.evaluate(async () => {
    const canvas = new OffscreenCanvas(3000, 2000);
    const pen = canvas.getContext('2d')!;
    for (let i = 0; i < 3000; i++) {
      pen.fillStyle = `hsl(${i * 7} 80% 50%)`;
      pen.fillRect((i * 97) % 3000, (i * 61) % 2000, 60, 60);
    }
    const photo = await canvas.convertToBlob({ type: 'image/jpeg', quality: 1 });
    const { blob, name, width, height } = await window.core.optimiseImage(new File([photo], 'shelf.one.jpg'));
    // Holds the JPEG's bytes, so only name and type mark it as an animation; the very same file
    // object must come back.
    const gif = new File([photo], 'dance.GIF', { type: 'image/gif' });
    const kept = await window.core.optimiseImage(gif);
    return [name, width, height, blob.size <= 250_000, kept.blob === gif, kept.name];
  });
  // The longer edge goes from 3000 to 1200, a factor of 0.4, so 2000 becomes 800. Only the last
  // extension is replaced.
  expect(sizes).toEqual(['shelf.one.webp', 1200, 800, true, true, 'dance.GIF']);
});

/** Never run: the type checker tests it. */
export async function misuse() {
  // @ts-expect-error a misspelt channel
  await call('units.lst');
  // @ts-expect-error a missing payload
  await call('units.save');
  // @ts-expect-error a misspelt field
  await call('units.save', { nam: 'Box' });
  // @ts-expect-error a field of the wrong type
  await call('units.save', { name: 7 });
  const [unit] = await call('units.save', { name: 'Box' });
  // @ts-expect-error a field that the answer lacks
  unit?.nam;
}
