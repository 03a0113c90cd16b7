/*
 * Converts between a stored employee, the values of the form and the input of `hr.saveEmployee`.
 * valuesOf fills the form, where a missing text is '' and a missing amount null; payloadOf goes
 * the other way. The same lists of names drive the type and both directions, so a name added to a
 * list is carried through all of them.
 */
import type { ChannelInput } from '../../../../main/ipc/schemas/index.ts';
import type { Employee } from '../../../../main/services/hr/records.ts';
import {
  type EmployeeStatus,
  type EmploymentType,
  EXEMPTIONS,
  type PayModel,
  PERSONAL_TEXTS,
  RELIEFS,
} from '../../../../shared/hr/people.ts';
import { readNumber } from '../../../../shared/typedNumbers.ts';
import { today } from '../../../core/dates.ts';
import { minorUnits, type TypedAmount } from '../../../kit/index.ts';

const JOB_TEXTS = ['email', 'phone', 'employee_no', 'job_role', 'start_date', 'probation_end'] as const;
/**
 * Kept apart from JOB_TEXTS because payloadOf sends these only when `sensitive` is true.
 */
const SENSITIVE_TEXTS = [...PERSONAL_TEXTS, 'date_of_birth'] as const;
export const AMOUNTS = ['monthly_salary', 'hourly_rate', 'stipend', ...RELIEFS] as const;

export type TextName = (typeof JOB_TEXTS | typeof SENSITIVE_TEXTS)[number];

export type EmployeeValues = Record<TextName | 'full_name' | 'notice_days' | 'day_hours' | 'pin', string> &
  Record<(typeof AMOUNTS)[number], TypedAmount> &
  Record<(typeof EXEMPTIONS)[number], boolean> & {
    role_code: string | null;
    branch_id: number | null;
    department_id: number | null;
    supervisor_id: number | null;
    employment_type: EmploymentType | null;
    status: EmployeeStatus;
    pay_model: PayModel;
    is_apprentice: boolean;
  };

/**
 * The cast is needed because Object.fromEntries forgets the exact names. It holds, since each name
 * gets an entry.
 */
function byName<Name extends string, Value>(names: readonly Name[], value: (name: Name) => Value) {
  return Object.fromEntries(names.map((name) => [name, value(name)])) as Record<Name, Value>;
}

/** The form of a record, or of a new person. */
export function valuesOf(record: Employee | undefined): EmployeeValues {
  // The defaults apply only without a record. A stored person with no start date gets an empty
  // one, not today.
  const employee: Partial<Employee> = record ?? { employment_type: 'full_time', start_date: today() };
  // Amounts use `||`, so a stored 0 becomes null, an empty field; notice days use `??`, so 0 stays
  // "0". PIN, role and branch start empty even for a stored person.
  return {
    ...byName([...JOB_TEXTS, ...SENSITIVE_TEXTS], (name) => employee[name] ?? ''),
    ...byName(AMOUNTS, (name) => employee[name] || null),
    ...byName(EXEMPTIONS, (name) => Boolean(employee[name])),
    full_name: employee.full_name ?? '',
    pin: '',
    role_code: null,
    branch_id: null,
    department_id: employee.department_id ?? null,
    supervisor_id: employee.supervisor_id ?? null,
    employment_type: employee.employment_type ?? null,
    status: employee.status ?? 'onboarding',
    notice_days: String(employee.notice_days ?? ''),
    day_hours: String(employee.day_hours ?? ''),
    pay_model: employee.pay_model ?? 'salary',
    is_apprentice: Boolean(employee.is_apprentice),
  };
}

/** What the form does not show is not sent, and so stays as it is stored. */
export function payloadOf(
  values: EmployeeValues,
  userId: number | null,
  sensitive: boolean,
): ChannelInput<'hr.saveEmployee'> {
  const { full_name, department_id, supervisor_id, status, pin, role_code, branch_id } = values;
  // Spreading false, null or '' adds no keys, which is how a group is left out. A PIN typed with
  // user id 7 is dropped. With a null id, PIN 1234 and no role or branch, `role_codes` is an empty
  // list and `branch_ids` undefined.
  return {
    user_id: userId,
    full_name,
    ...byName(JOB_TEXTS, (name) => values[name] || null),
    department_id,
    supervisor_id,
    employment_type: values.employment_type ?? undefined,
    status,
    notice_days: readNumber(values.notice_days),
    ...(userId === null &&
      pin && {
        pin,
        role_codes: role_code ? [role_code] : [],
        branch_ids: branch_id ? [branch_id] : undefined,
      }),
    ...(sensitive && {
      pay_model: values.pay_model,
      is_apprentice: values.is_apprentice,
      day_hours: readNumber(values.day_hours),
      ...byName(SENSITIVE_TEXTS, (name) => values[name] || null),
      ...byName(AMOUNTS, (name) => minorUnits(values[name])),
      ...byName(EXEMPTIONS, (name) => values[name]),
    }),
  };
}
