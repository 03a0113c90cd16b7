/*
 * Checks the payloads for job openings, applicants and hiring. Statuses and employment types come
 * from the shared lists, so a value added there is accepted here too, and the text, amount and
 * rating rules are the ones that the other HR schemas export.
 */
import { z } from 'zod';
import { EMPLOYMENT_TYPES } from '../../../shared/hr/people.ts';
import { OPENING_STATUSES } from '../../../shared/hr/recruitment.ts';
import { amount, emailAddress, optionalText, signIn, text } from './hr.ts';
import { id, isoDate, optDate, optionalId } from './parts.ts';
import { rating } from './performance.ts';

/**
 * The status and stage filters are free text of limited length, while saveOpening takes only a
 * listed status. Hiring needs a start date, and signIn() is spread so that its fields lie flat
 * beside id.
 */
export const recruitmentSchemas = {
  'recruitment.openings': () => z.object({ status: optionalText(20) }),
  'recruitment.saveOpening': () =>
    z.object({
      id: optionalId,
      title: text(200),
      department_id: optionalId,
      employment_type: z.enum(EMPLOYMENT_TYPES).optional(),
      positions: z.int().min(1).max(500).optional(),
      description: optionalText(8000),
      requirements: optionalText(8000),
      salary_from: amount.nullish(),
      salary_to: amount.nullish(),
      status: z.enum(OPENING_STATUSES).optional(),
      closes_on: optDate,
      hiring_manager_id: optionalId,
    }),
  'recruitment.applicants': () => z.object({ opening_id: optionalId, stage: optionalText(20) }),
  'recruitment.saveApplicant': () =>
    z.object({
      id: optionalId,
      opening_id: id,
      full_name: text(200),
      email: emailAddress(),
      phone: optionalText(40),
      source: optionalText(80),
      stage: text(20).optional(),
      rating: rating.nullish(),
      notes: optionalText(8000),
      interview_at: z.string().max(40).nullish(),
      offer_amount: amount.nullish(),
    }),
  'recruitment.hire': () =>
    z.object({ id, start_date: isoDate, monthly_salary: amount.nullish(), ...signIn() }),
};
