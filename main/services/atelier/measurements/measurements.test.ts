/*
 * Exercises measurement templates, profiles, versions and attachments through the channels of a
 * test shop. Before each test a fashion shop is opened with one client, whose profile "Self" uses
 * the seeded Shirt template, and `measure` records into that profile unless told otherwise. Tests
 * that must prove that nothing was stored count the rows of a table directly. The last two tests
 * call shared functions and need no data from the shop.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';

import { codeOf, needsRemeasure } from '../../../../shared/fashion/measurements.ts';
import { updateRow } from '../../../db/rows.ts';
import { now } from '../../../db/time.ts';
import type { ChannelInput } from '../../../ipc/schemas/index.ts';
import { openShop, type Shop, type ShopPerson } from '../../../testing/shop.ts';
import { addRole } from '../../../testing/staff.ts';
import { fashionDefaultsJob, seedFashionDefaults } from '../defaults.ts';

let shop: Shop;
let customer_id: number;
let profile_id: number;

const templateNames = async () => (await shop.call('atelier.templates')).map(({ name }) => name);
const count = (table: string) => shop.db.prepare(`SELECT COUNT(*) AS n FROM ${table}`).get()!.n;

/**
 * Takes values by field code and turns them into the list that the channel expects. `rest` is
 * spread last, so a test can replace the profile or even the whole list of values.
 */
function measure(
  values: Record<string, number>,
  rest: Partial<ChannelInput<'atelier.recordMeasurements'>> = {},
) {
  const list = Object.entries(values).map(([field_code, value]) => ({ field_code, value }));
  return shop.call('atelier.recordMeasurements', { profile_id, values: list, ...rest });
}

beforeEach(async () => {
  shop = openShop({ type: 'fashion_design' });
  customer_id = (await shop.call('customers.save', { name: 'Tunde Bello' })).id;
  const template_id = (await shop.call('atelier.templates')).find(({ name }) => name === 'Shirt')!.id;
  profile_id = (await shop.call('atelier.saveProfile', { customer_id, label: 'Self', template_id })).id;
});
afterEach(() => shop.close());

test('a version keeps the order and labels of its template, also after the template changes', async () => {
  // The values are given out of order on purpose. The answer follows the template, so neck comes
  // before chest. The sleeve of 0 is left out, 40.125 is stored as 40.13, and cuff, which the
  // template does not know, comes last with its code as label.
  const version = await measure({ cuff: 9, chest: 40.125, sleeve: 0, neck: 16 });
  const expected = [
    { label: 'Neck', value: 16 },
    { label: 'Chest', value: 40.13 },
    { label: 'cuff', value: 9 },
  ];
  expect(version).toMatchObject({
    version_no: 1,
    unit: 'in',
    measured_by_name: 'Ada Owner',
    values: expected,
  });

  const { template_id } = await shop.call('atelier.profile', { id: profile_id });
  // Saving replaces the whole list of fields: neck is renamed and chest is gone. The recorded
  // version must still show its old labels and both values.
  await shop.call('atelier.saveTemplate', {
    id: template_id,
    name: 'Shirt',
    gender: 'male',
    fields: [{ code: 'neck', label: 'Collar' }],
  });
  expect((await shop.call('atelier.profile', { id: profile_id })).latest?.values).toMatchObject(expected);
});

test('values outside the usual range are stored only when confirmed, and centimetres have their own range', async () => {
  // Neck is within its range, so only chest is named in the details, yet neither value is stored.
  await expect(measure({ chest: 100, neck: 16 })).rejects.toMatchObject({
    code: 'measurement_out_of_range',
    details: { fields: ['chest'] },
  });
  expect(count('measurement_versions')).toBe(0);
  // The same 100 passes without confirmation in centimetres, while in inches it has to be
  // confirmed.
  await measure({ chest: 100 }, { unit: 'cm' });
  await measure({ chest: 100 }, { confirm_out_of_range: true });
  expect(count('measurement_versions')).toBe(2);
});

test('a refused recording stores nothing', async () => {
  await expect(measure({ chest: 0 })).rejects.toThrow('at least one measurement');
  await expect(measure({ chest: 40 }, { measured_at: 'last Tuesday' })).rejects.toMatchObject({
    code: 'validation',
  });
  // The same field twice cannot be written as an object with two equal keys, so the list is built
  // by hand and passed through `rest`.
  const twice = [40, 41].map((value) => ({ field_code: 'chest', value }));
  await expect(measure({}, { values: twice })).rejects.toMatchObject({ code: 'duplicate' });
  expect(count('measurement_versions')).toBe(0);
});

test('the number of a deleted version is not used again, and an old latest version asks for new measurements', async () => {
  // Measured in 2020 and so long past the re-measure age, but the second version hides this as
  // long as it is the latest.
  await measure({ chest: 40 }, { measured_at: '2020-01-01' });
  const second = await measure({ chest: 41 });
  expect(await shop.call('atelier.profiles', { customer_id })).toMatchObject([
    { versions: 2, remeasure: false },
  ]);
  // With the second version deleted, the one from 2020 is the latest again and the profile asks
  // for new measurements.
  updateRow(shop.ctx(), 'measurement_versions', second.id, { deleted_at: now() });
  expect(await shop.call('atelier.profiles', { customer_id })).toMatchObject([
    { versions: 1, remeasure: true },
  ]);
  // One version is left, yet the next number is 3: the highest number is looked up among deleted
  // versions too.
  expect((await measure({ chest: 42 })).version_no).toBe(3);
});

test('versions are compared in the unit of the first, and only for one person', async () => {
  const a = await measure({ chest: 40, neck: 16 });
  // In inches these are 41 and 7, since 104.14 / 2.54 = 41 and 17.78 / 2.54 = 7. A measurement
  // that only one version has gets null for the other side and for the change.
  const b = await measure({ chest: 104.14, wrist: 17.78 }, { unit: 'cm' });
  expect((await shop.call('atelier.compare', { a: a.id, b: b.id })).rows).toMatchObject([
    { label: 'Neck', a: 16, b: null, change: null },
    { label: 'Chest', a: 40, b: 41, change: 1 },
    { label: 'Wrist', a: null, b: 7, change: null },
  ]);
  // The son's profile belongs to the same client, so the refusal shows that the profile counts and
  // not the customer.
  const son = await shop.call('atelier.saveProfile', { customer_id, label: 'Son' });
  const other = await measure({ chest: 30 }, { profile_id: son.id });
  await expect(shop.call('atelier.compare', { a: a.id, b: other.id })).rejects.toThrow('same person');
});

// In turn: a minimum of 30 above a maximum of 20, two labels that give the same code once the
// space is gone, and a label without a letter to make a code from.
test.each([
  [[{ label: 'Hip', min: 30, max: 20 }], 'Hip: the lowest'],
  [[{ label: 'Waist' }, { label: 'waist ' }], 'same name'],
  [[{ label: '???' }], 'needs a name'],
])('a template with the fields %j is refused', async (fields, message) => {
  await expect(shop.call('atelier.saveTemplate', { name: 'Cape', gender: 'unisex', fields })).rejects.toThrow(
    message,
  );
});

test('the walk-in customer has no measurements', async () => {
  const walkIn = shop.db.prepare<{ id: number }>('SELECT id FROM customers WHERE is_walk_in = 1').get()!;
  await expect(shop.call('atelier.saveProfile', { customer_id: walkIn.id, label: 'Self' })).rejects.toThrow(
    'named client',
  );
});

test('a picture needs a record that exists, and leaves the client’s summary when it is removed', async () => {
  const picture = { entity: 'customer', kind: 'body', path: 'front.png' } as const;
  // No customer has the id 999, so the attachment is refused before a row is written.
  await expect(shop.call('atelier.addAttachment', { ...picture, entity_id: 999 })).rejects.toMatchObject({
    code: 'not_found',
  });
  const { id } = await shop.call('atelier.addAttachment', { ...picture, entity_id: customer_id });
  expect((await shop.call('atelier.client', { customer_id })).attachments).toMatchObject([picture]);
  await shop.call('atelier.removeAttachment', { id });
  expect((await shop.call('atelier.client', { customer_id })).attachments).toEqual([]);
});

test('the pictures of an order are hidden from whoever may not see the order', async () => {
  const lines = [{ garment_type: 'Gown', unit_price: 900 }];
  const { order } = await shop.call('atelier.createOrder', { customer_id, lines });
  const record = { entity: 'atelier_order', entity_id: order.id } as const;
  const { id } = await shop.call('atelier.addAttachment', {
    ...record,
    kind: 'signature',
    path: 'terms.png',
  });
  // The role holds `atelier.order`, which removal requires, but not `atelier.stage`, which would
  // open every order. Both refusals therefore come from the visibility check and not from a
  // missing permission.
  await addRole(shop, 'seller', ['atelier.use', 'atelier.order']);
  const as = 'seller' as ShopPerson;
  await expect(shop.call('atelier.attachments', record, { as })).rejects.toMatchObject({ code: 'forbidden' });
  await expect(shop.call('atelier.removeAttachment', { id }, { as })).rejects.toMatchObject({
    key: 'errors.visibility.not_yours',
  });
});

test('seeding again brings back no template that the house renamed', async () => {
  // The first template is renamed through the channel, as a house would do it. Ten names before
  // and after show that seeding neither restores the old name nor adds an eleventh template.
  const [first] = await shop.call('atelier.templates');
  await shop.call('atelier.saveTemplate', {
    ...first!,
    name: 'Evening gown',
    gender: 'female',
    is_active: true,
  });
  const names = await templateNames();
  seedFashionDefaults(shop.ctx(null));
  expect(await templateNames()).toEqual(names);
  expect(names).toHaveLength(10);
});

test('a business that becomes a fashion house later gets the defaults once', async () => {
  // Replaces the fashion shop from beforeEach with one of the default type. The old one is closed
  // here because afterEach closes only the shop that the variable holds then.
  shop.close();
  shop = openShop();
  fashionDefaultsJob.start(shop.app);
  expect(count('measurement_templates')).toBe(0);

  await shop.call('settings.update', { business_type: 'fashion_design' });
  fashionDefaultsJob.start(shop.app);
  expect([count('measurement_templates'), count('reminder_templates'), count('label_templates')]).toEqual([
    10, 60, 1,
  ]);
  // Emptying a table and starting the job again shows that the defaults are given once, not
  // whenever they are missing.
  shop.db.exec('DELETE FROM label_templates');
  fashionDefaultsJob.start(shop.app);
  expect(count('label_templates')).toBe(0);
});

test('codes are made from letters of any script', () => {
  expect(['Round sleeve / bicep', 'الصدر', 'कमर की लंबाई'].map(codeOf)).toEqual([
    'round_sleeve_bicep',
    'الصدر',
    'कमर_की_लंबाई',
  ]);
});

test('measurements reach the re-measure age by calendar months', () => {
  // Six months after 15 January 10:00 is 15 July 10:00. One second earlier is not yet due, the
  // exact moment is, and a profile that was never measured is not.
  const due = (at: string) => needsRemeasure('2026-01-15T10:00:00.000Z', 6, at);
  expect([due('2026-07-15T09:59:59.000Z'), due('2026-07-15T10:00:00.000Z'), needsRemeasure(null, 6)]).toEqual(
    [false, true, false],
  );
});
