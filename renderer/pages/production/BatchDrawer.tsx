/*
 * Shows one production batch in a drawer and offers the steps that its status and the user's
 * rights allow. The outer component loads the batch, and the inner one derives its buttons and
 * sections from that detail. Moving on, opening again and cancelling each return the whole batch,
 * which is written back into the query's data, so the drawer redraws from the answer. The modals
 * for material, quality, rework and completion receive no such callback, only the means to close.
 */
import { Check } from 'lucide-react';
import { useState } from 'react';
import type { BatchDetail } from '../../../main/services/production/records.ts';
import { BATCH_LABELS, isOpenBatch } from '../../../shared/fashion/production.ts';
import { roleName } from '../../../shared/permissions/labels.ts';
import { useApp, useSeesCost } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { date, dotted, money } from '../../core/formatting.ts';
import { useQuery } from '../../core/queries.ts';
import { batchStatusLabel } from '../../features/atelier/index.ts';
import { CustomFieldsPanel } from '../../features/customFields/index.ts';
import { useMakingT } from '../../features/making/index.ts';
import { useBeforeCount } from '../../features/stock/index.ts';
import {
  Button,
  Columns,
  Drawer,
  ReasonDialog,
  Row,
  SelectField,
  Stack,
  Stat,
  singlePress,
  useAttempt,
} from '../../kit/index.ts';
import { BatchStatusTags } from './BatchStatusTags.tsx';
import { BatchMaterials, BatchQuality, BatchSizes } from './batchSections.tsx';
import { CompleteModal } from './CompleteModal.tsx';
import { MaterialModal } from './MaterialModal.tsx';
import { QcModal, ReworkModal } from './qualityModals.tsx';
import './production.css';

/** One batch, and where the work on it is recorded. */
export function BatchDrawer({ id, onClose }: { id: number; onClose: () => void }) {
  const { data: detail, setData } = useQuery('production.batch', { id });
  // Draws nothing until there is data, so OpenBatch can read the batch in its hooks and constants
  // without checking for null.
  return detail && <OpenBatch detail={detail} onChanged={setData} onClose={onClose} />;
}

/**
 * The callback takes a complete BatchDetail, not a patch, because it replaces the query's data. A
 * call whose answer is passed to it must therefore return the full detail.
 */
type Props = { detail: BatchDetail; onChanged: (detail: BatchDetail) => void; onClose: () => void };

function OpenBatch({ detail, onChanged, onClose }: Props) {
  const words = useMakingT();
  const { t } = words;
  const can = useApp((app) => app.can);
  const seesCost = useSeesCost();
  // The empty list stands in while the staff are loading. Until then the cutter list holds just
  // its "me" option.
  const staff = useQuery('production.staff').data ?? [];
  // Null is the "me" option of the cutter list, and it is sent as null with the move.
  const [worker_id, setWorkerId] = useState<number | null>(null);
  // One value instead of a flag for each modal, so two can't be open at once. BatchQuality gets
  // the setter itself and opens its modals by these names.
  const [modal, setModal] = useState<'material' | 'qc' | 'rework' | 'complete' | 'cancel' | null>(null);
  const closeModal = () => setModal(null);
  // Moving on and opening again share this one busy flag. The cancel and complete buttons are
  // disabled by it too, so they can't open a dialog while one of those calls is running.
  const { busy, attempt } = useAttempt();
  // These two belong together: askingCount supplies the before_count for a call, and countQuestion
  // must stay rendered in the drawer for its question to appear.
  const { askingCount, countQuestion } = useBeforeCount();

  const { batch, next } = detail;
  const { id, status, planned_qty: count } = batch;
  const isOpen = isOpenBatch(status);
  // Holds the next status, or a falsy value when there is no plain move to offer. Completed is
  // left out because it goes through its own modal: a batch in qc whose next status is completed
  // gets no move button, only the one that completes it.
  const to =
    can('production.use') && next !== 'completed' && next !== 'planned' && next !== 'cancelled' && next;
  // The empty text is never seen, since the button and the message that use this word need a
  // target.
  const nextWord = to ? batchStatusLabel(words, to, BATCH_LABELS[to]) : '';
  // Completion is open from finishing as well as from qc, so a batch can be completed without
  // first being moved to qc. If a batch in finishing has qc as its next status, a user with both
  // rights sees both buttons.
  const completes = can('production.manage') && (status === 'finishing' || status === 'qc');

  // The target is named, so that a batch that somebody else has moved meanwhile does not move on twice.
  const advance = () =>
    to &&
    attempt(
      async () =>
        onChanged(
          await askingCount((before_count) =>
            call('production.advance', { id, to, worker_id, before_count }),
          ),
        ),
      {
        done: t('fashion.production.moved_to', { status: nextWord }),
        failed: t('common.state.did_not_work'),
      },
    );

  // Needs a confirmation before it runs, unlike moving on. No target status is sent. The message
  // names qc because that word is fixed here; it is not read from the returned batch.
  const openAgain = () =>
    attempt(
      async () =>
        onChanged(await askingCount((before_count) => call('production.openAgain', { id, before_count }))),
      {
        ask: {
          title: t('fashion.production.open_again_title', { batch: batch.batch_no }),
          message: t('fashion.production.open_again_message'),
          confirmLabel: t('fashion.production.open_again'),
          tone: 'primary',
        },
        done: t('fashion.production.moved_to', { status: batchStatusLabel(words, 'qc', BATCH_LABELS.qc) }),
        failed: t('common.state.did_not_work'),
      },
    );

  // Cancelling needs the right to manage production; the right to use it is enough for moving a
  // batch on or recording material. The button only opens the reason dialog, and the call is made
  // from there with the reason.
  const cancels = can('production.manage') && isOpen;
  const opensAgain = can('production.manage') && status === 'completed';
  // Becomes falsy when none of the four actions applies. The drawer is then given undefined, so
  // that it gets no footer instead of an empty one.
  const footer = (to || completes || cancels || opensAgain) && (
    <>
      {opensAgain && (
        <Button variant="ghost" loading={busy} onClick={singlePress(openAgain)}>
          {t('fashion.production.open_again')}
        </Button>
      )}
      {cancels && (
        <Button variant="ghost" disabled={busy} onClick={singlePress(() => setModal('cancel'))}>
          {t('fashion.production.cancel_batch')}
        </Button>
      )}
      {to && (
        <Button variant="primary" loading={busy} onClick={singlePress(advance)}>
          {status === 'planned'
            ? t('fashion.production.start_cutting')
            : t('fashion.production.move_to', { status: nextWord })}
        </Button>
      )}
      {completes && (
        <Button
          variant="primary"
          icon={Check}
          disabled={busy}
          onClick={singlePress(() => setModal('complete'))}
        >
          {t('fashion.production.complete_and_stock')}
        </Button>
      )}
    </>
  );

  // The sections follow the status. The cutter is asked for only while the batch is planned, and
  // custom fields and material moves need an open batch. The last cost figure changes on
  // completion, from the estimate for the whole batch to the actual cost of one piece. The custom
  // fields panel takes updated_at as its refresh key, so a batch that comes back changed also
  // gives the panel a new key.
  return (
    <Drawer
      size="lg"
      title={`${batch.batch_no} · ${batch.product_name}`}
      footer={footer || undefined}
      onClose={onClose}
    >
      <Stack gap="s">
        <Row>
          <BatchStatusTags batch={batch} />
          <span className="muted">
            {batch.due_date
              ? t('fashion.production.planned_due', { count, due: date(batch.due_date) })
              : t('fashion.production.planned', { count })}
          </span>
        </Row>
        {status === 'planned' && (
          <SelectField
            label={t('fashion.production.cut_by')}
            hint={t('fashion.production.cut_by_hint')}
            value={worker_id}
            onChange={setWorkerId}
            options={[
              { value: null, label: t('fashion.atelier.me') },
              ...staff.map(({ id, full_name, role_name }) => ({
                value: id,
                label: dotted(full_name, role_name && roleName(words, { name: role_name })),
              })),
            ]}
          />
        )}
        <CustomFieldsPanel
          module="production_batches"
          recordKey={batch.uuid}
          refreshKey={batch.updated_at}
          editable={isOpen && can('production.manage')}
          save={(custom_fields) => call('production.saveDetails', { id, custom_fields })}
        />
        <BatchSizes detail={detail} />
        <BatchMaterials
          detail={detail}
          onMove={isOpen && can('production.use') ? () => setModal('material') : undefined}
        />
        {seesCost && (
          <Columns least={140} gap="s" className="batch-costs">
            <Stat label={t('fashion.atelier.materials')} value={money(batch.material_cost)} />
            <Stat label={t('fashion.production.labour')} value={money(batch.labour_cost)} />
            <Stat label={t('fashion.production.overhead')} value={money(batch.overhead_cost)} />
            {status === 'completed' ? (
              <Stat
                label={t('fashion.production.col.cost_each')}
                value={money(batch.unit_cost)}
                tone="accent"
              />
            ) : (
              <Stat label={t('fashion.production.estimate')} value={money(batch.estimated_cost)} />
            )}
          </Columns>
        )}
        <BatchQuality detail={detail} onOpen={setModal} />
      </Stack>
      {countQuestion}
      {modal === 'material' && <MaterialModal detail={detail} staff={staff} onClose={closeModal} />}
      {modal === 'qc' && <QcModal batchId={id} onClose={closeModal} />}
      {modal === 'rework' && <ReworkModal batchId={id} staff={staff} onClose={closeModal} />}
      {modal === 'complete' && <CompleteModal detail={detail} onClose={closeModal} />}
      {modal === 'cancel' && (
        <ReasonDialog
          title={t('fashion.production.cancel_batch')}
          confirmLabel={t('fashion.production.cancel_batch')}
          cancelLabel={t('common.actions.close')}
          done={t('fashion.production.batch_cancelled', { batch: batch.batch_no })}
          onConfirm={async (reason) => onChanged(await call('production.cancel', { id, reason }))}
          onClose={closeModal}
        >
          {detail.materials.some(({ used }) => used > 0) && t('fashion.production.cancel_batch_note')}
        </ReasonDialog>
      )}
    </Drawer>
  );
}
