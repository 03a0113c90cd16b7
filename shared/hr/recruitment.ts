export const OPENING_STATUSES = ['draft', 'open', 'closed', 'filled'] as const;
export type OpeningStatus = (typeof OPENING_STATUSES)[number];

/** An applicant's way to the job, in order. */
export const PIPELINE = ['applied', 'screening', 'interview', 'offer', 'hired'] as const;

/** Every stage but "hired", which only hiring sets. */
export const SETTABLE_STAGES = [
  'applied',
  'screening',
  'interview',
  'offer',
  'rejected',
  'withdrawn',
] as const;
export type SettableStage = (typeof SETTABLE_STAGES)[number];
export type ApplicantStage = SettableStage | 'hired';
