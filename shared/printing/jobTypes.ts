export const PRINT_JOB_TYPES = ['receipt', 'kitchen', 'laundry', 'job_card', 'label', 'report'] as const;
export type PrintJobType = (typeof PRINT_JOB_TYPES)[number];

/** The kind of printer that each job type goes to when no route says otherwise. */
export const DEFAULT_KIND = {
  receipt: 'receipt',
  kitchen: 'kitchen',
  laundry: 'receipt',
  job_card: 'receipt',
  label: 'label',
  report: 'a4',
} as const satisfies Record<PrintJobType, string>;
