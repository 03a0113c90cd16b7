import { Printer, Scissors } from 'lucide-react';
import { useState } from 'react';

import type { WorkshopOrder } from '../../../../main/services/atelier/records.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { usePrintDocument } from '../../../features/atelier/index.ts';
import { Button, Modal, Row, Stack } from '../../../kit/index.ts';
import { MaterialModal } from './workshopModals.tsx';

/** What tailors and cutters do with any order: read its work order and fetch materials. It shows no client and no price. */
export function WorkshopDialog({ order, onClose }: { order: WorkshopOrder; onClose: () => void }) {
  const { t } = useT();
  const { print, dialog } = usePrintDocument();
  const [issuing, setIssuing] = useState(false);
  const { order_id, order_no, garments } = order;
  const printWorkOrders = () =>
    print(
      {
        jobType: 'job_card',
        title: t('fashion.atelier.print_work_orders', { order: order_no }),
        reference: order_no,
        source: 'atelier_order',
        sourceId: order_id,
      },
      async () => (await call('atelier.workOrder', { order_id })).html,
    );
  return (
    <>
      <Modal
        size="sm"
        title={order_no}
        onClose={onClose}
        footer={<Button onClick={onClose}>{t('common.actions.close')}</Button>}
      >
        <Stack>
          <ul>
            {garments.map(({ id, garment_type, work_order_code }) => (
              <li key={id}>
                {garment_type} · <code>{work_order_code}</code>
              </li>
            ))}
          </ul>
          <Row>
            <Button icon={Printer} onClick={printWorkOrders}>
              {t('fashion.atelier.work_orders')}
            </Button>
            <Button icon={Scissors} onClick={() => setIssuing(true)}>
              {t('fashion.atelier.issue_materials')}
            </Button>
          </Row>
        </Stack>
      </Modal>
      {issuing && (
        <MaterialModal
          detail={{ order: { id: order_id }, lines: garments }}
          onClose={() => setIssuing(false)}
        />
      )}
      {dialog}
    </>
  );
}
