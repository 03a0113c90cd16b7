/*
 * Offers permissions as checkboxes in groups, with a search and a box for a whole group. The
 * search narrows the list before it is grouped, so the group boxes and the button above act on
 * what is shown. Nothing is stored here but the search text; changes go through `withChosen`,
 * which leaves codes it wasn't given as they are.
 */
import { useState } from 'react';

import { permissionGroupLabel, permissionLabel } from '../../../shared/permissions/labels.ts';
import { useT } from '../../core/language.ts';
import { Checkbox, matchesAll, Stack } from '../../kit/index.ts';
import { CheckSearch, withChosen } from './CheckSearch.tsx';

type Permission = { code: string; group: string; description: string };

type Props = {
  permissions: readonly Permission[];
  /** Codes that are not offered, such as "*" and "sale.*", stay in the list through every change. */
  chosen: readonly string[];
  onChange: (codes: string[]) => void;
};

export function PermissionPicker({ permissions, chosen, onChange }: Props) {
  const translator = useT();
  const { t } = translator;
  const [search, setSearch] = useState('');
  // The translated names are searched together with the raw code, group and description, so a
  // permission can be found by its code as well as by its label.
  const shown = permissions.filter((permission) => {
    const { code, group, description } = permission;
    const translated = [permissionLabel(translator, permission), permissionGroupLabel(translator, group)];
    return matchesAll([description, code, group, ...translated].join(' '), search);
  });
  return (
    <Stack gap="s">
      <CheckSearch
        search={search}
        onSearch={setSearch}
        placeholder={t('settings.pickers.search_permissions')}
        picked={permissions.filter(({ code }) => chosen.includes(code)).length}
        total={permissions.length}
        shown={shown.map(({ code }) => code)}
        chosen={chosen}
        onChange={onChange}
      />
      <div className="check-list permission-groups">
        {[...Map.groupBy(shown, ({ group }) => group)].map(([group, members]) => (
          <Group key={group} group={group} permissions={members} chosen={chosen} onChange={onChange} />
        ))}
        {shown.length === 0 && <p>{t('settings.pickers.no_permissions_match', { query: search.trim() })}</p>}
      </div>
    </Stack>
  );
}

function Group({ group, permissions, chosen, onChange }: Props & { group: string }) {
  const translator = useT();
  const { t } = translator;
  const name = permissionGroupLabel(translator, group);
  // During a search these are the visible members: if 2 of 6 are left, the count is out of 2, and
  // ticking the group adds those 2 alone.
  const codes = permissions.map(({ code }) => code);
  const on = codes.filter((code) => chosen.includes(code)).length;
  return (
    <fieldset>
      <legend>
        <Checkbox
          label={name}
          aria-labelledby={undefined}
          aria-label={t('settings.pickers.all_in_group', { group: name })}
          ref={(box) => {
            // The half-ticked state is a DOM property without an HTML attribute, so it is set
            // through the ref. The function is new on each render, which makes React call it again
            // with the current numbers, and with null on detaching. With 2 of 5 chosen the box is
            // half-ticked, with 0 or 5 it isn't.
            if (box) box.indeterminate = on > 0 && on < codes.length;
          }}
          checked={on === codes.length}
          onChange={(all) => onChange(withChosen(chosen, codes, all))}
        />
        <span className="muted num">{t('settings.pickers.group_count', { on, total: codes.length })}</span>
      </legend>
      {permissions.map((permission) => (
        <Checkbox
          key={permission.code}
          label={permissionLabel(translator, permission)}
          checked={chosen.includes(permission.code)}
          onChange={(ticked) => onChange(withChosen(chosen, [permission.code], ticked))}
        />
      ))}
    </fieldset>
  );
}
