/** What screens are told of this computer. */

export interface SavedFileResult {
  path: string | null;
  cancelled?: boolean;
}

/** The same for a table, with the number of its rows. */
export interface SavedCsv extends SavedFileResult {
  rows: number;
}

export interface FileActionResult {
  ok: boolean;
  message?: string;
}

export interface SystemPrinter {
  name: string;
  displayName: string;
  isDefault: boolean;
}

export interface BiometricStatus {
  available: boolean;
  method: 'touch_id' | 'windows_hello' | 'none';
  label: string;
  reason?: string;
}

export type ReachabilityCode =
  'reachable' | 'refused' | 'timeout' | 'unreachable' | 'invalid_address' | 'not_networked';

/** Whether a network printer answers. */
export type PrinterReachability = {
  ok: boolean;
  code: ReachabilityCode;
  address: string | null;
  message: string;
};
