/*
 * Moves on, changes or calls off work that other actions have begun, from deliveries and quotes to
 * repairs, classes, restaurant bills and gift cards. A step draws a row that is still open by one
 * of the conditions below, picks a change at random and sends it with the row's id. Changes of a
 * single thing matter most where two computers may edit the same record. A few steps begin
 * something themselves, such as a full count or a drafted order, which leaves later draws a row to
 * find.
 */
import { BOOKING_STATUSES } from '../../../../shared/gym/gym.ts';
import { LAUNDRY_STEPS } from '../../../../shared/laundry/stages.ts';
import { PROJECT_STATUSES } from '../../../../shared/projects/projects.ts';
import { REPAIR_FLOW } from '../../../../shared/repair/jobs.ts';
import { DELIVERY_MOVES, type DeliveryStatus } from '../../../../shared/sales/deliveries.ts';
import type { Computer, DomainActions } from '../computer.ts';
import { GOODS } from './catalogue.ts';
import { NAMED_CUSTOMERS } from './customers.ts';
import { gymActions } from './gym.ts';
import { payForWork } from './sales.ts';

/**
 * Draws an index from 0 to the last one, so a list of three uses int(0, 2). The list must not be
 * empty: the ! only satisfies the type checker.
 */
const oneOf = <T>({ int }: Computer, values: readonly T[]): T => values[int(0, values.length - 1)]!;
/**
 * Months 1 to 9 get their zero from the text and days run from 10 to 19, so each result is a real
 * date.
 */
const someDay = ({ int }: Computer) => `2031-0${int(1, 9)}-1${int(0, 9)}`;

const OPEN_LAUNDRY = `status NOT IN ('cancelled', 'delivered', 'collected')`;
const OPEN_REPAIR = `status NOT IN ('cancelled', 'collected')`;
const OPEN_QUOTE = `status IN ('draft', 'sent')`;
/**
 * Where a deposit is paid, balance_due > 900 is added: the deposit is 1 to 900, so something
 * always stays owing.
 */
const OPEN_ORDER = `status = 'open'`;
/**
 * Covers both states between which a membership is paused and resumed.
 */
const RUNNING = `status IN ('active', 'frozen')`;
const OPEN_PREORDER = `status NOT IN ('collected', 'cancelled')`;
/**
 * A bill counts as open only while no sale has been made of it, whatever its status says.
 */
const OPEN_BILL = `sale_id IS NULL AND status NOT IN ('closed', 'cancelled', 'merged')`;
const VALID_CARD = `status <> 'void'`;

/** What people do with work that others have begun: they move it on, change one thing of it, or call it off. */
export const laterSteps: DomainActions = {
  modules: ['delivery', 'promotions'],
  actions: {
    'have goods delivered': ({ shop, any, unique }) =>
      shop.call('deliveries.create', {
        sale_id: any('sales', `status = 'completed'`).id,
        contact_name: 'Ann',
        address: unique('Street '),
      }),
    'have some goods of a sale delivered first, and the rest another day': async ({ shop, any, int }) => {
      const { id: sale_id } = any('sales', `status = 'completed'`);
      const { to_deliver } = await shop.call('sales.get', { id: sale_id });
      // Takes at most the first line still to be delivered, whole or halved: 3 become 3 or 1.5. An
      // empty list stays empty.
      const goods = to_deliver.slice(0, 1).map((one) => ({ ...one, quantity: one.quantity / int(1, 2) }));
      await shop.call('deliveries.create', { sale_id, contact_name: 'Ann', address: 'Street 1', goods });
    },
    'move a delivery on': (computer) => {
      // Only these statuses are drawn, as the next line needs a move that leads on from the
      // present one.
      const { id, status } = computer.any('deliveries', `status IN ('pending', 'out', 'failed')`);
      const next = oneOf(computer, DELIVERY_MOVES[status as DeliveryStatus]);
      return computer.shop.call('deliveries.setStatus', { id, status: next });
    },
    'give a customer more time to pay': (computer) =>
      computer.shop.call('sales.setDueDate', {
        id: computer.any('sales', `balance_due > 0 AND status <> 'voided'`).id,
        due_date: someDay(computer),
      }),
    'change one thing about a customer': (computer) => {
      const { any, shop, unique, int } = computer;
      const { id, name, phone, notes, credit_limit } = any('customers', NAMED_CUSTOMERS);
      // All three entries are built before one is picked, so unique() and int() are called each
      // time, even for changes that are not used.
      const change = oneOf(computer, [
        { phone: unique('555 ') },
        { notes: unique('Note') },
        { credit_limit: int(10, 90) * 100_000 },
      ]);
      // Fields are sent back as read, and the change comes last to override just one of them.
      return shop.call('customers.save', { id, name, phone, notes, credit_limit, ...change });
    },
    'plan a promotion': ({ shop, unique, int }) =>
      shop.call('promotions.save', {
        name: unique('Promotion'),
        kind: 'percentage',
        value: int(1, 20),
        is_active: false,
      }),
    'change a quote': ({ shop, any, int }) => {
      const { id, customer_id } = any('invoices', OPEN_QUOTE);
      // Sends a single new line under the quote's own id, so the quote is edited and no second one
      // is written.
      const lines = [{ product_id: any('products', GOODS).id, quantity: int(1, 5) }];
      return shop.call('invoices.save', { id, customer_id: customer_id!, lines });
    },
    'sell a quote': async ({ shop, till, any }) => {
      const { id, customer_id, total } = any('invoices', OPEN_QUOTE);
      const { lines } = await shop.call('invoices.toCart', { id });
      // Pays the total stored on the quote, and invoice_id ties the sale to it.
      await till.sell(lines, [till.pay('cash', total)], { customer_id, invoice_id: id });
    },
    'cancel a quote': ({ shop, any }) =>
      shop.call('invoices.cancel', { id: any('invoices', OPEN_QUOTE).id, reason: 'Too dear' }),

    'start to count a warehouse': ({ shop }) =>
      shop.call('inventory.startCount', { kind: 'full', warehouse_id: shop.warehouseId }),
    'count a shelf of it': async ({ shop, any, int }) => {
      // Needs a count that is still open, such as the full one started by the step above.
      const { id: count_id } = any('stock_counts', `status = 'open'`);
      const { items } = await shop.call('inventory.getCount', { id: count_id });
      const line = items[int(0, items.length - 1)]!;
      // Saves one line only and leaves the count open, so other steps can go on filling it.
      const counted = [{ id: line.id, counted_quantity: int(0, 90) }];
      await shop.call('inventory.saveCountItems', { count_id, items: counted });
    },
    'change a drafted order of goods': async ({ shop, any, int }) => {
      const { id, supplier_id } = any('purchase_orders', `status = 'draft'`);
      // Called twice below, so each line draws its own product and quantity; both may land on the
      // same product.
      const line = () => ({ product_id: any('products', GOODS).id, quantity: int(5, 30), unit_cost: 500 });
      await shop.call('purchasing.save', { id, supplier_id, items: [line(), line()] });
    },
    'draft an order of goods': async ({ shop, any, int }) => {
      const line = () => ({ product_id: any('products', GOODS).id, quantity: int(5, 30), unit_cost: 500 });
      const to = { supplier_id: any('suppliers').id, warehouse_id: shop.warehouseId };
      await shop.call('purchasing.save', { ...to, items: [line(), line()] });
    },

    'move laundry on': (computer) =>
      computer.shop.call('laundry.setStatus', {
        id: computer.any('laundry_tickets', OPEN_LAUNDRY).id,
        status: oneOf(computer, ['sorting', ...LAUNDRY_STEPS, 'ready'] as const),
      }),
    'change the terms of laundry': (computer) => {
      const { id } = computer.any('laundry_tickets', OPEN_LAUNDRY);
      // Only the id and the picked change are sent, without the ticket's other fields.
      const change = oneOf(computer, [
        { special_instructions: computer.unique('Softly') },
        { discount: computer.int(1, 9) },
        { express: true },
      ]);
      return computer.shop.call('laundry.update', { id, ...change });
    },
    'move a repair on': (computer) =>
      computer.shop.call('repair.setStatus', {
        id: computer.any('repair_jobs', OPEN_REPAIR).id,
        status: oneOf(computer, REPAIR_FLOW),
      }),
    'write down something about a repair': (computer) => {
      const { id } = computer.any('repair_jobs', OPEN_REPAIR);
      // Drawing a user happens even when another entry is picked, since the whole list is built
      // first.
      const change = oneOf(computer, [
        { diagnosis: computer.unique('Broken') },
        { technician_id: computer.any('users').id },
        { labour_charge: computer.int(1, 90) * 100 },
      ]);
      return computer.shop.call('repair.update', { id, ...change });
    },
    'take a part out of a repair': ({ shop, any, till }) => {
      // The subquery keeps to open repairs that have at least one part, so the lookup below finds
      // something.
      const { id } = any('repair_jobs', `${OPEN_REPAIR} AND id IN (SELECT job_id FROM repair_job_parts)`);
      // Takes the part with the highest id on this job.
      const part_id = till.value('SELECT MAX(id) FROM repair_job_parts WHERE job_id = ?', id);
      return shop.call('repair.removePart', { part_id });
    },

    'pause a membership or go on with it': ({ shop, any }) => {
      const { id, status } = any('gym_memberships', RUNNING);
      // The status chooses the call: active is frozen, and frozen, the only other one in RUNNING,
      // is unfrozen.
      return shop.call(status === 'active' ? 'gym.freeze' : 'gym.unfreeze', { id });
    },
    'renew a membership early': ({ shop, any }) =>
      shop.call('gym.startRenewal', { customer_id: any('gym_memberships', `status = 'active'`).customer_id }),
    'note who came to a class': async (computer) => {
      const booked = 'id IN (SELECT class_id FROM gym_class_bookings)';
      // If no class has a booking yet, one is scheduled and booked first, so that the draw below
      // has a row.
      if (!computer.till.value(`SELECT 1 FROM gym_classes WHERE ${booked}`))
        await gymActions.actions['schedule a class and book a member']!(computer);
      const { id } = computer.any('gym_classes', booked);
      // Of several bookings for the class, the one with the highest id gets the new status.
      const booking = computer.till.value('SELECT MAX(id) FROM gym_class_bookings WHERE class_id = ?', id);
      await computer.shop.call('gym.setBooking', { id: booking, status: oneOf(computer, BOOKING_STATUSES) });
    },
    'cancel a prescription': ({ shop, any }) =>
      shop.call('pharmacy.cancelOrder', {
        id: any('dispense_orders', `status = 'awaiting_payment'`).id,
        reason: 'Not wanted',
      }),

    'move a project on': (computer) =>
      computer.shop.call('projects.setStatus', {
        id: computer.any('projects').id,
        status: oneOf(computer, PROJECT_STATUSES),
      }),
    'change one thing about a project': (computer) => {
      const { id, name, budget, due_on } = computer.any('projects');
      const change = oneOf(computer, [
        { name: computer.unique('Project') },
        { budget: computer.int(1, 90) * 1000 },
        { due_on: someDay(computer) },
      ]);
      // Name, budget and due date go along unchanged except for the one that change overrides.
      return computer.shop.call('projects.save', { id, name, budget, due_on, ...change });
    },

    'change one thing about a bespoke order': (computer) => {
      const { id } = computer.any('atelier_orders', OPEN_ORDER);
      // Either the notes or the event date changes; the update names no other field of the order.
      const change = oneOf(computer, [{ notes: computer.unique('Lace') }, { event_date: someDay(computer) }]);
      return computer.shop.call('atelier.updateOrder', { id, ...change });
    },
    'pay towards a bespoke order': (computer) =>
      payForWork(computer, {
        kind: 'atelier_order',
        id: computer.any('atelier_orders', `${OPEN_ORDER} AND balance_due > 900`).id,
        part: 'deposit',
        amount: computer.int(1, 900),
      }),
    'use more cloth for a bespoke order': ({ shop, any, int }) =>
      shop.call('atelier.issueMaterial', {
        order_id: any('atelier_orders', OPEN_ORDER).id,
        product_id: any('products', GOODS).id,
        quantity: int(1, 4),
      }),
    'settle what was sent back': ({ shop, any, int }) =>
      shop.call('production.resolveRework', {
        id: any('rework_log', `status = 'open'`).id,
        outcome: int(0, 1) ? 'fixed' : 'scrapped',
      }),
    'cancel a batch': ({ shop, any }) =>
      shop.call('production.cancel', {
        id: any('production_batches', `status IN ('planned', 'cutting')`).id,
        reason: 'No cloth',
      }),
    'put right how many pieces somebody made': ({ shop, any }) => {
      // Takes finished tasks that no payroll run has picked up yet. More than 1 piece is required
      // because one is taken off: 2 become 1, and the number stays above zero.
      const { id, pieces } = any('worker_tasks', `status = 'done' AND payroll_run_id IS NULL AND pieces > 1`);
      return shop.call('workforce.correctTask', { id, pieces: pieces - 1 });
    },
    'change a pre-order': ({ shop, any, int, unique }) => {
      const { id, product_id, variant_id } = any('preorders', OPEN_PREORDER);
      const wishes = { quantity: int(1, 4), notes: unique('Candles') };
      // Product and variant stay as they were; only the quantity and the notes are new.
      return shop.call('rtw.changePreorder', { id, product_id, variant_id, ...wishes });
    },
    'call a pre-order off': ({ shop, any, till }) => {
      const { id, customer_id } = any('preorders', OPEN_PREORDER);
      // A customer who was deleted gets no credit.
      const isGone = till.value('SELECT deleted_at IS NOT NULL FROM customers WHERE id = ?', customer_id);
      // The query yields 1 for a deleted customer and 0 for one who is still there, so it serves
      // directly as the test.
      const refund_as = isGone ? 'none' : 'store_credit';
      return shop.call('rtw.cancelPreorder', { id, reason: 'Too late', refund_as });
    },

    'bring guests more': async ({ shop, any, int }) => {
      const { id: order_id } = any('restaurant_orders', OPEN_BILL);
      const items = [{ product_id: any('products', GOODS).id, quantity: int(1, 3) }];
      await shop.call('restaurant.addItems', { order_id, items });
      // The dishes must be on the order before it goes to the kitchen. On a 0 they stay unsent, so
      // both states occur.
      if (int(0, 1)) await shop.call('restaurant.sendToKitchen', { order_id });
    },
    'change a dish or call it off': async ({ shop, any, int }) => {
      // Keeps to bills with at least one dish that has not been cancelled.
      const dishes = `SELECT order_id FROM restaurant_order_items WHERE status <> 'cancelled'`;
      const { id } = any('restaurant_orders', `${OPEN_BILL} AND id IN (${dishes})`);
      const { items } = await shop.call('restaurant.getOrder', { id });
      const dish = items[int(0, items.length - 1)]!;
      // Half the draws set a quantity of 1 to 4. The other half cancel the dish, and a second draw
      // says whether it had already been made.
      const change = int(0, 1) ? { quantity: int(1, 4) } : { cancel: true, made: int(0, 1) === 1 };
      await shop.call('restaurant.updateItem', { item_id: dish.id, ...change });
    },
    'take guests to another table': ({ shop, any }) =>
      shop.call('restaurant.transferTable', {
        order_id: any('restaurant_orders', OPEN_BILL).id,
        to_table_id: any('restaurant_tables').id,
      }),
    'put guests together': ({ shop, any }) => {
      const target_order_id = any('restaurant_orders', OPEN_BILL).id;
      // Leaves out the bill drawn first, as a bill cannot be merged into itself. With only one
      // open bill, no row fits.
      const { id } = any('restaurant_orders', `${OPEN_BILL} AND id <> ${target_order_id}`);
      return shop.call('restaurant.mergeTables', { target_order_id, source_order_ids: [id] });
    },
    'give a guest a bill of their own': async ({ shop, any }) => {
      const dishes = `SELECT order_id FROM restaurant_order_items WHERE status <> 'cancelled'`;
      const { id: order_id } = any('restaurant_orders', `${OPEN_BILL} AND id IN (${dishes})`);
      const { items } = await shop.call('restaurant.getOrder', { id: order_id });
      // Takes the first dish that is not cancelled; the condition on the bill is what lets the
      // next line use dish with a !.
      const [dish] = items.filter(({ status }) => status !== 'cancelled');
      // Half of the dish moves to the new bill and half stays: of 2, 1 moves, and of 3, 1.5.
      const bills = [{ items: [{ item_id: dish!.id, quantity: dish!.quantity / 2 }] }];
      await shop.call('restaurant.splitOrder', { order_id, bills });
    },
    'serve guests': ({ shop, any }) =>
      shop.call('restaurant.setStatus', {
        order_id: any('restaurant_orders', OPEN_BILL).id,
        status: 'served',
      }),

    'sell a gift card or load it': ({ shop, any, int }) => {
      // One set of terms serves both calls below: 1000 to 9000, paid in cash or by bank. A
      // separate draw then decides between a new card and a top-up.
      const sold = { amount: int(1, 9) * 1000, paid: int(0, 1) ? 'cash' : 'bank' } as const;
      return int(0, 1)
        ? shop.call('giftcards.issue', sold)
        : shop.call('giftcards.topUp', { id: any('gift_cards', VALID_CARD).id, ...sold });
    },
    'take a gift card back for money': ({ shop, any, int }) =>
      shop.call('giftcards.void', {
        id: any('gift_cards', VALID_CARD).id,
        reason: 'Not wanted',
        paid_back: int(0, 1) ? 'cash' : 'bank',
      }),
    'add hours that nobody clocked': ({ shop, any, int }) => {
      const day = `2025-02-1${int(0, 9)}`;
      // The fixed digits make mornings of 07 to 09 and afternoons of 15 to 18, so clocking out
      // always follows clocking in, after 6 to 11 hours.
      const hours = { clock_in: `${day}T0${int(7, 9)}:00:00`, clock_out: `${day}T1${int(5, 8)}:00:00` };
      return shop.call('staff.correct', {
        user_id: any('worker_profiles').user_id,
        ...hours,
        note: 'Forgot',
      });
    },
    // Found or missing by about as much as somebody entered: the program asks, and is told at random.
    'enter a paper that may be older than the count': async ({ shop, any, int }) => {
      // The quantity is 1 to 9 either way: positive for goods found, negative for goods missing.
      const entered = {
        product_id: any('products', GOODS).id,
        warehouse_id: shop.warehouseId,
        quantity: int(0, 1) ? int(1, 9) : -int(1, 9),
        reason: 'adjustment',
      } as const;
      // Whether the paper dates from before the count is drawn apart from the sign, so all four
      // combinations can occur.
      await shop.call('inventory.adjust', { ...entered, before_count: int(0, 1) === 1 });
    },
  },
};
