/*
 * Ties the idle watch to the signed-in person, the input in this window and the other windows. An
 * effect runs one watch per person and limit; input here or a storage event from another window
 * touches it, and its state comes back as the seconds left or as leaving. The last activity lives
 * in a ref, so that a new watch for the same person, after a changed limit for instance, goes on
 * from it.
 */
import { useCallback, useEffect, useRef, useState } from 'react';

import type { Translator } from '../../../shared/i18n/translator.ts';
import { idleLimitFor } from '../../../shared/users/idle.ts';
import { useApp } from '../../core/app.ts';
import { saveBeforeSignOut } from '../../core/beforeSignOut.ts';
import { currentT } from '../../core/language.ts';
import { readPreference, savePreference } from '../../core/preferences.ts';
import { useToast } from '../../kit/index.ts';
import { type IdleState, watchIdleness } from './idleWatch.ts';

/** Names the person whose time ran out, so that a reloaded window does not let anybody go on as them. */
const LEAVING = 'zorvaline.leaving';
/**
 * Merely moving the pointer is not among them and does not put off the sign-out.
 */
const ACTIVITY = ['pointerdown', 'keydown', 'wheel', 'touchstart'] as const;
/** When somebody last used a window of this computer: they share a session, and so its idle time. */
const USED_AT = 'zorvaline.used_at';
/** So often a window tells the others. */
const TELL_MS = 1000;

/** Signs out whoever leaves the till standing, with a minute's warning. */
export function useIdleSignOut() {
  const { push } = useToast();
  const logout = useApp((app) => app.logout);
  // Saving comes first, while the session still stands. If either step rejects, the watch tries
  // both again.
  const signOut = useCallback(async () => {
    await saveBeforeSignOut();
    await logout();
  }, [logout]);
  const person = useApp((app) => app.session?.id ?? null);
  const minutes = useApp((app) =>
    idleLimitFor(app.settings?.security ?? {}, app.can('users.manage') || app.can('settings.manage')),
  );
  const [state, setState] = useState<IdleState>({ kind: 'active' });
  const watch = useRef<ReturnType<typeof watchIdleness> | null>(null);
  const last = useRef({ person: -1, activity: 0 });

  useEffect(() => {
    // A limit of 0 means never, so no watch runs.
    if (person === null || minutes === 0) return;
    if (last.current.person !== person) {
      // An activity of 0 lies decades back, so a window reloaded in the middle of leaving goes on
      // signing out at once.
      last.current = { person, activity: readPreference(LEAVING) === String(person) ? 0 : Date.now() };
    }
    const running = watchIdleness({
      minutes,
      lastActivity: last.current.activity,
      signOut,
      onChange(next) {
        if (next.kind === 'leaving') savePreference(LEAVING, String(person));
        setState(next);
      },
      onSignedOut() {
        savePreference(LEAVING, '');
        const t = currentT();
        const duration = describeIdleIn(t, minutes);
        push({ title: t.t('auth.idle.signed_out'), body: t.t('auth.idle.signed_out_body', { duration }) });
      },
    });
    watch.current = running;
    const touch = () => {
      last.current.activity = Date.now();
      running.touch();
    };
    const onActivity = (event: Event) => {
      // Reading the warning is not yet an answer to it.
      if (isInWarning(event.target)) return;
      touch();
      // Keys can come quickly, so the shared time is written about once a second. The storage
      // event reaches the other windows, not the one that wrote.
      if (Date.now() - Number(readPreference(USED_AT)) >= TELL_MS)
        savePreference(USED_AT, String(Date.now()));
    };
    const onOtherWindow = ({ key }: StorageEvent) => {
      if (key === USED_AT) touch();
    };
    window.addEventListener('storage', onOtherWindow);
    for (const kind of ACTIVITY) window.addEventListener(kind, onActivity, { capture: true, passive: true });
    // stop() ends the timers but not a sign-out under way, so onSignedOut can still follow.
    // Resetting the state takes away a warning or cover that belonged to this watch.
    return () => {
      running.stop();
      setState({ kind: 'active' });
      window.removeEventListener('storage', onOtherWindow);
      for (const kind of ACTIVITY) window.removeEventListener(kind, onActivity, { capture: true });
    };
  }, [person, minutes, signOut, push]);

  // onActivity skips what happens inside the warning, so this has to update the ref, the other
  // windows and the watch itself.
  const stay = useCallback(() => {
    last.current.activity = Date.now();
    savePreference(USED_AT, String(Date.now()));
    watch.current?.touch();
  }, []);

  return {
    secondsLeft: state.kind === 'warning' ? state.secondsLeft : null,
    leaving: state.kind === 'leaving',
    stay,
    signOut,
  };
}

/**
 * If a press in the warning counted as activity, the pointerdown on its sign-out button would
 * close the dialog before the click arrived.
 */
function isInWarning(target: EventTarget | null): boolean {
  const dialog = target instanceof Element ? target.closest('[role="dialog"]') : null;
  return dialog?.querySelector('[data-idle-warning]') != null;
}

/**
 * 90 gives one hour and 30 minutes, 120 only the hours, as a part of zero is left out.
 */
export function describeIdleIn({ t }: Translator, minutes: number): string {
  if (minutes === 0) return t('common.duration.never');
  const hours = Math.floor(minutes / 60);
  const rest = minutes % 60;
  return [
    hours > 0 && t('common.duration.hours', { count: hours }),
    rest > 0 && t('common.duration.minutes', { count: rest }),
  ]
    .filter(Boolean)
    .join(' ');
}
