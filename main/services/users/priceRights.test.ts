/*
 * Runs laundry, repair, booking, consignment and till channels against a test shop to check who
 * may charge less than the list price. The first two tests expect a refusal until a supervisor
 * approves or the price is high enough. The last one sells such work at the till and reads what
 * the shift report makes of it. Each test gets its own shop, so rows of one can't show up in
 * another.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';

import type { TradeWorkKind, TradeWorkPart } from '../../../shared/tradeWork/tradeWork.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { personWithRole } from '../../testing/staff.ts';
import { type Line, tillOf } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';
import { addLaundryService } from '../../testing/trades/laundry.ts';

let shop: Shop;
beforeEach(async () => {
  shop = openShop({ type: 'fashion_design' });
  await shop.call('settings.update', {
    extra_business_types: ['laundry', 'repair', 'salon'],
    modules: { laundry: true, repair: true, appointments: true },
  });
});
afterEach(() => shop.close());

/**
 * Used with toMatchObject, so only the code has to agree, not the message.
 */
const asksForSupervisor = { code: 'authorization_required' };

it('a ticket below the price list needs a supervisor, once, and says what was given', async () => {
  const customer_id = await tillOf(shop).customer();
  const service_id = await addLaundryService(shop, 'Dry clean', { price: 5000 });
  const items = [{ garment_name: 'Suit', service_id, quantity: 1 }];
  await personWithRole(shop, 'laundry_staff');
  const as = { as: 'laundry_staff' as never };
  const ticket = await shop.call('laundry.create', { customer_id, items }, as);
  // Leaves 100 to pay whatever the total is, which the later checks rely on.
  const cheap = { id: ticket.id, discount: ticket.total - 100 };
  await expect(shop.call('laundry.update', cheap, as)).rejects.toMatchObject(asksForSupervisor);
  const below = { id: ticket.id, items: [{ ...items[0]!, unit_price: 100 }] };
  await expect(shop.call('laundry.update', below, as)).rejects.toMatchObject(asksForSupervisor);

  const approval = { permission: 'sale.discount', pin: '1111' } as const;
  const { id: authorized_by } = await shop.call('auth.authorize', approval, as);
  await shop.call('laundry.update', { ...cheap, authorized_by }, as);
  // No approval is sent this time: the discount is no larger than the one already approved, so it
  // may stay.
  expect(await shop.call('laundry.update', { id: ticket.id, contact_phone: '0800' }, as)).toMatchObject({
    total: 100,
  });
  // Takes the earliest update in the log. Had a refused try been logged under this action, it
  // would come first and lack the approval.
  const told = shop.db
    .prepare<{ after_json: string }>(
      `SELECT after_json FROM audit_logs WHERE action = 'laundry.ticket_updated' ORDER BY id LIMIT 1`,
    )
    .get()!;
  expect(JSON.parse(told.after_json)).toMatchObject({ total: 100, list_total: ticket.total, authorized_by });
});

it('so do a part below its price, a cheaper booking, and consigned goods below their cost', async () => {
  const desk = tillOf(shop);
  const partner_customer_id = await desk.customer();
  const unit_id = desk.value(`SELECT id FROM units WHERE name = 'Piece'`);
  const phone = await desk.product({ name: 'Phone', selling_price: 90_000, cost_price: 60_000, unit_id });
  const cut = await desk.product({ name: 'Haircut', selling_price: 9000, product_type: 'service' });
  for (const role of ['technician', 'store_keeper']) await personWithRole(shop, role);
  const by = (as: string) => ({ as: as as never });

  const job = { customer_id: partner_customer_id, device_type: 'Phone', complaint: 'Broken' };
  const { id: job_id } = await shop.call('repair.create', job, by('technician'));
  const part = { job_id, product_id: phone.id, quantity: 1 };
  await expect(
    shop.call('repair.addPart', { ...part, unit_price: 0 }, by('technician')),
  ).rejects.toMatchObject(asksForSupervisor);
  // A hundredth of a Piece fails as invalid input, which is a different refusal from asking for a
  // supervisor.
  await expect(
    shop.call('repair.addPart', { ...part, quantity: 0.01 }, by('technician')),
  ).rejects.toMatchObject({ code: 'validation' });
  // Without a `unit_price` no approval is asked for.
  await shop.call('repair.addPart', part, by('technician'));

  const slot = { customer_name: 'Ada', starts_at: '2030-01-07T10:00:00', product_id: cut.id };
  const id = await shop.call('appointments.save', slot, by('cashier'));
  // Swaps the product for a free text of the same name. The price still counts as lowered, from
  // 9000 to 1000, so dropping the product is no way round the rule.
  const cheaper = { ...slot, id, product_id: null, service: 'Haircut', price: 1000 };
  await expect(shop.call('appointments.save', cheaper, by('cashier'))).rejects.toMatchObject(
    asksForSupervisor,
  );

  const send = (unit_price: number) =>
    shop.call(
      'rtw.sendConsignment',
      { partner_customer_id, lines: [{ product_id: phone.id, quantity: 1, unit_price }] },
      by('store_keeper'),
    );
  await expect(send(1)).rejects.toMatchObject(asksForSupervisor);
  // Exactly the cost price passes, although the phone sells for 90,000: consigned goods are
  // measured against cost.
  await send(60_000);
});

it('the shift report shows work below its list price of that day, and names who took less, not who handed it over', async () => {
  const desk = tillOf(shop);
  await desk.openShifts(['cashier']);
  const as = { as: 'manager' } as const;
  const customer_id = await desk.customer();
  const rates = await shop.call('settings.saveTaxRate', { name: 'VAT', rate: 10 });
  const tax_rate_id = rates.find(({ name }) => name === 'VAT')!.id;
  const cut = await desk.product({
    name: 'Haircut',
    selling_price: 9000,
    product_type: 'service',
    tax_rate_id,
  });
  const phone = await desk.product({ name: 'Phone', selling_price: 90_000 });
  const service_id = await addLaundryService(shop, 'Dry clean', { price: 5000 });

  // Bills the work and sells it as the cashier, while the prices were set as the manager. That
  // difference is what `given_by` is checked for.
  async function charge(kind: TradeWorkKind, id: number, part: TradeWorkPart) {
    const { lines, due } = await shop.call('tradeWork.bill', { kind, id, part });
    await desk.sell(lines as Line[], [desk.pay('cash', due)], { as: 'cashier' });
  }
  // The list price of 9000 plus 10% tax is 9900, so the first booking is at full price and the
  // second is 900 short.
  for (const price of [9900, 9000]) {
    const slot = { customer_name: 'Ada', starts_at: `${today()}T10:00:00`, product_id: cut.id, price };
    await charge('appointment', await shop.call('appointments.save', slot, as), 'charge');
  }
  const job = await shop.call('repair.create', { customer_id, device_type: 'Phone', complaint: 'Broken' });
  for (const unit_price of [90_000, 1000])
    await shop.call('repair.addPart', { job_id: job.id, product_id: phone.id, quantity: 1, unit_price }, as);
  await shop.call('repair.setStatus', { id: job.id, status: 'ready' });
  await charge('repair_job', job.id, 'balance');
  const suit = { garment_name: 'Suit', service_id, quantity: 2 };
  // Two suits at 100 instead of 5000 are 2 × 4900 = 9800 below the list; the first line is at full
  // price.
  const items = [suit, { ...suit, unit_price: 100 }];
  const ticket = await shop.call('laundry.create', { customer_id, items, discount: 300 }, as);
  // Raised after the ticket was written. The report has to keep 5000; with 6000 the second line
  // would be 11,800 short, and the first would appear too.
  await shop.call('laundry.saveService', { id: service_id, name: 'Dry clean', price: 6000 });
  await shop.call('laundry.setStatus', { id: ticket.id, status: 'ready' });
  await charge('laundry_ticket', ticket.id, 'balance');

  const { report } = await shop.call('cash.currentShift', undefined, { as: 'cashier' });
  const given_by = 'Musa Manager';
  // The array must match in length, so the lines at full price have to be absent. The largest
  // amount comes first.
  expect(report?.belowShelf).toMatchObject([
    { name: 'Phone', quantity: 1, unit_price: 1000, shelf_price: 90_000, given_by, amount: 89_000 },
    { name: 'Suit — Dry clean', quantity: 2, unit_price: 100, shelf_price: 5000, given_by, amount: 9800 },
    { name: 'Haircut', quantity: 1, unit_price: 9000, shelf_price: 9900, given_by, amount: 900 },
  ]);
  // The amount is the ticket's discount of 300 alone; what was lost through lower prices isn't
  // counted a second time here.
  expect(report?.givenAway).toEqual([{ name: given_by, lines: 2, amount: 300, comps: 0, unexplained: 0 }]);
});
