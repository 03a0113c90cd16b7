/*
 * Shows who can approve restricted actions and lets an administrator set their PINs. The
 * supervisors are worked out from the lists of people and roles, the modules that are on and the
 * inventory settings. The same calculation gives the permissions that nobody covers, which appear
 * as a warning below the table. A row's action opens the PIN dialog, which takes one path for the
 * user's own PIN and another for someone else's.
 */
import { KeyRound, Shield, ShieldAlert, TriangleAlert } from 'lucide-react';
import { useState } from 'react';

import type { UserListRow } from '../../../main/services/users/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { relative } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { SettingsCard, useSettings } from '../../features/settings/index.ts';
import { useSharedPinWarning } from '../../features/staff/index.ts';
import {
  Badge,
  EmptyState,
  FormDialog,
  List,
  Notice,
  Row,
  Tag,
  TextField,
  useForm,
} from '../../kit/index.ts';
import { PinField, SHORTEST_PIN } from './PinField.tsx';
import { findSupervisors } from './supervisors.ts';
import './users.css';

export default function SupervisorSettings() {
  const { t } = useT();
  // The queries sit in the inner component, so they start only for someone who may manage users.
  const allowed = useApp((app) => app.can('users.manage'));
  if (allowed) return <Supervisors />;
  return (
    <EmptyState
      icon={ShieldAlert}
      title={t('settings.supervisors.admin_only_title')}
      message={t('settings.supervisors.admin_only_message')}
    />
  );
}

function Supervisors() {
  const { t, list } = useT();
  const { moduleOn } = useApp();
  const { inventory } = useSettings();
  // The table needs both people and roles. It is given this query until people have arrived and
  // then the one for roles, so it reports on whichever is still outstanding.
  const people = useQuery('users.list');
  const roles = useQuery('roles.list');
  // The person whose PIN dialog is open, or null when it is closed.
  const [chosen, setChosen] = useState<UserListRow | null>(null);
  // Missing data counts as an empty list, so this runs before the queries have answered. The
  // warning about uncovered permissions also needs at least one supervisor, since with none the
  // table's own empty message already covers it.
  const { supervisors, unstaffed } = findSupervisors(
    people.data ?? [],
    roles.data ?? [],
    moduleOn,
    inventory,
  );
  const pinAction = ({ has_pin }: UserListRow) =>
    t(has_pin ? 'settings.supervisors.reset_pin' : 'settings.supervisors.set_pin');
  // Uses a separate set of texts from the tags in the table, worded to fit inside the sentence of
  // the warning.
  const actions = list(unstaffed.map((id) => t(`settings.supervisors.permission_in_sentence.${id}`)));

  return (
    <>
      <SettingsCard
        flush
        title={t('settings.supervisors.title')}
        description={t('settings.supervisors.intro')}
      >
        <List
          label={t('settings.supervisors.title')}
          query={people.data ? roles : people}
          rows={supervisors}
          empty={{
            icon: Shield,
            title: t('settings.supervisors.none_title'),
            message: t('settings.supervisors.none_message'),
          }}
          columns={[
            {
              title: t('settings.supervisors.column.who'),
              field: 'full_name',
              // Someone who has never signed in shows the username alone.
              sub: ({ username, last_login_at }) =>
                last_login_at
                  ? t('settings.supervisors.username_seen', { username, when: relative(last_login_at) })
                  : username,
            },
            {
              title: t('settings.supervisors.column.can_approve'),
              sort: false,
              phone: 'bare',
              cell: ({ approves }) => (
                <Row gap="xs">
                  {approves.map((id) => (
                    <Tag key={id}>{t(`settings.supervisors.permission.${id}`)}</Tag>
                  ))}
                </Row>
              ),
            },
            {
              title: t('settings.supervisors.column.pin'),
              field: 'has_pin',
              phone: 'end',
              cell: (person) => <PinBadge {...person} />,
            },
          ]}
          rowActions={(person) => [
            {
              label: pinAction(person),
              ariaLabel: `${pinAction(person)}: ${person.full_name}`,
              icon: KeyRound,
              onClick: () => setChosen(person),
            },
          ]}
        />
      </SettingsCard>
      {supervisors.length > 0 && unstaffed.length > 0 && (
        <Notice tone="warn" icon={TriangleAlert}>
          <strong>{t('settings.supervisors.unstaffed_title')}</strong>
          <p>{t('settings.supervisors.unstaffed_message', { actions })}</p>
        </Notice>
      )}
      {chosen && <PinDialog person={chosen} onClose={() => setChosen(null)} />}
    </>
  );
}

/**
 * Being disabled comes before the PIN: a disabled person with a PIN shows as disabled, not as set.
 */
function PinBadge({ is_active, has_pin }: UserListRow) {
  const { t } = useT();
  if (!is_active) return <Badge>{t('settings.supervisors.badge.disabled')}</Badge>;
  return (
    <Badge tone={has_pin ? 'ok' : 'warn'}>
      {t(has_pin ? 'settings.supervisors.badge.set' : 'settings.supervisors.badge.no_pin')}
    </Badge>
  );
}

/**
 * Sets a new PIN, typed twice. The save button waits for SHORTEST_PIN digits, so '123' can't be
 * sent, and PinField cuts the input off at 8.
 */
function PinDialog({ person, onClose }: { person: UserListRow; onClose: () => void }) {
  const { t } = useT();
  const warnOfSharedPin = useSharedPinWarning();
  // Decides both the form and the call. Changing one's own PIN asks for the current secret first,
  // and then the focus starts there instead of on the new PIN.
  const isSelf = useApp((app) => app.session?.id === person.id);
  const form = useForm({
    initial: { current: '', pin: '', again: '' },
    untracked: ['current', 'pin', 'again'],
    // The message goes to the second box: '1234' and '1243' are refused there before any call is
    // made. Equal PINs give false, which means no error.
    check: ({ pin, again }) => ({ again: pin !== again && t('settings.supervisors.pins_differ') }),
    // 'auth.changePin' gets the current secret and no id, while 'users.setPin' needs the id of the
    // person. Both replies carry pin_taken. If the call throws, the warning about a shared PIN is
    // not reached.
    save: async ({ current, pin }) => {
      const saved = isSelf
        ? await call('auth.changePin', { current, pin })
        : await call('users.setPin', { user_id: person.id, pin });
      warnOfSharedPin(saved.pin_taken);
    },
    done: t('settings.supervisors.toast.pin_set'),
    onClose,
  });
  // Shared by the new PIN and its repeat so that the two boxes look alike. The current secret has
  // a plain text field, which is not limited to digits.
  const large = { className: 'pin-field', placeholder: '••••' };
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('settings.supervisors.pin_for', { name: person.full_name })}
      saveLabel={t('settings.supervisors.save_pin')}
      canSave={form.values.pin.length >= SHORTEST_PIN}
    >
      <Notice icon={Shield}>{t('settings.supervisors.pin_explainer')}</Notice>
      {isSelf && (
        <TextField
          {...form.field('current')}
          required
          type="password"
          autoComplete="current-password"
          autoFocus
          label={t('staff.account.secrets.current')}
        />
      )}
      <PinField
        {...form.field('pin')}
        required
        {...large}
        autoFocus={!isSelf}
        label={t('settings.supervisors.new_pin')}
        hint={t('settings.supervisors.new_pin_hint')}
      />
      <PinField {...form.field('again')} required {...large} label={t('settings.supervisors.repeat_pin')} />
    </FormDialog>
  );
}
