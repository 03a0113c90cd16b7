/*
 * Draws the tabs that splitForPhone picks from the menu tree as links, and marks the one whose key
 * matches the active entry for assistive technology.
 */
import { Link } from 'react-router';

import type { NavKey } from '../../shared/navigation/navItems.ts';
import { useT } from '../core/language.ts';
import { Icon } from '../kit/index.ts';
import type { Menu } from './menu.ts';
import { NAV_ICONS } from './navIcons.ts';
import { splitForPhone } from './phoneTabs.ts';

/** The menu at the foot of a phone: what is used most. */
export function PhoneTabs({ menu, active }: { menu: Menu; active: NavKey | null }) {
  const { t } = useT();
  // Only the tabs are used here; an active entry outside them, or null, leaves every tab unmarked.
  const { tabs } = splitForPhone(menu.tree);
  return (
    <nav className="phone-tabs" aria-label={t('shell.all_sections')} data-no-print>
      {tabs.map((item) => (
        <Link key={item.key} to={item.path} aria-current={item.key === active ? 'page' : undefined}>
          <Icon icon={NAV_ICONS[item.icon]} size={22} />
          <span>{item.label}</span>
        </Link>
      ))}
    </nav>
  );
}
