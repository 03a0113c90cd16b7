import { hrDocuments } from './documents.ts';
import { hrEmployee } from './employee.ts';
import { hrPeople } from './people.ts';

export const hr = {
  ...hrPeople,
  ...hrEmployee,
  ...hrDocuments,
} as const;
