/*
 * Lists the stock counts and lays live run states over the loaded rows. Progress events fill a map
 * by count id, which decides the status badge, the note below it, whether a count can be run, and
 * what the open sheet is told about its run. A single id says which sheet is shown; a link, a
 * click on a row and the start dialog all set it. The rows and the sheet share one `runCount`,
 * whose dialogs are rendered at the end of the page.
 */
import { ClipboardList, Play, Plus } from 'lucide-react';
import { useEffect, useState } from 'react';
import type { CountRow, CountRunState } from '../../../../main/services/inventory/counts/records.ts';
import { onEvent } from '../../../core/calls.ts';
import { titleCase } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useCustomColumns } from '../../../features/customFields/index.ts';
import { Page } from '../../../features/page/index.ts';
import { Button, List, StatusBadge, useAddress, usePages } from '../../../kit/index.ts';
import { CountSheet } from './CountSheet.tsx';
import { type CountChoice, StartCountDialog } from './StartCountDialog.tsx';
import { useRunCount } from './useRunCount.ts';

/** Stock counts: starting them, and following those that are being applied. "?open=7" opens a count's sheet. */
export default function CountsPage() {
  const { t, tk } = useT();
  const counts = usePages('stock-counts', 'inventory.counts', {});
  const customColumns = useCustomColumns('stock_counts', counts.rows);
  const runs = useRunStates();
  const { runCount, busy, dialog, countQuestion } = useRunCount();
  const [starting, setStarting] = useState(false);
  const [choice, setChoice] = useState<CountChoice>({
    kind: 'full',
    warehouse_id: null,
    category_id: null,
  });

  const [openId, setOpenId] = useState<number | null>(null);
  const address = useAddress();
  const linked = Number(address.params.get('open'));
  // Runs after each render, as it has no dependency list, so a link followed while the page is
  // already open works too. Without `open` the number is 0, and for a text that is no number it is
  // NaN; both stop at the check. Clearing the parameter keeps a closed sheet from being opened
  // again by the next render.
  useEffect(() => {
    if (!linked) return;
    setOpenId(linked);
    address.set({ open: null });
  });

  // Only a reported 'running' overrides the row, which may have been loaded before the run began.
  // With any other report, or none, the loaded status counts.
  const statusOf = (row: CountRow) => (runs.get(row.id)?.status === 'running' ? 'running' : row.status);
  function statusNote(row: CountRow) {
    if (statusOf(row) !== 'running')
      return row.run_error && <span className="quantity bad">{row.run_error}</span>;
    // A row may be loaded as running before an event about it has reached this page; then there
    // are no figures yet, and no note.
    const run = runs.get(row.id);
    return run && t('inventory.counts.run_progress', { applied: run.applied, counted: run.counted });
  }

  const startButton = (
    <Button variant="primary" icon={Plus} onClick={() => setStarting(true)}>
      {t('inventory.counts.start')}
    </Button>
  );
  return (
    <Page
      title={t('inventory.counts.title')}
      description={t('inventory.counts.description')}
      actions={startButton}
    >
      <List
        {...counts}
        label={t('inventory.counts.title')}
        onOpen={(row) => setOpenId(row.id)}
        columns={[
          { title: t('inventory.counts.column.reference'), field: 'count_no', as: 'code' },
          { title: t('inventory.counts.column.warehouse'), field: 'warehouse_name' },
          {
            title: t('inventory.counts.column.type'),
            field: 'kind',
            cell: (row) => tk(`inventory.counts.kind.${row.kind}`, undefined, titleCase(row.kind)),
          },
          { title: t('inventory.counts.column.items'), field: 'item_count', as: 'number' },
          { title: t('inventory.counts.column.started'), field: 'created_at', as: 'dateTime' },
          {
            title: t('inventory.counts.column.status'),
            field: 'status',
            cell: (row) => <StatusBadge status={statusOf(row)} />,
            sub: statusNote,
            phone: 'end',
          },
          ...customColumns,
          { title: t('common.record.updated'), field: 'updated_at', as: 'stamp', phone: 'hidden' },
        ]}
        rowActions={(row) => [
          statusOf(row) === 'open' && {
            label: t('inventory.counts.run'),
            ariaLabel: t('inventory.counts.run_for', { count_no: row.count_no }),
            icon: Play,
            disabled: busy,
            // The action goes as soon as a run is reported, even if the row still says 'open'.
            // `busy` disables it in all rows at once.
            onClick: () => runCount(row.id),
          },
        ]}
        empty={{
          icon: ClipboardList,
          title: t('inventory.counts.empty.title'),
          message: t('inventory.counts.empty.message'),
          action: startButton,
        }}
      />
      {starting && (
        <StartCountDialog
          choice={choice}
          onChoice={setChoice}
          onStarted={setOpenId}
          onClose={() => setStarting(false)}
        />
      )}
      {openId !== null && (
        <CountSheet
          key={openId}
          id={openId}
          run={runs.get(openId)}
          runCount={runCount}
          onClose={() => setOpenId(null)}
        />
      )}
      {dialog}
      {countQuestion}
    </Page>
  );
}

/** The last reported state of each run, by its count's id. */
function useRunStates(): ReadonlyMap<number, CountRunState> {
  const [runs, setRuns] = useState<ReadonlyMap<number, CountRunState>>(new Map());
  // Subscribes once, so the handler must build on the map that the updater receives, not on the
  // `runs` of the first render. Copying the map gives React a new object to notice, and the result
  // of `onEvent` is returned as the effect's cleanup.
  useEffect(
    () => onEvent('event.countProgress', (run) => setRuns((all) => new Map(all).set(run.count_id, run))),
    [],
  );
  return runs;
}
