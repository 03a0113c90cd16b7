import { mkdirSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';

import { type MessageDescriptor, msg } from '../../../shared/i18n/descriptor.ts';
import type { UpdateChannel } from '../../../shared/settings/device.ts';
import { tempPathFor, within, writeFileAtomicWith } from '../../files.ts';
import type { AppContext } from '../../host/context.ts';
import type { Channel } from '../../ipc/contract.ts';
import type { dispatch, ReplyEnvelope } from '../../ipc/dispatch.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { type PlatformAdapter, runWithPlatform } from '../../platform/platform.ts';
import type { BootstrapPayload } from '../app/records.ts';
import { claimPrinters } from '../printing/printers.ts';
import { shareComputerNames } from '../settings/computerNames.ts';
import { type ClientListeners, LanClient } from './client/client.ts';
import { linkToHub } from './client/linkToHub.ts';
import { answerDiscovery, DISCOVERY_PORT, discoverHubs, networkAddresses } from './discovery.ts';
import { listDevices } from './hub/devices.ts';
import { LanHub } from './hub/hub.ts';
import { wrapForHub } from './hub/platforms.ts';
import {
  type LanSettings,
  LONGEST_TILL_NAME,
  readLan,
  sealKey,
  unsealKey,
  writeLan,
} from './linkSettings.ts';
import { isCompatible, LAN_PROTOCOL, LanError, runsLocally, SESSION_CHANNELS } from './protocol.ts';
import type { FoundHub, LanLink, LanMode, LanOverview, LanStatus, Pairing } from './records.ts';

const CHANGES_SESSION: ReadonlySet<string> = new Set<Channel>(['auth.logout', 'session.training']);

/** Starts what this till's mode needs, and decides where each request of its windows is answered. */
export class LanManager {
  /** This computer's adapter, which also reaches the linked tills while it is their main till. */
  readonly platform: PlatformAdapter;
  /** On a linked till: the business as the main till last described it. This till's own database is not in use. */
  mainTill: Pick<BootstrapPayload, 'settings' | 'modules'> | null = null;
  #app: AppContext;
  #dispatch: typeof dispatch;
  #base: PlatformAdapter;
  #discoveryPort: number;
  #running: LanMode = 'standalone';
  #hub: LanHub | null = null;
  #hubError: MessageDescriptor | null = null;
  #discovery: { close(): void } | null = null;
  #client: LanClient | null = null;
  #modeChanges: Promise<unknown> = Promise.resolve();

  constructor(
    app: AppContext,
    dispatcher: typeof dispatch,
    base: PlatformAdapter,
    discoveryPort = DISCOVERY_PORT,
  ) {
    this.#app = app;
    this.#dispatch = dispatcher;
    this.#base = base;
    this.#discoveryPort = discoveryPort;
    this.platform = wrapForHub(base, () => this.#hub);
  }

  /** Null unless this till runs as a linked till. */
  get client(): LanClient | null {
    return this.#client;
  }

  /** Where this till gets its updates: a linked till where its main till does. */
  get updateChannel(): UpdateChannel {
    return (this.#client && this.#settings().link?.update_channel) || this.#app.settings().update_channel;
  }

  /** A linked till that is updated before its main till could not sell until that is updated too. */
  fitsMainTill(version: string): boolean {
    const client = this.#client;
    return (
      !client || client.incompatible || isCompatible({ protocol: LAN_PROTOCOL, version }, this.#base.version)
    );
  }

  async start(): Promise<void> {
    const { mode, link } = this.#settings();
    if (mode === 'client' && link) this.#startClient(link);
    if (mode === 'server') {
      this.#running = mode;
      await this.#startHub();
    }
    this.#shareNames();
  }

  stop(): void {
    this.#client?.stop();
    this.#stopHub();
  }

  /** Answers a request of this till's windows. */
  async route(channel: string, payload: unknown): Promise<ReplyEnvelope> {
    const result = await this.#answer(channel, payload);
    // The windows share one session, and the others have to follow.
    if (result.ok && (SESSION_CHANNELS.has(channel) || CHANGES_SESSION.has(channel))) {
      this.#base.broadcast('event.sessionExpired', {});
    }
    return result;
  }

  async #answer(channel: string, payload: unknown): Promise<ReplyEnvelope> {
    const client = this.#client;
    if (!client || runsLocally(channel)) return this.#dispatchHere(channel, payload);
    if (channel === 'auth.logout') this.#app.setSession(null);
    const result = await client.invoke(channel, payload);
    // The token is gone whether or not the main till heard of it, and the screen must not stay open.
    if (channel === 'auth.logout' && !result.ok) return { ok: true, data: { ok: true } };
    return result.ok && isBootstrap(result.data)
      ? { ...result, data: await this.#adopt(client, result.data) }
      : result;
  }

  /** Brings an upload of the main till into this till's uploads folder. */
  async fetchUpload(name: string): Promise<boolean> {
    const { uploads } = this.#base.paths;
    const file = within(uploads, name);
    const client = this.#client;
    if (!file || !client) return false;
    const unfinished = tempPathFor(file);
    try {
      mkdirSync(uploads, { recursive: true });
      await writeFileAtomicWith(unfinished, file, () =>
        writeFile(unfinished, client.asset(name), { mode: 0o600 }),
      );
      return true;
    } catch (error) {
      this.#base.log.warn(`The upload ${name} did not arrive from the main till`, error);
      return false;
    }
  }

  status(): LanStatus {
    if (this.#client) return this.#client.status();
    if (this.#running !== 'server') return { mode: 'standalone', connected: false };
    const devices = this.#hub?.devices() ?? [];
    return {
      mode: 'server',
      connected: this.#hub !== null,
      devices: devices.length,
      connected_devices: devices.filter(({ connected }) => connected).length,
      problem: this.#hubError,
    };
  }

  overview(): LanOverview {
    const { mode, name, port, link } = this.#settings();
    return {
      mode,
      name,
      port,
      status: this.status(),
      addresses: this.#hub ? networkAddresses().map(({ address }) => address) : [],
      devices: this.#hub?.devices() ?? [],
      pairing: this.#hub?.pairingOpen() ?? null,
      link: link && {
        address: link.address,
        port: link.port,
        hub_name: link.hub_name,
        linked_at: link.linked_at,
      },
      restart_required:
        mode !== this.#running || (mode === 'client' && link?.linked_at !== this.#client?.link.linked_at),
      unsynced: this.#unsynced(),
    };
  }

  /** Takes effect at once, but on a linked till only after a restart. */
  setMode(change: ChannelData<'lan.setMode'>): Promise<LanOverview> {
    // One after the other, or a double click would start two hubs on one port.
    const changed = this.#modeChanges.then(() => this.#changeMode(change));
    this.#modeChanges = changed.catch(() => {});
    return changed;
  }

  startPairing(): Pairing {
    if (!this.#hub) throw new LanError('lan_not_server', msg('errors.lan.not_server'));
    const pairing = this.#hub.startPairing();
    this.#announce();
    return pairing;
  }

  cancelPairing(): LanOverview {
    this.#hub?.cancelPairing();
    return this.overview();
  }

  unlinkDevice(id: number): LanOverview {
    this.#hub?.unlink(id);
    return this.overview();
  }

  discover(): Promise<FoundHub[]> {
    // A main till that is about to be linked must not be offered itself.
    return discoverHubs(undefined, this.#discoveryPort).then((found) =>
      found.filter(({ hub_id }) => hub_id !== this.#hub?.id),
    );
  }

  /** Takes effect at the next start. */
  async link({ address, port, code, force }: ChannelData<'lan.link'>): Promise<LanOverview> {
    const base = this.#base;
    if (this.#running === 'server' && listDevices(this.#app.db).length > 0) {
      throw new LanError('lan_is_server', msg('errors.lan.is_server'));
    }
    const count = this.#unsynced();
    if (count > 0 && !force) throw new LanError('lan_unsynced', msg('errors.lan.unsynced', { count }));
    const till = { deviceId: base.deviceId(), deviceName: this.#settings().name, version: base.version };
    const { link, key } = await linkToHub({ address, port, code, ...till });
    writeLan(this.#app.db, { mode: 'client', link: { ...link, key: sealKey(base, key) } });
    this.#stopHub();
    return this.overview();
  }

  /** A running client goes on until the restart. */
  unlink(): LanOverview {
    // On a main till this would save a mode that is not the running one, for no link.
    if (this.#settings().mode === 'client') writeLan(this.#app.db, { mode: 'standalone', link: null });
    return this.overview();
  }

  async #changeMode({ mode, name, port }: ChannelData<'lan.setMode'>): Promise<LanOverview> {
    const before = this.#settings();
    writeLan(this.#app.db, {
      mode,
      link: null,
      ...(name !== undefined && { name: name.trim().slice(0, LONGEST_TILL_NAME) }),
      ...(port !== undefined && { port }),
    });
    if (!this.#client) {
      this.#running = mode;
      if (mode !== 'server' || this.#settings().port !== before.port) this.#stopHub();
      if (mode === 'server' && !this.#hub) await this.#startHub();
    }
    this.#announce();
    return this.overview();
  }

  #startClient({ key, ...link }: NonNullable<LanSettings['link']>): void {
    try {
      const listeners: ClientListeners = {
        onStatus: () => this.#announce(),
        onSessionEnded: () => {
          this.#app.setSession(null);
          this.#base.broadcast('event.sessionExpired', {});
        },
        onOtherVersion: () => void this.#app.updates.check(),
        onMoved: (to) => this.#updateLink(link, to),
        onUnanswered: (unanswered) => {
          try {
            this.#updateLink(link, { unanswered });
          } catch (error) {
            // What the main till has answered stays done, whether or not this till's disk is full.
            this.#base.log.warn('Could not store which answers of the main till got lost', error);
          }
        },
      };
      const unsealed = unsealKey(this.#base, key);
      this.#client = new LanClient(link, unsealed, this.#base, listeners, this.#discoveryPort);
    } catch (error) {
      this.#base.log.error('The link to the main till could not be read', error);
      return;
    }
    this.#running = 'client';
    this.#client.start();
  }

  async #startHub(): Promise<void> {
    const [app, base] = [this.#app, this.#base];
    const { port, name } = this.#settings();
    let hub: LanHub;
    try {
      hub = new LanHub({ app, dispatch: this.#dispatch, base, onChange: () => this.#announce() });
      await hub.start(port);
    } catch (error) {
      const { code, message } = error as NodeJS.ErrnoException;
      this.#hubError =
        code === 'EADDRINUSE'
          ? msg('errors.lan.port_in_use', { port: String(port) })
          : msg('errors.lan.cannot_listen', { reason: message });
      return base.log.error(`Could not listen for linked tills on port ${port}`, error);
    }
    this.#hub = hub;
    this.#hubError = null;
    this.#discovery = answerDiscovery(
      () => ({ hub_id: hub.id, name: this.#settings().name, port, version: base.version }),
      this.#discoveryPort,
    );
    claimPrinters(
      runWithPlatform(base, () => app.serviceContext()),
      name,
    );
  }

  #stopHub(): void {
    this.#hub?.stop();
    this.#discovery?.close();
    this.#hub = this.#discovery = null;
  }

  /** Keeps this till in step with the main till's bootstrap, and lays this computer's own facts over it. */
  async #adopt(client: LanClient, main: BootstrapPayload): Promise<BootstrapPayload> {
    this.mainTill = main;
    const { update_channel } = main.settings;
    if (update_channel !== this.updateChannel) {
      this.#updateLink(client.link, { update_channel });
      this.#app.updates.setChannel(update_channel);
    }
    // The channels that this till answers itself go by this session. A late answer must not bring one back.
    if (main.session && client.signedIn) this.#app.setSession(main.session);
    const here = await this.#dispatchHere('app.bootstrap', null);
    const { version, platform, device_id, update, is_packaged } =
      here.ok && isBootstrap(here.data) ? here.data : main;
    // Before the link, and after it, an id means another record too.
    const restored_at = `${client.link.hub_id} ${main.restored_at}`;
    return { ...main, version, platform, device_id, update, is_packaged, restored_at, lan: client.status() };
  }

  #updateLink({ linked_at }: LanLink, fields: Partial<LanLink>): void {
    const { link } = this.#settings();
    // It may name another main till by now, for the next start.
    if (link?.linked_at === linked_at) writeLan(this.#app.db, { link: { ...link, ...fields } });
  }

  #dispatchHere(channel: string, payload: unknown): Promise<ReplyEnvelope> {
    return runWithPlatform(this.platform, () => this.#dispatch(this.#app, channel, payload));
  }

  #unsynced(): number {
    const { db, cloud } = this.#app;
    if (!this.#app.settings().sync.enabled || !cloud.endpoints().syncUrl) return 0;
    return db
      .prepare<{ count: number }>(
        `SELECT COUNT(*) AS count FROM sync_queue WHERE status IN ('pending', 'syncing', 'failed', 'conflict')`,
      )
      .get()!.count;
  }

  #announce(): void {
    this.#base.broadcast('event.lanStatus', this.status());
    this.#shareNames();
  }

  /** Other computers of the business know this one and the tills linked to it only by their ids. */
  #shareNames(): void {
    const app = this.#app;
    if (this.#client || !app.settings().onboarded) return;
    const linked = listDevices(app.db).map(({ device_id, name }) => [device_id, name]);
    const names = Object.fromEntries([[this.#base.deviceId(), this.#settings().name], ...linked]);
    runWithPlatform(this.#base, () => shareComputerNames(app.serviceContext(), names));
  }

  #settings(): LanSettings {
    return readLan(this.#app.db, this.#base);
  }
}

function isBootstrap(data: unknown): data is BootstrapPayload {
  return typeof data === 'object' && data !== null && 'onboarded' in data && 'is_packaged' in data;
}
