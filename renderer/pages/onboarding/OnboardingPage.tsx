/*
 * Takes a new business through its set-up one step at a time and sends all the answers in a single
 * call at the end. The answers are held here: the current step's form patches them, the progress
 * panel shows them, and `problemsOf` decides from them whether the step may be left. The list of
 * steps is worked out again on each render from the chosen business type, and `place` is an index
 * into it. Submitting the form moves one step on or, at the last step, finishes the set-up and
 * hands the answered business to the app store.
 */
import { ArrowLeft, ArrowRight } from 'lucide-react';
import { type FormEvent, useEffect, useRef, useState } from 'react';

import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { chooseLanguage, currentLanguage, useT } from '../../core/language.ts';
import { errorMessage } from '../../core/refusals.ts';
import { useWorkspace } from '../../core/workspace.ts';
import { lanAvailable } from '../../features/link/index.ts';
import { Button, Icon, Notice } from '../../kit/index.ts';
import { AdminStep } from './AdminStep.tsx';
import { AtelierStep } from './AtelierStep.tsx';
import { type Answers, FIRST_ANSWERS, problemsOf, type Step, setUpFrom, stepsFor } from './answers.ts';
import { BackupOffer } from './BackupOffer.tsx';
import { BranchStep } from './BranchStep.tsx';
import { BusinessStep } from './BusinessStep.tsx';
import { LanguageStep } from './LanguageStep.tsx';
import { LinkOffer } from './LinkOffer.tsx';
import { ProgressPanel } from './ProgressPanel.tsx';
import { TypeStep } from './TypeStep.tsx';
import './onboarding.css';

/**
 * The language step has no entry because it takes `detected` instead of the shared step props; the
 * page renders it in a branch of its own.
 */
const STEPS = {
  business: BusinessStep,
  type: TypeStep,
  atelier: AtelierStep,
  branch: BranchStep,
  admin: AdminStep,
};

type OnboardingPageProps = {
  /** The computer's language. */
  detected: string;
  onBringIn: () => void;
};

/** The wizard for a new business: a few questions, and the business stands. */
export default function OnboardingPage({ detected, onBringIn }: OnboardingPageProps) {
  const translator = useT();
  const { t } = translator;
  const { workspace } = useWorkspace();
  // The workspace only gives starting values. React reads this object on the first render alone,
  // so a workspace that changes later does not overwrite what has been typed.
  const [answers, setAnswers] = useState<Answers>({
    ...FIRST_ANSWERS,
    business_name: workspace?.business_name ?? '',
    email: workspace?.email ?? '',
  });
  // The optional atelier step comes after the type step, so choosing another type there lengthens
  // or shortens the list behind this index and leaves the person on the same step.
  const [place, setPlace] = useState(0);
  // Filled by the form's `onBlur`, which in React also hears the blur of the inputs inside it. A
  // field's problem is put into words only after the person has left it, while the submit button
  // is held back from the start.
  const [left, setLeft] = useState<ReadonlySet<string>>(new Set());
  const [busy, setBusy] = useState(false);
  const [refusal, setRefusal] = useState<string>();

  const steps = stepsFor(answers.business_type);
  // The assertion holds because Back is offered only above 0 and submitting adds one only before
  // the last step.
  const step: Step = steps[place]!;
  const form = useStepFocus(step);
  const defaultBranch = t('onboarding.branch.default_name');
  // Only the current step is checked. That is enough for the final call, since each earlier step
  // had to be free of problems before it could be submitted.
  const problems = problemsOf(step, answers, defaultBranch);
  const isLast = place === steps.length - 1;

  function problem(field: keyof Answers) {
    const key = left.has(field) && problems[field];
    return key ? t(key) : undefined;
  }

  // `busy` is lifted only when the set-up is refused. After a success the button stays locked, so
  // the same business cannot be sent twice from here.
  async function finish() {
    setBusy(true);
    setRefusal(undefined);
    try {
      const setUp = setUpFrom(answers, currentLanguage(), defaultBranch);
      enter(await call('settings.completeOnboarding', setUp));
    } catch (failure) {
      // The set-up may have been done although its answer was lost, or in another window.
      const business = await call('app.bootstrap').catch(() => null);
      // If this second question fails as well, `business` is null and the first failure is the one
      // that is shown.
      if (business?.onboarded) return enter(business);
      setRefusal(errorMessage(failure));
      setBusy(false);
    }
  }

  // Without `preventDefault` the browser would submit the form itself and reload the page, losing
  // the answers. The test for `busy` stops a second submit while the first is still waiting.
  function onSubmit(event: FormEvent) {
    event.preventDefault();
    if (busy || Object.keys(problems).length > 0) return;
    if (isLast) void finish();
    else setPlace(place + 1);
  }

  // Ruling out 'language' also narrows the type of `step` to the keys of STEPS.
  const StepForm = step === 'language' ? null : STEPS[step];
  return (
    <div className="setup">
      <ProgressPanel steps={steps} place={place} answers={answers} />
      <form
        ref={form}
        className="setup-form"
        data-step={step}
        aria-labelledby="setup-title"
        noValidate
        onSubmit={onSubmit}
        onBlur={({ target }) =>
          'name' in target && setLeft((known) => new Set(known).add(String(target.name)))
        }
      >
        <main key={step} className="setup-step">
          <header>
            <p className="setup-count">
              {t('onboarding.progress', { step: place + 1, total: steps.length })}
            </p>
            <h1 id="setup-title" tabIndex={-1}>
              {t(`onboarding.${step}.title`)}
            </h1>
            <p>{t(`onboarding.${step}.description`)}</p>
          </header>
          {StepForm ? (
            <StepForm
              answers={answers}
              change={(patch) => setAnswers((held) => ({ ...held, ...patch }))}
              problem={problem}
            />
          ) : (
            <LanguageStep detected={detected} />
          )}
          {step === 'language' && lanAvailable() && <BackupOffer />}
          {step === 'language' && (
            <Notice
              action={
                <Button type="button" onClick={onBringIn}>
                  {t('onboarding.bring_in.title')}
                </Button>
              }
            >
              {t('onboarding.bring_in.offer')}
            </Notice>
          )}
          {step === 'language' && lanAvailable() && <LinkOffer />}
        </main>
        <footer className="setup-foot">
          {refusal && <Notice tone="bad">{refusal}</Notice>}
          {place > 0 && (
            <Button type="button" size="lg" disabled={busy} onClick={() => setPlace(place - 1)}>
              <Icon icon={ArrowLeft} className="mirrored" />
              {t('onboarding.back')}
            </Button>
          )}
          <Button
            type="submit"
            variant="primary"
            size="lg"
            loading={busy}
            disabled={Object.keys(problems).length > 0}
          >
            {t(isLast ? 'onboarding.finish' : 'onboarding.continue')}
            {!isLast && <Icon icon={ArrowRight} className="mirrored" />}
          </Button>
        </footer>
      </form>
    </div>
  );
}

/** The language of the wizard gives way to the one that it has just saved for the business. */
function enter(business: Parameters<ReturnType<typeof useApp.getState>['applyBootstrap']>[0]): void {
  chooseLanguage();
  useApp.getState().applyBootstrap(business);
}

/**
 * Each step begins in its first field, so that a keyboard goes right on. After a touch it begins at its title:
 * a field would bring up the on-screen keyboard over half of the questions.
 */
function useStepFocus(step: Step) {
  const form = useRef<HTMLFormElement>(null);
  // A ref and not state: noting how the person last acted must not cause a render.
  const byTouch = useRef(false);
  useEffect(() => {
    // A keyboard event has no `pointerType`, so any key sets this back to false. A pen counts as
    // touch, since everything but a mouse does.
    const note = (event: PointerEvent | KeyboardEvent) => {
      byTouch.current = 'pointerType' in event && event.pointerType !== 'mouse';
    };
    // Listening in the capture phase notes the press before the handlers of the page's own
    // elements run, so the value is up to date when a click or Enter changes the step.
    document.addEventListener('pointerdown', note, true);
    document.addEventListener('keydown', note, true);
    return () => {
      document.removeEventListener('pointerdown', note, true);
      document.removeEventListener('keydown', note, true);
    };
  }, []);
  // Runs after the new step is in the document, so the query finds its fields and not those of the
  // step before.
  useEffect(() => {
    // Radio buttons are passed over unless checked. On the type step the focus therefore lands on
    // the chosen type, not on the first card in the list.
    const first = byTouch.current ? 'h1' : 'main input:not([type="radio"]), main input:checked';
    form.current?.scrollTo(0, 0);
    form.current?.querySelector<HTMLElement>(first)?.focus();
  }, [step]);
  return form;
}
