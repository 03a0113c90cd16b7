import { useEffect, useState } from 'react';
import type { CountLine, CountRunState } from '../../../../main/services/inventory/counts/records.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { RecordStamp } from '../../../core/people.tsx';
import { useQuery } from '../../../core/queries.ts';
import { ApprovalTrail } from '../../../features/approvals/index.ts';
import {
  Button,
  Drawer,
  Loaded,
  Notice,
  ProgressBar,
  Row,
  Stack,
  StatusBadge,
  useAttempt,
  useConfirmDiscard,
  useUnsavedChanges,
} from '../../../kit/index.ts';
import { DocumentFields } from '../DocumentFields.tsx';
import { CountLines, readCounted } from './CountLines.tsx';

type Props = {
  id: number;
  /** From the progress events; it can be newer than the count as it was read. */
  run?: CountRunState;
  runCount: (id: number) => Promise<boolean>;
  onClose: () => void;
};

/** Where the counted quantities are typed. Only edited lines are saved, so several people can share one count. */
export function CountSheet({ id, run, runCount, onClose }: Props) {
  const { t } = useT();
  const confirmDiscard = useConfirmDiscard();
  const { busy, attempt } = useAttempt();
  // Not live: every sale in the shop would read thousands of lines again.
  const query = useQuery('inventory.getCount', { id }, { live: false });
  const { data: count, revalidate } = query;
  const runStatus = run?.status;
  useEffect(() => {
    if (runStatus) void revalidate();
  }, [runStatus, revalidate]);

  const [edits, setEdits] = useState<ReadonlyMap<number, string>>(new Map());
  const textOf = (line: CountLine) => edits.get(line.id) ?? String(line.counted_quantity ?? '');
  const running = count?.status === 'running' || runStatus === 'running';
  const open = count?.status === 'open' && !running;
  const unsaved = open && edits.size > 0;
  useUnsavedChanges(() => unsaved);

  const lines = count?.items ?? [];
  const counted = lines.filter((line) => textOf(line) !== '').length;
  const applied = run?.applied ?? count?.progress.applied ?? 0;
  const figures = { counted, total: lines.length };

  async function saveEdits() {
    const items = lines
      .filter((line) => edits.has(line.id))
      .map((line) => {
        const counted_quantity = readCounted(textOf(line));
        // The line may have been scrolled out of sight.
        if (counted_quantity === undefined)
          throw new Error(t('inventory.counts.sheet.unreadable', { name: line.name }));
        return { id: line.id, counted_quantity };
      });
    query.setData(await call('inventory.saveCountItems', { count_id: id, items }));
    // What was typed while the request ran is still to be saved.
    setEdits((now) => new Map([...now].filter(([lineId, text]) => edits.get(lineId) !== text)));
  }

  const failed = t('inventory.counts.toast.save_failed');
  const saveAndRun = () =>
    attempt(
      async () => {
        await saveEdits();
        if (await runCount(id)) onClose();
      },
      { failed },
    );

  return (
    <Drawer
      size="lg"
      title={count?.count_no ?? t('inventory.counts.sheet.fallback_title')}
      description={count?.warehouse_name}
      onClose={async () => (!unsaved || (await confirmDiscard())) && onClose()}
      footer={
        open && (
          <>
            <span className="muted push">{counted === 0 && t('inventory.counts.sheet.need_one')}</span>
            <Button
              loading={busy}
              onClick={() => attempt(saveEdits, { failed, done: t('inventory.counts.toast.saved') })}
            >
              {t('inventory.counts.sheet.save_progress')}
            </Button>
            <Button variant="primary" loading={busy} disabled={counted === 0} onClick={saveAndRun}>
              {t('inventory.counts.sheet.run_now')}
            </Button>
          </>
        )
      }
    >
      <Loaded query={query}>
        {(count) => (
          <Stack>
            <Row>
              <StatusBadge status={running ? 'running' : count.status} />
              {applied > 0 && count.status !== 'completed'
                ? t('inventory.counts.sheet.progress_applied', { ...figures, applied })
                : t('inventory.counts.sheet.progress', figures)}
            </Row>
            <ApprovalTrail area="stock_count" entityId={id} />
            <DocumentFields kind="stock_counts" record={count} />
            {running && (
              <Stack gap="xs">
                <ProgressBar
                  value={applied}
                  max={Math.max(1, run?.counted ?? counted)}
                  label={t('inventory.counts.sheet.applying')}
                />
                <p className="muted">{t('inventory.counts.sheet.applying')}</p>
              </Stack>
            )}
            {!running && count.run_error && (
              <Notice tone="bad">{t('inventory.counts.sheet.run_error', { error: count.run_error })}</Notice>
            )}
            <CountLines
              count={count}
              editable={open}
              textOf={textOf}
              onType={(line, text) => setEdits((now) => new Map(now).set(line.id, text))}
            />
            <RecordStamp record={count} />
          </Stack>
        )}
      </Loaded>
    </Drawer>
  );
}
