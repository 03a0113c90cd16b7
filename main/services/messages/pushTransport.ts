/*
 * Delivers pushes through the cloud relay to devices stored in `push_devices`. The recipient of
 * such a message is a device's row id, and its body is JSON. Each send looks the device up, posts
 * one push and reads its result; a device reported as gone is disabled, so later messages to it
 * end before they reach the relay. Errors of the relay's client are turned into the transport
 * errors that the outbox shares with other channels.
 */
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import type { AppContext } from '../../host/context.ts';
import { parseJson } from '../../json.ts';
import type { ApiClient } from '../cloud/apiClient.ts';
import { ApiError } from '../cloud/apiError.ts';
import {
  type MessageTransport,
  type TransportMessage,
  TransportNotConfiguredError,
  TransportOfflineError,
} from './transport.ts';

/** The client for the cloud service's push relay. None on a device without a token. */
export function pushRelay(app: AppContext): ApiClient | undefined {
  return app.cloud.serviceClient({ override: 'ZVL_PUSH_RELAY_URL' });
}

/** The transport that the outbox sends pushes through, where there is a relay. */
export function pushTransport(app: AppContext): PushTransport | undefined {
  const relay = pushRelay(app);
  // The context is passed as a function, so each send asks for it afresh.
  return relay && new PushTransport(relay, () => app.serviceContext(), process.env.ZVL_WORKSPACE_ID);
}

class PushTransport implements MessageTransport {
  readonly channel = 'push';
  #relay: ApiClient;
  #context: () => ServiceContext;
  #workspace?: string;

  constructor(relay: ApiClient, context: () => ServiceContext, workspace?: string) {
    this.#relay = relay;
    this.#context = context;
    this.#workspace = workspace;
  }

  /** A push for a device that is gone counts as sent: trying again would not help. */
  async send(message: TransportMessage): Promise<void> {
    const device = deviceForSending(this.#context(), Number(message.recipient));
    const content = parseJson(message.body);
    if (!device || !content) return;
    const { kind, token, keys } = device;
    // The workspace is spread last and wins over a key of that name in the content. Without one,
    // nothing is added.
    const payload = { ...content, ...(this.#workspace && { workspace: this.#workspace }) };
    const { results } = await this.#relay
      .pushSend([{ id: String(message.id), kind, token, keys, payload }])
      .catch(throwTransportError);

    // One push went out, so the first result is the one for this message.
    const result = results?.[0];
    if (!result || result.status === 'sent') return;
    if (result.status !== 'gone')
      throw new Error(result.error || english('errors.stored.push_not_delivered'));
    // Returns normally after this, which is what makes the message count as sent.
    forgetDevice(this.#context(), device.id, result.error || english('errors.stored.push_device_gone'));
  }
}

/**
 * Never returns, so the `catch` that uses it leaves only the successful answer to handle.
 */
function throwTransportError(error: unknown): never {
  if (!(error instanceof ApiError)) throw error;
  if (error.status === 0 || ['offline', 'timeout'].includes(error.code))
    throw new TransportOfflineError(error.message);
  // These codes mean that the relay can't push at all, which is a matter of set-up and not of this
  // message.
  if (['push_disabled', 'push_not_configured'].includes(error.code)) {
    throw new TransportNotConfiguredError(error.message);
  }
  throw error;
}

function deviceForSending(ctx: ServiceContext, id: number) {
  const device = ctx.db
    .prepare<{ kind: string; token: string; keys_json: string | null }>(
      'SELECT kind, token, keys_json FROM push_devices WHERE id = ? AND is_enabled = 1',
    )
    .get(id || null);
  // A recipient that is no number arrives as NaN and is looked up as null, which matches no row.
  return device && { id, kind: device.kind, token: device.token, keys: parseJson(device.keys_json) ?? null };
}

/**
 * The row stays, with the reason cut to 200 characters. Only its flag keeps it from being used.
 */
function forgetDevice(ctx: ServiceContext, id: number, reason: string): void {
  ctx.db
    .prepare('UPDATE push_devices SET is_enabled = 0, last_error = ? WHERE id = ?')
    .run(reason.slice(0, 200), id);
}
