/*
 * Dialog that gives a worker a piece of work, or hands an existing task to someone else. For new
 * work, the typed code is looked up on saving, first among garments and then among batches, and
 * the user is asked which one is meant if several match. A task being handed over already knows
 * its work, so the lookup is skipped. If the service refuses because the worker has too much
 * assigned, the user may confirm and the same request is sent again with an override.
 */
import { useState } from 'react';
import type { WorkerTask, WorkloadEntry } from '../../../main/services/workforce/records.ts';
import { mayBePrintedAs } from '../../../shared/business/numbering.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { dotted, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { errorCode, errorMessage } from '../../core/refusals.ts';
import { useStages } from '../../features/atelier/index.ts';
import {
  DateTimeField,
  FormDialog,
  NumberField,
  SelectField,
  TextField,
  toIso,
  toLocal,
  useConfirm,
  useForm,
  useToast,
} from '../../kit/index.ts';

/**
 * As built by the lookup, a work comes from either a garment line or a batch. The name is also
 * what the user's choice is matched by, not just a label.
 */
type Work = { name: string; line_id?: number; batch_id?: number };

/**
 * The garments with this work order code, or else the batches with this number. Two computers may have printed it. Who did
 * what is often written down after the pieces are on the shelf.
 */
async function findWork(code: string, withBatches: boolean): Promise<Work[]> {
  // The lookup is refused where the atelier is switched off; a batch may still match.
  const found = await call('atelier.lookup', { code }).catch(() => null);
  // A garment match ends the search, so batches are considered only when the lookup gave no line.
  if (found?.line_id)
    return found.open.map(({ line_id, customer_name, garment_type, code }) => ({
      name: dotted(customer_name, garment_type, code),
      line_id: line_id ?? undefined,
    }));
  // Batches of every status are fetched and just the cancelled ones dropped, so a finished batch
  // can still be given work.
  const batches = withBatches ? await call('production.batches', { status: 'all' }) : [];
  return batches
    .filter(({ batch_no, status }) => status !== 'cancelled' && mayBePrintedAs(batch_no, code))
    .map(({ id, product_name, batch_no }) => ({ name: dotted(product_name, batch_no), batch_id: id }));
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
  // Both the permission and the module are needed to read the bills. Otherwise the query stays off
  // and the list is empty, leaving the worked stages alone.
  const readsBills = useApp((app) => app.can('production.use')) && makesBatches;
  const bills = useQuery('production.boms', undefined, { enabled: readsBills }).data ?? [];
  const { worked } = useStages();
  // A bill may name a stage of its own, such as varnishing, which it pays for.
  const named = new Set(bills.flatMap((bill) => bill.stages));
  // Worked stages come first, followed by stages named only on bills. A bill's stage is skipped if
  // it equals a worked stage's value or label: with value "cut" and label "Cutting", a bill saying
  // "Cutting" adds nothing, while "Varnishing" is added as both value and label.
  const stages = [
    ...worked,
    ...[...named]
      .filter((stage) => !worked.some(({ value, label }) => value === stage || label === stage))
      .map((stage) => ({ value: stage, label: stage })),
  ];
  // The last lookup that did not settle on one work, kept with its code so that it can be told
  // when the code has changed since.
  const [printed, setPrinted] = useState<{ code: string; works: Work[] } | null>(null);
  const form = useForm({
    // A user_id of 0 means nobody is chosen yet and keeps saving disabled. A task being handed
    // over fills in its code, stage, pieces and due time.
    initial: () => ({
      user_id: 0,
      code: moved?.reference ?? '',
      /** Which one is meant where several were printed with the code. */
      meant: '',
      stage: moved?.stage ?? '',
      pieces: String(moved?.pieces ?? ''),
      due: toLocal(moved?.due_at),
    }),
    async save({ user_id, code: typed, meant, stage, pieces, due }) {
      const code = typed.trim();
      const works = moved ? [] : await findWork(code, makesBatches);
      // A single match is taken at once. With several, nothing is meant on the first save, so none
      // is found and the choice is shown; the next save looks the code up again and picks by name.
      const work = moved ?? (works.length > 1 ? works.find(({ name }) => name === meant) : works[0]);
      // Returning false keeps the dialog open. The warning is for no match at all, since several
      // matches bring up a field that explains itself.
      if (!work) {
        setPrinted({ code, works });
        if (works.length === 0) push({ level: 'warning', title: t('fashion.workers.scan_needed') });
        return false;
      }
      // Pieces left empty or at 0 are sent as null. A handover also names the task it replaces and
      // carries over whether it is rework; new work sends neither.
      const task = {
        user_id,
        stage,
        line_id: work.line_id,
        batch_id: work.batch_id,
        due_at: toIso(due, moved?.due_at) ?? null,
        pieces: readNumber(pieces) || null,
        ...(moved && { instead_of: moved.id, is_rework: moved.is_rework === 1 }),
      };
      try {
        // The await matters: without it a refusal would leave the function without reaching the
        // catch below.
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
        // Declining passes on the original refusal, so the form treats the save as failed and
        // nothing is assigned.
        if (!anyway) throw failure;
        // The override is sent only after the user agreed. A refusal of this second call is not
        // caught here and goes to the form.
        return call('workforce.assign', { ...task, override: true });
      }
    },
    done: { title: t('fashion.workers.task_given'), body: t('fashion.production.sent_back_body') },
    failed: t('fashion.workers.give_failed'),
    onClose,
  });
  const { user_id, code, stage } = form.values;
  // The choices count only while the code is still the one looked up. Changing A12 to A13 hides
  // them, and spaces around the code make no difference.
  const choices = printed?.code === code.trim() ? printed.works : [];

  // In a handover the code and stage are locked, and the pieces are capped at the task's own
  // number when it has one.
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
      {choices.length > 1 && (
        <SelectField
          {...form.field('meant')}
          required
          label={t('fashion.col.order')}
          hint={t('errors.atelier.printed_twice', { scan_code: code.trim() })}
          options={choices.map(({ name }) => ({ value: name, label: name }))}
        />
      )}
      <SelectField
        {...form.field('stage')}
        required
        disabled={Boolean(moved)}
        label={t('fashion.col.stage')}
        options={stages}
      />
      <NumberField
        {...form.field('pieces')}
        min={0}
        max={moved?.pieces}
        label={t('fashion.atelier.pieces')}
        hint={!moved && t('fashion.workers.pieces_hint')}
      />
      <DateTimeField {...form.field('due')} label={t('fashion.col.due')} />
    </FormDialog>
  );
}
