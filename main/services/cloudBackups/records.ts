import type { ServiceEndpoints } from '../cloud/records.ts';

export interface CloudBackupAnswers {
  'backup.cloudList': CloudBackupStatus;
  'backup.cloudUpload': CloudBackupCopy;
  'backup.cloudRestore':
    | { restored: false; message: string }
    | { restored: true; from: string; previous: string };
  'backup.setPassphrase': { has_passphrase: boolean };
  'backup.recoveryKey': RecoveryKeySet;
  'backup.setRecoveryKey': RecoveryKeySet;
  'onboarding.cloudBackups': CloudBackupStatus;
  'onboarding.restoreCloudBackup': { restored: true; message: string; previous: string };
  'license.joinBusiness': JoinState;
  'onboarding.joinStatus': JoinState;
  'onboarding.joinCancel': JoinState;
}

/** An online copy as the cloud service lists it. */
export type CloudBackupCopy = {
  id: number | string;
  file_name: string;
  created_at: string;
  size_bytes: number;
  device_id: string;
  device_name: string | null;
  meta: Record<string, unknown> | null;
};

export type BackupAvailability = {
  allowed: boolean;
  target: ServiceEndpoints['backupTarget'];
  /** Why online copies are not allowed, in English. */
  reason: string | null;
};

export type LastUpload = { at: string; ok: boolean; message: string | null };

export type CloudBackupStatus = BackupAvailability & {
  has_passphrase: boolean;
  last_upload: LastUpload | null;
  backups: CloudBackupCopy[];
  quota_bytes: number | null;
  used_bytes: number | null;
  retention_days: number | null;
  /** Why the copies could not be listed. */
  error: string | null;
};

export type EarlierKey = { key: string; from: string; until: string };

export type RecoveryKeySet = {
  recovery_key: string;
  since: string;
  /** Newest first. */
  previous: EarlierKey[];
  legacy_key: string | null;
};

export type TypedKeys = { secret?: string | null; recovery_key?: string | null; passphrase?: string | null };

/** A device whose copy no key opened. A "backup_key" refusal lists them in `details.devices`. */
export type LockedDevice = {
  name: string;
  web: boolean;
  passphrase: boolean;
  /** This computer, before the program was installed on it again. */
  reinstalled: boolean;
  created_at: string;
};

/** Where this computer's request to join a business stands. */
export type JoinState = {
  state: 'none' | 'waiting' | 'ready' | 'refused' | 'expired';
  business_name?: string;
  user_name?: string;
  tills_online?: number | null;
  expires_at?: string | null;
  /** The cloud service could not be reached. */
  offline?: boolean;
  message?: string | null;
  answered_by?: string | null;
};
