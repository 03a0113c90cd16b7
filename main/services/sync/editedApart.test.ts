/*
 * Runs table-driven tests on a pair of computers that share one business, to pin down what is left
 * when both have edited the same record. A case creates its record on the first computer, lets the
 * pair settle, makes an edit on either side and compares the answer of one SQL query after a sync
 * with the expected row. The first table has both edits made before any sync between them and
 * swaps the computers; the second lets the first edit arrive, stamped an hour ahead, before the
 * other side corrects it. The pair is opened anew for every test, which the helpers count on when
 * they look up a record by its highest id.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DEFAULT_LABEL_TEMPLATE } from '../../../shared/labels/template.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import type { Shop } from '../../testing/shop.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';
import { openTwoComputers, type TwoComputers } from '../../testing/twoComputers.ts';
import { workshopOf } from '../../testing/workshop.ts';
import { updateSettings } from '../settings/settings.ts';

/** A record that the office edits for one reason, and the till a moment later for another, before they hear of each other. */

let apart: TwoComputers;

// A fresh pair for every test keeps records of one case out of the next, where they would change
// sums, counts and the highest ids. The module is switched on at each computer by itself, so no
// case has to wait for that setting to travel.
beforeEach(async () => {
  apart = await openTwoComputers();
  for (const shop of apart.computers) updateSettings(shop.ctx(), { modules: { hr_payroll: true } });
});
afterEach(() => apart.business.close());

/**
 * The names office and till are roles and not fixed machines: in the first table either computer
 * may take either role. The column aliases in sql have to match the keys of expected, since the
 * row is compared as a whole.
 */
type Edits = {
  what: string;
  create(shop: Shop, till: Till): Promise<unknown>;
  office(shop: Shop, till: Till): Promise<unknown>;
  till(shop: Shop, till: Till): Promise<unknown>;
  /** What must say the same on both computers, and hold both edits. */
  sql: string;
  expected: Record<string, unknown>;
};

/**
 * Gives the newest record of a table, as the computer that makes the edit sees it. Where a case
 * has made several records of a kind, this is the last one, so such cases look up by name or mind
 * the order of their steps. On an empty table MAX gives NULL.
 */
const idIn = (till: Till, table: string) => till.value<number>(`SELECT MAX(id) FROM ${table}`);
const TEA = { name: 'Tea', cost_price: 600, selling_price: 1000, tax_rate_id: null };
/**
 * Sends the whole of TEA along with the changed fields, as a form would. A computer that has not
 * heard of the other's edit therefore sends old values too: a rename still carries selling_price
 * 1000, and that must not undo a price of 1500 set elsewhere.
 */
const saveTea = (shop: Shop, fields: object) =>
  shop.call('products.save', { ...TEA, id: idIn(tillOf(shop), 'products'), ...fields });
/**
 * The layout is sent whole, with the width replaced. Whether a template is edited or added depends
 * on an id in fields, so a call without one adds a template.
 */
const saveLabel = (shop: Shop, name: string, fields: object, width = 50) =>
  shop.call('labels.saveTemplate', { name, config: { ...DEFAULT_LABEL_TEMPLATE, width }, ...fields });
/**
 * Both computers send exactly this, so the two splits can be told to be one. The source is the
 * newest batch, which has to be the first stock: after a split on the same computer the highest id
 * would no longer be sure to mean that.
 */
const splitTea = (shop: Shop, till: Till) =>
  shop.call('products.saveBatch', {
    ...{ product_id: idIn(till, 'products'), from_batch_id: idIn(till, 'product_batches') },
    ...{ batch_no: 'L2', expiry_date: '2030-01-01', quantity: 20 },
  });
/**
 * Without an id this drafts a new transfer, and with one it replaces the items of that transfer.
 * The goods and the second warehouse must exist beforehand, as both are looked up as the newest of
 * their kind.
 */
const saveTransfer = (shop: Shop, quantity: number, id?: number) =>
  shop.call('inventory.saveTransfer', {
    id,
    from_warehouse_id: shop.warehouseId,
    to_warehouse_id: idIn(tillOf(shop), 'warehouses'),
    items: [{ product_id: idIn(tillOf(shop), 'products'), quantity }],
  });
/**
 * The role is found by its name, so the first call, which finds none and passes undefined, creates
 * it and later calls edit it. The permissions are the full list: a right that is left out is one
 * that the role loses.
 */
const saveHelper = (shop: Shop, ...permissions: string[]) =>
  shop.call('roles.save', {
    id: shop.ctx().db.prepare<{ id: number }>("SELECT id FROM roles WHERE name = 'Helper'").get()?.id,
    name: 'Helper',
    permissions,
  });
/**
 * The first call finds no expense, so its id is NULL and a new one is made; later calls edit the
 * newest. Whatever the caller leaves out goes back as the default, such as 5000 or Electricity, so
 * an edit also repeats values that it did not mean to change.
 */
const saveExpense = (
  shop: Shop,
  {
    category = 'Electricity',
    split = {},
    ...fields
  }: Partial<
    Pick<ChannelInput<'expenses.save'>, 'amount' | 'description' | 'payment_method_id' | 'from_drawer'>
  > & {
    category?: string;
    split?: Record<string, number>;
  },
) => {
  const till = tillOf(shop);
  const categoryId = (name: string) =>
    till.value<number>('SELECT id FROM expense_categories WHERE name = ?', name);
  return shop.call('expenses.save', {
    ...{ id: idIn(till, 'expenses'), amount: 5000, expense_date: '2026-03-10', ...fields },
    category_id: categoryId(category),
    items: Object.entries(split).map(([name, unit_amount]) => ({
      category_id: categoryId(name),
      unit_amount,
    })),
  });
};
/**
 * Nets debits against credits for each expense account and drops those that come to zero. An
 * expense moved from Electricity to Rent thus shows Rent alone, however many entries were posted
 * and reversed on the way. Sorting by name keeps the JSON text comparable.
 */
const EXPENSE = `SELECT amount, description, (SELECT json_group_object(name, spent) FROM (
    SELECT a.name, SUM(l.debit - l.credit) AS spent FROM journal_lines l JOIN accounts a ON a.id = l.account_id
    WHERE a.type = 'expense' GROUP BY a.id HAVING spent <> 0 ORDER BY a.name)) AS posted FROM expenses`;
/** By how much the ledger and the drawer differ in what an expense took. */
const OUT_OF_DRAWER = `SELECT (SELECT TOTAL(credit - debit) FROM journal_lines WHERE posted_as = '1000')
    - (s.cash_out - s.cash_in) AS difference FROM expenses x JOIN cash_shifts s ON s.id = x.shift_id`;
/**
 * The drawer is used only where the caller asks for it. In the cases below create does so, while
 * the edits of the amount pay in cash without it.
 */
const payExpense = (shop: Shop, amount: number, from_drawer = false) =>
  saveExpense(shop, { amount, payment_method_id: tillOf(shop).methodId('cash'), from_drawer });
/**
 * Takes a shop that it does not use so that it fits the signature of create.
 */
const createTea = (_: Shop, till: Till) => till.product(TEA);

const SAFE = { code: '1020', name: 'Safe', type: 'asset' } as const;

/**
 * Returns an edit for the named bank. The bank is looked up by name because the case has two of
 * them, and the highest id would give the same one to both sides.
 */
const takeToBank = (name: string) => (shop: Shop, till: Till) =>
  shop.call('cheques.deposit', {
    id: idIn(till, 'cheques'),
    bank_account_id: till.value<number>('SELECT id FROM bank_accounts WHERE name = ?', name),
  });

/**
 * Ticks off whatever lines of the account are still unreconciled when the edit runs, so the
 * balance given has to fit all of them. The lines are read first because their ids go into the
 * statement.
 */
const reconcile = (account_code: string, statement_balance: number) => async (shop: Shop) => {
  const { lines } = await shop.call('finance.unreconciled', { account_code });
  const statement = { account_code, statement_date: today(), statement_balance };
  await shop.call('finance.reconcile', { ...statement, line_ids: lines.map(({ id }) => id) });
};

/**
 * Apart from the supplier, both sides buy the same thing on the same day at the same cost, so
 * nothing but the supplier tells the two purchases apart.
 */
const buyOnAccount = (supplier: string) => (shop: Shop, till: Till) =>
  shop.call('finance.addAsset', {
    ...{ name: 'Press', cost: 1000, purchase_date: today(), life_months: 10, paid_from: '2000' },
    supplier_id: till.value('SELECT id FROM suppliers WHERE name = ?', supplier),
  });
const sellAsset = (shop: Shop, till: Till, proceeds: number) =>
  shop.call('finance.disposeAsset', { id: idIn(till, 'fixed_assets'), proceeds });

/** Five shirts of 2 m cloth each, which are cut. */
async function cutShirts(shop: Shop) {
  // The bill takes 2 m for a shirt and the plan is for 5 shirts, so the step to cutting issues 5 ×
  // 2 = 10 m of cloth, the 10.0 in the expected values. Button is made after the plan and is not
  // on the bill; it joins the batch when somebody issues it.
  const workshop = workshopOf(shop);
  const style = await workshop.style('Shirt');
  await workshop.bill(style, [[await workshop.material('Cloth', 100), 2]]);
  await workshop.advance(await workshop.plan(style, { M: 5 }));
  await workshop.material('Button', 10);
}
/**
 * Reads the batch anew for every move or step, so that a second move on the same computer starts
 * from what the first one left.
 */
const batchIn = (shop: Shop, till: Till) =>
  shop.call('production.batch', { id: idIn(till, 'production_batches') });
/**
 * The material is found by name, since the workshop has several products and the highest id would
 * not tell cloth from buttons.
 */
const moveMaterial = async (
  shop: Shop,
  till: Till,
  kind: 'issue' | 'waste',
  name: string,
  quantity: number,
) =>
  workshopOf(shop).move(
    await batchIn(shop, till),
    kind,
    till.value('SELECT id FROM products WHERE name = ?', name),
    quantity,
  );
/**
 * Folds all materials of the batch into one object, so that a single row holds the status and, for
 * each material, the issued quantity followed by the wasted one.
 */
const MATERIALS = `SELECT status, json_group_object(p.name, json_array(m.issued_qty, m.wasted_qty)) AS materials
  FROM production_batches b JOIN batch_materials m ON m.batch_id = b.id JOIN products p ON p.id = m.product_id`;

/**
 * Every case here runs twice with the computers swapped, so its expected row must not depend on
 * which of them made which edit. The office's edit is still the earlier one in both runs.
 */
const EDITS: Edits[] = [
  {
    what: 'wasted cloth and buttons, and the next step of a batch',
    create: cutShirts,
    // The waste of 1.5 m leaves the 10 m issued as they were, and the buttons add a second
    // material. Neither may be lost when the other side moves the batch from cutting to sewing.
    async office(shop, till) {
      await moveMaterial(shop, till, 'waste', 'Cloth', 1.5);
      await moveMaterial(shop, till, 'issue', 'Button', 20);
    },
    till: async (shop, till) => workshopOf(shop).advance(await batchIn(shop, till)),
    sql: MATERIALS,
    expected: { status: 'sewing', materials: '{"Cloth":[10.0,1.5],"Button":[20.0,0.0]}' },
  },
  {
    what: 'buttons that both add to a batch',
    create: cutShirts,
    // Quantities issued apart add up: 20 here and 30 on the other side make 50. If the later edit
    // simply replaced the earlier one, the batch would show 30 and the first 20 would be missing.
    office: (shop, till) => moveMaterial(shop, till, 'issue', 'Button', 20),
    till: (shop, till) => moveMaterial(shop, till, 'issue', 'Button', 30),
    sql: MATERIALS,
    expected: { status: 'cutting', materials: '{"Cloth":[10.0,0.0],"Button":[50.0,0.0]}' },
  },
  {
    what: 'what an expense came to, and another category with a note',
    create: (shop) => saveExpense(shop, {}),
    office: (shop) => saveExpense(shop, { amount: 5500 }),
    // This save repeats the amount of 5000 that the expense began with, which does not count as a
    // change, so 5500 lasts. The posting has to follow the merged record: all 5500 on Rent and
    // nothing left on Electricity.
    till: (shop) => saveExpense(shop, { category: 'Rent', description: 'With the yard' }),
    sql: EXPENSE,
    expected: { amount: 5500, description: 'With the yard', posted: '{"Rent":5500}' },
  },
  {
    what: 'what an expense has taken out of a drawer that is still open, and another amount',
    create: (shop) => payExpense(shop, 5000, true),
    office: (shop) => payExpense(shop, 500),
    // The query does not say which amount wins. It asks that the ledger and the open shift agree
    // on what was taken, so that merging two edits does not take back the 5000 twice in one and
    // once in the other.
    till: (shop) => payExpense(shop, 600),
    sql: OUT_OF_DRAWER,
    expected: { difference: 0 },
  },
  {
    what: 'less out of a drawer for an expense, and that there was none',
    create: (shop) => payExpense(shop, 5000, true),
    office: (shop) => payExpense(shop, 500),
    // The query reaches the shift through the expense, so it gives a row only if the deleted
    // expense keeps its own row and its shift_id.
    till: (shop, till) => shop.call('expenses.delete', { id: idIn(till, 'expenses') }),
    sql: OUT_OF_DRAWER,
    expected: { difference: 0 },
  },
  {
    what: 'how an expense is split, and a note',
    create: (shop) => saveExpense(shop, {}),
    // The parts make up the amount, 3000 + 2600 = 5600. The other side sends 5000 and no parts
    // along with its note, and neither of these may undo the split.
    office: (shop) => saveExpense(shop, { amount: 5600, split: { Rent: 3000, Electricity: 2600 } }),
    till: (shop) => saveExpense(shop, { description: 'With the yard' }),
    sql: EXPENSE,
    expected: { amount: 5600, description: 'With the yard', posted: '{"Electricity":2600,"Rent":3000}' },
  },
  {
    what: 'the width of a label, and another layout as the default one',
    create: (shop) => saveLabel(shop, 'Shelf', { is_default: true }),
    office: (shop, till) => saveLabel(shop, 'Shelf', { id: idIn(till, 'label_templates') }, 62),
    // Making Tag the default takes that mark off Shelf. So both sides change Shelf, the office its
    // width and this call its mark, though this one does not name it.
    till: (shop) => saveLabel(shop, 'Tag', { is_default: true }),
    sql: `SELECT config_json ->> 'width' AS width, is_default FROM label_templates WHERE name = 'Shelf'`,
    expected: { width: 62, is_default: 0 },
  },
  {
    what: 'a new price and another name',
    create: createTea,
    office: (shop) => saveTea(shop, { selling_price: 1500 }),
    // The search text is derived from fields that both sides may touch, so it is checked as well:
    // it must contain the new name and the barcode after the merge. LIKE ignores the case of ASCII
    // letters, so "green" finds "Green tea".
    till: (shop) => saveTea(shop, { name: 'Green tea', barcode: '4006381333931' }),
    sql: `SELECT name, selling_price, barcode, search_text LIKE '%green%4006381333931%' AS found FROM products`,
    expected: { name: 'Green tea', selling_price: 1500, barcode: '4006381333931', found: 1 },
  },
  {
    what: 'a number that other goods have got meanwhile, and another name',
    create: createTea,
    office: (shop) => saveTea(shop, { sku: 'T-1' }),
    async till(shop, till) {
      // The rename has to come first. saveTea edits the product with the highest id, which would
      // be Coffee once that has been added.
      await saveTea(shop, { name: 'Green tea' });
      // Each side gives T-1 to different goods. Tea keeps it, and Coffee ends up with T-1, a
      // hyphen and four more characters, which is what the GLOB pattern checks, so that the two
      // numbers differ.
      await till.product({ name: 'Coffee', sku: 'T-1' });
    },
    sql: `SELECT tea.sku AS tea, coffee.sku GLOB 'T-1-????' AS coffee FROM products tea, products coffee
      WHERE tea.name = 'Green tea' AND coffee.name = 'Coffee'`,
    expected: { tea: 'T-1', coffee: 1 },
  },
  {
    what: 'goods taken off sale and a corrected price',
    create: createTea,
    office: (shop, till) => shop.call('products.delete', { id: idIn(till, 'products') }),
    // The save says nothing of is_active, so the correction reaches the goods without putting them
    // back on sale.
    till: (shop) => saveTea(shop, { selling_price: 1100 }),
    sql: 'SELECT is_active, selling_price FROM products',
    expected: { is_active: 0, selling_price: 1100 },
  },
  {
    what: 'a box of twelve and another price',
    async create(shop, till) {
      const unit_id = till.value<number>("SELECT id FROM units WHERE name = 'Piece'");
      await shop.call('products.save', { ...TEA, unit_id });
    },
    async office(shop, till) {
      const unit_id = till.value<number>("SELECT id FROM units WHERE name = 'Box'");
      await shop.call('productUnits.save', {
        product_id: idIn(till, 'products'),
        units: [{ unit_id, factor: 12 }],
      });
    },
    // The unit is sent again because TEA does not carry one and the goods were created with Piece.
    till: (shop, till) =>
      saveTea(shop, {
        unit_id: till.value("SELECT id FROM units WHERE name = 'Piece'"),
        selling_price: 1100,
      }),
    sql: 'SELECT selling_price, (SELECT SUM(factor) FROM product_units) AS factor FROM products',
    expected: { selling_price: 1100, factor: 12 },
  },
  {
    what: 'goods that are kept in batches no more and the arrival of a batch that was on its way',
    // All stock sits in batch L1: 5 pieces, of which 2 are on their way to the annex. Receiving
    // them must bring the total back to 3 + 2 = 5, even if the goods have stopped being kept in
    // batches meanwhile.
    async create(shop, till) {
      const { id: product_id } = await till.product({ ...TEA, opening_stock: 0, track_batches: true });
      await shop.call('products.saveBatch', { product_id, batch_no: 'L1', quantity: 5 });
      await shop.call('inventory.saveWarehouse', { code: 'ANNEX', name: 'Annex' });
      const { id } = await shop.call('inventory.saveTransfer', {
        from_warehouse_id: shop.warehouseId,
        to_warehouse_id: idIn(till, 'warehouses'),
        items: [{ product_id, quantity: 2 }],
      });
      await shop.call('inventory.dispatchTransfer', { id });
    },
    office: (shop) => saveTea(shop, { track_batches: false }),
    till: (shop, till) => shop.call('inventory.receiveTransfer', { id: idIn(till, 'stock_transfers') }),
    sql: 'SELECT track_batches, (SELECT SUM(quantity) FROM inventory_levels) AS stock FROM products',
    expected: { track_batches: 0, stock: 5 },
  },
  {
    what: 'a part of the first stock that expires on its own day, as both found',
    // Both sides take the same 20 out of 50, so 30 and 20 must remain. Counting the split twice
    // would leave 10 in the first batch or add a third one.
    create: (_, till) => till.product({ ...TEA, opening_stock: 50, track_expiry: true }),
    office: splitTea,
    till: splitTea,
    sql: `SELECT json_group_array(CAST(quantity AS INTEGER) ORDER BY expiry_date) AS batches FROM product_batches`,
    expected: { batches: '[30,20]' },
  },
  {
    what: 'goods that left for another warehouse and a change of what was to be sent',
    async create(shop, till) {
      await createTea(shop, till);
      await shop.call('inventory.saveWarehouse', { code: 'ANNEX', name: 'Annex' });
      await saveTransfer(shop, 2);
    },
    office: (shop, till) => shop.call('inventory.dispatchTransfer', { id: idIn(till, 'stock_transfers') }),
    // The other side has already sent off 2 pieces, and stock has moved by that number. A change
    // to 5 made in ignorance of this must give way, although it is the later edit.
    till: (shop, till) => saveTransfer(shop, 5, idIn(till, 'stock_transfers')),
    sql: 'SELECT status, i.quantity FROM stock_transfers t JOIN stock_transfer_items i ON i.transfer_id = t.id',
    expected: { status: 'dispatched', quantity: 2 },
  },
  {
    what: 'a right that a role lost and its description',
    create: (shop) => shop.call('roles.save', { name: 'Helper', permissions: ['sale.void', 'sale.print'] }),
    office: (shop, till) =>
      shop.call('roles.save', { id: idIn(till, 'roles'), name: 'Helper', permissions: ['sale.print'] }),
    // Both rights are listed again, in another order, just to add a description. Since this list
    // equals the one that the role began with, it must not give back the right that the office
    // took away.
    till: (shop, till) =>
      shop.call('roles.save', {
        id: idIn(till, 'roles'),
        name: 'Helper',
        description: 'Weekends',
        permissions: ['sale.print', 'sale.void'],
      }),
    sql: `SELECT description, (SELECT group_concat(permission_code) FROM role_permissions WHERE role_id = r.id) AS rights
      FROM roles r WHERE name = 'Helper'`,
    expected: { description: 'Weekends', rights: 'sale.print' },
  },
  {
    what: 'rights that a role lost and got on either side',
    create: (shop) => saveHelper(shop, 'sale.void', 'sale.print', 'sale.refund'),
    // The role begins with void, print and refund. The office drops void and adds customer.view;
    // the other side drops print and adds product.view. Applying both changes to the beginning
    // leaves refund and the two new rights, whereas joining the two lists would bring back void
    // and print.
    office: (shop) => saveHelper(shop, 'sale.print', 'sale.refund', 'customer.view'),
    till: (shop) => saveHelper(shop, 'sale.void', 'sale.refund', 'product.view'),
    sql: `SELECT (SELECT group_concat(permission_code, ' ' ORDER BY permission_code) FROM role_permissions
        WHERE role_id = r.id) AS rights FROM roles r WHERE name = 'Helper'`,
    expected: { rights: 'customer.view product.view sale.refund' },
  },
  {
    what: 'the day on which a sale is to be paid and a piece that came back',
    async create(_, till) {
      const customer_id = await till.customer();
      // Two teas at 1000 are sold without a payment, so the customer owes 2000. The return of one
      // piece lowers that to the expected 1000.
      await till.sell([till.line(await till.product(TEA), 2)], [], { customer_id });
    },
    office: (shop, till) =>
      shop.call('sales.setDueDate', { id: idIn(till, 'sales'), due_date: '2031-05-04' }),
    till: (shop, till) =>
      shop.call('sales.refund', {
        sale_id: idIn(till, 'sales'),
        items: [{ sale_item_id: idIn(till, 'sale_items'), quantity: 1 }],
        reason: 'Broken',
        authorized_by: till.personId('owner'),
      }),
    sql: 'SELECT due_date, balance_due FROM sales',
    expected: { due_date: '2031-05-04', balance_due: 1000 },
  },
  {
    what: 'another name of a customer group and a price for it',
    async create(shop, till) {
      await createTea(shop, till);
      await shop.call('customerGroups.save', { name: 'Trade' });
    },
    office: (shop, till) =>
      shop.call('customerGroups.save', { id: idIn(till, 'customer_groups'), name: 'Builders' }),
    till: (shop, till) =>
      shop.call('customerGroups.setPrices', {
        product_id: idIn(till, 'products'),
        prices: [{ group_id: idIn(till, 'customer_groups'), price: 800 }],
      }),
    sql: 'SELECT g.name, p.price FROM customer_groups g JOIN customer_group_prices p ON p.group_id = g.id',
    expected: { name: 'Builders', price: 800 },
  },
  {
    what: 'a customer who was deleted and a new phone number',
    create: (_, till) => till.customer({ name: 'Ann' }),
    office: (shop, till) => shop.call('customers.delete', { id: idIn(till, 'customers') }),
    // The new number is kept on the deleted record, but the later save does not bring the customer
    // back.
    till: (shop, till) =>
      shop.call('customers.save', { id: idIn(till, 'customers'), name: 'Ann', phone: '555 0101' }),
    sql: "SELECT deleted_at IS NOT NULL AS deleted, is_active, phone FROM customers WHERE name = 'Ann'",
    expected: { deleted: 1, is_active: 0, phone: '555 0101' },
  },
  {
    what: 'a lower credit limit and a new phone number',
    create: (_, till) => till.customer({ name: 'Ann', credit_limit: 50_000 }),
    office: (shop, till) =>
      shop.call('customers.save', { id: idIn(till, 'customers'), name: 'Ann', credit_limit: 0 }),
    till: (shop, till) =>
      shop.call('customers.save', {
        id: idIn(till, 'customers'),
        name: 'Ann',
        credit_limit: 50_000,
        phone: '555 0101',
      }),
    sql: "SELECT credit_limit, phone FROM customers WHERE name = 'Ann'",
    expected: { credit_limit: 0, phone: '555 0101' },
  },
  {
    what: 'a rise in salary and another address',
    create: (shop) =>
      shop.call('hr.saveEmployee', { full_name: 'Bola', pay_model: 'salary', monthly_salary: 100_000 }),
    office: (shop, till) =>
      shop.call('hr.saveEmployee', {
        user_id: till.value("SELECT id FROM users WHERE full_name = 'Bola'"),
        monthly_salary: 120_000,
      }),
    till: (shop, till) =>
      shop.call('hr.saveEmployee', {
        user_id: till.value("SELECT id FROM users WHERE full_name = 'Bola'"),
        address: '1 High St',
      }),
    sql: "SELECT monthly_salary, address FROM worker_profiles WHERE address <> ''",
    expected: { monthly_salary: 120_000, address: '1 High St' },
  },
  {
    what: 'a promotion that was ended and its name',
    create: (shop) => shop.call('promotions.save', { name: 'Spring', kind: 'percentage', value: 20 }),
    office: (shop, till) =>
      shop.call('promotions.save', {
        id: idIn(till, 'promotions'),
        name: 'Spring',
        kind: 'percentage',
        value: 20,
        is_active: false,
      }),
    till: (shop, till) =>
      shop.call('promotions.save', {
        id: idIn(till, 'promotions'),
        name: 'Spring sale',
        kind: 'percentage',
        value: 20,
      }),
    sql: 'SELECT name, is_active FROM promotions',
    expected: { name: 'Spring sale', is_active: 0 },
  },
  {
    what: 'the labour of a repair and its next step',
    create: async (shop, till) =>
      shop.call('repair.create', {
        customer_id: await till.customer(),
        device_type: 'Phone',
        complaint: 'No picture',
      }),
    office: (shop, till) =>
      shop.call('repair.update', { id: idIn(till, 'repair_jobs'), labour_charge: 3000 }),
    till: (shop, till) => shop.call('repair.setStatus', { id: idIn(till, 'repair_jobs'), status: 'testing' }),
    sql: 'SELECT status, total, balance_due FROM repair_jobs',
    expected: { status: 'testing', total: 3000, balance_due: 3000 },
  },
  {
    what: 'a corrected beginning of a working day and its end',
    create: (shop) => shop.call('staff.clockSelf', { action: 'in' }),
    // The correction leaves out clock_out, as the day was still running where it was made. That
    // gap must not wipe out the end which the other side recorded.
    office: (shop, till) =>
      shop.call('staff.correct', {
        id: idIn(till, 'time_clock'),
        clock_in: '2026-01-05T08:00:00.000Z',
        note: 'Forgot',
      }),
    till: (shop) => shop.call('staff.clockSelf', { action: 'out' }),
    sql: 'SELECT clock_in, clock_out IS NOT NULL AS ended FROM time_clock',
    expected: { clock_in: '2026-01-05T08:00:00.000Z', ended: 1 },
  },
  {
    what: 'a corrected end of a working day, which a punch that had not heard of it leaves alone',
    create: (shop) => shop.call('staff.clockSelf', { action: 'in' }),
    office: (shop, till) =>
      shop.call('staff.correct', {
        id: idIn(till, 'time_clock'),
        clock_in: '2026-01-05T08:00:00.000Z',
        clock_out: '2026-01-05T17:00:00.000Z',
        note: 'Forgot',
      }),
    // This punch comes later than the correction but was made without knowing that the day already
    // had an end. The corrected 17:00 stays.
    till: (shop) => shop.call('staff.clockSelf', { action: 'out' }),
    sql: 'SELECT clock_in, clock_out, note FROM time_clock',
    expected: { clock_in: '2026-01-05T08:00:00.000Z', clock_out: '2026-01-05T17:00:00.000Z', note: 'Forgot' },
  },
  {
    what: 'a till without pictures and sales beyond the stock',
    create: async () => {},
    office: async (shop) => updateSettings(shop.ctx(), { pos: { show_tiles: false } }),
    till: async (shop) => updateSettings(shop.ctx(), { pos: { allow_negative_stock: true } }),
    sql: `SELECT value ->> 'show_tiles' AS tiles, value ->> 'allow_negative_stock' AS negative
      FROM business_settings WHERE section = 'pos'`,
    expected: { tiles: 0, negative: 1 },
  },
  {
    what: 'two notices, and what a repair’s number begins with beside its length',
    // The changes sit two levels deep within one section, so each inner key has to be merged by
    // itself. The two flags are added up in the query, and the sum is 0 only if both notices are
    // off.
    create: async () => {},
    office: async (shop) =>
      updateSettings(shop.ctx(), {
        notifications: { events: { low_stock: false } },
        numbering: { repair_job: { prefix: 'FIX' } },
      }),
    till: async (shop) =>
      updateSettings(shop.ctx(), {
        notifications: { events: { sale_voided: false } },
        numbering: { repair_job: { padding: 4 } },
      }),
    sql: `SELECT (SELECT (value ->> '$.events.low_stock') + (value ->> '$.events.sale_voided') FROM business_settings
        WHERE section = 'notifications') AS events,
      value ->> '$.repair_job.prefix' AS prefix, value ->> '$.repair_job.padding' AS padding
      FROM business_settings WHERE section = 'numbering'`,
    expected: { events: 0, prefix: 'FIX', padding: 4 },
  },
  {
    what: 'the code of an account and its name',
    create: (shop) => shop.call('accounting.saveAccount', SAFE),
    office: (shop, till) =>
      shop.call('accounting.saveAccount', { ...SAFE, id: idIn(till, 'accounts'), code: '1030' }),
    till: (shop, till) =>
      shop.call('accounting.saveAccount', { ...SAFE, id: idIn(till, 'accounts'), name: 'Vault' }),
    sql: `SELECT code, name FROM accounts WHERE code IN ('1020', '1030')`,
    expected: { code: '1030', name: 'Vault' },
  },
  {
    what: 'an expense category that was archived and its name',
    create: (shop) => shop.call('expenses.saveCategory', { name: 'Dog' }),
    office: (shop, till) =>
      shop.call('expenses.saveCategory', {
        id: idIn(till, 'expense_categories'),
        name: 'Dog',
        is_active: false,
      }),
    till: (shop, till) =>
      shop.call('expenses.saveCategory', { id: idIn(till, 'expense_categories'), name: 'Guard dog' }),
    sql: `SELECT name, is_active FROM expense_categories WHERE name LIKE '%dog'`,
    expected: { name: 'Guard dog', is_active: 0 },
  },
  {
    what: 'a transfer that was found on the statements of both its banks',
    async create(shop) {
      await shop.call('accounting.saveAccount', SAFE);
      // One transfer posts two lines, 300 out of 1010 and 300 into 1020. Each belongs to the
      // statement of its own account, so both ticks must last, under two different
      // reconciliations.
      await shop.call('finance.bank', { amount: 300, from: '1010', to: '1020' });
    },
    office: reconcile('1010', -300),
    till: reconcile('1020', 300),
    sql: 'SELECT COUNT(reconciled_at) AS found, COUNT(DISTINCT reconciliation_id) AS statements FROM journal_lines',
    expected: { found: 2, statements: 2 },
  },
  {
    what: 'a sale of an asset that is on the bank’s statement, though it was sold for more elsewhere',
    create: (shop) =>
      shop.call('finance.addAsset', { name: 'Van', cost: 1000, purchase_date: today(), life_months: 10 }),
    async office(shop, till) {
      // The purchase took 1000 from the bank and the sale returns 500, hence the statement of
      // −500. Since that line is reconciled, the later sale for 800 must not replace it, or the
      // statement would no longer match its lines.
      await sellAsset(shop, till, 500);
      await reconcile('1010', -500)(shop);
    },
    till: (shop, till) => sellAsset(shop, till, 800),
    sql: `SELECT SUM(l.debit - l.credit) AS bank, r.statement_balance FROM journal_lines l
      JOIN bank_reconciliations r ON r.id = l.reconciliation_id`,
    expected: { bank: -500, statement_balance: -500 },
  },
  {
    what: 'what an asset was sold for, though it was missed elsewhere',
    create: (shop) =>
      shop.call('finance.addAsset', { name: 'Van', cost: 1000, purchase_date: today(), life_months: 10 }),
    office: (shop, till) => sellAsset(shop, till, 800),
    // The loss is reported later, but the proceeds stay in the bank: −1000 + 800 = −200.
    till: (shop, till) =>
      shop.call('equipment.incident', { asset_id: idIn(till, 'fixed_assets'), kind: 'lost' }),
    sql: `SELECT SUM(debit - credit) AS bank FROM journal_lines WHERE posted_as = '1010'`,
    expected: { bank: -200 },
  },
  {
    what: 'like machines that are owed to two suppliers',
    async create(shop) {
      for (const name of ['Northern', 'Southern']) await shop.call('suppliers.save', { name });
    },
    office: buyOnAccount('Northern'),
    till: buyOnAccount('Southern'),
    sql: 'SELECT COUNT(*) AS suppliers, SUM(balance) AS owed FROM suppliers WHERE balance > 0',
    expected: { suppliers: 2, owed: 2000 },
  },
  {
    what: 'a cheque that cleared in one bank, though it was taken to another',
    async create(shop) {
      for (const name of ['Northern', 'Southern']) await shop.call('cheques.saveBankAccount', { name });
      const rent = { purpose: 'other', party_name: 'Tenant', cheque_no: '7', amount: 500 } as const;
      await shop.call('cheques.record', { direction: 'received', ...rent });
    },
    async office(shop, till) {
      await takeToBank('Northern')(shop, till);
      await shop.call('cheques.clear', { id: idIn(till, 'cheques') });
    },
    // Although this deposit comes later, the cheque has cleared at the other bank by then, and
    // that outweighs it.
    till: (shop, till) => takeToBank('Southern')(shop, till),
    sql: `SELECT name, status FROM cheques c JOIN bank_accounts b ON b.id = c.bank_account_id`,
    expected: { name: 'Northern', status: 'cleared' },
  },
  {
    what: 'the working day, whose ends stay together, and payslips by e-mail',
    create: async () => {},
    // Merging key by key would give a day from 13:00 to 12:00, which ends before it starts. The
    // two ends are therefore taken together from the later edit, 13:00 to 17:00, while the switch
    // for payslips merges on its own.
    office: (shop) => shop.call('hr.saveSettings', { day_end: '12:00', email_payslips: false }),
    till: (shop) => shop.call('hr.saveSettings', { day_start: '13:00' }),
    sql: `SELECT value ->> 'day_start' AS starts, value ->> 'day_end' AS ends, value ->> 'email_payslips' AS emails
      FROM business_settings WHERE section = 'option:hr'`,
    expected: { starts: '13:00', ends: '17:00', emails: 0 },
  },
  {
    what: 'points for a purchase and what a point is worth, which stay together',
    create: async () => {},
    office: async (shop) =>
      updateSettings(shop.ctx(), { loyalty: { enabled: true, points_per_currency_unit: 10 } }),
    // The later edit brings its own pair, a worth of 5 with the points it knew, 1, so the office's
    // 10 is dropped. The switch enabled is not part of the pair and lasts.
    till: async (shop) => updateSettings(shop.ctx(), { loyalty: { redemption_value: 5 } }),
    sql: `SELECT value ->> 'enabled' AS enabled, value ->> 'points_per_currency_unit' AS points,
      value ->> 'redemption_value' AS worth FROM business_settings WHERE section = 'loyalty'`,
    expected: { enabled: 1, points: 1, worth: 5 },
  },
];

test.each(EDITS.flatMap((edits) => ([0, 1] as const).map((first) => ({ ...edits, first }))))(
  'both edits of one record last: $what ($first)',
  async ({ create, office, till, sql, expected, first }) => {
    const { business, computers, tills, afterSync } = apart;
    await create(computers[0], tills[0]);
    await business.settle();
    await office(computers[first], tills[first]);
    // Without this pause both edits could fall into the same millisecond, and it would be open
    // which is the later one.
    await wait(2);
    await till(computers[1 - first]!, tills[1 - first]!);
    expect(await afterSync(sql)).toEqual(expected);
  },
);

const askForMoney = (shop: Shop, till: Till, unit_amount: number, id?: number) =>
  shop.call('requisitions.save', {
    id,
    title: 'Fuel',
    items: [{ category_id: till.value('SELECT id FROM expense_categories'), unit_amount }],
  });

const userIn = (till: Till) => till.personId('cashier');

/** What somebody did where the clock is ahead, and how somebody else corrects it afterwards. */
const CORRECTIONS: Edits[] = [
  {
    what: 'a price',
    create: createTea,
    office: (shop) => saveTea(shop, { selling_price: 1500 }),
    // By the clock this price is almost an hour older than the 1500 it corrects. Going by the time
    // alone would bring 1500 back; 1200 must last because this side had already seen the other
    // price.
    till: (shop) => saveTea(shop, { selling_price: 1200 }),
    sql: 'SELECT selling_price FROM products',
    expected: { selling_price: 1200 },
  },
  {
    what: 'a cost',
    create: createTea,
    office: (shop) => saveTea(shop, { cost_price: 700 }),
    till: (shop) => saveTea(shop, { cost_price: 650 }),
    sql: 'SELECT cost_price FROM products',
    expected: { cost_price: 650 },
  },
  {
    what: 'a name that has no time of its own',
    create: (shop) => shop.call('brands.save', { name: 'Acme' }),
    office: (shop, till) => shop.call('brands.save', { id: idIn(till, 'brands'), name: 'Amce' }),
    till: (shop, till) => shop.call('brands.save', { id: idIn(till, 'brands'), name: 'Acme Ltd' }),
    sql: 'SELECT name FROM brands',
    expected: { name: 'Acme Ltd' },
  },
  {
    what: 'a setting',
    create: async () => {},
    office: async (shop) => updateSettings(shop.ctx(), { pos: { allow_negative_stock: true } }),
    till: async (shop) => updateSettings(shop.ctx(), { pos: { allow_negative_stock: false } }),
    sql: `SELECT value ->> 'allow_negative_stock' AS negative FROM business_settings WHERE section = 'pos'`,
    expected: { negative: 0 },
  },
  {
    what: 'an account that was opened again',
    create: (shop, till) => shop.call('users.setActive', { user_id: userIn(till), active: false }),
    office: (shop, till) => shop.call('users.setActive', { user_id: userIn(till), active: true }),
    // The correction returns to the value that the account had at first. It still has to count as
    // a change, because it follows the reopening that this side had heard of.
    till: (shop, till) => shop.call('users.setActive', { user_id: userIn(till), active: false }),
    sql: "SELECT is_active FROM users WHERE username = 'cashier'",
    expected: { is_active: 0 },
  },
  {
    what: 'the step of a repair',
    create: async (shop, till) =>
      shop.call('repair.create', {
        customer_id: await till.customer(),
        device_type: 'Phone',
        complaint: 'No picture',
      }),
    office: (shop, till) =>
      shop.call('repair.setStatus', { id: idIn(till, 'repair_jobs'), status: 'testing' }),
    till: (shop, till) =>
      shop.call('repair.setStatus', { id: idIn(till, 'repair_jobs'), status: 'repairing' }),
    sql: 'SELECT status FROM repair_jobs',
    expected: { status: 'repairing' },
  },
  {
    what: 'what money is asked for',
    create: (shop, till) => askForMoney(shop, till, 500),
    office: (shop, till) => askForMoney(shop, till, 700, idIn(till, 'expense_requisitions')),
    // The total and its line are both corrected to 600. If one of them kept 700, the request would
    // no longer add up.
    till: (shop, till) => askForMoney(shop, till, 600, idIn(till, 'expense_requisitions')),
    sql: 'SELECT r.amount, i.amount AS line FROM expense_requisitions r JOIN expense_requisition_items i',
    expected: { amount: 600, line: 600 },
  },
  {
    what: 'the labour of a repair',
    create: async (shop, till) =>
      shop.call('repair.create', {
        customer_id: await till.customer(),
        device_type: 'Phone',
        complaint: 'No picture',
      }),
    office: (shop, till) =>
      shop.call('repair.update', { id: idIn(till, 'repair_jobs'), labour_charge: 3000 }),
    till: (shop, till) => shop.call('repair.update', { id: idIn(till, 'repair_jobs'), labour_charge: 2000 }),
    sql: 'SELECT total FROM repair_jobs',
    expected: { total: 2000 },
  },
];

test.each(CORRECTIONS)(
  'a correction lasts, though it is made where the clock is behind: $what',
  async ({ create, office, till, sql, expected }) => {
    const { business, computers, tills, afterSync } = apart;
    await create(computers[0], tills[0]);
    await business.settle();
    // Moves the clock ahead by 3,600,000 ms, one hour. Only Date is faked, so timers and whatever
    // waits for them go on as usual.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_000 });
    try {
      await office(computers[0], tills[0]);
    } finally {
      // Puts the real clock back even if the edit fails; otherwise later tests would run on the
      // shifted one.
      vi.useRealTimers();
    }
    // Here the second computer hears of the edit before it makes its own, unlike in the test
    // above. This makes the next step a correction and not an edit made apart.
    await business.settle();
    await till(computers[1], tills[1]);
    expect(await afterSync(sql)).toEqual(expected);
  },
);
