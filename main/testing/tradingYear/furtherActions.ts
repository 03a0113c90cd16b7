/*
 * Supplies trading actions that undo, correct or partly complete things, such as refunds,
 * cancellations and short deliveries, along with a few fresh entries of uneven amounts. The
 * prepare step sets up a foreign currency and payroll rules that the later actions can meet. An
 * action usually picks a fitting record with any, draws its amounts with int and sends them
 * through shop.call. Actions hand nothing to each other directly: what one leaves in the shop's
 * database is what another finds, so some can succeed just after others have run.
 */
import { buyerOf } from '../buyer.ts';
import { GOODS } from '../convergence/actions/catalogue.ts';
import type { DomainActions } from '../convergence/computer.ts';
import { today } from '../today.ts';

/**
 * Picks table orders that are still running: no sale is tied to them and their status is none of
 * the four end states. Splitting and cancelling share this condition, so both choose from the same
 * set of orders.
 */
const OPEN_TABLES = `sale_id IS NULL AND status NOT IN ('paid', 'closed', 'cancelled', 'merged')`;

/** Changes of mind, corrections and awkward amounts in every domain. */
export const furtherActions: DomainActions = {
  prepare: async ({ shop }) => {
    const euro = { code: 'EUR', symbol: '€', rate: 1.25 };
    await shop.call('settings.update', { currencies: { enabled: true, list: [euro] } });
    // Rates are fractions, so 0.08 means 8 percent. The one band has no upper limit, so its rate
    // of 0.1 holds however high the pay is.
    const rules = {
      bands: [{ up_to: null, rate: 0.1 }],
      pension: { employee: 0.08, employer: 0.1 },
      housing_fund: { employee: 0.025 },
      health: { employee: 0.05, employer: 0.07 },
    };
    await shop.call('hr.saveSettings', { country: 'CUSTOM' });
    await shop.call('hr.saveSettings', { rules });
  },
  actions: {
    'add goods of awkward prices': ({ till, unique, int }) =>
      till.product({
        name: unique('Odd'),
        cost_price: int(1, 999),
        selling_price: int(1, 1999),
        opening_stock: int(1, 4000) / 7,
      }),
    'sell a set for euros': async ({ shop, till, any, unique, int }) => {
      const first = any('products', GOODS);
      // The second pick excludes the id of the first, so the set has two different components and
      // bundle_items does not list one product twice.
      const components = [first, any('products', `${GOODS} AND id <> ${first.id}`)];
      // The cost is worked out from the 2 pieces of each component: cost prices of 300 and 450
      // give 2 × 300 + 2 × 450 = 1500. The factor in the sum and the quantity in bundle_items must
      // change together.
      const set = await till.product({
        name: unique('Set'),
        product_type: 'bundle',
        cost_price: components.reduce((sum, { cost_price }) => sum + 2 * cost_price, 0),
        opening_stock: 0,
        bundle_items: components.map(({ id }) => ({ component_product_id: id, quantity: 2 })),
      });
      // The payment is the same whatever the set costs: an amount of 1 beside 2000 in foreign
      // money, in the currency that prepare has enabled.
      const euros = till.pay('cash', 1, { currency: 'EUR', foreign_amount: 2000 });
      const sold = await till.sell([till.line(set, 2)], [euros]);
      if (int(0, 1)) await till.refund(sold, [1]);
      // Deleting comes last because the sale and the refund still need the set. It leaves a
      // deleted product that has a sale in its history.
      await shop.call('products.delete', { id: set.id });
    },
    'buy with freight and tax, and pay for the order': async ({ shop, any, int }) => {
      const buyer = buyerOf(shop);
      // Each line draws its own product, so both may name the same one. The quantity starts at 3
      // because up to 3 pieces are received below, and the tax rate comes out as 0, 7.5 or 15.
      const lines = [1, 2].map(() => ({
        product_id: any('products', GOODS).id,
        quantity: int(3, 20),
        unit_cost: int(1, 999),
        tax_rate: int(0, 2) * 7.5,
      }));
      const place = { supplier_id: any('suppliers').id, warehouse_id: shop.warehouseId };
      const order = await buyer.order(lines, place);
      // Takes in 2 of the first line and 3 of the second. With at least 3 ordered, the first line
      // stays short by one or more, while the second is complete just when exactly 3 were ordered.
      await buyer.receive(order, [2, 3], { extra_costs: int(0, 99) });
      const { id: purchase_order_id, supplier_id } = order;
      await shop.call('purchasing.pay', { supplier_id, purchase_order_id, amount: 1 });
      // Returns less than was received on either line: 1 of 2 and 0.5 of 3, which leaves 1 and
      // 2.5. The half piece brings a fractional quantity into the stock.
      await buyer.sendBack(order, [1, 0.5]);
    },
    'issue material for a bespoke order and take some back': async ({ shop, any }) => {
      const order_id = any('atelier_orders', `status = 'open'`).id;
      const material = { order_id, product_id: any('products', GOODS).id };
      // Both calls share the order and the product, so the return belongs to what was just issued:
      // 2 out and 1 back leaves 1 used on the order.
      await shop.call('atelier.issueMaterial', { ...material, quantity: 2 });
      await shop.call('atelier.issueMaterial', { ...material, quantity: 1, return: true });
    },
    'give points away': ({ shop, any, int }) =>
      shop.call('customers.adjustPoints', {
        customer_id: any('customers', 'is_walk_in = 0').id,
        points: int(1, 20),
        note: 'Sorry',
      }),
    'decide on a request for money': async ({ shop, any, int }) => {
      const { id } = any('expense_requisitions', `status = 'submitted'`);
      // Draws 0, 1 or 2 and refuses on 0, so about two requests in three are approved. Just those
      // go on to become an expense.
      const approve = int(0, 2) > 0;
      await shop.call('requisitions.decide', { id, approve, note: 'Seen' }, { as: 'manager' });
      if (approve) await shop.call('requisitions.toExpense', { id });
    },
    'correct an expense': ({ shop, any, int }) => {
      const { id, category_id } = any('expenses', 'category_id IS NOT NULL');
      // Sending the id changes the existing expense. Today goes along as its date, whereas the
      // correction in lateActions keeps the day the expense already had.
      return shop.call('expenses.save', {
        id,
        category_id: category_id!,
        amount: int(1, 9999),
        expense_date: today(),
      });
    },
    'fuel a machine from the drawer': ({ shop, any, int }) =>
      shop.call('equipment.fuel', {
        asset_id: any('fixed_assets', `status = 'active'`).id,
        litres: 2.5,
        cost: int(1, 99),
        paid_from: 'cash',
      }),
    'lend to staff from the drawer': ({ shop, any, int }) =>
      shop.call('workforce.addAdjustment', {
        user_id: any('worker_profiles').user_id,
        kind: 'loan',
        amount: int(1, 99),
        installment: 50,
        paid_from: 'cash',
      }),
    'take a loan back into the drawer': ({ shop, any }) =>
      shop.call('workforce.recordRepayment', {
        id: any('payroll_adjustments', `kind = 'loan' AND recovered < amount`).id,
        amount: 1,
        paid_into: 'cash',
      }),
    'cancel a gift card': ({ shop, any }) =>
      shop.call('giftcards.void', { id: any('gift_cards', `status = 'active'`).id, reason: 'Lost' }),
    'cancel a membership': ({ shop, any }) =>
      shop.call('gym.cancel', { id: any('gym_memberships', `status = 'active'`).id, reason: 'Moved away' }),
    'cancel a prescription': ({ shop, any }) =>
      shop.call('pharmacy.cancelOrder', { id: any('dispense_orders', `status = 'awaiting_payment'`).id }),
    'cancel a batch': ({ shop, any }) =>
      shop.call('production.cancel', {
        id: any('production_batches', `status NOT IN ('completed', 'cancelled')`).id,
        reason: 'No orders',
      }),
    'take a part off a repair': ({ shop, till, any }) => {
      const { id } = any('repair_jobs', `status = 'received' AND parts_total > 0`);
      // The job was chosen with parts_total above 0, so a part is expected here; MIN(id) would
      // give null for a job without any. The lowest id makes the choice repeatable.
      const part_id = till.value('SELECT MIN(id) FROM repair_job_parts WHERE job_id = ?', id);
      return shop.call('repair.removePart', { part_id });
    },
    'split a table’s bill': async ({ shop, any }) => {
      const { id } = any('restaurant_orders', OPEN_TABLES);
      const { items } = await shop.call('restaurant.getOrder', { id });
      // Moves half of one piece of the first item to a bill of its own, so the split has to cope
      // with a fractional quantity.
      const half = { item_id: items[0]!.id, quantity: 0.5 };
      await shop.call('restaurant.splitOrder', { order_id: id, bills: [{ items: [half] }] });
    },
    'cancel a table’s order': ({ shop, any }) =>
      shop.call('restaurant.setStatus', {
        order_id: any('restaurant_orders', OPEN_TABLES).id,
        status: 'cancelled',
      }),
    'void a cheque': async ({ shop, any }) => {
      const { id } = any('cheques', `direction = 'issued' AND status = 'pending'`);
      // The approval has to come first, because the void carries the id of the person who gave it.
      const approver = await shop.call('auth.authorize', { permission: 'cheque.void', pin: '1111' });
      await shop.call('cheques.void', { id, reason: 'Torn', authorized_by: approver.id });
    },
    'send stock to a shop floor, where some is missing': async ({ shop, any }) => {
      const product_id = any('products', GOODS).id;
      const from_warehouse_id = any('warehouses', `purpose = 'store'`).id;
      const stock = {
        product_id,
        warehouse_id: from_warehouse_id,
        quantity: 5,
        reason: 'adjustment',
      } as const;
      // Adjusts the store by the same 5 pieces that are issued next, so the transfer does not hang
      // on what earlier trading left there.
      await shop.call('inventory.adjust', stock);
      const { id, items } = await shop.call('stockIssues.save', {
        purpose: 'sales',
        from_warehouse_id,
        to_warehouse_id: shop.warehouseId,
        items: [{ product_id, quantity: 5 }],
      });
      await shop.call('stockIssues.issue', { id });
      // Of the 5 pieces issued 4 arrive, so 1 is missing. The item id comes from the saved
      // document, which must be issued before it can be received.
      await shop.call('stockIssues.receive', { id, lines: [{ item_id: items[0]!.id, quantity: 4 }] });
    },
    'post an entry by hand': ({ shop, int }) => {
      // One draw serves both sides, so the entry balances whatever comes up: 700 is debited to
      // 1010 and credited to 3000.
      const amount = int(1, 9999);
      const lines = [
        { account: '1010', debit: amount },
        { account: '3000', credit: amount },
      ];
      return shop.call('accounting.postManual', { memo: 'Capital', lines });
    },
  },
};
