/*
 * Lays out the start page: greeting, date range, quick actions and the panels for the chosen days.
 * Two queries feed most of it, a summary and the insights, both for the same range and both
 * reloaded by one refresh function. The summary is essential, so its failure replaces the page,
 * while the insights are an extra whose panels simply stay away. Settings, switched-on modules and
 * the widget set decide which of the other panels appear.
 */
import { Plus } from 'lucide-react';
import { useNavigate } from 'react-router';
import { quickActionLabel } from '../../../shared/navigation/labels.ts';
import { isNavVisible } from '../../../shared/navigation/visibility.ts';
import { useApp } from '../../core/app.ts';
import { longDate } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { mayOpen } from '../../core/pages.ts';
import { useQuery } from '../../core/queries.ts';
import { Page } from '../../features/page/index.ts';
import {
  Button,
  Card,
  DateRangePicker,
  dayPartAt,
  ErrorState,
  greetingPartAt,
  Icon,
  TableSkeleton,
  useDateRange,
  useMinuteClock,
  useSurface,
} from '../../kit/index.ts';
import { NAV_ICONS } from '../../shell/menu/navIcons.ts';
import { AiFindings } from './AiFindings.tsx';
import { Alerts } from './Alerts.tsx';
import { ExceptionsPanel } from './ExceptionsPanel.tsx';
import { FashionDashboard } from './FashionDashboard.tsx';
import {
  DASHBOARD_QUERY,
  useDashboardLive,
  useDashboardSettings,
  useOneAtATime,
  useWidgets,
} from './hooks.ts';
import { MonthAhead, Rhythm } from './insights/Calendar.tsx';
import { Customers } from './insights/Customers.tsx';
import { Findings } from './insights/Findings.tsx';
import { Movers, StockToAct } from './insights/Goods.tsx';
import { Pulse } from './insights/Pulse.tsx';
import { TradeSection } from './insights/TradeSection.tsx';
import { ModulePanels } from './ModulePanels.tsx';
import { CashierTakings, PaymentMix, RecentSales, SalesChart, TopProducts } from './SalesCards.tsx';
import { KeyFigures, WorkTiles } from './SummaryTiles.tsx';
import { TimeOfDayIcon } from './TimeOfDayIcon.tsx';
import './dashboard.css';

export default function Dashboard() {
  const { t } = useT();
  const { session, moduleOn } = useApp();
  const settings = useDashboardSettings();
  const widgets = useWidgets();
  const clock = useMinuteClock();
  const phone = useSurface().surface === 'phone';
  const [range, setRange] = useDateRange(settings.default_period);
  // Passes on just the two days, so that nothing else the range may carry becomes part of the
  // queries or reaches the panels.
  const days = { from: range.from, to: range.to };
  const summaryQuery = useQuery('dashboard.summary', days, DASHBOARD_QUERY);
  const insightsQuery = useQuery('dashboard.insights', days, DASHBOARD_QUERY);
  // Each query has its own wrapper, so the summary and the insights reload independently of each
  // other.
  const reloadSummary = useOneAtATime(summaryQuery.revalidate);
  const reloadInsights = useOneAtATime(insightsQuery.revalidate);

  // Starts both reloads without waiting for either. The live updates and the refresh button of the
  // date picker share it.
  function refresh() {
    void reloadSummary();
    void reloadInsights();
  }
  const { at, live } = useDashboardLive(refresh);

  // Has to come after all the hooks above, because React needs them to run in the same order on
  // every render.
  if (summaryQuery.error) {
    return (
      <Page title={t('dashboard.title')}>
        <ErrorState message={summaryQuery.error} onRetry={summaryQuery.refresh} />
      </Page>
    );
  }

  const summary = summaryQuery.data;
  // An error gives null and loading gives undefined; both are falsy, so the insight panels are
  // left out while the summary panels still show. The AI findings sit in the same block and
  // therefore wait for the insights as well.
  const insights = insightsQuery.error ? null : insightsQuery.data;
  // Worked out from the minute clock, as are the icon and the date, so an open page moves on to
  // the next part of the day by itself.
  const part = greetingPartAt(clock);
  // Takes the first word of the full name. Without a session the list is empty, and an empty name
  // gives an empty string; either way the greeting without a name is used.
  const [name] = session?.full_name.split(' ') ?? [];
  return (
    <Page
      name={t('dashboard.title')}
      title={name ? t('dashboard.greeting_named', { part, name }) : t('dashboard.greeting', { part })}
      titleIcon={<TimeOfDayIcon part={dayPartAt(clock)} size={phone ? 30 : 40} />}
      description={longDate(clock)}
      aside={
        <DateRangePicker
          value={range}
          onChange={setRange}
          onRefresh={refresh}
          presets={settings.periods}
          allowCustom={settings.allow_custom}
        />
      }
      actions={<QuickActions phone={phone} />}
    >
      {summary ? (
        <>
          {(widgets.has('fashion_due') || widgets.has('wip_by_stage')) && (
            <FashionDashboard {...days} widgets={widgets} />
          )}
          <KeyFigures summary={summary} range={range} widgets={widgets} />
          {insights && <Pulse insights={insights} />}
          <Alerts summary={summary} />
          {insights && (
            <>
              <Findings insights={insights} at={at} live={live} />
              <AiFindings />
              <div className="dashboard-pair">
                <MonthAhead insights={insights} />
                <Rhythm insights={insights} />
              </div>
              <div className="dashboard-pair">
                <TradeSection insights={insights} />
                {moduleOn('inventory') && <StockToAct insights={insights} />}
              </div>
            </>
          )}
          <div className="dashboard-pair wide-first">
            <SalesChart summary={summary} phone={phone} />
            <PaymentMix summary={summary} range={range} />
          </div>
          {insights && (
            <div className="dashboard-pair">
              <Movers insights={insights} />
              {moduleOn('customers') && <Customers insights={insights} />}
            </div>
          )}
          <div className="dashboard-pair">
            <RecentSales summary={summary} />
            <TopProducts summary={summary} range={range} />
          </div>
          <WorkTiles summary={summary} widgets={widgets} />
          <ModulePanels widgets={widgets} />
          {widgets.has('exceptions') && <ExceptionsPanel {...days} />}
          {widgets.has('cashier_activity') && <CashierTakings summary={summary} />}
        </>
      ) : (
        <Card padded={false}>
          <TableSkeleton rows={8} />
        </Card>
      )}
    </Page>
  );
}

/**
 * Draws the quick actions of the shop's profile that this user can see and open.
 */
function QuickActions({ phone }: { phone: boolean }) {
  // This is the whole translator, not the t function inside it, since quickActionLabel is handed
  // the translator.
  const t = useT();
  const navigate = useNavigate();
  const { profile, modules, settings, session } = useApp();
  // Any of these can be absent, and the viewer below needs them all. The return stands after the
  // hooks so that their order doesn't change between renders.
  if (!profile || !modules || !settings || !session) return null;
  const viewer = {
    modules,
    settings,
    permissions: session.permissions,
    isSuperAdmin: session.is_super_admin,
  };
  // Filtering comes before cutting, so a hidden action doesn't use up a place. Of seven actions
  // with two hidden, five remain: a large screen shows them all and a phone the first two. The
  // first one left becomes the primary button, whichever it is.
  return profile.quickActions
    .filter((action) => isNavVisible(action, viewer) && mayOpen(action.path))
    .slice(0, phone ? 2 : 5)
    .map((action, place) => (
      <Button
        key={action.key}
        variant={place === 0 ? 'primary' : undefined}
        size={phone ? undefined : 'lg'}
        onClick={() => navigate(action.path)}
      >
        <Icon icon={NAV_ICONS[action.icon] ?? Plus} />
        {quickActionLabel(t, action)}
      </Button>
    ));
}
