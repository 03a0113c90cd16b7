/*
 * Shows the staff list with its summary figures, and separately the buttons that add or import
 * people. The filter values become the arguments of one employee query, and its rows feed both the
 * table and the figures above it. A second query for upcoming dates takes no filters, so the card
 * and the attention figure stay the same while the list is narrowed. Clicking a row stores that
 * person's user id, which opens the drawer; the add button opens the same drawer with a null id.
 * The tab and its buttons hold separate state and share nothing directly.
 */
import { Plus, Upload, Users } from 'lucide-react';
import { useState } from 'react';
import type { Employee, UpcomingDates } from '../../../../main/services/hr/records.ts';
import { EMPLOYEE_STATUSES } from '../../../../shared/hr/people.ts';
import { roleName } from '../../../../shared/permissions/labels.ts';
import { useApp } from '../../../core/app.ts';
import { dotted, number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { Actions, Badge, Columns, filter, List, Row, Stat, useFilters } from '../../../kit/index.ts';
import { EmployeeDrawer } from '../employee/EmployeeDrawer.tsx';
import { EmployeeStatusTag } from '../labels.tsx';
import { useDepartments } from '../PersonSelect.tsx';
import { ImportDialog } from './ImportDialog.tsx';
import { UpcomingCard } from './UpcomingCard.tsx';

/**
 * Longest part of the search text that is sent; with 150 characters typed, the query gets the
 * first 120 and the filter itself keeps all 150.
 */
const LONGEST_SEARCH = 120;

export function PeopleTab() {
  const translator = useT();
  const { t } = translator;
  // User id of the person whose drawer is open, or null for none. It is compared with null below,
  // because null passed to the drawer itself is how PeopleActions asks for a new person.
  const [opened, setOpened] = useState<number | null>(null);
  const filters = useFilters({
    search: filter.search({ placeholder: t('hr.people.search') }),
    department: filter.record({
      label: t('hr.field.department'),
      all: t('hr.people.every_department'),
      records: useDepartments().data,
      name: (department) => department.name,
    }),
    status: filter.select({
      label: t('hr.field.status'),
      all: t('hr.people.current_staff'),
      options: EMPLOYEE_STATUSES.map((value) => ({ value, label: t(`hr.status.${value}`) })),
    }),
  });
  // These are the live filter values, so each change to one of them changes the arguments of the
  // query below.
  const { search, department, status } = filters.values;
  // An empty search is sent as null, since '' is falsy after the slice. People who have left are
  // asked for only when the status filter is exactly 'left'; with no status chosen the filter
  // reads as current staff, and include_left is false to match.
  const people = useQuery(
    'hr.employees',
    {
      q: search.slice(0, LONGEST_SEARCH) || null,
      department_id: department,
      status,
      include_left: status === 'left',
    },
    { keepPrevious: true },
  );
  const upcoming = useQuery('hr.upcoming').data;

  return (
    <>
      <Figures people={people.data ?? []} upcoming={upcoming} />
      {upcoming && <UpcomingCard upcoming={upcoming} />}
      <List
        label={t('hr.tab.people')}
        query={people}
        rows={people.data}
        rowKey={(person) => person.user_id}
        filters={filters}
        onOpen={(person) => setOpened(person.user_id)}
        empty={{ icon: Users, title: t('hr.people.empty_title'), message: t('hr.people.empty_message') }}
        columns={[
          {
            title: t('hr.field.name'),
            field: 'full_name',
            // The second part is false for somebody who has a profile, so the note about a missing
            // record appears only beside people without one.
            sub: (person) => dotted(person.employee_no, !person.has_profile && t('hr.people.no_record_yet')),
          },
          {
            title: t('hr.field.job_role'),
            // A job role on the record wins, then the translated name of the access role, then a
            // dash. The ?? passes over null and undefined only. roleName takes the whole
            // translator, which is why the component keeps it as well as t.
            cell: ({ job_role, role_name }) =>
              job_role ?? (role_name ? roleName(translator, { name: role_name }) : '—'),
            phone: 'bare',
          },
          { title: t('hr.field.department'), field: 'department_name' },
          { title: t('hr.field.start_date'), field: 'start_date', as: 'date' },
          {
            title: t('hr.field.status'),
            field: 'status',
            phone: 'end',
            // The status tag can be followed by two badges. The test is written as > 0 because
            // on_leave_today is a number, and React would print a bare 0 for everyone who is not
            // away.
            cell: (person) => (
              <Row gap="xs">
                <EmployeeStatusTag status={person.status} />
                {person.on_leave_today > 0 && <Badge tone="warn">{t('hr.people.away_today')}</Badge>}
                {person.clocked_in && <Badge tone="ok">{t('hr.people.clocked_in')}</Badge>}
              </Row>
            ),
          },
        ]}
      />
      {opened !== null && <EmployeeDrawer userId={opened} onClose={() => setOpened(null)} />}
    </>
  );
}

/**
 * Importing needs both hr.manage and hr.sensitive, while adding one person needs only hr.manage.
 * Without the rights an entry becomes false in the items list instead of an action. One state
 * value names the open dialog, so the two can't be open together.
 */
export function PeopleActions() {
  const { t } = useT();
  const mayManage = useApp((app) => app.can('hr.manage'));
  const seesSensitive = useApp((app) => app.can('hr.sensitive'));
  const [dialog, setDialog] = useState<'add' | 'import' | null>(null);
  const close = () => setDialog(null);
  return (
    <>
      <Actions
        items={[
          mayManage &&
            seesSensitive && {
              label: t('hr.import.button'),
              icon: Upload,
              onClick: () => setDialog('import'),
            },
          mayManage && {
            label: t('hr.people.add'),
            icon: Plus,
            primary: true,
            onClick: () => setDialog('add'),
          },
        ]}
      />
      {dialog === 'add' && <EmployeeDrawer userId={null} onClose={close} />}
      {dialog === 'import' && <ImportDialog onClose={close} />}
    </>
  );
}

/** The first three count the list as it is filtered. */
function Figures({ people, upcoming }: { people: readonly Employee[]; upcoming: UpcomingDates | null }) {
  const { t } = useT();
  // Counts within the rows passed in, so the results follow the filters. With 12 rows of which 2
  // have left, the headcount is 12 - 2 = 10. With 1 person onboarding and 3 on probation the
  // second figure is 4, and its tone comes from the 1 alone.
  const count = (status: Employee['status']) => people.filter((person) => person.status === status).length;
  // Only documents and probation ends count as needing attention; birthdays and anniversaries do
  // not. Two documents and one probation give 3 and the warning tone, and while the dates are
  // still null the figure is 0.
  const due = upcoming ? upcoming.documents.length + upcoming.probation.length : 0;
  return (
    <Columns least={150}>
      <Stat label={t('hr.stat.headcount')} value={number(people.length - count('left'))} />
      <Stat
        label={t('hr.stat.onboarding')}
        value={number(count('onboarding') + count('probation'))}
        tone={count('onboarding') > 0 ? 'info' : undefined}
      />
      <Stat
        label={t('hr.stat.on_leave_today')}
        value={number(people.filter((person) => person.on_leave_today).length)}
      />
      <Stat label={t('hr.stat.needs_attention')} value={number(due)} tone={due > 0 ? 'warn' : undefined} />
    </Columns>
  );
}
