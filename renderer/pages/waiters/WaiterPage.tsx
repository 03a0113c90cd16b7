/*
 * Draws the waiter's page: signing on and off the floor, cards for what is waiting at the pass,
 * and tabs for tables, alerts and orders. Waiter obtains the floor and the alerts from one hook
 * and feeds them both to the hooks for cues and ringing and to Floor, which keeps the chosen tab
 * and the open table. Both are read again on a timer, on waiter events and when the page becomes
 * visible. Only the floor holds up the first display; the alerts count as an empty list until they
 * arrive.
 */
import { HandPlatter, LogIn, LogOut, TriangleAlert, Volume2 } from 'lucide-react';
import { useCallback, useEffect, useState } from 'react';
import type { WaiterAlert, WaiterFloorView, WaiterTable } from '../../../main/services/waiters/records.ts';
import { useApp } from '../../core/app.ts';
import { call, onEvent } from '../../core/calls.ts';
import { dateTime, dotted, time } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useLive, useQuery } from '../../core/queries.ts';
import { useReportedTitle } from '../../features/page/index.ts';
import { ringer, useRinger } from '../../features/ringer/index.ts';
import {
  Button,
  classes,
  Icon,
  Loaded,
  Notice,
  Segmented,
  Spinner,
  useAttempt,
  useMinuteClock,
} from '../../kit/index.ts';
import { AlertList } from './floor/AlertList.tsx';
import { AttentionCard } from './floor/AttentionCard.tsx';
import { waitingAtPass } from './floor/alerts.ts';
import { MyOrders } from './floor/MyOrders.tsx';
import { MyTables } from './floor/MyTables.tsx';
import { TableSheet } from './floor/TableSheet.tsx';
import { useAlertCues, useRingingAtPass } from './floor/useAttention.ts';
import { useWaiterEvent } from './useWaiterEvent.ts';
import './floor/waiter.css';

/** The waiter's own screen, made for one thumb on a phone. */
export default function Waiter() {
  const { t } = useT();
  useReportedTitle(t('nav.my_floor'));
  const { floor, alerts } = useFloorAndAlerts();
  // This hook and the next are called here rather than in Floor, so they run before the floor has
  // loaded and whichever tab is open. Both must therefore cope with undefined data.
  useAlertCues(alerts.data);
  useRingingAtPass(alerts.data, floor.data?.ring);
  return (
    <div className="waiter">
      <Loaded query={floor} waiting={<Spinner label={t('restaurant.waiter.loading')} />}>
        {(view) => <Floor floor={view} alerts={alerts.data ?? []} />}
      </Loaded>
    </div>
  );
}

/** Both keep loading while the page is hidden: every read tells the service that the waiter is still on the floor. */
function useFloorAndAlerts() {
  const userId = useApp((app) => app.session?.id);
  const floor = useQuery('waiter.floor');
  // The unread count and the cards for the pass are worked out from this answer alone, so they
  // reach no further back than it does.
  const alerts = useQuery('waiter.alerts', { limit: 60 });
  // Depends on the two revalidate functions and not on the query objects, so the subscriptions
  // below are renewed only when one of those functions changes.
  const reload = useCallback(() => {
    void floor.revalidate();
    void alerts.revalidate();
  }, [floor.revalidate, alerts.revalidate]);
  useLive(reload, { everyMs: 30_000, pauseWhenHidden: false });
  useWaiterEvent(reload, userId);
  // This event reads only the floor again, not the alerts. The value onEvent returns becomes the
  // effect's cleanup.
  useEffect(() => onEvent('event.kdsChanged', floor.revalidate), [floor.revalidate]);
  // Browsers may slow down or suspend timers in a hidden page, so coming back reads at once
  // instead of waiting up to 30 seconds for the next turn. The event also fires when the page is
  // being hidden, hence the test.
  useEffect(() => {
    const onShown = () => !document.hidden && reload();
    document.addEventListener('visibilitychange', onShown);
    return () => document.removeEventListener('visibilitychange', onShown);
  }, [reload]);
  return { floor, alerts };
}

function Floor({ floor, alerts }: { floor: WaiterFloorView; alerts: readonly WaiterAlert[] }) {
  const { t } = useT();
  // Browsers generally hold back sound until the user has interacted with the page. The button
  // below therefore appears while the ringer is still locked, and only for a waiter on the floor
  // whose ring uses sound in a browser that supports it.
  const { unlocked } = useRinger();
  // Keeps the ages of orders and alerts current.
  useMinuteClock();
  const [view, setView] = useState<'tables' | 'alerts' | 'orders'>('tables');
  // Kept apart from the chosen tab, since all three views open the same sheet.
  const [openTable, setOpenTable] = useState<WaiterTable | null>(null);
  // A null status brings the not-set-up notice, except for managers, and any status other than
  // active brings the not-working notice. Only active waiters get the hint to sign on and, in
  // Header, the button for it.
  const { employment_status: status, presence, tables } = floor;
  const waiting = waitingAtPass(alerts);
  const unread = alerts.filter((alert) => !alert.acknowledged_at).length;

  // The attention section is drawn even when no card is in it, because screen readers announce
  // changes reliably only in a live region that was already on the page.
  return (
    <>
      <Header floor={floor} />
      {status === null && !floor.me.is_manager && (
        <Notice tone="warn" icon={TriangleAlert}>
          {t('restaurant.waiter.not_set_up')}
        </Notice>
      )}
      {status !== null && status !== 'active' && (
        <Notice tone="warn" icon={TriangleAlert}>
          {t('restaurant.waiter.not_working', { status: t(`restaurant.waiter.employment.${status}`) })}
        </Notice>
      )}
      {presence.on_floor && floor.ring.sound && !unlocked && ringer.supported && (
        <Button type="button" variant="primary" block icon={Volume2} onClick={() => ringer.unlock()}>
          {t('restaurant.waiter.ring.turn_on_sound')}
        </Button>
      )}
      <section
        className="waiter-attention"
        aria-label={t('restaurant.waiter.ring.region')}
        aria-live="assertive"
      >
        {waiting.map((alert) => (
          <AttentionCard key={alert.ticket_id} alert={alert} last={waiting.length === 1} />
        ))}
      </section>
      {status === 'active' && !presence.on_floor && <Notice>{t('restaurant.waiter.sign_on_hint')}</Notice>}
      <Segmented
        aria-label={t('nav.my_floor')}
        value={view}
        onChange={setView}
        options={[
          { value: 'tables', label: t('restaurant.waiter.tab.tables', { count: tables.length }) },
          { value: 'alerts', label: t('restaurant.waiter.tab.alerts', { count: unread }) },
          { value: 'orders', label: t('restaurant.waiter.tab.orders') },
        ]}
      />
      {view === 'tables' && <MyTables floor={floor} onOpen={setOpenTable} />}
      {view === 'alerts' && <AlertList alerts={alerts} tables={tables} onOpen={setOpenTable} />}
      {view === 'orders' && <MyOrders tables={tables} onOpen={setOpenTable} />}
      {openTable && <TableSheet table={openTable} onClose={() => setOpenTable(null)} />}
    </>
  );
}

function Header({ floor }: { floor: WaiterFloorView }) {
  const { t } = useT();
  const { attempt, busy } = useAttempt();
  const { me, presence, shift_now, shift_next } = floor;
  const failed = t('restaurant.waiter.toast.failed');

  async function signOn() {
    // Called before the first await, while the tap is still being handled, since browsers tie
    // permission to play sound to a user's gesture. Signing on does not wait for it.
    void ringer.unlock();
    const done = t('restaurant.waiter.toast.signed_in');
    const signedOn = await attempt(() => call('waiter.signIn', { device: deviceName() }), { done, failed });
    // Asks only after a successful sign-on and only while the user has not yet decided; a granted
    // or denied permission is left alone. The optional chaining covers browsers without
    // notifications, and a failed request is ignored because the sign-on already stands.
    if (signedOn && window.Notification?.permission === 'default')
      Notification.requestPermission().catch(() => {});
  }
  const signOff = () =>
    attempt(() => call('waiter.signOut'), { done: t('restaurant.waiter.toast.signed_out'), failed });

  // The first part says whether the waiter is on the floor, the second names a shift. A current
  // shift takes precedence over the next one, and with neither the second part is empty.
  const whereabouts = [
    presence.on_floor
      ? t('restaurant.waiter.on_floor_since', { time: time(presence.signed_in_at) })
      : t('restaurant.waiter.off_floor'),
    shift_now
      ? t('restaurant.waiter.shift_until', { time: time(shift_now.ends_at) })
      : shift_next && t('restaurant.waiter.next_shift', { when: dateTime(shift_next.starts_at) }),
  ];
  return (
    <header className="waiter-header">
      <span className={classes('waiter-badge', presence.on_floor && 'on')}>
        <Icon icon={HandPlatter} size={22} />
      </span>
      <div>
        <h1>
          {me.full_name} {me.code && <small className="num">{me.code}</small>}
        </h1>
        <p>{dotted(...whereabouts)}</p>
      </div>
      {floor.employment_status === 'active' && (
        <Button
          type="button"
          variant={presence.on_floor ? 'quiet' : 'primary'}
          icon={presence.on_floor ? LogOut : LogIn}
          loading={busy}
          onClick={presence.on_floor ? signOff : signOn}
        >
          {t(presence.on_floor ? 'restaurant.waiter.sign_off_floor' : 'restaurant.waiter.sign_on_floor')}
        </Button>
      )}
    </header>
  );
}

/**
 * Gives the coarse device name that is sent along when signing on. Anything that names neither
 * iPhone, iPad nor Android, such as a desktop computer, becomes Browser.
 */
function deviceName(): string {
  if (/iPhone|iPad/.test(navigator.userAgent)) return 'iPhone/iPad';
  return navigator.userAgent.includes('Android') ? 'Android' : 'Browser';
}
