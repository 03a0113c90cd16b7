/*
 * Edits one worker's profile in a dialog. The record is turned into form values first, with
 * numbers as text and missing texts as empty ones, and saving turns them back and sends the whole
 * set under the worker's user_id. The pay model and the apprentice switch in the form decide which
 * fields are on show, as soon as they change and before anything is saved.
 */
import type { WorkerEntry } from '../../../main/services/workforce/records.ts';
import { FASHION_PAY_MODELS } from '../../../shared/fashion/settings.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { codeWord } from '../../features/atelier/index.ts';
import {
  DateField,
  FormDialog,
  FormGrid,
  MoneyField,
  minorUnits,
  NumberField,
  SelectField,
  TextField,
  ToggleField,
  type TypedAmount,
  useForm,
} from '../../kit/index.ts';

/**
 * The worker being edited is expected to be among everybody, and is taken out again where
 * supervisors are offered.
 */
type Props = { worker: WorkerEntry; everybody: readonly WorkerEntry[]; onClose: () => void };

/** Fields that the pay model or the apprentice switch hides keep their values, and are saved too. */
export function ProfileEditor({ worker, everybody, onClose }: Props) {
  const words = useT();
  const { t } = words;
  // A pay model that is not in FASHION_PAY_MODELS starts as salary, so saving then stores salary.
  // A commission rate of 0 starts as an empty field instead of a typed 0. The apprentice flag is a
  // number in the record and a boolean in the form.
  const form = useForm({
    initial: {
      job_role: worker.job_role ?? '',
      pay_model: FASHION_PAY_MODELS.find((model) => model === worker.pay_model) ?? 'salary',
      monthly_salary: worker.monthly_salary as TypedAmount,
      commission_rate: String(worker.commission_rate || ''),
      max_open_tasks: String(worker.max_open_tasks),
      start_date: worker.start_date ?? '',
      skills: worker.skills ?? '',
      is_apprentice: worker.is_apprentice === 1,
      stipend: worker.stipend as TypedAmount,
      supervisor_id: worker.supervisor_id,
    },
    // The spread has to come first: the lines after it replace the form's version of the same
    // fields with converted ones. If it came last, typed amounts and texts would be sent in place
    // of minor units and numbers. A commission rate from which no number can be read is sent as 0.
    save: (values) =>
      call('workforce.saveProfile', {
        ...values,
        user_id: worker.user_id,
        monthly_salary: minorUnits(values.monthly_salary),
        stipend: minorUnits(values.stipend),
        commission_rate: readNumber(values.commission_rate) ?? 0,
        max_open_tasks: readNumber(values.max_open_tasks) || 5,
      }),
    done: t('common.toast.saved'),
    failed: t('common.toast.could_not_save'),
    onClose,
  });
  // This is the model now chosen in the form, whereas the list of models below looks at the one on
  // record. Somebody who is switched away from hourly can therefore be switched back before
  // saving.
  const { pay_model, is_apprentice } = form.values;
  // Mixed shows both the salary and the commission fields. For an apprentice the stipend takes the
  // salary's place, so a mixed apprentice sees stipend and commission but no monthly salary.
  const isSalaried = pay_model === 'salary' || pay_model === 'mixed';
  // Hourly pay is set up in HR; it shows here only for somebody who has it.
  const payModels = FASHION_PAY_MODELS.filter((model) => model !== 'hourly' || model === worker.pay_model);
  // Nobody can be chosen as their own supervisor. A null choice, offered first in the field,
  // stands for having none.
  const supervisors = everybody.filter(({ user_id }) => user_id !== worker.user_id);

  return (
    <FormDialog form={form} title={worker.full_name}>
      <FormGrid>
        <TextField
          {...form.field('job_role')}
          autoFocus
          maxLength={120}
          label={t('fashion.workers.job')}
          placeholder={t('fashion.workers.job_placeholder')}
        />
        <SelectField
          {...form.field('pay_model')}
          label={t('fashion.tender.paid_by')}
          options={payModels.map((value) => ({ value, label: codeWord(words, 'fashion.pay_model', value) }))}
        />
        {isSalaried && !is_apprentice && (
          <MoneyField {...form.field('monthly_salary')} label={t('fashion.workers.monthly_salary')} />
        )}
        {(pay_model === 'commission' || pay_model === 'mixed') && (
          <NumberField
            {...form.field('commission_rate')}
            min={0}
            max={100}
            label={t('fashion.workers.commission_label')}
          />
        )}
        <NumberField
          {...form.field('max_open_tasks')}
          whole
          min={0}
          max={100}
          label={t('fashion.workers.max_tasks')}
        />
        <DateField {...form.field('start_date')} happened label={t('fashion.workers.started')} />
      </FormGrid>
      <TextField
        {...form.field('skills')}
        maxLength={500}
        label={t('fashion.workers.skills')}
        placeholder={t('fashion.workers.skills_placeholder')}
      />
      <ToggleField {...form.field('is_apprentice')} label={t('fashion.workers.apprentice')} />
      {is_apprentice && (
        <FormGrid>
          {isSalaried && <MoneyField {...form.field('stipend')} label={t('fashion.workers.stipend_month')} />}
          <SelectField
            {...form.field('supervisor_id')}
            label={t('fashion.workers.supervisor')}
            options={[
              { value: null, label: t('fashion.rtw.none') },
              ...supervisors.map(({ user_id, full_name }) => ({ value: user_id, label: full_name })),
            ]}
          />
        </FormGrid>
      )}
    </FormDialog>
  );
}
