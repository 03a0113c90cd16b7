/*
 * Checks how settings are read, patched and shared, against databases that are opened empty for
 * each test. `save` patches the first till as its owner, and getSettings reads back what is in
 * force. The last group opens a second database as another till, and `pull` carries the rows of
 * business_settings from one to the other in place of the sync engine. The order of saves and
 * pulls matters there, because each pull overwrites the sections it brings.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';

import type { SettingsPatch } from '../../../shared/settings/settings.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { insertRow } from '../../db/rows.ts';
import { settingsPatch } from '../../ipc/schemas/settingsPatch.ts';
import { asOwner, openEmptyDatabase } from '../../testing/database.ts';
import { enabledModules } from './modules.ts';
import { getSetting, setBusinessSetting, setSetting } from './options.ts';
import { getSettings, publishSharedSettings, updateSettings } from './settings.ts';

let here: ReturnType<typeof openEmptyDatabase>;
let db: NodeSqliteDriver;

beforeEach(() => {
  here = openEmptyDatabase();
  db = here.db;
});
afterEach(() => here.close());

function save(patch: SettingsPatch) {
  return updateSettings(asOwner(db), patch);
}

/** What the sync engine does with the sections that another till shared. */
function pull(from: NodeSqliteDriver, into: NodeSqliteDriver) {
  // A row whose uuid is known is overwritten whole and no dates are compared, so the till that is
  // pulled from wins.
  for (const row of from.prepare('SELECT section, value, uuid FROM business_settings').all()) {
    into
      .prepare(
        `INSERT INTO business_settings (section, value, uuid, created_at, updated_at) VALUES (?, ?, ?, '', '')
         ON CONFLICT (uuid) DO UPDATE SET value = excluded.value`,
      )
      .run(row.section, row.value, row.uuid);
  }
}

function warehouse(name: string, extra = {}): number {
  const row = { name, code: name, purpose: 'store', is_active: 1, is_default: 0, ...extra };
  return insertRow(asOwner(db), 'warehouses', row);
}

describe('reading the settings', () => {
  test('a new computer reads a value for everything', () => {
    expect(getSettings(db)).toMatchObject({
      onboarded: false,
      business_name: 'My Business',
      currency: 'USD',
      receipt: { paper_width: 80, characters_per_line: 48 },
      backup: { hour: 22, keep: 30 },
      inventory: { count_approval_above: 0, warehouses: false },
      stock_issuing: { enabled: false },
    });
    expect(getSettings(db)).not.toHaveProperty('approval_workflows');
  });

  test('every change is seen by the next reading, and none can be made by accident', () => {
    expect(getSettings(db)).toBe(getSettings(db));
    save({ receipt: { header: 'Welcome' } });
    expect(getSettings(db).receipt.header).toBe('Welcome');
    // Object.assign throws a TypeError on a read-only field, so a caller can't alter the object
    // that later readings share.
    expect(() => Object.assign(getSettings(db).receipt, { header: 'Oops' })).toThrow(TypeError);

    // The save succeeds inside a transaction that then fails. A reading that was kept from within
    // it must not outlive the rollback.
    expect(() =>
      db.transaction(() => {
        save({ receipt: { header: 'Undone' } });
        throw new Error('rolled back');
      }),
    ).toThrow('rolled back');
    expect(getSettings(db).receipt.header).toBe('Welcome');
  });

  test('damaged and foreign contents leave the rest in place', () => {
    // Written straight to the store, past updateSettings: null where a section or a list belongs,
    // a word for a number, half a section and a key that the settings don't know.
    setSetting(db, 'app', {
      receipt: null,
      custom_languages: null,
      decimal_places: 'two',
      pos: { show_tiles: false },
      from_the_future: { kept: true },
    });
    // This section isn't valid JSON, so credit has to fall back to its usual values without
    // harming the others.
    db.prepare(
      `INSERT INTO business_settings (section, value, uuid, created_at, updated_at) VALUES ('credit', '{broken', 'a', '', '')`,
    ).run();
    const settings = getSettings(db);
    expect(settings).toMatchObject({ custom_languages: [], decimal_places: 2 });
    expect(settings.receipt.paper_width).toBe(80);
    expect(settings.credit.default_terms_days).toBe(30);
    expect(settings.pos).toMatchObject({ show_tiles: false, tile_size: 'medium' });

    // Saving one section must carry the unknown key along, or it would be lost at the first save.
    save({ pos: { show_brands: true } });
    expect(getSettings(db)).toMatchObject({ from_the_future: { kept: true } });
  });

  test('what nobody chose goes on following the business', () => {
    // Nobody sets stock_issuing here, so its value comes from the business type and must turn off
    // again with the pharmacy. The header saved beside it must not fix it in place.
    save({ business_type: 'restaurant', receipt: { header: 'Hi' } });
    expect(getSettings(db).stock_issuing).toMatchObject({
      enabled: true,
      departments: ['Kitchen', 'Bar', 'Housekeeping'],
    });
    save({ business_type: 'pharmacy' });
    expect(getSettings(db).stock_issuing.enabled).toBe(false);
    expect(enabledModules(db).pharmacy).toBe(true);

    warehouse('A');
    warehouse('B');
    expect(getSettings(db).inventory.warehouses).toBe(true);
  });
});

describe('changing the settings', () => {
  test('a patch changes only what it names; lists and null replace', () => {
    save({ extra_business_types: ['restaurant', 'bar'], receipt: { printer_profile_id: 4, copies: 2 } });
    // The list of one replaces the list of two instead of joining it, null is stored as a value,
    // and copies, which isn't named, stays 2.
    save({ extra_business_types: ['bar'], receipt: { printer_profile_id: null } });
    expect(getSettings(db)).toMatchObject({
      extra_business_types: ['bar'],
      receipt: { printer_profile_id: null, copies: 2 },
    });
  });

  test('warehouses stay on while stock is outside the main ones', () => {
    const main = warehouse('Main', { is_default: 1 });
    const shed = warehouse('Shed');
    const product = insertRow(asOwner(db), 'products', { name: 'Tea', sku: 'T' });
    const hold = db.prepare(
      'INSERT INTO inventory_levels (product_id, warehouse_id, quantity, updated_at) VALUES (?, ?, ?, 0)',
    );
    hold.run(product, main, 5);
    hold.run(product, shed, 1);
    // Only the shed is named: the 5 in the main warehouse don't stand in the way, the 1 in the
    // shed does.
    expect(() => save({ business_name: 'Not saved', inventory: { warehouses: false } })).toThrow(
      expect.objectContaining({
        key: 'errors.inventory.warehouses_hold_stock',
        details: { places: ['Shed'] },
      }),
    );
    expect(getSettings(db).business_name).toBe('My Business');

    db.prepare('UPDATE inventory_levels SET quantity = 0 WHERE warehouse_id = ?').run(shed);
    expect(save({ inventory: { warehouses: false } }).inventory.warehouses).toBe(false);
  });

  test('margins are refused when typed too wide, and refitted when only the paper changes', () => {
    save({
      receipt: { paper_width: 'a4', layout: { margins: { top: 14, right: 14, bottom: 14, left: 14 } } },
    });
    // Only the paper is named, so the margins of 14 that were saved for A4 are cut to fit the roll
    // and not refused.
    expect(save({ receipt: { paper_width: 58 } }).receipt.layout?.margins).toEqual({
      top: 10,
      right: 9,
      bottom: 10,
      left: 9,
    });
    // A margin that is typed is not cut: 11 is over the 10 that this roll allows.
    expect(() => save({ receipt: { layout: { margins: { left: 11 } } } })).toThrow(
      expect.objectContaining({
        key: 'errors.receipt.margin_too_wide',
        params: { paper: '58 mm roll', max: 10 },
      }),
    );
  });

  test('the organisation follows the business name', () => {
    const id = insertRow(asOwner(db), 'organizations', { name: 'Old', business_type: 'general' });
    save({ business_name: ' Corner Shop ', business_type: 'grocery' });
    expect(db.prepare('SELECT name, business_type FROM organizations WHERE id = ?').get(id)).toEqual({
      name: 'Corner Shop',
      business_type: 'grocery',
    });
  });

  test('nothing is half saved when sharing fails', () => {
    // Done before the trigger exists, so that the failure meets the receipt save alone.
    save({ onboarded: true });
    db.exec(
      `CREATE TRIGGER full BEFORE INSERT ON business_settings BEGIN SELECT RAISE(ABORT, 'disk full'); END`,
    );
    expect(() => save({ receipt: { header: 'Half' } })).toThrow('disk full');
    // The usual header is in force again, so the till's own copy was undone together with the
    // shared one.
    expect(getSettings(db).receipt.header).toBe('Thank you for shopping with us');
  });
});

describe('between two tills of a business', () => {
  let there: ReturnType<typeof openEmptyDatabase>;

  beforeEach(() => {
    there = openEmptyDatabase();
    for (const till of [db, there.db]) updateSettings(asOwner(till), { onboarded: true });
  });
  afterEach(() => there.close());

  const saveThere = (patch: SettingsPatch) => updateSettings(asOwner(there.db), patch);

  test('the business travels and the computer stays', () => {
    // Paper width, copies, customer display and theme belong to the computer. The other till
    // therefore keeps 58 and 3 though this one saves a4, and takes over only the header.
    saveThere({ receipt: { paper_width: 58, copies: 3 }, pos: { customer_display: { mode: 'mirror' } } });
    save({ receipt: { header: 'From here', paper_width: 'a4' }, appearance: { theme: 'dark' } });
    pull(db, there.db);
    expect(getSettings(there.db)).toMatchObject({
      receipt: { header: 'From here', paper_width: 58, copies: 3 },
      pos: { customer_display: { mode: 'mirror' } },
      appearance: { theme: 'system' },
    });
  });

  test('each change of a section builds on what has arrived, and both end with the same', () => {
    save({ receipt: { header: 'Ours' } });
    pull(db, there.db);
    // Saved after the pull, so it builds on a section that already holds our header; the pull back
    // then brings both.
    saveThere({ receipt: { footer: 'Theirs' } });
    pull(there.db, db);
    for (const till of [db, there.db]) {
      expect(getSettings(till).receipt).toMatchObject({ header: 'Ours', footer: 'Theirs' });
    }
  });

  test('a role’s own dashboard can be taken back, here and on the other tills', () => {
    save({ dashboard: { layouts: { cashier: ['cheques_open'], manager: [] } } });
    pull(db, there.db);
    // A save of another dashboard field in between must not make the other till hold on to the
    // cashier layout.
    saveThere({ dashboard: { refresh_seconds: 30 } });
    // Layouts are replaced as a whole: leaving out cashier takes it back, while the empty list for
    // manager is kept as a choice.
    save({ dashboard: { layouts: { manager: [] } } });
    pull(db, there.db);
    for (const till of [db, there.db]) expect(getSettings(till).dashboard.layouts).toEqual({ manager: [] });
  });

  test('linked rows are found by what they are, not by their number', () => {
    const rate = (till: NodeSqliteDriver, name: string) =>
      insertRow(asOwner(till), 'tax_rates', { name, rate: 5, uuid: `tax-${name}` });
    // An extra row first, so that the same rate gets a different number on each till; the uuid is
    // what they have in common.
    rate(there.db, 'other');
    const theirs = rate(there.db, 'vat');
    save({ default_tax_rate_id: rate(db, 'vat') });
    pull(db, there.db);
    expect(getSettings(there.db).default_tax_rate_id).toBe(theirs);
  });

  test('pictures travel whole, as large as they may be, and can be saved again', () => {
    const file = (name: string, bytes: number) => {
      const path = join(here.folder, name);
      writeFileSync(path, Buffer.alloc(bytes, 7));
      return path;
    };
    // One byte over the limit, while logo.png below is exactly on it.
    const tooLarge = file('large.png', 800_001);
    save({
      branding: {
        logo_path: file('logo.png', 800_000),
        logo_dark_path: tooLarge,
        sign_in: { image_path: file('shop.jpg', 10), image_small_path: '/small.jpg' },
      },
    });
    const { branding } = getSettings(db);
    expect([branding.logo_path, branding.logo_dark_path]).toEqual([join(here.folder, 'logo.png'), tooLarge]);
    expect(branding.sign_in.image_small_path).toBe('/small.jpg');

    // The other till has a small image beside its old one. It has to go when a new image arrives,
    // or the two would not match.
    saveThere({ branding: { sign_in: { image_path: '/old.jpg', image_small_path: '/old-small.jpg' } } });
    pull(db, there.db);
    const arrived = getSettings(there.db).branding;
    expect(arrived.logo_path).toMatch(/^data:image\/png;base64,/);
    expect(arrived.logo_dark_path).toBe(tooLarge);
    expect(arrived.sign_in).not.toHaveProperty('image_small_path');
    expect(settingsPatch().safeParse({ branding: arrived }).success).toBe(true);
  });

  test('a till offers only what the business does not share yet, dated by its last save', () => {
    const count = () => db.prepare<{ n: number }>('SELECT COUNT(*) AS n FROM business_settings').get()!.n;
    save({ receipt: { header: 'Ours' } });
    // Only the receipt is shared so far: saving `onboarded` added no row.
    expect(count()).toBe(1);
    db.transaction(() => publishSharedSettings(asOwner(db, { user: null })));
    const shared = count();
    expect(shared).toBeGreaterThan(20);
    expect(
      db.prepare(`SELECT 1 FROM business_settings WHERE section IN ('backup', 'onboarded')`).get(),
    ).toBeUndefined();
    save({ receipt: { header: 'Ours' } });
    expect(count()).toBe(shared);
    // What nobody has chosen still follows the business.
    for (const name of ['Main', 'Harbour']) warehouse(name);
    // Had publishing written down the value of the moment, which was false, two warehouses could
    // not switch it on.
    expect(getSettings(db).inventory.warehouses).toBe(true);
  });

  test('shared options travel too, others stay', () => {
    setBusinessSetting(asOwner(db), 'waiters', { alerts: true });
    // This option isn't a shared one, so the other till answers with the fallback, 'never'.
    setBusinessSetting(asOwner(db), 'integrity_check', 'today');
    pull(db, there.db);
    expect(getSetting(there.db, 'waiters', null)).toEqual({ alerts: true });
    expect(getSetting(there.db, 'integrity_check', 'never')).toBe('never');
  });
});
