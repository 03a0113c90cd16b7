/*
 * Lists the people who can use the app, with search, custom columns and their sign-in status.
 * Opening a row or adding a person shows the person editor, and a button opens the manager for
 * roles. The page runs the queries for people, roles and branches and passes roles and branches on
 * to these two. Clearing someone's two-step sign-in happens straight from the row, after a
 * question.
 */
import { Plus, Search, Shield } from 'lucide-react';
import { useState } from 'react';

import type { UserListRow } from '../../../main/services/users/records.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useCustomColumns } from '../../features/customFields/index.ts';
import { Page } from '../../features/page/index.ts';
import {
  Actions,
  Avatar,
  Badge,
  filter,
  List,
  matchesAll,
  useAttempt,
  useEditedRow,
  useFilters,
} from '../../kit/index.ts';
import { roleCodesOf, roleNames } from './labels.ts';
import { PersonEditor } from './PersonEditor.tsx';
import { RolesManager } from './RolesManager.tsx';
import { LastSignIn } from './signIns.tsx';

export default function UsersPage() {
  const translator = useT();
  const { t } = translator;
  const { attempt } = useAttempt();
  const people = useQuery('users.list');
  // Stays undefined until it has loaded. RolesManager is held back until then, because it picks
  // its first role from the list only once, when it mounts. An empty list at that moment would
  // open it on a new role.
  const roles = useQuery('roles.list').data;
  const branches = useQuery('branches.list').data ?? [];
  // Gets the rows too, and the columns it gives are placed before the status.
  const customColumns = useCustomColumns('users', people.data);
  const filters = useFilters({ search: filter.search({ placeholder: t('staff.users.search') }) });
  // Serves both the roles column and the search, so what can be read in the column can also be
  // searched for. Until the roles load, names are looked up in an empty list.
  const rolesOf = (person: UserListRow) => roleNames(translator, roles ?? [], roleCodesOf(person));
  // Holds a row for editing, 'new' for adding, or null when the editor is closed. The editor
  // itself takes null for a new person, so 'new' is translated when it is passed on.
  const [edited, setEdited] = useEditedRow<UserListRow, 'new'>(people.data);
  const [showsRoles, setShowsRoles] = useState(false);

  // Nothing is sent until the question is answered. The row offers this only where has_two_step is
  // 1.
  const clearTwoStep = ({ id, full_name }: UserListRow) =>
    attempt(() => call('users.resetTwoStep', { user_id: id }), {
      ask: {
        title: t('staff.users.two_step.confirm_title', { name: full_name }),
        message: t('staff.users.two_step.confirm_message'),
        confirmLabel: t('staff.users.two_step.confirm_label'),
      },
      done: t('staff.users.two_step.cleared'),
      failed: t('staff.users.two_step.could_not_clear'),
    });

  // The search joins full name, username and role names into one text, so typed words may match
  // across all three. While people load, the rows are undefined and not an empty list.
  return (
    <Page
      title={t('staff.users.title')}
      description={t('staff.users.description')}
      actions={
        <Actions
          items={[
            { label: t('staff.users.roles_button'), icon: Shield, onClick: () => setShowsRoles(true) },
            { label: t('staff.users.add'), icon: Plus, primary: true, onClick: () => setEdited('new') },
          ]}
        />
      }
    >
      <List
        label={t('staff.users.table')}
        query={people}
        rows={people.data?.filter((person) =>
          matchesAll(`${person.full_name} ${person.username} ${rolesOf(person)}`, filters.typed),
        )}
        filters={filters}
        onOpen={setEdited}
        empty={{ icon: Search, title: t('staff.users.empty_title'), message: t('staff.users.empty_message') }}
        columns={[
          {
            title: t('staff.users.photo'),
            as: 'picture',
            cell: (person) => <Avatar name={person.full_name} path={person.avatar_path} decorative />,
          },
          { title: t('staff.users.col.person'), field: 'full_name', sub: (person) => person.username },
          {
            title: t('staff.users.col.roles'),
            phone: 'bare',
            cell: rolesOf,
          },
          {
            title: t('staff.users.col.last_sign_in'),
            cell: (person) => <LastSignIn person={person} />,
            // Sorts by when the person was last seen, and falls back on the last login where that
            // is missing.
            sortValue: (person) => person.last_seen_at ?? person.last_login_at,
          },
          ...customColumns,
          {
            title: t('staff.users.col.status'),
            field: 'is_active',
            phone: 'end',
            // Colour and text both follow is_active, while sorting uses the field itself.
            cell: ({ is_active }) => (
              <Badge tone={is_active ? 'ok' : 'neutral'}>
                {t(is_active ? 'staff.users.status.active' : 'staff.users.status.disabled')}
              </Badge>
            ),
          },
        ]}
        rowActions={(person) => [
          person.has_two_step === 1 && {
            label: t('staff.users.two_step.button'),
            ariaLabel: t('staff.users.two_step.clear_hint', { name: person.full_name }),
            onClick: () => clearTwoStep(person),
          },
        ]}
      />
      {edited && (
        <PersonEditor
          person={edited === 'new' ? null : edited}
          roles={roles ?? []}
          branches={branches}
          onClose={() => setEdited(null)}
        />
      )}
      {showsRoles && roles && <RolesManager roles={roles} onClose={() => setShowsRoles(false)} />}
    </Page>
  );
}
