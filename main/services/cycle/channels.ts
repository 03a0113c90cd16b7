import { platform } from '../../host/platform.ts';
import { after, done, handle, serve } from '../../ipc/registry.ts';
import { listOutbox, outboxCounts } from '../messages/outbox.ts';
import { publicTransports, saveTransport } from '../messages/transportSettings.ts';
import { listRuns } from '../reports/schedules/runs.ts';
import { deleteSchedule } from '../reports/schedules/schedules.ts';
import { describeEventKinds } from './eventKinds.ts';
import type { ReportSource } from './schedules/reportSource.ts';
import {
  saveScheduleOfReport,
  scheduleOverview,
  sendScheduleNow,
  testEndOfDay,
} from './schedules/requests.ts';
import { eodDeps } from './schedules/runSchedules.ts';
import { retryOutbox, sendTest, sendTestPush } from './sendOnRequest.ts';
import { listRequests, resolveRequest, submitRequest } from './support.ts';

const manage = { permission: 'settings.manage' } as const;

export function registerCycleHandlers(): void {
  serve('notifications.config', manage, (ctx) => ({
    events: describeEventKinds(),
    transports: publicTransports(ctx),
    secure_storage: platform().supports('secure-storage'),
    outbox: outboxCounts(ctx),
  }));
  serve('notifications.saveTransport', manage, after(saveTransport, done));
  handle('notifications.sendTest', manage, sendTest);
  serve('notifications.outbox', manage, (ctx, query) => ({
    ...listOutbox(ctx, query),
    counts: outboxCounts(ctx),
  }));
  handle('notifications.retryOutbox', manage, retryOutbox);
  serve('notifications.deleteSchedule', manage, after(deleteSchedule, done));
  serve('notifications.reportRuns', manage, listRuns);
  handle('push.test', {}, sendTestPush);

  serve('support.submit', {}, (ctx, request) => {
    const host = { version: platform().version, platform: process.platform, device: platform().deviceName() };
    return submitRequest(ctx, { ...request, context: { ...request.context, ...host } });
  });
  serve('support.list', manage, listRequests);
  serve('support.resolve', manage, after(resolveRequest, done));
}

/** The channels that need the report catalogue and the end-of-day summary. */
export function registerScheduleHandlers(reports: ReportSource): void {
  serve('notifications.schedules', manage, (ctx) => scheduleOverview(ctx, reports));
  serve('notifications.saveSchedule', manage, (ctx, input) => saveScheduleOfReport(ctx, reports, input));
  handle('notifications.runSchedule', manage, (app, input) => sendScheduleNow(app, reports, input));
  handle('notifications.testEndOfDay', manage, (app, input) => testEndOfDay(app, reports, input));
  handle('notifications.previewEndOfDay', manage, (app, { params = {}, date }) =>
    reports.previewEndOfDay(eodDeps(app), params, date),
  );
}
