/*
 * Shows roles as a searchable checklist that opens at the first chosen role. Roles get their
 * translated name and description before the search, so both stored and translated texts can be
 * matched. The caller owns the chosen codes and gets a new list on each change.
 */
import { useLayoutEffect, useRef, useState } from 'react';

import { roleDescription, roleName } from '../../../shared/permissions/labels.ts';
import { useT } from '../../core/language.ts';
import { Checkbox, matchesAll, Stack } from '../../kit/index.ts';
import { CheckSearch, withChosen } from './CheckSearch.tsx';

type Props = {
  roles: readonly { code: string; name: string; description?: string | null }[];
  chosen: readonly string[];
  onChange: (codes: string[]) => void;
};

export function RolePicker({ roles, chosen, onChange }: Props) {
  const translator = useT();
  const { t } = translator;
  const [search, setSearch] = useState('');
  const list = useRef<HTMLDivElement>(null);
  // Of thirty roles four are in sight, so the list starts at the first chosen one.
  const loaded = roles.length > 0;
  // Runs once the roles are there and before the browser paints, so no jump is seen. Ticking a box
  // doesn't change `loaded`, so the list stays put while someone chooses.
  useLayoutEffect(() => {
    const first = loaded && list.current?.querySelector('label:has(:checked)');
    // Without a ticked box there is no element, and the list isn't scrolled. Otherwise it stops
    // half a row early: a row at 400 that is 40 high scrolls to 380.
    if (first instanceof HTMLElement)
      list.current?.scrollTo({ top: first.offsetTop - first.offsetHeight / 2 });
  }, [loaded]);
  const shown = roles
    .map((role) => ({ ...role, label: roleName(translator, role), hint: roleDescription(translator, role) }))
    .filter(({ name, label, code, description, hint }) =>
      matchesAll([name, label, code, description, hint].join(' '), search),
    );
  return (
    <Stack gap="s">
      <CheckSearch
        search={search}
        onSearch={setSearch}
        placeholder={t('settings.pickers.search_roles')}
        picked={chosen.length}
        total={roles.length}
        shown={shown.map(({ code }) => code)}
        chosen={chosen}
        onChange={onChange}
      />
      <div className="check-list" ref={list}>
        {shown.map(({ code, label, hint }) => (
          <Checkbox
            key={code}
            label={label}
            hint={hint}
            checked={chosen.includes(code)}
            onChange={(on) => onChange(withChosen(chosen, [code], on))}
          />
        ))}
        {shown.length === 0 && <p>{t('settings.pickers.no_roles_match', { query: search.trim() })}</p>}
      </div>
    </Stack>
  );
}
