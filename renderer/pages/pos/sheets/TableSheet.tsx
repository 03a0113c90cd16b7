/*
 * Lets the cashier pick a table for the order, start a takeaway order or go on without a table.
 * The tables are grouped into sections, and each tile shows its status, its guests or seats, and
 * the running order if there is one. The sheet holds no state: the list and its loading flag come
 * from the caller, and the choice goes back as the very object that was passed in.
 */
import { ArrowRight, ShoppingBag, Users } from 'lucide-react';
import { dotted, elapsed, money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import {
  Button,
  ChoiceTile,
  ChoiceTiles,
  EmptyState,
  Icon,
  Modal,
  TableSkeleton,
} from '../../../kit/index.ts';
import { ArrowKeys } from './parts.tsx';

/**
 * The statuses that have a text under `pos.table.status`; a new one needs both an entry here and a
 * text.
 */
const TABLE_STATUSES = ['available', 'occupied', 'ordered', 'preparing', 'served', 'billing'] as const;

/** What the sheet reads of a table of the floor list. The guests and the time are those of its current order. */
export type TableOnFloor = {
  id: number;
  name: string;
  section_name: string | null;
  status: string;
  seats: number;
  guest_count: number | null;
  /**
   * This, not `status`, decides whether a tile shows the order's total and time.
   */
  current_order_id: number | null;
  order_total: number | null;
  opened_at: string | null;
};

export type TableSheetProps<Table> = {
  tables: readonly Table[];
  loading: boolean;
  /** The text of the button that goes on without a table. */
  counterLabel: string;
  onChoose: (table: Table) => void;
  /** Starts an order for the kitchen that no table waits for. */
  onTakeaway: () => void;
  /**
   * Called by the counter button as well as on dismissal, so closing the sheet means going on
   * without a table.
   */
  onClose: () => void;
};

/**
 * Generic so that `onChoose` returns the caller's own table type, with any fields beyond those
 * read here.
 */
export function TableSheet<Table extends TableOnFloor>(props: TableSheetProps<Table>) {
  const { tables, loading, onChoose, onClose } = props;
  const { t } = useT();
  // `||` also puts tables with an empty section name under the general floor heading. The map
  // keeps the order in which sections first occur, so `tables[0]` is the first tile of the first
  // section, and it takes the focus.
  const sections = Map.groupBy(tables, (table) => table.section_name || t('pos.table.floor'));

  return (
    <Modal
      touch
      size="lg"
      title={t('pos.table.title')}
      description={t('pos.table.description')}
      onClose={onClose}
      footer={
        <>
          <Button type="button" size="lg" icon={ShoppingBag} onClick={props.onTakeaway}>
            {t('restaurant.floor.takeaway')}
          </Button>
          <Button type="button" size="lg" className="push" onClick={onClose}>
            {props.counterLabel}
            <Icon icon={ArrowRight} className="mirrored" />
          </Button>
        </>
      }
    >
      {loading && <TableSkeleton rows={4} cols={4} />}
      {!loading && tables.length === 0 && (
        <EmptyState icon={Users} title={t('pos.table.empty_title')} message={t('pos.table.empty_message')} />
      )}
      {!loading && (
        <ArrowKeys>
          {[...sections].map(([name, members]) => (
            <section key={name} className="sheet-section">
              <h3>{name}</h3>
              <ChoiceTiles least={160}>
                {members.map((table) => (
                  <TableTile
                    key={table.id}
                    table={table}
                    takesFocus={table === tables[0]}
                    onClick={() => onChoose(table)}
                  />
                ))}
              </ChoiceTiles>
            </section>
          ))}
        </ArrowKeys>
      )}
    </Modal>
  );
}

type TileProps = { table: TableOnFloor; takesFocus: boolean; onClick: () => void };

function TableTile({ table, takesFocus, onClick }: TileProps) {
  const { t } = useT();
  // A status outside the list is shown as `available`, in the text and in `data-status` alike, so
  // no key without a text is asked for.
  const known = TABLE_STATUSES.find((status) => status === table.status) ?? 'available';
  const status = t(`pos.table.status.${known}`);
  // A guest count of 0 or null shows the number of seats instead. An order without a total counts
  // as 0, and its time is left out while `opened_at` is null.
  return (
    <ChoiceTile
      className="table-tile"
      data-status={known}
      label={table.name}
      autoFocus={takesFocus}
      onClick={onClick}
    >
      <small>
        {table.guest_count
          ? t('pos.table.guests', { status, count: table.guest_count })
          : t('pos.table.seats', { status, count: table.seats })}
      </small>
      {table.current_order_id !== null && (
        <span className="num">
          {dotted(money(table.order_total ?? 0), table.opened_at && elapsed(table.opened_at))}
        </span>
      )}
    </ChoiceTile>
  );
}
