/*
 * Puts the gym's views behind tabs and draws the active one. The permission to check in adds the
 * door as the first tab, and the `gym_pro` module adds classes and insights.
 */
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { Page } from '../../features/page/index.ts';
import { usePageTabs } from '../../kit/index.ts';
import { Classes } from './Classes.tsx';
import { Door } from './Door.tsx';
import { Insights } from './Insights.tsx';
import { Members } from './Members.tsx';
import { Plans } from './Plans.tsx';
import './gym.css';

const VIEWS = { door: Door, members: Members, plans: Plans, classes: Classes, insights: Insights };
type View = keyof typeof VIEWS;

export default function GymPage() {
  const { t } = useT();
  const pro = useApp((app) => app.moduleOn('gym_pro'));
  const mayCheckIn = useApp((app) => app.can('gym.check_in'));
  const tab = (key: View) => ({ key, label: t(`trades.gym.tab.${key}`) });
  // With the module off, the last two entries are false instead of tabs.
  const others = [tab('members'), tab('plans'), pro && tab('classes'), pro && tab('insights')] as const;
  const tabs = usePageTabs<View>(mayCheckIn ? [tab('door'), ...others] : others, 'view');
  // Capitalised because JSX takes a lower-case tag for an HTML element.
  const Content = VIEWS[tabs.active];
  return (
    <Page
      title={t('trades.gym.title')}
      description={t(pro ? 'trades.gym.description_pro' : 'trades.gym.description')}
      tabs={tabs}
    >
      <Content />
    </Page>
  );
}
