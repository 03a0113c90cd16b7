import { rmSync } from 'node:fs';
import { join } from 'node:path';

import { now } from '../../../db/time.ts';
import type { AppContext } from '../../../host/context.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import type { PlatformAdapter } from '../../../platform/platform.ts';
import { readSealedFile, writeSealedFile } from '../../../platform/sealedFile.ts';
import { fileStamp } from '../../backups/backups.ts';
import type { ApiClient } from '../../cloud/apiClient.ts';
import { hasStatus, noReply, rethrowAsRefusal } from '../../cloud/apiError.ts';
import type { JoinProgress, JoinTicket } from '../../cloud/wire.ts';
import { assertNotSetUp, startOnCopy } from '../../restore/newComputer.ts';
import type { JoinState } from '../records.ts';
import { receiveCopy } from '../transfer.ts';
import { newKeyPair, sharedSecret } from './sealing.ts';

const ASK_FILE = 'join.dat';
export const JOIN_TIMEOUT_MS = 20_000;
const NONE: JoinState = { state: 'none' };

/** The request in progress. It is kept in a sealed file, so that it survives a restart. */
type JoinAsk = JoinTicket & {
  private_key: string;
  server_url: string;
  business_name: string;
  org_code: string;
  user_name: string;
  asked_at: string;
};

/** `app.join`: a new computer asks a business's tills for a copy of their database, and starts on it. */
export class BusinessJoin {
  #app: AppContext;
  #checking: Promise<JoinState> | null = null;

  constructor(app: AppContext) {
    this.#app = app;
  }

  get #host(): PlatformAdapter {
    return this.#app.cloud.host;
  }

  async start({ org_code, username, password }: ChannelData<'license.joinBusiness'>): Promise<JoinState> {
    assertNotSetUp(this.#app);
    const host = this.#host;
    const server_url = this.#app.cloud.endpoints().cloudUrl;
    const { private_key, public_key } = newKeyPair();
    const reply = await this.#client(server_url)
      .joinStart({
        device_id: host.deviceId(),
        device_name: host.deviceName(),
        app_version: host.version,
        os: `${process.platform} ${process.arch}`,
        org_code: org_code.replace(/\D/g, ''),
        username: username.trim(),
        password,
        public_key,
      })
      .catch(rethrowAsRefusal);
    if (!reply?.join) rethrowAsRefusal(noReply(false));

    const { business_name, tills_online } = reply;
    const { uuid, poll_secret, user_name, expires_at } = reply.join;
    const names = { business_name, user_name };
    const ask = {
      uuid,
      poll_secret,
      private_key,
      server_url,
      ...names,
      org_code: reply.org_code,
      asked_at: now(),
    };
    writeSealedFile(host, ASK_FILE, ask satisfies JoinAsk);
    host.log.info(`Asked to join ${business_name}; waiting for one of its tills`);
    return { state: 'waiting', ...names, tills_online, expires_at };
  }

  /**
   * Asks how the request stands. Once the copy is ready it takes the place of the database and the program restarts.
   * Polls that overlap share one check, so that this happens only once.
   */
  status(): Promise<JoinState> {
    this.#checking ??= this.#check().finally(() => {
      this.#checking = null;
    });
    return this.#checking;
  }

  async cancel(): Promise<JoinState> {
    const ask = this.#read();
    this.#deleteAsk();
    if (ask) await this.#client(ask.server_url).joinCancel(ask).catch(ignore);
    return NONE;
  }

  async #check(): Promise<JoinState> {
    const ask = this.#app.settings().onboarded ? undefined : this.#read();
    if (!ask) return NONE;
    const names = { business_name: ask.business_name, user_name: ask.user_name };
    let progress: JoinProgress | null = null;
    try {
      progress = await this.#client(ask.server_url).joinStatus(ask);
      if (!progress?.join) throw noReply(false);
    } catch (error) {
      if (hasStatus(error, 0))
        return { state: 'waiting', ...names, tills_online: null, expires_at: null, offline: true };
      if (!hasStatus(error, 404)) rethrowAsRefusal(error);
    }
    if (this.#isWithdrawn(ask)) return this.#check();

    const { status, expires_at, message = null, answered_by = null } = progress?.join ?? {};
    if (status === 'waiting')
      return { state: 'waiting', ...names, tills_online: progress?.tills_online, expires_at };
    if (status === 'ready' && progress?.copy) {
      const joined = await this.#takeCopy(ask, progress, progress.copy.sender_public_key);
      return joined ? { state: 'ready', ...names, answered_by } : this.#check();
    }
    this.#deleteAsk();
    return { state: status === 'refused' ? 'refused' : 'expired', ...names, message, answered_by };
  }

  /** False when the request was withdrawn during the download. A failure keeps it, so the next check tries again. */
  async #takeCopy(ask: JoinAsk, progress: JoinProgress, senderKey: string): Promise<boolean> {
    const host = this.#host;
    const client = this.#client(ask.server_url);
    const { path } = await receiveCopy(
      host,
      (file) => client.joinFile(ask, file).catch(rethrowAsRefusal),
      { secrets: [sharedSecret(ask.private_key, senderKey)] },
      join(host.paths.backups, `zorvaline-joined-${fileStamp(now())}.sqlite`),
    );
    if (this.#isWithdrawn(ask)) {
      rmSync(path, { force: true });
      return false;
    }
    const { business_name, org_code, server_url: service_url } = ask;
    const { cloud } = this.#app;
    cloud.saveAccount({ ...cloud.account(), business_name, org_code, ...progress.credentials, service_url });
    this.#deleteAsk();
    await client.joinDone(ask).catch(ignore);
    host.log.info(`Joined ${business_name}: books sent by ${progress.join.answered_by || 'a till'}`);
    // What waits to be sent there, that computer sends itself.
    await startOnCopy(this.#app, path, { isForeign: true, keepUnsent: false });
    return true;
  }

  /** While a call was under way, the person may have cancelled, asked anew or set the computer up by hand. */
  #isWithdrawn({ uuid }: JoinAsk): boolean {
    return this.#read()?.uuid !== uuid || this.#app.settings().onboarded;
  }

  #read(): JoinAsk | undefined {
    try {
      return readSealedFile<JoinAsk>(this.#host, ASK_FILE);
    } catch {
      this.#host.log.warn('The ask to join a business could not be read');
      return undefined;
    }
  }

  #deleteAsk(): void {
    rmSync(join(this.#host.paths.userData, ASK_FILE), { force: true });
  }

  #client(url: string): ApiClient {
    return this.#app.cloud.client(url, { token: null, timeoutMs: JOIN_TIMEOUT_MS });
  }
}

/** The service drops a request by itself when it hears no more of it. */
function ignore(): void {}
