/** Every kind of stock movement, in plain English. */
export const STOCK_MOVEMENT_WORDING = {
  sale: 'Sold',
  void: 'Sale cancelled, back on the shelf',
  return: 'Brought back by a customer',
  purchase: 'Received from a supplier',
  supplier_return: 'Sent back to the supplier',
  adjustment: 'Corrected by hand',
  damage: 'Written off as damaged',
  expiry: 'Written off as expired',
  transfer_in: 'Transferred in from another warehouse',
  transfer_out: 'Transferred out to another warehouse',
  opening_stock: 'Opening stock',
  count: 'Put right by a stock count',
  repair_part: 'Fitted in a repair',
  bespoke_issue: 'Cut for a bespoke order',
  production_issue: 'Issued to production',
  production_return: 'Returned from production',
  production_waste: 'Wasted in production',
  production_output: 'Made in production',
  issue_out: 'Issued from the store',
  issue_in: 'Received from the store',
  issue_consume: 'Issued for use',
  issue_return: 'Returned to the store',
} as const;
/**
 * Taken from the keys of the wording, so a kind added there is at once part of this type and of
 * the list below. `satisfies` then refuses an unknown kind in the groups and lists further down,
 * but does not ask that every kind be named: a new one has to be put into its history group, and
 * into the demand or usage types, by hand.
 */
export type StockMovementType = keyof typeof STOCK_MOVEMENT_WORDING;
/** In the order in which screens list them. */
export const STOCK_MOVEMENT_TYPES = Object.keys(STOCK_MOVEMENT_WORDING) as StockMovementType[];

/** The filters of a product's stock history, in the order shown. */
export const STOCK_HISTORY_GROUPS = [
  { key: 'sale', label: 'Sales', types: ['sale'] },
  { key: 'return', label: 'Returns and cancelled sales', types: ['return', 'void'] },
  { key: 'purchase', label: 'Deliveries received', types: ['purchase'] },
  { key: 'supplier_return', label: 'Sent back to suppliers', types: ['supplier_return'] },
  { key: 'adjustment', label: 'Adjustments', types: ['adjustment'] },
  { key: 'writeoff', label: 'Damaged or expired', types: ['damage', 'expiry'] },
  { key: 'transfer_in', label: 'Transfers in', types: ['transfer_in'] },
  { key: 'transfer_out', label: 'Transfers out', types: ['transfer_out'] },
  { key: 'count', label: 'Stock counts', types: ['count'] },
  {
    key: 'issue',
    label: 'Issued from the store',
    types: ['issue_out', 'issue_in', 'issue_consume', 'issue_return'],
  },
  {
    key: 'production',
    label: 'Production and workshop',
    types: [
      'production_issue',
      'production_return',
      'production_waste',
      'production_output',
      'bespoke_issue',
      'repair_part',
    ],
  },
  { key: 'opening', label: 'Opening stock', types: ['opening_stock'] },
] as const satisfies readonly { key: string; label: string; types: readonly StockMovementType[] }[];
/**
 * A group's key is not always a movement type: "writeoff", "issue", "production" and "opening" are
 * none, and "return" also covers "void". Movements are therefore matched by the group's `types`,
 * not by its key. `as const` on the groups keeps the keys literal; without it this type would be
 * plain string.
 */
export type StockHistoryGroupKey = (typeof STOCK_HISTORY_GROUPS)[number]['key'];

/**
 * Derived from the groups, so it follows their order and cannot miss one that is added.
 */
export const STOCK_HISTORY_GROUP_KEYS: readonly StockHistoryGroupKey[] = STOCK_HISTORY_GROUPS.map(
  (group) => group.key,
);

/** Movements whose net quantity was sold or used up. Goods that have none lie idle, whatever was written off. */
export const STOCK_DEMAND_TYPES = [
  'sale',
  'void',
  'return',
  'bespoke_issue',
  'repair_part',
  'production_issue',
  'production_return',
  'issue_consume',
  'issue_return',
] as const satisfies readonly StockMovementType[];

/** Movements whose net quantity counts as stock used. */
export const STOCK_USAGE_TYPES = [
  ...STOCK_DEMAND_TYPES,
  'damage',
  'expiry',
  'production_waste',
] as const satisfies readonly StockMovementType[];

/** In English, for a status without a translation. */
export const STOCK_ISSUE_STATUS_LABELS = {
  requested: 'Requested',
  approved: 'Approved',
  issued: 'In transit',
  received: 'Received',
  consumed: 'Issued for use',
  rejected: 'Turned down',
  cancelled: 'Cancelled',
} as const;
/**
 * The keys are the statuses and the labels only wording, which can differ from them: "issued"
 * reads "In transit", while "Issued for use" belongs to "consumed". Compare by key. Adding a label
 * here widens the type.
 */
export type StockIssueStatus = keyof typeof STOCK_ISSUE_STATUS_LABELS;
