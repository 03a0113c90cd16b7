/*
 * Shows the signed-in person their HR record, all of it drawn from the single hr.me query. Its
 * answer is handed down to the cards as props, so those cards need no loading state of their own
 * for it. The session supplies the name and the user id, which the payslips, goals and documents
 * need besides their rows. An unfinished onboarding list is put near the top and disappears once
 * its tasks are done.
 */
import { ClipboardCheck } from 'lucide-react';
import type { HrChecklistItem } from '../../../main/services/hr/records.ts';
import { useApp } from '../../core/app.ts';
import { dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Page } from '../../features/page/index.ts';
import { useStartingLists } from '../../features/settings/index.ts';
import { Columns, Loaded, Notice, Stack, TitledCard } from '../../kit/index.ts';
import { DocumentList } from './documents/DocumentList.tsx';
import { MyLeave, TeamLeave } from './leave/MyLeave.tsx';
import { MyPayslips } from './payroll/MyPayslips.tsx';
import { MyGoals, MyReviews, ReviewBanner } from './performance/MyPerformance.tsx';
import './hr.css';

/** The signed-in person's own leave, payslips, goals and documents. */
export default function MyHrPage() {
  const { t } = useT();
  const session = useApp((app) => app.session);
  const query = useQuery('hr.me');
  // This return has to stay below the hooks, since React needs the same hooks to run on each
  // render, with or without a session.
  if (!session) return null;
  const employee = query.data?.employee;
  // There are three cases: the job line for somebody with an employee record, a general text when
  // the answer holds no employee, and nothing while the answer is still on its way.
  const description = employee
    ? dotted(employee.job_role, employee.department_name, employee.employee_no)
    : query.data && t('hr.me.description');

  return (
    <Page title={t('hr.me.title')} description={description}>
      <Loaded query={query}>
        {(me) => (
          <Stack>
            <ReviewBanner reviews={me.reviews} />
            <OpenOnboarding name={session.full_name} checklist={me.checklist} />
            <Columns least={720}>
              <MyLeave balances={me.balances} booked_ahead={me.booked_ahead} requests={me.requests} />

              <TeamLeave />
              <MyPayslips userId={session.id} payslips={me.payslips} />

              <MyGoals userId={session.id} goals={me.goals} />
              <MyReviews reviews={me.reviews} feedback={me.feedback} />
            </Columns>
            <TitledCard title={t('hr.me.documents')} className="hr-list-card">
              <DocumentList userId={session.id} documents={me.documents} />
            </TitledCard>
          </Stack>
        )}
      </Loaded>
    </Page>
  );
}

function OpenOnboarding({ name, checklist }: { name: string; checklist: readonly HrChecklistItem[] }) {
  const { t } = useT();
  const { said } = useStartingLists();
  // With five onboarding tasks of which two have a done_at, three are left, and that number goes
  // into the text. Offboarding tasks are not counted here.
  const open = checklist.filter((item) => item.phase === 'onboarding' && !item.done_at);
  if (open.length === 0) return null;
  return (
    <Notice icon={ClipboardCheck}>
      <strong>{t('hr.me.welcome', { name })}</strong>
      <p>{t('hr.me.onboarding_left', { count: open.length })}</p>
      <ul className="hr-bullets">
        {open.map(({ id, task }) => (
          <li key={id}>{said(task)}</li>
        ))}
      </ul>
    </Notice>
  );
}
