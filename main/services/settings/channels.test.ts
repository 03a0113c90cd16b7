/*
 * Exercises the settings, business and printer channels from the outside: requests go through
 * shop.call, and the tests then look at the reply, the settings in force, the stored rows and the
 * audit log. A fresh supermarket is opened before each test and closed after it, so nothing
 * carries over between tests. Several tests also make real sales, because some rules show only
 * once money has been taken or points have been earned.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';

import { openShop, type Shop, type ShopPerson } from '../../testing/shop.ts';
import { personWithRole } from '../../testing/staff.ts';
import { tillOf } from '../../testing/till.ts';

let shop: Shop;

beforeEach(() => {
  shop = openShop({ type: 'supermarket' });
});
afterEach(() => shop.close());

/**
 * Lists the audit log in the order it was written, each entry as its action and, where it has one,
 * the entity id, such as "feature.enabled restaurant". NULLIF makes an empty id NULL, which makes
 * the whole suffix NULL, and COALESCE then drops it.
 */
function actions(): string[] {
  return shop.db
    .prepare<{ line: string }>(
      `SELECT action || COALESCE(' ' || NULLIF(entity_id, ''), '') AS line FROM audit_logs ORDER BY id`,
    )
    .all()
    .map(({ line }) => line);
}

/**
 * Writes straight to the table, past the channels. The role is looked up by its code, so a
 * misspelt role inserts no row and raises no error.
 */
function permit(role: string, ...codes: string[]) {
  for (const code of codes) {
    shop.db
      .prepare(
        'INSERT INTO role_permissions (role_id, permission_code) SELECT id, ? FROM roles WHERE code = ?',
      )
      .run(code, role);
  }
}

function called<Row extends { name: string }>(name: string, rows: readonly Row[]): Row | undefined {
  return rows.find((row) => row.name === name);
}

// changeSettings takes onboarded and ai out of the patch before anything is stored, so a screen
// may send back the whole document it holds without being refused.
test('a patch never reopens the set-up or gives consent, and the rest of it is saved', async () => {
  const { settings } = await shop.call('settings.update', {
    onboarded: false,
    ai: { consented_at: 'now' },
    currency: 'NGN',
  });
  expect(settings).toMatchObject({ onboarded: true, ai: { consented_at: null }, currency: 'NGN' });
});

// The name and the pos switch are valid by themselves. They must still not be saved, since the
// patch is taken as a whole or not at all.
test('one wrong field among many is named, and nothing is saved', async () => {
  const patch = { business_name: 'Shop', receipt: { header: 'Hi', copies: 99 }, pos: { show_brands: true } };
  await expect(shop.call('settings.update', patch)).rejects.toMatchObject({
    code: 'validation',
    key: 'errors.validation.field_invalid',
    params: { field: 'receipt copies' },
  });
  expect(shop.app.settings()).toMatchObject({ business_name: 'Corner Shop', pos: { show_brands: false } });
});

// settings.manage opens the channel, but a patch with a receipt part also needs receipt.configure,
// which guardReceiptPatch checks before anything is written. The cashier therefore gets the two
// permissions one after the other.
test('receipts are changed only by those who may, and the change is written down field by field', async () => {
  permit('cashier', 'settings.manage');
  await expect(
    shop.call('settings.update', { receipt: { header: 'Hi' } }, { as: 'cashier' }),
  ).rejects.toMatchObject({ code: 'forbidden', key: 'errors.receipt.admin_only' });
  permit('cashier', 'receipt.configure');
  await shop.call('settings.update', { receipt: { header: 'Hi', layout: { dpi: 300 } } }, { as: 'cashier' });
  const entry = shop.db
    .prepare<{ after_json: string }>(
      `SELECT after_json FROM audit_logs WHERE action = 'settings.receipt_changed'`,
    )
    .get();
  expect(JSON.parse(entry!.after_json)).toMatchObject({ header: 'Hi', 'layout.dpi': 300 });

  // Each update logs settings.updated before its receipt entries, so the last two lines both stem
  // from this one call: putting the value back to 203 counts as a change and as a reset.
  await shop.call('settings.update', { receipt: { layout: { dpi: 203 } } });
  expect(actions().slice(-2)).toEqual(['settings.receipt_changed', 'settings.receipt_reset']);
});

// Loyalty can come on in two ways, switched on directly or brought along by a new main type.
// withModuleChanges has to enable earning in both.
test.each([{ modules: { loyalty: true } }, { business_type: 'cafe' as const }])(
  'customers earn points once a shop that began without Loyalty gets it: %j',
  async (change) => {
    // The supermarket has to be closed here, because the variable is about to point to the repair
    // shop and afterEach closes only that one.
    shop.close();
    shop = openShop({ type: 'repair' });
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    const customer_id = await till.customer();
    const buy = async () => {
      await till.sell([till.line(await till.product())], [till.pay('cash', 1000)], { customer_id });
      return till.value('SELECT loyalty_points FROM customers WHERE id = ?', customer_id);
    };
    expect(await buy()).toBe(0);
    await shop.call('settings.update', change);
    // The balance is read again after a second sale to the same customer: 0 points before the
    // change, 10 after it.
    expect(await buy()).toBe(10);
  },
);

test('a business type brings its own modules and takes them along', async () => {
  const followed: string[] = [];
  shop.app.settingsFollowers.push((before, after) => {
    followed.push(`${before.extra_business_types} > ${after.extra_business_types}`);
  });
  const added = await shop.call('business.addType', { business_type: 'restaurant' });
  expect(added.modules).toMatchObject({ restaurant: true, waiters: true, delivery: false });
  expect(added.bootstrap.business.inUse).toEqual(['supermarket', 'restaurant']);
  expect(actions()).toContain('feature.enabled restaurant');

  const removed = await shop.call('business.removeType', { business_type: 'restaurant' });
  // The module is no longer in force, yet its stored switch stays on. Code that asks whether a
  // module is on must therefore read modules, not settings.modules.
  expect(removed.modules.restaurant).toBe(false);
  expect(removed.settings.modules.restaurant).toBe(true);
  // An empty list turns into an empty text in the template, so " > restaurant" means that there
  // were no extra types before. Followers hear of the removal as well as the addition.
  expect(followed).toEqual([' > restaurant', 'restaurant > ']);
  await expect(shop.call('business.removeType', { business_type: 'supermarket' })).rejects.toMatchObject({
    code: 'main_business_type',
  });
});

test('the default tax rate moves to an existing rate only', async () => {
  const [vat] = await shop.call('settings.saveTaxRate', { name: 'VAT', rate: 7.5, is_default: true });
  expect(shop.app.settings().default_tax_rate_id).toBe(vat!.id);
  // The request asks for a new default and names a rate that doesn't exist. The refusal must leave
  // the old default in place instead of pointing new products at id 99.
  await expect(
    shop.call('settings.saveTaxRate', { id: 99, name: 'Ghost', rate: 1, is_default: true }),
  ).rejects.toMatchObject({ code: 'not_found' });
  expect(shop.app.settings().default_tax_rate_id).toBe(vat!.id);

  // Saving a new default takes the mark off the former one, so VAT is no longer a default although
  // nobody edited it.
  const rates = await shop.call('settings.saveTaxRate', { name: 'Zero', rate: 0, is_default: true });
  expect(rates.filter(({ is_default }) => is_default).map(({ name }) => name)).toEqual(['Zero']);
});

test('a tax rate is hidden only once new products get another one', async () => {
  const save = (rate: { id?: number; name: string; is_default?: boolean; is_active?: boolean }) =>
    shop.call('settings.saveTaxRate', { rate: 7.5, ...rate });
  const [levy] = await save({ name: 'Levy', is_default: true });
  const hidden = { id: levy!.id, name: 'Levy', is_active: false };
  // Two ways to end up with a hidden default: hiding the present one, and adding a new one that is
  // hidden from the start.
  for (const refused of [hidden, { name: 'Other', is_default: true, is_active: false }]) {
    await expect(save(refused)).rejects.toMatchObject({ key: 'settings.payments.tax.default_stays' });
  }
  await save({ name: 'New levy', is_default: true });
  // The same request that was refused above passes once another rate is the default. The flag goes
  // in as a boolean and comes back as the number 0.
  expect(await save(hidden)).toContainEqual(expect.objectContaining({ name: 'Levy', is_active: 0 }));
});

test('a former main type stays away when another one follows', async () => {
  await shop.call('business.setType', { business_type: 'restaurant' });
  await shop.call('business.addType', { business_type: 'retail' });
  // Retail is an extra type at this point and becomes the main one, then pharmacy takes its place.
  // Neither restaurant nor retail may linger among the extra types.
  await shop.call('settings.update', { business_type: 'retail' });
  const { settings } = await shop.call('settings.update', { business_type: 'pharmacy' });
  expect(settings.extra_business_types).toEqual([]);
});

test('the country and the e-mail address can be corrected after set-up', async () => {
  // Address and phone are sent as empty texts and must come back as null, while the filled fields
  // return unchanged.
  const contact = { address: '', phone: '', email: 'hello@example.org', country: 'Sénégal' };
  await shop.call('business.saveContact', contact);
  const { organization } = await shop.call('app.bootstrap');
  expect(organization).toMatchObject({ ...contact, address: null, phone: null });
});

test('payment methods get codes of their own in any script', async () => {
  const save = (name: string) => shop.call('settings.savePaymentMethod', { name, kind: 'mobile' });
  for (const name of ['M-Pesa', 'نقدي', '现金 2']) await save(name);
  const codes = (await save('微信 2')).map(({ code }) => code);
  expect(codes).toContain('m_pesa');
  // The three names without Latin letters get a generated code. Two of them have only the digit 2
  // in ASCII, so a code built from that alone would clash.
  expect(codes.filter((code) => /^method_\w{8}$/.test(code))).toHaveLength(3);
  // "m pesa" would get the same code as "M-Pesa". The Arabic name repeats one whose code was
  // generated, so the duplicate has to be noticed there too.
  for (const again of ['m pesa', 'نقدي'])
    await expect(save(again)).rejects.toMatchObject({ code: 'duplicate' });
});

test('the kind of a payment method stays once money was taken with it', async () => {
  const till = tillOf(shop);
  const methods = await shop.call('settings.savePaymentMethod', { name: 'QuickPay', kind: 'cash' });
  const quickPay = methods.find(({ name }) => name === 'QuickPay')!;
  const rename = (kind: 'cash' | 'mobile') =>
    shop.call('settings.savePaymentMethod', { id: quickPay.id, name: 'Quick', kind });
  // Before the first sale the kind may change back and forth. It ends as cash, so the sale below
  // is taken with a cash method.
  await rename('mobile');
  await rename('cash');
  await till.openShifts(['owner']);
  await till.sell([till.line(await till.product())], [{ payment_method_id: quickPay.id, amount: 1000 }]);
  await expect(rename('mobile')).rejects.toMatchObject({ key: 'errors.settings.method_kind_fixed' });
  // Only a different kind is refused after the sale; saving the method with the kind it already
  // has still works.
  await rename('cash');
});

test('a change of the currency takes no money at the rates of the old one', async () => {
  const list = [
    { code: 'EUR', symbol: '€', rate: 1.25 },
    { code: 'GBP', symbol: '£', rate: 1.4 },
  ];
  await shop.call('settings.update', { currency: 'USD', currencies: { enabled: true, list } });
  const { settings } = await shop.call('settings.update', { currency: 'EUR' });
  // EUR leaves the list because it is now the main currency. GBP stays with its symbol, but its
  // rate of 1.4 was meant for USD and drops to 0, and foreign currencies are switched off until
  // rates are typed anew.
  expect(settings.currencies).toEqual({ enabled: false, list: [{ code: 'GBP', symbol: '£', rate: 0 }] });
  // A further change must also go through while a rate of 0 is stored.
  await shop.call('settings.update', { currency: 'USD' });
});

test('points give back as much of a sale after a change of the decimals', async () => {
  const pointsForEachUnit = async (decimal_places: number) =>
    (await shop.call('settings.update', { decimal_places })).settings.loyalty.points_per_currency_unit;
  // The rate is scaled by 10 to the power of the decimals added: going from 0 to 2 below gives
  // 0.01 × 100 = 1.
  expect(await pointsForEachUnit(0)).toBe(0.01);
  expect(await pointsForEachUnit(2)).toBe(1);
});

test('a printer on a cable belongs to the till that saved it first', async () => {
  const bar = { name: 'Bar', kind: 'receipt', connection: 'usb' } as const;
  const { id } = called('Bar', await shop.call('settings.savePrinter', { ...bar, print_left_mm: 2 }))!;
  // Hands the printer to another till directly in the table, which makes this till the stranger
  // for the rest of the test.
  shop.db.prepare(`UPDATE printer_profiles SET device_id = 'other-till' WHERE id = ?`).run(id);
  expect(called('Bar', await shop.call('settings.listPrinters'))).toBeUndefined();
  // Saving from here leaves the owner as it was, and the left margin, which this request doesn't
  // mention, keeps its 2 mm.
  await shop.call('settings.savePrinter', { ...bar, id, name: 'Bar 2' });
  const saved = shop.db.prepare('SELECT name, device_id, print_left_mm FROM printer_profiles WHERE id = ?');
  expect(saved.get(id)).toEqual({
    name: 'Bar 2',
    device_id: 'other-till',
    print_left_mm: 2,
  });
});

test('a deleted printer prints no receipts', async () => {
  const [food] = await shop.call('categories.save', { name: 'Food' });
  // The repeated category is stored once and the unknown id 999 is dropped, so a single uuid
  // remains. A network printer belongs to no till, hence the null device.
  const printers = await shop.call('settings.savePrinter', {
    name: 'Pass',
    kind: 'kitchen',
    connection: 'network',
    category_ids: [food!.id, food!.id, 999],
  });
  const printer = called('Pass', printers);
  expect(printer).toMatchObject({ device_id: null, category_uuids: JSON.stringify([food!.uuid]) });
  await shop.call('settings.update', { receipt: { printer_profile_id: printer!.id } });
  const left = await shop.call('settings.deletePrinter', { id: printer!.id });
  expect(called('Pass', left)).toBeUndefined();
  // Deleting the printer has to clear the receipt setting too, or it would go on naming a printer
  // that is gone.
  expect(shop.app.settings().receipt.printer_profile_id).toBeNull();
});

test('settings that name a record or a series that does not exist are refused', async () => {
  const before = actions();
  const requests = [
    shop.call('settings.saveNumbering', { key: 'nope', prefix: 'N', padding: 4, yearly: false }),
    shop.call('settings.update', { numbering: { nope: { prefix: 'N' } } }),
    shop.call('settings.update', { default_tax_rate_id: 999 }),
    shop.call('settings.update', { receipt: { printer_profile_id: 999 } }),
    shop.call('settings.update', { pos: { default_payment_method_id: 999 } }),
  ];
  // The references are checked before the transaction starts, so a refused request leaves no line
  // in the audit log either.
  await Promise.all(requests.map((request) => expect(request).rejects.toMatchObject({ code: 'not_found' })));
  expect(actions()).toEqual(before);
});

// Limiting settings.listTaxRates to pos.use would shut out people who only write products.
test('a stock-keeper who never works at the till can give a product its tax', async () => {
  const stockKeeper = (await personWithRole(shop, 'inventory_officer')) as ShopPerson;
  expect(await shop.call('settings.listTaxRates', undefined, { as: stockKeeper })).toEqual(
    await shop.call('settings.listTaxRates'),
  );
});
