import type { ScheduledJob } from '../platform/backgroundJobs.ts';
import { checkpointJob } from '../platform/checkpoints.ts';
import { fashionDefaultsJob } from '../services/atelier/defaults.ts';
import { backupJob } from '../services/backups/job.ts';
import { platformConfigJob } from '../services/cloud/job.ts';
import { joinResponderJob } from '../services/cloudBackups/join/responder.ts';
import { notificationCycleJob } from '../services/cycle/job.ts';
import { resumeCountRuns } from '../services/inventory/counts/job.ts';
import { linkedPrinterJob } from '../services/link/job.ts';
import { pushListenerJob } from '../services/notifications/job.ts';
import { onlineStoreJob } from '../services/onlineStore/job.ts';
import { noticeJob } from '../services/platformNotices/noticeSync.ts';
import { printingJob } from '../services/printing/job.ts';
import { paidTicketsJob } from '../services/restaurant/kitchen/job.ts';
import { qrOrderJob } from '../services/restaurant/qr/poller.ts';
import { syncJob } from '../services/sync/host.ts';
import { waiterNudgeJob } from '../services/waiters/job.ts';
import { webhookJob } from '../services/webhooks/job.ts';
import { heartbeatJob } from './heartbeat.ts';
import { problemReportJob } from './problems/job.ts';
import { updateJob } from './updates/job.ts';

/** Everything that runs beside the requests. It starts in this order once the window is open, and stops at shutdown. */
// biome-ignore format: one job a line, so that additions never meet
export const BACKGROUND_WORK: readonly ScheduledJob[] = [
  { job: checkpointJob, onLinkedTill: false },
  { job: backupJob, onLinkedTill: false, restartOnSettingsChange: true },
  { job: qrOrderJob, onLinkedTill: false, restartOnSettingsChange: true },
  { job: syncJob, onLinkedTill: false, restartOnSettingsChange: true },
  { job: pushListenerJob, onLinkedTill: false },
  { job: notificationCycleJob, onLinkedTill: false },
  { job: printingJob, onLinkedTill: false },
  { job: linkedPrinterJob, onLinkedTill: true },
  { job: webhookJob, onLinkedTill: false },
  { job: onlineStoreJob, onLinkedTill: false, restartOnSettingsChange: true },
  { job: waiterNudgeJob, onLinkedTill: false },
  { job: paidTicketsJob, onLinkedTill: false },
  { job: noticeJob, onLinkedTill: false },
  { job: joinResponderJob, onLinkedTill: false },
  { job: resumeCountRuns, onLinkedTill: false },
  { job: fashionDefaultsJob, onLinkedTill: false, restartOnSettingsChange: true },
  { job: platformConfigJob, onLinkedTill: true },
  { job: heartbeatJob, onLinkedTill: true },
  { job: problemReportJob, onLinkedTill: true },
  { job: updateJob, onLinkedTill: true },
];
