/*
 * Asks a fashion business what it makes and how it works: units, deposit, hours, pay and
 * messaging. The answers live in the wizard and are changed through `change`, one field at a time.
 * The ticked kinds also decide which workshop features the hint names, so that the person sees the
 * effect of a tick at once.
 */
import { FASHION_SUBTYPES, fashionModules } from '../../../shared/fashion/settings.ts';
import { useT } from '../../core/language.ts';
import {
  Checkbox,
  Field,
  FormGrid,
  NumberInput,
  Segmented,
  Select,
  TimeInput,
  Toggle,
} from '../../kit/index.ts';
import type { Answers } from './answers.ts';
import type { StepProps } from './steps.ts';

/**
 * The order here is the order of the options, and each value is also the end of a translation key,
 * so a new one needs its text as well. The select hands back a plain string; looking it up in this
 * list gives it the narrow type again, and finds a match because the options are built from the
 * same list.
 */
const PAY_MODELS = ['salary', 'piece_rate', 'commission', 'mixed'] as const;
/**
 * Works as `PAY_MODELS` does: option order, translation key and lookup all come from this list.
 */
const MESSAGING = ['whatsapp', 'sms', 'both', 'none'] as const;
/**
 * These names serve twice, as keys into the result of `fashionModules` and as the end of the
 * feature's translation key.
 */
const WORKSHOPS = ['atelier', 'production'] as const;

/** Asked of a fashion house only. */
export function AtelierStep({ answers, change, problem }: StepProps) {
  const { t, list } = useT();
  // Worked out from the ticked kinds at each render and not stored, so it cannot fall out of step
  // with `answers.subtypes`.
  const workshops = fashionModules(answers.subtypes);
  const features = WORKSHOPS.filter((one) => workshops[one]).map((one) =>
    t(`onboarding.atelier.feature.${one}`),
  );
  // Builds the list anew from `FASHION_SUBTYPES` instead of adding to the old one, which keeps a
  // fixed order and rules out duplicates. If the kinds were A, B and C with only C ticked, ticking
  // A would give A, C and not C, A. Unticking leaves out that kind and keeps the rest.
  const make = (kind: Answers['subtypes'][number], on: boolean) =>
    change({
      subtypes: FASHION_SUBTYPES.map(({ key }) => key).filter((key) =>
        key === kind ? on : answers.subtypes.includes(key),
      ),
    });

  return (
    <>
      <Field
        label={t('onboarding.atelier.what_make')}
        hint={t('onboarding.atelier.switches_on', { features: list(features) })}
        group
      >
        <div className="setup-kinds">
          {FASHION_SUBTYPES.map(({ key }) => (
            <Checkbox
              key={key}
              checked={answers.subtypes.includes(key)}
              onChange={(on) => make(key, on)}
              label={t(`business.fashion_subtype.${key}.label`)}
              hint={t(`business.fashion_subtype.${key}.hint`)}
            />
          ))}
        </div>
      </Field>
      <FormGrid>
        <Field label={t('onboarding.atelier.measure_in')}>
          <Segmented
            value={answers.unit}
            onChange={(unit) => change({ unit })}
            options={[
              { value: 'in', label: t('onboarding.atelier.inches') },
              { value: 'cm', label: t('onboarding.atelier.centimetres') },
            ]}
          />
        </Field>
        <Field label={t('onboarding.atelier.deposit')} error={problem('deposit')}>
          <NumberInput name="deposit" value={answers.deposit} onChange={(deposit) => change({ deposit })} />
        </Field>
        <Field label={t('onboarding.atelier.opens')} error={problem('opens')}>
          <TimeInput name="opens" value={answers.opens} onChange={(opens) => change({ opens })} />
        </Field>
        <Field label={t('onboarding.atelier.closes')} error={problem('closes')}>
          <TimeInput name="closes" value={answers.closes} onChange={(closes) => change({ closes })} />
        </Field>
        <Field label={t('onboarding.atelier.pay_model')}>
          <Select
            value={answers.pay_model}
            onChange={(event) =>
              change({ pay_model: PAY_MODELS.find((model) => model === event.target.value) })
            }
          >
            {PAY_MODELS.map((model) => (
              <option key={model} value={model}>
                {t(`onboarding.atelier.pay.${model}`)}
              </option>
            ))}
          </Select>
        </Field>
        <Field label={t('onboarding.atelier.messaging')}>
          <Select
            value={answers.messaging}
            onChange={(event) => change({ messaging: MESSAGING.find((way) => way === event.target.value) })}
          >
            {MESSAGING.map((way) => (
              <option key={way} value={way}>
                {t(`onboarding.atelier.messaging.${way}`)}
              </option>
            ))}
          </Select>
        </Field>
      </FormGrid>
      <Toggle
        checked={answers.pickup_requires_balance}
        onChange={(pickup_requires_balance) => change({ pickup_requires_balance })}
        label={t('onboarding.atelier.pickup')}
        hint={t('onboarding.atelier.pickup_hint')}
      />
    </>
  );
}
