/*
 * Listens for kitchen and table calls to the signed-in person, rings for them and shows the latest
 * in a banner. Both kinds of event are brought into one shape before they reach the banner, which
 * decides whether to ring anew. Opening, dismissing or leaving for a screen with its own ringer
 * ends banner and ringing together.
 */
import { BellRing, X } from 'lucide-react';
import { useEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { useLocation, useNavigate } from 'react-router';
import { sayAgain } from '../../../shared/i18n/sayAgain.ts';
import { useApp } from '../../core/app.ts';
import { onEvent } from '../../core/calls.ts';
import { currentT, useT } from '../../core/language.ts';
import { Button, Icon, IconButton, playCue } from '../../kit/index.ts';
import { alertKindTitle } from './alertKindTitle.ts';
import { ringer, vibrate } from './ringer.ts';
import { useRingerUnlock } from './useRinger.ts';
import './attention.css';

/** The screens that drive the ringer themselves. The managers' page "/waiters" is not one of them. */
const OWN_RINGERS = /^\/(kds|waiter)(\/|$)/;
/**
 * Also compared with a call's route, to tell kitchen calls from table calls.
 */
const KITCHEN = '/kds';
const RING_FOR_MS = 30_000;
/** Calls that follow each other this closely are one ringing. */
const BURST_MS = 4000;

type Call = { title: string; body: string | null; route: string };

/** Rings and shows a banner when the kitchen or a table needs the signed-in person while they are on another screen. */
export function AttentionRinger() {
  const userId = useApp((app) => app.session?.id);
  const { pathname } = useLocation();
  // Stays above the early return, since hooks must run on every render.
  useRingerUnlock();
  if (userId === undefined || OWN_RINGERS.test(pathname)) return null;
  // The key gives another person a fresh banner, so a call to the one before isn't carried over.
  return <CallBanner key={userId} userId={userId} />;
}

function CallBanner({ userId }: { userId: number }) {
  const { t } = useT();
  const navigate = useNavigate();
  const [call, setCall] = useState<(Call & { drop(): void }) | null>(null);

  useEffect(() => {
    // These two live in the effect and not in state, so that the listeners read the current values
    // without subscribing again. Null means that no banner is up.
    let raisedAt: number | null = null;
    let route = '';
    const drop = () => {
      // The ringer is shared by the window, so it is stopped only if this banner raised a call.
      if (raisedAt !== null) ringer.stop();
      raisedAt = null;
      setCall(null);
    };
    // Once a cook takes on a ticket, nobody else needs to: the banner would go on lying over the till's buttons.
    const stopWatching = onEvent('event.kdsChanged', ({ ticket_id }) => {
      if (ticket_id && route === KITCHEN) drop();
    });
    const stopListening = listenForCalls(userId, (next) => {
      // Calls at 0, 3 and 6 seconds ring once, as each is measured from the one before. A call
      // during the ringing changes the banner but doesn't renew the 30 seconds. After a dismissal
      // the next call rings at once.
      if ((raisedAt === null || Date.now() - raisedAt > BURST_MS) && !ringer.ringing) {
        ringer.start({ sound: true, volume: 85, vibrate: true, capMs: RING_FOR_MS });
      }
      raisedAt = Date.now();
      route = next.route;
      setCall({ ...next, drop });
    });
    return () => {
      stopListening();
      stopWatching();
      // Without this, the ringing would go on after the banner is gone.
      drop();
    };
  }, [userId]);

  if (!call) return null;
  const open = () => {
    call.drop();
    void navigate(call.route);
  };
  return createPortal(
    <div className="attention-banner" role="alert" data-no-print data-above-sheets data-on-surface>
      <Icon icon={BellRing} size={22} />
      <div className="attention-words">
        <strong>{call.title}</strong>
        {call.body && <span>{call.body}</span>}
      </div>
      <Button type="button" variant="primary" size="sm" onClick={open}>
        {t('common.attention.open')}
      </Button>
      <IconButton icon={X} variant="quiet" label={t('common.attention.dismiss')} onClick={call.drop} />
    </div>,
    document.body,
  );
}

function listenForCalls(userId: number, raise: (call: Call) => void): () => void {
  const subscriptions = [
    onEvent('event.push', ({ user_ids, category, priority, title, body, route }) => {
      // Only urgent kitchen messages to this person ring.
      if (!user_ids.includes(userId) || category !== 'kitchen' || priority !== 'high') return;
      const say = (text: string) => sayAgain(currentT(), text);
      raise({ title: say(title), body: say(body) || null, route: route || '/waiter' });
    }),
    onEvent('event.waiter', ({ user_ids, kind }) => {
      // Presence and assignments are no calls for help.
      if (!user_ids.includes(userId) || !kind || kind === 'presence' || kind === 'assignments') return;
      // Good to know but nothing to act on: one cue and a short buzz, without a banner.
      if (kind === 'order_accepted') {
        playCue('notification');
        vibrate(200);
        return;
      }
      const title = alertKindTitle(kind, null, currentT().t('common.attention.waiter_call'));
      raise({ title, body: null, route: '/waiter' });
    }),
  ];
  return () => {
    for (const stop of subscriptions) stop();
  };
}
