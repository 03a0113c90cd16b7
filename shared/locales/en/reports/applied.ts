/**
 * Labels that pair a kind of report filter with the name chosen for it, such as "Branch: {name}".
 * The user line takes its first word from {actor} as well, because reports differ in what they
 * call that person.
 */
export const reportsApplied = {
  'reports.applied.branch': 'Branch: {name}',
  'reports.applied.user': '{actor}: {name}',
  'reports.applied.category': 'Category: {name}',
  'reports.applied.customer': 'Customer: {name}',
  'reports.applied.supplier': 'Supplier: {name}',
  'reports.applied.warehouse': 'Warehouse: {name}',
  'reports.applied.payment': 'Paid by: {name}',
  'reports.applied.account': 'Account: {name}',
  'reports.applied.product': 'Product: {name}',
  'reports.applied.movement': 'Movement: {name}',
} as const;
