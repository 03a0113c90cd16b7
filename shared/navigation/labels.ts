import type { TextLookup } from '../i18n/lookup.ts';
import type { MenuItem } from './menu.ts';
import type { NavItem } from './navItems.ts';
import type { QuickAction } from './quickActions.ts';

export function navLabel(t: TextLookup, item: Pick<NavItem, 'key' | 'label' | 'labelKey'>): string {
  return t.tk(item.labelKey ?? `nav.${item.key}`, undefined, item.label);
}

export function navHint(t: TextLookup, item: Pick<NavItem, 'key' | 'hint'>): string {
  return t.tk(`nav.hint.${item.key}`, undefined, item.hint);
}

/** A menu in the reader's language, with everything under its heads. */
export function translateNav(t: TextLookup, items: readonly MenuItem[]): MenuItem[] {
  return items.map((item) => ({
    ...item,
    label: navLabel(t, item),
    hint: navHint(t, item),
    ...(item.children && { children: translateNav(t, item.children) }),
  }));
}

export function quickActionLabel(t: TextLookup, action: Pick<QuickAction, 'key' | 'label'>): string {
  return t.tk(`business.quick.${action.key}`, undefined, action.label);
}
