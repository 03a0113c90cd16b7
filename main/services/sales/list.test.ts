/*
 * Checks who sees which sales, in the list, the summary, single records and exported files. All
 * tests read the same six sales, made once before the first of them, so the expected ids and sums
 * follow from that setup. Their order matters: a test that changes a sale's source puts it back
 * for the exports, and the one that opens a colleague's sale to the cashier comes after the one
 * that expects it closed.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { addDays } from '../../../shared/days.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { openShop, type Shop, type ShopPerson } from '../../testing/shop.ts';
import { addRole } from '../../testing/staff.ts';
import { tillOf } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';

let shop: Shop;

/** 1 is paid, 2 part paid, 3 unpaid, 4 overdue, 5 voided, and 6 the cashier's. Sale n comes to n times 10.00. */
beforeAll(async () => {
  shop = openShop();
  const till = tillOf(shop);
  await till.openShifts();
  // The comma and the quotes in this name, and the equals sign that begins the second customer's,
  // are there for the exports, which have to escape both.
  const rice = await till.product({ name: 'Rice, "best"', sku: 'RICE', opening_stock: 100 });
  const amina = await till.customer({ name: 'amina', phone: '555 0101' });
  const formula = await till.customer({ name: '=HYPERLINK(1)' });
  const sell = (n: number, paid: number, fields = {}) =>
    till.sell([till.line(rice, n)], paid ? [till.pay('cash', paid)] : [], fields);
  // The note holds the only percent sign among the sales. A search for % that finds just this one
  // shows that the sign is taken literally and not as a wildcard.
  await sell(1, 1000, { note: '100% gift' });
  await sell(2, 400, { customer_id: amina });
  await sell(3, 0, { customer_id: formula });
  await sell(4, 100, { customer_id: amina });
  // Puts the day in the past, which makes the sale overdue. It then counts as due and no longer as
  // part paid, although 100 of its 4000 has been paid.
  await shop.call('sales.setDueDate', { id: 4, due_date: addDays(today(), -2) });
  await till.voidSale((await sell(5, 0, { customer_id: amina })).sale.id);
  await sell(6, 6000, { as: 'cashier' });
});
afterAll(() => shop.close());

// Without a known sort the newest sale comes first, and equal names keep that order too: sale 3,
// then amina's 5, 4 and 2, then 6 and 1 without a customer. An unknown payment filter is ignored,
// even one named like a property that each object inherits. An unknown sort never reaches the SQL.
test.each<[ChannelInput<'sales.list'>, number[]]>([
  [{}, [6, 5, 4, 3, 2, 1]],
  [{ page: 2, pageSize: 4 }, [2, 1]],
  [{ payment: 'paid' }, [6, 1]],
  [{ payment: 'part_paid' }, [2]],
  [{ payment: 'unpaid' }, [3]],
  [{ payment: 'overdue' }, [4]],
  [{ payment: 'due' }, [4, 3]],
  [{ payment: 'constructor', status: 'voided' }, [5]],
  [{ search: '0101', payment: 'owing' }, [4, 2]],
  [{ search: '%' }, [1]],
  [{ to: addDays(today(), -2) }, []],
  [{ sort: 'customer_name' }, [3, 5, 4, 2, 6, 1]],
  [{ sort: 'total', search: 'sale-' }, [1, 2, 3, 4, 5, 6]],
  [{ sort: 'total; DROP TABLE sales' }, [6, 5, 4, 3, 2, 1]],
])('the list of %j', async (query, ids) => {
  const { rows, total } = await shop.call('sales.list', query);
  expect(rows.map(({ id }) => id)).toEqual(ids);
  // The total counts all that match and not just the page: page 2 shows two rows of 6.
  expect(total).toBe(query?.page ? 6 : ids.length);
});

test('a cashier’s list counts their own sales and every online order that is still to be paid', async () => {
  // Leaves sale 2 as it was. It is still owed 1600 but isn't an online order, so the cashier must
  // not see it. Sale 5 is online but voided, and stays out as well.
  const source = (name: string) => shop.db.prepare('UPDATE sales SET source = ? WHERE id > 2').run(name);
  source('woocommerce');
  const { rows, total } = await shop.call('sales.list', {}, { as: 'cashier' });
  source('pos');
  expect([rows.map(({ id }) => id), total]).toEqual([[6, 4, 3], 3]);
});

test('the summary leaves voided sales out, and the profit to those who may see it', async () => {
  // Sales 1, 2, 3, 4 and 6 make 16 units at 1000. Due are 3000 of sale 3 and 3900 of sale 4,
  // together 6900. Each unit costs 600, so the profit is 16 × 400 = 6400.
  expect(await shop.call('sales.summary')).toEqual({
    total: { count: 5, value: 16_000 },
    paid: { count: 2, value: 7000 },
    part_paid: { count: 1, value: 2000, owed: 1600 },
    due: { count: 2, owed: 6900, overdue: 1 },
    profit: 6400,
  });
  expect(await shop.call('sales.summary', {}, { as: 'cashier' })).toMatchObject({
    total: { value: 6000 },
    profit: null,
  });
});

test('a cashier sees their own sales only, by list, id and receipt alike, but finds any number', async () => {
  const as = 'cashier';
  // Asking for the owner's sales narrows the cashier's own list and doesn't replace it, so nothing
  // is left.
  expect((await shop.call('sales.list', { userId: 1 }, { as })).total).toBe(0);
  expect(await shop.call('sales.recent', {}, { as })).toMatchObject([{ id: 6 }]);
  for (const channel of ['sales.get', 'sales.receiptHtml', 'sales.receiptContact'] as const) {
    await expect(shop.call(channel, { id: 1 }, { as })).rejects.toMatchObject({
      key: 'errors.visibility.not_yours',
    });
  }
  const others = (ids: number[], who: ShopPerson = as) =>
    shop.call('users.othersRecords', { page: 'sales', ids }, { as: who });
  // Of the ids asked for, only those that exist and belong to somebody else come back. 99 is no
  // sale, and for a manager, who may see all, none counts as another's.
  expect([await others([1, 6, 99]), await others([1, 6], 'manager')]).toEqual([[1], []]);
  // A scanned code may be a whole link with the number in small letters and a slash behind it. The
  // number is still found, and this lookup gives the cashier a sale that the channels above
  // refuse.
  const code = 'https://shop.example/r?no=sale-000001/';
  expect(await shop.call('sales.byReceiptNo', { code }, { as })).toMatchObject({ id: 1 });
});

test('a supervisor opens one sale of a colleague for a cashier whose customer brings goods back', async () => {
  const till = tillOf(shop);
  const open = (fields = {}) => shop.call('sales.open', { id: 1, ...fields }, { as: 'cashier' });
  const read = (id: number) => shop.call('sales.get', { id }, { as: 'cashier' });
  await expect(open()).rejects.toMatchObject({ code: 'authorization_required' });
  // Naming the manager isn't enough, it takes an approval. The read that follows shows that
  // neither failed attempt has opened anything.
  await expect(open({ authorized_by: till.personId('manager') })).rejects.toThrow();
  await expect(read(1)).rejects.toMatchObject({ key: 'errors.visibility.not_yours' });
  await open({ authorized_by: await till.approval('sale.refund') });
  expect(await read(1)).toMatchObject({ sale: { id: 1 } });
  // The approval opened sale 1 alone, and the other sales of colleagues stay closed.
  await expect(read(2)).rejects.toMatchObject({ key: 'errors.visibility.not_yours' });
});

test('the exports quote their texts and let none run as a formula', async () => {
  const save = vi.spyOn(shop.platform, 'saveFile').mockResolvedValue({ path: 'sales.csv' });
  // Returns the first row below the headings, with the date replaced so that the text is the same
  // on each day. Only sale 3 is unpaid, hence the one row.
  const exported = async (lines: boolean) => {
    expect((await shop.call('sales.exportCsv', { payment: 'unpaid', lines })).rows).toBe(1);
    return String(save.mock.lastCall?.[0].contents)
      .split('\n')[1]
      ?.replace(/\d{4}-\d\d-\d\d/, 'DAY');
  };
  // The apostrophe in front makes a spreadsheet show the name as text in place of working it out.
  const sale = `SALE-000003,DAY,'=HYPERLINK(1),Ada Owner,completed`;
  expect(await exported(false)).toBe(`${sale},pos,1,30.00,0.00,0.00,30.00,0.00,30.00`);
  expect(await exported(true)).toBe(`${sale},"Rice, ""best""",RICE,3,10.00,0.00,0.00,30.00,6.00,0`);
});

test('no file tells what goods cost to somebody whom the list of products doesn’t tell it', async () => {
  const save = vi.spyOn(shop.platform, 'saveFile').mockResolvedValue({ path: 'file.csv' });
  await addRole(shop, 'supervisor', [
    'pos.use',
    'sale.view',
    'sale.view_all',
    'product.view',
    'reports.export',
  ]);
  // Joins the headings of both files, so that one pattern can check the sales lines and the
  // products together.
  const headings = async (as: string) => {
    const files = [];
    for (const channel of ['sales.exportCsv', 'products.exportCsv'] as const) {
      await shop.call(channel, channel === 'sales.exportCsv' ? { lines: true } : undefined, {
        as: as as 'owner',
      });
      files.push(String(save.mock.lastCall?.[0].contents).split('\n')[0]);
    }
    return files.join();
  };
  expect(await headings('supervisor')).toMatch(/line_total,returned.*,selling_price,wholesale_price/s);
  expect(await headings('supervisor')).not.toMatch(/cost|markup|margin/);
  expect(await headings('owner')).toMatch(/line_total,cost,returned.*,cost_price,selling_price,markup/s);
});

test('a file takes the right to see its list, beside that to export', async () => {
  // Earlier tests have saved files through this same method. Their calls are cleared, or the last
  // expectation would count them.
  const save = vi.spyOn(shop.platform, 'saveFile').mockClear();
  await addRole(shop, 'bookkeeper', ['reports.view', 'reports.export']);
  for (const channel of ['sales.exportCsv', 'customers.exportCsv', 'payments.exportCsv'] as const) {
    const asked = shop.call(channel, {}, { as: 'bookkeeper' as 'owner' });
    await expect(asked).rejects.toMatchObject({ code: 'forbidden' });
  }
  expect(save).not.toHaveBeenCalled();
});
