import { randomUUID } from 'node:crypto';
import { openAsBlob } from 'node:fs';

import type { PlatformChoice } from '../../../shared/cloud/platform.ts';
import type { HeartbeatReply, HeartbeatReport } from '../../host/heartbeat.ts';
import type { SentReport } from '../../host/problems/report.ts';
import { parseJson } from '../../json.ts';
import type { CloudResetStatus } from '../dataReset/records.ts';
import { noReply } from './apiError.ts';
import { HttpClient, type RawOptions } from './httpClient.ts';
import type { PushServices } from './records.ts';
import type * as Wire from './wire.ts';

/** A whole database travels in one call. */
const TRANSFER_TIMEOUT_MS = 10 * 60_000;

type Id = string | number;
type Json = Record<string, unknown>;

/** A path whose ids, which come from the server, can't lead to another path. */
function path(parts: TemplateStringsArray, ...ids: Id[]): string {
  return String.raw(parts, ...ids.map((id) => encodeURIComponent(id).replace(/^\.\.?$/, '_')));
}

/**
 * The operations of the cloud service, which a business's own sync or backup server answers too. A client is made
 * for a few calls and dropped; `app.cloud` makes the usual ones. Every failure is an `ApiError`.
 */
export class ApiClient extends HttpClient {
  health() {
    return this.request<Json>('/api/health', { auth: false });
  }

  // Push relay

  pushConfig() {
    return this.request<PushServices>('/api/push/config');
  }

  pushSend(messages: readonly Wire.RelayedPush[]) {
    return this.#post<{ results?: Wire.RelayedPushResult[] }>('/api/push/send', { messages });
  }

  // Notices and devices

  notices() {
    return this.request<{ notices: Json[]; sync_requested_at: string | null }>('/api/notices');
  }

  noticeReceipts(receipts: readonly Wire.NoticeReceipt[]) {
    return this.#post('/api/notices/receipts', { receipts });
  }

  syncDevices() {
    return this.request<{ devices: Wire.SyncDevice[]; sync_requested_at: string | null }>(
      '/api/sync/devices',
    );
  }

  requestSync() {
    return this.#post('/api/sync/request');
  }

  // Assistant; `aiTurn` is a stream

  aiStatus() {
    return this.request<Wire.AiRelayStatus>('/api/ai/status');
  }

  // Joining a business: the computer that asks has no token yet

  joinStart(join: Wire.JoinRequest) {
    return this.request<Wire.JoinStarted>('/api/join', { method: 'POST', body: join, auth: false });
  }

  joinStatus(ticket: Wire.JoinTicket) {
    return this.#withTicket<Wire.JoinProgress>('/api/join/status', ticket);
  }

  joinFile({ uuid, poll_secret }: Wire.JoinTicket, target: string) {
    const body = JSON.stringify({ uuid, poll_secret });
    return this.#download('/api/join/file', target, {
      method: 'POST',
      body,
      contentType: 'application/json',
      auth: false,
    });
  }

  joinDone(ticket: Wire.JoinTicket) {
    return this.#withTicket('/api/join/done', ticket);
  }

  joinCancel(ticket: Wire.JoinTicket) {
    return this.#withTicket('/api/join/cancel', ticket);
  }

  // Joining a business: the till that answers

  pendingJoins() {
    return this.request<{ joins: Wire.PendingJoin[] }>('/api/joins/pending');
  }

  claimJoin(uuid: string) {
    return this.#post(path`/api/joins/${uuid}/claim`);
  }

  answerJoin(uuid: string, { file, ...fields }: { file: string; sha256: string; sender_public_key: string }) {
    return this.#upload(path`/api/joins/${uuid}/answer`, file, 'copy.zrvlbk', fields);
  }

  refuseJoin(uuid: string, refusal: Wire.JoinRefusal) {
    return this.#post(path`/api/joins/${uuid}/answer`, refusal);
  }

  // Sync; `watchSync` is a stream

  /** Each item is an `UploadedChange` as JSON. */
  pushChanges(items: readonly string[]) {
    const json = `{"items":[${items.join()}]}`;
    return this.request<{ results: Wire.UploadResult[] }>('/api/sync/push', { method: 'POST', json });
  }

  pullChanges(cursor: string | null, entities: readonly string[]) {
    return this.#post<Wire.PulledChanges>('/api/sync/pull', { cursor, entities });
  }

  /** The highest change number that another device uploaded. */
  syncHead() {
    return this.request<{ head: number }>('/api/sync/head');
  }

  // Data resets

  createDataReset(reset: Wire.DataResetRequest) {
    return this.#post<CloudResetStatus>('/api/sync/resets', reset);
  }

  pendingDataResets() {
    return this.request<{ resets: Wire.PendingDataReset[] }>('/api/sync/resets/pending');
  }

  acknowledgeDataReset(id: string, receipt: Wire.DataResetReceipt) {
    return this.#post<CloudResetStatus>(path`/api/sync/resets/${id}/ack`, receipt);
  }

  dataResetStatus(id: string) {
    return this.request<CloudResetStatus>(path`/api/sync/resets/${id}`);
  }

  // QR orders

  publishQrMenu(menu: Wire.QrMenu) {
    return this.#post('/api/qr/publish', menu);
  }

  pendingQrOrders() {
    return this.request<{ orders: Wire.QrOrder[] }>('/api/qr/orders');
  }

  acknowledgeQrOrders(ids: readonly Id[]) {
    return this.#post('/api/qr/orders/ack', { ids: ids.map(Number) });
  }

  // Keys of the business's public API

  listApiKeys() {
    return this.request<Wire.ApiKeyList>('/api/api-keys');
  }

  createApiKey(key: Wire.NewApiKey) {
    return this.#post<Wire.IssuedApiKey>('/api/api-keys', key);
  }

  rotateApiKey(id: Id, createdBy: string | null) {
    return this.#post<Wire.IssuedApiKey>(path`/api/api-keys/${id}/rotate`, { created_by: createdBy });
  }

  revokeApiKey(id: Id) {
    return this.request<{ key: Wire.ApiKey }>(path`/api/api-keys/${id}`, { method: 'DELETE' });
  }

  apiKeyRequests(id: Id) {
    return this.request<{ requests: Wire.ApiKeyRequest[] }>(path`/api/api-keys/${id}/requests`);
  }

  // Platform configuration

  platformConfig() {
    return this.request<Wire.PlatformConfigReply>('/api/platform/config', { auth: false });
  }

  /** The copy made for this business. The server records the version and the choice. */
  platformConfigFor(report: { applied_version?: number; choice?: PlatformChoice }) {
    return this.#post<Wire.PlatformConfigReply>('/api/platform/config', report);
  }

  platformVersion() {
    return this.request<{ version?: unknown }>('/api/platform/version', { auth: false });
  }

  // Online backups

  uploadBackup(copy: { file: string; file_name: string; sha256: string; meta: object }) {
    const { file, file_name, sha256 } = copy;
    const fields = { file_name, sha256, meta: JSON.stringify(copy.meta) };
    return this.#upload<{ backup: Wire.StoredBackup }>('/api/backups', file, file_name, fields);
  }

  listBackups() {
    return this.request<Wire.BackupList>('/api/backups');
  }

  downloadBackup(id: Id, target: string) {
    return this.#download(path`/api/backups/${id}`, target);
  }

  deleteBackup(id: Id) {
    return this.request<Json>(path`/api/backups/${id}`, { method: 'DELETE' });
  }

  // Mail, problem reports and the heartbeat

  /** Success means that the platform queued the mail, not that it arrived. */
  sendMail(mail: Wire.RelayedMail) {
    return this.#post('/api/mail/send', {
      to: mail.to,
      subject: mail.subject || 'Notification',
      text: mail.text,
      html: mail.html || undefined,
      unsubscribe_key: mail.unsubscribe_key || undefined,
      unsubscribe_label: (mail.unsubscribe_key && mail.unsubscribe_label?.slice(0, 120)) || undefined,
      locale: mail.locale || undefined,
      attachment: mail.attachment ?? undefined,
    });
  }

  sendCrashReport(report: SentReport) {
    return this.#post<{ reference?: string | null }>('/api/crash-reports', report);
  }

  heartbeat(report: HeartbeatReport) {
    return this.#post<HeartbeatReply>('/api/devices/heartbeat', report);
  }

  #post<Reply = Json>(to: string, body: object = {}): Promise<Reply> {
    return this.request<Reply>(to, { method: 'POST', body });
  }

  #withTicket<Reply = Json>(to: string, { uuid, poll_secret }: Wire.JoinTicket): Promise<Reply> {
    return this.request<Reply>(to, { method: 'POST', body: { uuid, poll_secret }, auth: false });
  }

  async #upload<Reply = Json>(
    to: string,
    file: string,
    fileName: string,
    fields: Record<string, string>,
  ): Promise<Reply> {
    const body = formOf(await openAsBlob(file), fileName, fields);
    const reply = await this.raw(to, { method: 'POST', body, timeoutMs: TRANSFER_TIMEOUT_MS });
    const value = parseJson(reply.bytes.toString() || '{}');
    if (value === undefined) throw noReply(false);
    return value as Reply;
  }

  async #download(from: string, target: string, init: RawOptions = {}): Promise<Wire.DownloadedFile> {
    const headers = await this.download(from, target, { ...init, timeoutMs: TRANSFER_TIMEOUT_MS });
    return { sha256: headers.get('x-backup-sha256')?.trim().toLowerCase() || null };
  }
}

/**
 * The same bytes that a `FormData` would send. `fetch` reads that whole into memory, however slowly the server takes it,
 * and throws where nobody can catch it when the call is dropped meanwhile.
 */
function formOf(file: Blob, fileName: string, fields: Record<string, string>): Blob {
  const boundary = randomUUID();
  const head = (name: string) => `--${boundary}\r\nContent-Disposition: form-data; name="${name}"`;
  const quoted = fileName.replace(/["\r\n]/g, encodeURIComponent);
  return new Blob(
    [
      `${head('file')}; filename="${quoted}"\r\nContent-Type: application/octet-stream\r\n\r\n`,
      file,
      ...Object.entries(fields).map(([name, value]) => `\r\n${head(name)}\r\n\r\n${value}`),
      `\r\n--${boundary}--\r\n`,
    ],
    { type: `multipart/form-data; boundary=${boundary}` },
  );
}
