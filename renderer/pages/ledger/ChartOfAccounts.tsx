/*
 * Shows the accounts as a tree that can be searched, expanded and collapsed, and opens an account
 * in `AccountExplorer`. The query brings the whole tree; which rows appear is worked out on each
 * render, from the search text if there is any and otherwise from the expanded ids. `AccountRow`
 * holds no state and reports toggling and opening back to `ChartOfAccounts`.
 */
import { ChevronDown, ChevronRight, SearchX } from 'lucide-react';
import { useState } from 'react';
import type { AccountTreeNode } from '../../../main/services/ledger/records.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import {
  Button,
  Card,
  EmptyState,
  Icon,
  Loaded,
  matchesAll,
  openRow,
  Row,
  SearchInput,
  Table,
} from '../../kit/index.ts';
import { AccountExplorer } from './AccountExplorer.tsx';
import { expandedRows, matchingRows, treeLines } from './accountTree.ts';
import { accountType } from './labels.ts';
import { INDENT, TreeGuides } from './TreeGuides.tsx';

const idsOf = (nodes: readonly AccountTreeNode[]) => new Set(nodes.map(({ id }) => id));

/** The accounts as a tree, each balance with its sub-accounts rolled in. */
export function ChartOfAccounts() {
  const translator = useT();
  const { t } = translator;
  const query = useQuery('accounting.tree');
  // Empty while loading, so that the lines below can work without a check.
  const tree = query.data ?? [];
  const [search, setSearch] = useState('');
  // Null means that the user has not expanded or collapsed anything yet. That differs from an
  // empty set, which is what collapsing all leaves.
  const [chosen, setChosen] = useState<ReadonlySet<number> | null>(null);
  const [viewedId, setViewedId] = useState<number | null>(null);

  // Derived here and not set as the initial state, because the tree is still empty on the first
  // render. By default the top-level accounts are open, showing their direct sub-accounts.
  const expanded = chosen ?? idsOf(tree.filter(({ depth }) => depth === 0));
  // Spaces alone do not count as a search.
  const searching = search.trim() !== '';
  // The text searched holds both the stored type and its translated name, so either one finds the
  // account. Searching leaves `chosen` alone, and clearing the search brings back the rows that
  // were expanded before.
  const rows = searching
    ? matchingRows(tree, ({ code, name, type }) =>
        matchesAll(`${code} ${name} ${type} ${accountType(translator, type)}`, search),
      )
    : expandedRows(tree, expanded);
  // Taken from the full tree and not from the visible rows, so it does not change with searching
  // or collapsing.
  const lastChildren = treeLines(tree);

  // A toggle is a symmetric difference with a single id: from {1, 2}, toggling 2 gives {1} and
  // toggling 3 gives {1, 2, 3}. The first toggle starts from the default set and turns it into an
  // explicit choice. While searching, rows are marked as expanded whatever the set says, and a
  // toggle shows its effect once the search is cleared. The explorer gets `setViewedId`, so it can
  // move on to another account without closing.
  return (
    <Card padded={false}>
      <Row className="ledger-bar">
        <SearchInput value={search} onChange={setSearch} placeholder={t('finance.accounts.search')} />
        <Button
          type="button"
          variant="subtle"
          className="push"
          onClick={() => setChosen(idsOf(tree.filter(({ children }) => children > 0)))}
        >
          {t('finance.accounts.expand_all')}
        </Button>
        <Button type="button" variant="subtle" onClick={() => setChosen(new Set())}>
          {t('finance.accounts.collapse_all')}
        </Button>
      </Row>
      <Loaded query={query}>
        {() =>
          rows.length === 0 ? (
            <EmptyState
              icon={SearchX}
              title={t('finance.accounts.none_match')}
              message={t('finance.accounts.none_match_hint')}
            />
          ) : (
            <Table aria-label={t('finance.accounts.table')} data-sort-managed="">
              <thead>
                <tr>
                  <th>{t('finance.accounts.column.account')}</th>
                  <th className="extra">{t('finance.accounts.column.type')}</th>
                  <th className="num extra">{t('finance.accounts.column.own_postings')}</th>
                  <th className="num">{t('finance.accounts.column.balance')}</th>
                </tr>
              </thead>
              <tbody>
                {rows.map((node) => (
                  <AccountRow
                    key={node.id}
                    node={node}
                    lastChildren={lastChildren}
                    expanded={searching || expanded.has(node.id)}
                    onToggle={() => setChosen(new Set(expanded).symmetricDifference(new Set([node.id])))}
                    onOpen={() => setViewedId(node.id)}
                  />
                ))}
              </tbody>
            </Table>
          )
        }
      </Loaded>
      {viewedId !== null && (
        <AccountExplorer
          accountId={viewedId}
          tree={tree}
          onOpen={setViewedId}
          onClose={() => setViewedId(null)}
        />
      )}
    </Card>
  );
}

type RowProps = {
  node: AccountTreeNode;
  lastChildren: ReadonlySet<number>;
  expanded: boolean;
  onToggle: () => void;
  onOpen: () => void;
};

/**
 * The code button toggles an account that has sub-accounts and opens one that has none. Opening a
 * parent is left to the handler on the row itself.
 */
function AccountRow({ node, lastChildren, expanded, onToggle, onOpen }: RowProps) {
  const translator = useT();
  const { t } = translator;
  const { code, name, depth, children } = node;
  const isParent = children > 0;
  const toggleLabel = t(expanded ? 'finance.accounts.hide_subs' : 'finance.accounts.show_subs', {
    code,
    name,
  });
  // An account without sub-accounts gets an empty span in place of the toggle, which keeps the
  // codes aligned. Its own postings stay blank, since they would only repeat the balance; for a
  // parent the two can differ.
  return (
    <tr {...openRow(onOpen)}>
      <td className="tree-cell">
        <TreeGuides node={node} lastChildren={lastChildren} />
        <div className="tree-label" style={{ marginInlineStart: depth * INDENT }}>
          {isParent ? (
            <button
              type="button"
              className="tree-toggle"
              aria-expanded={expanded}
              aria-label={t(expanded ? 'finance.accounts.collapse' : 'finance.accounts.expand', { name })}
              onClick={onToggle}
            >
              <Icon icon={expanded ? ChevronDown : ChevronRight} />
            </button>
          ) : (
            <span className="tree-toggle" />
          )}
          <button
            type="button"
            className="account-code"
            aria-label={isParent ? toggleLabel : t('finance.accounts.open', { code, name })}
            onClick={isParent ? onToggle : onOpen}
          >
            {code}
          </button>
          {depth === 0 ? <strong>{name}</strong> : <span>{name}</span>}
          {isParent && (
            <span className="tree-count extra">
              {t('finance.accounts.sub_accounts_count', { count: children })}
            </span>
          )}
        </div>
      </td>
      <td className="extra capitalised">{accountType(translator, node.type)}</td>
      <td className="num extra">{isParent && money(node.own_balance)}</td>
      <td className="num">
        <strong>{money(node.balance)}</strong>
      </td>
    </tr>
  );
}
