/*
 * Draws the bar above the pages and passes most presses on: search, help, all sections and
 * notifications are callbacks of the parent, while the till, signing out, the menu switch and
 * fullscreen are handled here. A phone gets a shorter bar, with the brand in place of the menu
 * switch and an icon in place of the search field. The person, branches and unread count come from
 * the app store, so the bar follows a change of session by itself.
 */
import {
  Bell,
  CircleHelp,
  LayoutGrid,
  Maximize,
  Minimize,
  PanelLeft,
  Search,
  ShoppingCart,
} from 'lucide-react';
import { useEffect } from 'react';
import { useNavigate } from 'react-router';

import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { countUnread } from '../../core/mainEvents.ts';
import { mayOpen } from '../../core/pages.ts';
import { failureNotice } from '../../core/refusals.ts';
import { Button, hasUnsavedChanges, Icon, useConfirmDiscard, useSurface, useToast } from '../../kit/index.ts';
import type { Menu } from '../menu/menu.ts';
import type { MenuWidth } from '../menu/menuWidth.ts';
import { SidebarBrand } from '../menu/SidebarBrand.tsx';
import { TopBarClock } from '../myDay/TopBarClock.tsx';
import { UpdateButton } from '../update/UpdateButton.tsx';
import { AccountMenu } from './AccountMenu.tsx';
import { useFullscreen } from './fullscreen.ts';
import './topBar.css';

type TopBarProps = {
  menu: Menu;
  menuWidth: MenuWidth;
  onAllSections: () => void;
  onSearch: () => void;
  onHelp: () => void;
  onNotifications: () => void;
};

/** What is in reach on every page: all sections, the till, the news and the person. */
export function TopBar({ menu, menuWidth, onAllSections, onSearch, onHelp, onNotifications }: TopBarProps) {
  const { t } = useT();
  const toast = useToast();
  const navigate = useNavigate();
  const { isPhone } = useSurface();
  const session = useApp((app) => app.session);
  const branches = useApp((app) => app.branches) ?? [];
  const logout = useApp((app) => app.logout);
  const confirmDiscard = useConfirmDiscard();
  // Looks at the top level of the menu only. The till button depends on it, so it shows just when
  // the menu offers `pos`.
  const has = (key: string) => menu.items.some((item) => item.key === key);

  async function signOut() {
    // The question comes before `logout`, while the form and its changes still exist. Without
    // unsaved changes nothing is asked, and a refusal leaves the session as it is.
    if (hasUnsavedChanges() && !(await confirmDiscard())) return;
    try {
      await logout();
    } catch (failure) {
      toast.push(failureNotice(t('common.state.did_not_work'), failure));
    }
  }

  // Both forms of the search carry `top-bar-gap`: on a phone an empty span has it, elsewhere the
  // wrapper of the search field.
  return (
    <header className="top-bar" data-no-print>
      {isPhone ? <SidebarBrand /> : <MenuSwitch menuWidth={menuWidth} />}
      {!isPhone && (
        <Button
          variant="subtle"
          icon={LayoutGrid}
          className="top-bar-sections"
          title={t('shell.all_sections_title')}
          aria-keyshortcuts="Control+M"
          onClick={onAllSections}
        >
          <span>{t('shell.all_sections')}</span>
        </Button>
      )}
      {isPhone ? (
        <>
          <span className="top-bar-gap" />
          <Button variant="subtle" iconOnly icon={Search} aria-label={t('shell.search')} onClick={onSearch} />
        </>
      ) : (
        <SearchField onClick={onSearch} />
      )}
      <UpdateButton />
      <TopBarClock />
      {has('pos') && !isPhone && (
        <Button icon={ShoppingCart} title={t('shell.open_pos')} onClick={() => navigate('/pos')}>
          {t('shell.pos')}
        </Button>
      )}
      {!isPhone && <FullscreenButton />}
      <Button
        variant="subtle"
        iconOnly
        icon={CircleHelp}
        aria-label={t('shell.help')}
        title={t('shell.help_title')}
        onClick={onHelp}
      />
      <NotificationButton onClick={onNotifications} />
      {session && (
        <AccountMenu
          session={session}
          branches={branches}
          canSettings={mayOpen('/settings')}
          onNavigate={navigate}
          onLogout={signOut}
        />
      )}
    </header>
  );
}

/** Looks like the field that it opens. */
function SearchField({ onClick }: { onClick: () => void }) {
  const { t } = useT();
  // `aria-keyshortcuts` only announces the shortcut and does not listen for it. The visible keycap
  // is hidden from screen readers, which would otherwise read the shortcut twice.
  return (
    <div className="top-bar-gap">
      <button type="button" className="top-bar-search" aria-keyshortcuts="Control+K" onClick={onClick}>
        <Icon icon={Search} />
        <span>{t('shell.search_everything')}</span>
        <kbd className="keycap" aria-hidden>
          {t('shell.search_shortcut')}
        </kbd>
      </button>
    </div>
  );
}

/**
 * Switches between two forms only: whatever is not hidden becomes hidden, and hidden becomes wide.
 * A form other than these two is therefore not restored by pressing twice.
 */
function MenuSwitch({ menuWidth }: { menuWidth: MenuWidth }) {
  const { t } = useT();
  const hidden = menuWidth.form === 'hidden';
  const action = t(hidden ? 'shell.menu.show' : 'shell.menu.hide');
  return (
    <Button
      variant="subtle"
      iconOnly
      icon={PanelLeft}
      aria-label={action}
      title={action}
      onClick={() => menuWidth.setForm(hidden ? 'wide' : 'hidden')}
    />
  );
}

function FullscreenButton() {
  const { t } = useT();
  // The state comes from the browser's own change events, so the icon is also right when
  // fullscreen was entered or left by other means than this button.
  const { supported, isFullscreen, toggle } = useFullscreen();
  // Must stay below the hooks, which React needs in the same order at each render.
  if (!supported) return null;
  return (
    <Button
      variant="subtle"
      iconOnly
      icon={isFullscreen ? Minimize : Maximize}
      aria-label={t(isFullscreen ? 'shell.fullscreen.leave' : 'shell.fullscreen.enter')}
      title={t(isFullscreen ? 'shell.fullscreen.leave_title' : 'shell.fullscreen.enter_title')}
      onClick={toggle}
    />
  );
}

function NotificationButton({ onClick }: { onClick: () => void }) {
  const { t } = useT();
  // Shared with the notification panel, which writes the count that its own list brought, so
  // marking there updates the badge here.
  const unread = useApp((app) => app.unread);
  const person = useApp((app) => app.session?.id);
  // Counts again when another person signs in, and not at all while nobody is. `void` keeps the
  // result from being returned, since React would take a returned value for a cleanup function.
  useEffect(() => void (person && countUnread()), [person]);
  // The spoken label carries the full count, while the dot stops at two digits: 99 shows as 99,
  // and 100 as 99+.
  const label = t('shell.notifications');
  return (
    <Button
      variant="subtle"
      iconOnly
      icon={Bell}
      className="top-bar-bell"
      aria-label={unread > 0 ? t('shell.badge_waiting', { label, count: unread }) : label}
      title={label}
      onClick={onClick}
    >
      {unread > 0 && <span className="count-dot num">{unread > 99 ? '99+' : unread}</span>}
    </Button>
  );
}
