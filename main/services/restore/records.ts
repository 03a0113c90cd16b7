/** What the channels answer that restore a backup in place of the set-up. */
export interface RestoreAnswers {
  'onboarding.findBackup': FoundBackup | null;
  /** The file's name. */
  'onboarding.chooseBackup': { chosen: string | null };
  'onboarding.restoreBackup': { restored: boolean };
  'onboarding.stopRestore': { ok: true };
}

export type FoundBackup = { business_name: string; created_at: string };
