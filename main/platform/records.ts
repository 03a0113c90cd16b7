import type { MessageParams } from '../../shared/i18n/descriptor.ts';

/** What screens are told of this computer. */

export interface SavedFileResult {
  path: string | null;
  cancelled?: boolean;
}

/** The same for a table, with the number of its rows. */
export interface SavedCsv extends SavedFileResult {
  rows: number;
}

/** What became of an imported table. */
export type RowImport = {
  imported: number;
  /** `row` is the line of the sheet, whose first line holds the headings. */
  errors: { row: number; message: string; key?: string; params?: MessageParams }[];
};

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
