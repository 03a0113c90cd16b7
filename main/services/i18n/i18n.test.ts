/*
 * Tests the shop's own wording and languages, mostly by calling the services on an empty database
 * as its owner. Saved wordings are read back through the list, the override map and the audit log,
 * which should agree on what is stored. The last test goes through the channels instead, since
 * rights and sessions come into play there.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';

import type { ServiceContext } from '../../context.ts';
import { insertRow } from '../../db/rows.ts';
import { asOwner, openEmptyDatabase } from '../../testing/database.ts';
import { openShop } from '../../testing/shop.ts';
import { addLanguage, removeLanguage, setUserLanguage } from './languages.ts';
import {
  importOverrides,
  listOverrides,
  overrideMap,
  resetOverride,
  saveOverride,
  stableUuid,
} from './wording.ts';

const SAVE = 'common.actions.save';
let database: ReturnType<typeof openEmptyDatabase>;
let ctx: ServiceContext;

beforeEach(() => {
  database = openEmptyDatabase();
  ctx = asOwner(database.db);
  // Gives the acting user a row, from which the name beside a wording is read and in which a
  // person's own language is stored.
  insertRow(ctx, 'users', { username: 'owner', full_name: 'Ada Owner', is_active: 1 });
});
afterEach(() => database.close());

/**
 * The actions in the order in which they were logged, so tests can tell that a call logged
 * nothing.
 */
const audited = () =>
  database.db
    .prepare<{ action: string }>('SELECT action FROM audit_logs ORDER BY id')
    .all()
    .map((entry) => entry.action);

test('a message goes from wording to review mark to cleared and back, in one row', () => {
  // Leaving out the review mark keeps the one that is stored: "Gardez" is saved without it and is
  // still reviewed.
  const word = (text: string | null, reviewed?: boolean) =>
    saveOverride(ctx, { lang: 'fr', key: SAVE, text, reviewed });

  // A blank text without a mark leaves nothing to store, so there is neither a row nor an audit
  // entry.
  expect(word('  ', false)).toBeNull();
  expect(audited()).toEqual([]);
  expect(word(' Garder ', true)).toMatchObject({
    text: ' Garder ',
    reviewed: true,
    updated_by_name: 'Ada Owner',
  });
  expect(word('Gardez')).toMatchObject({ text: 'Gardez', reviewed: true });
  // Blank text clears the wording but not the mark. The message stays on record with a null text,
  // and the override map leaves it out.
  expect(word(' ')).toMatchObject({ text: null, reviewed: true });
  expect(overrideMap(database.db)).toEqual({});
  expect(word(null, false)).toBeNull();
  expect(listOverrides(ctx, 'fr')).toEqual([]);
  expect(word('Garder')).toMatchObject({ text: 'Garder', reviewed: false });

  // Clearing the message and wording it again must end in a single row under the uuid made from
  // its language and key.
  const rows = database.db.prepare('SELECT uuid FROM translation_overrides').all();
  expect(rows).toEqual([{ uuid: stableUuid('fr', SAVE) }]);
  expect(audited().slice(-2)).toEqual(['translations.reset', 'translations.saved']);
});

test('every till gives a wording the same uuid, whatever its version', () => {
  // Compared with a fixed value, because tills that derive it differently would store the same
  // message under different uuids.
  expect(stableUuid('fr', SAVE)).toBe('4a35528e-b128-5813-bee8-7d8f7e39847f');
});

// "constructor" is a name that plain objects inherit, so a careless lookup would take it for a
// known message. "Hi {name" opens a placeholder and never closes it.
test.each([
  ['a language that is none', { lang: 'French', key: SAVE, text: 'x' }, 'errors.translations.bad_language'],
  ['an unknown message', { lang: 'fr', key: 'constructor', text: 'x' }, 'errors.translations.unknown_key'],
  ['a text too long', { lang: 'fr', key: SAVE, text: 'x'.repeat(4001) }, 'errors.translations.too_long'],
  ['a text that is no message', { lang: 'fr', key: SAVE, text: 'Hi {name' }, undefined],
])('%s is refused', (_what, input, key) => {
  expect(() => saveOverride(ctx, input)).toThrow(expect.objectContaining({ code: 'validation', key }));
  expect(overrideMap(database.db)).toEqual({});
});

test('a regional language comes with the wording of its primary one and of English', () => {
  for (const lang of ['en', 'fr', 'fr-CA', 'sw']) saveOverride(ctx, { lang, key: SAVE, text: `${lang}!` });
  // Asking for fr-CA brings fr and en along but not sw, while an empty list brings all four.
  expect(Object.keys(overrideMap(database.db, ['fr-CA'])).sort()).toEqual(['en', 'fr', 'fr-CA']);
  expect(Object.keys(overrideMap(database.db, []))).toHaveLength(4);
  resetOverride(ctx, 'fr', SAVE);
  expect(overrideMap(database.db, ['fr'])).toEqual({ en: { [SAVE]: 'en!' } });
});

test('an import takes what it can and counts the rest', async () => {
  saveOverride(ctx, { lang: 'sw', key: SAVE, text: 'Hifadhi' });
  // Two rows count: the first, once its spaces are trimmed, and the second, whose blank text and
  // "no" remove the Swahili wording. The other five are skipped: a language code in capitals, an
  // unknown key, a lone brace, an empty row, and an object that can't be turned into text.
  const rows = [
    { lang: ' yo ', key: SAVE, text: 'Pa mọ́', reviewed: ' Yes ' },
    { lang: 'sw', key: SAVE, text: '', reviewed: 'no' },
    { lang: 'EN', key: SAVE, text: 'x' },
    { lang: 'yo', key: 'common.nobody', text: 'x' },
    { lang: 'yo', key: 'common.yes', text: '{' },
    {},
    { lang: 'yo', key: 'common.actions.save', text: { toString: 1 } },
  ];
  expect(await importOverrides(ctx, rows)).toEqual({ imported: 2, skipped: 5 });
  expect(listOverrides(ctx, 'yo')).toMatchObject([{ text: 'Pa mọ́', reviewed: true }]);
  expect(listOverrides(ctx, 'sw')).toEqual([]);
  // The whole import makes one audit entry, after the one for the single save above.
  expect(audited()).toEqual(['translations.saved', 'translations.imported']);
});

test('the shop adds languages of its own, never over a built-in one', () => {
  addLanguage(ctx, { code: 'yo', name: 'Yoruba' });
  addLanguage(ctx, { code: 'ig', name: 'Igbo' });
  // Accepted without an error, but the list doesn't change, because French is built in.
  addLanguage(ctx, { code: 'fr', name: 'Other French' });
  const yoruba = { code: 'yo', name: 'Yorùbá' };
  // The former entry is dropped and the new one goes to the end, so Yoruba now comes after Igbo.
  expect(addLanguage(ctx, yoruba).custom_languages).toEqual([{ code: 'ig', name: 'Igbo' }, yoruba]);
  expect(removeLanguage(ctx, 'yo').custom_languages).toHaveLength(1);
  expect(() => removeLanguage(ctx, 'ar')).toThrow(expect.objectContaining({ status: 422 }));
});

test('a person’s own language is a language code or none', () => {
  const language = () => database.db.prepare('SELECT language FROM users').get()?.language;
  setUserLanguage(ctx, 'zh-Hans');
  expect(language()).toBe('zh-Hans');
  expect(() => setUserLanguage(ctx, 'xx-1')).toThrow();
  // An empty code is stored as null, which means no language of one's own.
  setUserLanguage(ctx, '');
  expect(language()).toBeNull();
});

test('the sign-in screen may ask for the words, and only those with the right may change them', async () => {
  const shop = openShop();
  const wording = { lang: 'en', key: SAVE, text: 'Keep' };
  await expect(shop.call('i18n.save', wording, { as: 'cashier' })).rejects.toMatchObject({
    code: 'forbidden',
  });
  await shop.call('i18n.save', wording, { as: 'owner' });
  // Nobody is signed in for this call. It finds only the owner's wording, as the cashier's attempt
  // stored nothing.
  expect(await shop.call('i18n.overrides', {}, { as: null })).toEqual({ en: { [SAVE]: 'Keep' } });
  // The cashier needs no right for this, and the session in the answer already has the new
  // language.
  const { session } = await shop.call('auth.setLanguage', { language: 'sw' }, { as: 'cashier' });
  expect(session?.language).toBe('sw');
  shop.close();
});
