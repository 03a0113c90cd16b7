/*
 * Keeps the applicants for job openings and turns a chosen one into an employee. `saveApplicant`
 * handles the stages that can be set by hand, while `hired` is reached only through
 * `hireApplicant`, so that the stage comes with an employee record. Both look the opening up with
 * `getOpening`, which refuses one that is missing or deleted, and both write their changes and the
 * audit entry in one transaction.
 */
import { isOneOf } from '../../../../shared/hr/people.ts';
import { SETTABLE_STAGES } from '../../../../shared/hr/recruitment.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { filters } from '../../../db/filters.ts';
import { findRow, insertRow, requireRow, updateRow } from '../../../db/rows.ts';
import { asSameAct } from '../../../db/sameAct.ts';
import { invalid, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { audit } from '../../audit/audit.ts';
import { saveEmployee } from '../people/saveEmployee.ts';
import type { Employee } from '../records.ts';
import { getOpening } from './openings.ts';
import type { Applicant } from './records.ts';

const missing = () => msg('errors.missing.applicant');

/** The most recently changed first. */
export function listApplicants(
  ctx: ServiceContext,
  filter: ChannelData<'recruitment.applicants'> = {},
): Applicant[] {
  const { conditions, params, where } = filters('a.deleted_at IS NULL');
  if (filter.opening_id) where('a.opening_id = ?', filter.opening_id);
  if (filter.stage) where('a.stage = ?', filter.stage);
  // Only the applicant's own `deleted_at` is tested, so applicants of a deleted opening are still
  // listed with its title.
  return ctx.db
    .prepare<Applicant>(
      `SELECT a.*, o.title AS opening_title FROM applicants a JOIN job_openings o ON o.id = a.opening_id
       WHERE ${conditions.join(' AND ')} ORDER BY a.updated_at DESC, a.id DESC`,
    )
    .all(...params);
}

/** Replaces the whole record: a field that is left out takes its default. */
export function saveApplicant(ctx: ServiceContext, input: ChannelData<'recruitment.saveApplicant'>): number {
  requireUser(ctx);
  // Saving an existing applicant without a stage puts them back to `applied`.
  const { full_name, stage = 'applied' } = input;
  if (!full_name) throw invalid(msg('errors.recruitment.name_the_applicant'), { field: 'full_name' });
  // Has to precede the general stage check to give its own message, which points to hiring.
  if (stage === 'hired') throw invalid(msg('errors.recruitment.hire_with_hire'), { field: 'stage' });
  if (!isOneOf(SETTABLE_STAGES, stage)) throw invalid(msg('errors.recruitment.stage'), { field: 'stage' });
  return ctx.db.transaction(() => {
    const values = {
      opening_id: getOpening(ctx, input.opening_id).id,
      full_name,
      email: input.email || null,
      phone: input.phone || null,
      source: input.source || null,
      stage,
      rating: input.rating,
      notes: input.notes || null,
      interview_at: input.interview_at || null,
      offer_amount: input.offer_amount,
    };
    // `requireRow` refuses an unknown id before anything is written. Without an id, the next line
    // inserts a new row.
    if (input.id) updateRow(ctx, 'applicants', requireRow(ctx, 'applicants', input.id, missing()).id, values);
    const id = input.id ?? insertRow(ctx, 'applicants', values);
    audit(ctx, 'recruitment.applicant_saved', 'applicant', id, null, { stage });
    return id;
  });
}

/** Makes the applicant an employee, and marks the opening filled with its last position. */
export function hireApplicant(ctx: ServiceContext, input: ChannelData<'recruitment.hire'>): Employee {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    const applicant = requireRow(ctx, 'applicants', input.id, missing());
    // Either mark is enough. `saveApplicant` can write another stage over `hired` but doesn't
    // touch `hired_user_id`, which still shows that an employee was made.
    if (applicant.stage === 'hired' || applicant.hired_user_id) {
      throw invalid(msg('errors.recruitment.already_hired'));
    }
    const opening = getOpening(ctx, applicant.opening_id);
    // The key is built from the applicant's uuid, so it is the same however often this hire is
    // tried. The salary is the one entered, else the offer, else 0: with an offer of 5000 and
    // nothing entered it is 5000, while an entered 0 stays 0.
    const employee = asSameAct(ctx, [applicant.uuid, 'hire'], () =>
      saveEmployee(ctx, {
        full_name: applicant.full_name,
        email: applicant.email,
        phone: applicant.phone,
        job_role: opening.title,
        // The department may have been removed since the job was posted.
        department_id: opening.department_id && findRow(ctx, 'departments', opening.department_id)?.id,
        employment_type: opening.employment_type,
        start_date: input.start_date,
        monthly_salary: input.monthly_salary ?? applicant.offer_amount ?? 0,
        status: 'onboarding',
        pin: input.pin,
        role_codes: input.role_codes,
      }),
    );
    const { user_id } = employee;
    updateRow(ctx, 'applicants', applicant.id, { stage: 'hired', hired_user_id: user_id });
    // `opening.hired` was counted before this applicant's stage changed, hence the 1. With 3
    // positions and 2 hired, 2 + 1 reaches 3 and the opening is filled; with 1 hired it keeps its
    // status. Reading the opening after the update would count this applicant twice.
    if (opening.hired + 1 >= opening.positions)
      updateRow(ctx, 'job_openings', opening.id, { status: 'filled' });
    audit(ctx, 'recruitment.hired', 'applicant', applicant.id, null, { user_id });
    return employee;
  });
}
