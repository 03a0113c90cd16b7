/*
 * Builds production data as a chain in one script: bills of materials from products, batches on
 * those bills, then sizes, materials and tasks for the batches. A bill has the id of its product,
 * so a batch uses one number for both. Labour cost comes last, since it is summed from the
 * finished tasks.
 */
import type { Shop } from '../../../main/testing/shop.ts';
import { numbers, setNextNumber, timestampOf, UUID } from './sql.ts';

const STYLES = 500;
const BATCHES = 5000;
const OPEN_BATCHES = 300;
/**
 * Must be a multiple of BATCHES, since TASKS / BATCHES is pasted into the SQL as a whole divisor:
 * 40 tasks a batch.
 */
const TASKS = 200_000;
/**
 * The last 600 tasks fill batches 4986 to 5000, which are all open. The open batches before them,
 * from 4701, have only finished tasks.
 */
const OPEN_TASKS = 600;

/**
 * The first products as styles with a bill of six materials; batches of five sizes, of which the newest are open; and
 * their tasks, of which the newest are open and every second has a due time. They moved no stock.
 */
export default function addProductionRows({ db }: Shop): void {
  const planned = timestampOf('n', BATCHES);
  const assigned = timestampOf('n', TASKS);
  const isOpen = `n > ${BATCHES - OPEN_BATCHES}`;
  const isDone = `n <= ${TASKS - OPEN_TASKS}`;
  // Components have ids from 1000 to 1899, so no style contains itself, and the six of a bill
  // differ. Material planned is 20 pieces plus 5 percent waste, hence the factor 21: a quantity of
  // 1.5 needs 31.5. An open batch takes its status from n % 5; 4705 gives 0, `planned`, so it has
  // no cut time and nothing issued, while 4701 is `cutting` and has both. The last update gives
  // open batches their earnings, 40 * 400 = 16000 when all tasks are done and 0 for the last
  // fifteen.
  db.exec(`
    INSERT INTO style_boms (id, product_id, name, packaging_cost, uuid, created_at, updated_at, sync_status)
    SELECT id, id, name, 50, ${UUID}, created_at, created_at, 'synced' FROM products WHERE id <= ${STYLES};

    INSERT INTO bom_items (bom_id, component_product_id, quantity, wastage_percent)
    ${numbers(6)}
    SELECT b.id, 1000 + (b.id * 7 + n * 131) % 900, n / 2.0, 5 FROM style_boms b CROSS JOIN numbers;

    INSERT INTO bom_labour (bom_id, stage, rate) SELECT id, 'sewing', 400 FROM style_boms;

    INSERT INTO production_batches (id, batch_no, product_id, bom_id, planned_qty, produced_qty, status, due_date, cut_at,
      estimated_cost, unit_cost, uuid, created_at, updated_at, sync_status)
    ${numbers(BATCHES)}
    SELECT n, printf('PB-%06d', n), 1 + n % ${STYLES}, 1 + n % ${STYLES}, 20, iif(${isOpen}, 0, 20),
      iif(${isOpen}, '["planned", "cutting", "sewing", "finishing", "qc"]' ->> (n % 5), 'completed'),
      iif(n % 4, date(${planned}, '+30 days'), NULL), iif(${isOpen} AND n % 5 = 0, NULL, ${planned}), 100000,
      iif(${isOpen}, 0, 5100), ${UUID}, ${planned}, ${planned}, 'synced'
    FROM numbers;

    INSERT INTO batch_outputs (batch_id, size, planned, produced)
    SELECT b.id, size.value, 4, b.produced_qty / 5
    FROM production_batches b CROSS JOIN json_each('["S", "M", "L", "XL", "XXL"]') size;

    INSERT INTO batch_materials (batch_id, product_id, planned_qty, issued_qty, wasted_qty, unit_cost, worker_id)
    SELECT b.id, i.component_product_id, 21 * i.quantity, iif(b.cut_at IS NULL, 0, 21 * i.quantity + b.id % 3),
      iif(b.cut_at IS NULL, 0, 0.5), 700, 1 + b.id % 3
    FROM production_batches b CROSS JOIN bom_items i ON i.bom_id = b.bom_id;

    INSERT INTO worker_tasks (batch_id, stage, user_id, status, assigned_at, started_at, finished_at, due_at, minutes,
      pieces, rate, earnings, uuid, created_at, updated_at, sync_status)
    ${numbers(TASKS)}
    SELECT 1 + (n - 1) / ${TASKS / BATCHES}, 'sewing', 1 + n % 3, iif(${isDone}, 'done', 'assigned'), ${assigned},
      iif(${isDone}, ${assigned}, NULL), iif(${isDone}, ${timestampOf('n + 6', TASKS)}, NULL),
      iif(n % 2, ${timestampOf('n + 200', TASKS)}, NULL), iif(${isDone}, 47, 0), 1, 400, iif(${isDone}, 400, 0),
      ${UUID}, ${assigned}, ${assigned}, 'synced'
    FROM numbers;

    UPDATE production_batches SET labour_cost = done.earnings
    FROM (SELECT batch_id, SUM(earnings) AS earnings FROM worker_tasks GROUP BY batch_id) done
    WHERE done.batch_id = production_batches.id AND status <> 'completed';

    ${setNextNumber('production_batch', 'PB', BATCHES + 1)};
  `);
}
