/**
 * Texts for sending, sharing or saving a previewed document. The email hint tells the user that
 * sending goes through the outbox and waits for a connection, so pressing Send does not mean that
 * the message has left.
 */
export const reportsPreview = {
  'reports.preview.email': 'Email',
  'reports.preview.share': 'Share',
  'reports.preview.share_failed': 'It could not be shared',
  'reports.preview.pdf_saved': 'PDF saved',
  'reports.preview.share_folder': 'Saved as a PDF and shown in its folder, ready to attach or send',
  'reports.preview.email_to': 'Email address',
  'reports.preview.email_hint': 'The receipt is sent from the outbox as soon as this computer is online.',
  'reports.preview.email_send': 'Send',
} as const;
