/*
 * Draws one store's connection: its status and actions, its sync figures, and a tabbed area for
 * activity, queue and conflicts. The connection arrives as a prop, and local state holds just the
 * open tab and the latest test result. The figures and the tab bar share that tab state, so
 * clicking a figure with something to look at opens the matching list below. The action buttons
 * that call the main process go through a small wrapper that keeps its own busy state, and rights
 * decide which of them are drawn.
 */
import { Check, RefreshCw, TriangleAlert } from 'lucide-react';
import { useState } from 'react';

import type {
  WooConnectionSummary,
  WooMetrics,
  WooTestResult,
} from '../../../main/services/onlineStore/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { number, relative } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { storedText } from '../../core/refusals.ts';
import {
  Badge,
  Button,
  type ButtonProps,
  Card,
  Columns,
  Notice,
  Row,
  Stack,
  Stat,
  Tabs,
  useAttempt,
} from '../../kit/index.ts';
import { Activity } from './Activity.tsx';
import { Conflicts } from './Conflicts.tsx';
import { Queue } from './Queue.tsx';
import { useSwitchOn } from './useSwitchOn.tsx';

export function ConnectionPanel({
  connection,
  onEdit,
}: {
  /**
   * Read from props on each render and not copied into state, so figures the parent has fetched
   * again show up here without a remount.
   */
  connection: WooConnectionSummary;
  onEdit: () => void;
}) {
  const { t } = useT();
  // The permission check itself is selected and then called per action: `ecommerce.manage` covers
  // testing, settings and the switch-on notice, while `ecommerce.sync` covers the two sync
  // buttons.
  const can = useApp((app) => app.can);
  // Holds one of the keys given to Tabs below. Figures sets the same state with 'queue' or
  // 'conflicts', so renaming a key means changing it in the tab list, in the render conditions and
  // in Figures.
  const [tab, setTab] = useState('activity');
  // Null until a test has answered, which keeps the result notice away. If the call rejects, the
  // setter is not reached and the previous result stays on screen.
  const [tested, setTested] = useState<WooTestResult | null>(null);
  const { id, is_active, has_credentials, metrics } = connection;
  // Syncing needs both keys and an active store, whereas the test button needs keys alone. A
  // paused store with keys can therefore be tested while both sync buttons stay disabled.
  const maySync = has_credentials && is_active;
  // Offered in a notice that needs four things at once: keys present, store paused, no linked
  // products yet, and the manage right. Once one product is linked the notice no longer shows,
  // even if the store is paused again.
  const switchOn = useSwitchOn();
  // Only the chosen tab's component is mounted, so leaving a tab drops its local state. The queue
  // tab counts queued plus dead jobs and leaves out running ones: with 4 queued, 2 running and 1
  // dead it shows 5, while the waiting figure above shows 6. Latency is compared with null so that
  // a measured 0 ms is still printed.
  return (
    <>
      <Card>
        <Stack>
          <div className="store-line">
            <div>
              <Row>
                <h2 className="store-name">{connection.name}</h2>
                <Badge tone={is_active ? 'ok' : 'neutral'}>
                  {t(is_active ? 'settings.online_store.status.on' : 'settings.online_store.status.paused')}
                </Badge>
                {!has_credentials && <Badge tone="warn">{t('settings.online_store.status.no_keys')}</Badge>}
              </Row>
              <p className="settings-note">
                <bdi>{connection.store_url}</bdi>
              </p>
            </div>
            <Row>
              {can('ecommerce.manage') && (
                <PanelAction
                  disabled={!has_credentials}
                  run={async () => setTested(await call('woo.test', { id }))}
                >
                  {t('settings.online_store.test')}
                </PanelAction>
              )}
              {can('ecommerce.sync') && (
                <>
                  <PanelAction
                    icon={RefreshCw}
                    disabled={!maySync}
                    run={() => call('woo.syncNow', { id, mode: 'incremental' })}
                    done={t('settings.online_store.toast.sync_started')}
                  >
                    {t('settings.online_store.sync_now')}
                  </PanelAction>
                  <PanelAction
                    disabled={!maySync}
                    run={() => call('woo.syncNow', { id, mode: 'full' })}
                    done={t('settings.online_store.toast.full_sync_started')}
                  >
                    {t('settings.online_store.full_sync')}
                  </PanelAction>
                </>
              )}
              {can('ecommerce.manage') && (
                <Button type="button" variant="primary" onClick={onEdit}>
                  {t('settings.online_store.settings')}
                </Button>
              )}
            </Row>
          </div>
          {/* Somebody went to look first, and comes back here. */}
          {has_credentials && !is_active && metrics.linked.products === 0 && can('ecommerce.manage') && (
            <Notice tone="info">
              <p>{t('settings.online_store.begin.message')}</p>
              <PanelAction run={() => switchOn(connection)}>
                {t('settings.online_store.begin.switch_on')}
              </PanelAction>
            </Notice>
          )}
          {tested && (
            <Notice tone={tested.ok ? 'ok' : 'bad'} icon={tested.ok ? Check : TriangleAlert}>
              <bdi>
                <strong>{storedText(tested.message)}</strong>
                {tested.woocommerce_version && ` · WooCommerce ${tested.woocommerce_version}`}
                {tested.latency_ms !== null && ` · ${tested.latency_ms} ms`}
              </bdi>
            </Notice>
          )}
          <Figures metrics={metrics} onOpen={setTab} />
        </Stack>
      </Card>
      <Card>
        <Stack>
          <Tabs
            underlined
            active={tab}
            onChange={setTab}
            tabs={[
              { key: 'activity', label: t('settings.online_store.tab.activity') },
              {
                key: 'queue',
                label: t('settings.online_store.tab.queue'),
                count: metrics.queued + metrics.dead,
              },
              {
                key: 'conflicts',
                label: t('settings.online_store.tab.conflicts'),
                count: metrics.open_conflicts,
              },
            ]}
          />
          {tab === 'activity' && <Activity id={id} />}
          {tab === 'queue' && <Queue id={id} />}
          {tab === 'conflicts' && <Conflicts id={id} />}
        </Stack>
      </Card>
    </>
  );
}

/** Only its own button waits for the answer. */
function PanelAction({
  run,
  done = '',
  ...button
}: ButtonProps & { run: () => Promise<unknown>; done?: string }) {
  // The caller's button props, label included, are spread first, so `type`, `loading` and
  // `onClick` set afterwards win. An action has to be passed as `run`; an `onClick` from the
  // caller would be replaced.
  const { t } = useT();
  // The hook is called here and not in the panel, which gives each button a separate `busy`. One
  // shared call in the panel would show every button as loading during a single request.
  const { busy, attempt } = useAttempt();
  const failed = t('common.toast.did_not_work');
  return <Button {...button} type="button" loading={busy} onClick={() => attempt(run, { done, failed })} />;
}

/**
 * Turns the metrics into four figures, a line about the last day and, if there is one, the last
 * error. It keeps no state and reports clicks through `onOpen`, whose argument must be a tab key
 * of the panel.
 */
function Figures({ metrics, onOpen }: { metrics: WooMetrics; onOpen: (tab: string) => void }) {
  const { t } = useT();
  const {
    queued,
    running,
    dead,
    open_conflicts,
    linked,
    last_24h: day,
    last_success_at,
    last_error,
  } = metrics;
  // Used as the foot of the waiting figure only while nothing is running; with a running job that
  // foot says so instead. Without a successful sync there is no moment to format, hence the
  // separate text.
  const lastSync = last_success_at
    ? t('settings.online_store.stat.last_in_step', { when: relative(last_success_at) })
    : t('settings.online_store.stat.not_synced');
  // The parts are joined with a middle dot into one line. The average is tested against null and
  // not for truthiness, so an average of 0 ms is shown as a figure and not as "no jobs".
  const lastDay = [
    t('settings.online_store.day.orders_in', { count: day.orders_imported }),
    t('settings.online_store.day.products', { out: day.products_pushed, in: day.products_pulled }),
    t('settings.online_store.day.requests', { requests: day.api_calls, failed: day.api_errors }),
    day.avg_job_ms === null
      ? t('settings.online_store.day.no_jobs')
      : t('settings.online_store.day.avg_job', { ms: day.avg_job_ms }),
  ];
  // Tone and click handler are spread in only above zero; spreading `false` adds nothing, so a
  // count of 0 stays plain and unclickable. The error text sits between the Unicode isolate marks
  // U+2068 and U+2069 because it goes inside a translated string, where a bdi element cannot be
  // placed; without them, text of the other direction could reorder the sentence around it.
  return (
    <>
      <Columns least={130}>
        <Stat
          label={t('settings.online_store.stat.waiting')}
          value={number(queued + running)}
          foot={running > 0 ? t('settings.online_store.stat.working') : lastSync}
        />
        <Stat
          label={t('settings.online_store.stat.stopped')}
          value={number(dead)}
          foot={t(
            dead > 0 ? 'settings.online_store.stat.stopped_foot' : 'settings.online_store.stat.nothing_stuck',
          )}
          {...(dead > 0 && { tone: 'bad', onClick: () => onOpen('queue') })}
        />
        <Stat
          label={t('settings.online_store.stat.conflicts')}
          value={number(open_conflicts)}
          foot={t(
            open_conflicts > 0
              ? 'settings.online_store.stat.conflicts_foot'
              : 'settings.online_store.stat.none_open',
          )}
          {...(open_conflicts > 0 && { tone: 'warn', onClick: () => onOpen('conflicts') })}
        />
        <Stat
          label={t('settings.online_store.stat.linked')}
          value={number(linked.products)}
          foot={t('settings.online_store.stat.linked_foot', {
            orders: linked.orders,
            customers: linked.customers,
          })}
        />
      </Columns>
      <p className="settings-note">{lastDay.join(' · ')}</p>
      {last_error && (
        <p className="settings-note" data-tone="bad">
          {t('settings.online_store.last_problem', { error: `\u2068${storedText(last_error)}\u2069` })}
        </p>
      )}
    </>
  );
}
