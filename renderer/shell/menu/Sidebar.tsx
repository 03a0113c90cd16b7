/*
 * Renders the menu beside the page, either with words or as icons only, and lets the user fold
 * sections, change its width and reach recent pages. Sidebar owns no width itself: it reads the
 * form and width from menuWidth, and its foot button and WidthHandle write back through the same
 * object. Each Section decides whether its children show and passes the entries to MenuLink. One
 * rail tip is shared by the top-level links and drawn once, at the end of the aside.
 */
import { ChevronRight, Clock, PanelLeftClose, PanelLeftOpen } from 'lucide-react';
import { type KeyboardEvent, type PointerEvent, useCallback, useEffect, useRef, useState } from 'react';
import { Link, useLocation, useNavigate } from 'react-router';

import type { MenuItem } from '../../../shared/navigation/menu.ts';
import type { NavKey } from '../../../shared/navigation/navItems.ts';
import { useT } from '../../core/language.ts';
import { Button, classes, Icon } from '../../kit/index.ts';
import { RecentPopover } from '../recent/RecentPopover.tsx';
import type { useRecentPages } from '../recent/recentPages.ts';
import type { Menu } from './menu.ts';
import { MENU_WIDTHS, type MenuWidth } from './menuWidth.ts';
import { NAV_ICONS } from './navIcons.ts';
import { useRailTip } from './railTip.tsx';
import { SidebarBrand } from './SidebarBrand.tsx';
import './sidebar.css';

type SidebarProps = {
  menu: Menu;
  /**
   * With null no entry is marked as current and no section opens by itself.
   */
  active: NavKey | null;
  menuWidth: MenuWidth;
  recent: ReturnType<typeof useRecentPages>;
};

/** The menu of the business, with the sections' pages under them. */
export function Sidebar({ menu, active, menuWidth, recent }: SidebarProps) {
  const { t } = useT();
  const narrow = menuWidth.form === 'narrow';
  // Active only in the narrow form. In the wide form its props come back empty, so links carry no
  // tip handlers where their words are already visible.
  const tip = useRailTip(narrow);
  const widen = t('shell.menu.show');
  const narrower = t('shell.menu.narrow');
  return (
    <aside className="sidebar" style={narrow ? undefined : { width: menuWidth.width }}>
      <SidebarBrand compact={narrow} />
      <nav className="sidebar-menu" aria-label={t('shell.menu.label')}>
        <ul>
          {menu.tree.map((item) => (
            <Section key={item.key} item={item} active={active} narrow={narrow} tip={tip.props} />
          ))}
        </ul>
      </nav>
      <div className="sidebar-foot">
        <RecentButton recent={recent} narrow={narrow} />
        <Button
          variant="subtle"
          iconOnly
          icon={narrow ? PanelLeftOpen : PanelLeftClose}
          aria-label={narrow ? widen : narrower}
          title={narrow ? widen : narrower}
          onClick={() => menuWidth.setForm(narrow ? 'wide' : 'narrow')}
        />
      </div>
      {!narrow && <WidthHandle menuWidth={menuWidth} />}
      {tip.element}
    </aside>
  );
}

function RecentButton({ recent, narrow }: Pick<SidebarProps, 'recent'> & { narrow: boolean }) {
  const { t } = useT();
  const navigate = useNavigate();
  const { pathname, search } = useLocation();
  // Holds both facts at once: whether the popover is open, and the button element it hangs from. A
  // second click on the button sets it back to null.
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  // Kept the same function between renders, so the popover does not get a new onClose each time
  // this button redraws.
  const close = useCallback(() => setAnchor(null), []);
  return (
    <>
      <Button
        variant="subtle"
        icon={Clock}
        iconOnly={narrow}
        aria-label={narrow ? t('shell.recent') : undefined}
        aria-expanded={anchor !== null}
        title={t('shell.recent_pages')}
        onClick={({ currentTarget }) => setAnchor(anchor ? null : currentTarget)}
      >
        {!narrow && t('shell.recent')}
      </Button>
      {anchor && (
        <RecentPopover
          anchor={anchor}
          pages={recent.pages}
          current={pathname + search}
          onNavigate={navigate}
          onClear={recent.clear}
          onClose={close}
        />
      )}
    </>
  );
}

/**
 * A function from an entry's label to the handlers that show and hide its tip, spread onto the
 * link by MenuLink.
 */
type TipProps = ReturnType<typeof useRailTip>['props'];
type SectionProps = { item: MenuItem; active: NavKey | null; narrow: boolean; tip: TipProps };

function Section({ item, active, narrow, tip }: SectionProps) {
  const { t } = useT();
  const children = item.children ?? [];
  const holdsPage = item.key === active || children.some(({ key }) => key === active);
  // Null means nobody has chosen yet, and the section then follows holdsPage. The fold button
  // stores !open rather than !opened: for a section open by default, !null would be true and the
  // first click would close nothing. Once set, the choice outweighs later page changes while the
  // section stays mounted.
  const [opened, setOpened] = useState<boolean | null>(null);
  // The section of the current page is open until somebody closes it.
  const open = !narrow && children.length > 0 && (opened ?? holdsPage);
  return (
    <li>
      <div className="sidebar-row">
        <MenuLink
          item={item}
          current={item.key === active}
          within={!open && holdsPage}
          narrow={narrow}
          tip={tip}
        />
        {!narrow && children.length > 0 && (
          <button
            type="button"
            className="sidebar-fold"
            aria-expanded={open}
            aria-label={t('shell.grid.under', { section: item.label })}
            onClick={() => setOpened(!open)}
          >
            <Icon icon={ChevronRight} size={14} />
          </button>
        )}
      </div>
      {open && (
        <ul className="sidebar-children">
          {children.map((child) => (
            <li key={child.key}>
              <MenuLink item={child} current={child.key === active} />
            </li>
          ))}
        </ul>
      )}
    </li>
  );
}

type MenuLinkProps = {
  item: MenuItem;
  current: boolean;
  /** The current page is one of the entries folded away under it. */
  within?: boolean;
  narrow?: boolean;
  tip?: TipProps;
};

/**
 * Children are drawn without narrow and tip, since a section opens only in the wide form. In the
 * narrow form the visible words are gone, so the label moves to aria-label.
 */
function MenuLink({ item, current, within = false, narrow = false, tip }: MenuLinkProps) {
  const link = useRef<HTMLAnchorElement>(null);
  // Runs on mount as well as when the entry becomes current, so a child revealed by opening its
  // section is brought into view too. With 'nearest' an entry already in view does not move.
  useEffect(() => {
    if (current) link.current?.scrollIntoView({ block: 'nearest' });
  }, [current]);
  return (
    <Link
      ref={link}
      {...tip?.(item.label)}
      to={item.path}
      className={classes('menu-link', within && 'within')}
      aria-current={current ? 'page' : undefined}
      data-on-surface={current ? '' : undefined}
      aria-label={narrow ? item.label : undefined}
    >
      <Icon icon={NAV_ICONS[item.icon]} size={18} />
      {!narrow && <span>{item.label}</span>}
    </Link>
  );
}

/**
 * Pixels for one press of an arrow key.
 */
const KEY_STEP = 16;

/** Dragged, or moved with the arrow keys. */
function WidthHandle({ menuWidth }: { menuWidth: MenuWidth }) {
  const { t, dir } = useT();
  const { width, setWidth } = menuWidth;
  // The menu's free edge lies on its right in left-to-right languages and on its left otherwise,
  // so the sign turns a key's direction into wider or narrower.
  const outwards = dir === 'rtl' ? -1 : 1;

  // Move events also come from plain hovering. Only a pointer captured on pointer down may resize,
  // and the browser releases that capture when the pointer goes up. Dragging below 144 (184 - 40)
  // switches to the narrow form, which removes this handle.
  function drag(event: PointerEvent<HTMLDivElement>) {
    if (!event.currentTarget.hasPointerCapture(event.pointerId)) return;
    // The width is the distance from the window's edge to the pointer: right to left, in a window
    // of 1200 with the pointer at 960, that is 240. This relies on the menu touching that edge.
    setWidth(dir === 'rtl' ? window.innerWidth - event.clientX : event.clientX);
  }

  // From 224, ArrowRight gives 240 left to right and 208 right to left. At the least width,
  // ArrowLeft asks for 168, which setWidth raises back to 184, so the keys cannot fold the menu
  // into icons.
  function onKeyDown(event: KeyboardEvent) {
    const step = { ArrowRight: KEY_STEP, ArrowLeft: -KEY_STEP }[event.key];
    // Other keys leave before preventDefault, so Tab and the rest keep their normal effect.
    if (!step) return;
    event.preventDefault();
    setWidth(width + step * outwards);
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule across the page cannot be dragged
    <div
      role="separator"
      tabIndex={0}
      className="sidebar-width"
      aria-orientation="vertical"
      aria-label={t('shell.menu.width')}
      aria-valuemin={MENU_WIDTHS.least}
      aria-valuemax={MENU_WIDTHS.most}
      aria-valuenow={width}
      onPointerDown={(event) => event.currentTarget.setPointerCapture(event.pointerId)}
      onPointerMove={drag}
      onKeyDown={onKeyDown}
      onDoubleClick={() => setWidth(MENU_WIDTHS.usual)}
    />
  );
}
