/*
 * Draws the bar at the top of the till: the way out, the brand, the search, the action buttons,
 * the menu and the account. One list of actions feeds both the buttons and the menu, and the level
 * from useFit decides which of the two an action lands in. That level climbs by one for as long as
 * the bar overflows, and each step drops something more. Ways off the page are handed to leaveTill
 * as a step to run, instead of navigating directly.
 */
import {
  Armchair,
  Bell,
  CircleHelp,
  ClipboardList,
  Clock,
  CreditCard,
  GraduationCap,
  LogOut,
  Maximize,
  Minimize,
  Monitor,
  Pause,
  Percent,
  Wallet,
} from 'lucide-react';
import { type CSSProperties, useEffect, useRef, useState } from 'react';
import { useNavigate } from 'react-router';

import { TRADE_WORK_MODULES } from '../../../../shared/tradeWork/tradeWork.ts';
import { type AppState, useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { countUnread } from '../../../core/mainEvents.ts';
import { mayOpen } from '../../../core/pages.ts';
import { useQuery } from '../../../core/queries.ts';
import { BrandMark, Button, classes, Dropdown, type IconType, useSurface } from '../../../kit/index.ts';
import { landingPath } from '../../../shell/Home.tsx';
import { HelpCentre } from '../../../shell/help/HelpCentre.tsx';
import { openableNav } from '../../../shell/menu/menu.ts';
import { AccountMenu } from '../../../shell/topBar/AccountMenu.tsx';
import { useFullscreen } from '../../../shell/topBar/fullscreen.ts';
import { NotificationPanel } from '../../../shell/topBar/NotificationPanel.tsx';
import { leaveTill, openOrderDiscount } from '../actions/cart.ts';
import { openRegister, togglePractice } from '../actions/register.ts';
import { openSheet, run } from '../actions/till.ts';
import { offersWork } from '../actions/work.ts';
import { type TopButton, topButtonTone, useThemeInks } from '../catalogue/colours.ts';
import { useTill, useTillSettings } from '../tillContext.ts';
import { SearchBox } from './SearchBox.tsx';
import { TillUpdateChip } from './TillUpdateChip.tsx';
import { useFit } from './useFit.ts';

/**
 * One value for both panels, so opening one closes the other.
 */
type Panel = 'notifications' | 'help';

/**
 * The name doubles as the React key and as the key of the button's colour, so it must be unique in
 * the list.
 */
type BarAction = {
  name: TopButton | 'work' | 'tables';
  label: string;
  icon: IconType;
  onClick: () => void;
  count?: number;
  pressed?: boolean;
  /** Never shows its label. */
  small?: boolean;
};

/**
 * As room runs out: the shop's name goes, then the labels go under the icons, then the small buttons move into the
 * menu, and at last the others too.
 */
const [NO_NAME, STACKED, SMALL_IN_MENU, IN_MENU] = [1, 2, 3, 4];

export function TillBar() {
  const { t, lang } = useT();
  const till = useTill();
  const navigate = useNavigate();
  const app = useApp();
  const { session, can } = app;
  const { colourful_buttons, till_layout } = useTillSettings();
  const inks = useThemeInks(colourful_buttons);
  const [panel, setPanel] = useState<Panel | null>(null);
  const actions = useBarActions(setPanel);
  const bar = useRef<HTMLElement>(null);
  // The last argument lists what changes the width of the content without resizing the bar: the
  // language, the number of actions and the update chip. A change in it starts the fitting again
  // from 0, since labels that were dropped may fit now.
  const fit = useFit(bar, IN_MENU, `${lang} ${actions.length} ${app.update?.available}`);
  // The void keeps the promise from being returned to React, which expects a cleanup function or
  // nothing.
  useEffect(() => void countUnread(), []);

  // Undefined leaves the button to the stylesheet. Work and tables have no colour of their own in
  // the palette of top buttons.
  function tone(name: BarAction['name']) {
    if (!colourful_buttons || name === 'work' || name === 'tables') return undefined;
    const { background, ink } = topButtonTone(name, inks);
    return { '--tone': background, '--on-tone': ink } as CSSProperties;
  }

  const openDisplay = () => run(till, t('pos.till.bar.display_failed'), () => call('display.open', {}));
  const exit = wayOut(app);
  // At level 3 only the small buttons have moved, and at level 4 the others have joined them.
  // Below 3 both tests fail and everything stays on the bar.
  const inMenu = ({ small }: BarAction) => fit >= (small ? SMALL_IN_MENU : IN_MENU);
  // The same test picks the buttons here and the menu's first items below, so an action is in
  // exactly one of the two places.
  const buttons = actions.filter((action) => !inMenu(action));
  // Conditional items come out as false and are filtered off at the end. The customer display has
  // no condition, so the menu is not empty even when all actions fit on the bar.
  const menu = [
    ...actions.filter(inMenu),
    // The keypad layout has no button for it.
    till_layout === 'keypad' &&
      can('sale.discount') && {
        label: t('pos.till.bar.discount'),
        icon: Percent,
        onClick: () => openOrderDiscount(till),
      },
    // Practice only rolls back sales.
    !app.training &&
      mayOpen('/gift-cards') && {
        label: t('sales.gift_cards.title'),
        icon: CreditCard,
        // The navigation is passed on as a function, because leaveTill has to deal with the cart
        // before the page changes.
        onClick: () => leaveTill(till, () => navigate('/gift-cards')),
      },
    { label: t('pos.till.bar.display'), icon: Monitor, onClick: openDisplay },
  ].filter((item) => item !== false);

  return (
    <header ref={bar} className="till-bar" data-no-print>
      {exit && (
        <Button
          variant={till_layout === 'classic' ? 'ghost' : 'quiet'}
          iconOnly
          icon={LogOut}
          aria-label={t('pos.cashier.exit_till')}
          title={t('pos.cashier.exit_till')}
          onClick={() => leaveTill(till, () => navigate(exit))}
        />
      )}
      <h1 className="visually-hidden">{t('pos.till.title')}</h1>
      {fit < NO_NAME && (
        <span className="till-brand">
          <BrandMark placement="header" size={32} radius={9} />
          <strong>{app.organization?.name ?? app.settings?.business_name}</strong>
        </span>
      )}
      <SearchBox />
      <TillUpdateChip />
      {buttons.map(({ name, label, icon, count = 0, pressed, small, onClick }) => (
        <Button
          key={name}
          className={classes('till-bar-button', !small && fit >= STACKED && 'stacked')}
          style={tone(name)}
          icon={icon}
          iconOnly={small}
          title={label}
          aria-label={count > 0 ? t('shell.badge_waiting', { label, count }) : label}
          aria-pressed={pressed}
          onClick={onClick}
        >
          {!small && `${label} `}
          {count > 0 && <span className="till-count num">{count > 99 ? '99+' : count}</span>}
        </Button>
      ))}
      <span className="till-bar-more" style={tone('more')}>
        <Dropdown label={t('pos.till.bar.more')} items={menu} button={{ iconOnly: true }} />
      </span>
      {session && (
        <AccountMenu
          session={session}
          branches={app.branches ?? []}
          canSettings={mayOpen('/settings')}
          onNavigate={(path) => leaveTill(till, () => navigate(path))}
          onLogout={() => leaveTill(till, app.logout)}
          onSwitch={(step) => leaveTill(till, step)}
        />
      )}
      <NotificationPanel open={panel === 'notifications'} onClose={() => setPanel(null)} />
      <HelpCentre open={panel === 'help'} onClose={() => setPanel(null)} />
    </header>
  );
}

/**
 * The home page, unless that would lead this person straight back to the till. Somebody who may not leave it still goes
 * back to the desk whose work is charged here: the diary, the gym's door, the repairs, or the floor of a waiter.
 */
function wayOut(app: AppState): string | null {
  const pages = openableNav(app);
  if (!app.can('pos.exit_fullscreen')) {
    // The waiter's floor comes before the trade pages when a person could open both.
    if (app.moduleOn('waiters') && app.can('waiter.floor')) return '/waiter';
    // Null means there is nowhere to go, and the bar then draws no exit button.
    return pages.find(({ module }) => module && TRADE_WORK_MODULES.includes(module))?.path ?? null;
  }
  if (landingPath(app) !== '/pos') return '/';
  // Here the home page would land on the till again, so the first other page is taken. With
  // nothing else to open, home is the last resort.
  return pages.find(({ path }) => path !== '/' && path !== '/pos')?.path ?? '/';
}

/**
 * Builds the actions in the order in which they appear, on the bar as well as in the menu. Those
 * the person or the shop's modules don't allow become false and are filtered off at the end.
 */
function useBarActions(showPanel: (panel: Panel) => void): BarAction[] {
  const { t } = useT();
  const till = useTill();
  const app = useApp();
  const { isPhone } = useSurface();
  const { supported, isFullscreen, toggle } = useFullscreen();
  // Without the right to sell, the query doesn't run and the count stays undefined, which the bar
  // reads as 0 and shows without a badge.
  const held = useQuery('sales.heldList', {}, { enabled: app.can('sale.create') }).data;
  const actions: (BarAction | false)[] = [
    app.moduleOn('restaurant') &&
      app.can('restaurant.use') && {
        name: 'tables',
        label: t('pos.till.bar.tables'),
        icon: Armchair,
        onClick: () => openSheet(till, { kind: 'tables' }),
      },
    offersWork(app) && {
      name: 'work',
      label: t('pos.till.bar.work'),
      icon: ClipboardList,
      // Opens the same sheet as F5, with no work looked up yet.
      onClick: () => openSheet(till, { kind: 'work', found: null }),
    },
    {
      name: 'held',
      label: t('pos.till.bar.held'),
      icon: Pause,
      count: held?.length,
      onClick: () => openSheet(till, { kind: 'held' }),
    },
    app.can('sale.view') && {
      name: 'recent',
      label: t('pos.till.bar.recent'),
      icon: Clock,
      onClick: () => openSheet(till, { kind: 'recent' }),
    },
    app.can('cash.shift') && {
      name: 'register',
      label: t('pos.till.bar.register'),
      icon: Wallet,
      onClick: () => openRegister(till),
    },
    {
      name: 'practice',
      label: t('pos.till.bar.practice'),
      icon: GraduationCap,
      pressed: Boolean(app.training),
      // The new state goes into the app's store, not the till's. The pressed look of this button
      // and the gift cards item in the menu both follow from it.
      onClick: () => togglePractice(till, (training) => useApp.setState({ training })),
    },
    {
      name: 'notifications',
      label: t('shell.notifications'),
      icon: Bell,
      count: app.unread,
      small: true,
      // The panels are drawn by the bar, so this only tells it which one to open.
      onClick: () => showPanel('notifications'),
    },
    { name: 'help', label: t('shell.help'), icon: CircleHelp, small: true, onClick: () => showPanel('help') },
    supported &&
      !isPhone && {
        name: 'fullscreen',
        label: t(isFullscreen ? 'shell.fullscreen.leave' : 'shell.fullscreen.enter'),
        icon: isFullscreen ? Minimize : Maximize,
        small: true,
        onClick: toggle,
      },
  ];
  return actions.filter((action) => action !== false);
}
