/*
 * Shows one person's finished tasks in a drawer, and a small form over it for correcting a single
 * task. The drawer asks for the person's tasks between the two dates and keeps those that are
 * done. Picking the pencil on a row puts that task in state, which opens the form; the form sends
 * the new count under the task's id, and closing it clears the state again.
 */
import { Pencil, Users } from 'lucide-react';
import type { WorkerProductivity } from '../../../main/services/hr/pay/records.ts';
import type { WorkerTask } from '../../../main/services/workforce/records.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useStages } from '../../features/atelier/index.ts';
import { Drawer, FormDialog, List, NumberField, useEditedRow, useForm } from '../../kit/index.ts';

/**
 * The dates come from the caller, so the tasks cover the same period as the figures in the
 * person's row.
 */
type Props = { person: WorkerProductivity; from: string; to: string; onClose: () => void };

/** What somebody finished in a period. Until it is paid, a manager can put right how many pieces they made. */
export function FinishedWork({ person: { user_id, full_name, earnings }, from, to, onClose }: Props) {
  const { t } = useT();
  const { wordFor } = useStages();
  // One of two conditions for the pencil. The other is that the task has no payroll_run_id,
  // because a task in a run has already been counted towards somebody's pay.
  const mayCorrect = useApp((app) => app.can('workforce.manage'));
  const tasks = useQuery('workforce.tasks', { user_id, from, to });
  // The answer can hold tasks in other states, so the status is checked here. Null is kept while
  // there is no data, which is not the same as an empty list of finished work.
  const finished = tasks.data?.filter(({ status }) => status === 'done') ?? null;
  const [corrected, setCorrected] = useEditedRow(finished, ({ id }) => id);
  return (
    <Drawer size="lg" title={full_name} onClose={onClose}>
      <List
        label={full_name}
        query={tasks}
        rows={finished}
        columns={[
          { title: t('fashion.workers.finished_at'), field: 'finished_at', as: 'dateTime' },
          {
            title: t('fashion.col.stage'),
            cell: ({ stage }) => wordFor(stage),
            // The reference and the garment share the second line of the stage cell, so they need
            // no columns of their own.
            sub: ({ reference, garment }) => dotted(reference, garment),
            phone: 'bare',
          },
          { title: t('fashion.atelier.pieces'), field: 'pieces', as: 'number' },
          earnings !== null && {
            title: t('fashion.workers.earned'),
            field: 'earnings',
            as: 'money',
            strong: true,
            phone: 'end',
          },
        ]}
        rowActions={(task) => [
          mayCorrect &&
            !task.payroll_run_id && {
              label: t('fashion.workers.correct_ref', { ref: task.reference ?? '' }),
              icon: Pencil,
              iconOnly: true,
              onClick: () => setCorrected(task),
            },
        ]}
        empty={{ icon: Users, title: t('fashion.workers.no_work') }}
      />
      {corrected && <CorrectTask task={corrected} onClose={() => setCorrected(null)} />}
    </Drawer>
  );
}

/**
 * Corrects the piece count of one task, downwards only. The field runs from 0 to the count that
 * the task has now: a task of 8 pieces can be set to 5, but not to 9.
 */
function CorrectTask({
  task: { id, reference, pieces },
  onClose,
}: {
  task: WorkerTask;
  onClose: () => void;
}) {
  const { t } = useT();
  const form = useForm({
    initial: { pieces: String(pieces) },
    // The form holds the count as text, so it is read back into a number before it is sent. The
    // field is required; the 0 stands in when no number can be read from the text.
    save: (values) => call('workforce.correctTask', { id, pieces: readNumber(values.pieces) ?? 0 }),
    done: t('common.toast.saved'),
    failed: t('common.toast.could_not_save'),
    onClose,
  });
  return (
    <FormDialog form={form} size="sm" title={t('fashion.workers.correct_ref', { ref: reference ?? '' })}>
      <NumberField
        {...form.field('pieces')}
        required
        autoFocus
        min={0}
        max={pieces}
        label={t('fashion.atelier.pieces')}
        hint={t('fashion.workers.correct_hint')}
      />
    </FormDialog>
  );
}
