export interface DataResetAnswers {
  'dataReset.preview': ResetOverview;
  'dataReset.perform': { result: ResetPlan; backup: string; cloud: CloudResetStatus | null };
  'dataReset.status': { last: LastReset | null; cloud: CloudResetStatus | null; error?: string };
}

/** What a reset did or, for a dry run, would do. */
export type ResetPlan = {
  /** Empty for a dry run. */
  reset_id: string;
  requested: string[];
  /** The requested groups and those that had to join them. */
  groups: string[];
  /** `because` is the group that forced it, or a table's name when that table is in no group. */
  added: { group: string; because: string }[];
  tables: { table: string; rows: number }[];
  total: number;
  by_group: { group: string; rows: number }[];
  /** Optional links to cleared rows, which were set to NULL. */
  detached: { table: string; column: string; rows: number }[];
  preserved: Record<string, number>;
  /** What the cloud service must clear. */
  entities: DataResetEntity[];
  remaining: number;
  at: string;
};

export type LastReset = {
  reset_id: string;
  at: string;
  groups: string[];
  rows: number;
  /** Whether the reset was recorded in the cloud service. */
  cloud: boolean;
  backup: string;
};

export type ResetOverview = {
  /** Each with the rows that clearing it would delete. */
  groups: { key: string; label: string; rows: number }[];
  phrase: string;
  plan: ResetPlan | null;
  cloud: 'cloud' | 'local_only';
  last: LastReset | null;
};

/** `here` is false for a reset that was ordered on another device. */
export type DataResetEvent = { reset_id: string; groups: readonly string[] } & (
  | { here: true }
  | { here: false; by: string | null; rows: number }
);

/** Every record of an entity, or only those with these uuids. */
export type DataResetEntity = { entity: string; all: boolean; uuids: string[] };

/** A server may leave out what it does not track. */
export type CloudResetStatus = {
  reset_id: string;
  cloud?: { remaining: number; records_removed: number };
  devices?: {
    device_id: string;
    name: string | null;
    started_here: boolean;
    last_seen_at: string | null;
    /** "applied", "failed", "waiting" or another word of the server's. */
    status: string;
  }[];
};
