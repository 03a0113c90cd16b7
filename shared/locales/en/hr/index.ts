/*
 * Joins the texts about people and their work into one object.
 */
import { hrDocuments } from './documents.ts';
import { hrEmployee } from './employee.ts';
import { hrLeave } from './leave.ts';
import { hrPayroll } from './payroll.ts';
import { hrPeople } from './people.ts';
import { hrPerformance } from './performance.ts';
import { hrRecruitment } from './recruitment.ts';

/**
 * A key repeated in a later part replaces the earlier text without an error.
 */
export const hr = {
  ...hrPeople,
  ...hrEmployee,
  ...hrDocuments,
  ...hrLeave,
  ...hrPerformance,
  ...hrRecruitment,
  ...hrPayroll,
} as const;
