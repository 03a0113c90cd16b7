/*
 * Asks for the first branch's name and code, and whether to add sample data. Values come from
 * `answers` and edits go back through `change`, as the step has no state of its own.
 */
import { useT } from '../../core/language.ts';
import { Field, Input, Toggle } from '../../kit/index.ts';
import type { StepProps } from './steps.ts';

/**
 * The default name is only a placeholder: a name left blank stays an empty string in `answers`.
 * `autoCapitalize` guides on-screen keyboards and converts nothing, so a code typed in small
 * letters is stored that way.
 */
export function BranchStep({ answers, change, problem }: StepProps) {
  const { t } = useT();
  return (
    <>
      <Field label={t('onboarding.branch.name')} error={problem('branch_name')}>
        <Input
          name="branch_name"
          maxLength={120}
          placeholder={t('onboarding.branch.default_name')}
          value={answers.branch_name}
          onChange={(event) => change({ branch_name: event.target.value })}
        />
      </Field>
      <Field
        label={t('onboarding.branch.code')}
        hint={t('onboarding.branch.code_hint')}
        error={problem('branch_code')}
        required
      >
        <Input
          name="branch_code"
          className="setup-code"
          maxLength={20}
          autoCapitalize="characters"
          spellCheck={false}
          value={answers.branch_code}
          onChange={(event) => change({ branch_code: event.target.value })}
        />
      </Field>
      <Toggle
        checked={answers.seed_demo}
        onChange={(seed_demo) => change({ seed_demo })}
        label={t('onboarding.branch.sample')}
        hint={t('onboarding.branch.sample_hint')}
      />
    </>
  );
}
