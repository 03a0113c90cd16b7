/*
 * Lets the owner, and nobody else, walk through a data reset in four steps. The page first loads
 * an overview of the groups that can be cleared, then hands it to a wizard that shows one step at
 * a time. Steps never talk to each other: each calls back into the wizard, which stores the next
 * step together with the plan or outcome that step needs. The selection made in the first step is
 * kept in the wizard too, so it survives a return from the review.
 */
import { Eraser, Shield } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';

import type { ResetOverview, ResetPlan } from '../../../main/services/dataReset/records.ts';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { SettingsCard } from '../../features/settings/index.ts';
import { EmptyState, Icon, Loaded, Spinner, Tag } from '../../kit/index.ts';
import { type Choice, ChooseStep } from './ChooseStep.tsx';
import { ConfirmStep } from './ConfirmStep.tsx';
import { DoneStep, type ResetOutcome } from './DoneStep.tsx';
import { ReviewStep } from './ReviewStep.tsx';
import './dataReset.css';

/**
 * The order here gives the numbers on the tags, so 'review' at index 1 reads "2.". Each key is
 * also the end of a translation key.
 */
const STEPS = ['choose', 'review', 'confirm', 'done'] as const;

/**
 * The plan exists only while it is reviewed or confirmed, and the outcome only at the end, so the
 * compiler refuses a step that is entered without its data.
 */
type Progress =
  | { step: 'choose' }
  | { step: 'review' | 'confirm'; plan: ResetPlan }
  | { step: 'done'; outcome: ResetOutcome };

/** Takes the business live: choose what to clear, review it, confirm, and follow the other devices. */
export default function DataResetSettings() {
  const { t } = useT();
  const isOwner = useApp((app) => app.session?.is_super_admin === true);
  // Hooks must run in the same order on each render, so the query stands above the early return
  // and is switched off by `enabled` for anybody but the owner.
  const overview = useQuery('dataReset.preview', { groups: [] }, { live: false, enabled: isOwner });

  if (!isOwner) {
    return (
      <EmptyState
        icon={Shield}
        title={t('settings.data_reset.owner_only_title')}
        message={t('settings.data_reset.owner_only_message')}
      />
    );
  }
  return (
    <Loaded query={overview} waiting={<Spinner label={t('settings.data_reset.loading')} />}>
      {(loaded) => <ResetWizard overview={loaded} />}
    </Loaded>
  );
}

function ResetWizard({ overview }: { overview: ResetOverview }) {
  const { t, tk } = useT();
  const [progress, setProgress] = useState<Progress>({ step: 'choose' });
  const [choice, setChoice] = useState<Choice>({ scope: 'all', chosen: [] });
  // Falls back in two stages: a group without a translation shows the label from the overview, and
  // a key the overview does not list shows as it is.
  const groupName = (key: string) =>
    tk(
      `settings.data_reset.group.${key}`,
      undefined,
      overview.groups.find((group) => group.key === key)?.label ?? key,
    );
  // Also passed to the confirm step, which can thereby send the user back to the review with
  // another plan.
  const review = (plan: ResetPlan) => setProgress({ step: 'review', plan });
  const finish = (outcome: ResetOutcome) => setProgress({ step: 'done', outcome });

  // The button that led here is gone, and the new step may begin above the visible part of the page.
  const steps = useRef<HTMLOListElement>(null);
  // Starts as the first step, so that merely opening the page does not move the focus. On going
  // from 'choose' to 'review' the two differ, the list takes the focus, and the ref catches up for
  // the next change.
  const shown = useRef(progress.step);
  useEffect(() => {
    if (shown.current !== progress.step) steps.current?.focus();
    shown.current = progress.step;
  }, [progress.step]);

  return (
    <SettingsCard
      title={t('settings.data_reset.title')}
      description={t('settings.data_reset.description')}
      action={<Icon icon={Eraser} size={20} />}
    >
      <ol ref={steps} tabIndex={-1} className="reset-steps" aria-label={t('settings.data_reset.steps_label')}>
        {STEPS.map((step, index) => (
          <li key={step} aria-current={step === progress.step ? 'step' : undefined}>
            <Tag tone={step === progress.step ? 'accent' : 'neutral'}>
              {index + 1}. {t(`settings.data_reset.step.${step}`)}
            </Tag>
          </li>
        ))}
      </ol>
      {progress.step === 'choose' && (
        <ChooseStep
          overview={overview}
          groupName={groupName}
          choice={choice}
          onChange={setChoice}
          onReview={review}
          onFollow={finish}
        />
      )}
      {progress.step === 'review' && (
        <ReviewStep
          plan={progress.plan}
          inCloud={overview.cloud === 'cloud'}
          groupName={groupName}
          onBack={() => setProgress({ step: 'choose' })}
          onContinue={() => setProgress({ ...progress, step: 'confirm' })}
        />
      )}
      {progress.step === 'confirm' && (
        <ConfirmStep overview={overview} plan={progress.plan} onReview={review} onDone={finish} />
      )}
      {progress.step === 'done' && <DoneStep outcome={progress.outcome} />}
    </SettingsCard>
  );
}
