import type { StaffMember } from '../../../main/services/atelier/records.ts';

/** The workshop's people for a `SelectField`, after an entry for nobody in particular. */
export function staffOptions(staff: readonly StaffMember[], none: string) {
  return [
    { value: null, label: none },
    ...staff.map(({ id, full_name }) => ({ value: id, label: full_name })),
  ];
}
