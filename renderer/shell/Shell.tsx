/*
 * Lays out the signed-in program around the page it is given, and owns what the surrounding parts
 * share: the menu, the active entry, the page title and which panel is open. The address decides
 * the active entry and whether the frame is drawn, while the surface and the menu's width decide
 * between sidebar and phone tabs. Buttons and keyboard shortcuts open panels through the same
 * state. An idle sign-out in progress replaces the whole frame, page included.
 */
import { CloudAlert } from 'lucide-react';
import { type ReactNode, useCallback, useEffect, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';

import { activeNavKey } from '../../shared/navigation/menu.ts';
import { useApp } from '../core/app.ts';
import { useT } from '../core/language.ts';
import { SlipPreviews } from '../features/kitchenSlips/index.ts';
import { PageTitleContext } from '../features/page/index.ts';
import { AttentionRinger } from '../features/ringer/index.ts';
import { useSyncNow } from '../features/sync/index.ts';
import { Button, Notice, useSurface } from '../kit/index.ts';
import { BranchNotice } from './BranchNotice.tsx';
import { ClockNotice } from './ClockNotice.tsx';
import { HelpCentre } from './help/HelpCentre.tsx';
import { IdleWarning, UnattendedCover } from './idle/IdleWarning.tsx';
import { useIdleSignOut } from './idle/useIdleSignOut.ts';
import { MenuGrid } from './menu/MenuGrid.tsx';
import { useEarlyPages, useMenu } from './menu/menu.ts';
import { useMenuWidth } from './menu/menuWidth.ts';
import { PhoneTabs } from './menu/PhoneTabs.tsx';
import { Sidebar } from './menu/Sidebar.tsx';
import { useWaiting } from './menu/waiting.ts';
import { useVisits } from './recent/useVisits.ts';
import { GlobalSearch } from './topBar/GlobalSearch.tsx';
import { NotificationPanel } from './topBar/NotificationPanel.tsx';
import { TopBar } from './topBar/TopBar.tsx';
import './shell.css';

/** The signed-in frame: the menu at the side (on a phone at the foot), the bar above, and the page. */
export function Shell({ children }: { children: ReactNode }) {
  const { t } = useT();
  const navigate = useNavigate();
  const { isPhone } = useSurface();
  const { pathname, search } = useLocation();
  const idle = useIdleSignOut();
  const menu = useMenu();
  useEarlyPages();
  const menuWidth = useMenuWidth();
  // The query counts as well as the path, so entries that share a path can still be told apart.
  const active = activeNavKey(menu.items, pathname, search);
  const { recent, reportTitle, title } = useVisits(menu, active);
  // A single value for all four panels, so opening one closes the other; null means none is open.
  const [panel, setPanel] = useState<'sections' | 'search' | 'notifications' | 'help' | null>(null);
  const countFor = useWaiting(menu, panel === 'sections');
  // Keeps the same function between renders, so a panel that depends on onClose sees no change
  // when the shell redraws.
  const closePanel = useCallback(() => setPanel(null), []);
  useShortcut('m', () => setPanel('sections'));
  useShortcut('k', () => setPanel('search'));

  // Has to come after the hooks above: React needs the same hooks in the same order on every
  // render. Returning here also unmounts the page, so nothing of it stays visible under the cover.
  if (idle.leaving) return <UnattendedCover />;
  // The till brings a frame of its own.
  const framed = pathname !== '/pos';
  // On /pos the sidebar, bar, notices and phone tabs are left out, but the panels, ringer, slip
  // previews and idle warning sit outside that condition. The shortcuts therefore still open the
  // sections and the search there.
  return (
    <PageTitleContext value={reportTitle}>
      <div className="shell" data-menu={isPhone ? 'phone' : menuWidth.form}>
        <Button className="shell-skip" variant="primary" onClick={skipToPage}>
          {t('shell.skip_to_page')}
        </Button>
        {framed && !isPhone && menuWidth.form !== 'hidden' && (
          <Sidebar menu={menu} active={active} menuWidth={menuWidth} recent={recent} />
        )}
        <div className="shell-body">
          {framed && (
            <TopBar
              menu={menu}
              menuWidth={menuWidth}
              onAllSections={() => setPanel('sections')}
              onSearch={() => setPanel('search')}
              onHelp={() => setPanel('help')}
              onNotifications={() => setPanel('notifications')}
            />
          )}
          {framed && <ClockNotice className="shell-notice" />}
          {framed && <BranchNotice className="shell-notice" />}
          {framed && <SyncNotice />}
          <main id="page" className="shell-page" tabIndex={-1}>
            {children}
          </main>
          {framed && isPhone && <PhoneTabs menu={menu} active={active} onMore={() => setPanel('sections')} />}
        </div>
        <span className="visually-hidden" aria-live="polite">
          {title}
        </span>
        <MenuGrid
          open={panel === 'sections'}
          onClose={closePanel}
          items={menu.tree}
          activeKey={active}
          countFor={countFor}
          onNavigate={navigate}
        />
        <GlobalSearch open={panel === 'search'} onClose={closePanel} />
        <NotificationPanel open={panel === 'notifications'} onClose={closePanel} />
        <HelpCentre open={panel === 'help'} onClose={closePanel} />
        <AttentionRinger />
        <SlipPreviews />
        <IdleWarning
          secondsLeft={idle.secondsLeft}
          onStay={idle.stay}
          onSignOut={() => idle.signOut().catch(() => {})}
        />
      </div>
    </PageTitleContext>
  );
}

/**
 * The page element has tabIndex -1, so it can take focus from here without becoming a stop of its
 * own in the Tab order.
 */
function skipToPage() {
  document.getElementById('page')?.focus();
}

/** One record can hold up everything that other tills wait for. */
function SyncNotice() {
  const { t } = useT();
  // Undefined where there is no sync state, which hides the notice just as an unblocked sync does.
  const blocked = useApp((app) => app.sync?.blocked);
  const { allowed, busy, syncNow } = useSyncNow();
  if (!blocked) return null;
  return (
    <div className="shell-notice" role="status" data-no-print>
      <Notice
        tone="warn"
        icon={CloudAlert}
        action={
          allowed && (
            <Button loading={busy} onClick={syncNow}>
              {t('shell.sync_now')}
            </Button>
          )
        }
      >
        {blocked.label
          ? t('shell.sync_held_back', { label: blocked.label })
          : t('shell.sync_held_back_unnamed')}
      </Notice>
    </div>
  );
}

/**
 * Opens something on Ctrl or Cmd with a single letter; the key has to be given in lower case,
 * since the pressed one is lowered before comparing.
 */
function useShortcut(key: string, open: () => void): void {
  // Without a dependency list the listener is replaced after every render, so it calls the latest
  // open, and the clean-up keeps old ones from piling up.
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      // Ctrl+K passes, Ctrl+Shift+K and Ctrl+Alt+K don't, so those combinations keep their usual
      // meaning.
      if (!(event.ctrlKey || event.metaKey) || event.altKey || event.shiftKey) return;
      // Lowering the key lets the shortcut work with Caps Lock on. While the root element carries
      // data-sheet-open, nothing opens on top of the sheet.
      if (event.key.toLowerCase() !== key || document.documentElement.hasAttribute('data-sheet-open')) return;
      // Reached only for a matching shortcut, so the browser's own action is held back for that
      // one and other keys are left alone.
      event.preventDefault();
      open();
    };
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  });
}
