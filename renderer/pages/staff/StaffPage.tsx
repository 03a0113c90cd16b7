/*
 * Frames the staff screens: one period filter feeds whichever of the three tabs is open, and the
 * actions add hours or lead to the users page. Only the open tab is mounted, so the other two ask
 * for no data. The dialog for adding hours belongs to the page and not to the hours tab, so its
 * open state is kept here.
 */
import { Plus, Users } from 'lucide-react';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import { startOfMonth, today } from '../../core/dates.ts';
import { useT } from '../../core/language.ts';
import { mayOpen } from '../../core/pages.ts';
import { Page } from '../../features/page/index.ts';
import { Actions, Card, FilterBar, filter, Stack, useFilters } from '../../kit/index.ts';
import { Checklists } from './Checklists.tsx';
import { Commission } from './Commission.tsx';
import { Hours, HoursDialog } from './Hours.tsx';
import './staff.css';

/**
 * The order here is the order of the tabs. Each key also ends a translation key, so a new one
 * needs its text as well as its own branch in the page.
 */
const TABS = ['hours', 'commission', 'checklists'] as const;

export default function StaffPage() {
  const { t } = useT();
  const navigate = useNavigate();
  const [active, setActive] = useState<string>('hours');
  const [adding, setAdding] = useState(false);
  const thisMonth = { from: startOfMonth(), to: today() };
  const filters = useFilters(
    filter.period(thisMonth, { from: t('staff.staff.from'), to: t('staff.staff.to') }),
  );
  // If the filter gives no start or no end, this month fills the gap: on the 14th, that is the 1st
  // to the 14th.
  const { from = thisMonth.from, to = thisMonth.to } = filters.values;

  return (
    <Page
      title={t('staff.staff.title')}
      description={t('staff.staff.description')}
      actions={
        <Actions
          items={[
            active === 'hours' && {
              label: t('staff.staff.hours.add'),
              icon: Plus,
              onClick: () => setAdding(true),
            },
            // Where people are added.
            mayOpen('/users') && { label: t('nav.users'), icon: Users, onClick: () => navigate('/users') },
          ]}
        />
      }
      tabs={{
        tabs: TABS.map((key) => ({ key, label: t(`staff.staff.tab.${key}`) })),
        active,
        onChange: setActive,
      }}
    >
      <Stack>
        <Card padded={false}>
          <FilterBar filters={filters} />
        </Card>
        {active === 'hours' && <Hours from={from} to={to} />}
        {active === 'commission' && <Commission from={from} to={to} />}
        {active === 'checklists' && <Checklists from={from} to={to} />}
      </Stack>
      {adding && <HoursDialog onClose={() => setAdding(false)} />}
    </Page>
  );
}
