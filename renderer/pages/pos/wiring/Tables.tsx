import { useState } from 'react';
import type { FloorTable } from '../../../../main/services/restaurant/records.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { PosCustomFields, useCustomFields } from '../../../features/customFields/index.ts';
import { Button, Modal } from '../../../kit/index.ts';
import { openTable } from '../actions/tables.ts';
import { TableSheet } from '../sheets/index.ts';
import { useTill } from '../tillContext.ts';

/** The table sheet. Where orders have custom fields, a free table asks for them before it is opened. */
export function Tables({ busy, onClose }: { busy: boolean; onClose: () => void }) {
  const { t } = useT();
  const till = useTill();
  const floor = useQuery('restaurant.floor');
  const answers = useCustomFields('restaurant_orders', null);
  const [asking, setAsking] = useState<FloorTable | null>(null);

  function choose(table: FloorTable) {
    if (!table.current_order_id && answers.fields.length > 0) setAsking(table);
    else void openTable(till, table, answers);
  }

  return (
    <>
      <TableSheet
        tables={floor.data?.tables ?? []}
        loading={floor.loading || answers.loading}
        counterLabel={t('pos.till.table.counter')}
        onChoose={choose}
        onClose={onClose}
      />
      {asking && (
        <Modal
          touch
          size="sm"
          title={t('restaurant.open.title', { name: asking.name })}
          onClose={() => setAsking(null)}
          footer={
            <Button
              type="button"
              variant="primary"
              block
              loading={busy}
              onClick={() => answers.validate() && openTable(till, asking, answers)}
            >
              {t('restaurant.open.open_table')}
            </Button>
          }
        >
          <PosCustomFields state={answers} />
        </Modal>
      )}
    </>
  );
}
