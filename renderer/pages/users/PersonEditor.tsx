/*
 * Edits one person, or creates a new one, in a drawer. The form holds the plain values, checks
 * that a role is chosen and sends all of it to 'users.save'. Custom fields keep their own state
 * and join the request when it is built. The photo goes its own way: the picker's result updates
 * this drawer and the app at once, without waiting for the form. Someone who opens their own
 * record gets fewer fields, and must confirm before switching off their own sign-in.
 */
import { useState } from 'react';

import type { BranchRow, RoleListRow, UserListRow } from '../../../main/services/users/records.ts';
import { availableLanguages, languageInfo } from '../../../shared/i18n/languages.ts';
import { showAvatar, useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { CustomFields, useCustomFields } from '../../features/customFields/index.ts';
import { RolePicker, withChosen } from '../../features/pickers/index.ts';
import { useLeavingHint, useSharedPinWarning } from '../../features/staff/index.ts';
import {
  Checkbox,
  Field,
  FormDrawer,
  FormGrid,
  Notice,
  SelectField,
  TextField,
  ToggleField,
  useConfirm,
  useForm,
} from '../../kit/index.ts';
import { AvatarPicker } from './AvatarPicker.tsx';
import { roleCodesOf, roleNames } from './labels.ts';
import { PinField } from './PinField.tsx';
import { BiometricDevices, SignInHistory } from './signIns.tsx';

type Props = {
  /** Null for a new person. */
  person: UserListRow | null;
  roles: readonly RoleListRow[];
  /**
   * With one branch or none the choice is not shown, and branch_ids is sent back as it was loaded.
   */
  branches: readonly BranchRow[];
  onClose: () => void;
};

/**
 * The photo, the biometric devices and the sign-in history need a person's id, so a new person
 * gets none of the three.
 */
export function PersonEditor({ person, roles, branches, onClose }: Props) {
  const translator = useT();
  const { t } = translator;
  const confirm = useConfirm();
  const warnOfSharedPin = useSharedPinWarning();
  const custom = useApp((app) => app.settings?.custom_languages) ?? [];
  // Serves only to name the business's language in the option that follows it. With || an empty
  // setting falls back to 'en' as well.
  const business = useApp((app) => app.settings?.language) || 'en';
  // A new person has no id, so a signed-in session never matches one. A match hides the password,
  // PIN and language fields, and a notice takes their place.
  const isSelf = useApp((app) => app.session?.id === person?.id);
  // Kept apart from the form's values, so the 'users.save' request carries no photo.
  const [avatar, setAvatar] = useState(person?.avatar_path ?? null);
  const customFields = useCustomFields('users', person?.uuid ?? null);
  // save() waits for the answer, and sends nothing if it is no.
  const confirmLockOut = () =>
    confirm({
      title: t('staff.users.switch_off_self.title'),
      message: t('staff.users.switch_off_self.message'),
      confirmLabel: t('staff.users.switch_off_self.confirm'),
    });
  // A new person starts as a cashier who may sign in, since only a stored 0 turns is_active off.
  // Stored branches are text: '2,5' becomes [2, 5]. The test before the split matters, as
  // splitting an empty text would give [0], a branch nobody chose. The username loses its
  // whitespace while it is typed, so 'ana maria' is kept as 'anamaria'.
  const form = useForm({
    initial: {
      full_name: person?.full_name ?? '',
      username: person?.username ?? '',
      password: '',
      pin: '',
      role_codes: person ? roleCodesOf(person) : ['cashier'],
      language: person?.language ?? '',
      branch_ids: person?.branches ? person.branches.split(',').map(Number) : [],
      is_active: person?.is_active !== 0,
    },
    customFields,
    // Gives false when there is at least one role, and otherwise the message to show at the roles.
    check: ({ role_codes }) => ({
      role_codes: role_codes.length === 0 && t('errors.auth.assign_least_one_role'),
    }),
    // The spread comes first so that the keys after it replace the raw values: an empty language,
    // password or PIN is sent as null. The drawer has no fields for email and phone, so they are
    // passed back from the loaded row. When people edit themselves, the hidden password and PIN
    // stay empty and so go out as null too. A new person is sent without an id.
    async save(values) {
      if (isSelf && !values.is_active && !(await confirmLockOut())) return false;
      return call('users.save', {
        ...values,
        id: person?.id,
        language: values.language || null,
        email: person?.email || null,
        phone: person?.phone || null,
        password: values.password || null,
        pin: values.pin || null,
        custom_fields: customFields.payload(),
      });
    },
    refusals: {
      'errors.auth.username_already_taken': 'username',
      'errors.auth.set_password_pin_new_user': 'password',
      'errors.auth.only_super_admin_grant_super_admin': 'role_codes',
    },
    done: t('staff.users.saved'),
    // The reply says whether the PIN is taken, so this warning can only come after the save.
    onSaved: ({ pin_taken }) => warnOfSharedPin(pin_taken),
    failed: t('common.toast.could_not_save'),
    onClose,
  });
  const { role_codes, branch_ids } = form.values;
  // Follows the toggle as it stands in the form, before any save, and is shown as the hint below
  // it.
  const leaving = useLeavingHint(person?.id, !form.values.is_active);

  return (
    <FormDrawer
      form={form}
      title={t(person ? 'staff.users.edit_title' : 'staff.users.new_title')}
      widthPx={620}
    >
      {person && (
        <Field group label={t('staff.users.photo')}>
          <AvatarPicker
            userId={person.id}
            name={person.full_name}
            value={avatar}
            onChange={(stored) => {
              // The first call updates the picker here. The second passes the same result to the
              // app, under the person's id.
              setAvatar(stored);
              showAvatar(person.id, stored);
            }}
          />
        </Field>
      )}
      <FormGrid>
        <TextField {...form.field('full_name')} required autoFocus label={t('staff.users.full_name')} />
        <TextField
          {...form.field('username')}
          onChange={(text) => form.set({ username: text.replace(/\s/g, '') })}
          required
          autoComplete="off"
          autoCapitalize="off"
          spellCheck={false}
          label={t('staff.users.username')}
        />
        {!isSelf && (
          <>
            <TextField
              {...form.field('password')}
              type="password"
              autoComplete="new-password"
              label={t('staff.users.password')}
              hint={t(person ? 'staff.users.password_keep' : 'staff.users.password_min')}
            />
            <PinField {...form.field('pin')} label={t('staff.users.pin')} hint={t('staff.users.pin_hint')} />
            <SelectField
              {...form.field('language')}
              label={t('common.language.label')}
              options={[
                {
                  value: '',
                  label: t('common.language.same_as_business', {
                    language: languageInfo(business, custom).native,
                  }),
                },
                ...availableLanguages(custom).map(({ code, native }) => ({ value: code, label: native })),
              ]}
            />
          </>
        )}
      </FormGrid>
      {isSelf && <Notice>{t('errors.auth.own_secret_under_account')}</Notice>}
      <Field
        group
        required
        name="role_codes"
        label={t('staff.users.col.roles')}
        // A search or the end of the list hides others, such as the one that a new person starts with.
        hint={roleNames(translator, roles, role_codes)}
      >
        <RolePicker roles={roles} chosen={role_codes} onChange={(codes) => form.set({ role_codes: codes })} />
      </Field>
      {branches.length > 1 && (
        <Field group label={t('staff.users.branches')} hint={t('staff.users.branches_hint')}>
          {branches.map(({ id, name }) => (
            <Checkbox
              key={id}
              label={name}
              checked={branch_ids.includes(id)}
              onChange={(on) => form.set({ branch_ids: withChosen(branch_ids, [id], on) })}
            />
          ))}
        </Field>
      )}
      <ToggleField {...form.field('is_active')} label={t('staff.users.can_sign_in')} hint={leaving} />
      <CustomFields state={customFields} />
      {person && <BiometricDevices userId={person.id} />}
      {person && <SignInHistory userId={person.id} />}
    </FormDrawer>
  );
}
