/*
 * Derives, for one shared dialog, the text keys, channel names, permission and counted records of
 * a list from its kind and a channel prefix, and collects the results in a constant keyed by kind.
 */
import type { MessageKey } from '../../shared/i18n/keys.ts';

/** The four short lists that one dialog edits, and how they differ. */

export type ListKind = 'category' | 'unit' | 'brand' | 'group';

export type ListKindInfo = {
  title: MessageKey;
  description: MessageKey;
  empty: MessageKey;
  list: string;
  save: string;
  delete: string;
  permission: 'product.edit' | 'customer.manage';
  /** What the entries are counted by. */
  counts: 'products' | 'customers';
  /** Fields beside the name and the colour. */
  adds: readonly ('custom_fields' | 'abbreviation' | 'allow_decimal' | 'description')[];
};

/**
 * Takes the channel prefix separately because it can't be derived from the kind: `group` uses
 * "customerGroups", which gives "customerGroups.save". These channel fields are plain strings, so
 * the compiler lets a misspelt prefix through.
 */
function kind<Kind extends ListKind>(name: Kind, channels: string, adds: ListKindInfo['adds']): ListKindInfo {
  return {
    title: `products.lists.${name}.title`,
    description: `products.lists.${name}.description`,
    empty: `products.lists.${name}.empty`,
    list: `${channels}.list`,
    save: `${channels}.save`,
    delete: `${channels}.delete`,
    permission: name === 'group' ? 'customer.manage' : 'product.edit',
    counts: name === 'group' ? 'customers' : 'products',
    adds,
  };
}

export const KINDS: Readonly<Record<ListKind, ListKindInfo>> = {
  category: kind('category', 'categories', ['custom_fields']),
  unit: kind('unit', 'units', ['abbreviation', 'allow_decimal']),
  brand: kind('brand', 'brands', []),
  group: kind('group', 'customerGroups', ['description']),
};
