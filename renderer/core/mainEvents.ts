import type { MainNotification } from '../../main/ipc/events.ts';
import { sayAgain } from '../../shared/i18n/sayAgain.ts';
import { isNotificationFor } from '../../shared/notifications/audiences.ts';
import { followSession, refreshBootstrapSoon, useApp } from './app.ts';
import { call, onEvent } from './calls.ts';
import { appKind, updateRequested, watchHostVersion } from './hostVersion.ts';
import { currentT, refreshOverrides } from './language.ts';

/** The channel groups whose writes change the bootstrap payload. */
const BOOTSTRAP_WRITES = /^(settings|users|roles|branches|business|i18n)\.|^inventory\.saveWarehouse$/;
/** The same for records that arrive by sync. */
const BOOTSTRAP_TABLES = new Set(['organizations', 'users', 'roles', 'branches']);

const FOLLOW_MS = 100;

let resetting = false;

/** Set by the page that clears records for going live, which shows the outcome itself. */
export function resettingHere(yes: boolean): void {
  resetting = yes;
}

/** What comes while the window still starts waits for its language. */
async function onceLoaded(act: () => void): Promise<void> {
  if (useApp.getState().loading) {
    await new Promise<void>((loaded) => {
      const stop = useApp.subscribe(({ loading }) => {
        if (loading) return;
        stop();
        loaded();
      });
    });
  }
  act();
}

/** Keeps the store up to date with the main process's events. Returns the function that unsubscribes. */
export function subscribeToMainEvents({
  notify,
  open,
}: {
  notify(news: MainNotification): void;
  /** Goes to a page as a link does: a changed hash would leave a sale or a form without asking. */
  open(route: string): unknown;
}): () => void {
  const subscriptions = [
    onEvent('event.syncStatus', (status) => {
      const before = useApp.getState().sync;
      useApp.getState().setSync(status);
      // A finished sync may have brought new text overrides.
      if (before?.in_progress && !status.in_progress) void refreshOverrides();
    }),
    onEvent('event.updateStatus', (update) => {
      if (appKind() === 'desktop') useApp.setState({ update });
    }),
    onEvent('event.updateRequested', ({ version }) => updateRequested(version)),
    onEvent('event.dataReset', () => {
      if (!resetting) window.location.reload();
    }),
    onEvent('event.notification', (news) => {
      void onceLoaded(() => {
        const { session } = useApp.getState();
        if (!session || !isNotificationFor(session, news)) return;
        const translator = currentT();
        const { title, body } = news;
        notify({ ...news, title: sayAgain(translator, title), body: body && sayAgain(translator, body) });
        void countUnread();
      });
    }),
    onEvent('event.dataChanged', ({ channel = '', reason, tables }) => {
      const arrived = tables?.some((table) => BOOTSTRAP_TABLES.has(table));
      if (BOOTSTRAP_WRITES.test(channel) || arrived || reason === 'lan_reconnected') refreshBootstrapSoon();
      if (channel.startsWith('i18n.') || reason === 'lan_reconnected') void refreshOverrides();
    }),
    onEvent('event.pushOpen', ({ route }) => {
      if (route?.startsWith('/')) open(route);
    }),
    onEvent('event.sessionExpired', () => followSessionSoon(notify)),
    watchHostVersion((update) => useApp.setState({ update })),
  ];
  return () => {
    for (const end of subscriptions) end();
  };
}

let followTimer = 0;

/**
 * The windows of a computer share one session, and this one may have begun or ended in another. The window that did it
 * hears of it too, before its own answer; and every linked till hears when somebody's account is switched off.
 */
function followSessionSoon(notify: (news: MainNotification) => void): void {
  window.clearTimeout(followTimer);
  followTimer = window.setTimeout(async () => {
    const left = await followSession();
    if (!left) return;
    const { t } = currentT();
    notify({
      kind: 'session',
      level: 'warning',
      title: t('auth.idle.signed_out'),
      body: left.switchedOff ? t('auth.session.ended', { name: left.person.full_name }) : undefined,
    });
  }, FOLLOW_MS);
}

export async function countUnread(): Promise<void> {
  try {
    const { unread } = await call('notifications.list', { limit: 1 });
    useApp.getState().setUnread(unread);
  } catch {
    // Nobody is signed in, for instance.
  }
}
