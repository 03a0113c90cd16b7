/*
 * Moves an order to another table, or merges it into the order that is already there. The chosen
 * table decides which: a free one leads to `move`, a busy one to `mergeInto`, and the footer shows
 * the matching button, with a warning for the merge. Both paths make their call first, and close
 * the dialog and show the kitchen slips only when it has succeeded.
 */
import { useState } from 'react';
import type { FloorTable, OrderDetail } from '../../../../main/services/restaurant/records.ts';
import { call } from '../../../core/calls.ts';
import { money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { previewSlips } from '../../../features/kitchenSlips/index.ts';
import { Button, ChoiceTile, ChoiceTiles, Loaded, Modal, Notice, useAttempt } from '../../../kit/index.ts';

type Props = {
  order: OrderDetail;
  /**
   * Concerns busy tables alone; a move to a free table doesn't ask for it.
   */
  mayMerge: boolean;
  /** The chosen table was taken, and this order is now part of that table's. */
  onMergedInto: (orderId: number) => void;
  onClose: () => void;
};

/**
 * Either sign is enough. A table can have open orders and no current one: it then counts as busy,
 * but the merge button stays disabled, as there is no order to merge into.
 */
const isBusy = (table: FloorTable) => table.current_order_id !== null || table.open_orders > 0;

export function MoveDialog({ order, mayMerge, onMergedInto, onClose }: Props) {
  const { t } = useT();
  const { attempt, busy } = useAttempt();
  const floor = useQuery('restaurant.floor');
  // The order's own table is no target. An order without a table has nothing to leave out and sees
  // them all.
  const tables = floor.data?.tables.filter(({ id }) => id !== order.table_id) ?? [];
  const [chosenId, setChosenId] = useState<number | null>(null);
  // Looked up afresh in each render, so a table that is taken while the dialog is open turns the
  // move into a merge as soon as the floor reloads. A table that has gone leaves nothing chosen.
  const chosen = tables.find(({ id }) => id === chosenId);
  const merges = chosen !== undefined && isBusy(chosen);

  function move({ id, name }: FloorTable) {
    const work = async () => {
      const { documents } = await call('restaurant.transferTable', { order_id: order.id, to_table_id: id });
      // Reached only after the call has succeeded; a failed move leaves the dialog open with the
      // table still chosen.
      onClose();
      previewSlips(documents);
    };
    return attempt(work, {
      done: t('restaurant.transfer.moved', { table: name }),
      failed: t('restaurant.transfer.failed'),
    });
  }

  // The other way round from the merge dialog: there the open order takes in others, here it is
  // the source and goes into the table's order.
  function mergeInto(target_order_id: number) {
    const work = async () => {
      const merged = { target_order_id, source_order_ids: [order.id] };
      const { documents } = await call('restaurant.mergeTables', merged);
      onClose();
      // The order on screen has been merged away, so the caller is told which one to show in its
      // place.
      onMergedInto(target_order_id);
      previewSlips(documents);
    };
    return attempt(work, {
      done: t('restaurant.toast.merged_into'),
      failed: t('restaurant.toast.merge_failed'),
    });
  }

  return (
    <Modal
      size="lg"
      title={t('restaurant.transfer.title')}
      description={t('restaurant.transfer.description', { order_no: order.order_no })}
      onClose={onClose}
      footer={
        <>
          {merges && (
            <Notice tone="warn">{t('restaurant.transfer.occupied_note', { table: chosen.name })}</Notice>
          )}
          <Button type="button" onClick={onClose}>
            {t('common.actions.cancel')}
          </Button>
          {merges ? (
            <Button
              type="button"
              variant="primary"
              loading={busy}
              disabled={!mayMerge || !chosen.current_order_id}
              title={mayMerge ? undefined : t('restaurant.order.not_allowed_merge')}
              onClick={() => chosen.current_order_id && mergeInto(chosen.current_order_id)}
            >
              {t('restaurant.transfer.merge_into', { table: chosen.name })}
            </Button>
          ) : (
            <Button
              type="button"
              variant="primary"
              loading={busy}
              disabled={!chosen}
              onClick={() => chosen && move(chosen)}
            >
              {chosen ? t('restaurant.transfer.move_to', { table: chosen.name }) : t('restaurant.order.move')}
            </Button>
          )}
        </>
      }
    >
      <Loaded query={floor}>
        {() =>
          tables.length === 0 ? (
            <p className="order-empty">{t('restaurant.transfer.none')}</p>
          ) : (
            <fieldset className="order-choices" aria-label={t('restaurant.transfer.tables')}>
              <ChoiceTiles least={160}>
                {tables.map((table) => (
                  <ChoiceTile
                    key={table.id}
                    label={table.name}
                    pressed={table === chosen}
                    onClick={() => setChosenId(table.id)}
                  >
                    <small className="move-target" data-busy={isBusy(table) || undefined}>
                      {isBusy(table)
                        ? t('restaurant.transfer.occupied', { amount: money(table.order_total) })
                        : t('restaurant.transfer.free', { count: table.seats })}
                    </small>
                  </ChoiceTile>
                ))}
              </ChoiceTiles>
            </fieldset>
          )
        }
      </Loaded>
    </Modal>
  );
}
