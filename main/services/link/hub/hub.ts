/*
 * Serves linked tills over HTTP and WebSocket. Hello and pairing are open to strangers, while
 * calls, files and live connections must be signed with the key that pairing gave the till. A call
 * is checked for signature, age and repetition, then for version and run, and goes through the
 * finished requests, which either return an earlier outcome or have it carried out. The live
 * connections, keyed by the till's reference, carry events outwards and also decide whether a call
 * comes from a till that has fallen behind. Pairing, unlinking and stopping all close connections
 * through the same map.
 */
import { once } from 'node:events';
import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Duplex } from 'node:stream';
import { pipeline } from 'node:stream/promises';

import { isConfidentialUpload, uploadName } from '../../../../shared/uploadNames.ts';
import { addIds, readIds } from '../../../db/madeHere.ts';
import { within } from '../../../files.ts';
import type { AppContext } from '../../../host/context.ts';
import type { dispatch } from '../../../ipc/dispatch.ts';
import type { PlatformAdapter } from '../../../platform/platform.ts';
import { attachedPrinters } from '../../printing/printers.ts';
import { type HubIdentity, hubIdentity, readLan } from '../linkSettings.ts';
import {
  dependsOnFigures,
  isCompatible,
  LAN_PROTOCOL,
  type LanInvokeAnswer,
  type LanInvokeRequest,
  LOCAL_ONLY_EVENTS,
  notConnected,
  PRODUCT,
  refusal,
  versionMismatch,
} from '../protocol.ts';
import type { PairedTill, Pairing } from '../records.ts';
import {
  type FileChunks,
  nonce,
  sameText,
  seal,
  sealFile,
  signParts,
  unsealObject,
} from '../transport/crypto.ts';
import { isRecent, ReplayGuard } from '../transport/replayGuard.ts';
import { acceptWebSocket, refuseUpgrade } from '../transport/webSocket.ts';
import { fieldsOf, readText, textOr, textsIn } from '../transport/wire.ts';
import { addDevice, type Device, findDevice, listDevices, noteSeen, revokeDevice } from './devices.ts';
import { DoneRequests } from './doneRequests.ts';
import { createLimitedServer, sendJson } from './httpServer.ts';
import { LiveTill } from './liveTill.ts';
import { PairingWindow } from './pairingWindow.ts';
import { platformFor } from './platforms.ts';
import { TillRequests } from './tillRequests.ts';

/**
 * Pairing requests come from tills that have no key yet, so their body is kept far smaller than
 * that of a signed call.
 */
const MAX_PAIRING_BYTES = 8192;

export type HubOptions = {
  app: AppContext;
  dispatch: typeof dispatch;
  /** This computer's own adapter. */
  base: PlatformAdapter;
  /** A till paired, left, connected or disconnected, or the pairing code was used up. */
  onChange(): void;
};

/** The server of a main till: it pairs other tills, answers their requests and keeps a live connection to each. */
export class LanHub {
  readonly base: PlatformAdapter;
  #app: AppContext;
  #onChange: () => void;
  #identity: HubIdentity;
  #requests: TillRequests;
  #done: DoneRequests;
  #http = createLimitedServer();
  /**
   * New for each instance of the hub. A till learns it from the welcome or from an answer, and a
   * call that carries another one is not carried out.
   */
  #run = nonce();
  #replays = new ReplayGuard();
  #window: PairingWindow | null = null;
  /** By the till's reference. */
  #live = new Map<number, LiveTill>();
  /** What is too large for a message, by the till's reference and a name. */
  #offered = new Map<string, FileChunks>();

  constructor({ app, dispatch, base, onChange }: HubOptions) {
    this.#app = app;
    this.base = base;
    this.#onChange = onChange;
    // Read before the requests below are set up, because they take the secret from it.
    this.#identity = hubIdentity(app.db, base);
    this.#done = new DoneRequests(app);
    this.#requests = new TillRequests(app, dispatch, this.#identity.secret);
  }

  get id(): string {
    return this.#identity.id;
  }

  /** Answers the port that it listens on. */
  async start(port: number, host = '0.0.0.0'): Promise<number> {
    const { server } = this.#http;
    server.on('request', (request, response) => {
      this.#answer(request, response).catch((error) => {
        // A request that was broken off is not logged: a stranger could fill the log with them.
        if (request.socket.destroyed) return;
        this.#logFailure(error);
        // Once the headers are out, the status can no longer change. Breaking the connection is
        // then the only way to show the till that its answer is incomplete.
        if (response.headersSent) response.destroy();
        else sendJson(response, 500, { error: 'server_error' });
      });
    });
    server.on('upgrade', (request, socket, head) => {
      try {
        this.#openLiveConnection(request, socket, head);
      } catch (error) {
        // This handler runs synchronously inside the server's event, so an error that got past it
        // would be an uncaught exception of the whole app.
        this.#logFailure(error);
        socket.destroy();
      }
    });
    // While it waits, `once` rejects on an 'error' event, so a port that is already taken makes
    // `start` fail. The handler below is for errors after that.
    await once(server.listen(port, host), 'listening');
    server.on('error', (error) => this.#logFailure(error));
    // Differs from the port asked for when that was 0, which lets the system choose a free one.
    const bound = (server.address() as AddressInfo).port;
    this.base.log.info(`Main till listening for linked tills on port ${bound}`);
    return bound;
  }

  stop(): void {
    for (const ref of this.#live.keys()) this.#disconnect(ref);
    this.#http.close();
  }

  startPairing(): Pairing {
    // A new window takes the place of an open one, so proofs are from now on checked against the
    // new window alone.
    this.#window = new PairingWindow();
    return this.#window.pairing;
  }

  cancelPairing(): void {
    this.#window = null;
  }

  pairingOpen(): Pairing | null {
    return this.#openWindow()?.pairing ?? null;
  }

  devices(): PairedTill[] {
    return listDevices(this.#app.db).map((device) => ({ ...device, connected: this.#live.has(device.id) }));
  }

  unlink(ref: number): void {
    // Revoked before the connection is closed, so a till that reconnects at once is no longer
    // found among the paired ones.
    revokeDevice(this.#app.db, ref);
    this.#disconnect(ref);
    this.#onChange();
  }

  /** `cause` is the reference of the till whose request raised the event. */
  broadcast(channel: string, payload: unknown, cause?: number): void {
    if (LOCAL_ONLY_EVENTS.has(channel)) return;
    // Every connected till gets the event, also the one that caused it, and the last argument
    // tells that one apart.
    for (const [ref, till] of this.#live) till.sendEvent(channel, payload, ref === cause);
  }

  connectionFor(deviceId: string): LiveTill | undefined {
    return this.#live.values().find(({ device }) => device.device_id === deviceId);
  }

  /** While `work` runs, the till with this reference can fetch the file by the name that `work` gets. */
  async offer<T>(ref: number, file: FileChunks, work: (name: string) => Promise<T>): Promise<T> {
    // The reference in the map key means that only the till it was offered to can fetch the file.
    // The entry goes as soon as `work` settles, even by an error, so the till must ask for the
    // file before then.
    const name = nonce();
    this.#offered.set(`${ref}:${name}`, file);
    try {
      return await work(name);
    } finally {
      this.#offered.delete(`${ref}:${name}`);
    }
  }

  async #answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { path, query } = addressOf(request);
    // Nothing is authenticated at this point. Each handler that needs a paired till checks the
    // signature itself, so a new route has to do the same.
    switch (`${request.method} ${path}`) {
      case 'GET /lan/hello':
        return this.#hello(response);
      case 'POST /lan/pair':
        return this.#pair(request, response);
      case 'POST /lan/invoke':
        return this.#invoke(request, response);
      case 'GET /lan/asset':
        return this.#sendUpload(query, response);
      default:
        return sendJson(response, 404, { error: 'not_found' });
    }
  }

  #hello(response: ServerResponse): void {
    const window = this.#openWindow();
    sendJson(response, 200, {
      product: PRODUCT,
      protocol: LAN_PROTOCOL,
      hub_id: this.id,
      name: this.#name(),
      version: this.base.version,
      pairing: window !== null,
      hub_public: window?.publicKey ?? null,
      former_hubs: readIds(this.#app.db, 'device.former_main_tills'),
    });
  }

  async #pair(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const body = fieldsOf(await readText(request, MAX_PAIRING_BYTES));
    // Looked up only after the body has arrived, so a window that was cancelled or used up
    // meanwhile counts as closed.
    const window = this.#openWindow();
    if (!window) return sendJson(response, 409, { error: 'pairing_closed' });
    const [clientPublic, device_id, proof] = [body.client_public, body.device_id, body.proof].map((field) =>
      textOr(field),
    );
    if (!clientPublic || !device_id || !proof) return sendJson(response, 400, { error: 'bad_request' });

    const outcome = window.attempt(clientPublic, proof);
    if (outcome.kind === 'malformed') return sendJson(response, 400, { error: 'bad_request' });
    if (outcome.kind === 'wrong_code') {
      // This wrong attempt may have been the last one allowed. The window has then closed by
      // itself, and the listener has to hear of it.
      if (!window.isOpen) this.#onChange();
      return sendJson(response, 401, { error: 'wrong_code', attempts_left: outcome.attemptsLeft });
    }
    const { ref, name, replaced } = addDevice(this.#app.db, this.base, {
      device_id,
      name: textOr(body.device_name),
      version: textOr(body.app_version) || null,
      ip: clientIp(request),
      key: outcome.deviceKey,
    });
    // `addDevice` only revokes the former rows. Their live connections would otherwise stay open
    // under references that are no longer valid.
    for (const former of replaced) this.#disconnect(former);
    addIds(this.#app.db, 'device.former_linked_tills', textsIn(body.former_ids));
    this.base.log.info(`Linked a till: ${name}`);
    this.#onChange();
    sendJson(response, 200, {
      device_ref: ref,
      hub_id: this.id,
      hub_name: this.#name(),
      proof: outcome.hubProof,
    });
  }

  async #invoke(request: IncomingMessage, response: ServerResponse): Promise<void> {
    // A large upload takes its time from here on.
    const cameAt = performance.now();
    const refuse = (error: string, clock = {}) => sendJson(response, 401, { error, ...clock });
    const {
      'x-lan-device': ref,
      'x-lan-signature': signature,
      'content-length': length = '',
    } = request.headers;
    const key = this.#device(ref)?.key;
    if (!key) return refuse('not_linked');
    // References are easy to guess. Without this, anybody could make the main till hold 64 MiB for each connection.
    if (!sameText(textOr(signature), signParts(key, ['invoke', length]))) return refuse('bad_seal');

    const call = unsealObject<LanInvokeRequest>(key, await readText(request));
    // It may have been unlinked while its request was arriving.
    const device = this.#device(ref);
    if (!device) return refuse('not_linked');
    if (typeof call?.channel !== 'string') return refuse('bad_seal');
    // The time and the nonce together let each call through once. The device id is part of the
    // key, so tills that happen to pick the same nonce do not block each other.
    if (!this.#replays.check(call.at, `${device.id}:${call.nonce}`)) {
      const now = Date.now();
      // A till whose clock is off gets this computer's time, signed with its own key and tied to
      // its nonce, so it can tell that the time comes from its main till. A repeated nonce with a
      // recent time gets no clock, since the clock was not the reason.
      const clock = { now, sig: signParts(key, ['clock', call.nonce, now]) };
      return refuse('stale', isRecent(call.at) ? {} : clock);
    }

    const answer = await this.#execute(device, clientIp(request), call, cameAt);
    response.writeHead(200, { 'Content-Type': 'text/plain' }).end(seal(key, answer));
  }

  async #execute(
    device: Device,
    ip: string | null,
    call: LanInvokeRequest,
    cameAt: number,
  ): Promise<LanInvokeAnswer> {
    const { nonce, version } = call;
    if (!isCompatible(call, this.base.version)) {
      return { nonce, result: refusal(versionMismatch(version, this.base.version)) };
    }
    // The call is not carried out; the till only gets the current run. This comes before
    // `noteSeen` and before the finished requests, so such a call leaves no trace in either.
    if (call.run !== this.#run) return { nonce, run: this.#run };
    noteSeen(this.#app.db, device, ip, version);
    const till = this.#live.get(device.id);
    const platform = platformFor(this, device, till);
    // A till that was asleep takes its connection for open still, and shows the figures of before.
    const isBehind = call.heard !== undefined && (!till || till.isBehind(call.heard, cameAt));
    // Only called for a request that is new. A repeated write gets its first outcome from `once`,
    // even if the till is behind by now, whereas a new one that depends on figures is refused.
    const run = async (storeId?: () => void) =>
      isBehind && dependsOnFigures(call)
        ? { result: refusal(notConnected(this.#name())) }
        : this.#requests.run({ device, ip, platform }, call, storeId);
    return { nonce, ...(await this.#done.once(device.id, call, run)) };
  }

  async #sendUpload(query: URLSearchParams, response: ServerResponse): Promise<void> {
    const name = uploadName(query.get('name') ?? '');
    const at = Number(query.get('at'));
    // An unusable name, an old time and a wrong signature all end in the same 401. The signature
    // covers name and time, so neither can be changed afterwards.
    const device = name && isRecent(at) && this.#signer(query, ['asset', name, at]);
    if (!device) {
      return sendJson(response, 401, { error: 'not_linked' });
    }
    // A file offered to this till comes before one of the same name among the uploads.
    const bytes = this.#offered.get(`${device.id}:${name}`) ?? (await this.#openUpload(name));
    if (!bytes) return sendJson(response, 404, { error: 'not_found' });
    response.writeHead(200, { 'Content-Type': 'application/octet-stream', 'Cache-Control': 'no-store' });
    // A till of an older version asks for the plain file.
    const sealed = query.get('sealed') && sealFile(device.key, ['asset', name, at], bytes);
    // Rejects if either side breaks off. The headers are out by then, so the handler in `start`
    // destroys the response instead of sending a 500.
    await pipeline(sealed || bytes, response);
  }

  async #openUpload(name: string): Promise<FileChunks | undefined> {
    // A confidential upload is treated like a missing one, so the till gets a 404 and cannot tell
    // the difference.
    const file = isConfidentialUpload(name) ? undefined : within(this.base.paths.uploads, name);
    const found = file ? await stat(file).catch(() => undefined) : undefined;
    return file && found?.isFile() ? createReadStream(file) : undefined;
  }

  #openLiveConnection(request: IncomingMessage, socket: Duplex, head: Buffer): void {
    const { path, query } = addressOf(request);
    const at = Number(query.get('at'));
    const clientId = query.get('nonce') ?? '';
    // The signature comes first, so that only paired tills take up room in the replay guard.
    const device = path === '/lan/ws' && this.#signer(query, ['ws', at, clientId]);
    if (!device || !this.#replays.check(at, `ws:${device.id}:${clientId}`)) {
      refuseUpgrade(socket, '401 Unauthorized');
      return;
    }
    const connection = acceptWebSocket(request, socket, head);
    if (!connection) return;
    // Not yet in the live map: that waits for the till's hello. Both callbacks use `till`, so they
    // may run only after the constructor has returned.
    const till: LiveTill = new LiveTill(device, connection, clientId, {
      onHello: () => this.#welcome(till),
      onClose: () => {
        // A till that reconnects may have replaced this connection already. Its late close must
        // not remove the newer one.
        if (this.#live.get(device.id) !== till) return;
        this.#live.delete(device.id);
        this.#onChange();
      },
    });
  }

  #welcome(till: LiveTill): void {
    const { id, device_id } = till.device;
    // A second hello on the same connection changes nothing.
    if (this.#live.get(id) === till) return;
    // The till may have been unlinked between the handshake and its hello.
    if (!this.#device(String(id))) {
      till.close();
      return;
    }
    // Closes an older connection of the same till first, so there is one for each reference.
    this.#disconnect(id);
    this.#live.set(id, till);
    const has_printer = attachedPrinters(this.#app.db, device_id).length > 0;
    till.send({ t: 'welcome', hub_id: this.id, run: this.#run, has_printer });
    this.#onChange();
  }

  #disconnect(ref: number): void {
    const till = this.#live.get(ref);
    // Removed before it is closed, so that `onClose` finds another entry or none and stays silent.
    // Telling the listener is left to the caller.
    this.#live.delete(ref);
    till?.close();
  }

  /** The paired till that signed these parts of an address. */
  #signer(query: URLSearchParams, parts: (string | number)[]): Device | null {
    const device = this.#device(query.get('device'));
    // The parts must be in the same order as the till signed them. A missing signature is compared
    // as empty text.
    return device && sameText(query.get('sig') ?? '', signParts(device.key, parts)) ? device : null;
  }

  #device(ref: unknown): Device | null {
    // Read from the database every time, so a revoked till is turned away from its next request
    // on.
    return findDevice(this.#app.db, this.base, ref);
  }

  #openWindow(): PairingWindow | null {
    return this.#window?.isOpen ? this.#window : null;
  }

  #name(): string {
    // Read anew each time, so a changed name shows without a restart, unlike the identity, which
    // is kept from the constructor.
    return readLan(this.#app.db, this.base).name;
  }

  #logFailure(error: unknown): void {
    this.base.log.warn('A linked till’s request failed', error);
  }
}

function addressOf({ url = '' }: IncomingMessage): { path: string; query: URLSearchParams } {
  // A request carries only a path, hence the made-up base: '/lan/asset?name=a' gives the path
  // '/lan/asset' and the query 'name=a'. An address that cannot be parsed gives null, and the
  // empty path then matches no route.
  const parsed = URL.parse(url, 'http://till');
  return { path: parsed?.pathname ?? '', query: parsed?.searchParams ?? new URLSearchParams() };
}

function clientIp({ socket }: IncomingMessage): string | null {
  // A socket that takes both IP versions reports IPv4 addresses with this prefix. Without it, a
  // till is noted under one form only. Null once the socket no longer knows its peer.
  return socket.remoteAddress?.replace(/^::ffff:/, '') ?? null;
}
