/*
 * Charges a prepared order for a restricted medicine, which the till's `product` helper creates.
 */
import { tillOf } from '../till.ts';
import type { TradeCase } from './tradeCase.ts';

export const pharmacyCase: TradeCase = {
  kind: 'dispense',
  shop: { type: 'pharmacy' },
  part: 'charge',
  total: 2000,
  statuses: { paid: 'paid', reopened: 'awaiting_payment' },
  async create(shop, customer_id) {
    // The helper's usual price of 1000 applies, so two units make the `total` of 2000.
    const medicine = await tillOf(shop).product({ name: 'Codeine', is_restricted: true });
    const lines = [{ product_id: medicine.id, quantity: 2 }];
    return (
      await shop.call('pharmacy.prepare', {
        lines,
        customer_id,
        prescriber: 'Dr Eze',
        prescription_no: 'P-1',
      })
    ).id;
  },
  async reprice(shop) {
    const till = tillOf(shop);
    // `reprice` is told only the order's id, so the medicine is found by the name `create` gave
    // it.
    const id = till.value(`SELECT id FROM products WHERE name = 'Codeine'`);
    await till.product({ id, name: 'Codeine', is_restricted: true, selling_price: 1200 });
  },
  cancel: (shop, id) => shop.call('pharmacy.cancelOrder', { id }),
};
