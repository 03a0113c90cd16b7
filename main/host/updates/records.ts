import type { UpdateStatus } from '../../../shared/updates/updates.ts';

/** What the updates' channels answer. */
export interface UpdateAnswers {
  'updates.status': UpdateStatus;
  'updates.check': UpdateStatus;
  'updates.download': UpdateStatus;
  'updates.install': UpdateStatus;
  'updates.openDownload': { ok: true };
  'updates.hostVersion': HostVersion;
}

/** What a browser or a phone compares itself with. */
export interface HostVersion {
  version: string;
  /** Asked for by the cloud service; only a host that serves browsers and phones is told of one. */
  update_requested: string | null;
  store: { ios: string | null; android: string | null };
}
