/**
 * Wording for the steps of an approval, from sending a record to its final decision. In both step
 * texts only the exact value "approved" reads "Approved"; any other decision falls to "Turned
 * down", so a step still waiting must use a waiting text instead. The variant with a note adds
 * quotation marks, which would stand empty without one. "someone" and "level {level} of {total}"
 * start in lower case to fit inside a sentence. A count of 1 gives "1 level for" the amount and 2
 * gives "2 levels for" it. The last few keys belong to the "staff.approvals." group.
 */
export const staffTrail = {
  'staff.trail.approval': 'Approval',
  'staff.trail.levels_for': '{count, plural, one {# level} other {# levels}} for {amount}',
  'staff.trail.level_name': 'Level {level}: {name}',
  'staff.trail.step': '{decision, select, approved {Approved} other {Turned down}} by {name}, {when}',
  'staff.trail.step_note':
    '{decision, select, approved {Approved} other {Turned down}} by {name}, {when}: “{note}”',
  'staff.trail.someone': 'someone',
  'staff.trail.waiting': 'Waiting for a decision',
  'staff.trail.waiting_you': 'Waiting for you',
  'staff.trail.waiting_you_final': 'Waiting for you. Yours is the final approval.',
  'staff.trail.not_reached': 'Not reached yet',
  'staff.trail.not_needed': 'Not needed',
  'staff.trail.sent': '{reference} sent for approval',
  'staff.trail.it_waits_for': 'It waits for {next}.',
  'staff.trail.was_turned_down': '{reference} was turned down',

  'staff.approvals.final': 'Final',
  'staff.approvals.level_at': 'level {level} of {total}: {name}',
  'staff.approvals.level_approved': 'Level {level} approved',
  'staff.approvals.now_waits_for': '{reference} now waits for {name}.',
} as const;
