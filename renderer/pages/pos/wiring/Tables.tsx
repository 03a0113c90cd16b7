/*
 * Feeds the table sheet with the floor and opens an order for the table or takeaway that was
 * chosen. Each choice goes through `choose`, which either opens the order directly or first shows
 * a dialog with the custom fields. Both ways end in `openOrder` with the same `answers`, so what
 * was typed in the dialog travels with the order.
 */
import { useState } from 'react';
import type { FloorTable } from '../../../../main/services/restaurant/records.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { PosCustomFields, useCustomFields } from '../../../features/customFields/index.ts';
import { Button, Modal } from '../../../kit/index.ts';
import { openOrder } from '../actions/tables.ts';
import { TableSheet } from '../sheets/index.ts';
import { useTill } from '../tillContext.ts';

/** The table sheet. Where orders have custom fields, a takeaway and a free table ask for them before they are opened. */
export function Tables({ busy, onClose }: { busy: boolean; onClose: () => void }) {
  const { t } = useT();
  const till = useTill();
  const floor = useQuery('restaurant.floor');
  const answers = useCustomFields('restaurant_orders', null);
  // Null means no dialog. The table is wrapped in an object because a takeaway has none: `{ table:
  // null }` is an open dialog for a takeaway.
  const [asking, setAsking] = useState<{ table: FloorTable | null } | null>(null);

  // Null stands for a takeaway, which has no current order and so counts like a free table. A
  // table that already has an order skips the questions, as does everything when no custom fields
  // exist.
  function choose(table: FloorTable | null) {
    if (!table?.current_order_id && answers.fields.length > 0) setAsking({ table });
    else void openOrder(till, table, answers);
  }

  return (
    <>
      <TableSheet
        tables={floor.data?.tables ?? []}
        loading={floor.loading || answers.loading}
        counterLabel={t('pos.till.table.counter')}
        onChoose={choose}
        onTakeaway={() => choose(null)}
        onClose={onClose}
      />
      {asking && (
        <Modal
          touch
          size="sm"
          title={
            asking.table
              ? t('restaurant.open.title', { name: asking.table.name })
              : t('restaurant.floor.takeaway')
          }
          onClose={() => setAsking(null)}
          footer={
            <Button
              type="button"
              variant="primary"
              block
              loading={busy}
              onClick={() => answers.validate() && openOrder(till, asking.table, answers)}
            >
              {t(asking.table ? 'restaurant.open.open_table' : 'restaurant.open.open_order')}
            </Button>
          }
        >
          <PosCustomFields state={answers} />
        </Modal>
      )}
    </>
  );
}
