/*
 * Shows an order's garments with their stages and offers printing, issuing materials and moving
 * stages. It opens on the order it was given and switches to a fresh lookup once that answers. The
 * material and stage dialogs are the ones the order drawer uses, so this component builds the
 * smaller detail they need from a workshop order.
 */
import { MoveRight, Printer, Scissors } from 'lucide-react';
import { useState } from 'react';

import type { WorkshopOrder } from '../../../../main/services/atelier/records.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { stageWord, usePrintDocument } from '../../../features/atelier/index.ts';
import { Button, Modal, Row, Stack } from '../../../kit/index.ts';
import { MaterialModal, StageModal } from './workshopModals.tsx';

/**
 * What tailors, cutters and inspectors do with any order: read its work order, fetch materials, and send it on or back. It
 * shows no client and no price.
 */
export function WorkshopDialog({ order: found, onClose }: { order: WorkshopOrder; onClose: () => void }) {
  // The given order fills the gap until the lookup has data. The code comes from found, not from
  // the result, so the query stays the same after it answers.
  const order = useQuery('atelier.lookup', { code: found.order_no }).data ?? found;
  const words = useT();
  const { t } = words;
  const { print, dialog } = usePrintDocument();
  // One value for both dialogs, so issuing and moving cannot be open together.
  const [doing, setDoing] = useState<'issue' | 'move' | null>(null);
  // A workshop order calls its key order_id, while the shared dialogs expect order.id, so the id
  // is renamed where each detail is built.
  const { order_id, order_no, garments, stages } = order;
  // Sends no line id, unlike the print action on a single garment in the order drawer.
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
            {garments.map(({ id, garment_type, work_order_code, stage, stage_label }) => (
              <li key={id}>
                {garment_type} · <code>{work_order_code}</code> · {stageWord(words, stage, stage_label)}
              </li>
            ))}
          </ul>
          <Row>
            <Button icon={Printer} onClick={printWorkOrders}>
              {t('fashion.atelier.work_orders')}
            </Button>
            <Button icon={Scissors} onClick={() => setDoing('issue')}>
              {t('fashion.atelier.issue_materials')}
            </Button>
            <Button icon={MoveRight} onClick={() => setDoing('move')}>
              {t('fashion.atelier.move_stage')}
            </Button>
          </Row>
        </Stack>
      </Modal>
      {doing === 'issue' && (
        <MaterialModal
          detail={{ order: { id: order_id }, lines: garments, stages }}
          onClose={() => setDoing(null)}
        />
      )}
      {doing === 'move' && (
        <StageModal
          detail={{ order: { ...order, id: order_id }, lines: garments, stages }}
          onClose={() => setDoing(null)}
        />
      )}
      {dialog}
    </>
  );
}
