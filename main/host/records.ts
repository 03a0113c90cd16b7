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
