/*
 * Fills the workshop with sample orders by calling the atelier services, with only two direct
 * updates to set dates. The inner `order` function creates an order, dates it back and scans it
 * through its stages; the record it returns then feeds the fittings, the material issue, the
 * handovers and the alteration. The wedding party comes last, as a group with three members. A
 * client's index picks both the person and the order date, and indexes run up to 14, so `clients`
 * needs at least 15 entries.
 */
import { addDays } from '../../../../shared/days.ts';
import { updateRow } from '../../../db/rows.ts';
import { createAlteration } from '../../atelier/alterations.ts';
import { bookFitting, recordFitting } from '../../atelier/fittings.ts';
import { addGroupMember, createGroup } from '../../atelier/groups.ts';
import { deliverOrder } from '../../atelier/handover.ts';
import type { AtelierOrder } from '../../atelier/records.ts';
import { issueMaterial, scanStage } from '../../atelier/stages.ts';
import { createOrder, type OrderInput } from '../../atelier/takeOrder.ts';
import { today } from '../../settings/clock.ts';
import { inThePast } from '../past.ts';
import type { MeasuredClient } from './clients.ts';
import { dayAt, type House } from './house.ts';
import type { Fabric, Materials } from './materials.ts';
import type { Staff } from './staff.ts';

type Move = readonly [stage: string, workerId: number];

const OWN_LACE = {
  fabric_source: 'customer',
  customer_fabric_desc: 'Client’s own lace',
  customer_fabric_colour: 'Gold',
  customer_fabric_qty: 5,
} as const;

/** Orders at every stage of the workshop, each with half of its price paid, and a wedding party. */
export function seedOrders(
  house: House,
  staff: Staff,
  materials: Materials,
  clients: readonly MeasuredClient[],
): void {
  const { ctx, money, methods } = house;

  // A `fabric` of null means the client brings the cloth. `dueIn` counts days from today and may
  // be negative, and an empty `moves` leaves the order at the stage where createOrder put it.
  function order(
    client: number,
    garment_type: string,
    price: number,
    fabric: Fabric | null,
    dueIn: number,
    moves: readonly Move[],
    extras: Pick<OrderInput, 'occasion' | 'priority'> = {},
  ): AtelierOrder {
    const cloth = fabric
      ? ({
          fabric_source: 'in_house',
          fabric_product_id: materials[fabric],
          fabric_qty: 4,
          lining: 'Polyester',
        } as const)
      : OWN_LACE;
    // The index spreads the order dates out: client 0 gets an offset of -20 days, client 11 one of
    // -9.
    const orderDate = dayAt(client - 20, 10);
    // Wrapped in a function because inThePast must note the highest row ids before the order is
    // written. The estimated cost is 45% of the price with house fabric and 30% with the client's
    // own: 850,000 gives 382,500, and 120,000 gives 36,000.
    const take = () =>
      createOrder(ctx, {
        ...clients[client]!,
        ...extras,
        designer_id: staff.designer,
        sales_rep_id: staff.salesRep,
        expected_at: dayAt(dueIn),
        lines: [
          {
            garment_type,
            unit_price: money(price),
            estimated_cost: money(price * (fabric ? 0.45 : 0.3)),
            ...cloth,
          },
        ],
        payments: [
          { payment_method_id: client % 3 === 0 ? methods.card : methods.cash, amount: money(price / 2) },
        ],
        without_shift: true,
      }).order;
    const taken = inThePast(ctx, orderDate, take);
    // inThePast does not cover atelier_orders, so the order's own date is set here. The stage
    // scans that follow run outside it and are not dated back.
    updateRow(ctx, 'atelier_orders', taken.id, { order_date: orderDate });
    for (const [to_stage, worker_id] of moves) scanStage(ctx, { code: taken.order_no, to_stage, worker_id });
    return taken;
  }
  const fitting = ({ id }: AtelierOrder, days: number, hour: number) =>
    bookFitting(ctx, { order_id: id, scheduled_at: dayAt(days, hour), staff_user_id: staff.designer });
  // The balance is read from the record made when the order was taken. A payment added between the
  // two would leave it out of date.
  const handOver = ({ id, balance_due }: AtelierOrder, payment_method_id: number) =>
    deliverOrder(ctx, {
      order_id: id,
      payments: [{ payment_method_id, amount: balance_due }],
      without_shift: true,
    });

  const measured: Move[] = [['measured', staff.designer]];
  // Each list extends the one before, so an order passes through the earlier stages in sequence,
  // with a worker named for each. `ready` instead goes there in a single scan.
  const cutting: Move[] = [...measured, ['cutting', staff.cutter]];
  const sewing: Move[] = [...cutting, ['sewing', staff.cutter]];
  const ready: Move[] = [['ready', staff.finisher]];

  const bridal = order(
    0,
    'Bridal gown',
    850_000,
    'frenchLace',
    12,
    [...sewing, ['embellishment', staff.firstTailor]],
    { occasion: 'Wedding', priority: 'express' },
  );
  issueMaterial(ctx, { order_id: bridal.id, product_id: materials.bodicePanel, quantity: 1 });
  for (const days of [2, 7]) fitting(bridal, days, 11);
  // Due two days ago but only at sewing, which makes it the overdue example.
  order(1, 'Agbada', 180_000, 'blueBrocade', -2, sewing, { occasion: 'Chieftaincy' });
  order(2, 'Gown', 120_000, null, 1, [...sewing, ['finishing', staff.secondTailor]], {
    occasion: 'Birthday',
  });
  // The fitting is booked for yesterday so that the next call can record it as done.
  const fitted = fitting(order(3, 'Iro & Buba', 90_000, 'coralAsoOke', 6, cutting), -1, 14);
  recordFitting(ctx, { id: fitted, status: 'done', adjustments: 'Take in the waist half an inch' });
  order(4, 'Suit', 250_000, 'navySuiting', 9, measured);
  order(5, 'Skirt & Blouse', 70_000, 'blueWaxPrint', 14, []);
  order(6, 'Senator', 65_000, 'poplin', 3, ready);

  const uncollected = order(7, 'Gown', 140_000, 'chiffon', -6, ready);
  ctx.db
    .prepare(`UPDATE order_status_history SET created_at = ? WHERE order_id = ? AND to_stage = 'ready'`)
    .run(dayAt(-18), uncollected.id);

  handOver(order(8, 'Kaftan', 55_000, 'orangeWaxPrint', -10, ready), methods.cash);
  const delivered = order(9, 'Gown', 160_000, 'ivoryLace', -4, ready, { occasion: 'Traditional wedding' });
  handOver(delivered, methods.card);
  createAlteration(ctx, {
    parent_order_id: delivered.id,
    expected_at: dayAt(2),
    lines: [{ garment_type: 'Gown', style_description: 'Let out the hem one inch', unit_price: money(5000) }],
    payments: [],
  });
  order(11, 'Shirt', 35_000, 'linen', 8, sewing);

  const group_id = createGroup(ctx, {
    name: 'Okonkwo & Adeyinka wedding',
    leader_customer_id: clients[0]!.customer_id,
    occasion: 'Wedding',
    event_date: addDays(today(ctx), 21),
    fabric_product_id: materials.emeraldAsoOke,
    fabric_per_member: 4,
    price_per_member: money(45_000),
  });
  // The price comes from the group, so only the amount paid is given: 20,000 is part of the
  // 45,000, and client 13 pays it in full.
  const member = (client: number, garment_type: string, paid: number) =>
    addGroupMember(ctx, {
      group_id,
      ...clients[client]!,
      garment_type,
      payments: [{ payment_method_id: methods.cash, amount: money(paid) }],
      without_shift: true,
    }).order;
  member(12, 'Agbada', 20_000);
  member(13, 'Iro & Buba', 45_000);
  scanStage(ctx, {
    code: member(14, 'Agbada', 20_000).order_no,
    to_stage: 'cutting',
    worker_id: staff.cutter,
  });
}
