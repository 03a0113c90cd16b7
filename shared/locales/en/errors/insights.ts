/**
 * Words the refusal shown when a user may not open a report.
 */
export const errorsInsights = {
  'errors.insights.report_not_available_you': 'That report is not available to you.',
} as const;
