/*
 * Shows one account in a drawer, with the path of accounts above it, its figures, the accounts
 * beneath it and its ledger. The path, figures and branch are all worked out from the flat tree
 * that the caller passes in, and only the ledger is handed on to a component of its own. Pressing
 * another account calls onOpen with its id, and the drawer follows when the caller passes that id
 * back as accountId.
 */
import { ChevronRight } from 'lucide-react';
import { Fragment } from 'react';
import type { AccountTreeNode } from '../../../main/services/ledger/records.ts';
import { money, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Trans } from '../../core/Trans.tsx';
import { Drawer, Icon, openRow, Stack, Table, Tag } from '../../kit/index.ts';
import { AccountLedger } from './AccountLedger.tsx';
import { trail, treeLines } from './accountTree.ts';
import { Figure } from './Figure.tsx';
import { accountLabel, accountType } from './labels.ts';
import { INDENT, TreeGuides } from './TreeGuides.tsx';

type Props = {
  accountId: number;
  /**
   * A flat list, not a nested one. Each node carries its depth and the ids of its ancestors, and
   * the code below relies on both.
   */
  tree: readonly AccountTreeNode[];
  onOpen: (accountId: number) => void;
  onClose: () => void;
};

/** One account: where it sits, what is beneath it, and its ledger. The figures on top cover all time. */
export function AccountExplorer({ accountId, tree, onOpen, onClose }: Props) {
  // The whole translator is kept because accountType takes it as an argument, while the rest needs
  // only t.
  const translator = useT();
  const { t } = translator;
  // The account is looked up in the same map that trail receives. The path below finds its last
  // step by comparing objects, so a copy of the node would turn the current account into a link to
  // itself. An id that is not in the tree draws nothing.
  const index = new Map(tree.map((node) => [node.id, node]));
  const account = index.get(accountId);
  if (!account) return null;
  return (
    <Drawer widthPx={840} title={accountLabel(account)} onClose={onClose}>
      <Stack gap="l" className="account-explorer">
        <nav className="account-trail" aria-label={t('finance.accounts.where')}>
          {trail(account, index).map((step) =>
            step === account ? (
              <strong key={step.id} aria-current="location">
                {accountLabel(step)}
              </strong>
            ) : (
              <Fragment key={step.id}>
                <button type="button" className="account-link" onClick={() => onOpen(step.id)}>
                  {accountLabel(step)}
                </button>
                <Icon icon={ChevronRight} size={14} />
              </Fragment>
            ),
          )}
        </nav>
        <dl className="figures">
          <Figure strong label={t('finance.accounts.column.balance')} value={money(account.balance)} />
          <Figure label={t('finance.accounts.posted_directly')} value={money(account.own_balance)} />
          <Figure label={t('finance.accounts.column.type')} value={accountType(translator, account.type)} />
          <Figure label={t('finance.accounts.sub_accounts')} value={number(account.children)} />
        </dl>
        {account.children > 0 && <Branch account={account} tree={tree} onOpen={onOpen} />}
        {/* The key gives each account its own period and switch. */}
        <AccountLedger key={account.id} account={account} onOpenAccount={onOpen} />
      </Stack>
    </Drawer>
  );
}

/**
 * Lists the accounts at all levels beneath this one, not just its direct children, since a node
 * belongs here when its ancestors include the account's id. The filter keeps the order of the
 * tree, and that is the order of the rows.
 */
function Branch({ account, tree, onOpen }: { account: AccountTreeNode } & Pick<Props, 'tree' | 'onOpen'>) {
  const { t } = useT();
  const branch = tree.filter(({ ancestors }) => ancestors.includes(account.id));
  // Worked out from the branch and not from the whole tree, so the guide lines are based on the
  // rows that are drawn here.
  const lastChildren = treeLines(branch);
  // Indents count from the opened account and not from the top of the chart. For an account at
  // depth 2, a child at depth 3 is set in by one INDENT plus 4 and a grandchild by two INDENT plus
  // 4. The guides get depth 3 as their base, which is where the first rows stand.
  return (
    <section aria-label={t('finance.accounts.sub_accounts')}>
      <h3>
        <Trans k="finance.accounts.sub_accounts_heading" components={{ note: <small /> }} />
      </h3>
      <Table aria-label={t('finance.accounts.branch')} data-sort-managed="">
        <tbody>
          {branch.map((node) => (
            <tr key={node.id} {...openRow(() => onOpen(node.id))}>
              <td className="tree-cell">
                <TreeGuides node={node} lastChildren={lastChildren} base={account.depth + 1} />
                <div
                  className="tree-label"
                  style={{ marginInlineStart: (node.depth - account.depth) * INDENT + 4 }}
                >
                  <span className="account-code">{node.code}</span>
                  <span>{node.name}</span>
                  {node.children > 0 && <Tag>{t('finance.accounts.under_it', { count: node.children })}</Tag>}
                </div>
              </td>
              <td className="num">{money(node.balance)}</td>
            </tr>
          ))}
        </tbody>
      </Table>
    </section>
  );
}
