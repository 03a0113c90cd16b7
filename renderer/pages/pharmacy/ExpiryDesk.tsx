/*
 * Shows the batches that have expired, those that will within a chosen number of days, and the
 * restricted products that run low. All three come from one query, which is asked again when the
 * typed horizon leads to another number of days. Only expired batches can be written off, and only
 * by those who may adjust stock. `useWriteOff` supplies that row action together with a question
 * that the desk has to render.
 */
import { CalendarClock, Pencil, ShieldAlert, Trash2, TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import type { DatedBatch } from '../../../main/services/pharmacy/records.ts';
import { horizonDays, USUAL_HORIZON_DAYS } from '../../../shared/pharmacy/horizon.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { useApp } from '../../core/app.ts';
import { useOnce } from '../../core/calls.ts';
import { number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useBeforeCount } from '../../features/stock/index.ts';
import {
  Button,
  Columns,
  type ListColumn,
  Loaded,
  NumberField,
  Row,
  Stat,
  useAttempt,
} from '../../kit/index.ts';
import { DeskTable } from './DeskTable.tsx';

export function ExpiryDesk() {
  const { t } = useT();
  const navigate = useNavigate();
  const mayWriteOff = useApp((app) => app.can('inventory.adjust'));
  const { writeOff, countQuestion } = useWriteOff();
  // Kept as text so that the field can be empty or half typed; `days` is the number that the query
  // and the headings go by.
  const [horizon, setHorizon] = useState(String(USUAL_HORIZON_DAYS));
  // With `||` instead of `??`, a 0 or NaN is passed on as null too, and `horizonDays` settles what
  // to use then.
  const days = horizonDays(readNumber(horizon) || null);
  // The horizon field lies inside `Loaded`, so the previous answer has to stay while the next is
  // fetched. Otherwise the field could disappear under the user's typing.
  const alerts = useQuery('pharmacy.alerts', { withinDays: days }, { keepPrevious: true });

  const expiringTitle = t('inventory.pharmacy.expiry.expiring_within', { days });
  const none = t('inventory.pharmacy.expiry.none');
  // Shared by the expired and the expiring table, so a change here shows in both.
  const batchColumns: ListColumn<DatedBatch>[] = [
    { title: t('inventory.pharmacy.column.item'), field: 'product_name' },
    { title: t('inventory.pharmacy.column.batch'), field: 'batch_no', as: 'code' },
    {
      title: t('inventory.pharmacy.column.expires'),
      field: 'expiry_date',
      as: 'date',
      // Compared with null, so that a batch with 0 days left still says so.
      sub: ({ days_left }) =>
        days_left !== null && t('inventory.pharmacy.expiry.days_left', { days: days_left }),
    },
    { title: t('inventory.pharmacy.column.quantity'), field: 'quantity', as: 'number', phone: 'end' },
  ];

  // The first two tables say so when they are empty. The third is given no such text and vanishes,
  // while its figure above still shows 0.
  return (
    <Loaded query={alerts}>
      {({ expired, expiring, restricted_low }) => (
        <>
          <Row className="pharmacy-horizon">
            <NumberField
              value={horizon}
              onChange={setHorizon}
              label={t('inventory.pharmacy.expiry.horizon')}
              hint={t('inventory.pharmacy.expiry.horizon_hint')}
            />
            <Button icon={Pencil} className="push" onClick={() => navigate('/inventory/batches/manage')}>
              {t('inventory.pharmacy.expiry.manage')}
            </Button>
          </Row>
          <Columns least={160}>
            <Stat
              label={t('inventory.pharmacy.expiry.expired_stat')}
              value={number(expired.length)}
              tone={expired.length > 0 ? 'bad' : undefined}
            />
            <Stat
              label={expiringTitle}
              value={number(expiring.length)}
              tone={expiring.length > 0 ? 'warn' : undefined}
            />
            <Stat
              label={t('inventory.pharmacy.expiry.restricted_low_stat')}
              value={number(restricted_low.length)}
            />
          </Columns>
          <DeskTable
            title={t('inventory.pharmacy.expiry.expired_title')}
            icon={TriangleAlert}
            rows={expired}
            none={none}
            columns={batchColumns}
            rowActions={mayWriteOff ? (batch) => [writeOff(batch)] : undefined}
          />
          <DeskTable
            title={expiringTitle}
            icon={CalendarClock}
            rows={expiring}
            none={none}
            columns={batchColumns}
          />
          <DeskTable
            title={t('inventory.pharmacy.expiry.restricted_low_title')}
            icon={ShieldAlert}
            rows={restricted_low}
            columns={[
              { title: t('inventory.pharmacy.column.item'), field: 'name' },
              { title: t('inventory.pharmacy.column.on_hand'), field: 'quantity', as: 'number' },
              { title: t('inventory.pharmacy.column.reorder_level'), field: 'reorder_level', as: 'number' },
            ]}
          />
          {countQuestion}
        </>
      )}
    </Loaded>
  );
}

/** The row action that takes a whole batch out of stock. The batch brings its own warehouse. */
function useWriteOff() {
  // The caller must render `countQuestion` somewhere, or the question that `askingCount` may put
  // can't be seen and the write-off can't go on.
  const { t } = useT();
  const callOnce = useOnce();
  const { attempt } = useAttempt();
  const { askingCount, countQuestion } = useBeforeCount();
  const label = t('inventory.pharmacy.write_off.action');
  const writeOff = ({ id, product_id, quantity, batch_no }: DatedBatch) => ({
    label,
    ariaLabel: `${label}: ${batch_no}`,
    icon: Trash2,
    // The confirmation comes first, then `askingCount`, which hands over `before_count` for the
    // call. The quantity is the batch's whole stock as the row lists it: a batch shown with 12
    // sends 12. The note is stored as fixed English text with the batch number, whatever language
    // the user has chosen.
    onClick: () =>
      attempt(
        () =>
          askingCount((before_count) =>
            callOnce('inventory.adjust', {
              product_id,
              batch_id: id,
              quantity,
              reason: 'expiry',
              note: `Expired batch ${batch_no}`,
              before_count,
            }),
          ),
        {
          ask: {
            title: t('inventory.pharmacy.write_off.title', { batch: batch_no }),
            message: t('inventory.pharmacy.write_off.message'),
            confirmLabel: label,
            tone: 'primary',
          },
          done: t('inventory.pharmacy.write_off.done'),
          failed: t('inventory.pharmacy.write_off.failed'),
        },
      ),
  });
  // Both parts must come from the same call of this hook, as the action puts its question through
  // the state behind `countQuestion`.
  return { writeOff, countQuestion };
}
