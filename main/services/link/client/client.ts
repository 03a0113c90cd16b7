import { Agent } from 'node:http';

import { type MessageDescriptor, msg } from '../../../../shared/i18n/descriptor.ts';
import { english } from '../../../../shared/i18n/english.ts';
import { uploadName } from '../../../../shared/uploadNames.ts';
import { invalid } from '../../../errors.ts';
import { announcesChange } from '../../../ipc/announcements.ts';
import type { ReplyEnvelope } from '../../../ipc/dispatch.ts';
import { pick } from '../../../pick.ts';
import type { PlatformAdapter } from '../../../platform/platform.ts';
import { discoverHubs } from '../discovery.ts';
import {
  dependsOnFigures,
  LAN_PROTOCOL,
  LanError,
  type LanInvokeAnswer,
  type LanInvokeRequest,
  notConnected,
  refusal,
} from '../protocol.ts';
import type { LanLink, LinkedTillStatus, UnansweredRequest } from '../records.ts';
import { nonce, sameText, seal, signParts, unsealFile, unsealObject } from '../transport/crypto.ts';
import { fieldsOf, MAX_BODY_BYTES, textOr } from '../transport/wire.ts';
import { askHub, type HubAddress, NotReached, openAnswer } from './http.ts';
import { LiveConnection } from './liveConnection.ts';
import { type Asked, UnansweredRequests } from './unanswered.ts';

/** Long enough for a person at this till to answer a dialog that the main till asked it to show. */
const REQUEST_TIMEOUT_MS = 330_000;
const LONG_REQUEST_TIMEOUT_MS = 600_000;
const ASSET_SILENCE_MS = 15_000;
/**
 * Clocks drift apart in a shop without internet, and some computers miss the change to summer time. A till whose clock
 * is further off would suggest the wrong day for an expense or a report.
 */
const MOST_CLOCKS_DIFFER_MS = 90 * 60_000;
const MAX_ANSWER_BYTES = 256 * 1024 * 1024;
/** The main till gathers the news of other tills' writes for as long, so the windows may always be that far behind. */
const NEWS_LATE_MS = 2000;

export type ClientListeners = {
  /** The connection came up or went down. */
  onStatus(status: LinkedTillStatus): void;
  /** The main till no longer accepts the sign-in: it has expired, or the person was switched off. */
  onSessionEnded(): void;
  /** The main till began to refuse this till's version. */
  onOtherVersion(): void;
  /** The main till was found at another address than the saved one. */
  onMoved(to: HubAddress): void;
  /** These are the requests now whose answers got lost. */
  onUnanswered(unanswered: UnansweredRequest[]): void;
};

/** A linked till's side of the link: it carries requests to the main till, as the person who signed in here. */
export class LanClient {
  readonly link: LanLink;
  /** The main till knows of a printer that is attached to this till. */
  hasPrinter = false;
  /** The last answer said that the tills run different versions, so nobody can sign in. */
  incompatible = false;
  #key: Buffer;
  #local: PlatformAdapter;
  #listeners: ClientListeners;
  #discoveryPort: number;
  /** Where the main till last proved to be; `link` may name another address that is being tried. */
  #proven: HubAddress;
  #searching = false;
  #live: LiveConnection;
  // The time-out closes idle connections before the main till does, so that no request meets one that is closing.
  #agent = new Agent({ keepAlive: true, maxSockets: 48, timeout: 20_000 });
  /** In memory only: restarting this till signs its person out. */
  #token: string | null = null;
  #signOuts = 0;
  #unanswered: UnansweredRequests;
  #hubRun: string | null = null;
  /** How far the main till's clock is ahead of this one, once it has refused a request for that. */
  #clockAhead = 0;
  #connected = false;
  /** Since when this till hears nothing of what others change, by a clock that nobody sets. */
  #deafSince: number | null = null;
  #problem: MessageDescriptor | null = null;

  constructor(
    link: LanLink,
    key: Buffer,
    local: PlatformAdapter,
    listeners: ClientListeners,
    discoveryPort: number,
  ) {
    this.link = link;
    this.#unanswered = new UnansweredRequests(link.unanswered ?? [], listeners.onUnanswered);
    this.#proven = pick(link, ['address', 'port']);
    this.#discoveryPort = discoveryPort;
    this.#key = key;
    this.#local = local;
    this.#listeners = listeners;
    this.#live = new LiveConnection(link, key, local, {
      now: () => this.#mainTillsTime(),
      asset: (name) => this.asset(name),
      onUp: ({ run, has_printer }) => {
        this.#hubRun = run;
        this.hasPrinter = has_printer;
        this.#noteAddress();
        this.#markUp();
      },
      onDown: (problem) => {
        this.#markDown(problem);
        this.#search();
      },
    });
  }

  start(): void {
    this.#live.start();
  }

  stop(): void {
    this.#live.stop();
    this.#agent.destroy();
    this.#unanswered.loseAll();
  }

  status(): LinkedTillStatus {
    const { hub_name, address, port } = this.link;
    return {
      mode: 'client',
      connected: this.#connected,
      hub_name,
      address: `${address}:${port}`,
      problem: this.#problem,
    };
  }

  get signedIn(): boolean {
    return this.#token !== null;
  }

  /** Never throws. */
  async invoke(channel: string, payload: unknown): Promise<ReplyEnvelope> {
    const token = this.#token;
    // Before asking: the person must be signed out here also when the main till is away.
    if (channel === 'auth.logout') {
      this.#token = null;
      this.#signOuts++;
    }
    const signOuts = this.#signOuts;
    if (this.#mayShowOldFigures() && dependsOnFigures({ channel, payload })) {
      // Any answer opens the live connection again.
      const answer = await this.invoke('auth.session', null);
      return answer.ok ? refusal(notConnected(this.link.hub_name)) : answer;
    }

    const asked = { channel, payload: payload ?? null, token };
    const id = this.#unanswered.idFor(asked) ?? nonce();
    const unanswered = this.#unanswered.besides(id, asked);
    const send = () => this.#send({ ...asked, id, unanswered });
    this.#unanswered.sent(asked, id);
    let answer = await send();
    // Each of these tells what the next try needs to know, and nothing was done yet.
    if (answer.isStale) answer = await send();
    if ('run' in answer) {
      this.#hubRun = answer.run;
      answer = await send();
    }
    if ('run' in answer) return refusal(new LanError('lan_refused', msg('errors.lan.refused')));
    const refused = answer.result.ok ? null : answer.result.error;
    const hasLookedForThem = !refused || refused.key === 'errors.lan.last_was_saved';
    if (answer.isLost || refused?.code === 'lan_unreachable') this.#unanswered.lost(id);
    else this.#unanswered.forget(hasLookedForThem ? [id, ...unanswered] : [id]);
    if (answer.result.ok) this.#unanswered.done(asked);
    if (answer.result.ok && answer.repeated && this.#unanswered.mayBeAnother(asked)) {
      const title = english('errors.lan.already_saved');
      this.#local.broadcast('event.notification', { kind: 'lan', title, level: 'warning' });
    }

    // A late answer must neither undo a sign-out nor end a newer sign-in.
    if (answer.token && signOuts === this.#signOuts) this.#token = answer.token;
    if (answer.token === null && token !== null && token === this.#token) {
      this.#token = null;
      this.#listeners.onSessionEnded();
    }
    return answer.result;
  }

  /** A file of the main till: an upload, or what it has for this till to save. Throws unless it arrives whole. */
  async *asset(requested: string): AsyncGenerator<Buffer> {
    const name = uploadName(requested);
    const at = this.#mainTillsTime();
    const sig = signParts(this.#key, ['asset', name, at]);
    const device = String(this.link.device_ref);
    const query = new URLSearchParams({ device, name, at: String(at), sig, sealed: '1' });
    const answer = await openAnswer(this.link, {
      path: `/lan/asset?${query}`,
      silenceMs: ASSET_SILENCE_MS,
      agent: this.#agent,
    });
    if (answer.statusCode !== 200) {
      answer.destroy();
      throw new Error(`The main till sent no file (${answer.statusCode})`);
    }
    yield* unsealFile(this.#key, ['asset', name, at], answer);
  }

  async #send(
    asked: Asked & Pick<LanInvokeRequest, 'id' | 'unanswered'>,
  ): Promise<LanInvokeAnswer & { isLost?: boolean; isStale?: boolean }> {
    const request: LanInvokeRequest = {
      ...asked,
      at: this.#mainTillsTime(),
      nonce: nonce(),
      heard: this.#connected ? this.#live.heard : undefined,
      run: this.#hubRun,
      protocol: LAN_PROTOCOL,
      version: this.#local.version,
    };
    const failed = (error: LanError) => ({ nonce: request.nonce, result: refusal(error) });
    const name = this.link.hub_name;
    const body = seal(this.#key, request);
    if (body.length > MAX_BODY_BYTES) return failed(invalid(msg('errors.lan.too_large')));

    const isLong = asked.channel.startsWith('reports.') || asked.channel.includes('export');
    const response = await askHub(this.link, {
      path: '/lan/invoke',
      body,
      headers: {
        'Content-Type': 'text/plain',
        'Content-Length': body.length,
        'X-Lan-Device': this.link.device_ref,
        'X-Lan-Signature': signParts(this.#key, ['invoke', body.length]),
      },
      timeoutMs: isLong ? LONG_REQUEST_TIMEOUT_MS : REQUEST_TIMEOUT_MS,
      maxBytes: MAX_ANSWER_BYTES,
      agent: this.#agent,
    }).catch((failure: Error) => failure);

    if (response instanceof Error) {
      // Only a new connection marks the link as up again, and this one may be dead without knowing it.
      this.#live.drop();
      this.#markDown('unreachable');
      const isLost = !(response instanceof NotReached);
      const error =
        isLost && announcesChange(asked.channel, asked.payload)
          ? new LanError('lan_unanswered', msg('errors.lan.unanswered', { name }))
          : new LanError('lan_unreachable', msg('errors.lan.unreachable', { name }));
      return { ...failed(error), isLost };
    }
    if (response.status === 401) {
      const { error, now, sig } = fieldsOf(response.body);
      if (error === 'not_linked')
        return failed(new LanError('lan_unlinked', msg('errors.lan.unlinked', { name })));
      if (error !== 'stale') return failed(new LanError('lan_refused', msg('errors.lan.refused')));
      const isSigned = sameText(textOr(sig), signParts(this.#key, ['clock', request.nonce, Number(now)]));
      const isStale = isSigned && this.#followClock(Number(now));
      return { ...failed(new LanError('lan_refused', msg('errors.lan.clocks_differ', { name }))), isStale };
    }
    const answer = unsealObject<LanInvokeAnswer>(this.#key, response.body.toString());
    // The request itself, sent back, would unseal and carry the right nonce too.
    if (answer?.nonce !== request.nonce || 'channel' in answer) {
      return { ...failed(new LanError('lan_refused', msg('errors.lan.unreadable'))), isLost: true };
    }
    const refused = 'result' in answer && !answer.result.ok ? answer.result.error.code : null;
    const before = this.incompatible;
    this.incompatible = refused === 'lan_version_mismatch';
    if (this.incompatible && !before) this.#listeners.onOtherVersion();
    // The main till's news is stuck on its way here.
    if (refused === 'lan_unreachable') this.#live.drop();
    this.#live.connect();
    return answer;
  }

  /** Requests get through again before the news does, and what was typed by old figures could be booked twice. */
  #mayShowOldFigures(): boolean {
    return this.#deafSince !== null && performance.now() - this.#deafSince > NEWS_LATE_MS;
  }

  #mainTillsTime = () => Date.now() + this.#clockAhead;

  /** Whether the next request can be sent by the main till's clock. */
  #followClock(now: number): boolean {
    const ahead = now - Date.now();
    if (Math.abs(ahead) > MOST_CLOCKS_DIFFER_MS) return false;
    this.#clockAhead = ahead;
    return true;
  }

  /** A network may give the main till another address while it is away, and its port may be changed. */
  async #search(): Promise<void> {
    Object.assign(this.link, this.#proven);
    if (this.#searching) return;
    this.#searching = true;
    const hubs = await discoverHubs(undefined, this.#discoveryPort);
    this.#searching = false;
    const found = hubs.find(({ hub_id }) => hub_id === this.link.hub_id);
    const { address, port } = this.#proven;
    if (!found || this.#connected || (found.address === address && found.port === port)) return;
    Object.assign(this.link, pick(found, ['address', 'port']));
    this.#live.connect();
  }

  #noteAddress(): void {
    const { address, port } = this.link;
    if (address === this.#proven.address && port === this.#proven.port) return;
    this.#proven = { address, port };
    this.#listeners.onMoved(this.#proven);
  }

  #markUp(): void {
    this.#connected = true;
    this.#deafSince = null;
    this.#problem = null;
    this.#listeners.onStatus(this.status());
    this.#local.broadcast('event.dataChanged', { reason: 'lan_reconnected' });
  }

  #markDown(problem: 'unlinked' | 'unreachable'): void {
    const before = this.#problem?.key;
    this.#problem = msg(`errors.lan.${problem}`, { name: this.link.hub_name });
    // Idle connections to a main till that lost power would each fail one more request. Once no new connection opens
    // either, nobody answers the requests that wait.
    const { freeSockets, sockets } = this.#agent;
    const isCertain = problem === 'unreachable' && !this.#connected;
    const dead = isCertain ? [freeSockets, sockets] : [freeSockets];
    for (const socket of dead.flatMap((byHost) => Object.values(byHost).flat())) socket?.destroy();
    const changed = this.#connected || before !== this.#problem.key;
    if (this.#connected) this.#deafSince = performance.now();
    this.#connected = false;
    if (changed) this.#listeners.onStatus(this.status());
  }
}
