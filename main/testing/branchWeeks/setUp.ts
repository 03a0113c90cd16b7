/*
 * Fills the first computer with what a simulated business needs before it trades: loyalty
 * settings, branches, more staff, a tax rate, a customer group, goods with stock, and customers.
 * What is needed for comparing goes into `week` beside the calls, as prices, customers and
 * happenings. Later steps look up ids that earlier ones created, so the order counts, and the sync
 * at the end comes after all of it.
 */
import { updateSettings } from '../../services/settings/settings.ts';
import type { BranchWeeks } from '../branchWeeks.ts';
import { NAMES, OFFERS, RATE } from './records.ts';

export async function setUp(week: BranchWeeks) {
  const till = week.tills[0]!;
  const shop = week.shops[0]!;
  updateSettings(shop.ctx(), { loyalty: { enabled: true, redemption_value: 2 } });
  await week.openBranches(0);
  await week.hire(0, 'floater', 'cashier', ['MALL', 'PORT']);
  await week.hire(0, 'area', 'manager', []);
  await shop.call('settings.saveTaxRate', { name: 'Ten', rate: RATE });
  // Newest first, so that a rate of the same height that was there before is not taken.
  const tax = till.value('SELECT id FROM tax_rates WHERE rate = ? ORDER BY id DESC', RATE);
  await shop.call('customerGroups.save', { name: 'Members' });
  const groupId = till.value('SELECT id FROM customer_groups');
  for (const name of NAMES) {
    const { price, cost, tax: how } = OFFERS[name]!;
    const { id } = await till.product({
      name,
      selling_price: price,
      cost_price: cost,
      opening_stock: 500,
      tax_rate_id: how === 'none' ? null : tax,
      tax_inclusive: how === 'within',
    });
    week.prices.push({
      name,
      price,
      event: week.happen(0, `price of ${name}`, { [`stock MAIN ${name}`]: 500 }),
    });
    for (const code of ['MALL', 'PORT'] as const) {
      await shop.call('inventory.adjust', {
        product_id: id,
        warehouse_id: week.place(0, code),
        quantity: 200,
        reason: 'opening_stock',
      });
      week.happen(0, 'stock', { [`stock ${code} ${name}`]: 200 });
    }
  }
  await shop.call('customerGroups.setPrices', {
    product_id: week.goods(0, 'Rice').id,
    prices: [{ group_id: groupId, price: 900 }],
  });
  week.memberPrices.push({ name: 'Rice', price: 900, event: week.happen(0, 'member price') });
  for (let n = 0; n < 4; n++) {
    // Client 0 alone joins the group for which rice was just priced at 900.
    const member = n === 0;
    const id = await till.customer({
      name: `Client ${n}`,
      credit_limit: 0,
      customer_group_id: member ? groupId : null,
    });
    week.customers.push({ uuid: week.uuid(0, 'customers', id), member });
  }
  await week.sync();
}
