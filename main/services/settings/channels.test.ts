import { afterEach, beforeEach, expect, test } from 'vitest';

import type { SessionUser } from '../../context.ts';
import { insertRow } from '../../db/records.ts';
import { AppContext } from '../../host/context.ts';
import { setPlatform } from '../../host/platform.ts';
import type { ChannelAnswer, ServedChannel } from '../../ipc/answers.ts';
import { dispatch } from '../../ipc/dispatch.ts';
import { registerAllHandlers } from '../../ipc/handlers.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { asOwner, openEmptyBooks } from '../../testing/books.ts';
import { createTestPlatform } from '../../testing/platform.ts';

registerAllHandlers();

let books: ReturnType<typeof openEmptyBooks>;
let app: AppContext;

beforeEach(() => {
  books = openEmptyBooks();
  setPlatform(createTestPlatform(books.folder));
  app = new AppContext();
  app.db = books.db;
  app.setSession(asOwner(books.db).user);
});
afterEach(() => books.close());

async function ask<C extends ServedChannel>(channel: C, payload: ChannelInput<C>) {
  const reply = await dispatch(app, channel, payload);
  if (!reply.ok) throw reply.error;
  return reply.data as ChannelAnswer<C>;
}

function actions(): string[] {
  return books.db
    .prepare<{ line: string }>(
      `SELECT action || COALESCE(' ' || NULLIF(entity_id, ''), '') AS line FROM audit_logs ORDER BY id`,
    )
    .all()
    .map(({ line }) => line);
}

test('a patch never reopens the set-up or gives consent, and the rest of it is saved', async () => {
  await ask('settings.update', { business_name: 'Shop' });
  books.db
    .prepare(`UPDATE settings SET value = json_set(value, '$.onboarded', json('true')) WHERE key = 'app'`)
    .run();
  const { settings } = await ask('settings.update', {
    onboarded: false,
    ai: { consented_at: 'now' },
    currency: 'NGN',
  });
  expect(settings).toMatchObject({ onboarded: true, ai: { consented_at: null }, currency: 'NGN' });
});

test('one wrong field among many is named, and nothing is saved', async () => {
  const patch = { business_name: 'Shop', receipt: { header: 'Hi', copies: 99 }, pos: { show_brands: true } };
  await expect(ask('settings.update', patch)).rejects.toMatchObject({
    code: 'validation',
    key: 'errors.validation.field_invalid',
    params: { field: 'receipt copies' },
  });
  expect(app.settings()).toMatchObject({ business_name: 'My Business', pos: { show_brands: false } });
});

test('receipts are changed only by those who may, and the change is written down field by field', async () => {
  const manager: SessionUser = { ...app.session!, is_super_admin: false, permissions: ['settings.manage'] };
  app.setSession(manager);
  await expect(ask('settings.update', { receipt: { header: 'Hi' } })).rejects.toMatchObject({
    code: 'forbidden',
    key: 'errors.receipt.admin_only',
  });
  app.setSession({ ...manager, permissions: ['settings.manage', 'receipt.*'] });
  await ask('settings.update', { receipt: { header: 'Hi', layout: { dpi: 300 } } });
  const entry = books.db
    .prepare<{ after_json: string }>(
      `SELECT after_json FROM audit_logs WHERE action = 'settings.receipt_changed'`,
    )
    .get();
  expect(JSON.parse(entry!.after_json)).toMatchObject({ header: 'Hi', 'layout.dpi': 300 });

  await ask('settings.update', { receipt: { layout: { dpi: 203 } } });
  expect(actions().slice(-2)).toEqual(['settings.receipt_changed', 'settings.receipt_reset']);
});

test('a business type brings its own modules and takes them along', async () => {
  await ask('settings.update', { business_type: 'supermarket' });
  const followed: string[] = [];
  app.settingsFollowers.push((before, after) => {
    followed.push(`${before.extra_business_types} > ${after.extra_business_types}`);
  });
  const added = await ask('business.addType', { business_type: 'restaurant' });
  expect(added.modules).toMatchObject({ restaurant: true, waiters: true, delivery: false });
  expect(added.bootstrap.business.inUse).toEqual(['supermarket', 'restaurant']);
  expect(actions()).toContain('feature.enabled restaurant');

  const removed = await ask('business.removeType', { business_type: 'restaurant' });
  expect(removed.modules.restaurant).toBe(false);
  expect(removed.settings.modules.restaurant).toBe(true);
  expect(followed).toEqual([' > restaurant', 'restaurant > ']);
  await expect(ask('business.removeType', { business_type: 'supermarket' })).rejects.toMatchObject({
    code: 'main_business_type',
  });
});

test('the default tax rate moves to an existing rate only', async () => {
  const [vat] = await ask('settings.saveTaxRate', { name: 'VAT', rate: 7.5, is_default: true });
  expect(app.settings().default_tax_rate_id).toBe(vat!.id);
  await expect(
    ask('settings.saveTaxRate', { id: 99, name: 'Ghost', rate: 1, is_default: true }),
  ).rejects.toMatchObject({ code: 'not_found' });
  expect(app.settings().default_tax_rate_id).toBe(vat!.id);

  const rates = await ask('settings.saveTaxRate', { name: 'Zero', rate: 0, is_default: true });
  expect(rates.map(({ name, is_default }) => [name, is_default])).toEqual([
    ['Zero', 1],
    ['VAT', 0],
  ]);
});

test('payment methods get codes of their own in any script', async () => {
  await ask('settings.savePaymentMethod', { name: 'M-Pesa', kind: 'mobile' });
  await ask('settings.savePaymentMethod', { name: 'نقدي', kind: 'cash' });
  const methods = await ask('settings.savePaymentMethod', { name: '现金', kind: 'cash' });
  expect(methods.map(({ code }) => code)).toEqual(expect.arrayContaining(['m_pesa', 'method_2', 'method_3']));
  await expect(ask('settings.savePaymentMethod', { name: 'm pesa', kind: 'mobile' })).rejects.toMatchObject({
    code: 'duplicate',
  });
});

test('a printer on a cable belongs to the till that saved it first', async () => {
  const [usb] = await ask('settings.savePrinter', {
    name: 'Bar',
    kind: 'receipt',
    connection: 'usb',
    print_left_mm: 2,
  });
  books.db.prepare(`UPDATE printer_profiles SET device_id = 'other-till'`).run();
  expect(await ask('settings.listPrinters', {})).toEqual([]);
  await ask('settings.savePrinter', { id: usb!.id, name: 'Bar 2', kind: 'receipt', connection: 'usb' });
  expect(books.db.prepare('SELECT name, device_id, print_left_mm FROM printer_profiles').get()).toEqual({
    name: 'Bar 2',
    device_id: 'other-till',
    print_left_mm: 2,
  });

  const category = insertRow(asOwner(books.db), 'categories', { name: 'Food', uuid: 'food' });
  const [shared] = await ask('settings.savePrinter', {
    name: 'Kitchen',
    kind: 'kitchen',
    connection: 'network',
    category_ids: [category, category, 999],
  });
  expect(shared).toMatchObject({ device_id: null, category_uuids: '["food"]' });
  await ask('settings.update', { receipt: { printer_profile_id: shared!.id } });
  expect(await ask('settings.deletePrinter', { id: shared!.id })).toEqual([]);
  expect(app.settings().receipt.printer_profile_id).toBeNull();
});
