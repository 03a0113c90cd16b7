/*
 * Reads and writes the ai block of the settings, which holds both the consent and the preferences.
 * Both writers save and write the audit entry in one transaction, and only then stop the answers
 * under way if the assistant was switched off. Consent and preferences are written apart:
 * setConsent touches only the consent fields, and saveSettings carries them over as they were.
 * Consenting answers with the full status, saving with the preferences alone.
 */
import { maySee } from '../../may.ts';
/** The business's consent and its choices for the assistant. They change nowhere else. */

import { featureInfo } from '../../../shared/business/features.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { ASSISTANT_PARTS, aiPreferences, PART_MODULES } from '../../../shared/insights/preferences.ts';
import { now } from '../../db/time.ts';
import { AppError, requireUser } from '../../errors.ts';
import type { AppContext } from '../../host/context.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { updateSettings } from '../settings/settings.ts';
import { aiEngine } from './engine.ts';
import type { AiStatus, SavedPreferences } from './records.ts';
import { relayStatus } from './relay.ts';

export async function aiStatus(app: AppContext): Promise<AiStatus> {
  const ctx = app.serviceContext();
  // Awaited before the settings are read, so a change saved during the wait is already in the
  // answer.
  const relay = await relayStatus(app);
  const { ai } = app.settings();
  // Consent is derived from the stored block and is reported beside the preferences, not among
  // them.
  const { consented, ...preferences } = aiPreferences(ai);
  const { ai_intelligence: intelligence, ai_marketing: marketing } = app.modules();
  const sender = preferences.brief.device_id;
  return {
    consented,
    consent: { at: ai.consented_at, by_name: ai.consented_by_name },
    can_manage: maySee(ctx, 'ai.manage'),
    relay,
    modules: { intelligence, marketing },
    preferences,
    can_manage_brief: maySee(ctx, 'ai.brief.manage'),
    brief_sender: !sender ? 'none' : sender === app.cloud.host.deviceId() ? 'this_device' : 'other_device',
  };
}

export function setConsent(app: AppContext, { agree }: ChannelData<'ai.consent'>): Promise<AiStatus> {
  const ctx = app.serviceContext();
  const { id, full_name } = requireUser(ctx);
  const before = app.settings().ai;
  // The three fields change together, so a withdrawn consent leaves no name or time behind.
  const consent = agree
    ? { consented_at: now(), consented_by: id, consented_by_name: full_name }
    : { consented_at: null, consented_by: null, consented_by_name: null };
  // One transaction, so consent can't change without its audit entry, nor the entry stand without
  // the change.
  ctx.db.transaction(() => {
    updateSettings(ctx, { ai: consent });
    audit(ctx, agree ? 'ai.enabled' : 'ai.disabled', 'settings', null, before, consent);
  });
  // Comes after the transaction: if saving fails and throws, running answers go on under the
  // consent that still holds.
  if (!agree) aiEngine(app).stopAll();
  return aiStatus(app);
}

/**
 * Takes a partial input and lays it over what is stored. All checks run before anything is
 * written, so a refused save changes nothing.
 */
export function saveSettings(app: AppContext, input: ChannelData<'ai.saveSettings'>): SavedPreferences {
  const ctx = app.serviceContext();
  const before = app.settings().ai;
  const current = aiPreferences(before);
  const features = { ...current.features, ...input.features };
  for (const feature of ASSISTANT_PARTS) {
    const module = PART_MODULES[feature];
    // Only switching a part on is checked. A part that is already on while its module is off does
    // not block saving other choices.
    if (features[feature] && !current.features[feature] && !app.modules()[module]) {
      const text = msg('errors.ai.module_off', { module: featureInfo(module)?.label ?? module });
      throw new AppError('module_disabled', text, { module }, 403);
    }
  }
  // Sending any brief settings needs this right, even unchanged ones, and so does switching the
  // brief on or off.
  if ((input.brief || features.brief !== current.features.brief) && !maySee(ctx, 'ai.brief.manage')) {
    throw new AppError('forbidden', msg('errors.ai.brief_not_allowed'), undefined, 403);
  }
  const brief = { ...current.brief, ...input.brief };
  // The computer that runs the background work, also when a linked till asks.
  if (features.brief && (!current.features.brief || !brief.device_id))
    brief.device_id = app.cloud.host.deviceId();

  // The merged features and brief come last; otherwise a partial input.features would replace the
  // whole set and lose the choices not sent.
  const { consented: _, ...saved } = aiPreferences({ ...current, ...input, features, brief });
  // Laid over the stored block, so fields that are not preferences, such as the consent, are kept.
  const after = { ...before, ...saved };
  ctx.db.transaction(() => {
    updateSettings(ctx, { ai: after });
    audit(ctx, 'ai.settings_changed', 'settings', null, before, after);
  });
  if (!features.assistant) aiEngine(app).stopAll();
  return saved;
}
