/**
 * Maps error keys under `errors.lan.` to the English sentences a till shows when linking to, or
 * working with, another till goes wrong. Names in braces are filled in by the caller, so renaming
 * one here breaks the text unless the caller changes too. `already_saved` and `last_was_saved` ask
 * for a check because something was stored before the line dropped, while `unanswered` invites a
 * repeat since that is saved only once; swapping them would lead to double or lost entries.
 * Plurals follow the number: `minutes` 1 gives “1 minute”, 5 gives “5 minutes”. `unsynced` holds a
 * whole sentence per branch because verb and pronoun change as well.
 */
export const errorsLan = {
  'errors.lan.already_saved':
    'The main till had already saved this before the connection broke off. Check it before you do it again.',
  'errors.lan.cannot_listen': 'This till could not be opened to the others: {reason}',
  'errors.lan.clocks_differ':
    'The clocks of this till and {name} differ too much. Set the right date, time and time zone on both.',
  'errors.lan.is_server': 'This till is the main till of others. Unlink them first.',
  'errors.lan.last_was_saved':
    'An earlier entry of this kind from this till was saved just before the connection broke off. Check it, and save again if this is another one.',
  'errors.lan.not_a_till': 'There is no Zorvaline till at that address.',
  'errors.lan.not_server': 'This till is not a main till.',
  'errors.lan.pairing_closed':
    'The main till is not waiting for a new till. Choose “Add a till” on it first.',
  'errors.lan.port_in_use': 'Port {port} is used by another program on this computer.',
  'errors.lan.printer_till_offline': '{name}, which has the printer, is not reachable.',
  'errors.lan.refused': 'The main till refused the request.',
  'errors.lan.till_offline': '{name} is not reachable.',
  'errors.lan.too_large': 'This is too large to send to the main till. Add it there instead.',
  'errors.lan.too_large_here': 'This is too large to bring to a linked till. Do it on the main till instead.',
  'errors.lan.too_many_attempts':
    'Too many wrong codes. Try again in {minutes, plural, one {# minute} other {# minutes}}.',
  'errors.lan.unanswered':
    '{name} gave no answer. Repeat this here once it can be reached again: it is saved only once.',
  'errors.lan.unlinked': '{name} no longer knows this till. Link it again.',
  'errors.lan.unreachable': '{name} cannot be reached. Check that it is on and on the same network.',
  'errors.lan.unreachable_address': 'No till answers at {address}.',
  'errors.lan.unreadable': 'The main till’s answer could not be read.',
  'errors.lan.unsynced':
    '{count, plural, one {# change on this till has not been synchronized yet. Synchronize first, or it is left behind.} other {# changes on this till have not been synchronized yet. Synchronize first, or they are left behind.}}',
  'errors.lan.version_mismatch':
    'The tills run different versions: {mine} here, {main} on the main till. Update both.',
  'errors.lan.wrong_code': 'That code is not right. Tries left: {left}.',
  'errors.lan.wrong_code_closed':
    'That code is not right, and no tries are left. Make a new code on the main till.',
  'errors.lan.wrong_hub': 'Another till answers at that address than the one this till is linked to.',
} as const;
