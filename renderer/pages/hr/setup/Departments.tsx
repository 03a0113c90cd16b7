/*
 * Card for keeping the list of departments: a table with a remove button per row, and a row below
 * for adding one. Adding and removing both go through hr.saveDepartment, told apart by the remove
 * flag. The add row sits outside the loading wrapper and the empty check, so it is there even when
 * no department exists yet.
 */
import { Trash2 } from 'lucide-react';
import type { Department } from '../../../../main/services/hr/records.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { IconButton, Loaded, Table, TextField, TitledCard, useAttempt, useForm } from '../../../kit/index.ts';
import { AddRow } from '../AddRow.tsx';
import { PersonSelect, useDepartments, usePeople } from '../PersonSelect.tsx';

export function Departments() {
  const { t } = useT();
  const query = useDepartments();
  return (
    <TitledCard title={t('hr.setup.departments')}>
      <Loaded query={query}>
        {(departments) =>
          departments.length > 0 ? (
            <DepartmentTable departments={departments} />
          ) : (
            <p className="muted">{t('hr.setup.no_departments')}</p>
          )
        }
      </Loaded>
      <AddDepartment />
    </TitledCard>
  );
}

/**
 * Rendered just for a list with at least one department; the empty message is the parent's job.
 */
function DepartmentTable({ departments }: { departments: readonly Department[] }) {
  const { t } = useT();
  const { attempt, busy } = useAttempt();
  // The name goes along with the id although the department is being removed, as the same call
  // also serves saving. One busy flag covers the table, so no second removal can be started from
  // another row while the first is running.
  const remove = ({ id, name }: Department) =>
    attempt(() => call('hr.saveDepartment', { id, name, remove: true }), {
      failed: t('common.state.did_not_work'),
    });
  return (
    <Table aria-label={t('hr.setup.departments')}>
      <thead>
        <tr>
          <th>{t('hr.field.department')}</th>
          <th>{t('hr.setup.department_head')}</th>
          <th>{t('hr.stat.headcount')}</th>
          <td />
        </tr>
      </thead>
      <tbody>
        {departments.map((department) => (
          <tr key={department.id}>
            <td>
              <strong>{department.name}</strong>
            </td>
            <td>{department.head_name ?? '—'}</td>
            <td data-sort-value={department.people}>
              {t('hr.setup.people_count', { count: department.people })}
            </td>
            <td className="num">
              <IconButton
                icon={Trash2}
                label={`${t('common.actions.remove')}: ${department.name}`}
                disabled={busy}
                onClick={() => remove(department)}
              />
            </td>
          </tr>
        ))}
      </tbody>
    </Table>
  );
}

function AddDepartment() {
  const { t } = useT();
  const people = usePeople().data;
  // A null head means the department has none, which the person picker offers as a choice.
  const form = useForm({
    initial: { name: '', head_user_id: null as number | null },
    save: (values) => call('hr.saveDepartment', values),
    // Using form inside its own initialiser works because the callback runs later, once form is
    // assigned. The written return type keeps TypeScript from inferring the type of form in a
    // circle.
    onSaved: (): void => form.reset(),
  });
  // A name of spaces alone trims to an empty string and leaves saving off.
  const named = form.values.name.trim() !== '';
  return (
    <AddRow form={form} canSave={named}>
      <TextField {...form.field('name')} label={t('hr.setup.department_name')} maxLength={120} />
      <PersonSelect
        {...form.field('head_user_id')}
        label={t('hr.setup.department_head')}
        people={people}
        allowNone
      />
    </AddRow>
  );
}
