/*
 * Lets the user limit a field to certain roles, once for seeing it and once for changing it. The
 * two lists live in the draft and depend on each other: the second offers only roles that pass the
 * first, and narrowing the first also removes the roles that fell out from the second. Both are
 * set in one patch, so the draft does not pass through a state in which they disagree.
 */
import { useState } from 'react';

import type { RoleChoice } from '../../../main/services/customFields/records.ts';
import { useT } from '../../core/language.ts';
import { RolePicker } from '../../features/pickers/index.ts';
import { Field, Row, Segmented } from '../../kit/index.ts';
import type { CustomFieldDraft } from './draft.ts';

type Props = {
  draft: CustomFieldDraft;
  roles: readonly RoleChoice[];
  records: string;
  onChange: (patch: Partial<CustomFieldDraft>) => void;
};

/** Who sees a field, and who of them may change it. An empty list of roles is everybody. */
export function Visibility({ draft: { visible_roles, editable_roles }, roles, records, onChange }: Props) {
  const { t } = useT();
  // Takes the list as an argument because it is asked about two of them: the present one for the
  // roles on offer, and the new one while it is being chosen. With `editable_roles` of a and b,
  // narrowing the visible roles to a leaves a; clearing the limit keeps both.
  const sees = (code: string, visible: readonly string[]) => visible.length === 0 || visible.includes(code);
  return (
    <>
      <RoleLimit
        label={t('settings.custom_fields.who_sees')}
        everybody={t('settings.custom_fields.everybody_who_sees_records', { records })}
        roles={roles}
        chosen={visible_roles}
        onChange={(codes) =>
          onChange({
            visible_roles: codes,
            editable_roles: editable_roles.filter((code) => sees(code, codes)),
          })
        }
      />
      <RoleLimit
        label={t('settings.custom_fields.who_changes')}
        everybody={t('settings.custom_fields.everybody_who_sees_it')}
        note={t('settings.custom_fields.read_only_note')}
        roles={roles.filter(({ code }) => sees(code, visible_roles))}
        chosen={editable_roles}
        onChange={(codes) => onChange({ editable_roles: codes })}
      />
    </>
  );
}

type RoleLimitProps = Pick<Props, 'roles'> & {
  label: string;
  everybody: string;
  note?: string;
  chosen: readonly string[];
  onChange: (codes: string[]) => void;
};

/**
 * `picker` gathers the props that go on to `RolePicker`, where the filtered `chosen` replaces the
 * one it contains.
 */
function RoleLimit({ label, everybody, note, ...picker }: RoleLimitProps) {
  const { t } = useT();
  // Roles that were deleted meanwhile can't be unticked, and saving the field drops them.
  const chosen = picker.chosen.filter((code) => picker.roles.some((role) => role.code === code));
  // Needs state of its own, because an empty list cannot tell "everybody" from "some roles" with
  // none picked yet.
  const [who, setWho] = useState(picker.chosen.length > 0 ? 'some' : 'everybody');
  return (
    <Field group label={label} hint={who === 'some' && note}>
      <Row>
        <Segmented
          value={who}
          options={[
            { value: 'everybody', label: everybody },
            { value: 'some', label: t('settings.custom_fields.only_some_roles') },
          ]}
          onChange={(next) => {
            setWho(next);
            // Going back to everybody empties the list. Going to "some" leaves the draft alone
            // until a role is picked.
            if (next === 'everybody') picker.onChange([]);
          }}
        />
      </Row>
      {who === 'some' && <RolePicker {...picker} chosen={chosen} />}
    </Field>
  );
}
