/*
 * Asks how many pieces of each size came out good or rejected, then completes the batch with these
 * counts. Each output of the batch becomes one count line, prefilled with the pieces still left of
 * it. The good figure follows the rejected one until somebody types it, and the same function
 * supplies it to the input, the running total and the saved call. Saving goes through askingCount,
 * which supplies the before_count that is sent along, and its question is rendered at the end of
 * the dialog. Warnings about open tasks, scrapped pieces and a differing total inform without
 * blocking anything here.
 */
import type { BatchDetail } from '../../../main/services/production/records.ts';
import { piecesLeft } from '../../../shared/fashion/production.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { call } from '../../core/calls.ts';
import { useStages } from '../../features/atelier/index.ts';
import { useMakingT } from '../../features/making/index.ts';
import { useBeforeCount } from '../../features/stock/index.ts';
import {
  DateField,
  FormDialog,
  LineItems,
  Notice,
  NumberInput,
  ToggleField,
  useForm,
} from '../../kit/index.ts';
import { sizeName } from './batchSections.tsx';

/** Counts the good and the rejected pieces of each size, and puts the good ones into stock. */
export function CompleteModal({ detail, onClose }: { detail: BatchDetail; onClose: () => void }) {
  const { t } = useMakingT();
  const { wordFor } = useStages();
  const { askingCount, countQuestion } = useBeforeCount();
  // Pieces scrapped in rework that no earlier count has covered. The sum starts at minus the
  // pieces already rejected: with entries of 3 and 2 scrapped and 4 rejected before, 1 is left.
  // Zero or less shows no notice and prefills nothing.
  const scrapped = detail.rework
    .filter(({ status }) => status === 'scrapped')
    // Some may have been counted with an earlier part of the batch.
    .reduce((sum, { quantity }) => sum + quantity, -detail.batch.rejected_qty);
  // Of several sizes, only a person knows which was scrapped.
  const rejected = scrapped > 0 && detail.outputs.length === 1 ? String(scrapped) : '';
  // The lines are copied from the batch detail into form state, so typing never changes the detail
  // itself.
  const form = useForm({
    initial: () => ({
      expiry_date: '',
      more_to_come: false,
      counts: detail.outputs.map(
        (output): Count => ({
          id: output.id,
          size: sizeName(output),
          planned: piecesLeft(output),
          good: null,
          rejected,
        }),
      ),
    }),
    // Sends one entry for each output, including those with zero pieces. Text that cannot be read
    // as a number is sent as 0.
    save: ({ counts, expiry_date, more_to_come }) =>
      askingCount((before_count) =>
        call('production.complete', {
          batch_id: detail.batch.id,
          outputs: counts.map((count) => ({
            output_id: count.id,
            produced: readNumber(goodOf(count)) ?? 0,
            rejected: readNumber(count.rejected) ?? 0,
          })),
          more_to_come,
          expiry_date,
          before_count,
        }),
      ),
    done: { title: t('fashion.production.on_shelf'), body: t('fashion.production.on_shelf_body') },
    failed: t('fashion.production.complete_failed'),
    onClose,
  });
  // What is left of the whole batch, not what was first planned, so a batch completed in parts is
  // compared with its remainder.
  const planned = detail.batch.left;
  // Good and rejected pieces both count towards the remainder. With 10 left and 7 good plus 1
  // rejected, counted is 8: the warning shows until more_to_come is ticked, and the toggle speaks
  // of the 2 outstanding. A count of 12 warns whatever the toggle says.
  const counted = form.values.counts.reduce(
    (sum, count) => sum + (readNumber(goodOf(count)) ?? 0) + (readNumber(count.rejected) ?? 0),
    0,
  );
  const title = t('fashion.production.what_made');
  // Tasks still open on the batch, each as the person with the stage in brackets. They are only
  // named in a warning.
  const open = detail.open_tasks.map(({ stage, full_name }) => `${full_name} (${wordFor(stage)})`);

  return (
    <FormDialog form={form} title={title} saveLabel={t('fashion.production.put_on_shelf')}>
      {open.length > 0 && (
        <Notice tone="warn">{t('fashion.production.open_tasks', { tasks: open.join(', ') })}</Notice>
      )}
      {scrapped > 0 && (
        <Notice tone="warn">{t('fashion.production.scrapped_pieces', { count: scrapped })}</Notice>
      )}
      {counted !== planned && !(form.values.more_to_come && counted < planned) && (
        <Notice tone="warn">{t('fashion.production.other_than_planned', { planned, counted })}</Notice>
      )}
      <LineItems
        label={title}
        lines={form.values.counts}
        onChange={(counts) => form.set({ counts })}
        lineKey={({ id }) => id}
        removable={false}
        columns={[
          {
            header: t('fashion.production.size'),
            cell: ({ size, planned }) => (
              <>
                {size}{' '}
                <span className="muted">{t('fashion.production.planned_paren', { count: planned })}</span>
              </>
            ),
          },
          ...(['good', 'rejected'] as const).map((column) => ({
            header: t(`fashion.production.${column}`),
            width: 120,
            // The column name doubles as the key of the patch. Typing into rejected leaves good at
            // null, so the good figure moves along; typing into good stores a string and ends that
            // link for this size.
            cell: (count: Count, change: (patch: Partial<Count>) => void) => (
              <NumberInput
                aria-label={t(`fashion.production.${column}_size`, { size: count.size })}
                whole
                min={0}
                value={column === 'good' ? goodOf(count) : count.rejected}
                onChange={(typed) => change({ [column]: typed })}
              />
            ),
          })),
        ]}
      />
      {counted < planned && (
        <ToggleField
          {...form.field('more_to_come')}
          label={t('fashion.production.more_to_come', { count: planned - counted })}
          hint={t('fashion.production.more_to_come_hint')}
        />
      )}
      {detail.batch.track_expiry === 1 && (
        <DateField {...form.field('expiry_date')} required label={t('inventory.batches.field.expiry')} />
      )}
      {countQuestion}
    </FormDialog>
  );
}

/**
 * One line of the form. The numbers stay as typed text until they are read, and null in good means
 * that nobody has counted yet, which differs from an empty string.
 */
type Count = { id: number; size: string; planned: number; good: string | null; rejected: string };

/** Until somebody counts the good ones, they are those that were not rejected. */
function goodOf({ planned, good, rejected }: Count): string {
  // With 10 planned and 2 rejected this gives "8"; with 12 rejected it stops at "0" instead of
  // going negative. Only null is replaced, so a field that was emptied by hand stays empty.
  return good ?? String(Math.max(0, planned - (readNumber(rejected) ?? 0)));
}
