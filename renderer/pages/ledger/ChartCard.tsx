/*
 * Shows the chart of accounts as an indented table and, for those who may post, offers adding,
 * editing and removing. The row buttons and the header button all go through `edit`, which puts a
 * draft into `editor`; while that is set, `AccountForm` is shown above the table. Removal skips
 * the form and goes through `attempt` with a confirmation.
 */
import { CornerDownRight, Pencil, Plus, Trash2 } from 'lucide-react';
import { useState } from 'react';
import type { AccountTreeNode } from '../../../main/services/ledger/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import {
  Button,
  Card,
  CardHeader,
  Icon,
  IconButton,
  Loaded,
  Row,
  Table,
  useAttempt,
} from '../../kit/index.ts';
import { type AccountDraft, AccountForm } from './AccountForm.tsx';

/**
 * Has no `id`, which sets a new account apart from a stored one. The null parent puts it at the
 * top level.
 */
const NEW_ACCOUNT: AccountDraft = { code: '', name: '', type: 'expense', parent_id: null };

/**
 * Leaves out what the tree adds for display, such as balance, depth and number of children.
 */
const draftOf = ({ id, code, name, type, parent_id }: AccountTreeNode): AccountDraft => ({
  id,
  code,
  name,
  type,
  parent_id,
});

/** Adds, edits and removes accounts. */
export function ChartCard() {
  const { t } = useT();
  const canPost = useApp((app) => app.can('accounting.post'));
  const query = useQuery('accounting.tree');
  const { attempt } = useAttempt();
  // Counted, so that every opening fills the form anew, also while it is open.
  const [editor, setEditor] = useState<{ draft: AccountDraft; opening: number } | null>(null);
  // The number is the form's `key`, so a new one makes React discard the old form with whatever
  // was typed. Pressing edit on another row while opening 1 is shown gives opening 2. After
  // closing, the count starts at 1 again, which does no harm as no form is mounted then.
  const edit = (draft: AccountDraft) => setEditor({ draft, opening: (editor?.opening ?? 0) + 1 });
  // Looks the account up in the current tree, so the form is given its latest values and not those
  // from when it was opened. A new account has no id and finds nothing, and its own draft is used.
  const stored = query.data?.find(({ id }) => id === editor?.draft.id);

  // The call is wrapped in a function so that it does not start before the user has confirmed.
  const remove = ({ id, name }: AccountTreeNode) =>
    attempt(() => call('accounting.deleteAccount', { id }), {
      ask: {
        title: t('settings.accounting.confirm.remove_title', { name }),
        message: t('settings.accounting.confirm.remove_message'),
        confirmLabel: t('common.actions.remove'),
      },
      done: t('settings.accounting.toast.removed'),
      failed: t('settings.accounting.toast.could_not_remove'),
    });

  // A sub-account starts with its parent's type. The remove button is left out for system accounts
  // and for accounts that still have sub-accounts.
  function actions(node: AccountTreeNode) {
    const { id, name, type } = node;
    return (
      <Row gap="xs">
        <IconButton
          icon={Plus}
          label={t('settings.accounting.add_sub_under', { name })}
          title={t('settings.accounting.add_sub')}
          onClick={() => edit({ ...NEW_ACCOUNT, type, parent_id: id })}
        />
        <IconButton
          icon={Pencil}
          label={t('settings.accounting.edit_named', { name })}
          onClick={() => edit(draftOf(node))}
        />
        {!node.is_system && node.children === 0 && (
          <IconButton
            icon={Trash2}
            label={t('settings.accounting.remove_named', { name })}
            onClick={() => remove(node)}
          />
        )}
      </Row>
    );
  }

  // The header's add button hides while the form is open, but the row buttons stay and replace the
  // draft. Each level is indented by 20px, so depth 2 starts at 40px. The header cell for actions
  // and the cells below it depend on the same `canPost`, or the columns would not line up.
  return (
    <Card padded={false} className="chart-card">
      <CardHeader
        title={t('settings.accounting.chart_title')}
        sub={t('settings.accounting.chart_sub')}
        action={
          canPost &&
          !editor && (
            <Button type="button" size="sm" icon={Plus} onClick={() => edit(NEW_ACCOUNT)}>
              {t('settings.accounting.add_account')}
            </Button>
          )
        }
      />
      {editor && (
        <AccountForm
          key={editor.opening}
          draft={stored ? draftOf(stored) : editor.draft}
          tree={query.data ?? []}
          onClose={() => setEditor(null)}
        />
      )}
      <Loaded query={query}>
        {(tree) => (
          <Table aria-label={t('settings.accounting.chart_title')} data-sort-managed="">
            <thead>
              <tr>
                <th>{t('settings.accounting.code')}</th>
                <th>{t('settings.accounting.column.account')}</th>
                <th className="extra">{t('settings.accounting.type_label')}</th>
                <th className="num extra">{t('settings.accounting.column.balance')}</th>
                {canPost && (
                  <th>
                    <span className="visually-hidden">{t('common.list.actions')}</span>
                  </th>
                )}
              </tr>
            </thead>
            <tbody>
              {tree.map((node) => (
                <tr key={node.id}>
                  <td className="account-code">{node.code}</td>
                  <td>
                    <div className="tree-label" style={{ marginInlineStart: node.depth * 20 }}>
                      {node.depth > 0 && <Icon icon={CornerDownRight} size={14} className="muted mirrored" />}
                      {node.name}
                    </div>
                  </td>
                  <td className="extra">{t(`settings.accounting.type.${node.type}`)}</td>
                  <td className="num extra">{money(node.balance)}</td>
                  {canPost && <td className="account-actions">{actions(node)}</td>}
                </tr>
              ))}
            </tbody>
          </Table>
        )}
      </Loaded>
    </Card>
  );
}
