/** How updating this copy of the program stands. */
export type UpdateStatus = {
  /** Whether this copy can update itself at all. */
  readonly supported: boolean;
  readonly checking: boolean;
  readonly available: boolean;
  readonly downloading: boolean;
  /** Per cent. */
  readonly progress: number | null;
  /** A found version waits for the quiet hours. */
  readonly deferred: boolean;
  readonly downloaded: boolean;
  readonly version: string | null;
  readonly channel: 'stable' | 'beta';
  /** Browser and phone copies use the last two. */
  readonly mode: 'auto' | 'replace' | 'manual' | 'reload' | 'store';
  readonly download_url: string | null;
  readonly last_checked_at: string | null;
  readonly error: string | null;
  /** The cloud service asked for a newer version. */
  readonly pushed: boolean;
};

/** Where nothing has looked for updates yet. */
export const NO_UPDATE: UpdateStatus = {
  supported: false,
  checking: false,
  available: false,
  downloading: false,
  progress: null,
  deferred: false,
  downloaded: false,
  version: null,
  channel: 'stable',
  mode: 'auto',
  download_url: null,
  last_checked_at: null,
  error: null,
  pushed: false,
};
