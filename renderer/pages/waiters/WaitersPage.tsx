/*
 * Puts the manager's waiter tabs on one page and renders the panel of the active one. A single
 * staff query feeds the team, tables and shifts tabs as well as the count in the header, so they
 * agree with each other. A timer and waiter events both refetch that query. The performance,
 * activity and settings panels get nothing from here.
 */
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { useLive, useQuery } from '../../core/queries.ts';
import { Page } from '../../features/page/index.ts';
import { Loaded, usePageTabs } from '../../kit/index.ts';
import { Activity } from './manage/Activity.tsx';
import { Assignments } from './manage/Assignments.tsx';
import { Performance } from './manage/Performance.tsx';
import { Shifts } from './manage/Shifts.tsx';
import { Team } from './manage/Team.tsx';
import { useWaiterEvent } from './useWaiterEvent.ts';
import WaiterSettingsPanel from './WaiterSettingsPanel.tsx';
import './manage/waiters.css';

/** Where a manager runs the floor staff. */
export default function WaitersPage() {
  const { t } = useT();
  const { can } = useApp();
  // A missing permission leaves false in the list in place of a tab. Team, activity and settings
  // need no further right on this page.
  const tabs = usePageTabs([
    { key: 'team', label: t('restaurant.waiters.tab.team') },
    can('restaurant.use') && { key: 'tables', label: t('restaurant.waiters.tab.tables') },
    can('restaurant.use') && { key: 'shifts', label: t('restaurant.waiters.tab.shifts') },
    can('reports.view') && { key: 'performance', label: t('restaurant.waiters.tab.performance') },
    { key: 'activity', label: t('restaurant.waiters.tab.activity') },
    { key: 'settings', label: t('restaurant.waiters.tab.settings') },
  ]);
  // Runs whichever tab is open, because the header needs it. People who have left are included, so
  // whoever counts or lists staff must look at employment_status.
  const query = useQuery('waiters.list', { include_terminated: true });
  // Refetches every 30 seconds, which also picks up changes that no waiter event announces.
  useLive(query.revalidate, { everyMs: 30_000, onChange: false });
  // Uses the same refetch as the timer, so an event updates the header and the open tab together.
  useWaiterEvent(query.revalidate);

  // Before the first answer the list is empty and the header reads 0 of 0, while the tabs show
  // their own loading state.
  const list = query.data ?? [];
  // The total leaves out everybody who is not active. With ten people in the list, seven of them
  // active and three on the floor, the texts get count 3 and total 7.
  const description = t('restaurant.waiters.on_floor_now', {
    count: list.filter((waiter) => waiter.on_floor).length,
    total: list.filter((waiter) => waiter.employment_status === 'active').length,
  });
  return (
    <Page title={t('restaurant.waiters.title')} description={description} tabs={tabs}>
      {tabs.active === 'team' && <Loaded query={query}>{(waiters) => <Team waiters={waiters} />}</Loaded>}
      {tabs.active === 'tables' && (
        <Loaded query={query}>{(waiters) => <Assignments waiters={waiters} />}</Loaded>
      )}
      {tabs.active === 'shifts' && <Loaded query={query}>{(waiters) => <Shifts waiters={waiters} />}</Loaded>}
      {tabs.active === 'performance' && <Performance />}
      {tabs.active === 'activity' && <Activity />}
      {tabs.active === 'settings' && <WaiterSettingsPanel />}
    </Page>
  );
}
