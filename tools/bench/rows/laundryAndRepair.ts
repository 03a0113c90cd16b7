/*
 * Creates laundry tickets and repair jobs in one script, both driven by the same row number and
 * the same fragments. The highest numbers are the open work, with the full amount still owed; the
 * rest are collected and owe nothing. Garments are derived from the tickets, so they come after
 * them.
 */
import type { Shop } from '../../../main/testing/shop.ts';
import { numbers, setNextNumber, timestampOf, UUID } from './sql.ts';

export const OPEN_WORK = 500;
const ALL_WORK = 100_000 + OPEN_WORK;

/** Three years of collected laundry tickets with two garments each, as many repair jobs, and the open ones of today. */
export default function addLaundryAndRepairRows({ db, branchId }: Shop): void {
  const at = timestampOf('n', ALL_WORK);
  const open = `n > ${ALL_WORK - OPEN_WORK}`;
  // 7919 shares no factor with 20,000, so any 20,000 numbers in a row reach as many different
  // customers. It counts on ids without gaps after the first customer.
  const customer = '(SELECT MIN(id) FROM customers WHERE is_walk_in = 0) + n * 7919 % 20000';
  const stamps = `${UUID}, ${at}, ${at}, 'synced', ${branchId}`;
  // A ticket has one suit and 1 + id % 5 shirts, which must add up to its piece count. Ticket 7
  // has 2 + 2 = 4 pieces for 3200: a suit at 800 and three shirts at 2400. Every tenth is
  // delivered and has an address. Every third repair job has no technician, as nullif turns the 0
  // into NULL. The product in the IMEI has at most 11 digits, so the text stays at 15.
  db.exec(`
    INSERT INTO laundry_services (id, name, price) VALUES (1, 'Wash & Iron', 800);

    INSERT INTO laundry_tickets (id, ticket_no, customer_id, status, received_at, expected_at, subtotal, total,
      piece_count, balance_due, return_mode, delivery_address, user_id, uuid, created_at, updated_at, sync_status, branch_id)
    ${numbers(ALL_WORK)}
    SELECT n, printf('LDY-%06d', n), ${customer}, iif(${open}, iif(n % 2, 'washing', 'ready'), 'collected'), ${at}, ${at},
      800 * (2 + n % 5), 800 * (2 + n % 5), 2 + n % 5, iif(${open}, 800 * (2 + n % 5), 0), iif(n % 10, 'collect', 'delivery'),
      iif(n % 10, NULL, n || ' Mill Lane'), 1 + n % 2, ${stamps}
    FROM numbers;

    INSERT INTO laundry_ticket_items (ticket_id, garment_name, service_id, service_name, quantity, unit_price, line_total)
    SELECT id, garment, 1, 'Wash & Iron', 1 + extra * (id % 5), 800, 800 * (1 + extra * (id % 5))
    FROM laundry_tickets CROSS JOIN (SELECT 'Suit' AS garment, 0 AS extra UNION ALL SELECT 'Shirt', 1);

    INSERT INTO repair_jobs (id, job_no, customer_id, device_type, brand, model, imei, complaint, technician_id, status,
      labour_charge, total, balance_due, received_at, user_id, uuid, created_at, updated_at, sync_status, branch_id)
    ${numbers(ALL_WORK)}
    SELECT n, printf('JOB-%06d', n), ${customer}, 'Phone', 'Brand ' || (n % 12), 'Model ' || (n % 300),
      printf('35%013d', n * 104729), 'Does not charge', nullif(n % 3, 0),
      iif(${open}, iif(n % 2, 'repairing', 'ready'), 'collected'), 3000, 3000, iif(${open}, 3000, 0), ${at}, 1, ${stamps}
    FROM numbers;

    ${setNextNumber('laundry_ticket', 'LDY', ALL_WORK + 1)};
    ${setNextNumber('repair_job', 'JOB', ALL_WORK + 1)};
  `);
}
