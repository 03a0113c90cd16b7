import type { WorkerTask, WorkloadEntry } from '../../../main/services/workforce/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { errorCode, errorMessage } from '../../core/refusals.ts';
import { useStages } from '../../features/atelier/index.ts';
import {
  DateTimeField,
  FormDialog,
  SelectField,
  TextField,
  toIso,
  toLocal,
  useConfirm,
  useForm,
  useToast,
} from '../../kit/index.ts';

/** The garment with this work order code, or else the open batch with this number. */
async function findWork(code: string, withBatches: boolean) {
  // The lookup is refused where the atelier is switched off; a batch may still match.
  const line_id = (await call('atelier.lookup', { code }).catch(() => null))?.line_id;
  if (line_id) return { line_id };
  const batches = withBatches ? await call('production.batches', { status: 'open' }) : [];
  const batch = batches.find(({ batch_no }) => batch_no.toLowerCase() === code.toLowerCase());
  return batch && { batch_id: batch.id };
}

type Props = {
  people: readonly WorkloadEntry[];
  /** Whoever is chosen takes it over. */
  task?: WorkerTask;
  onClose: () => void;
};

export function AssignModal({ people, task: moved, onClose }: Props) {
  const { t } = useT();
  const { push } = useToast();
  const confirm = useConfirm();
  const makesBatches = useApp((app) => app.moduleOn('production'));
  const stages = useStages().worked;
  const form = useForm({
    initial: () => ({
      user_id: 0,
      code: moved?.reference ?? '',
      stage: moved?.stage ?? '',
      due: toLocal(moved?.due_at),
    }),
    async save({ user_id, code, stage, due }) {
      const work = moved
        ? { line_id: moved.line_id, batch_id: moved.batch_id }
        : await findWork(code.trim(), makesBatches);
      if (!work) {
        push({ level: 'warning', title: t('fashion.workers.scan_needed') });
        return false;
      }
      const task = {
        user_id,
        stage,
        ...work,
        due_at: toIso(due, moved?.due_at) ?? null,
        ...(moved && { instead_of: moved.id, pieces: moved.pieces, is_rework: moved.is_rework === 1 }),
      };
      try {
        return await call('workforce.assign', task);
      } catch (failure) {
        if (errorCode(failure) !== 'over_assigned') throw failure;
        const anyway = await confirm({
          title: t('fashion.workers.give_task'),
          message: t('fashion.workers.give_anyway', { message: errorMessage(failure) }),
          confirmLabel: t('fashion.workers.give_anyway_yes'),
          tone: 'primary',
          focusCancel: true,
        });
        if (!anyway) throw failure;
        return call('workforce.assign', { ...task, override: true });
      }
    },
    done: { title: t('fashion.workers.task_given'), body: t('fashion.production.sent_back_body') },
    failed: t('fashion.workers.give_failed'),
    onClose,
  });
  const { user_id, code, stage } = form.values;

  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('fashion.workers.give_task')}
      saveLabel={t('fashion.workers.give')}
      canSave={user_id > 0 && code.trim() !== '' && stage !== ''}
      enterSaves={false}
    >
      <SelectField
        {...form.field('user_id')}
        required
        autoFocus
        label={t('fashion.workers.who')}
        options={people.map(({ user_id, full_name, open, limit }) => ({
          value: user_id,
          label: `${full_name} (${number(open)}/${number(limit)})`,
        }))}
      />
      <TextField
        {...form.field('code')}
        required
        disabled={Boolean(moved)}
        maxLength={80}
        label={t('fashion.workers.work_order_or_batch')}
        placeholder={t('fashion.workers.code_placeholder')}
      />
      <SelectField
        {...form.field('stage')}
        required
        disabled={Boolean(moved)}
        label={t('fashion.col.stage')}
        options={stages}
      />
      <DateTimeField {...form.field('due')} label={t('fashion.col.due')} />
    </FormDialog>
  );
}
