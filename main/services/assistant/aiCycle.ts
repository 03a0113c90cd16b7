import { localMoment } from '../../../shared/days.ts';
import { aiPreferences } from '../../../shared/insights/preferences.ts';
import type { AppContext } from '../../host/context.ts';
import { runDetectors } from '../insights/storedInsights.ts';
import { runDailyBrief } from './brief/dailyBrief.ts';
import { expireProposals } from './proposals/decisions.ts';

const LIGHT_RUN_EVERY_MS = 60 * 60_000;
const FULL_RUN_FROM = '02:00';

/** In memory only, so the first cycle after a start runs the detectors at once. */
const lastRuns = new WeakMap<AppContext, { at: number; fullDay?: string }>();

/** The assistant's part of the notification cycle: old drafts lapse, the brief goes, and the detectors run. */
export async function runAiCycle(app: AppContext, at: Date): Promise<void> {
  const { ai_assistant, ai_intelligence } = app.modules();
  if (!ai_assistant || !ai_intelligence) return;
  expireProposals(app.serviceContext());
  await runDailyBrief(app, at);
  await runDetectorsIfDue(app, at);
}

async function runDetectorsIfDue(app: AppContext, at: Date): Promise<void> {
  const { ai, timezone } = app.settings();
  const { consented, features, anomaly_sensitivity: sensitivity } = aiPreferences(ai);
  if (!consented || !features.anomalies) return;
  const { date, time } = localMoment(at, timezone);
  const last = lastRuns.get(app) ?? { at: 0 };
  const full = last.fullDay !== date && time >= FULL_RUN_FROM;
  if (!full && Math.abs(at.getTime() - last.at) < LIGHT_RUN_EVERY_MS) return;
  await runDetectors(app.serviceContext(), { today: date, sensitivity, full });
  lastRuns.set(app, { at: at.getTime(), fullDay: full ? date : last.fullDay });
}
