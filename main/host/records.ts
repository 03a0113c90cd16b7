/** What screens are told of this computer. */

export interface SavedFileResult {
  path: string | null;
  cancelled?: boolean;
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
