/*
 * Generates gym, appointment and pharmacy rows from SQL fragments that are composed first and then
 * pasted into one script. The fragments share the row number `n`, from which member, dates, status
 * and sale are all computed. Past appointments and prescriptions point at the sale with their own
 * number, so those sales must be there already. Later statements correct the rows whose sale was
 * voided or refunded, which makes the order of the script significant.
 */
import type { Shop } from '../../../main/testing/shop.ts';
import { numbers, setNextNumber, timestampOf, UUID } from './sql.ts';

export const MEMBERS = 20_000;
/**
 * Appointments and prescriptions numbered above PAST, 50 of each, which carry no sale.
 */
export const UNPAID = 50;
const VISITS = 200_000;
const PAST = 100_000;

/**
 * Members with five months of memberships each, the last one running, and two months of their visits; three years of
 * appointments and of prescriptions with their register; and some unpaid ones of today.
 */
export default function addGymAndPharmacyRows({ db, branchId }: Shop): void {
  // Adds a remainder to the first customer that is not a walk-in, so the next 20,000 ids must be
  // customers too. The argument is pasted in front of `%` without brackets: a product such as `n *
  // 7919` works, a sum would be split by precedence.
  const member = (n: string) => `(SELECT MIN(id) FROM customers WHERE is_walk_in = 0) + ${n} % ${MEMBERS}`;
  const stamps = (at: string) => `${UUID}, ${at}, ${at}, 'synced', ${branchId}`;
  // Must list its columns in the order in which `stamps` gives the values.
  const STAMPS = 'uuid, created_at, updated_at, sync_status, branch_id';
  const at = timestampOf('n', PAST + UNPAID);
  const past = `n <= ${PAST}`;
  const day = (days: string) => `date('now', printf('%d days', ${days}))`;
  // Days from today to the end of a membership. Member 1 has n = 1, 20001 and so on to 80001,
  // which gives -119, -89, -59, -29 and 1; with a start 29 days before the end, the terms join
  // without gap or overlap. The `n - 1` keeps n = 20000 in the first round; without it that member
  // would be a month ahead and have no running term.
  const endsIn = `n % ${MEMBERS} % 30 - 30 * (4 - (n - 1) / ${MEMBERS})`;
  // Runs from almost 60 days ago up to now: n = 100,000 falls 30 days back.
  const visitAt = `strftime('%Y-%m-%dT%H:%M:%fZ', julianday('now') - 60.0 * (${VISITS} - n) / ${VISITS})`;
  const medicine = '(SELECT MIN(id) FROM products) + n * 31 % 2000';
  // The single plan is selected from `numbers(1)` because its stamps need an `n`. Appointments
  // lose an undone sale before `sale_items` is updated, so only live ones claim a line, the first
  // not fully returned. Dispense records are copied while their orders are still `paid` and keep
  // the sale id; only then are orders cancelled, and the records of cancelled orders voided.
  db.exec(`
    INSERT INTO gym_plans (id, name, duration_days, visit_limit, price, ${STAMPS})
    ${numbers(1)} SELECT 1, 'Monthly', 30, 30, 3000, ${stamps(at)} FROM numbers;

    INSERT INTO gym_memberships (membership_no, customer_id, plan_id, plan_name, visit_limit, starts_on, ends_on, price_paid, ${STAMPS})
    ${numbers(5 * MEMBERS)}
    SELECT printf('MEM-%06d', n), ${member('n')}, 1, 'Monthly', 30, ${day(`${endsIn} - 29`)}, ${day(endsIn)}, 3000, ${stamps(at)}
    FROM numbers;

    INSERT INTO gym_checkins (customer_id, checked_in_at, user_id, outcome, standing, ${STAMPS})
    ${numbers(VISITS)}
    SELECT ${member('n * 7919')}, ${visitAt}, 1, 'ok', 'active', ${stamps(visitAt)} FROM numbers;

    INSERT INTO appointments (appointment_no, customer_id, customer_name, service, staff_user_id, starts_at, status, price, sale_id, ${STAMPS})
    ${numbers(PAST + UNPAID)}
    SELECT printf('APT-%06d', n), ${member('n * 7919')}, 'Guest ' || n, 'Haircut', 1 + n % 3,
      iif(${past}, substr(${at}, 1, 19), date('now') || 'T10:00:00'), iif(${past}, 'done', 'booked'), 2500, iif(${past}, n, NULL), ${stamps(at)}
    FROM numbers;
    UPDATE appointments SET status = 'cancelled', sale_id = NULL
    WHERE sale_id IN (SELECT id FROM sales WHERE status IN ('voided', 'refunded'));
    -- Each names the line of its sale that paid for it.
    UPDATE sale_items SET source_kind = 'appointment', source_part = 'charge', source_id = a.id, source_uuid = a.uuid
    FROM appointments a
    WHERE a.sale_id = sale_items.sale_id AND sale_items.id = (
      SELECT MIN(id) FROM sale_items i WHERE i.sale_id = a.sale_id AND returned_quantity < quantity);

    INSERT INTO dispense_orders (id, order_no, status, patient_name, prescriber, prescription_no, items_json, total, sale_id, user_id, ${STAMPS})
    ${numbers(PAST + UNPAID)}
    SELECT n, printf('RX-%06d', n), iif(${past}, 'paid', 'awaiting_payment'), 'Patient ' || (n % 9000), 'Dr ' || (n % 200), 'P-' || n,
      (SELECT json_array(json_object('product_id', id, 'product_uuid', uuid, 'variant_id', NULL, 'quantity', 1 + n % 4,
         'name', name, 'unit_price', selling_price)) FROM products WHERE id = ${medicine}),
      1000, iif(${past}, n, NULL), 1, ${stamps(at)}
    FROM numbers;

    INSERT INTO dispense_records (dispense_order_id, sale_id, product_id, quantity, is_restricted, patient_name, prescriber,
      prescription_no, user_id, created_at)
    SELECT id, sale_id, items_json ->> '$[0].product_id', items_json ->> '$[0].quantity', id % 3 = 0, patient_name, prescriber,
      prescription_no, 1 + id % 2, created_at
    FROM dispense_orders WHERE status = 'paid' ORDER BY id;
    -- Nobody paid again after the sale was undone.
    UPDATE dispense_orders SET status = 'cancelled', cancelled_at = updated_at, sale_id = NULL
    WHERE sale_id IN (SELECT id FROM sales WHERE status IN ('voided', 'refunded'));
    UPDATE dispense_records SET voided_at = created_at
    WHERE dispense_order_id IN (SELECT id FROM dispense_orders WHERE status = 'cancelled');

    ${setNextNumber('appointment', 'APT', PAST + UNPAID + 1)};
    ${setNextNumber('dispense', 'RX', PAST + UNPAID + 1)};
  `);
}
