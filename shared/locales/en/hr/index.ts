import { hrDocuments } from './documents.ts';
import { hrEmployee } from './employee.ts';
import { hrPayroll } from './payroll.ts';
import { hrPeople } from './people.ts';

export const hr = {
  ...hrPeople,
  ...hrEmployee,
  ...hrDocuments,
  ...hrPayroll,
} as const;
