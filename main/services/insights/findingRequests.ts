/*
 * Lists the stored findings, takes a person's rating and runs the detectors on request. Findings
 * about staff need a permission of their own, which listing and rating both check. runDetectorsNow
 * ends by calling openFindings, so its answer follows the same rule as the list.
 */
import { maySee } from '../../may.ts';
/** The stored findings as a signed-in person may see and rate them. */

import { localDate } from '../../../shared/days.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { aiPreferences } from '../../../shared/insights/preferences.ts';
import type { ServiceContext } from '../../context.ts';
import { now } from '../../db/time.ts';
import { AppError, notFound } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { getSettings } from '../settings/settings.ts';
import type { Insight, InsightAnswers } from './records.ts';
import { getInsight, listInsights, runDetectors, setInsightStatus } from './storedInsights.ts';

export function openFindings(ctx: ServiceContext): Insight[] {
  // With the feature off the list is simply empty, whereas runDetectorsNow refuses with a 409.
  if (!aiPreferences(getSettings(ctx.db).ai).features.anomalies) return [];
  return listInsights(ctx, { includeStaff: maySee(ctx, 'ai.insights.staff') });
}

export function rateFinding(
  ctx: ServiceContext,
  { id, status, snooze_days }: ChannelData<'ai.insights.feedback'>,
): Insight {
  const before = getInsight(ctx, id);
  // A staff finding that the person may not see gives the same error as a missing one, so the
  // answer does not reveal that it exists.
  if (!before || (before.about_staff && !maySee(ctx, 'ai.insights.staff'))) {
    throw notFound(msg('errors.ai.insight_not_found'));
  }
  // The audit entry and the new status are written together or not at all. The old status has to
  // be read before the change.
  return ctx.db.transaction(() => {
    audit(ctx, 'ai.insight.feedback', 'ai_insights', id, { status: before.status }, { status });
    return setInsightStatus(ctx, id, status, snooze_days)!;
  });
}

export async function runDetectorsNow(
  ctx: ServiceContext,
  input: ChannelData<'ai.insights.run'>,
): Promise<InsightAnswers['ai.insights.run']> {
  const { ai, timezone } = getSettings(ctx.db);
  const { features, anomaly_sensitivity: sensitivity } = aiPreferences(ai);
  if (!features.anomalies)
    throw new AppError('ai_findings_off', msg('errors.ai.findings_off'), undefined, 409);
  // The day is taken in the timezone of the settings, as the date there can differ from the one in
  // UTC. A request without input makes a full run.
  const counts = await runDetectors(ctx, {
    today: localDate(now(), timezone),
    sensitivity,
    full: input?.full ?? true,
  });
  return { ...counts, findings: openFindings(ctx) };
}
