/*
 * A dialog that creates a project or edits an existing one, depending on whether `project` is
 * given. Its values start from the stored project or from defaults, are edited as form fields, and
 * are converted to a `projects.save` request on saving. The answer goes to `onSaved`, which must
 * accept a full project. Budget and hourly rate take part only for people who may manage budgets.
 */
import type { ProjectDetail } from '../../../main/services/projects/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { PersonField, useDefaultOwner } from '../../features/pickers/index.ts';
import { type ChosenCustomer, CustomerChoice } from '../../features/quickCreate/index.ts';
import {
  DateField,
  Field,
  FormDialog,
  FormGrid,
  MoneyField,
  minorUnits,
  TextareaField,
  TextField,
  type TypedAmount,
  useForm,
} from '../../kit/index.ts';

/**
 * Leaving out `project` means a new one: the title changes, no id is sent, and the default manager
 * is filled in.
 */
type Props = { project?: ProjectDetail; onSaved: (project: ProjectDetail) => void; onClose: () => void };

/** Never sends a status: that is changed in the drawer. */
export function ProjectEditor({ project, onSaved, onClose }: Props) {
  const { t } = useT();
  // Used twice, to show the two money fields and to include them in the request; both uses have to
  // agree.
  const mayBudget = useApp((app) => app.can('project.manage_budget'));
  const defaultManager = useDefaultOwner('project');
  // Rebuilds the picker's value from the id and name on the project, with null for a phone number.
  // It serves as the form's starting customer and as the picker's `original`.
  const storedCustomer: ChosenCustomer | null = project?.customer_id
    ? { id: project.customer_id, name: project.customer_name ?? '', phone: null }
    : null;
  // The draft key holds the project's id, so project 12 uses `project 12` and a new one `project
  // new`, and their drafts stay apart. The manager is chosen by whether a project exists, not with
  // `??`: an existing project without a manager keeps null and does not pick up the default.
  const form = useForm({
    draft: `project ${project?.id ?? 'new'}`,
    initial: {
      name: project?.name ?? '',
      customer: storedCustomer,
      manager_id: project ? project.manager_id : defaultManager,
      starts_on: project?.starts_on ?? '',
      due_on: project?.due_on ?? '',
      budget: (project?.budget ?? 0) as TypedAmount,
      rate: (project?.default_hourly_rate ?? 0) as TypedAmount,
      description: project?.description ?? '',
    },
    // Customer, budget and rate are taken out because the request wants them in another form: an
    // id and minor units. Without the budget permission both money keys are absent altogether.
    // Sending them would pass on values the person never saw, such as the 0 that stands in for a
    // missing budget. The `refusals` below tie two error codes to the fields `due_on` and
    // `customer`.
    save: ({ customer, budget, rate, ...fields }) =>
      call('projects.save', {
        ...fields,
        id: project?.id,
        customer_id: customer?.id,
        ...(mayBudget && { budget: minorUnits(budget), default_hourly_rate: minorUnits(rate) }),
      }),
    refusals: { 'errors.projects.due_before_start': 'due_on', 'errors.missing.customer': 'customer' },
    onSaved,
    onClose,
  });

  // Saving needs a name with more than spaces in it. The date order is not checked here; a due
  // date before the start comes back as a refusal.
  return (
    <FormDialog
      form={form}
      title={t(project ? 'trades.projects.edit' : 'trades.projects.new')}
      saveLabel={t('common.actions.save_changes')}
      canSave={form.values.name.trim() !== ''}
    >
      <TextField
        {...form.field('name')}
        label={t('trades.projects.name')}
        maxLength={200}
        required
        autoFocus
      />
      <FormGrid>
        <Field name="customer" label={t('trades.projects.customer')}>
          <CustomerChoice
            value={form.values.customer}
            original={storedCustomer}
            onChange={(customer) => form.set({ customer })}
            placeholder={t('trades.projects.no_customer')}
            none={t('trades.projects.no_customer')}
          />
        </Field>
        <PersonField
          {...form.field('manager_id')}
          label={t('trades.projects.manager')}
          none={t('trades.projects.no_manager')}
          stored={project && { id: project.manager_id, name: project.manager_name }}
        />
        <DateField {...form.field('starts_on')} label={t('trades.projects.starts_on')} />
        <DateField {...form.field('due_on')} label={t('trades.projects.due_on')} />
        {mayBudget && (
          <>
            <MoneyField
              {...form.field('budget')}
              label={t('trades.projects.budget')}
              hint={t('trades.projects.budget_hint')}
            />
            <MoneyField
              {...form.field('rate')}
              label={t('trades.projects.rate')}
              hint={t('trades.projects.rate_hint')}
            />
          </>
        )}
      </FormGrid>
      <TextareaField
        {...form.field('description')}
        label={t('trades.projects.description_label')}
        rows={3}
        maxLength={5000}
      />
    </FormDialog>
  );
}
