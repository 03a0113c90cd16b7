/*
 * Checks the rules for saving and finding a single customer, against a shop opened anew for each
 * test. Two helpers carry most of it: one saves with a default name, the other turns the outcome
 * into a string, so that success and refusal are compared in the same way. Changes that no save
 * would make, such as a balance, a deletion or a phone held twice, are written straight into the
 * database first.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';

import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { openShop, type Shop } from '../../testing/shop.ts';

let shop: Shop;
beforeEach(() => {
  shop = openShop();
});
afterEach(() => shop.close());

type Input = ChannelInput<'customers.save'>;
const save = (input: Partial<Input>) => shop.call('customers.save', { name: 'Amina Yusuf', ...input });
/**
 * Gives the key of the refusal, or `saved` when there was none, so an unexpected success fails
 * with a readable difference.
 */
const refused = (input: Partial<Input>) =>
  save(input).then(
    () => 'saved',
    (refusal) => refusal.key,
  );
const found = async (q?: string) => (await shop.call('customers.search', { q })).map(({ name }) => name);

it('numbers a new customer, and an edit keeps what most screens do not know of', async () => {
  // Surrounding spaces go and an empty e-mail becomes null.
  const amina = await save({
    phone: ' 0801 ',
    email: '',
    credit_limit: 5000,
    whatsapp: '0801',
    payment_terms_days: 14,
  });
  expect(amina).toMatchObject({ code: 'CUS-00001', phone: '0801', email: null, tier: 'standard' });
  expect(amina.stats).toEqual({ sales_count: 0, total_spent: 0, last_sale_at: null });
  // Saving must not touch the balance, so a value is planted here to see it survive the edit.
  shop.db.prepare('UPDATE customers SET account_balance = 700 WHERE id = ?').run(amina.id);
  // The edit sends only id and name. Phone and credit limit are therefore cleared, while WhatsApp
  // and the payment terms stay, because those are written only when the request has them.
  expect(await save({ id: amina.id, name: 'Amina Bello' })).toMatchObject({
    name: 'Amina Bello',
    code: 'CUS-00001',
    phone: null,
    credit_limit: 0,
    whatsapp: '0801',
    payment_terms_days: 14,
    account_balance: 700,
  });
});

it('keeps a telephone that an Arabic keyboard typed in the digits that others search for', async () => {
  // Arabic and Devanagari digits both become Latin ones, and the invisible direction marks around
  // the second number disappear.
  expect(await save({ phone: '٠٥٠ ١٢٣ ٤٥٦٧', whatsapp: '\u202a+९७१ ५०\u202c' })).toMatchObject({
    phone: '050 123 4567',
    whatsapp: '+971 50',
  });
  // The stored number is already in Latin digits, so a plain comparison finds the duplicate.
  expect(await refused({ phone: '050 123 4567' })).toBe(
    'errors.customers.phone_number_already_belongs_dup_name',
  );
});

it('refuses what would mix up two customers or point at nobody', async () => {
  const amina = await save({ phone: '0801' });
  expect(await refused({ phone: '0801' })).toBe('errors.customers.phone_number_already_belongs_dup_name');
  // Keeping one's own number is no conflict: the check runs only when the phone differs from the
  // stored one.
  expect(await refused({ id: amina.id, phone: '0801' })).toBe('saved');
  expect(await refused({ id: 999 })).toBe('errors.missing.customer');
  expect(await refused({ referrer_id: 999 })).toBe('errors.missing.customer');
  expect(await refused({ customer_group_id: 999 })).toBe('errors.customers.customer_group_no_longer_exists');
  // A deleted customer frees their number for others and can no longer be edited.
  shop.db.prepare("UPDATE customers SET deleted_at = '2026-01-01' WHERE id = ?").run(amina.id);
  expect(await refused({ phone: '0801' })).toBe('saved');
  expect(await refused({ id: amina.id })).toBe('errors.missing.customer');
});

it('edits a customer whom another computer added too, or whose group it deleted', async () => {
  const group = await shop.call('customerGroups.save', { name: 'Trade' });
  const amina = await save({ phone: '0801', customer_group_id: group });
  const { id } = await save({ phone: '0802' });
  // Makes two customers share a number, which a save would refuse.
  shop.db.prepare("UPDATE customers SET phone = '0801' WHERE id = ?").run(id);
  shop.db.prepare("UPDATE customer_groups SET deleted_at = '2026-01-01'").run();
  const edited = { id: amina.id, phone: '0801', customer_group_id: group, address: '2 New Street' };
  // Neither the phone nor the group differs from what is stored, so the shared number and the
  // deleted group don't block the new address.
  expect(await save(edited)).toMatchObject({ address: '2 New Street' });
  expect(await refused({ phone: '0801' })).toBe('errors.customers.phone_number_already_belongs_dup_name');
});

it('finds active customers by any part of their name, phone, e-mail or code', async () => {
  await save({ name: 'Zed 100% Cotton', phone: '555' });
  await save({ name: 'Bola', email: 'bola@shop.ng' });
  await save({ name: 'Gone', is_active: false });
  expect(await found()).toEqual(['Walk-in Customer', 'Bola', 'Zed 100% Cotton']);
  // The percent sign is matched as text. As a wildcard it would have found all active customers.
  expect(await found('%')).toEqual(['Zed 100% Cotton']);
  expect(await found('SHOP.NG')).toEqual(['Bola']);
  expect(await found('cus-00001')).toEqual(['Zed 100% Cotton']);
  expect(await found('gone')).toEqual([]);
});

it('needs a supervisor for a group, a tier or credit from a cashier', async () => {
  await shop.call('customerGroups.save', { name: 'Trade' });
  const [group] = await shop.call('customerGroups.list');
  const as = { as: 'cashier' } as const;
  // Without special terms a cashier needs nobody's approval.
  const { id } = await shop.call('customers.save', { name: 'Ann' }, as);
  // Each value differs from the stored one: no group, a limit of 0 and no payment days. A refused
  // save changes nothing, so the next one starts from the same record.
  for (const terms of [{ customer_group_id: group!.id }, { credit_limit: 1 }, { payment_terms_days: 90 }]) {
    await expect(shop.call('customers.save', { id, name: 'Ann', ...terms }, as)).rejects.toMatchObject({
      code: 'authorization_required',
      details: { permission: 'customer.credit' },
    });
  }
  await expect(shop.call('customers.save', { name: 'Bea', tier: 'platinum' }, as)).rejects.toMatchObject({
    code: 'authorization_required',
  });
  await shop.call('customers.save', { id, name: 'Ann', customer_group_id: group!.id });
  // The group is sent again but is the one already stored, so the cashier may change the name
  // without approval.
  await shop.call('customers.save', { id, name: 'Anna', customer_group_id: group!.id }, as);
});
