/*
 * Binds each insight channel to its handler, together with the permission that it requires. The
 * dashboard report passes from keptRead through visibleInsights, data health goes to longRead, and
 * the three channels for stored findings share one permission and module and go straight to
 * findingRequests.ts.
 */
import { serve } from '../../ipc/registry.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { keptRead } from '../dashboard/keptRead.ts';
import { visibleInsights } from './businessInsights.ts';
import { openFindings, rateFinding, runDetectorsNow } from './findingRequests.ts';

export function registerInsightHandlers(): void {
  serve('dashboard.insights', { permission: 'dashboard.view' }, async (ctx, range) =>
    visibleInsights(ctx, await keptRead(ctx, 'insights.business', range)),
  );
  serve('insights.dataHealth', { permission: 'reports.profit' }, (ctx, input) =>
    longRead(ctx, 'insights.dataHealth', { neverSoldDays: input?.never_sold_days }),
  );

  const findings = { permission: 'ai.insights.view', module: 'ai_intelligence' } as const;
  serve('ai.insights.list', findings, openFindings);
  serve('ai.insights.feedback', findings, rateFinding);
  serve('ai.insights.run', findings, runDetectorsNow);
}
