/** The one record that holds synchronisation up. */
export type SyncBlock = {
  /** "pull" for a change from another device, "push" for one of this device's own. */
  readonly direction: 'pull' | 'push';
  readonly entity: string;
  readonly label: string;
  readonly error: string;
  readonly since: string;
};

/** How synchronisation with the business's other devices stands. */
export type SyncStatus = {
  readonly enabled: boolean;
  readonly online: boolean;
  /** Changes still to be sent. */
  readonly pending: number;
  readonly failed: number;
  readonly conflicts: number;
  readonly last_push_at: string | null;
  readonly last_pull_at: string | null;
  readonly last_error: string | null;
  readonly in_progress: boolean;
  readonly blocked: SyncBlock | null;
  /** How far this device's clock was ahead of the server's at the last pass; below 0, behind it. */
  readonly clock_ahead_ms: number | null;
};
