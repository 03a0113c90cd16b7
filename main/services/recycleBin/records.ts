/**
 * Types what the recycle bin's channels answer; restoring and purging only confirm success.
 */
export interface RecycleBinAnswers {
  'records.deleted': DeletedRecord[];
  'records.restore': { ok: true };
  'records.purge': { ok: true };
}

export type DeletedRecord = {
  /** The name of its table. */
  entity: string;
  label: string;
  id: number;
  name: string;
  deleted_at: string;
};
