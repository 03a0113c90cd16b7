/*
 * Puts menu entries and shortcuts into the reader's language: a translation key is built from the
 * entry's own key, and the entry's own text goes along as the last argument.
 */
import type { Translator } from '../i18n/translator.ts';
import type { MenuItem } from './menu.ts';
import type { NavItem } from './navItems.ts';
import type { QuickAction } from './quickActions.ts';

export function navLabel(t: Translator, item: Pick<NavItem, 'key' | 'label' | 'labelKey'>): string {
  return t.tk(item.labelKey ?? `nav.${item.key}`, undefined, item.label);
}

function navHint(t: Translator, item: Pick<NavItem, 'key' | 'hint'>): string {
  return t.tk(`nav.hint.${item.key}`, undefined, item.hint);
}

/** A menu in the reader's language, with everything under its heads. */
export function translateNav(t: Translator, items: readonly MenuItem[]): MenuItem[] {
  // The spread makes new objects, so the entries passed in keep their own label and hint. An entry
  // without children gains no children key.
  return items.map((item) => ({
    ...item,
    label: navLabel(t, item),
    hint: navHint(t, item),
    ...(item.children && { children: translateNav(t, item.children) }),
  }));
}

export function quickActionLabel(t: Translator, action: Pick<QuickAction, 'key' | 'label'>): string {
  return t.tk(`business.quick.${action.key}`, undefined, action.label);
}
