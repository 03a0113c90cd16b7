/*
 * Gives HR statuses their colour and translated text, and writes periods of dates, so that
 * different pages show them alike.
 */
import type { EmployeeStatus } from '../../../shared/hr/people.ts';
import type { ReviewStatus } from '../../../shared/hr/performance.ts';
import { date } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Badge } from '../../kit/index.ts';

/**
 * EmployeeStatusTag looks up its tone here by status, so a status added to the type needs an entry
 * as well.
 */
const STATUS_TONE = {
  onboarding: 'info',
  probation: 'accent',
  active: 'ok',
  on_leave: 'warn',
  suspended: 'bad',
  leaving: 'warn',
  left: 'neutral',
} as const;

/**
 * Exported as a plain map, since leave has no tag component here.
 */
export const LEAVE_TONE = { pending: 'warn', approved: 'ok', rejected: 'bad', cancelled: 'neutral' } as const;

export function EmployeeStatusTag({ status }: { status: EmployeeStatus }) {
  const { t } = useT();
  return <Badge tone={STATUS_TONE[status]}>{t(`hr.status.${status}`)}</Badge>;
}

const REVIEW_TONE = {
  self_review: 'warn',
  manager_review: 'info',
  completed: 'ok',
  acknowledged: 'neutral',
} as const;

export function ReviewStatusTag({ status }: { status: ReviewStatus }) {
  const { t } = useT();
  return <Badge tone={REVIEW_TONE[status]}>{t(`hr.review_status.${status}`)}</Badge>;
}

/** A single day is written once. */
export function dateRange(from: string, to: string): string {
  // Compares the texts before formatting, so both ends must be written the same way.
  return from === to ? date(from) : `${date(from)} – ${date(to)}`;
}
