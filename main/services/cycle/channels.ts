/*
 * Connects the channels for notifications, scheduled reports, push tests and support requests to
 * the services that answer them. Handlers given to `serve` work on a service context, while those
 * given to `handle` receive the app, from which they can get one. Registration only wires things
 * up; the work happens when a channel is called.
 */
import { after, done, handle, serve } from '../../ipc/registry.ts';
import { platform } from '../../platform/platform.ts';
import { previewEndOfDay } from '../endOfDay/run.ts';
import { listOutbox, outboxCounts } from '../messages/outbox.ts';
import { publicTransports, saveTransport } from '../messages/transportSettings.ts';
import { listRuns } from '../reports/schedules/runs.ts';
import { deleteSchedule } from '../reports/schedules/schedules.ts';
import { describeEventKinds } from './eventKinds.ts';
import {
  knownSummary,
  saveScheduleOfReport,
  scheduleOverview,
  sendScheduleNow,
  testEndOfDay,
} from './schedules/requests.ts';
import { eodDeps } from './schedules/runSchedules.ts';
import { retryOutbox, sendTest, sendTestPush } from './sendOnRequest.ts';
import { listRequests, resolveRequest, submitRequest } from './support.ts';

/**
 * Shared by every channel here except 'push.test' and 'support.submit', which name no permission.
 */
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
  registerScheduleHandlers();
  handle('push.test', {}, sendTestPush);

  serve('support.submit', {}, (ctx, request) => {
    // Spread last below, so the version, platform and device found here replace any values of the
    // same name that came with the request.
    const host = { version: platform().version, platform: process.platform, device: platform().deviceName() };
    return submitRequest(ctx, { ...request, context: { ...request.context, ...host } });
  });
  serve('support.list', manage, listRequests);
  serve('support.resolve', manage, after(resolveRequest, done));
}

function registerScheduleHandlers(): void {
  serve('notifications.schedules', manage, scheduleOverview);
  serve('notifications.saveSchedule', manage, saveScheduleOfReport);
  serve('notifications.deleteSchedule', manage, after(deleteSchedule, done));
  handle('notifications.runSchedule', manage, sendScheduleNow);
  handle('notifications.testEndOfDay', manage, testEndOfDay);
  // If no summary is known for the given parameters, the preview runs with an empty set of them
  // instead of failing.
  handle('notifications.previewEndOfDay', manage, (app, { params, date }) =>
    previewEndOfDay(eodDeps(app), knownSummary(app.serviceContext(), params) ?? {}, date),
  );
  serve('notifications.reportRuns', manage, listRuns);
}
