/*
 * Drives a test shop against a test cloud and reads what the assistant sent, to see whether
 * personal data went with it. Each test switches the assistant on, plants names, contacts or
 * codes, and then inspects the tool replies or the turns recorded in `cloud.ai.turns`. An answer
 * has to be queued with `cloud.ai.play` before the question or brief that uses it. Cloud and shop
 * are closed in `finally`, so a failed expectation leaves neither open.
 */
import { expect, test } from 'vitest';

import { BUSINESS_TYPES } from '../../../shared/business/businessTypes.ts';
import { MODULE_KEYS } from '../../../shared/business/modules.ts';
import { getProfile } from '../../../shared/business/resolution.ts';
import { REPORT_DEFINITIONS } from '../../../shared/reports/catalogue/index.ts';
import { now } from '../../db/time.ts';
import { addRow, tableNames } from '../../testing/addRow.ts';
import { switchOnAssistant } from '../../testing/assistant.ts';
import { type calls, says } from '../../testing/cloud/ai.ts';
import { startCloud } from '../../testing/cloud/index.ts';
import { addReportRows } from '../../testing/reportRows.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { tillOf } from '../../testing/till.ts';
import { updateSettings } from '../settings/settings.ts';
import { AI_TOOLS } from './tools/index.ts';

/**
 * Marked values share this letter, so one search for it finds a leak from whichever column it
 * came.
 */
const MARK = 'Ж';
/**
 * Kept apart from the patterns in personalData.ts, so that a column they overlook shows up as a
 * leak. A bare `name` is not in it, because goods have names too; `markPersonalData` adds that
 * column for customers and suppliers only.
 */
const PERSONAL_COLUMN =
  /phone|email$|address|whatsapp|tax_id|pension_pin|nhf_number|national_id|bank_account|rider|prescriber|^(technician|vendor|contact_person)$|^(full|customer|contact|patient|party|partner|collector|emergency|user)_name$/;

/**
 * Marks every name, phone number and address. A mark is too short to be looked for in free text and looks like no
 * contact, so only the knowledge of the field that holds it keeps it from leaving.
 */
function markPersonalData({ db }: Shop): void {
  let marks = 0;
  for (const table of tableNames(db)) {
    const columns = db
      .prepare<{ name: string }>(`SELECT name FROM pragma_table_info(?) WHERE type = 'TEXT'`)
      .all(table)
      .filter(
        ({ name }) =>
          PERSONAL_COLUMN.test(name) || (name === 'name' && /^(customers|suppliers)$/.test(table)),
      );
    for (const { name } of columns) {
      // All row ids are read before the first update. A table or column name can't be a bound
      // parameter, so both are written into the SQL, and they come from the schema itself.
      for (const { id } of db.prepare<{ id: number }>(`SELECT rowid AS id FROM ${table}`).all()) {
        // The counter rises before it is used, so the first mark ends in U+AC01 and no two rows
        // share one, which a unique column would refuse. U+AC00 is left over for the audit row
        // that the test writes by hand.
        const mark = MARK + String.fromCodePoint(0xac00 + ++marks);
        db.prepare(`UPDATE ${table} SET ${name} = ? WHERE rowid = ?`).run(mark, id);
      }
    }
  }
}

test('no name, phone number or address reaches the relay from any tool, any report or the brief', async () => {
  const shop = openShop({ modules: MODULE_KEYS });
  const cloud = await startCloud();
  try {
    const customer = await addReportRows(shop);
    await shop.call('settings.update', {
      extra_business_types: BUSINESS_TYPES.filter((type) => type !== 'retail'),
      modules: Object.fromEntries(MODULE_KEYS.map((key) => [key, true])),
    });
    const assistant = await switchOnAssistant(shop, cloud);
    for (const table of ['pick_lists', 'projects', 'dispense_records']) addRow(shop.db, table, {}, true);
    addRow(shop.db, 'gift_cards', { code: 'GIFT-1', customer_id: customer }, true);
    addRow(shop.db, 'invoices', { customer_id: customer }, true);
    // The same supplier gets the same 5000 twice, which should bring up the finding that `Supplier
    // \d+ may have been paid` looks for below.
    for (const note of ['paid', 'again'])
      addRow(shop.db, 'supplier_payments', { supplier_id: 1, note, amount: 5000, created_at: now() });
    shop.db.exec(`UPDATE appointments SET status = 'done'`);
    await shop.call('crm.saveSegment', { name: 'Everybody' });
    // `markPersonalData` goes by column names and passes over `after_json`, so the marks inside
    // this JSON are put in by hand: one under a hidden key and two under keys that name a person.
    const changed = { address: `${MARK}가`, contact_person: `${MARK}가`, username: `${MARK}가` };
    addRow(shop.db, 'audit_logs', {
      user_id: 1,
      created_at: now(),
      action: 'customer.update',
      after_json: JSON.stringify(changed),
    });
    // Comes after the rows are added, as later ones would keep unmarked names, and before the
    // insights run, so that the findings are made from marked data.
    markPersonalData(shop);
    await shop.call('ai.saveSettings', {
      features: { brief: true, anomalies: true, forecasting: true, marketing: true },
    });
    await shop.call('ai.insights.run');

    const product = 1;
    // One input goes to every tool, so it carries the fields of all of them together.
    const input = {
      ...{
        customer,
        supplier: 1,
        product,
        shift_id: 1,
        account: '1000',
        code: 'GIFT',
        by: 'staff',
        in: 'sale_notes',
      },
      ...{ lines: [{ product, quantity: 1 }], changes: [{ product, new_price: 11 }], remove: 1, note: 'Why' },
      ...{ name: 'Offer', value: 5, ends: '2999-01-01', report: 'sales_list' },
      ...{ group: 'Everybody', message: 'Hello {name}', warehouse: 'Main Store' },
    };
    // Replies come back in this order, tools first and then reports. The checks below rely on it
    // to match a reply to its call by place.
    const tools: Parameters<typeof calls> = [
      ...AI_TOOLS.map(({ name }): [string, object] => [
        name,
        // No sale has a supplier.
        name === 'run_report' ? { ...input, supplier: undefined } : input,
      ]),
      ...REPORT_DEFINITIONS.map(({ key }): [string, object] => [
        'run_report',
        { report: key, from: '2025-01-01' },
      ]),
    ];
    const { answer, replies } = await assistant.useTools(tools);
    // A tool that refused would send no data and pass the search for marks without proving
    // anything, so every call has to succeed first. A failure is listed with the tool's name and
    // its message.
    expect(
      replies.flatMap(({ is_error, content }, place) => (is_error ? `${tools[place]![0]}: ${content}` : [])),
    ).toEqual([]);
    // Marked customers all begin with the mark, so searching for it alone finds several.
    expect((await assistant.useTool('customer_detail', { customer: MARK })).data).toMatch(
      /Several customers/,
    );
    // Each trade has a section of its own among the dashboard's findings.
    const families = new Map(BUSINESS_TYPES.map((type) => [getProfile(type).family, type]));
    // The map keeps one business type for each family, the last one listed, so every family's
    // section runs once without trying all types.
    for (const business_type of families.values()) {
      updateSettings(shop.ctx(), { business_type });
      expect(
        (await assistant.useTool('business_insights', { from: '2025-01-01' })).data.period,
      ).toBeDefined();
    }
    cloud.ai.play(says('Summary'));
    await shop.call('ai.brief.sendNow');

    expect(tools.filter((_, place) => replies[place]!.content.includes(MARK))).toEqual([]);
    // Covers all turns, the brief included, and not just the replies above. A marked value is the
    // mark followed by a syllable, so the pattern wants a letter after it, and the sixty
    // characters before it show in a failure where the leak sits.
    const sent = JSON.stringify(cloud.ai.turns);
    // The bare mark is the relay's own search word.
    expect(sent.match(new RegExp(`.{60}${MARK}\\p{L}`, 'gu'))).toBeNull();
    expect(sent).toMatch(/Supplier \d+ may have been paid/);
    // What employees pay in is no employee's name.
    const pensions = REPORT_DEFINITIONS.findIndex(({ key }) => key === 'pension_schedule');
    expect(JSON.parse(replies[AI_TOOLS.length + pensions]!.content).totals.employee).toMatch(/^\$/);
    // The person who asked still reads the names.
    expect(JSON.stringify(answer.charts)).toContain(MARK);
  } finally {
    await cloud.close();
    shop.close();
  }
});

test('a question names nobody, however many customers came since', async () => {
  const shop = openShop({ modules: ['ai_assistant'] });
  const cloud = await startCloud();
  try {
    const assistant = await switchOnAssistant(shop, cloud);
    // SQLite's NOCASE does not fold accented letters such as É, "(A) Shop" starts with a sign, and
    // 王小明 stands in the question with no space around it. Each of these needs its own care when
    // names are looked up by their beginnings.
    for (const name of ['Zoë Old', 'Éva Old', 'O’Neill & Co', '(A) Shop', '王小明']) {
      addRow(shop.db, 'customers', { name, created_at: '2001', updated_at: '2001' });
    }
    // The 5000 newer customers would crowd the five older ones out of any lookup that is limited
    // to the latest.
    shop.db.exec(`WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 5000)
      INSERT INTO customers (uuid, name, created_at, updated_at) SELECT 'c' || i, 'New ' || i, '2002', '2002' FROM n`);
    cloud.ai.play(says('Yes.'));
    await assistant.ask('Did zoë old, Éva Old’s son, (O’Neill & Co), (a) shop or 请问王小明欠 pay?');
    expect(cloud.ai.turns[0]!.messages).toMatchObject([
      {
        content: [
          { text: 'Did Customer 1, Customer 2’s son, (Customer 3), Customer 4 or 请问Customer 5欠 pay?' },
        ],
      },
    ]);
  } finally {
    await cloud.close();
    shop.close();
  }
});

test('the memos of old payments name nobody who was deleted or renamed since', async () => {
  const shop = openShop({ modules: ['ai_assistant', 'accounting'] });
  const cloud = await startCloud();
  try {
    const assistant = await switchOnAssistant(shop, cloud);
    const till = tillOf(shop);
    await till.openShifts();
    const tea = await till.product();
    const customers = [];
    // A credit sale followed by a payment writes a memo with the customer's name as it is at that
    // moment.
    for (const name of ['Adaeze Zvokoro', 'Bola Renamed']) {
      const id = await till.customer({ name });
      await till.sell([till.line(tea)], [till.pay('credit', 1000)], { customer_id: id });
      await shop.call('payments.record', { customer_id: id, ...till.pay('cash', 1000) });
      customers.push(id);
    }
    await shop.call('customers.delete', { id: customers[0]! });
    // The customers table no longer holds "Bola Renamed", so the masker can only learn that name
    // from the memo's own wording.
    shop.db.prepare(`UPDATE customers SET name = 'Bola Married' WHERE id = ?`).run(customers[1]!);
    // The two reports word the same payment differently, one with a colon before the name and one
    // without, so both wordings have to be recognised.
    const { replies } = await assistant.useTools([
      ['run_report', { report: 'cash_movement' }],
      ['run_report', { report: 'general_ledger' }],
    ]);
    const sent = JSON.stringify(replies);
    expect(sent).toMatch(/Customer payment: Customer \d/);
    expect(sent).toMatch(/Customer payment Customer \d/);
    expect(sent).not.toMatch(/Zvokoro|Renamed/);
  } finally {
    await cloud.close();
    shop.close();
  }
});

test('the codes of goods stay, and phone numbers beside them go', async () => {
  const shop = openShop({ modules: ['ai_assistant'] });
  const cloud = await startCloud();
  try {
    const assistant = await switchOnAssistant(shop, cloud);
    const { id: product_id } = await tillOf(shop).product({ sku: '200000123456', barcode: '5012345678900' });
    addRow(shop.db, 'product_serials', { product_id, serial: '352099001761481' });
    addRow(shop.db, 'product_batches', { product_id, batch_no: '20261201-7' });
    cloud.ai.play(says('Yes.'));
    // The barcode and the phone number after it would read as one long run of digits if known
    // codes were not split off first. The last number looks like the barcode but belongs to no
    // goods, so it goes as a phone number would.
    await assistant.ask('5012345678900 0803 123 4567, 352099001761481, batch 20261201-7 or 5012345678917?');
    expect(cloud.ai.turns[0]!.messages).toMatchObject([
      { content: [{ text: '5012345678900 , 352099001761481, batch 20261201-7 or ?' }] },
    ]);
    const { replies } = await assistant.useTools([['run_report', { report: 'stock_current' }]]);
    // The field's name, `sku`, is enough to keep its twelve digits.
    expect(replies[0]!.content).toContain('"sku":"200000123456"');
  } finally {
    await cloud.close();
    shop.close();
  }
});
