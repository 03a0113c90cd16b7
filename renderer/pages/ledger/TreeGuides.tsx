import type { AccountTreeNode } from '../../../main/services/ledger/records.ts';

/** Pixels for each level of the tree. */
export const INDENT = 22;

type Props = {
  node: AccountTreeNode;
  /** From `treeLines`. */
  lastChildren: ReadonlySet<number>;
  /** The depth of the first level that gets a line. */
  base?: number;
};

/** The lines that tie one row to its parent. Its cell needs the class "tree-cell". */
export function TreeGuides({ node, lastChildren, base = 1 }: Props) {
  if (node.depth < base) return null;
  const at = (level: number) => ({ insetInlineStart: 18 + INDENT * level + INDENT / 2 });
  return (
    <span className="tree-guides" aria-hidden>
      {node.ancestors
        .slice(base)
        .map((id, level) => !lastChildren.has(id) && <span key={id} style={at(level)} />)}
      <span
        className="tree-elbow"
        data-last={lastChildren.has(node.id) || undefined}
        style={at(node.depth - base)}
      />
    </span>
  );
}
