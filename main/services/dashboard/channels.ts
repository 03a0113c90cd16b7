/*
 * Connects the dashboard's requests to the code that answers them, each behind a permission: the
 * summary and exceptions go through keptRead, the fashion figures through longRead, and the panels
 * straight to dashboardPanels.
 */
import { serve } from '../../ipc/registry.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { keptRead } from './keptRead.ts';
import { dashboardPanels } from './panels.ts';

export function registerDashboardHandlers(): void {
  // A date wins over a from or to sent with it.
  serve('dashboard.summary', { permission: 'dashboard.view' }, (ctx, range) =>
    keptRead(ctx, 'dashboard.summary', range?.date ?? range),
  );
  serve('dashboard.exceptions', { permission: 'reports.view' }, (ctx, range) =>
    keptRead(ctx, 'dashboard.exceptions', range),
  );
  serve('dashboard.panels', { permission: 'dashboard.view' }, dashboardPanels);
  serve('fashion.dashboard', { permission: 'dashboard.view' }, (ctx, { from, to }) =>
    longRead(ctx, 'fashion.dashboard', from, to),
  );
}
