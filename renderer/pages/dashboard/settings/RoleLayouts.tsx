/*
 * Offers a role picker, a switch for composing that role's dashboard, and a toggle for each
 * widget. A role either has its own entry in the layouts or follows the widgets' defaults; the
 * switch creates or removes the entry, and the toggles rewrite it. Both go through store, and what
 * is shown is read from the dashboard settings, not from a local draft.
 */
import { useState } from 'react';
import { DASHBOARD_WIDGETS } from '../../../../shared/dashboard/widgets.ts';
import { hasPermission } from '../../../../shared/permissions/hasPermission.ts';
import { roleName } from '../../../../shared/permissions/labels.ts';
import { useApp } from '../../../core/app.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { SettingsCard, useSettingsSaver } from '../../../features/settings/index.ts';
import { Field, Select, Toggle } from '../../../kit/index.ts';
import { useDashboardSettings } from '../hooks.ts';

/** The optional widgets of each role. Every change is saved at once. */
export function RoleLayouts() {
  const translator = useT();
  const { t } = translator;
  const { can, moduleOn } = useApp();
  // Without the permission the query isn't run, and the check below draws nothing.
  const { data: roles } = useQuery('roles.list', undefined, { enabled: can('users.manage') });
  const layouts = new Map(Object.entries(useDashboardSettings().layouts ?? {}));
  const { save, busy } = useSettingsSaver();
  const [code, setCode] = useState<string>();
  // Until a role is picked, or when the picked one is no longer in the list, the first role is
  // shown.
  const role = roles?.find((one) => one.code === code) ?? roles?.[0];
  if (!roles || !role || !can('users.manage')) return null;

  const listed = DASHBOARD_WIDGETS.filter(({ module }) => !module || moduleOn(module));
  // An entry counts even when its list is empty: that means every widget is off, while no entry
  // means the defaults apply.
  const composed = layouts.has(role.code);
  const chosen =
    layouts.get(role.code) ?? listed.filter(({ default_on }) => default_on).map(({ key }) => key);

  // Null takes the role's entry out, which returns it to the defaults. The layouts are sent whole,
  // with those of the other roles unchanged, and the change is made on a copy of the map.
  const store = (widgets: readonly string[] | null) => {
    const next = new Map(layouts);
    if (widgets) next.set(role.code, widgets);
    else next.delete(role.code);
    void save({
      dashboard: { layouts: Object.fromEntries([...next].map(([code, keys]) => [code, [...keys]])) },
    });
  };

  // Turning on composing stores the widgets shown at that moment, so the role starts from its
  // defaults. Until then the widget toggles only display those defaults. A widget the role lacks
  // permission for can still be toggled; only its hint differs. Everything that saves is locked
  // while busy, because the next change builds on the layouts read above.
  return (
    <SettingsCard
      title={t('settings.dashboard.layouts_title')}
      description={t('settings.dashboard.layouts_description')}
    >
      <Field label={t('settings.dashboard.layouts_role')}>
        <Select value={role.code} onChange={({ target }) => setCode(target.value)}>
          {roles.map((one) => (
            <option key={one.code} value={one.code}>
              {roleName(translator, one)}
            </option>
          ))}
        </Select>
      </Field>
      <Toggle
        label={t('settings.dashboard.layouts_compose')}
        hint={t('settings.dashboard.layouts_compose_hint')}
        checked={composed}
        disabled={busy}
        onChange={(on) => store(on ? chosen : null)}
      />
      {listed.map(({ key, permission }) => (
        <Toggle
          key={key}
          label={t(`settings.dashboard.widget.${key}`)}
          hint={
            hasPermission(role.permissions, permission, role.code === 'super_admin')
              ? t(`settings.dashboard.widget.${key}_hint`)
              : t('settings.dashboard.widget_not_allowed')
          }
          checked={chosen.includes(key)}
          disabled={!composed || busy}
          onChange={(on) =>
            store(
              listed
                .map((widget) => widget.key)
                .filter((other) => (other === key ? on : chosen.includes(other))),
            )
          }
        />
      ))}
    </SettingsCard>
  );
}
