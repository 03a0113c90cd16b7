import type { ModuleSwitches } from '../business/modules.ts';
import { hasAnyPermission } from '../permissions/hasPermission.ts';
import type { NavItem, NavSetting } from './navItems.ts';

/** The part of the settings that menu entries and shortcuts depend on. */
export type NavSettings = {
  readonly inventory?: { readonly warehouses?: boolean };
  readonly stock_issuing?: { readonly enabled?: boolean };
};

function navSettingOn(settings: NavSettings, setting: NavSetting): boolean {
  const on = setting === 'warehouses' ? settings.inventory?.warehouses : settings.stock_issuing?.enabled;
  return on === true;
}

export type NavViewer = {
  readonly modules: ModuleSwitches;
  readonly settings: NavSettings;
  readonly permissions: ReadonlySet<string> | readonly string[];
  readonly isSuperAdmin: boolean;
};

/** Whether a person is shown a menu entry or a shortcut. */
export function isNavVisible(
  item: Pick<NavItem, 'module' | 'permission' | 'setting'>,
  viewer: NavViewer,
): boolean {
  return (
    (!item.module || viewer.modules[item.module] === true) &&
    (!item.permission ||
      hasAnyPermission(viewer.permissions, [item.permission].flat(), viewer.isSuperAdmin)) &&
    (!item.setting || navSettingOn(viewer.settings, item.setting))
  );
}
