import { useEffect, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';

import { useApp } from '../core/app.ts';
import { isKitchenWindow } from '../core/kitchenWindow.ts';
import { useT } from '../core/language.ts';
import { subscribeToMainEvents } from '../core/mainEvents.ts';
import { checkWorkspace, markWorkspaceOpened, useWorkspace } from '../core/workspace.ts';
import { LanBanner } from '../features/link/index.ts';
import {
  ErrorState,
  onceSheetsClose,
  Spinner,
  useSurfaceAttribute,
  useToast,
  ZorvalineMark,
} from '../kit/index.ts';
import { dismissSplash, setSplashStatus } from '../splash/splash.ts';
import { PlatformNotices } from './PlatformNotices.tsx';
import { Restoring } from './Restoring.tsx';
import { Routed } from './Routed.tsx';
import { Shell } from './Shell.tsx';
import type { Screens } from './screens.tsx';
import { TillTransition } from './TillTransition.tsx';
import { OutletPicker } from './topBar/OutletPicker.tsx';
import './gate.css';

/** In the web copy a business must be opened first. On the desktop this is the plain gate. */
export function WorkspaceGate({ screens }: { screens: Screens }) {
  const { t } = useT();
  const { status, workspace } = useWorkspace();
  useSurfaceAttribute();
  useEffect(() => {
    if (status === 'checking') void checkWorkspace();
  }, [status]);
  if (status === 'checking') return <Starting label={t('auth.workspace.starting')} />;
  if (status === 'signed-out') return <screens.entrances.workspaceSignIn />;
  return <Gate key={JSON.stringify(workspace)} screens={screens} />;
}

/** Decides what this window shows: the start, the set-up, a sign-in, a screen without one, or the program. */
function Gate({ screens }: { screens: Screens }) {
  const lan = useApp((app) => app.lan);
  const hasFailed = useApp((app) => app.error !== null);
  const { pathname } = useLocation();
  return (
    <>
      {lan && !hasFailed && pathname !== '/display' && <LanBanner initial={lan} />}
      <CurrentScreen screens={screens} />
      <Restoring />
    </>
  );
}

function CurrentScreen({ screens: { pages, entrances } }: { screens: Screens }) {
  const { push } = useToast();
  const navigate = useNavigate();
  const load = useApp((app) => app.load);
  const { workspace } = useWorkspace();
  const returning = useReturnToStart();
  useEffect(() => {
    setSplashStatus('Opening your books…');
    markWorkspaceOpened();
    void load();
  }, [load]);
  const { pathname } = useLocation();
  // Notifications are for the staff, and may name other customers and what they owe.
  const facesCustomer = pathname === '/display';
  useEffect(
    () =>
      subscribeToMainEvents({
        notify: ({ title, body, level }) => {
          if (!facesCustomer) onceSheetsClose(() => push({ title, body, level }));
        },
        open: navigate,
      }),
    [push, facesCustomer, navigate],
  );

  const loading = useApp((app) => app.loading);
  const error = useApp((app) => app.error);
  const errorCode = useApp((app) => app.errorCode);
  const onboarded = useApp((app) => app.onboarded);
  const signedIn = useApp((app) => app.session !== null);
  useEffect(() => {
    if (!loading) dismissSplash();
  }, [loading]);

  if (loading) return <Starting />;
  if (error !== null) {
    if (errorCode?.startsWith('lan_')) return <entrances.lanUnreachable />;
    return (
      <main className="gate">
        <ErrorState message={error} onRetry={load} />
      </main>
    );
  }
  if (!onboarded && workspace && !workspace.email) return <entrances.ownerSetupNeeded />;
  if (!onboarded) return <entrances.setUp />;
  if (pathname === '/clock') return <entrances.timeClock />;
  if (pathname === '/display') return <entrances.customerDisplay />;
  if (pathname === '/kds' && (signedIn || isKitchenWindow())) return <Routed pages={pages} />;
  if (!signedIn && workspace) return <entrances.workspaceSignIn />;
  if (!signedIn) return <entrances.signIn />;
  return (
    <>
      <TillTransition />
      <PlatformNotices />
      <OutletPicker />
      <Shell>{!returning && <Routed pages={pages} />}</Shell>
    </>
  );
}

/** Windows of their own, which stay where they are whoever signs in at another one. */
const STAYING = ['/display', '/kds', '/clock'];

/**
 * Somebody else than the last person starts at the first page; the same person comes back to where they were, and
 * a window that opens with somebody signed in stays at its address. True until that page is reached: what the last
 * person looked at must not open for a moment, since the till would give back a cart there and lose it at once.
 */
function useReturnToStart(): boolean {
  const navigate = useNavigate();
  const { pathname } = useLocation();
  const loading = useApp((app) => app.loading);
  const person = useApp((app) => app.session?.id ?? null);
  const [seen, setSeen] = useState<{ person: number | null; last: number | null; returning: boolean }>();

  const elsewhere = pathname !== '/' && !STAYING.includes(pathname);
  const arrived = seen?.person === null && person !== null && person !== seen.last;
  const returning = elsewhere && (arrived || seen?.returning === true);
  if (!loading && (seen?.person !== person || seen.returning !== returning))
    setSeen({ person, last: person ?? seen?.last ?? null, returning });

  // After each drawing, since another page that opens in the same moment overtakes the way there.
  useEffect(() => {
    if (returning) navigate('/', { replace: true });
  });
  return returning;
}

function Starting({ label = 'Starting Zorvaline…' }: { label?: string }) {
  return (
    <main className="gate">
      <ZorvalineMark size={64} label="Zorvaline" />
      <Spinner label={label} />
    </main>
  );
}
