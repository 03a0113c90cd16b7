import type { AccountTreeNode } from '../../../main/services/ledger/records.ts';

/** The chart arrives as a flat list in tree order; these read it as a tree. */

export type AccountIndex = ReadonlyMap<number, AccountTreeNode>;

type Placed = Pick<AccountTreeNode, 'id' | 'parent_id' | 'ancestors'>;

/** The ids of the nodes that no later sibling follows: their guide line ends at them. */
export function treeLines(nodes: readonly Placed[]): Set<number> {
  return new Set(new Map(nodes.map(({ parent_id, id }) => [parent_id, id])).values());
}

/** From the top-level account down to the node itself. */
export function trail(node: AccountTreeNode, index: AccountIndex): AccountTreeNode[] {
  return [...node.ancestors.flatMap((id) => index.get(id) ?? []), node];
}

export function expandedRows<Node extends Placed>(
  tree: readonly Node[],
  expanded: ReadonlySet<number>,
): Node[] {
  return tree.filter(({ ancestors }) => ancestors.every((id) => expanded.has(id)));
}

/** Every hit with its ancestors, whatever is expanded. */
export function matchingRows<Node extends Placed>(
  tree: readonly Node[],
  isHit: (node: Node) => boolean,
): Node[] {
  const shown = new Set(tree.filter(isHit).flatMap(({ id, ancestors }) => [id, ...ancestors]));
  return tree.filter(({ id }) => shown.has(id));
}
