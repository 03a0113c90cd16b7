/**
 * Holds the English refusals for accounts, journal entries and cash shifts, as one flat table of
 * key and text. `as const` keeps each key and text as a literal type, so code that builds on the
 * table can tell a mistyped key from a real one. Where a count changes more than the noun, the
 * whole phrase sits inside the plural: `children` 1 ends in “Move or remove it first.”, 3 in “Move
 * or remove them first.” In the `parent_type` choice, expense has no branch of its own and comes
 * out of `other`, so a new account type would read as “expense” until it gets a branch.
 */
export const errorsLedger = {
  'errors.accounting.account_cannot_sit_under_itself_under':
    'An account cannot sit under itself, or under one of its own sub-accounts.',
  'errors.accounting.account_code_already_exists': 'An account with the code {code} already exists.',
  'errors.accounting.account_name_children_sub_accounts_under':
    '{account_name} has {children, plural, one {# sub-account under it. Move or remove it first.} other {# sub-accounts under it. Move or remove them first.}}',
  'errors.accounting.account_name_used_application_itself':
    '{account_name} is used by the application itself, so it cannot be removed.',
  'errors.accounting.account_name_used_entries_posted_so':
    '{account_name} has {used, plural, one {# entry} other {# entries}} posted to it, so it cannot be removed.',
  'errors.accounting.account_name_where_something_being_posted':
    '{account_name} is where something is being posted. Choose another account for that first.',
  'errors.accounting.account_needs_code': 'An account needs a code.',
  'errors.accounting.account_needs_name': 'An account needs a name.',
  'errors.accounting.before_name_used_application_itself_so':
    '{before_name} is used by the application itself, so its code and type cannot change.',
  'errors.accounting.journal_entry_not_balanced_debits_debits':
    'The journal entry is not balanced: debits {debits}, credits {credits}.',
  'errors.accounting.journal_no_lines': 'A journal entry needs at least one line with an amount.',
  'errors.accounting.memo_required': 'Say what the entry is for.',
  'errors.accounting.parent_name_holds_parent_type_accounts':
    '{parent_name} can only have {parent_type, select, asset {asset} liability {liability} equity {equity} income {income} other {expense}} accounts under it.',
  'errors.accounting.role_not_something_application_posts':
    '“{role}” is not something the application posts.',
  'errors.accounting.sub_accounts_different_type_so_account':
    'Its sub-accounts are of a different type, so this account has to keep its own.',
  'errors.accounting.there_no_account_code': 'There is no account with the code {code}.',
  'errors.accounting.unknown_account_code': 'There is no account with the code {code} to post to.',
  'errors.cash.amount_must_greater_than_zero': 'The amount must be greater than zero.',
  'errors.cash.cash_difference_exceeds_allowed_limit':
    'The cash difference exceeds the allowed limit. A supervisor has to approve it.',
  'errors.cash.correction_needs_approval': 'A supervisor has to approve a corrected float or count.',
  'errors.cash.place_changed':
    'That drawer, or the cash that was moved by hand, has changed since. Choose again where this cash came from or went.',
  'errors.cash.say_whose_drawer': 'Say whose drawer this cash belongs to.',
  'errors.cash.open_shift_before_recording_cash': 'Open a shift before recording cash.',
  'errors.cash.opening_float_cannot_negative': 'An opening float cannot be negative.',
  'errors.cash.reason_required': 'Give a reason.',
  'errors.cash.shift_already_closed': 'This shift is already closed.',
  'errors.cash.you_already_open_shift': 'You already have an open shift.',
  'errors.cash.you_only_close_your_own_shift': 'You can only close your own shift.',
} as const;
