/*
 * Runs purchase orders and the reading of suppliers' sheets through the shop's own calls, so
 * permissions and stored data are tested along with the figures. Before each test a new shop is
 * opened, with a buyer and a till that work on it; afterwards its data is checked for consistency
 * and it is closed. The first tests take orders through drafting, status changes, approval,
 * closing and listing. The later ones mostly turn a small CSV text into rows, give them to
 * `purchasing.importLines` and compare the products, quantities, costs, tax rates and problems
 * that come back. Amounts are in minor units, so 500 is 5.00.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { parseCsv } from '../../../shared/parseCsv.ts';
import { isSheetHeadings } from '../../../shared/purchasing/sheetHeadings.ts';
import type { PurchaseStatus } from '../../../shared/purchasing/statuses.ts';
import { type Buyer, buyerOf } from '../../testing/buyer.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { recordSavedFiles } from '../../testing/savedFiles.ts';
import type { ShopPerson } from '../../testing/shop.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { personWithRole } from '../../testing/staff.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { runReport } from '../reports/runReport.ts';

let shop: Shop;
let buyer: Buyer;
let till: Till;
beforeEach(() => {
  shop = openShop({ modules: ['purchasing', 'suppliers', 'serials'] });
  buyer = buyerOf(shop);
  till = tillOf(shop);
});
// The check needs the database still open, so it comes before closing. It also means that a test
// can fail here although its own expectations held.
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

/**
 * No `amount` is sent along, and without `as` the call is made by the owner, as the `approved_by`
 * expected further down shows.
 */
const setStatus = (id: number, status: PurchaseStatus, as?: ShopPerson) =>
  shop.call('purchasing.setStatus', { id, status }, { as });
/**
 * Asks for a new product on each call, so two calls in one test order different goods. A test that
 * needs the same goods twice has to keep the result.
 */
const oneLine = async () => [{ ...(await buyer.product()), quantity: 1, unit_cost: 500 }];

/** Turns the cashier into a buyer who sees only their own purchases. */
async function cashierBuys() {
  // Nothing in this list covers other people's orders or setting selling prices; the refusals
  // expected from the cashier below depend on that.
  const permissions = ['purchase.view', 'purchase.create', 'supplier.view', 'reports.export'];
  await shop.call('roles.save', { code: 'buyer', name: 'Buyer', permissions });
  const person = { id: till.personId('cashier'), username: 'cashier', full_name: 'Chi' };
  await shop.call('users.save', { ...person, role_codes: ['buyer'] });
}

it('stores lines in stock units and keeps the price of the unit that was ordered', async () => {
  // The first line is 3 cases of 12 at 1000, the second 2 pieces at 999 with 7.5% tax.
  const order = await buyer.draft([
    { ...(await buyer.product({ caseOf: 12 })), quantity: 3, unit_cost: 1000 },
    { ...(await buyer.product()), quantity: 2, unit_cost: 999, tax_rate: 7.5 },
  ]);
  // 3 × 1000 + 2 × 999 = 4998. The tax is 7.5% of 1998, which is 149.85 and becomes 150, and both
  // together make 5148.
  expect(order).toMatchObject({
    po_number: 'PO-000001',
    status: 'draft',
    subtotal: 4998,
    tax_total: 150,
    total: 5148,
  });
  // A piece costs 1000 / 12, rounded to 83. The line total must come from the price of the case:
  // 36 × 83 would be 2988, not 3000. The second line's total has its tax in it, 1998 + 150.
  expect(order.items).toMatchObject([
    { quantity: 36, unit_cost: 83, line_total: 3000, quantity_in_unit: 3, unit_cost_in_unit: 1000 },
    { quantity: 2, unit_id: null, unit_factor: 1, line_total: 2148 },
  ]);
  // A draft neither moves stock nor owes the supplier anything.
  expect([till.ledger(), buyer.balance(order)]).toEqual([{}, 0]);
});

it('counts what one branch orders for another as the other one’s purchase', async () => {
  // Drafted before there is a second branch, so the order starts out with the shop's own.
  const { id, supplier_id } = await buyer.draft(await oneLine());
  await shop.call('settings.update', { modules: { multi_branch: true } });
  const branches = await shop.call('branches.save', { code: 'MALL', name: 'Mall' });
  const mall = branches.find(({ code }) => code === 'MALL')!.id;
  const warehouse_id = till.value('SELECT id FROM warehouses WHERE branch_id = ?', mall);
  const branchOf = () => till.value('SELECT branch_id FROM purchase_orders WHERE id = ?', id);
  expect(branchOf()).toBe(shop.branchId);
  // Saves the same order with a warehouse of the other branch. The branch of the order must follow
  // its warehouse, not the person who saves it.
  await shop.call('purchasing.save', { id, supplier_id, warehouse_id, items: await oneLine() });
  expect(branchOf()).toBe(mall);
});

it('refuses a bad order and leaves nothing of it', async () => {
  // Supplier, products and the cashier's new role are all set up before the dump is taken, so that
  // any difference found later can only come from a refused save.
  const supplier_id = await buyer.supplier();
  const [line] = await oneLine();
  // A unit that belongs to another product, which makes it wrong for the line under test.
  const { unit_id } = await buyer.product({ caseOf: 12 });
  await cashierBuys();
  const before = till.dump();
  const markup = { basis: 'markup', kind: 'percent', value: 10 } as const;
  // Each case spoils one thing. 1e-8 is above zero and yet refused like 0, and 1e9 × 1e14 is far
  // beyond what a number holds exactly. The cashier may not set prices at all, but a margin of
  // 100% is reported as too high, so the rule's value is checked before the right to use it.
  for (const [fields, key] of [
    [{ quantity: 0 }, 'errors.inventory.quantities_must_positive'],
    [{ quantity: 1e-8 }, 'errors.inventory.quantities_must_positive'],
    [{ unit_cost: -1 }, 'errors.purchasing.unit_cost_cannot_negative'],
    [{ quantity: 1e9, unit_cost: 1e14 }, 'errors.purchasing.amount_too_large'],
    [{ product_id: 99 }, 'errors.missing.product'],
    [{ variant_id: 99 }, 'errors.missing.product_variant'],
    [{ unit_id }, 'errors.units.not_for_product'],
    [{ price_rule: { ...markup, basis: 'margin', value: 100 } }, 'errors.catalog.margin_too_high'],
    [{ price_rule: markup }, 'errors.permission'],
  ] as const) {
    // The good line comes first: a save that wrote line by line without undoing it would leave
    // that one behind and show in the dump.
    const saving = buyer.draft([line!, { ...line!, ...fields }], { supplier_id, as: 'cashier' });
    await expect(saving).rejects.toMatchObject({ key });
  }
  expect(till.dump()).toEqual(before);

  // Once the shop keeps several warehouses, an order has to say which one it is for; the error
  // names the field so that a form can point to it.
  await shop.call('settings.update', { inventory: { warehouses: true } });
  await expect(buyer.draft([line!])).rejects.toMatchObject({ details: { field: 'warehouse_id' } });
});

it('moves an order only along its statuses, and rewrites only a draft', async () => {
  const items = await oneLine();
  const { id } = await buyer.draft(items);
  const notAllowed = { key: 'errors.purchasing.cannot_change_status_from_po_status' };
  // A draft can't become received, so the table of transitions refuses this before the hint about
  // receiving goods is reached.
  await expect(setStatus(id, 'received')).rejects.toMatchObject(notAllowed);
  // No workflow is set up here, so `passToWorkflow` answers false and the status is written at
  // once with the owner as approver.
  expect(await setStatus(id, 'approved')).toMatchObject({
    approved_by: till.personId('owner'),
    approval: null,
  });
  await expect(buyer.draft(items, { id })).rejects.toMatchObject({
    key: 'errors.purchasing.only_draft_purchase_orders_edited',
  });
  // `writeStatus` sets `approved_by` to null for every status but approved, so moving on to
  // ordered clears it.
  expect(await setStatus(id, 'ordered')).toMatchObject({ status: 'ordered', approved_by: null });
  // From ordered the transition itself is allowed, hence the other error: only goods receiving may
  // mark an order as received, unless part of it has already come.
  await expect(setStatus(id, 'received')).rejects.toMatchObject({
    key: 'errors.purchasing.use_goods_receiving_mark_items_received',
  });
  // A cancelled order can be taken back to a draft and approved anew. Once its single piece has
  // arrived it can't be cancelled any more.
  await setStatus(id, 'cancelled');
  await setStatus(id, 'draft');
  await buyer.receive(await setStatus(id, 'approved'), [1]);
  await expect(setStatus(id, 'cancelled')).rejects.toMatchObject(notAllowed);
});

it('closes an order whose rest never comes: what arrived stays, and nothing is on order any more', async () => {
  // The high reorder level keeps the product among the suggestions even with 4 pieces in stock;
  // otherwise there would be no row to read `on_order` from.
  const goods = await buyer.product({ reorder_level: 20 });
  const order = await buyer.order([{ ...goods, quantity: 10, unit_cost: 500 }]);
  await buyer.receive(order, [4]);
  const onOrder = async () => (await shop.call('purchasing.reorderSuggestions')).map((row) => row.on_order);
  // 10 ordered less 4 received.
  expect(await onOrder()).toEqual([6]);
  // From partially received, this status sets `closed` and leaves the lines as they were ordered.
  // What is on order must therefore take `closed` into account, not just subtract what has been
  // received from what was ordered.
  expect(await setStatus(order.id, 'received')).toMatchObject({ status: 'received', closed: 1 });
  expect(await onOrder()).toEqual([0]);
  // Only the 4 pieces that came are owed, at 500 each.
  expect(buyer.balance(order)).toBe(2000);
  const { rows } = await shop.call('reports.run', { key: 'product_purchases' });
  expect(rows).toMatchObject([{ received_quantity: 4, outstanding: 0 }]);
  // Closing ends receiving, but what has arrived can still be sent back to the supplier.
  await expect(buyer.receive(order, [1])).rejects.toMatchObject({ code: 'invalid_status' });
  await buyer.sendBack(order, [1]);
});

it('under a workflow, waits for somebody else, and a change or a cancellation withdraws the request', async () => {
  // With a minimum of 0 the workflow applies to an order of any amount. Distinct approvers keep
  // the owner from deciding on a request of their own.
  const levels = [{ name: 'Manager', role_codes: [], permissions: [], min_amount: 0 }];
  const purchase_order = { enabled: true, min_amount: 0, distinct_approvers: true, levels };
  await shop.call('settings.update', { approval_workflows: { purchase_order } });
  const items = await oneLine();
  const { id, supplier_id } = await buyer.draft(items);

  // Approving only starts a request here: `passToWorkflow` answers true, so the status isn't
  // written and the order stays a draft.
  expect(await setStatus(id, 'approved')).toMatchObject({
    status: 'draft',
    approval: { status: 'pending', amount: 500 },
  });
  // Asking again while the request waits makes `passToWorkflow` call `decide` even though this
  // person may not, so that the refusal is shown instead of nothing happening.
  await expect(setStatus(id, 'approved')).rejects.toMatchObject({ code: 'forbidden' });
  // Changing the quantity withdraws the request, since it was made for another amount. The
  // manager's list is empty until approval is asked for again.
  await buyer.draft([{ ...items[0]!, quantity: 9 }], { id, supplier_id });
  expect(await shop.call('approvals.list', {}, { as: 'manager' })).toEqual([]);

  await setStatus(id, 'approved');
  // The second request was for 9 × 500. `cancelApproval` runs together with the change of status,
  // so no request is left waiting for a cancelled order.
  expect((await setStatus(id, 'cancelled')).approval).toMatchObject({ status: 'cancelled', amount: 4500 });
  await setStatus(id, 'draft');
  const { approval } = await setStatus(id, 'approved');
  // The manager's decision ends in `finalize`, which writes the status with the manager as
  // approver and not the owner who asked.
  await shop.call('approvals.decide', { id: approval!.id, approve: true }, { as: 'manager' });
  expect(await shop.call('purchasing.get', { id })).toMatchObject({
    status: 'approved',
    approved_by: till.personId('manager'),
  });
});

it('keeps other people’s orders from a buyer who sees only their own', async () => {
  await cashierBuys();
  recordSavedFiles(shop);
  const as = 'cashier';
  const items = await oneLine();
  // Both orders go to the same supplier, so the supplier's page would show the owner's order too
  // if it didn't filter by person.
  const { id, supplier_id } = await buyer.draft(items);
  const own = await buyer.draft(items, { supplier_id, as });

  expect((await shop.call('purchasing.list', {}, { as })).rows).toMatchObject([{ id: own.id }]);
  expect((await shop.call('suppliers.get', { id: supplier_id }, { as })).orders).toMatchObject([
    { id: own.id },
  ]);
  // The export of the list has to leave out the same orders as the list on the screen.
  expect((await shop.call('purchasing.exportCsv', {}, { as })).lines).toBe(1);
  const forbidden = { code: 'forbidden' };
  // Knowing the id must not help: reading, exporting and overwriting somebody else's order are
  // each refused.
  await expect(shop.call('purchasing.get', { id }, { as })).rejects.toMatchObject(forbidden);
  await expect(shop.call('purchasing.exportCsv', { id }, { as })).rejects.toMatchObject(forbidden);
  await expect(buyer.draft(items, { id, supplier_id, as })).rejects.toMatchObject(forbidden);
});

it('finds and sorts orders by their supplier', async () => {
  const items = await oneLine();
  // The lower-case name shows whether sorting ignores case; by character codes "Dairy" would come
  // before "apiary".
  for (const name of ['Mill', 'apiary', 'Dairy'])
    await buyer.draft(items, { supplier_id: await buyer.supplier(name) });
  const names = async (query: object) =>
    (await shop.call('purchasing.list', query)).rows.map((row) => row.supplier_name);
  // Without a sort the newest order comes first, so the names appear in the reverse of the order
  // in which they were drafted.
  expect(await names({})).toEqual(['Dairy', 'apiary', 'Mill']);
  expect(await names({ sort: 'supplier_name' })).toEqual(['apiary', 'Dairy', 'Mill']);
  expect(await names({ search: 'ry', status: 'draft' })).toEqual(['Dairy', 'apiary']);
  // The order number is found whatever its case, and Mill's order was the first to be drafted.
  expect(await names({ search: 'po-000001' })).toEqual(['Mill']);
});

it('finds deliveries by the invoice numbers on the supplier’s own statement', async () => {
  // An order without an invoice, which the search must leave out.
  await buyer.draft(await oneLine());
  const order = await buyer.order(await oneLine());
  const { grn_id } = await buyer.receive(order, [1]);
  // The invoice comes days after its goods.
  await shop.call('purchasing.saveInvoiceNo', { id: grn_id, supplier_invoice_no: ' INV-4711 ' });
  // Part of the number is enough to find the order through its delivery.
  expect((await shop.call('purchasing.list', { search: '4711' })).rows).toMatchObject([{ id: order.id }]);
  const { rows } = runReport(shop.ctx(), 'contact_statement', { supplierId: order.supplier_id });
  // The spaces typed around the number are gone, and it stands beside the shop's own number for
  // the delivery.
  expect(rows).toMatchObject([{ reference: 'GRN-000001 · INV-4711' }]);
});

it('reads a supplier’s sheet with its own headings and decimal commas', async () => {
  const { product_id } = await buyer.product({ name: 'Café moulu', sku: 'CAF-1', barcode: '0012345678905' });
  const row = (code: string, name: string, Qty: string, price: string) => ({
    'Item Code': code,
    Description: name,
    Qty,
    'unit-price': price,
    VAT: '5,5 %',
  });
  // "2,5" is a decimal, while "2,500" is read as thousands because three digits follow the comma.
  // "0,125" can't be thousands, as no group begins with a lone zero. Both "1,234.50" and "1.234,5"
  // give 123450, since the last separator is the decimal one.
  const { lines, matched, problems } = await shop.call('purchasing.importLines', {
    rows: [
      row('caf-1', '', '2,5 kg', '2,50 €'),
      // The spreadsheet has left out its zeros.
      row('12345678905', '', '2,500', '1,234.50'),
      row('unknown', 'CAFÉ MOULU', '1', '1.234,5'),
      row('CAF-1', '', 'some', 'free'),
      row('CAF-1', '', '0,125', 'free'),
      row('X', '', '1', ''),
      row('', '', '1', ''),
    ],
  });
  // The second row is found by a barcode without its leading zeros, the third by its name in
  // capitals because its code is unknown. Where both quantity and cost are unreadable, the
  // quantity is what the problem speaks of.
  expect(lines).toMatchObject([
    { row: 1, product_id, sku: 'CAF-1', quantity: 2.5, unit_cost: 250, tax_rate: 5.5, problem: null },
    { product_id, quantity: 2500, unit_cost: 123_450 },
    { product_id, name: 'Café moulu', unit_cost: 123_450 },
    { product_id, unit_cost: 0, problem: 'Quantity must be more than zero' },
    { product_id, quantity: 0.125, unit_cost: 0, problem: 'The cost could not be read' },
    { product_id: null, problem: 'No product matches this code or name' },
    { product_id: null, problem: 'No code or name given' },
  ]);
  expect([matched, problems]).toEqual([3, 4]);

  await shop.call('settings.update', { locale: 'de-DE' });
  // In this locale the cost "1,250" is 1.25 and so 125, but a quantity of "1.000" may be one or a
  // thousand, and the sheet has nothing to decide it.
  const german = { rows: [row('caf-1', '', '1.000', '1,250')] };
  expect((await shop.call('purchasing.importLines', german)).lines).toMatchObject([
    { unit_cost: 125, problem: 'Write 1000 or 1,000' },
  ]);
});

it('reads the tax of a supplier’s lines as amounts where all are one share of them', async () => {
  // The lines come to 200.00, 40.15 and 20.00 before tax, which gives the figures below something
  // to be a share of.
  for (const name of ['Tea', 'Soap', 'Bread']) await buyer.product({ name });
  const taxes = async (...cells: string[]) => {
    const [tea, soap, bread] = cells;
    const sheet = `Item,Qty,Price,VAT\nTea,10,20,${tea}\nSoap,5,8.03,${soap}\nBread,4,5,${bread}`;
    const { lines } = await shop.call('purchasing.importLines', { rows: parseCsv(sheet) });
    return lines.map(({ tax_rate, problem }) => problem ?? tax_rate);
  };
  // 15.00 of 200.00 is 7.5%, and 7.5% of 40.15 is 3.01 when rounded. The two amounts differ and
  // yet are the same share of their lines, so the column holds money.
  expect(await taxes('15.00', '3.01', '0.00')).toEqual([7.5, 7.5, 0]);
  // The same figure on lines of such different size is a rate. `figuresReader` takes one share as
  // proof only if the amounts differ.
  expect(await taxes('7.5', '7.5', '0')).toEqual([7.5, 7.5, 0]);
  // A percent sign in one cell leaves the bare 5 beside it a percentage too.
  expect(await taxes('20%', '5', '')).toEqual([20, 5, 0]);
});

// The costs follow from which reading the totals fit. With 216.00 and 20% tax, 216 / 1.2 = 180 is
// the 200.00 less 10%, so the total is taxed. With 215.00 and a tax of 15.00, 215 − 15 = 200 fits,
// so that tax is money and its rate 15 / 200 = 7.5%. Without totals, 20.03 is no likely rate, but
// it is 7% of 12 × 23.85 = 286.20, and 450.97 is 19% of 39 × 60.86.
it.each([
  [
    'a discount in percent',
    'Item,Qty,Price,Disc %\nTea,10,20.00,10\nSoap,5,8.00,',
    '10 at 18 + 0%, 5 at 8 + 0%',
  ],
  [
    'the prices before and after it, and what was billed of an order',
    'Item,Ordered,Invoiced,List price,Disc %,Price\nTea,12,10,20.00,10,18.00',
    '10 at 18 + 0%',
  ],
  ['one in money', 'Item,Qty,Price,Discount,Total\nTea,10,20.00,20.00,180.00', '10 at 18 + 0%'],
  [
    'one of which only the total tells',
    'Pos,Item,Qty,Price,Amount\n9,Tea,10,20,180.00\n2,Soap,5,8,36.00',
    '10 at 18 + 0%, 5 at 7.2 + 0%',
  ],
  ['taxed totals', 'Item,Qty,Price,Disc %,VAT,Total\nTea,10,20.00,10,20%,216.00', '10 at 18 + 20%'],
  ['a total with a deposit', 'Item,Qty,Price,Deposit,Amount\nTea,10,6.00,0.25,62.50', '10 at 6 + 0%'],
  ['totals of pieces', 'Item,Qty,Price,Total\nTea,10,20.00,10', '10 at 20 + 0%'],
  ['a thousand', 'Item;Qty;Price;Amount\nTea;10;125,00;1.250', '10 at 125 + 0%'],
  ['the tax of one line in money', 'Item,Qty,Price,VAT,Total\nTea,10,20.00,15.00,215.00', '10 at 20 + 7.5%'],
  [
    'taxes at several rates in money',
    'Item,Qty,Price,Net amount,VAT,Total\nTea,10,20.00,200.00,40.00,240.00\nSoap,5,8.00,40.00,2.00,42.00',
    '10 at 20 + 20%, 5 at 8 + 5%',
  ],
  [
    'such taxes and no totals',
    'Item,Qty,Price,VAT\nTea,12,23.85,20.03\nSoap,39,60.86,450.97',
    '12 at 23.85 + 7%, 39 at 60.86 + 19%',
  ],
  ['a rate with eighths', 'Item,Qty,Price,VAT\nTea,10,20.00,8.875', '10 at 20 + 8.875%'],
  ['a rate beside its tax', 'Item,Qty,Price,VAT %,VAT\nTea,10,20.00,20,40.00', '10 at 20 + 20%'],
  ['cases of 12', 'Item,Qty,Unit,Pack size,Price,Amount\nTea,2,carton,12,1.00,24.00', '24 at 1 + 0%'],
  ['less than was ordered', 'Item,Qty,Delivered,Price,Amount\nTea,12,10,6.00,60.00', '10 at 6 + 0%'],
])('works out what a piece costs from a supplier’s sheet with %s', async (_, sheet, expected) => {
  // Totals also settle quantities. At a price of 6.00, a total of 60.00 means 10 pieces, the
  // number delivered, and not the 12 ordered; 24.00 at 1.00 means 2 cases of 12. A total of 36.00
  // for 5 at 8.00 hides a discount, so a piece costs 7.20. One of 62.50 for 10 at 6.00 is above
  // the price and leaves it alone, as a deposit may be in it.
  for (const name of ['Tea', 'Soap']) await buyer.product({ name });
  const { lines } = await shop.call('purchasing.importLines', { rows: parseCsv(sheet) });
  // A problem takes the place of the figures, so a line that fails shows its reason in the
  // comparison.
  const read = lines.map(
    ({ problem, quantity, unit_cost, tax_rate }) =>
      problem ?? `${quantity} at ${unit_cost / 100} + ${tax_rate}%`,
  );
  expect(read.join(', ')).toBe(expected);
});

// Every sheet describes the same two lines: 10 at 2.00 with 20% tax and 5 at 8.00 with 5%. A tax
// of 0.40 fits both rates only as that of one piece, since of the whole 20.00 it would be 2%.
// Taxed prices are divided back, 2.40 / 1.2 = 2.00 and 8.40 / 1.05 = 8.00.
it.each([
  ['that of a piece', 'Price,VAT\nTea,10,2.00,0.40\nSoap,5,8.00,0.40'],
  [
    'that of a piece beside a total',
    'Price,VAT per unit,Total\nTea,10,2.00,0.40,24.00\nSoap,5,8.00,0.40,42.00',
  ],
  ['that in the prices', 'Price inc VAT\nTea,10,2.40\nSoap,5,8.40'],
  [
    'its rate beside such prices',
    'Unit price incl. VAT,VAT,Total incl. VAT\nTea,10,2.40,20,24.00\nSoap,5,8.40,5,42.00',
  ],
  ['its amount beside such prices', 'Price inc VAT,VAT amount\nTea,10,2.40,4.00\nSoap,5,8.40,2.00'],
  ['its two halves in India', 'Price,CGST %,SGST %\nTea,10,2.00,10,10\nSoap,5,8.00,2.5,2.5'],
  ['any country’s name for it', 'Price,ITBIS\nTea,10,2.00,20%\nSoap,5,8.00,5%'],
])('reads the tax of a supplier’s sheet from %s', async (_, sheet) => {
  // The rates have to be saved first because amounts are matched against known rates. Each product
  // also carries its own, which is all there is to go by where a sheet has taxed prices and no tax
  // column.
  for (const [name, rate] of [
    ['Tea', 20],
    ['Soap', 5],
  ] as const) {
    const taxes = await shop.call('settings.saveTaxRate', { name, rate });
    await buyer.product({ name, tax_rate_id: taxes.find((tax) => tax.name === name)!.id });
  }
  const { lines } = await shop.call('purchasing.importLines', { rows: parseCsv(`Item,Qty,${sheet}`) });
  expect(lines).toMatchObject([
    { unit_cost: 200, tax_rate: 20, problem: null },
    { unit_cost: 800, tax_rate: 5, problem: null },
  ]);
});

it('asks whether a sheet with pack sizes counts packs, and expects what fits the known costs', async () => {
  await buyer.product({ name: 'Tea' });
  // A known cost of 11.50 makes 12.00 look like the price of a single piece of soap, where for tea
  // it looks like that of a case.
  await buyer.product({ name: 'Soap', cost_price: 1150 });
  await buyer.product({ name: 'Cola', caseOf: 24 });
  const read = async (sheet: string, in_packs?: boolean) => {
    const answer = await shop.call('purchasing.importLines', { rows: parseCsv(sheet), in_packs });
    const lines = answer.lines.map(
      ({ problem, quantity, factor, unit_cost }) =>
        problem ?? `${quantity} of ${factor} at ${unit_cost / 100}`,
    );
    // The first entry tells how the sheet was taken: true for packs, false for pieces, undefined
    // where the question doesn't arise.
    return [answer.in_packs, ...lines];
  };
  // The total fits both readings, 2 × 12.00 = 24.00, so it can't tell whether this is 24 pieces at
  // 1.00 or 2 at 12.00.
  const sheet = 'Item,Qty,Units per case,Price,Amount\nTea,2,12,12.00,24.00';
  expect(await read(sheet)).toEqual([true, '24 of 1 at 1']);
  // An answer given by the user goes before what the known costs suggest.
  expect(await read(sheet, false)).toEqual([false, '2 of 1 at 12']);
  expect(await read(sheet.replace('Tea', 'Soap'))).toEqual([false, '2 of 1 at 12']);
  // Of "12 x 50 g" only the 12 counts pieces. Cola has a unit of 24 in the shop, so it is ordered
  // in that unit and not turned into 48 pieces.
  expect(
    await read('Item,Qty,Unit,Pack size,Price\nTea,2,carton,12 x 50 g,12.00\nCola,2,ctn,24,25.00'),
  ).toEqual([true, '24 of 1 at 1', '2 of 24 at 25']);
  const cartons = [true, '24 of 1 at 1', '2 of 24 at 25'];
  expect(await read('Item,Ctns,Qty/Ctn,Price/Ctn\nTea,2,12,12.00\nCola,2,24,25.00')).toEqual(cartons);
  expect(await read('Produto,Caixas,Un/Cx,Preço caixa\nTea,2,12,12.00\nCola,2,24,25.00')).toEqual(cartons);
  // The heading says cartons but nothing gives their size, so the line has to ask.
  expect(await read('Item,Qty (Ctn),Price\nTea,2,12.00')).toEqual([
    undefined,
    expect.stringContaining('How many pieces'),
  ]);
  // The known cost decides row by row: 1.50 is about that of one piece, whereas 12.00 must be a
  // box of unknown size.
  expect(await read('Item,Qty,Unit,Price\nTea,2,Box,1.50\nTea,2,Box,12.00')).toEqual([
    undefined,
    '2 of 1 at 1.5',
    expect.stringContaining('How many pieces'),
  ]);
  // A pack of 1 makes no difference, and a weight such as 500 g doesn't count pieces, so neither
  // raises the question.
  expect(await read('Item,Qty,Unit,Pack size,Price\nTea,2,case,1,1.00')).toEqual([undefined, '2 of 1 at 1']);
  expect(await read('Item,Qty,Pack size,Price\nTea,2,500 g,1.00')).toEqual([undefined, '2 of 1 at 1']);
});

it('shows which column of a sheet is which, and reads those that somebody has chosen', async () => {
  await buyer.product({ name: 'Cola', barcode: '5449000000996', cost_price: 45 });
  // Apart from the article's name, none of these headings is recognised, so at first no product is
  // found even though its barcode is there.
  const rows = parseCsv(
    'Our ref,Bar,Article,Per,Sent (ctns),Ctn $,Sum\n7,5449000000996,COLA 33CL,24,2,11.28,22.56',
  );
  const { columns, lines } = await shop.call('purchasing.importLines', { rows });
  expect(columns).toEqual({ name: 'article' });
  expect(lines).toMatchObject([{ product_id: null }]);

  // Columns are chosen by their headings in lower case with underscores for spaces, the form in
  // which the rows have them as keys.
  const chosen = { barcode: 'bar', quantity: 'sent_(ctns)', packSize: 'per', cost: 'ctn_$', total: 'sum' };
  const read = await shop.call('purchasing.importLines', { rows, columns: chosen });
  // 2 cartons of 24 make 48 pieces, and 11.28 / 24 is 0.47 for each.
  expect(read.lines).toMatchObject([{ name: 'Cola', quantity: 48, unit_cost: 47, problem: null }]);
  // The answer keeps the column that was recognised beside the chosen ones.
  expect(read.columns).toEqual({ ...chosen, name: 'article' });

  const known = parseCsv('Barcode,Qty,Delivered,Price,Size\n5449000000996,10,8,0.47,6 x 33 cl');
  // The chosen column wins over the one that would be recognised, giving 8 delivered and not the
  // 10 under "Qty".
  const columnsOfKnown = { quantity: 'delivered', packSize: '' };
  const other = await shop.call('purchasing.importLines', { rows: known, columns: columnsOfKnown });
  expect(other.lines).toMatchObject([{ quantity: 8, unit_cost: 47 }]);
});

it('takes the known cost where a list has none, and asks where it may have one under another name', async () => {
  await buyer.product({ name: 'Cola', cost_price: 45 });
  const read = async (sheet: string, columns?: Record<string, string>) => {
    const answer = await shop.call('purchasing.importLines', { rows: parseCsv(sheet), columns });
    const [{ unit_cost, has_cost, has_tax } = {}] = answer.lines;
    // Tells apart a list that has no prices, where the known cost may be used, from one whose
    // prices stand under an unknown heading, where it must not be used silently.
    return [answer.is_cost_unclear, unit_cost, has_cost, has_tax];
  };
  expect(await read('Item,Qty\nCola,12')).toEqual([false, 45, false, false]);
  // "WSP" may be the cost, so the line gets 0 and the question is raised; the known 45 would hide
  // that the sheet has a price. A VAT of "S" is no rate and doesn't count as tax.
  expect(await read('Item,Qty,WSP,VAT\nCola,12,0.47,S')).toEqual([true, 0, true, false]);
  expect(await read('Item,Qty,Dealer price\nCola,12,1')).toEqual([true, 0, true, false]);
  // Naming the column settles it: 0.47 is read as 47.
  expect(await read('Item,Qty,WSP,VAT\nCola,12,0.47,S', { cost: 'wsp' })).toEqual([false, 47, true, false]);
  expect(await read('Item,Qty,RRP\nCola,12,1.15', { cost: '' })).toEqual([false, 45, false, false]);
  expect(await read('Item,Qty,Price,VAT\nCola,12,0.47,20%')).toEqual([false, 47, true, true]);
});

it('knows its own currency and the tax in the headings of a sheet, and says which amounts are in another currency', async () => {
  await buyer.product({ name: 'Tea' });
  // The price without tax has to be taken, 1.00 and not 1.20, whichever currency sign stands in
  // front of it.
  const read = (price: string) =>
    shop.call('purchasing.importLines', {
      rows: parseCsv(`Item,Qty,Price ex. VAT (USD),Price inc. VAT\nTea,2,${price},1.20`),
    });
  const [own, other] = [await read('$1.00'), await read('€ 1.00')];
  expect(own.lines).toMatchObject([{ unit_cost: 100, problem: null }]);
  // An amount in another currency is given back as it was written, so that the user can recognise
  // it in the sheet.
  expect([own.other_currency, other.other_currency]).toEqual([undefined, '€ 1.00']);
});

it('warns of costs that are far from the known ones, as those of whole lines, and else knows how they are meant', async () => {
  for (const name of ['Tea', 'Soap']) await buyer.product({ name });
  const read = async (sheet: string) => {
    const { problems, big_changes } = await shop.call('purchasing.importLines', { rows: parseCsv(sheet) });
    return [problems, big_changes];
  };
  // 11.00 for 10 pieces looks like the cost of the whole line, ten times the 1.10 of the other
  // product. It is only counted as a big change, not as a problem.
  expect(await read('Item,Qty,Cost\nTea,10,11.00\nSoap,1,1.10')).toEqual([0, 1]);
  // Three decimals might be thousands, but 1.125 is near the known cost and 1125 is not, so
  // nothing is asked.
  expect(await read('Item,Qty,Cost\nTea,10,1.125\nSoap,1,1.025')).toEqual([0, 0]);
  await buyer.product({ name: 'Fan', cost_price: 2_000_000 });
  // With a known cost of 20,000.00, "22.500" may well mean 22,500, so the line asks, and the
  // change is reported as well.
  expect(await read('Item,Qty,Cost\nFan,1,22.500')).toEqual([1, 1]);
});

it.each([
  ['Kilogram', 'Item,Qty,Unit,Price\nRice,2,bag 25kg,30.00', 50],
  ['Kilogram', 'Item,Qty,Unit,Price\nRice,2,25kg,30.00', 50],
  ['Kilogram', 'Item,Qty,Pack size,Price\nRice,2,25 kg,30.00', 50],
  ['Kilogram', 'Item,Qty,Pack size,Unit,Price\nRice,2,25,KG,30.00', 50],
  ['Kilogram', 'Code,Item,Qty,Price\nR1,Basmati Rice T1 25 kilos,2,30.00', 50],
  ['Kilogram', 'Item;Qty;Pack size;Price\nRice;2;4 x 2,5 kg;12.00', 20],
  ['Kilogram', 'Item,Qty,Pack size,Price\nRice,2,500 g,0.60', 1],
  ['Kilogram', 'Item,Pack,Size,Qty,Price\nRice,4,5 KG,2,24.00', 40],
  ['Litre', 'Item;Conditionnement;Qty;Price\nRice;1,5 L;6;1.80', 9],
  ['Litre', 'Item,Qty,Pack size,Price\nRice,2,5 Litre,6.00', 10],
  ['Litre', 'Item,Qty,Pack size,Price\nRice,2,٥ لتر,6.00', 10],
  ['Litre', 'Item,Qty,Pack size,Price\nRice,2,6 x 75cl,5.40', 9],
])('orders in %ss what a supplier’s sheet has in packs: %s', async (unit, sheet, quantity) => {
  const { id } = shop.db.prepare<{ id: number }>('SELECT id FROM units WHERE name = ?').get(unit)!;
  // The cost of 120 is what the converted prices agree with. The code is needed for the row that
  // calls the goods "Basmati Rice".
  const rice = { name: 'Rice', sku: 'R1', cost_price: 120, selling_price: 200 };
  await shop.call('products.save', { ...rice, unit_id: id });
  const answer = await shop.call('purchasing.importLines', { rows: parseCsv(sheet) });
  expect(answer).toMatchObject({ in_packs: true, lines: [{ quantity, unit_cost: 120, problem: null }] });
});

it('orders by the kilogram what a sheet prices so, though its name tells of packs', async () => {
  const { id } = shop.db.prepare<{ id: number }>(`SELECT id FROM units WHERE name = 'Kilogram'`).get()!;
  await shop.call('products.save', {
    name: 'Mince',
    sku: 'M1',
    cost_price: 640,
    selling_price: 0,
    unit_id: id,
  });
  // 6.50 is close to the known 6.40 per kilogram, while as the price of a 2 kg pack it would be
  // 3.25. So 4 stays 4 kilograms and doesn't become 8.
  const rows = parseCsv('Code,Item,Qty,Price\nM1,Beef mince 2kg,4,6.50');
  const { lines } = await shop.call('purchasing.importLines', { rows });
  expect(lines).toMatchObject([{ quantity: 4, unit_cost: 650, problem: null }]);
});

it('finds the goods of a supplier’s sheet by their barcode beside the supplier’s own code', async () => {
  await buyer.product({ name: 'Pear', sku: '4711' });
  const { product_id } = await buyer.product({ name: 'Cola', barcode: '5000112637922' });
  const row = { Barcode: '5000112637922', Description: 'COLA 33CL', Qty: '24', Price: '0.50' };
  // The supplier's code 4711 happens to be the shop's code for pears. With the barcode of the cola
  // beside it, the barcode decides; in the last row, code and description contradict each other
  // and no product is taken.
  const rows = [
    { Code: '4711', ...row },
    { Code: '815', ...row },
    { Code: '4711', ...row, Barcode: '' },
  ];
  const { lines } = await shop.call('purchasing.importLines', { rows });
  expect(lines).toMatchObject([{ product_id }, { product_id }, { product_id: null }]);
});

it('takes a case on a supplier’s sheet neither for one piece nor for what has the supplier’s code', async () => {
  await buyer.product({ name: 'Pear', sku: '4711' });
  const cola = await buyer.product({ name: 'Cola' });
  const stored = await shop.call('products.get', { id: cola.product_id });
  // One barcode stands for a pack of 24, the other for a single piece, both of the same product.
  const extra_barcodes = [
    { barcode: '5000112637939', pack_quantity: 24 },
    { barcode: '5000112637946', pack_quantity: 1 },
  ];
  const { name, cost_price, selling_price } = stored;
  await shop.call('products.save', { id: stored.id, name, cost_price, selling_price, extra_barcodes });
  const row = { Code: '4711', Item: 'Cola', Qty: '2', Price: '12' };
  const rows = extra_barcodes.map(({ barcode }) => ({ ...row, Barcode: barcode }));
  const { lines } = await shop.call('purchasing.importLines', { rows });
  // Taking the first row as 2 pieces at 12 would be wrong by a factor of 24, so it asks. The
  // supplier's code 4711 leads to the pears in neither row.
  expect(lines).toMatchObject([
    { name: 'Cola', problem: expect.stringContaining('is a pack of 24') },
    { name: 'Cola', problem: null },
  ]);
});

it('orders the cartons that a sheet names as such, and asks how many pieces are in an unknown one', async () => {
  const water = await buyer.product({ name: 'Water', caseOf: 12 });
  const soap = await buyer.product({ name: 'Soap', cost_price: 2000 });
  const eggs = await buyer.product({ name: 'Eggs (carton of 30)' });
  // Takes the name of the case from the database, so the rows below use whatever the unit is
  // called there. Only the water has such a unit at this point.
  const [{ name: unit }] = shop.db
    .prepare<{ name: string }>('SELECT u.name FROM units u JOIN product_units pu ON pu.unit_id = u.id')
    .all() as [{ name: string }];
  const row = (name: string, quantity: string, extra = {}) => ({ name, quantity, price: '25.00', ...extra });
  const { lines } = await shop.call('purchasing.importLines', {
    rows: [
      row('Water', `2 ${unit.toUpperCase()}s`),
      row('Water', '2', { Unit: unit, VAT: 'VAT 20%' }),
      row('Water', '24 pcs', { VAT: '0.2' }),
      row('Soap', '2 cartons'),
      row('Soap', '24 pcs', { uom: 'ctn' }),
      row('Soap', '2', { Unit: 'Box' }),
      row('Eggs (carton of 30)', '2 cartons'),
    ],
  });
  // The price of 25.00 is for the whole case, because the case is the unit that is ordered.
  const pack = { ...water, quantity: 2, unit_cost: 2500, unit, factor: 12, problem: null };
  const piece = { unit_id: null, factor: 1, problem: null };
  const asked = { ...soap, problem: expect.stringContaining('How many pieces') };
  // "24 pcs" beside the quantity outweighs "ctn" in the unit column. A box of soap at 25.00 is
  // near its known cost of 20.00 and so is the piece itself, and the eggs are already kept by the
  // carton. A tax of "0.2" could mean 20% or 0.2%.
  expect(lines).toMatchObject([
    pack,
    { ...pack, tax_rate: 20 },
    { quantity: 24, factor: 1, problem: 'Write 20% or 0.2%' },
    asked,
    { ...soap, ...piece, quantity: 24 },
    { ...soap, ...piece, quantity: 2 },
    { ...eggs, ...piece, quantity: 2 },
  ]);
});

it.each([
  ['2', 'Ctn.', 'asked'],
  ['2', 'CS', 'asked'],
  ['2', 'Carton/24', 'asked'],
  ['2', 'pack of 6', 'asked'],
  ['2', 'bag 25kg', 'ordered'],
  ['500', 'g', 'asked'],
  ['500 g', '', 'asked'],
  ['2', 'kgs', 'ordered'],
])('a sheet’s %s %s of rice, which is kept in kilograms, are %s', async (qty, unit, becomes) => {
  const [kilo] = shop.db.prepare<{ id: number }>(`SELECT id FROM units WHERE name = 'Kilogram'`).all();
  // With a cost of 0 there is no known price to compare with, so the unit's wording alone has to
  // decide.
  await shop.call('products.save', { name: 'Rice', cost_price: 0, selling_price: 100, unit_id: kilo!.id });
  const { lines } = await shop.call('purchasing.importLines', {
    rows: [{ name: 'Rice', qty, unit, price: 2 }],
  });
  // Only whether the line asks is compared, not the wording of its problem.
  expect(lines[0]!.problem ? 'asked' : 'ordered').toBe(becomes);
});

it('orders no other goods for a new article whose code the shop uses itself', async () => {
  // The supplier below uses the numbers 1001 and 1004 for other goods than the shop does.
  const card = { name: 'Card', sku: '1001', barcode: '5012345000017' };
  for (const goods of [card, { name: 'Pen', sku: '1004', barcode: '5012345000048' }])
    await buyer.product(goods);
  const read = async (sheet: string) => {
    const rows = parseCsv(`Code,Item,Barcode,Qty,Cost\n${sheet}`);
    return (await shop.call('purchasing.importLines', { rows })).lines.map(({ name, problem }) => [
      name,
      Boolean(problem),
    ]);
  };
  // The first row has the pen's code but the card's barcode, which proves that this supplier's
  // codes aren't the shop's. From then on 1001 can't stand for the card in the other rows, so both
  // ask instead of ordering cards.
  expect(
    await read('1004,CARD LILY,5012345000017,6,1\n1001,TEDDY,5012345999048,2,1\n1001,CARD ROSE,,6,1'),
  ).toEqual([
    ['Card', false],
    ['TEDDY', true],
    ['CARD ROSE', true],
  ]);
  // Nor do goods tell anything that have no code of the shop's own.
  await buyer.product({ name: 'Ink', barcode: '5012345000062' });
  // The ink has no code to contradict the supplier's 7, so 1004 still counts as the shop's own and
  // finds the pen.
  expect(await read('7,INK BLUE,5012345000062,1,1\n1004,PENS LOOSE,,6,1')).toEqual([
    ['Ink', false],
    ['Pen', false],
  ]);
  // The barcodes of whole cases tell nothing of the codes.
  expect(await read('1001,CARD LILY,15012345000014,6,1')).toEqual([['Card', false]]);
});

it('asks which goods are meant by the code of one and the name of another', async () => {
  await buyer.product({ name: 'Hammer', sku: '1001' });
  await buyer.product({ name: 'Rice' });
  // The code is the hammer's and the name is the rice's.
  const row = { code: '1001', name: 'Rice', qty: 12, cost: 1 };
  const rows = [row, { ...row, code: '' }, { ...row, name: 'Green tea' }];
  const unsaid = await shop.call('purchasing.importLines', { rows });
  // Until somebody says what the code column holds, the name goes first and the doubt is reported.
  // A code whose name is unknown is not enough to order a hammer.
  expect(unsaid).toMatchObject({
    is_code_unclear: true,
    lines: [{ name: 'Rice' }, { name: 'Rice' }, { product_id: null }],
  });
  const said = await shop.call('purchasing.importLines', { rows, columns: { code: 'code' } });
  expect(said.is_code_unclear).toBe(false);
  // Once the column is confirmed as the shop's codes, a contradicting name is a problem on its own
  // line, while a merely unknown name gives way to the code and is kept in `listed_as`.
  expect(said.lines.map(({ problem }) => Boolean(problem))).toEqual([true, false, false]);
  expect(said.lines[2]).toMatchObject({ name: 'Hammer', listed_as: 'Green tea' });
});

it('takes neither the price of a whole line for that of a piece, nor one of two lists for both', async () => {
  for (const name of ['Plum', 'Pear']) await buyer.product({ name });
  // 12 × 1.333 is 16.00, so the column called "Price" holds what the line costs, and 1.333 is the
  // piece at 133. With a quantity of 1 both columns say the same.
  const invoice = parseCsv('Item,Qty,Unit price,Price\nPlum,12,1.333,16.00\nPear,1,2.00,2.00');
  const { lines } = await shop.call('purchasing.importLines', { rows: invoice });
  expect(lines.map(({ unit_cost }) => unit_cost)).toEqual([133, 200]);
  // Two lists beside each other share their headings, so a row can't be read as one product with
  // one quantity.
  const sideBySide = parseCsv('Item,Qty,,Item,Qty\nPlum,1,,Pear,2');
  expect(await shop.call('purchasing.importLines', { rows: sideBySide })).toMatchObject({ problems: 1 });
});

it('finds the goods of a row by its name among those whose codes a spreadsheet makes the same', async () => {
  // A spreadsheet that turns codes into numbers makes "5" of both "5" and "005", and "77" of
  // "0077".
  for (const goods of [
    { name: 'Plum', sku: '5' },
    { name: 'Pear', sku: '005' },
    { name: 'Fig', sku: '0077', barcode: '000' },
    { name: 'Nut', sku: 'N/A' },
  ])
    await buyer.product(goods);
  // Each entry has the code, the name and the goods expected. The name decides between plum and
  // pear, even against a code that fits exactly. "77" alone finds the fig, but not beside a name
  // that speaks of plums. "0" and "N/A" are fillers, not codes, although goods here have them.
  const table = [
    ['5', 'Pear', 'Pear'],
    ['005', 'Plum', 'Plum'],
    ['5', 'Sweet plums', 'Plum'],
    ['77', '', 'Fig'],
    ['77', 'Sweet plums', null],
    ['', 'PLUM\u00a0', 'Plum'],
    ['0', 'Plum', 'Plum'],
    ['N/A', 'Plum', 'Plum'],
    ['', '', null],
  ] as const;
  const rows = table.map(([sku, name]) => ({ sku, name, quantity: 1, cost: 1 }));
  const { lines } = await shop.call('purchasing.importLines', { rows });
  // Gives null for a row without a product, so that a name merely copied from the sheet doesn't
  // pass for a match.
  expect(lines.map((line) => line.product_id && line.name)).toEqual(table.map(([, , found]) => found));
});

it('reads a supplier’s sheet with headings in any of the languages', async () => {
  const { product_id } = await buyer.product({ name: 'Plum' });
  // The same line with French and Arabic headings, once with semicolons and once with commas.
  const sheets = [
    'Article;Quantité;Coût unitaire;Numéro de lot\nPlum;3;2;L1',
    'الصنف,الكمية,تكلفة الوحدة,التشغيلة\nPlum,3,2,L1',
  ];
  for (const sheet of sheets) {
    const { lines } = await shop.call('purchasing.importLines', { rows: parseCsv(sheet) });
    expect(lines).toMatchObject([{ product_id, quantity: 3, unit_cost: 200, batch_no: 'L1', problem: null }]);
  }
});

it('reads a printed invoice with a letterhead and the short headings of suppliers', async () => {
  const { product_id } = await buyer.product({ name: 'Plum' });
  for (const headings of [
    'Particulars,QTY.,P.U.,Disc.',
    'Produto,Qtd.,Preço Unit.,Disc',
    'Nombre,Cant.,Coste,Dto.',
  ]) {
    // 3 × 2.00 less 0.60 is the 5.40 of the total, so the discount is money and a piece costs
    // 1.80. As 0.6% it would have left the total at 5.96.
    const sheet = `ABC Wholesale Ltd\nInvoice 12\n\n${headings},Total\nPlum,3,2.00,0.60,5.40`;
    // `isHeadings` lets the parser find the row of headings below the letterhead instead of taking
    // the first line for it.
    const rows = parseCsv(sheet, { isHeadings: isSheetHeadings });
    const { lines } = await shop.call('purchasing.importLines', { rows });
    expect(lines.find(({ sku }) => sku)).toMatchObject({ product_id, quantity: 3, unit_cost: 180 });
  }
});

it('finds goods by the item numbers of an invoice, but not by the numbers of its lines', async () => {
  const plum = await buyer.product({ name: 'Plum', sku: 'P-9' });
  const pear = await buyer.product({ name: 'Pear', sku: '1' });
  // The pear has the code "1", which is also how an invoice numbers its first line. With the name
  // "Plum" beside it, it must be taken as such a number. 1001 is unknown to the shop, so there the
  // name finds the goods.
  for (const [line, { product_id }] of [
    ['P-9,Sweet plums', plum],
    ['1,Plum', plum],
    ['1001,Pear', pear],
  ] as const) {
    const rows = parseCsv(`Item #,Description,Qty,Price\n${line},3,2.00`);
    const { lines } = await shop.call('purchasing.importLines', { rows });
    expect(lines).toMatchObject([{ product_id, problem: null }]);
  }
  const fig = await buyer.product({ name: 'Fig', barcode: '4006381333931' });
  // The product is found by the barcode under "Code EAN", although another reference comes before
  // it and the name differs from the shop's.
  const rows = parseCsv('Ref,Code EAN,Description,Qty,Price\nSD-8,4006381333931,FIGS X12,3,2.00');
  const { lines } = await shop.call('purchasing.importLines', { rows });
  expect(lines).toMatchObject([{ product_id: fig.product_id, problem: null }]);
});

it('names the columns of a supplier’s sheet that it does not read, such as an unknown one with the costs', async () => {
  await buyer.product({ name: 'Plum' });
  const sheet = 'Artículo;Cant.;Dealer price;;Shelf;VAT\nPlum;3;2,50;;A;T1';
  const { lines, ignored_columns } = await shop.call('purchasing.importLines', { rows: parseCsv(sheet) });
  expect(lines).toMatchObject([{ quantity: 3, unit_cost: 0, problem: null }]);
  // The VAT column is listed as unread because "T1" is no rate. The column without a heading isn't
  // listed, as there is no name to show for it.
  expect(ignored_columns).toEqual(['dealer_price', 'shelf', 'vat']);
  // The 1 is a code for a kind of tax. Read as a rate it would add 1% to the line.
  const codes = parseCsv('Item,Qty,Price,VAT code\nPlum,3,2.00,1');
  expect(await shop.call('purchasing.importLines', { rows: codes })).toMatchObject({
    lines: [{ unit_cost: 200, tax_rate: 0 }],
    ignored_columns: ['vat_code'],
  });
});

it('exports an order’s lines so that they can be imported again', async () => {
  // The leading plus and minus would make a spreadsheet take these cells for formulas, and the
  // comma and quotes need escaping in CSV.
  const goods = await buyer.product({ name: '+Size, "large"', sku: '-A1', caseOf: 12 });
  const { id } = await buyer.draft([{ ...goods, quantity: 3, unit_cost: 1200, tax_rate: 7.5 }]);
  const files = recordSavedFiles(shop);
  await shop.call('purchasing.exportCsv', { id });
  const text = files[0]!.text;
  // An apostrophe goes before such cells and inner quotes are doubled. The 3 cases at 12.00 are
  // written as 36 pieces at 1.00.
  expect(text.split('\n').slice(1)).toEqual([`'-A1,"'+Size, ""large""",36,1.00,7.5,,`, '']);
  // The import has to take the apostrophe off again, or the code would match nothing.
  const { lines } = await shop.call('purchasing.importLines', { rows: parseCsv(text) });
  expect(lines).toMatchObject([
    { product_id: goods.product_id, quantity: 36, unit_cost: 100, tax_rate: 7.5 },
  ]);
});

it('lets whoever orders goods write the file for the supplier, but not the list of all orders', async () => {
  const as = (await personWithRole(shop, 'inventory_officer')) as ShopPerson;
  const { id } = await buyer.draft(await oneLine(), { as });
  recordSavedFiles(shop);
  // The same call is judged differently with and without an id: one order may go out as a file for
  // its supplier, while the list of all orders needs a further permission.
  expect((await shop.call('purchasing.exportCsv', { id }, { as })).lines).toBe(1);
  await expect(shop.call('purchasing.exportCsv', {}, { as })).rejects.toMatchObject({ code: 'forbidden' });
});

it('exports and imports the variant that was ordered', async () => {
  const { product_id } = await buyer.product({ name: 'Shirt' });
  const [large] = await shop.call('products.saveVariant', { product_id, name: 'Large' });
  const { id } = await buyer.draft([{ product_id, variant_id: large!.id, quantity: 3, unit_cost: 100 }]);
  const files = recordSavedFiles(shop);
  await shop.call('purchasing.exportCsv', { id });
  const { lines } = await shop.call('purchasing.importLines', { rows: parseCsv(files[0]!.text) });
  // The variant has to survive the way through the file; with the product alone, the line would
  // come back as a shirt of no particular size.
  expect(lines).toMatchObject([{ product_id, variant_id: large!.id, name: 'Shirt · Large' }]);
});
