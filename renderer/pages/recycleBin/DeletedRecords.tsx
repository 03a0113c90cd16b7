/*
 * Lists the deleted records and sends two kinds of call about them, one that restores a record at
 * once and one that removes it for good. A restore runs through `attempt`, which also supplies the
 * `busy` flag for the buttons. A purge takes two steps: the button only stores the record in
 * `purging`, and the dialog opened by that state makes the call once a reason has been entered.
 * The purge button is rendered only for users who hold the `record.purge` right.
 */
import { RotateCcw, Trash2, TriangleAlert } from 'lucide-react';
import { useState } from 'react';

import type { DeletedRecord } from '../../../main/services/recycleBin/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { dateTime, relative } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { SettingsCard } from '../../features/settings/index.ts';
import {
  Button,
  EmptyState,
  Notice,
  ReasonDialog,
  Row,
  Table,
  TableSkeleton,
  useAttempt,
} from '../../kit/index.ts';
import './deletedRecords.css';

/** The recycle bin: brings a deleted record back, or removes it permanently. */
export default function DeletedRecords() {
  const { t, tk } = useT();
  // Decides both the card's description and whether rows get a purge button. As that button is the
  // one place that fills `purging`, a user without the right can't reach the dialog.
  const mayPurge = useApp((app) => app.can('record.purge'));
  const list = useQuery('records.deleted');
  const { busy, attempt } = useAttempt();
  // The whole record is kept, not only its id, because the dialog needs its name and kind for the
  // texts and its entity and id for the call. Null means that no dialog is open.
  const [purging, setPurging] = useState<DeletedRecord | null>(null);

  // The key is put together from the entity at run time, so a new kind of record needs its own
  // `settings.deleted.kind.` text. The record's `label` is handed over along with the key.
  const kindOf = ({ entity, label }: DeletedRecord) =>
    tk(`settings.deleted.kind.${entity}`, undefined, label);
  // The list mixes several entities, so an id alone doesn't tell which record is meant; entity and
  // id travel together here, in the purge and in the row key.
  const restore = ({ entity, id, name }: DeletedRecord) =>
    attempt(() => call('records.restore', { entity, id }), {
      done: t('settings.deleted.toast.restored', { name }),
      failed: t('settings.deleted.toast.restore_failed'),
    });

  // Loading is tested before emptiness, or the empty message would show while the first answer is
  // still on its way. The deletion time is shown as relative text, so the cell carries the raw
  // `deleted_at` as its sort value and the exact time as its tooltip. `busy` disables the buttons
  // of all rows, not just of the row being restored.
  return (
    <SettingsCard
      flush
      title={t('settings.deleted.title')}
      description={t(
        mayPurge ? 'settings.deleted.description_purge' : 'settings.deleted.description_no_purge',
      )}
    >
      {list.loading ? (
        <TableSkeleton rows={4} cols={3} />
      ) : !list.data?.length ? (
        <EmptyState
          icon={Trash2}
          title={t('settings.deleted.empty_title')}
          message={t('settings.deleted.empty_message')}
        />
      ) : (
        <Table className="deleted-records" aria-label={t('settings.deleted.title')}>
          <thead>
            <tr>
              <th>{t('settings.deleted.column.name')}</th>
              <th>{t('settings.deleted.column.kind')}</th>
              <th>{t('settings.deleted.column.deleted')}</th>
              <td />
            </tr>
          </thead>
          <tbody>
            {list.data.map((record) => (
              <tr key={`${record.entity} ${record.id}`}>
                <td>
                  <bdi>{record.name}</bdi>
                </td>
                <td>{kindOf(record)}</td>
                <td data-sort-value={record.deleted_at} title={dateTime(record.deleted_at)}>
                  {relative(record.deleted_at)}
                </td>
                <td>
                  <Row>
                    <Button
                      type="button"
                      size="sm"
                      icon={RotateCcw}
                      disabled={busy}
                      onClick={() => restore(record)}
                    >
                      {t('settings.deleted.restore')}
                    </Button>
                    {mayPurge && (
                      <Button
                        type="button"
                        size="sm"
                        variant="danger"
                        icon={Trash2}
                        disabled={busy}
                        onClick={() => setPurging(record)}
                      >
                        {t('settings.deleted.purge')}
                      </Button>
                    )}
                  </Row>
                </td>
              </tr>
            ))}
          </tbody>
        </Table>
      )}
      {purging && (
        <ReasonDialog
          title={t('settings.deleted.purge_title')}
          description={t('settings.deleted.purge_description', { kind: kindOf(purging), name: purging.name })}
          label={t('settings.deleted.reason')}
          placeholder={t('settings.deleted.reason_placeholder')}
          minLength={3}
          confirmLabel={t('settings.deleted.purge')}
          done={t('settings.deleted.toast.purged', { name: purging.name })}
          failed={t('settings.deleted.toast.purge_failed')}
          onConfirm={(reason) => call('records.purge', { entity: purging.entity, id: purging.id, reason })}
          onClose={() => setPurging(null)}
        >
          <Notice tone="warn" icon={TriangleAlert}>
            {t('settings.deleted.purge_warning')}
          </Notice>
        </ReasonDialog>
      )}
    </SettingsCard>
  );
}
