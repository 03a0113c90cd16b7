import type { NodeSqliteDriver } from '../../db/driver.ts';

export function activeWarehouses(db: NodeSqliteDriver): number {
  return db
    .prepare<{ count: number }>(
      'SELECT COUNT(*) AS count FROM warehouses WHERE is_active = 1 AND deleted_at IS NULL',
    )
    .get()!.count;
}

/** What would be out of reach once warehouses are switched off and each branch has only its main one. */
export function stockOutsideMainWarehouses(db: NodeSqliteDriver): { places: string[]; inTransit: number } {
  const main = mainWarehouses(db);
  const places = db
    .prepare<{ id: number; name: string }>(
      `SELECT id, name FROM warehouses
       WHERE id IN (SELECT warehouse_id FROM inventory_levels WHERE quantity <> 0)
       ORDER BY name`,
    )
    .all()
    .filter(({ id }) => !main.has(id))
    .map(({ name }) => name);
  const { inTransit } = db
    .prepare<{ inTransit: number }>(
      `SELECT (SELECT COUNT(*) FROM stock_transfers WHERE status = 'dispatched' AND deleted_at IS NULL)
            + (SELECT COUNT(*) FROM stock_issues WHERE status = 'issued' AND deleted_at IS NULL) AS inTransit`,
    )
    .get()!;
  return { places: [...new Set(places)], inTransit };
}

/** One for every branch; a branch without a warehouse of its own uses the first of the whole business. */
function mainWarehouses(db: NodeSqliteDriver): Set<number> {
  const active = db
    .prepare<{ id: number; branch_id: number | null }>(
      `SELECT id, branch_id FROM warehouses WHERE is_active = 1 AND deleted_at IS NULL
       ORDER BY is_default DESC, purpose = 'selling' DESC, created_at, uuid`,
    )
    .all();
  const branches = db.prepare<{ id: number }>('SELECT id FROM branches WHERE deleted_at IS NULL').all();
  const first = active[0]?.id;
  const main = branches.length === 0 ? [first] : [];
  for (const { id } of branches) main.push(active.find((place) => place.branch_id === id)?.id ?? first);
  return new Set(main.filter((id) => id !== undefined));
}
