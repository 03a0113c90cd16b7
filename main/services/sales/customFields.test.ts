/*
 * Checks custom fields on sales, returns and deliveries: that required answers are enforced,
 * defaults filled in, later changes limited, and hidden fields left out. Each test gets a new shop
 * in which all three kinds of record require a text answer called Ref. Tests add further fields
 * where they need them, and the books must still be consistent when a test ends.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Goods, type Till, tillOf } from '../../testing/till.ts';
import { exportSalesCsv } from './exports.ts';

type Field = ChannelInput<'customFields.saveDefinition'>;

let shop: Shop;
let till: Till;
let rice: Goods;

beforeEach(async () => {
  shop = openShop({ modules: ['delivery'] });
  till = tillOf(shop);
  await till.openShifts();
  rice = await till.product({ name: 'Rice' });
  for (const module of ['sales', 'sale_returns', 'deliveries'] as const) {
    await addField(module, 'Ref', { config: { required: true } });
  }
});
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

const addField = (module: Field['module'], label: string, field: Partial<Field> = {}) =>
  shop.call('customFields.saveDefinition', { module, label, field_type: 'text', ...field });

const sell = (fields?: Parameters<Till['sell']>[2]) =>
  till.sell([till.line(rice)], [till.pay('cash', 1000)], fields);

/**
 * Reads the answers of the newest record in the table, so a test has to create the record it asks
 * about last.
 */
async function answers(module: Field['module'], table: string) {
  const record_key = till.value<string>(`SELECT uuid FROM ${table} ORDER BY id DESC`);
  return (await shop.call('customFields.values', { module, record_key })).values;
}

test.each(['sales', 'sale_returns', 'deliveries'] as const)(
  'a missing answer refuses a record of %s whole, and a given one is kept with the defaults',
  async (module) => {
    await addField(module, 'Channel', { config: { default_value: 'Counter' } });
    // Leaving `custom_fields` out altogether is let through, even though Ref is required. The
    // empty object further down is what gets refused.
    const sold = await sell();
    const create = (custom_fields: Record<string, string>) =>
      ({
        // Wrapped in functions so that only the record of the module under test is created.
        sales: () => sell({ custom_fields }),
        sale_returns: () => till.refund(sold, [1], { custom_fields }),
        deliveries: () =>
          shop.call('deliveries.create', { contact_name: 'Ann', address: 'Quay', custom_fields }),
      })[module]();

    // Comparing whole dumps shows that the refusal left nothing behind, neither a row nor a number
    // already drawn.
    const before = till.dump();
    await expect(create({})).rejects.toMatchObject({
      details: { custom_fields: { ref: expect.any(String) } },
    });
    expect(till.dump()).toEqual(before);
    await create({ ref: 'A-1' });
    expect(await answers(module, module)).toEqual({ ref: 'A-1', channel: 'Counter' });
  },
);

test('answers are changed afterwards, by those who may, and only on sales that they can open', async () => {
  // The cashier's own sale must come second, because the answers read at the end are those of the
  // newest sale.
  const owners = await sell({ custom_fields: { ref: 'A-1' } });
  const own = await sell({ custom_fields: { ref: 'A-2' }, as: 'cashier' });
  const { return_id } = await till.refund(own, [1], { custom_fields: { ref: 'R-1' } });
  const change = (id: number, kind: 'sales' | 'sale_returns', as: 'cashier' | 'manager') =>
    shop.call('sales.saveCustomFields', { id, kind, custom_fields: { ref: 'New' } }, { as });

  await expect(change(owners.sale.id, 'sales', 'cashier')).rejects.toMatchObject({
    key: 'errors.visibility.not_yours',
  });
  // This return belongs to the cashier's own sale, so what stops them is the missing permission
  // and not whose sale it is.
  await expect(change(return_id, 'sale_returns', 'cashier')).rejects.toMatchObject({
    details: { permission: 'sale.refund' },
  });
  await change(own.sale.id, 'sales', 'cashier');
  await change(return_id, 'sale_returns', 'manager');
  expect([await answers('sales', 'sales'), await answers('sale_returns', 'sale_returns')]).toEqual([
    { ref: 'New' },
    { ref: 'New' },
  ]);
});

test('a delivery’s answers are fixed once it is over', async () => {
  const id = await shop.call('deliveries.create', { contact_name: 'Ann', address: 'Quay' });
  const change = (ref: string) => shop.call('deliveries.saveDetails', { id, custom_fields: { ref } });
  await change('D-1');
  await shop.call('deliveries.setStatus', { id, status: 'cancelled' });
  // The refused change must not have touched the earlier answer, which is read back below.
  await expect(change('D-2')).rejects.toMatchObject({ key: 'errors.deliveries.delivery_d_status' });
  expect(await answers('deliveries', 'deliveries')).toEqual({ ref: 'D-1' });
});

test('a field that a person may not see is missing from their resumed cart and their export', async () => {
  await addField('sales', 'Margin note', { visible_roles: ['super_admin'] });
  const custom_fields = { ref: 'A-1', margin_note: 'Secret' };
  const { id } = await shop.call('sales.hold', { lines: [till.line(rice)], total: 1000, custom_fields });
  // The same cart is resumed twice, by the owner and then by a manager, so the two results differ
  // only by role.
  expect((await shop.call('sales.resumeHeld', { id })).custom_fields).toEqual(custom_fields);
  expect((await shop.call('sales.resumeHeld', { id }, { as: 'manager' })).custom_fields).toEqual({
    ref: 'A-1',
  });

  await sell({ custom_fields });
  const exported = (as: 'owner' | 'manager') => exportSalesCsv(shop.ctx(as), { lines: true }, '').csv;
  // The dot doesn't match a line break and `$` stands for the end of the text, so these patterns
  // want the custom columns last and a single row of data. In the manager's file the heading ends
  // right after Ref, which shows that the hidden column is gone and not merely blank.
  expect(exported('owner')).toMatch(/,Ref,Margin note\n.*,A-1,Secret$/);
  expect(exported('manager')).toMatch(/,Ref\n.*,A-1$/);
});
