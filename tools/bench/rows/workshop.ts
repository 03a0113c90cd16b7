/*
 * Fills the measurement, fabric roll and machine tables with generated rows, each INSERT counting
 * `n` up from 1 and deriving its keys from it. Later statements rely on earlier ones: versions
 * point at the profiles' fixed ids, values are added for each version present, and services, fuel
 * and repairs point at the machines' fixed ids. Customers, products and a warehouse must exist
 * already.
 */
import type { Shop } from '../../../main/testing/shop.ts';
import { numbers, OPENED, timestampOf, UUID } from './sql.ts';

const PROFILES = 10_000;
const MATERIALS = 1000;
/**
 * Spread over `MATERIALS` by remainder, this gives each fabric ten rolls, all with quantity 0.
 */
const ROLLS = 10_000;
const MACHINES = 300;
const EVENTS = 10_000;

/**
 * Clients with birthdays, measured twice each over the three years; the last products as fabrics, with used-up rolls;
 * and machines with their services, repairs and fuel. None of it moved stock or money.
 */
export default function addWorkshopRows({ db }: Shop): void {
  // Two rows go to each profile: `n` = 1 and 2 give versions 1 and 2 of profile 100001, `n` = 3
  // and 4 those of 100002. Since the time rises with `n`, version 2 is the later one.
  const measured = timestampOf('n', 2 * PROFILES);
  const happened = timestampOf('n', EVENTS);
  // Machines get ids 1001 to 1300, and `1001 + n % 300` stays in that range, so each has two
  // maintenance tasks. A task was last done 0 to 63 days ago with an interval of 60, so a few are
  // past their date. Repairs keep every fifth `n`, which makes 2,000 of them.
  db.exec(`
    UPDATE customers SET birthday = date('1990-01-01', (id % 365) || ' days') WHERE id % 2 = 0 AND birthday IS NULL;

    INSERT INTO measurement_profiles (id, customer_id, uuid, created_at, updated_at, sync_status)
    ${numbers(PROFILES)} SELECT n + 100000, n + 1, ${UUID}, ${OPENED}, ${OPENED}, 'synced' FROM numbers;

    INSERT INTO measurement_versions (profile_id, version_no, measured_at, uuid, created_at, updated_at, sync_status)
    ${numbers(2 * PROFILES)}
    SELECT 100000 + (n + 1) / 2, 2 - n % 2, ${measured}, ${UUID}, ${measured}, ${measured}, 'synced' FROM numbers;

    INSERT INTO measurement_values (version_id, field_code, label, value)
    ${numbers(12)} SELECT v.id, 'point_' || n, 'Point ' || n, 20 + n FROM measurement_versions v CROSS JOIN numbers;

    UPDATE products SET material_kind = 'fabric' WHERE id > (SELECT MAX(id) FROM products) - ${MATERIALS};

    INSERT INTO product_batches (product_id, warehouse_id, batch_no, quantity, cost_price, uuid, created_at, updated_at, sync_status)
    ${numbers(ROLLS)}
    SELECT (SELECT MAX(id) FROM products) - n % ${MATERIALS}, (SELECT MIN(id) FROM warehouses), 'ROLL-' || n, 0, 900 + n % 50,
      ${UUID}, ${timestampOf('n', ROLLS)}, ${timestampOf('n', ROLLS)}, 'synced' FROM numbers;

    INSERT INTO fixed_assets (id, name, asset_type, cost, purchase_date, life_months, uuid, created_at, updated_at, sync_status)
    ${numbers(MACHINES)}
    SELECT 1000 + n, 'Machine ' || n, 'industrial_machine', 90000, date(${OPENED}), 60, ${UUID}, ${OPENED}, ${OPENED}, 'synced' FROM numbers;

    INSERT INTO asset_maintenance (id, asset_id, task, interval_days, last_done_at, uuid, created_at, updated_at, sync_status)
    ${numbers(2 * MACHINES)}
    SELECT n, 1001 + n % ${MACHINES}, 'Oil', 60, strftime('%Y-%m-%dT%H:%M:%fZ', 'now', -(n % 64) || ' days'),
      ${UUID}, ${OPENED}, ${OPENED}, 'synced' FROM numbers;

    INSERT INTO asset_maintenance_log (maintenance_id, done_at, cost)
    ${numbers(EVENTS)} SELECT 1 + n % ${2 * MACHINES}, ${happened}, 500 FROM numbers;

    INSERT INTO fuel_logs (asset_id, log_date, litres, cost, hours_run, uuid, created_at, updated_at, sync_status)
    ${numbers(EVENTS)} SELECT 1001 + n % 3, date(${happened}), 20, 2000, 6, ${UUID}, ${happened}, ${happened}, 'synced' FROM numbers;

    INSERT INTO asset_repairs (repair_no, asset_id, fault, reported_at, resolved_at, status, cost, downtime_hours,
      uuid, created_at, updated_at, sync_status)
    ${numbers(EVENTS)}
    SELECT 'OLD-' || n, 1001 + n / 5 % ${MACHINES}, 'Skips stitches', ${happened}, ${happened}, 'fixed', 3000, 4,
      ${UUID}, ${happened}, ${happened}, 'synced' FROM numbers WHERE n % 5 = 0;

    INSERT INTO asset_incidents (asset_id, kind, incident_date, uuid, created_at, updated_at, sync_status)
    ${numbers(MACHINES)} SELECT 1000 + n, 'damaged', date(${happened}), ${UUID}, ${happened}, ${happened}, 'synced' FROM numbers;
  `);
}
