/*
 * Checks the merge rules against the real columns of a test shop's database, for each synced table
 * and its child tables. The names that the rules give are gathered into one list per table and
 * compared both ways, so a column without an answer, an unknown name and a repeated one each end
 * up in `wrong`.
 */
import { expect, it } from 'vitest';
import { openShop } from '../testing/shop.ts';
import { columnNames } from './links.ts';
import { SYNC_ENTITIES } from './syncEntities.ts';
import { detailsOf, SYNCED_COLUMNS, type SyncedColumns } from './syncedColumns.ts';

/** What every synced table has, and who wrote a row, need no answer of their own. */
const COMMON =
  'id uuid created_at updated_at deleted_at sync_status server_version device_id branch_id created_by_user_id updated_by_user_id';

it('every synced column says what it is worth after two computers worked apart', () => {
  const shop = openShop();
  const tables = SYNC_ENTITIES.flatMap(({ table, children }) => [
    table,
    ...children.map((child) => child.table),
  ]);
  const wrong = tables.flatMap((table) => {
    // A table without rules gets an empty set, so its columns beyond the common ones are reported
    // as missing.
    const { edited, fields, state, sums, totals, own, latest, grows, gathers, ordered }: SyncedColumns =
      SYNCED_COLUMNS[table] ?? {};
    const typed = [
      edited,
      fields,
      own,
      state?.with,
      ...(latest ?? []).flatMap(({ at, columns }) => [at, columns]),
      grows,
      gathers,
      ordered,
    ].flatMap((names) => names?.split(' ') ?? []);
    // Ending a record may erase its details.
    const details = detailsOf(table)
      .flat()
      .filter((name) => !(name in SYNCED_COLUMNS));
    if (details.length > 0 || fields) details.push('details_at');
    // Overlaps allowed by the rules count once: `paid` of `atelier_orders` stands in both `with`
    // and `totals`.
    const answered = [
      ...typed,
      ...details.filter((name) => name !== state?.column && !typed.includes(name)),
      ...Object.keys({ ...sums, ...totals }).filter(
        (name) => name !== state?.column && !typed.includes(name),
      ),
    ];
    // Left out of details and sums above, so it is added once here.
    if (state) answered.push(state.column, 'state_rank');
    if (state?.moves) answered.push('state_since');
    if (ordered) answered.push('ordered_at');
    const columns = columnNames(shop.db, table);
    const missing = columns.filter((name) => !COMMON.split(' ').includes(name) && !answered.includes(name));
    // A name at positions 0 and 5 fails at 5, where `indexOf` still gives 0.
    const extra = answered.filter(
      (name, index) => !columns.includes(name) || answered.indexOf(name) !== index,
    );
    return [...missing, ...extra].map((name) => `${table}.${name}`);
  });
  expect(wrong).toEqual([]);
  shop.close();
});
