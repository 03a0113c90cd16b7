/*
 * Drawer form that edits a waiter's profile, or makes a waiter out of a new account or a person
 * who already has one. The mode value steers both halves: it picks which fields are drawn and
 * which shape of request is sent. All three routes end in the same service call, with a user_id
 * for a known person and an account object for a new one. When a new account has no username, one
 * is derived from the full name.
 */
import { TriangleAlert } from 'lucide-react';
import type { WaiterDetail } from '../../../../main/services/waiters/records.ts';
import { digitsOnly } from '../../../../shared/typedNumbers.ts';
import { closesAccount, EMPLOYMENT } from '../../../../shared/waiters/waiters.ts';
import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { BranchField } from '../../../features/staff/index.ts';
import {
  ColourPicker,
  DateField,
  Field,
  FormDrawer,
  FormGrid,
  Notice,
  Segmented,
  SelectField,
  TextareaField,
  TextField,
  useForm,
} from '../../../kit/index.ts';
import { withUsernameFor } from './username.ts';

/**
 * A given waiter starts in 'existing' mode with their own user_id, which hides the account fields
 * and makes saving an update. Missing profile values become empty strings for the text fields. The
 * account fields start empty even when editing, because they are not sent in that mode.
 */
function initialValues(waiter: WaiterDetail | null) {
  return {
    mode: (waiter ? 'existing' : 'new') as 'new' | 'existing',
    user_id: waiter?.user_id ?? null,
    full_name: '',
    username: '',
    pin: '',
    branch_id: null as number | null,
    code: waiter?.code ?? '',
    employment_status: waiter?.employment_status ?? 'active',
    phone: waiter?.phone ?? '',
    email: waiter?.email ?? '',
    hired_on: waiter?.hired_on ?? '',
    colour: waiter?.colour ?? '#16a34a',
    note: waiter?.note ?? '',
  };
}

/**
 * Taking the account fields out by name leaves the rest as the profile, so a new profile field
 * added to the initial values is sent without a change here. A new account field must be named
 * here, or it would go out as part of the profile.
 */
function save({
  mode,
  user_id,
  full_name,
  username,
  pin,
  branch_id,
  ...profile
}: ReturnType<typeof initialValues>) {
  // Anything typed for a new account before switching to 'existing' is dropped here.
  if (mode === 'existing') return call('waiters.save', { ...profile, user_id });
  // Takes the username as an argument so that it can be called again with another one, as happens
  // when numbered names are tried.
  const create = (name: string) =>
    call('waiters.save', { ...profile, account: { full_name, username: name, pin, branch_id } });
  // A typed username is tried once, and a refusal goes back to the form. A blank one is built from
  // the full name: "Ana Maria" gives "ana.maria". A name without Latin letters or digits shrinks
  // to a single dot, too short to use, so waiter.1, waiter.2 and so on are tried until one is
  // accepted.
  return username.trim() ? create(username) : withUsernameFor(full_name, create);
}

/** Adds a waiter, or edits the one given. */
export function WaiterForm({ waiter, onClose }: { waiter: WaiterDetail | null; onClose: () => void }) {
  const { t } = useT();
  // Choosing an existing person needs the list of users, hence the permission. Without it the
  // switch is not drawn and the mode stays 'new'. When editing, the person is already settled, so
  // there is nothing to pick.
  const mayPickUser = useApp((app) => app.can('users.manage')) && !waiter;
  const users = useQuery('users.list', undefined, { enabled: mayPickUser });
  // The refusals tie an error key from the service to the field it concerns. The keys must match
  // the service's exactly.
  const form = useForm({
    initial: initialValues(waiter),
    save,
    refusals: {
      'errors.auth.username_already_taken': 'username',
      'errors.auth.pin_must_4_8_digits': 'pin',
    },
    done: t('restaurant.waiters.saved'),
    failed: t('restaurant.waiters.save_failed'),
    onClose,
  });
  const { values } = form;

  // The code is put in capitals as it is typed. The closing warning compares two statuses: the
  // stored one must be active and the chosen one must close the account, so it does not show for a
  // waiter who had already left.
  return (
    <FormDrawer form={form} title={waiter?.full_name ?? t('restaurant.waiters.add')}>
      {mayPickUser && (
        <Field label={t('restaurant.waiters.who')}>
          <Segmented
            value={values.mode}
            onChange={(mode) => form.set({ mode })}
            options={[
              { value: 'new', label: t('restaurant.waiters.new_account') },
              { value: 'existing', label: t('restaurant.waiters.existing_person') },
            ]}
          />
        </Field>
      )}
      {!waiter && values.mode === 'existing' && (
        <SelectField
          {...form.field('user_id')}
          label={t('restaurant.waiters.person')}
          required
          options={[
            { value: null, label: '—' },
            ...(users.data ?? []).map((user) => ({
              value: user.id,
              label: `${user.full_name} (${user.username})`,
            })),
          ]}
        />
      )}
      {values.mode === 'new' && (
        <>
          <TextField
            {...form.field('full_name')}
            label={t('restaurant.waiters.full_name')}
            maxLength={200}
            required
            autoFocus
          />
          <FormGrid>
            <TextField
              {...form.field('username')}
              label={t('restaurant.waiters.username')}
              hint={t('restaurant.waiters.username_hint')}
              autoComplete="off"
            />
            <TextField
              {...form.field('pin')}
              onChange={(typed) => form.set({ pin: digitsOnly(typed, 8) })}
              label={t('restaurant.waiters.pin')}
              hint={t('restaurant.waiters.pin_hint')}
              type="password"
              inputMode="numeric"
              autoComplete="new-password"
              required
            />
            <BranchField {...form.field('branch_id')} />
          </FormGrid>
        </>
      )}
      <FormGrid>
        <TextField
          {...form.field('code')}
          onChange={(typed) => form.set({ code: typed.toUpperCase() })}
          label={t('restaurant.waiters.code')}
          hint={waiter ? undefined : t('restaurant.waiters.code_hint')}
          maxLength={12}
        />
        <SelectField
          {...form.field('employment_status')}
          label={t('restaurant.waiters.status')}
          options={EMPLOYMENT.map((value) => ({ value, label: t(`restaurant.waiter.employment.${value}`) }))}
        />
        <TextField {...form.field('phone')} label={t('restaurant.waiters.phone')} type="tel" maxLength={40} />
        <TextField
          {...form.field('email')}
          label={t('restaurant.waiters.email')}
          type="email"
          maxLength={160}
        />
        <DateField {...form.field('hired_on')} happened label={t('restaurant.waiters.hired_on')} />
      </FormGrid>
      <ColourPicker
        value={values.colour}
        onChange={(colour) => form.set({ colour })}
        preview={waiter?.full_name || values.full_name || t('restaurant.waiters.waiter')}
        aria-label={t('restaurant.waiters.colour')}
      />
      <TextareaField {...form.field('note')} label={t('restaurant.waiters.note')} rows={2} maxLength={1000} />
      {waiter?.employment_status === 'active' && closesAccount(values.employment_status) && (
        <Notice tone="warn" icon={TriangleAlert}>
          {t('restaurant.waiters.closing_warning')}
        </Notice>
      )}
    </FormDrawer>
  );
}
