/**
 * Wording for the prompt in which a supervisor approves an action. There are two forms of the
 * instruction, one for approval by PIN and one for approval by username and password, so the text
 * shown has to match the fields on offer. The PIN hint spells out a path through the settings,
 * which must follow any renaming of those screens.
 */
export const staffAuthorize = {
  'staff.authorize.title': 'Approval needed',
  'staff.authorize.message': 'A supervisor types their PIN to approve this.',
  'staff.authorize.message_password': 'A supervisor types their username and password to approve this.',
  'staff.authorize.pin': 'Supervisor’s PIN',
  'staff.authorize.pin_hint': 'PINs are set in Settings › Supervisors.',
  'staff.authorize.authorize': 'Approve',
} as const;
