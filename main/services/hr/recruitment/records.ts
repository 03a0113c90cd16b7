/*
 * Shapes of the recruitment rows and answers. The table types give the columns, with stage, status
 * and employment type narrowed to the shared unions, and the remaining fields come from joins and
 * counts.
 */
import type { EmploymentType } from '../../../../shared/hr/people.ts';
import type { ApplicantStage, OpeningStatus } from '../../../../shared/hr/recruitment.ts';
import type { Tables } from '../../../db/tables.ts';
import type { Employee } from '../records.ts';

export type JobOpening = Omit<Tables['job_openings'], 'status' | 'employment_type'> & {
  status: OpeningStatus;
  employment_type: EmploymentType;
  department_name: string | null;
  hiring_manager_name: string | null;
  applicants: number;
  /**
   * Part of `applicants`, not in addition to it: 5 applicants with 2 hired leaves 3 others.
   */
  hired: number;
};

export type Applicant = Omit<Tables['applicants'], 'stage'> & {
  stage: ApplicantStage;
  opening_title: string;
};

export type RecruitmentAnswers = {
  'recruitment.openings': JobOpening[];
  'recruitment.saveOpening': { id: number };
  'recruitment.applicants': Applicant[];
  'recruitment.saveApplicant': { id: number };
  'recruitment.hire': Employee;
};
