import type { EmployeeStatus } from '../../../shared/hr/people.ts';
import { useT } from '../../core/language.ts';
import { Tag } from '../../kit/index.ts';

const STATUS_TONE = {
  onboarding: 'info',
  probation: 'accent',
  active: 'ok',
  on_leave: 'warn',
  suspended: 'bad',
  leaving: 'warn',
  left: 'neutral',
} as const;

export const LEAVE_TONE = { pending: 'warn', approved: 'ok', rejected: 'bad', cancelled: 'neutral' } as const;

export function EmployeeStatusTag({ status }: { status: EmployeeStatus }) {
  const { t } = useT();
  return <Tag tone={STATUS_TONE[status]}>{t(`hr.status.${status}`)}</Tag>;
}

/** The parts that are there, with a dot between them. */
export function joined(...parts: (string | false | null | undefined)[]): string {
  return parts.filter(Boolean).join(' · ');
}
