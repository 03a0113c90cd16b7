/**
 * Texts for the end-of-day report: a warning on open shifts, the line for each shift, the footer,
 * and the alerts for a report that failed, was held, had nobody to go to or could not be
 * delivered. Counts here are plain placeholders, so "(s)" covers both one and many.
 */
export const reportsEod = {
  'reports.eod.check.open_shifts.warning':
    '{count} shift(s) are still open, so these figures may still change.',
  'reports.eod.shift_line': 'expected {expected}, counted {counted}, difference {difference}',
  'reports.eod.none': 'Nothing recorded.',
  'reports.eod.footer': 'Sent by Zorvaline at {time}.',
  'reports.eod.alert.failed_body': '“{name}” for {date} failed: {error}',
  'reports.eod.alert.held_title': 'The end-of-day report was held: the figures do not add up',
  'reports.eod.alert.nobody_body': 'Add an email address or a WhatsApp number to “{name}”.',
  'reports.eod.alert.channel_off_body':
    '{count} recipient(s) of “{name}” are on a channel that is not set up.',
  'reports.eod.alert.delivery_title': 'A report could not be delivered to {recipient}',
} as const;
