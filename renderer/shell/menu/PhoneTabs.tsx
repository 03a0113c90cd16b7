/*
 * Draws the phone's bottom bar from the menu tree. splitForPhone picks at most four top-level
 * entries as links, the active one is marked as the current page, and a last button hands over to
 * the caller through onMore.
 */
import { Ellipsis } from 'lucide-react';
import { Link } from 'react-router';

import type { NavKey } from '../../../shared/navigation/navItems.ts';
import { useT } from '../../core/language.ts';
import { Icon } from '../../kit/index.ts';
import type { Menu } from './menu.ts';
import { NAV_ICONS } from './navIcons.ts';
import { splitForPhone } from './phoneTabs.ts';
import './phoneTabs.css';

type PhoneTabsProps = { menu: Menu; active: NavKey | null; onMore: () => void };

/** The menu at the foot of a phone: what is used most, and the way to the rest. */
export function PhoneTabs({ menu, active, onMore }: PhoneTabsProps) {
  const { t } = useT();
  const { tabs } = splitForPhone(menu.tree);
  // Counted against the flat list, so entries folded into sections matter too: three tabs from
  // nine items still get the button, four tabs from four items do not.
  const more = menu.items.length > tabs.length;
  return (
    <nav className="phone-tabs" aria-label={t('shell.menu.label')} data-no-print>
      {tabs.map((item) => (
        <Link key={item.key} to={item.path} aria-current={item.key === active ? 'page' : undefined}>
          <Icon icon={NAV_ICONS[item.icon]} size={22} />
          <span>{item.label}</span>
        </Link>
      ))}
      {more && (
        <button type="button" onClick={onMore}>
          <Icon icon={Ellipsis} size={22} />
          <span>{t('shell.more')}</span>
        </button>
      )}
    </nav>
  );
}
