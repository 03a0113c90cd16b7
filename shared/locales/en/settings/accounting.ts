/*
 * Holds the texts of the accounting settings: the mapping of postings to accounts, the chart of
 * accounts, and the messages for adding, editing and removing an account. Most are written out,
 * but the names and hints of the posting roles and the short names of the account types are
 * generated from the ledger's own tables. A role added to that table thus brings its English
 * wording with it.
 */
import { ACCOUNT_TYPES, POSTING_ROLES } from '../../../ledger/accounts.ts';
import { textsFrom } from '../fromTables.ts';

/**
 * Each posting role gives two keys: a role with the code sales would get
 * settings.accounting.role.sales for its label and the same key ending in _hint for its hint. The
 * long type names, such as "Asset (owned)", are handwritten, so a new account type needs a line
 * here, while its short name is simply the type's own identifier. With 6300, Rent and expense
 * filled in, the parent option reads "6300 · Rent (expense)".
 */
export const settingsAccounting = {
  'settings.accounting.mapping_title': 'Where things are posted',
  'settings.accounting.mapping_sub':
    'Choose the account for each kind of posting. Earlier entries stay where they are.',
  'settings.accounting.column.what_posts': 'What is posted',
  'settings.accounting.column.goes_to': 'Goes to',
  'settings.accounting.undo': 'Undo changes',
  'settings.accounting.save_mapping': 'Save posting accounts',
  ...textsFrom(POSTING_ROLES, ({ code, label, hint }) => [
    [`settings.accounting.role.${code}`, label],
    [`settings.accounting.role.${code}_hint`, hint],
  ]),

  'settings.accounting.chart_title': 'Chart of accounts',
  'settings.accounting.chart_sub': 'Add accounts of your own, or sub-accounts under the standard ones.',
  'settings.accounting.add_account': 'Add account',
  'settings.accounting.add_sub': 'Add a sub-account',
  'settings.accounting.add_sub_under': 'Add a sub-account under {name}',
  'settings.accounting.edit_named': 'Edit {name}',
  'settings.accounting.remove_named': 'Remove {name}',
  'settings.accounting.code': 'Code',
  'settings.accounting.code_placeholder': '6300',
  'settings.accounting.name': 'Name',
  'settings.accounting.name_placeholder': 'Rent',
  'settings.accounting.type_label': 'Type',
  'settings.accounting.parent': 'Sub-account of',
  'settings.accounting.parent_top': 'None (top level)',
  'settings.accounting.parent_option': '{code} · {name} ({type})',
  'settings.accounting.column.account': 'Account',
  'settings.accounting.column.balance': 'Balance',
  'settings.accounting.type.asset': 'Asset (owned)',
  'settings.accounting.type.liability': 'Liability (owed)',
  'settings.accounting.type.equity': 'Equity (the owner’s)',
  'settings.accounting.type.income': 'Income (earned)',
  'settings.accounting.type.expense': 'Expense (spent)',
  ...textsFrom(ACCOUNT_TYPES, (type) => [[`settings.accounting.type_short.${type}`, type]]),

  'settings.accounting.confirm.remove_title': 'Remove {name}?',
  'settings.accounting.confirm.remove_message': 'Only an account that was never posted to can be removed.',
  'settings.accounting.toast.mapped': 'Posting accounts saved',
  'settings.accounting.toast.added': 'Account added',
  'settings.accounting.toast.updated': 'Account updated',
  'settings.accounting.toast.removed': 'Account removed',
  'settings.accounting.toast.could_not_remove': 'Could not remove the account',
} as const;
