/*
 * Frames the CRM screen with its tabs and mounts just the view of the active one, so a view's
 * local state is gone once the user switches tabs. Segments and campaigns need the crm.campaign
 * permission; without it their entries in the tab list are false, and the pipeline and the
 * follow-ups remain.
 */
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { Page } from '../../features/page/index.ts';
import { usePageTabs } from '../../kit/index.ts';
import { Campaigns } from './Campaigns.tsx';
import { FollowUps } from './FollowUps.tsx';
import { PipelineView } from './PipelineView.tsx';
import { Segments } from './Segments.tsx';
import './crm.css';

export default function CrmPage() {
  const { t } = useT();
  const mayCampaign = useApp((app) => app.can('crm.campaign'));
  const tabs = usePageTabs([
    { key: 'pipeline', label: t('trades.crm.tab.pipeline') },
    { key: 'followups', label: t('trades.crm.tab.followups') },
    mayCampaign && { key: 'segments', label: t('trades.crm.tab.segments') },
    mayCampaign && { key: 'campaigns', label: t('trades.crm.tab.campaigns') },
  ]);
  return (
    <Page title={t('trades.crm.title')} description={t('trades.crm.description')} tabs={tabs}>
      {tabs.active === 'pipeline' && <PipelineView />}
      {tabs.active === 'followups' && <FollowUps />}
      {tabs.active === 'segments' && <Segments />}
      {tabs.active === 'campaigns' && <Campaigns />}
    </Page>
  );
}
