/*
 * Answers which kinds of device the push relay can reach, and remembers the answer for each app so
 * that repeated questions do not go out again while it is fresh. A failed request becomes an
 * answer with a reason instead of an error.
 */
import type { AppContext } from '../../host/context.ts';
import { ApiError } from '../cloud/apiError.ts';
import { pushRelay } from '../messages/pushTransport.ts';
import type { PushConfig } from './records.ts';

const ANSWER_KEPT_MS = 10 * 60_000;
const FAILURE_KEPT_MS = 60_000;

/**
 * Weak keys let an entry go together with its app.
 */
const cache = new WeakMap<AppContext, { config: PushConfig; expires: number }>();

/** Which kinds of device the relay can push to. */
export async function pushConfig(app: AppContext): Promise<PushConfig> {
  const cached = cache.get(app);
  if (cached && Date.now() < cached.expires) return cached.config;
  const config = await askRelay(app);
  // Any reason, "not_connected" included, shortens the life of the answer from ten minutes to one,
  // so a relay that works again is noticed soon.
  cache.set(app, { config, expires: Date.now() + (config.reason ? FAILURE_KEPT_MS : ANSWER_KEPT_MS) });
  return config;
}

async function askRelay(app: AppContext): Promise<PushConfig> {
  const relay = pushRelay(app);
  if (!relay) return unavailable('not_connected');
  try {
    return { ...(await relay.pushConfig()), reason: null };
  } catch (error) {
    // A refusal keeps its own code, such as push_disabled; whatever else is thrown reads as
    // offline.
    return unavailable(error instanceof ApiError ? error.code : 'offline');
  }
}

function unavailable(reason: string): PushConfig {
  return { webpush: { available: false, public_key: null }, fcm: false, apns: false, reason };
}
