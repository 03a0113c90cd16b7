/*
 * Shows the roles in a list beside an editor for the chosen one. The chosen row is kept in state
 * but is looked up again in the list from the parent, so the editor follows fresh data. Choosing
 * another role or closing goes through one guard that protects unsaved changes. Saving and
 * removing both answer with the list of roles, from which the next chosen role is taken.
 */
import { Lock, Plus, Trash2 } from 'lucide-react';
import { useState } from 'react';

import type { RoleListRow } from '../../../main/services/users/records.ts';
import { roleName } from '../../../shared/permissions/labels.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { PermissionPicker } from '../../features/pickers/index.ts';
import {
  Button,
  Form,
  FormGrid,
  Modal,
  matchesAll,
  Notice,
  Row,
  SaveButton,
  SearchInput,
  Stack,
  Tag,
  TextField,
  useAttempt,
  useConfirmDiscard,
  useForm,
  useResetOnChange,
} from '../../kit/index.ts';
import './users.css';

type Props = { roles: readonly RoleListRow[]; onClose: () => void };

/** Creates, changes and removes roles. */
export function RolesManager({ roles, onClose }: Props) {
  const translator = useT();
  const { t } = translator;
  const confirmDiscard = useConfirmDiscard();
  const { busy, attempt } = useAttempt();
  // Until the permissions arrive, the picker gets an empty list.
  const permissions = useQuery('permissions.list', undefined, { live: false }).data ?? [];
  // Null is a new role.
  const [chosen, setRole] = useState(roles[0] ?? null);
  // The parent's list wins, as it may be newer than the row in state. The row in state fills in
  // while that list lacks it: after adding role 9, the parent may still hold only 1 and 4. With
  // nothing chosen no id matches, and the result stays null.
  const role = roles.find(({ id }) => id === chosen?.id) ?? chosen;
  const form = useForm({
    initial: {
      name: role?.name ?? '',
      description: role?.description ?? '',
      permissions: role?.permissions ?? [],
    },
    // A new role goes out without an id.
    save: (values) => call('roles.save', { ...values, id: role?.id }),
    refusals: { 'errors.auth.role_code_already_exists': 'name' },
    done: t(role ? 'staff.roles.saved' : 'staff.roles.added'),
    failed: t('common.toast.could_not_save'),
    // By id, since two roles may have one name. A new role has the highest.
    onSaved(saved: RoleListRow[]) {
      // An edited role keeps its id. For a new one, a reply with the ids 1, 4 and 9 picks 9.
      // Should the id not be in the reply, the role that was open stays chosen.
      const savedId = role?.id ?? Math.max(...saved.map(({ id }) => id));
      setRole(saved.find(({ id }) => id === savedId) ?? role);
    },
  });
  // Covers the changes that don't pass through choose: a newly added role and the one shown after
  // a removal.
  useResetOnChange(chosen?.id, form.reset);

  // The one way out of the current role, for another role and for closing. While a save runs it
  // does nothing. Without changes it goes on at once, and with changes only after the user agrees
  // to lose them.
  async function leave(next: () => void) {
    if (!form.busy && (!form.changed || (await confirmDiscard()))) next();
  }

  // Null opens the form for a new role.
  const choose = (next: RoleListRow | null) =>
    leave(() => {
      setRole(next);
      // Choosing the role that is already open leaves its id unchanged, so useResetOnChange has
      // nothing to react to. This reset drops the edits in that case too.
      form.reset();
    });

  // After the removal the first role of the reply is opened, or the form for a new role if the
  // reply is empty. The button for this is shown only for saved roles that are not system roles.
  const remove = (removed: RoleListRow) =>
    attempt(async () => setRole((await call('roles.delete', { id: removed.id }))[0] ?? null), {
      ask: {
        title: t('staff.roles.remove_title', { name: removed.name }),
        message: t('staff.roles.remove_message'),
        confirmLabel: t('common.actions.remove'),
      },
      done: t('staff.roles.removed'),
      failed: t('staff.roles.could_not_remove'),
    });

  // Goes by the code, since a name can be changed. A locked role shows a notice in place of the
  // form, and its save button stays disabled.
  const locked = role?.code === 'super_admin';
  const heading = role ? roleName(translator, role) : t('staff.roles.new');
  // The editor's Stack is keyed by the role's id, so another role mounts its fields anew. That
  // lets autoFocus work on the name when a new role is opened.
  return (
    <Modal
      size="xl"
      title={t('staff.roles.title')}
      description={t('staff.roles.description')}
      onClose={() => leave(onClose)}
      footer={
        <>
          {role && !role.is_system && (
            <Button type="button" variant="danger" icon={Trash2} loading={busy} onClick={() => remove(role)}>
              {t('staff.roles.remove')}
            </Button>
          )}
          <span className="push" />
          <Button type="button" onClick={() => leave(onClose)}>
            {t('common.actions.close')}
          </Button>
          <SaveButton form={form} disabled={locked || form.values.name.trim() === ''}>
            {t(role ? 'staff.roles.save' : 'staff.roles.add')}
          </SaveButton>
        </>
      }
    >
      <div className="roles-manager">
        <RoleList roles={roles} currentId={role?.id} onChoose={choose} />
        <Stack
          key={role?.id}
          role="region"
          aria-label={role ? t('staff.roles.role_label', { name: heading }) : heading}
        >
          <Row>
            <h3>{heading}</h3>
            {role?.is_system === 1 && <Tag>{t('staff.roles.system')}</Tag>}
          </Row>
          {locked ? (
            <Notice icon={Lock}>{t('staff.roles.super_admin_locked')}</Notice>
          ) : (
            <Form form={form}>
              <FormGrid>
                <TextField {...form.field('name')} required autoFocus={!role} label={t('staff.roles.name')} />
                <TextField {...form.field('description')} label={t('staff.roles.role_description')} />
              </FormGrid>
              <PermissionPicker
                permissions={permissions}
                chosen={form.values.permissions}
                onChange={(codes) => form.set({ permissions: codes })}
              />
            </Form>
          )}
        </Stack>
      </div>
    </Modal>
  );
}

type RoleListProps = Pick<Props, 'roles'> & {
  /**
   * Undefined for a new role, so no entry in the list is marked as current.
   */
  currentId?: number;
  onChoose: (role: RoleListRow | null) => void;
};

/**
 * The search text lives here, so filtering the list never changes which role is open in the
 * editor.
 */
function RoleList({ roles, currentId, onChoose }: RoleListProps) {
  const translator = useT();
  const { t } = translator;
  const [search, setSearch] = useState('');
  // Searches the stored name, the name as displayed and the description, so either form of a name
  // finds the role. A null description joins as empty text.
  const shown = roles.filter((role) =>
    matchesAll([role.name, roleName(translator, role), role.description].join(' '), search),
  );
  // A '*' stands for every permission and is tested first, or such a role would be counted as
  // having 1. Three ordinary codes give a count of 3.
  const summary = ({ permissions, user_count }: RoleListRow) =>
    t('staff.roles.summary', {
      permissions: permissions.includes('*')
        ? t('staff.roles.every_permission')
        : t('staff.roles.permission_count', { count: permissions.length }),
      count: user_count,
    });
  return (
    <nav aria-label={t('staff.roles.all')}>
      <Button type="button" block icon={Plus} onClick={() => onChoose(null)}>
        {t('staff.roles.new')}
      </Button>
      <SearchInput value={search} onChange={setSearch} placeholder={t('staff.roles.search')} />
      <div className="role-list">
        {shown.map((role) => (
          <button
            key={role.id}
            type="button"
            aria-current={role.id === currentId || undefined}
            onClick={() => onChoose(role)}
          >
            <strong>{roleName(translator, role)}</strong>
            <small>{summary(role)}</small>
          </button>
        ))}
      </div>
    </nav>
  );
}
