/*
 * Edits the payroll tax rules and the day they start, beside a calculator for sample pay. The form
 * starts from the loaded settings, and on each render its typed values are turned back into full
 * rules and compared with the stored ones to work out the start date. Saving sends the country,
 * note, rules and date in one call. The calculator sends only its two amounts, so unsaved edits to
 * the rules don't change its figures; just the tax's name follows the form.
 */
import { useState } from 'react';
import type { HrSettingsWithRules } from '../../../../main/services/hr/records.ts';
import { ownRulesName, sameTaxes } from '../../../../shared/hr/payroll/rules.ts';
import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { date, decimals, money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import {
  Button,
  DateField,
  Form,
  FormError,
  FormGrid,
  Loaded,
  MoneyField,
  minorUnits,
  NumberField,
  Row,
  SaveButton,
  Section,
  SelectField,
  TextareaField,
  TextField,
  TitledCard,
  Totals,
  type TypedAmount,
  useForm,
} from '../../../kit/index.ts';
import { firstDay, replacedFrom } from '../firstDay.ts';
import { builtInValues, fullRules, ownRules, type RulesValues, rulesOf, valuesOf } from './rulesValues.ts';
import { TaxBands } from './TaxBands.tsx';

/**
 * These are percentages as typed, not fractions: 7.5 in a field becomes 0.075 in rulesOf.
 */
const PERCENT = { min: 0, max: 99.99 };

/**
 * The form is a component of its own because its hooks need the stored settings from the first
 * render.
 */
export function TaxRules() {
  return <Loaded query={useQuery('hr.settings')}>{(stored) => <RulesForm stored={stored} />}</Loaded>;
}

function RulesForm({ stored }: { stored: HrSettingsWithRules }) {
  const { t } = useT();
  // Without this permission the rules can still be read, but the save, reset and band buttons are
  // left out.
  const readOnly = !useApp((app) => app.can('payroll.settings'));
  // Gathers what the start date depends on. The typed text is first turned into numbers and
  // completed for the country, so sameTaxes compares two full sets of rules and not the text in
  // the fields.
  const typedOf = ({ rules_from: chosen, ...typed }: RulesValues & { rules_from: string | null }) => ({
    chosen,
    isNew: !sameTaxes(fullRules(typed.country, rulesOf(typed)), stored.rules),
    earlier: stored.settings.earlier_rules,
  });
  // Three outcomes count below: null hides the date field and leaves the date out of the save, an
  // empty text is reported as a missing date, and other text is the date itself.
  const startOf = (values: Parameters<typeof typedOf>[0]) => firstDay(stored.new_rules, typedOf(values));
  // A null rules_from means that nobody has picked a date yet, which is different from one that
  // was emptied.
  const form = useForm({
    initial: { ...valuesOf(stored), rules_from: null as string | null },
    // Tests the worked-out date and not the raw field, as a null there is no mistake in itself.
    check: (values) => ({ rules_from: startOf(values) === '' && t('common.form.required') }),
    // The rules go along even when only the note was changed. ownRules gives null while they match
    // the country's built-in ones, so that no copy of those is sent as the company's own.
    save: (values) =>
      call('hr.saveSettings', {
        country: values.country,
        payslip_note: values.payslip_note,
        rules: ownRules(values),
        rules_from: startOf(values) ?? undefined,
      }),
    done: t('hr.payroll.rules_saved'),
  });
  // The date field shows this result in place of the form's own value, so both the check and the
  // save use the date that is on screen.
  const rulesFrom = startOf(form.values);
  // The hint under the date shows the first text that applies: a correction of paid periods, then
  // later rules being replaced, then the general one. Dates are compared as text, and without an
  // unpaid day the comparison is with '', which no text comes before, so the first hint drops out.
  const replaced = replacedFrom(rulesFrom, typedOf(form.values));
  // These values steer other fields. rulesOf drops the whole health scheme when the employee's
  // share is empty, so typing 3.33 for the employer also sets an empty employee share to '0',
  // which counts as filled. The relief cap is disabled without a relief rate, since rulesOf would
  // leave it out.
  const { country, tax_name, rent_relief, health_employee } = form.values;

  // Choosing NG or pressing reset overwrites every rule field with the built-in values, but not
  // the payslip note, which builtInValues doesn't contain. A country other than NG shows as
  // CUSTOM.
  return (
    <div className="payroll-rules">
      <TitledCard title={t('hr.payroll.rules_title')} sub={t('hr.payroll.rules_explained')}>
        <Form form={form} readOnly={readOnly}>
          <FormGrid columns={3}>
            <SelectField
              {...form.field('country')}
              value={country === 'NG' ? 'NG' : 'CUSTOM'}
              // Our own rules start from what the form holds.
              onChange={(chosen) =>
                form.set({ country: chosen, ...(chosen === 'NG' && builtInValues('NG')) })
              }
              label={t('hr.payroll.country')}
              options={[
                { value: 'NG', label: t('hr.payroll.country_ng') },
                { value: 'CUSTOM', label: t('hr.payroll.country_custom') },
              ]}
            />
            <TextField {...form.field('label')} label={t('hr.payroll.rules_name')} maxLength={80} />
            <TextField {...form.field('tax_name')} label={t('hr.payroll.tax_name')} maxLength={40} />
          </FormGrid>
          <TaxBands {...form.field('bands')} readOnly={readOnly} />
          <Section title={t('hr.payroll.contributions')}>
            <FormGrid columns={3}>
              <NumberField
                {...form.field('pension_employee')}
                {...PERCENT}
                label={t('hr.payroll.pension_employee')}
              />
              <NumberField
                {...form.field('pension_employer')}
                {...PERCENT}
                label={t('hr.payroll.pension_employer')}
              />
              <NumberField
                {...form.field('housing_fund')}
                {...PERCENT}
                label={t('hr.payroll.housing_fund_rate')}
                hint={t('hr.payroll.empty_for_none')}
              />
              <NumberField
                {...form.field('health_employee')}
                {...PERCENT}
                label={t('hr.payroll.health_employee')}
                hint={t('hr.payroll.empty_for_none')}
              />
              <NumberField
                {...form.field('health_employer')}
                {...PERCENT}
                label={t('hr.payroll.health_employer')}
                onChange={(health_employer) =>
                  form.set({ health_employer, health_employee: health_employee || (health_employer && '0') })
                }
              />
              <NumberField
                {...form.field('rent_relief')}
                {...PERCENT}
                label={t('hr.payroll.rent_relief')}
                hint={t('hr.payroll.rent_relief_hint')}
              />
              <MoneyField
                {...form.field('rent_relief_cap')}
                label={t('hr.payroll.rent_relief_cap')}
                disabled={!rent_relief}
              />
              <MoneyField
                {...form.field('exempt_up_to')}
                label={t('hr.payroll.exempt_up_to')}
                hint={t('hr.payroll.exempt_hint')}
              />
              <MoneyField {...form.field('personal_allowance')} label={t('hr.payroll.personal_allowance')} />
            </FormGrid>
          </Section>
          {rulesFrom !== null && (
            <DateField
              {...form.field('rules_from')}
              value={rulesFrom}
              label={t('hr.payroll.rules_from')}
              hint={[
                rulesFrom &&
                  rulesFrom < (stored.new_rules?.unpaid ?? '') &&
                  t('hr.payroll.rules_correct_paid'),
                replaced && t('hr.setup.replaces_later', { date: date(replaced) }),
                t('hr.payroll.rules_from_hint'),
              ].find(Boolean)}
              min={stored.new_rules?.earliest}
            />
          )}
          <TextareaField
            {...form.field('payslip_note')}
            label={t('hr.payroll.payslip_note')}
            rows={2}
            maxLength={500}
          />
          <FormError form={form} />
          {!readOnly && (
            <Row>
              <span className="push" />
              {country === 'NG' && (
                <Button type="button" onClick={() => form.set(builtInValues(country))}>
                  {t('hr.payroll.reset_to_law')}
                </Button>
              )}
              <SaveButton form={form} />
            </Row>
          )}
        </Form>
      </TitledCard>
      <TryIt taxName={tax_name} />
    </div>
  );
}

function TryIt({ taxName }: { taxName: string }) {
  const { t } = useT();
  // Amounts are held in minor units: with two decimals, 300,000 starts as 30,000,000.
  const [basic, setBasic] = useState<TypedAmount>(300_000 * 10 ** decimals());
  const [allowances, setAllowances] = useState<TypedAmount>(200_000 * 10 ** decimals());
  // An emptied amount counts as 0 here. keepPrevious leaves the last totals standing while the
  // next answer is on its way.
  const preview = useQuery(
    'payroll.rulesPreview',
    { monthly_basic: minorUnits(basic), allowances: minorUnits(allowances) },
    { keepPrevious: true },
  );
  // After an error the kept answer would belong to earlier amounts, so nothing is shown.
  const pay = preview.error ? null : preview.data;
  // Take-home is the gross less statutory_total from the same answer, not a sum of the rows above
  // it, so it holds also when the health row is hidden at 0.
  return (
    <TitledCard title={t('hr.payroll.try_it')} sub={t('hr.payroll.try_it_hint')}>
      <MoneyField value={basic} onChange={setBasic} label={t('hr.payroll.monthly_basic')} />
      <MoneyField
        value={allowances}
        onChange={setAllowances}
        label={t('hr.payroll.monthly_allowances')}
        hint={t('hr.payroll.monthly_allowances_hint')}
      />
      {pay && (
        <>
          <Totals
            rows={[
              { label: t('hr.payroll.gross'), amount: pay.gross },
              { label: ownRulesName(taxName) ?? t('hr.payroll.tax'), amount: pay.tax },
              { label: t('hr.payroll.pension'), amount: pay.pension_employee },
              { label: t('hr.payroll.nhf'), amount: pay.housing_fund },
              pay.health_employee > 0 && { label: t('hr.remittance.health'), amount: pay.health_employee },
              { label: t('hr.payroll.take_home'), amount: pay.gross - pay.statutory_total, strong: true },
            ]}
          />
          <p className="muted">
            {pay.annual.exempt
              ? t('hr.payroll.exempt_note')
              : t('hr.payroll.annual_note', {
                  taxable: money(pay.annual.taxable),
                  tax: money(pay.annual.tax),
                })}
          </p>
        </>
      )}
    </TitledCard>
  );
}
