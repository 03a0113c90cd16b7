/*
 * Renders the groups of inputs that make up an employee record: contact and sign-in, personal
 * details, job, pay, and bank, tax and reliefs. The groups keep no typed values of their own;
 * their inputs are bound by `form.field(name)` to one shared FormState, so a value typed in one
 * place is seen wherever the form is read. Some choices also depend on the stored record, which is
 * then passed beside the form. Whether a group is shown at all is left to the caller; `readOnly`
 * only locks it.
 */
import type { ReactNode } from 'react';
import type { Employee } from '../../../../main/services/hr/records.ts';
import {
  EMPLOYEE_STATUSES,
  EMPLOYMENT_TYPES,
  EXEMPTIONS,
  isOneOf,
  PAY_MODELS,
  RELIEFS,
} from '../../../../shared/hr/people.ts';
import { digitsOnly } from '../../../../shared/typedNumbers.ts';
import { date, dotted } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { BranchField } from '../../../features/staff/index.ts';
import {
  DateField,
  Facts,
  FormGrid,
  type FormState,
  MoneyField,
  NumberField,
  optionsOf,
  Section,
  SelectField,
  TextareaField,
  TextField,
  ToggleField,
} from '../../../kit/index.ts';
import { PersonSelect, useDepartments, usePeople } from '../PersonSelect.tsx';
import type { EmployeeValues } from './employeeValues.ts';

/**
 * What each group takes. A group that needs more, such as the stored record, adds it by
 * intersection, so that typed values stay in the form alone.
 */
type FieldsProps = { form: FormState<EmployeeValues>; readOnly: boolean };

/**
 * Locks a whole group at once: a disabled fieldset disables the native form controls inside it, so
 * no field has to be told about `readOnly` by itself. A control placed outside this wrapper stays
 * usable in a locked form.
 */
function Fields({ readOnly, children }: { readOnly: boolean; children: ReactNode }) {
  return (
    <fieldset disabled={readOnly} className="form-fields">
      {children}
    </fieldset>
  );
}

/**
 * The PIN leads the sign-in part: role and branch appear only while a sign-in is offered and a PIN
 * has been typed. Emptying the PIN hides both but does not reset them. That does no harm on
 * saving, because payloadOf sends role and branch only together with a PIN: type 1234, pick a
 * role, clear the PIN, and none of the three is sent.
 */
export function ContactFields({ form, readOnly, offersSignIn }: FieldsProps & { offersSignIn: boolean }) {
  const { t } = useT();
  // Asked for only where a sign-in is offered. The empty list stands in until there is data, so
  // that the filter below has an array to work on.
  const roles = useQuery('roles.list', undefined, { enabled: offersSignIn }).data ?? [];
  // The name takes the focus only while it is empty, as for a new person. In the PIN field
  // `onChange` must stand after the spread to win over the one from `form.field`; otherwise the
  // typed text would not pass through digitsOnly with its limit of 8. The role list starts with a
  // null choice, so that a role has to be picked on purpose, and leaves out `super_admin`, which
  // cannot be given from here.
  return (
    <Fields readOnly={readOnly}>
      <FormGrid>
        <TextField
          {...form.field('full_name')}
          label={t('hr.field.name')}
          maxLength={200}
          required
          autoFocus={!form.values.full_name}
        />
        <TextField
          {...form.field('employee_no')}
          label={t('hr.field.employee_no')}
          hint={t('hr.field.employee_no_hint')}
          maxLength={30}
        />
        <TextField {...form.field('email')} label={t('hr.field.work_email')} type="email" />
        <TextField {...form.field('phone')} label={t('hr.field.phone')} type="tel" maxLength={40} />
        {offersSignIn && (
          <TextField
            {...form.field('pin')}
            onChange={(typed) => form.set({ pin: digitsOnly(typed, 8) })}
            label={t('hr.field.pin')}
            hint={t('hr.field.pin_hint')}
            type="password"
            inputMode="numeric"
            autoComplete="off"
          />
        )}
        {offersSignIn && form.values.pin && (
          <SelectField
            {...form.field('role_code')}
            label={t('hr.field.till_role')}
            required
            options={[
              { value: null, label: t('hr.field.choose_role') },
              ...roles
                .filter(({ code }) => code !== 'super_admin')
                .map(({ code, name }) => ({ value: code, label: name })),
            ]}
          />
        )}
        {offersSignIn && form.values.pin && <BranchField {...form.field('branch_id')} />}
      </FormGrid>
    </Fields>
  );
}

/**
 * The choices offered, not the only values that can be stored. Each one needs a text under
 * `hr.gender.`.
 */
const GENDERS = ['female', 'male', 'other'] as const;

/**
 * These texts are strings in the form, with '' for nothing, which is why the dash among the
 * genders has the value '' and not null. payloadOf turns '' into null when it sends them.
 */
export function PersonalFields({ form, readOnly }: FieldsProps) {
  const { t } = useT();
  // Taken from the form and not from the stored record, so a value outside GENDERS is offered only
  // while it is the chosen one. With a stored "F" the list ends in an option "F", shown
  // untranslated; once "female" is picked, that option is gone.
  const { gender } = form.values;
  return (
    <Section title={t('hr.employee.personal')}>
      <Fields readOnly={readOnly}>
        <FormGrid>
          <DateField {...form.field('date_of_birth')} yearsAhead={0} label={t('hr.field.date_of_birth')} />
          <SelectField
            {...form.field('gender')}
            label={t('hr.field.gender')}
            options={[
              { value: '', label: '—' },
              ...GENDERS.map((value) => ({ value, label: t(`hr.gender.${value}`) })),
              // An import stores whatever its sheet says.
              ...(gender && !isOneOf(GENDERS, gender) ? [{ value: gender, label: gender }] : []),
            ]}
          />
        </FormGrid>
        <TextareaField {...form.field('address')} label={t('hr.field.address')} rows={2} maxLength={400} />
        <FormGrid>
          <TextField
            {...form.field('personal_email')}
            label={t('hr.field.personal_email')}
            hint={t('hr.field.personal_email_hint')}
            type="email"
          />
          {(['emergency_name', 'emergency_phone', 'emergency_relation'] as const).map((name) => (
            <TextField key={name} {...form.field(name)} label={t(`hr.field.${name}`)} />
          ))}
        </FormGrid>
      </Fields>
    </Section>
  );
}

/**
 * `employee` is the stored record, or undefined for a new person. It decides which colleagues and
 * statuses are offered and whether an end date is shown; the values of the inputs come from the
 * form.
 */
export function JobFields({ form, readOnly, employee }: FieldsProps & { employee: Employee | undefined }) {
  const { t } = useT();
  const departments = useDepartments().data;
  // Takes the person out of the list, so that they cannot be picked as their own supervisor. For a
  // new person the id is undefined and everybody stays. Before the query has data the result is
  // undefined, not an empty list.
  const colleagues = usePeople().data?.filter((person) => person.user_id !== employee?.user_id);
  // People leave only through offboarding.
  const statuses = EMPLOYEE_STATUSES.filter((status) => status !== 'left' || employee?.status === 'left');
  // The end date is shown as a fact and not as an input, and only where the record has one. If the
  // record gives no reason for leaving, the text for `other` stands beside the date.
  return (
    <Fields readOnly={readOnly}>
      <FormGrid>
        <TextField {...form.field('job_role')} label={t('hr.field.job_role')} maxLength={120} />
        <SelectField
          {...form.field('department_id')}
          label={t('hr.field.department')}
          options={optionsOf(departments, '—')}
        />
        <PersonSelect
          {...form.field('supervisor_id')}
          label={t('hr.field.supervisor')}
          people={colleagues}
          allowNone
        />
        <SelectField
          {...form.field('employment_type')}
          label={t('hr.field.employment_type')}
          options={EMPLOYMENT_TYPES.map((value) => ({ value, label: t(`hr.employment.${value}`) }))}
        />
        <SelectField
          {...form.field('status')}
          label={t('hr.field.status')}
          options={statuses.map((value) => ({ value, label: t(`hr.status.${value}`) }))}
        />
        <DateField {...form.field('start_date')} happened label={t('hr.field.start_date')} />
        <DateField {...form.field('probation_end')} label={t('hr.field.probation_end')} />
        <NumberField
          {...form.field('notice_days')}
          label={t('hr.field.notice_days')}
          min={0}
          max={365}
          whole
        />
      </FormGrid>
      {employee?.end_date && (
        <Facts
          items={[
            {
              label: t('hr.field.end_date'),
              value: dotted(date(employee.end_date), t(`hr.exit.${employee.exit_reason ?? 'other'}`)),
            },
          ]}
        />
      )}
    </Fields>
  );
}

/** A workshop makes somebody an apprentice, who is paid a stipend in place of the salary until that is over. */
export function PayFields({ form, readOnly, employee }: FieldsProps & { employee: Employee | undefined }) {
  const { t } = useT();
  // Both come from the form, so the amount asked for changes as soon as the model or the switch
  // does. The model is tested first: `hourly` asks for rate and hours even for an apprentice, and
  // only after that does an apprentice get the stipend and anybody else the salary. An amount out
  // of view keeps its value, so going to hourly and back shows the same salary again.
  const { pay_model, is_apprentice } = form.values;
  // Stipend and salary stand at the same place in the tree. The key makes React build a new input
  // when one follows the other, instead of reusing the old one with the state it holds. The
  // apprentice switch looks at the stored record, where the flag is the number 1, and not at the
  // form: it stays in view after being turned off, so that it can be turned on again before
  // saving.
  return (
    <Fields readOnly={readOnly}>
      <FormGrid>
        <SelectField
          {...form.field('pay_model')}
          label={t('hr.field.pay_model')}
          hint={t('hr.field.pay_model_hint')}
          options={PAY_MODELS.map((value) => ({ value, label: t(`hr.pay_model.${value}`) }))}
        />
        {pay_model === 'hourly' ? (
          <>
            <MoneyField key="hourly" {...form.field('hourly_rate')} label={t('hr.field.hourly_rate')} />
            <NumberField
              {...form.field('day_hours')}
              label={t('hr.field.day_hours')}
              hint={t('hr.field.day_hours_hint')}
              min={0}
              max={24}
            />
          </>
        ) : is_apprentice ? (
          <MoneyField key="stipend" {...form.field('stipend')} label={t('fashion.workers.stipend_month')} />
        ) : (
          <MoneyField
            {...form.field('monthly_salary')}
            label={t('hr.field.monthly_salary')}
            hint={t('hr.field.monthly_salary_hint')}
          />
        )}
      </FormGrid>
      {employee?.is_apprentice === 1 && (
        <ToggleField {...form.field('is_apprentice')} label={t('fashion.workers.apprentice')} />
      )}
    </Fields>
  );
}

/**
 * The order here is the order on the screen. A name serves both as form key and as the end of the
 * label key, so a new one must exist in EmployeeValues and have a text under `hr.field.`.
 */
const BANK_AND_TAX = [
  'bank_name',
  'bank_account_no',
  'bank_account_name',
  'national_id',
  'tax_id',
  'tax_state',
  'pension_pin',
  'pension_pfa',
  'nhf_number',
] as const;

/**
 * Built from lists of names. RELIEFS and EXEMPTIONS also give employeeValues.ts the type, the
 * starting values and the payload, so a name added to the shared list turns up in all of them. A
 * relief needs two texts, its label and one whose key ends in `_hint`.
 */
export function BankAndTaxFields({ form, readOnly }: FieldsProps) {
  const { t } = useT();
  // The comparisons with `tax_state` and `tax_exempt` pass false as the hint for other names,
  // which leaves those without one. Each section has its own Fields, so the titles stay outside
  // the locked part.
  return (
    <>
      <Section title={t('hr.employee.bank_tax')}>
        <Fields readOnly={readOnly}>
          <FormGrid columns={3}>
            {BANK_AND_TAX.map((name) => (
              <TextField
                key={name}
                {...form.field(name)}
                label={t(`hr.field.${name}`)}
                hint={name === 'tax_state' && t('hr.field.tax_state_hint')}
              />
            ))}
          </FormGrid>
        </Fields>
      </Section>
      <Section title={t('hr.employee.reliefs')}>
        <Fields readOnly={readOnly}>
          <FormGrid columns={3}>
            {RELIEFS.map((name) => (
              <MoneyField
                key={name}
                {...form.field(name)}
                label={t(`hr.field.${name}`)}
                hint={t(`hr.field.${name}_hint`)}
              />
            ))}
          </FormGrid>
          <FormGrid>
            {EXEMPTIONS.map((name) => (
              <ToggleField
                key={name}
                {...form.field(name)}
                label={t(`hr.field.${name}`)}
                hint={name === 'tax_exempt' && t('hr.field.tax_exempt_hint')}
              />
            ))}
          </FormGrid>
        </Fields>
      </Section>
    </>
  );
}
