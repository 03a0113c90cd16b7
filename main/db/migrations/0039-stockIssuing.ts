/*
 * Creates issue vouchers, their lines and the returns made against them, and marks each warehouse
 * as a store or a selling place. A voucher carries a status and records who requested, approved,
 * issued and received it, while its lines count the quantity at each stage. Permissions are added
 * after the schema and then granted by what people may already do.
 */
import type { Migration } from '../migrate.ts';
import { addPermissions, grantToHolders, grantToRole } from './permissions.ts';
import { SYNC } from './syncColumns.ts';

/** Stores hand stock to selling points and departments against a voucher. */
export const stockIssuing: Migration = {
  id: 39,
  name: 'stock_issuing',
  up(db) {
    db.exec(SCHEMA);
    addPermissions(db, 'Inventory', {
      'inventory.issue.request': 'Ask the store for stock for a selling point or a department',
      'inventory.issue.approve': 'Approve or turn down stock issues',
      'inventory.issue.issue': 'Hand stock over from the store, and take unused stock back',
      'inventory.issue.receive': 'Sign for stock issued from the store',
    });
    // Approval is left out here: being able to transfer stock brings requesting, issuing and
    // receiving, but not approving.
    grantToHolders(
      db,
      ['inventory.transfer'],
      'inventory.issue.request',
      'inventory.issue.issue',
      'inventory.issue.receive',
    );
    // Approval goes with the right to adjust stock instead.
    grantToHolders(db, ['inventory.adjust'], 'inventory.issue.approve');
    // Kitchen staff can ask for stock and sign for it, but this grants them neither approval nor
    // issuing.
    grantToRole(db, 'kitchen_staff', 'inventory.issue.request', 'inventory.issue.receive');
  },
};

/**
 * Every warehouse starts as 'store', and the two updates at the end pick out the selling ones.
 * Within a branch the default warehouse comes first, then the lowest id: of warehouses 4 and 6,
 * with 6 the default, 6 becomes 'selling' and 4 stays a store. The second update applies the same
 * order to all warehouses, so one without a branch can be chosen too. Inactive and deleted ones
 * stay 'store'. The status index uses created_at, which comes from SYNC.
 */
const SCHEMA = `
ALTER TABLE warehouses ADD COLUMN purpose TEXT NOT NULL DEFAULT 'store'; -- store hands stock out, selling is where a branch sells from

-- One issue voucher, from a store to a selling point or a department.
CREATE TABLE stock_issues (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  issue_no TEXT NOT NULL UNIQUE,
  purpose TEXT NOT NULL,
  from_warehouse_id INTEGER NOT NULL REFERENCES warehouses(id),
  to_warehouse_id INTEGER REFERENCES warehouses(id), -- the receiving place, when it is a warehouse
  department TEXT, -- the receiving department, when it is not
  status TEXT NOT NULL DEFAULT 'requested',
  note TEXT,
  needed_by TEXT,
  requested_by INTEGER NOT NULL,
  approved_by INTEGER,
  approved_at TEXT,
  issued_by INTEGER,
  issued_at TEXT,
  received_by INTEGER,
  received_at TEXT,
  decided_by INTEGER,
  reject_reason TEXT,
  cancel_reason TEXT,
  discrepancy_note TEXT,
  ${SYNC}
);
CREATE INDEX idx_stock_issues_status ON stock_issues (status, created_at);
CREATE INDEX idx_stock_issues_from ON stock_issues (from_warehouse_id, status);
CREATE INDEX idx_stock_issues_to ON stock_issues (to_warehouse_id, status);

CREATE TABLE stock_issue_items (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  issue_id INTEGER NOT NULL REFERENCES stock_issues(id) ON DELETE CASCADE,
  product_id INTEGER NOT NULL REFERENCES products(id),
  variant_id INTEGER,
  batch_id INTEGER,
  name TEXT NOT NULL,
  quantity_requested REAL NOT NULL,
  quantity_issued REAL NOT NULL DEFAULT 0,
  quantity_received REAL NOT NULL DEFAULT 0,
  quantity_returned REAL NOT NULL DEFAULT 0,
  unit_cost INTEGER NOT NULL DEFAULT 0,
  serials_json TEXT -- the numbered pieces that go
);
CREATE INDEX idx_stock_issue_items_issue ON stock_issue_items (issue_id);
CREATE INDEX idx_stock_issue_items_product ON stock_issue_items (product_id);

-- Stock that was not used and came back to the store against a voucher.
CREATE TABLE stock_issue_returns (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  issue_id INTEGER NOT NULL REFERENCES stock_issues(id) ON DELETE CASCADE,
  product_id INTEGER NOT NULL REFERENCES products(id),
  variant_id INTEGER,
  name TEXT NOT NULL,
  quantity REAL NOT NULL,
  note TEXT,
  user_id INTEGER NOT NULL,
  created_at TEXT NOT NULL
);
CREATE INDEX idx_stock_issue_returns_issue ON stock_issue_returns (issue_id);

-- Each branch sells from its first warehouse, and the business from the first of all.
UPDATE warehouses SET purpose = 'selling' WHERE id IN (
  SELECT id FROM (
    SELECT id, ROW_NUMBER() OVER (PARTITION BY branch_id ORDER BY is_default DESC, id) AS place
    FROM warehouses WHERE is_active = 1 AND deleted_at IS NULL AND branch_id IS NOT NULL
  ) WHERE place = 1
);
UPDATE warehouses SET purpose = 'selling' WHERE id = (
  SELECT id FROM warehouses WHERE is_active = 1 AND deleted_at IS NULL ORDER BY is_default DESC, id LIMIT 1
);
`;
