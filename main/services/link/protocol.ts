import type { ErrorCode } from '../../../shared/errorCodes.ts';
import { type MessageDescriptor, msg } from '../../../shared/i18n/descriptor.ts';
import { AppError } from '../../errors.ts';
import { announcesChange } from '../../ipc/announcements.ts';
import { type ClientError, toClientError } from '../../ipc/clientError.ts';
import type { Channel, EventName } from '../../ipc/contract.ts';
import type { ReplyEnvelope } from '../../ipc/dispatch.ts';

/** What a main till (the hub) and its linked tills (the clients) agree on. */

export const LAN_PROTOCOL = 1;
export const PRODUCT = 'zorvaline';

/** These set the signed-in person and answer with the bootstrap. */
export const SESSION_CHANNELS: ReadonlySet<string> = new Set<Channel>([
  'auth.loginPassword',
  'auth.loginPin',
  'auth.loginBiometric',
  'auth.switchBranch',
  'auth.switchOutlet',
  'settings.completeOnboarding',
]);

/** Events about the computer that raises them. They never cross the link. */
export const LOCAL_ONLY_EVENTS: ReadonlySet<string> = new Set<EventName>([
  'event.display',
  'event.displayFrame',
  'event.lanStatus',
  'event.ownWrite',
  'event.pushOpen',
  'event.updateRequested',
  'event.updateStatus',
]);

const LOCAL_CHANNELS: ReadonlySet<string> = new Set<Channel>([
  'app.exportLogs',
  'app.openExternal',
  'app.openFile',
  'app.revealFile',
  'app.version',
  'carts.keep',
  'carts.left',
  'carts.partPayments',
  'display.current',
  'display.open',
  'display.push',
  // It shows a temporary file, which has to be on the computer where the person is.
  'documents.share',
  'kds.openWindow',
]);

/** Channels that act on this computer rather than on the business: a linked till answers them itself. */
export function runsLocally(channel: string): boolean {
  return channel.startsWith('lan.') || channel.startsWith('updates.') || LOCAL_CHANNELS.has(channel);
}

export type LanInvokeRequest = {
  /** Stays the same when the till sends a request again because its answer got lost. */
  id: string;
  /** Earlier requests to this channel whose answers got lost. Older versions don't say. */
  unanswered?: readonly string[];
  channel: string;
  payload: unknown;
  token: string | null;
  at: number;
  nonce: string;
  /** The newest message of the live connection that has reached the till. Older versions don't say. */
  heard?: number;
  /** Names one run of the hub. Its replay guard starts empty, so a request made for an earlier run is not executed. */
  run: string | null;
  protocol: number;
  version: string;
};

/** It repeats the request's nonce, so that a recorded answer fits no other request. */
export type LanInvokeAnswer = { nonce: string } & (
  | { result: ReplyEnvelope; token?: string | null; repeated?: true }
  /** Nothing was executed: send the request again for this run. */
  | { run: string }
);

/** The live connection opens with challenge, hello and welcome, by which each end proves that it holds the key now. */
export type HubMessage =
  | { t: 'challenge'; connection: string }
  | { t: 'welcome'; hub_id: string; run: string; has_printer: boolean }
  | { t: 'event'; channel: string; payload: unknown }
  | { t: 'call'; id: string; method: string; args: unknown[] };

export type ClientMessage =
  | { t: 'hello'; capabilities: string[]; version: string }
  | { t: 'result'; id: string; ok: true; value: unknown }
  /** `refusal` is what the person can do something about. */
  | { t: 'result'; id: string; ok: false; error: string; refusal?: ClientError };

function majorMinor(version: string): string {
  return version.split('.').slice(0, 2).join('.');
}

/** Two tills work together when only their patch versions differ. */
export function isCompatible(other: { protocol?: unknown; version?: unknown }, version: string): boolean {
  return other.protocol === LAN_PROTOCOL && majorMinor(String(other.version)) === majorMinor(version);
}

export class LanError extends AppError {
  constructor(code: Extract<ErrorCode, `lan_${string}`> | 'too_many_attempts', message: MessageDescriptor) {
    super(code, message);
  }
}

/** Whether a request may write what somebody has decided by the figures on their screen. */
export function dependsOnFigures({
  channel,
  payload,
}: Pick<LanInvokeRequest, 'channel' | 'payload'>): boolean {
  return announcesChange(channel, payload) && !channel.startsWith('auth.');
}

/** For a till that has missed what others changed. It reads everything anew once it is connected again. */
export function notConnected(name: string): LanError {
  return new LanError('lan_unreachable', msg('settings.lan.banner', { name }));
}

export function versionMismatch(mine: string, main: string): LanError {
  return new LanError('lan_version_mismatch', msg('errors.lan.version_mismatch', { mine, main }));
}

export function refusal(error: AppError): ReplyEnvelope {
  return { ok: false, error: toClientError(error, 'lan') };
}
