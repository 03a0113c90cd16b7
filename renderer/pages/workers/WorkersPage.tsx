import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { Page } from '../../features/page/index.ts';
import { usePageTabs } from '../../kit/index.ts';
import { People } from './People.tsx';
import { PieceRates } from './PieceRates.tsx';
import { Workload } from './Workload.tsx';

/** The workshop's people: how they are paid, what they hold, and what they have done. */
export default function WorkersPage() {
  const { t } = useT();
  const mayManage = useApp((app) => app.can('workforce.manage'));
  const tabs = usePageTabs([
    { key: 'people', label: t('fashion.workers.people') },
    { key: 'workload', label: t('fashion.workers.workload') },
    mayManage && { key: 'pay', label: t('fashion.workers.pay') },
  ]);
  return (
    <Page title={t('fashion.workers.title')} description={t('fashion.workers.description')} tabs={tabs}>
      {tabs.active === 'people' && <People mayManage={mayManage} />}
      {tabs.active === 'workload' && <Workload mayManage={mayManage} />}
      {tabs.active === 'pay' && <PieceRates />}
    </Page>
  );
}
