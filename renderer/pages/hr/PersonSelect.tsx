import type { ComponentProps } from 'react';
import type { Employee } from '../../../main/services/hr/records.ts';
import { dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { SelectField } from '../../kit/index.ts';

/** Everybody who has not left. */
export function usePeople(enabled = true) {
  return useQuery('hr.employees', {}, { enabled });
}

export function useDepartments() {
  return useQuery('hr.departments');
}

export type PersonSelectProps = Omit<ComponentProps<typeof SelectField<number | null>>, 'options'> & {
  people: readonly Pick<Employee, 'user_id' | 'full_name' | 'employee_no'>[] | null | undefined;
  /** Choosing nobody is a valid answer. */
  allowNone?: boolean;
};

/** A labelled drop-down of people, for `form.field(name)`. Its value is a user id, or null. */
export function PersonSelect({ people, allowNone, ...field }: PersonSelectProps) {
  const { t } = useT();
  const options = [
    { value: null, label: t(allowNone ? 'hr.common.nobody' : 'hr.common.choose_person') },
    ...(people ?? []).map((person) => ({
      value: person.user_id,
      label: dotted(person.full_name, person.employee_no),
    })),
  ];
  return <SelectField {...field} options={options} />;
}
