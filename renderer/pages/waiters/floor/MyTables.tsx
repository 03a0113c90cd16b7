/*
 * Shows the tables a waiter looks after and, where claiming is allowed, those that nobody has
 * taken yet. All of it is drawn from the floor view that the parent passes. Claiming sends a
 * request and changes nothing locally, so the table moves over when a newer view arrives. The tag
 * for ready items is exported because the order list shows the same one.
 */
import { Armchair, Users } from 'lucide-react';
import type { WaiterFloorView, WaiterTable } from '../../../../main/services/waiters/records.ts';
import { statusTone } from '../../../../shared/statuses.ts';
import { call } from '../../../core/calls.ts';
import { elapsed, money, number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { Badge, Button, classes, EmptyState, Icon, pressCue, Tag, useAttempt } from '../../../kit/index.ts';

export function MyTables({
  floor,
  onOpen,
}: {
  /**
   * Besides the tables it carries can_claim, which decides whether the unclaimed ones are offered
   * at all. With none left the section is hidden too.
   */
  floor: WaiterFloorView;
  /**
   * Gets the full record, as the sheet that opens needs the table's name and order as well as its
   * id.
   */
  onOpen: (table: WaiterTable) => void;
}) {
  const { t } = useT();
  const { attempt } = useAttempt();
  const { tables, unclaimed } = floor;
  // Success has no toast. A failure, for instance when the request is refused, is reported and the
  // table stays in the unclaimed list.
  const claim = (table_id: number) =>
    attempt(() => call('waiter.claimTable', { table_id }), { failed: t('restaurant.waiter.toast.failed') });
  return (
    <section className="waiter-list" aria-label={t('restaurant.waiter.my_tables')}>
      {tables.length === 0 ? (
        <EmptyState
          icon={Armchair}
          title={t('restaurant.waiter.no_tables_title')}
          message={t('restaurant.waiter.no_tables_body')}
        />
      ) : (
        <div className="waiter-tables">
          {tables.map((table) => (
            <TableCard key={table.id} table={table} onOpen={() => onOpen(table)} />
          ))}
        </div>
      )}
      {floor.can_claim && unclaimed.length > 0 && (
        <details className="card waiter-unclaimed">
          <summary>{t('restaurant.waiter.unclaimed', { count: unclaimed.length })}</summary>
          {unclaimed.map((table) => (
            <div key={table.id} className="waiter-row">
              <div>
                <strong>{table.name}</strong>
                <small>{table.section_name}</small>
              </div>
              <Button type="button" size="sm" onClick={() => claim(table.id)}>
                {t('restaurant.waiter.take_table')}
              </Button>
            </div>
          ))}
        </details>
      )}
    </section>
  );
}

/**
 * The opening time decides what the card shows: with one, guests, amount, age and ready items;
 * without one, that the table is free. The guest count goes through Number, so a missing one
 * becomes 0 and is left out instead of being printed.
 */
function TableCard({ table, onOpen }: { table: WaiterTable; onOpen: () => void }) {
  const { t, tk } = useT();
  // Missing parts are dropped before joining, so no separator is left over. A covered table in a
  // section gives two parts with a dot between them, the waiter's own table gives the section
  // alone, and with neither the line is not rendered.
  const place = [table.section_name, table.role === 'cover' && t('restaurant.waiter.covering')].filter(
    Boolean,
  );
  return (
    <button
      type="button"
      className={classes('card waiter-table', table.items_ready > 0 && 'ready')}
      {...pressCue}
      onClick={onOpen}
    >
      <span>
        <strong>{table.name}</strong>
        <Badge tone={statusTone(table.status)}>
          {tk(`pos.table.status.${table.status}`, undefined, table.status)}
        </Badge>
      </span>
      {place.length > 0 && <small>{place.join(' · ')}</small>}
      {table.opened_at ? (
        <>
          <span>
            <span className="waiter-guests">
              {Number(table.guest_count) > 0 && (
                <>
                  <Icon icon={Users} />
                  <span className="visually-hidden">{t('restaurant.waiter.guests')}</span>
                  {number(table.guest_count)}
                </>
              )}
            </span>
            <b className="num">{money(table.subtotal)}</b>
          </span>
          <span>
            <small>{elapsed(table.opened_at)}</small>
            <ReadyTag count={table.items_ready} />
          </span>
        </>
      ) : (
        <small>{t('restaurant.waiter.free')}</small>
      )}
      {table.shared_with.length > 0 && (
        <small>{t('restaurant.waiter.shared_with', { names: table.shared_with.join(', ') })}</small>
      )}
    </button>
  );
}

/**
 * Renders nothing for a count of 0, so callers can pass the number without checking it first.
 */
export function ReadyTag({ count }: { count: number }) {
  const { t } = useT();
  return count > 0 ? <Tag tone="ok">{t('restaurant.waiter.items_ready', { count })}</Tag> : null;
}
