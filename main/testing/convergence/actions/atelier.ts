/*
 * Takes bespoke orders, alterations and group orders, and carries them through scans, fittings,
 * handover and cancellation. Steps that work on an existing order draw it from atelier_orders
 * under the conditions below, while the handover makes a fresh order through takeOrder. Calls go
 * either straight to the shop or through atelierOf, which wraps the same shop.
 */
import { atelierOf } from '../../atelier.ts';
import type { Computer, DomainActions } from '../computer.ts';
import { GOODS } from './catalogue.ts';
import { NAMED_CUSTOMERS } from './customers.ts';
import { payForWork } from './sales.ts';

const OPEN = `status = 'open'`;
/**
 * Leaves out orders that are ready, so a scan is only tried where a stage still lies ahead.
 */
const IN_WORK = `${OPEN} AND stage <> 'ready'`;

/**
 * Serves as an action of its own and as the first step of the handover, which needs the returned
 * order for its id and order_no.
 */
async function takeOrder({ shop, till, any }: Computer) {
  const customer_id = any('customers', NAMED_CUSTOMERS).id;
  const gown = {
    garment_type: 'Gown',
    unit_price: 9000,
    fabric_product_id: any('products', GOODS).id,
    fabric_qty: 1,
  };
  // The gown, the line with fabric, stands second, and the scan past the cut asks for order_no
  // followed by -2. Keep the two in step when lines are added or moved.
  return atelierOf(shop).order({
    customer_id,
    measurement_version_id: till.value('SELECT MAX(id) FROM measurement_versions'),
    designer_id: any('users').id,
    lines: [{ garment_type: 'Gele', unit_price: 1000 }, gown],
    fittings: ['2031-05-04T10:00:00.000Z'],
    payments: [till.pay('cash', 2000)],
  });
}

export const atelierActions: DomainActions = {
  modules: ['atelier'],
  actions: {
    'take a bespoke order': takeOrder,
    'scan a garment past the cut': ({ shop, any }) =>
      shop.call('atelier.scan', {
        code: `${any('atelier_orders', `${IN_WORK} AND order_type = 'bespoke'`).order_no}-2`,
        to_stage: 'sewing',
        worker_id: any('users').id,
        photo_path: 'progress.png',
      }),
    'scan an order': ({ shop, any }) => atelierOf(shop).scan(any('atelier_orders', IN_WORK).order_no),
    'record a fitting': async ({ shop, any }) => {
      // An order qualifies only if it is open and has at least one booked fitting, so the list
      // read next is not empty.
      const booked = `${OPEN} AND id IN (SELECT order_id FROM atelier_fittings WHERE status = 'booked')`;
      const { fittings } = await shop.call('atelier.order', { id: any('atelier_orders', booked).id });
      return shop.call('atelier.recordFitting', { id: fittings[0]!.id, status: 'done' });
    },
    'hand a bespoke order over': async (computer) => {
      // A new order is used so that its state is known: it is scanned to ready, then prepared for
      // handover, then paid. By its lines it comes to 10000, of which 2000 is paid at once, before
      // the delivery fee of 300 joins.
      const { order } = await takeOrder(computer);
      await atelierOf(computer.shop).scan(order.order_no, 'ready');
      const delivery = { address: '4 Marina', fee: 300 };
      await computer.shop.call('atelier.prepareHandover', { order_id: order.id, delivery });
      return payForWork(computer, { kind: 'atelier_order', id: order.id, part: 'balance' });
    },
    'cancel a bespoke order': ({ shop, any }) =>
      shop.call('atelier.cancel', {
        order_id: any('atelier_orders', OPEN).id,
        reason: 'Not wanted',
        refund_as: 'store_credit',
      }),
    'take an alteration': ({ shop, any }) =>
      shop.call('atelier.alteration', {
        parent_order_id: any('atelier_orders').id,
        lines: [{ garment_type: 'Hem', unit_price: 800 }],
      }),
    'start a group order': ({ shop, any, unique }) =>
      shop.call('atelier.createGroup', {
        name: unique('Wedding'),
        leader_customer_id: any('customers', NAMED_CUSTOMERS).id,
        price_per_member: 5000,
      }),
    'add a guest to a group': ({ shop, any }) =>
      shop.call('atelier.addGroupMember', {
        group_id: any('atelier_groups').id,
        customer_id: any('customers', NAMED_CUSTOMERS).id,
        garment_type: 'Kaftan',
      }),
  },
};
