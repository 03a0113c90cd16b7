import type { HeartbeatReply, HeartbeatReport } from './heartbeat.ts';
import type { SentReport } from './problems/report.ts';

/** What the host itself tells the cloud service, and what it asks it. Without a client nothing is sent. */
export interface CloudClient {
  sendCrashReport(report: SentReport): Promise<{ reference?: string | null }>;
  /** Absent while this device holds no credential of the service. */
  heartbeat?(report: HeartbeatReport): Promise<HeartbeatReply>;
  /** The business as the service knows it. */
  account?(): { org_code: string; business_name: string; owner_email: string } | null;
}
