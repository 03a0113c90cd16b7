/*
 * Puts the views about workers behind tabs and mounts only the one whose tab is active. The
 * permission to manage is read here once: it decides whether the pay tab is offered, and is passed
 * to the views that show more to a manager.
 */
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { Page } from '../../features/page/index.ts';
import { usePageTabs } from '../../kit/index.ts';
import { Attendance } from './Attendance.tsx';
import { Pay } from './Pay.tsx';
import { People } from './People.tsx';
import { Productivity } from './Productivity.tsx';
import { Workload } from './Workload.tsx';

/** The workshop's people: how they are paid, what they hold, and what they have done. */
export default function WorkersPage() {
  const { t } = useT();
  const mayManage = useApp((app) => app.can('workforce.manage'));
  // Each key must match one of the comparisons below, or its tab would open an empty page. Without
  // the permission the pay entry is false, which leaves that tab out.
  const tabs = usePageTabs([
    { key: 'people', label: t('fashion.workers.people') },
    { key: 'workload', label: t('fashion.workers.workload') },
    { key: 'attendance', label: t('fashion.workers.attendance') },
    mayManage && { key: 'pay', label: t('fashion.workers.pay') },
    { key: 'productivity', label: t('fashion.workers.productivity') },
  ]);
  return (
    <Page title={t('fashion.workers.title')} description={t('fashion.workers.description')} tabs={tabs}>
      {tabs.active === 'people' && <People mayManage={mayManage} />}
      {tabs.active === 'workload' && <Workload mayManage={mayManage} />}
      {tabs.active === 'attendance' && <Attendance />}
      {tabs.active === 'pay' && <Pay />}
      {tabs.active === 'productivity' && <Productivity />}
    </Page>
  );
}
