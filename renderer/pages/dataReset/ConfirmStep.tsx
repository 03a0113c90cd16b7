/*
 * Asks for the final confirmation of a reset and carries it out. The user must tick the
 * acknowledgement, type the phrase from the overview and give a password before the button
 * unlocks. Success passes the outcome to onDone. If the plan has changed in the meantime, the user
 * is sent back to review the new one.
 */
import { ArrowLeft, Eraser, TriangleAlert } from 'lucide-react';

import type { ResetOverview, ResetPlan } from '../../../main/services/dataReset/records.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { resettingHere } from '../../core/mainEvents.ts';
import { errorMessage, isPosError } from '../../core/refusals.ts';
import {
  Button,
  Checkbox,
  Form,
  FormError,
  Notice,
  Row,
  SaveButton,
  TextField,
  useForm,
  useToast,
} from '../../kit/index.ts';
import type { ResetOutcome } from './DoneStep.tsx';

type ConfirmStepProps = {
  overview: ResetOverview;
  plan: ResetPlan;
  /** Goes back, with this plan or with the one that has replaced it. */
  onReview: (plan: ResetPlan) => void;
  onDone: (outcome: ResetOutcome) => void;
};

export function ConfirmStep({ overview, plan, onReview, onDone }: ConfirmStepProps) {
  const { t } = useT();
  const { push } = useToast();
  const form = useForm({
    initial: { acknowledged: false, phrase: '', password: '' },
    untracked: ['acknowledged', 'phrase', 'password'],
    refusals: { invalid_credentials: 'password', 'errors.data_reset.phrase_mismatch': 'phrase' },
    async save(confirmation) {
      // Raised before the call so that it already holds while the reset runs. Only a failure
      // lowers it again here; after a success it stays raised.
      resettingHere(true);
      try {
        // The groups come from the reviewed plan, so what is performed is what the user was shown.
        return await call('dataReset.perform', { groups: plan.groups, ...confirmation });
      } catch (failure) {
        resettingHere(false);
        const changed = changedPlan(failure);
        // Other failures go back to the form, where the refusals listed above are tied to the
        // password or the phrase.
        if (!changed) throw failure;
        push({
          level: 'warning',
          title: t('settings.data_reset.plan_changed_title'),
          body: errorMessage(failure),
        });
        // The new plan has to be reviewed before it can be confirmed, so the reset isn't retried
        // here. The false that follows stands in for a result, and onSaved couldn't work with it
        // because it reads result.reset_id.
        onReview(changed);
        return false;
      }
    },
    // The two cloud values differ: the one in the answer becomes status, while the outcome's own
    // cloud flag tells whether the overview is in 'cloud' mode.
    onSaved: ({ result, backup, cloud: status }) =>
      onDone({
        reset_id: result.reset_id,
        rows: result.total,
        backup,
        cloud: overview.cloud === 'cloud',
        status,
      }),
  });
  const { acknowledged, phrase, password } = form.values;
  // Spaces around the typed phrase are forgiven, but letter case and inner spaces must match
  // exactly.
  const phraseMatches = phrase.trim() === overview.phrase;
  // The password only has to be filled in at this point. Whether it is right is decided by the
  // reset call, which refuses with invalid_credentials.
  const ready = acknowledged && phraseMatches && password !== '';
  const count = plan.total;

  return (
    <Form form={form} canSave={ready}>
      <Notice tone="warn" icon={TriangleAlert}>
        {t('settings.data_reset.final_warning', { count })}
      </Notice>
      <Checkbox
        label={t('settings.data_reset.acknowledge', { count })}
        checked={acknowledged}
        onChange={(acknowledged) => form.set({ acknowledged })}
      />
      <TextField
        {...form.field('phrase')}
        required
        autoComplete="off"
        spellCheck={false}
        aria-invalid={phrase !== '' && !phraseMatches}
        label={t('settings.data_reset.type_phrase', { phrase: overview.phrase })}
      />
      <TextField
        {...form.field('password')}
        required
        type="password"
        autoComplete="current-password"
        label={t('settings.data_reset.password')}
        hint={t('settings.data_reset.password_hint')}
      />
      <FormError form={form} />
      <Row className="reset-actions">
        <Button type="button" icon={ArrowLeft} disabled={form.busy} onClick={() => onReview(plan)}>
          {t('common.actions.back')}
        </Button>
        <SaveButton form={form} variant="danger" icon={Eraser} disabled={!ready}>
          {t('settings.data_reset.perform', { count })}
        </SaveButton>
      </Row>
    </Form>
  );
}

/**
 * Gives the replacement plan only for the reset_plan_changed refusal. If that refusal carries no
 * plan, the result is undefined too, and save rethrows it like any other failure.
 */
function changedPlan(failure: unknown): ResetPlan | undefined {
  if (!isPosError(failure) || failure.code !== 'reset_plan_changed') return undefined;
  return (failure.details as { plan?: ResetPlan } | undefined)?.plan;
}
