/*
 * Draws the tables as tiles grouped by section, and hands the clicked table to the caller. What a
 * tile says depends on whether its table has an opening time.
 */
import type { FloorTable } from '../../../../main/services/restaurant/records.ts';
import { dotted, elapsed, money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { ChoiceTile, ChoiceTiles } from '../../../kit/index.ts';

type Props = { tables: readonly FloorTable[]; onChoose: (table: FloorTable) => void };

export function FloorTiles({ tables, onChoose }: Props) {
  const { t } = useT();
  // Groups appear in the order in which their first table comes, so the order of `tables` decides
  // that of the sections. Tables without a section share the null group, which gets the default
  // heading.
  return [...Map.groupBy(tables, (table) => table.section_name)].map(([name, members]) => (
    <section key={name ?? ''} className="floor-section">
      <h2>{name ?? t('restaurant.floor.default_section')}</h2>
      <ChoiceTiles least={160}>
        {members.map((table) => (
          <TableTile key={table.id} table={table} onClick={() => onChoose(table)} />
        ))}
      </ChoiceTiles>
    </section>
  ));
}

/**
 * An opened table shows its total, guests and elapsed time, and a free one its seats. The number
 * of bills is added from two upwards, since one bill is the normal case.
 */
function TableTile({ table, onClick }: { table: FloorTable; onClick: () => void }) {
  const { t, tk } = useT();
  const { status, open_orders, opened_at, waiter_name } = table;
  return (
    <ChoiceTile className="floor-table" data-table-status={status} label={table.name} onClick={onClick}>
      <span className="floor-table-status">{tk(`pos.table.status.${status}`, undefined, status)}</span>
      {opened_at ? (
        <>
          <span className="floor-table-total num">
            {dotted(
              money(table.order_total),
              open_orders > 1 && t('restaurant.floor.bills', { count: open_orders }),
            )}
          </span>
          <small>
            {dotted(
              table.guest_count && t('restaurant.guests', { count: table.guest_count }),
              elapsed(opened_at),
            )}
          </small>
          {waiter_name && <small>{waiter_name}</small>}
        </>
      ) : (
        <small>{t('restaurant.floor.seats', { count: table.seats })}</small>
      )}
    </ChoiceTile>
  );
}
