/*
 * Answers two notice calls: one waits a limited time for a fetch before it reads, the other stores
 * an action and schedules sending it.
 */
import { done, handle } from '../../ipc/registry.ts';
import { pendingFor, record } from './notices.ts';

export function registerNoticeHandlers(): void {
  handle('notices.pending', {}, async (app, { signed_in_at }) => {
    await app.noticeSync.fresh();
    return pendingFor(app.serviceContext(), signed_in_at ?? Date.now());
  });
  handle('notices.record', {}, (app, action) => {
    record(app.serviceContext(), action);
    app.noticeSync.syncSoon();
    return done();
  });
}
