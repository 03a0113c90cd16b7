import { existsSync } from 'node:fs';
import { mkdir, rm } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { BUILD } from '../../../shared/build.ts';
import { NO_UPDATE, type UpdateStatus } from '../../../shared/updates/updates.ts';
import { compareVersions } from '../../../shared/updates/versions.ts';
import { tempPathFor, writeFileAtomicWith } from '../../files.ts';
import { Loop } from '../../platform/loops.ts';
import { platform } from '../../platform/platform.ts';
import { chooseFile, digestOf, download, fetchManifest, type ReleaseFile } from './feed.ts';
import { findInstallation, type Installation, replaceWhenEnded } from './installation.ts';

const TICK_MS = 5 * 60_000;
const CHECK_EVERY_MS = 4 * 60 * 60_000;

const MANIFESTS: Partial<Record<NodeJS.Platform, string>> = {
  darwin: 'latest-mac.yml',
  win32: 'latest.yml',
};

export interface UpdateSurroundings {
  changed(status: UpdateStatus): void;
  /** Ends the program the ordinary way. */
  quit(): void;
  /** Whether this copy could go on working in that version. One that couldn't yet is downloaded, but not offered. */
  fits?(version: string): boolean;
  now?(): Date;
  findInstallation?(): Promise<Installation | undefined>;
}

/**
 * Keeps an installed copy on the newest release of its channel. What is found waits for the evening, so that the
 * download never slows the shop's connection, unless a person or the cloud service asks for it.
 */
export class UpdateManager {
  #surroundings: UpdateSurroundings;
  #status: UpdateStatus = { ...NO_UPDATE };
  #clock = new Loop('The look for updates', () => this.#tick());
  #feedBase: string = BUILD.updateFeed;
  #installation: Installation | undefined;
  #staged: { version: string; path: string; sha512: string } | undefined;
  #lastCheck = 0;
  /** The download that is being started doesn't wait for the evening. */
  #atOnce = false;
  #pushedVersion: string | undefined;
  #looking: Promise<void> | undefined;

  constructor(surroundings: UpdateSurroundings) {
    this.#surroundings = surroundings;
  }

  current(): UpdateStatus {
    return this.#status;
  }

  async init(channel: UpdateStatus['channel']): Promise<void> {
    this.#status = { ...this.#status, channel };
    const { isPackaged, supports } = platform();
    if (!isPackaged || !supports('auto-update')) return;
    this.#installation = await (this.#surroundings.findInstallation ?? findInstallation)();
    this.#set({
      supported: true,
      mode: this.#installation ? 'replace' : 'manual',
      download_url: this.#downloadPage(),
    });
    this.#clock.start({ first: TICK_MS, every: TICK_MS });
  }

  stop(): void {
    this.#clock.stop();
  }

  async check(): Promise<UpdateStatus> {
    if (this.#status.supported && !this.#looking) {
      this.#lastCheck = this.#now().getTime();
      this.#set({ last_checked_at: this.#now().toISOString() });
      await this.#look('Update check failed', 'Could not check for updates right now');
    }
    return this.#status;
  }

  async downloadNow(): Promise<UpdateStatus> {
    const { supported, downloading, downloaded, mode } = this.#status;
    if (!supported || downloading || downloaded || mode !== 'replace') return this.#status;
    // A check that is already under way goes on to the download.
    this.#atOnce = true;
    this.#set({ deferred: false });
    await this.#look('Update download failed', 'The update could not be downloaded right now');
    this.#atOnce = false;
    return this.#status;
  }

  /** The cloud service names the version in every reply for as long as this copy is older. */
  async requested(wanted: string): Promise<UpdateStatus> {
    const version = wanted.trim();
    const newer = version !== '' && compareVersions(version, platform().version) > 0;
    if (!newer || version === this.#pushedVersion) return this.#status;
    this.#pushedVersion = version;
    platform().log.info(`Zorvaline asked for version ${version}: checking and downloading it now`);
    this.#set({ pushed: true });
    if (this.#status.downloaded || this.#status.downloading) return this.#status;
    return this.#status.deferred ? this.downloadNow() : this.check();
  }

  install(): UpdateStatus {
    const staged = this.#staged;
    if (this.#installation && staged) {
      this.#staged = undefined;
      this.#putIn(this.#installation, staged).catch((error) => {
        platform().log.error('The update could not be put in; offering the download instead', error);
        this.#set({
          mode: 'manual',
          downloaded: false,
          error: 'The update could not be installed. Download it instead.',
        });
      });
    }
    return this.#status;
  }

  /** The platform's configuration may name another feed than the build's. */
  setFeed(address: string | null | undefined): void {
    const base = address?.replace(/\/+$/, '') || BUILD.updateFeed;
    if (base === this.#feedBase) return;
    if (!isPrivate(base)) {
      platform().log.warn(`Updates are only read over a secure connection, not from ${base}`);
      return;
    }
    this.#feedBase = base;
    this.#status = { ...this.#status, download_url: this.#downloadPage() };
    platform().log.info(`Updates now come from ${this.#feed()}`);
  }

  setChannel(channel: UpdateStatus['channel']): void {
    if (channel === this.#status.channel) return;
    this.#status = { ...this.#status, channel };
    void this.check();
  }

  #tick(): unknown {
    if (this.#status.deferred && this.#shallDownload()) return this.downloadNow();
    if (this.#now().getTime() - this.#lastCheck >= CHECK_EVERY_MS) return this.check();
    return undefined;
  }

  /** One look at the feed at a time; whoever comes meanwhile waits for the same one. */
  #look(failure: string, message: string): Promise<void> {
    this.#looking ??= this.#readFeed()
      .catch((error) => {
        platform().log.warn(failure, error);
        this.#set({ checking: false, downloading: false, error: message });
      })
      .finally(() => {
        this.#looking = undefined;
      });
    return this.#looking;
  }

  async #readFeed(): Promise<void> {
    this.#set({ checking: true, error: null });
    const address = `${this.#feed()}/${MANIFESTS[process.platform] ?? 'latest-linux.yml'}`;
    const { version, files } = await fetchManifest(address);
    if (!version || compareVersions(version, platform().version) <= 0) {
      // A release that was withdrawn doesn't go in either, and one that runs by now needs no archive.
      await this.#forgetRelease();
      this.#set({ checking: false, available: false, deferred: false, downloaded: false });
      return;
    }
    const found = { checking: false, available: this.#surroundings.fits?.(version) ?? true, version };
    if (this.#status.mode !== 'replace' || !this.#installation) {
      this.#set(found);
      return;
    }
    const file = chooseFile(files, this.#installation.archive, process.arch);
    if (!file) {
      this.#set({ ...found, deferred: false, downloaded: false, mode: 'manual' });
      return;
    }
    const path = join(this.#folder(), basename(new URL(file.url, address).pathname));
    const kept = existsSync(path) && (await digestOf(path)) === file.sha512;
    if (!kept && !this.#shallDownload()) {
      this.#set({ ...found, deferred: true, downloaded: false });
      return;
    }
    if (!kept) {
      this.#set({ ...found, deferred: false, downloaded: false, downloading: true, progress: 0 });
      await this.#fetch(file, new URL(file.url, address).href, path);
      platform().log.info(`Update ${version} downloaded and checked`);
    }
    this.#staged = { version, path, sha512: file.sha512 };
    this.#set({ ...found, deferred: false, downloading: false, progress: 100, downloaded: true });
  }

  /** The file only takes its name once it is checked; earlier releases make room for it. */
  async #fetch(file: ReleaseFile, address: string, path: string): Promise<void> {
    await this.#forgetRelease();
    await mkdir(this.#folder(), { recursive: true, mode: 0o700 });
    const spare = tempPathFor(path);
    await writeFileAtomicWith(spare, path, async () => {
      await download(address, file.size, spare, (progress) => this.#set({ progress }));
      await confirmDigest(spare, file.sha512);
    });
  }

  async #forgetRelease(): Promise<void> {
    this.#staged = undefined;
    await rm(this.#folder(), { recursive: true, force: true });
  }

  /** Days may lie between the download and this, so the file is checked once more. */
  async #putIn(installation: Installation, staged: { path: string; sha512: string }): Promise<void> {
    await confirmDigest(staged.path, staged.sha512);
    await replaceWhenEnded(installation, staged.path);
    this.#surroundings.quit();
  }

  #shallDownload(): boolean {
    return this.#atOnce || this.#pushedVersion !== undefined || inQuietHours(this.#now());
  }

  #now(): Date {
    return this.#surroundings.now?.() ?? new Date();
  }

  #folder(): string {
    return join(platform().paths.userData, 'updates');
  }

  #feed(): string {
    return `${this.#feedBase}/${this.#status.channel}`;
  }

  #downloadPage(): string {
    return this.#feedBase === BUILD.updateFeed
      ? BUILD.downloadPage
      : `${new URL(this.#feedBase).origin}/download`;
  }

  #set(patch: Partial<UpdateStatus>): void {
    this.#status = { ...this.#status, ...patch };
    this.#surroundings.changed(this.#status);
  }
}

async function confirmDigest(path: string, sha512: string): Promise<void> {
  if ((await digestOf(path)) !== sha512) {
    throw new Error('The downloaded update did not match its published checksum');
  }
}

/** By the computer's own clock: a shop that is open late can still wait. */
function inQuietHours(now: Date): boolean {
  return now.getHours() >= 20 || now.getHours() < 6;
}

/** The checksum is only worth something when nobody on the way could change it together with the file. */
function isPrivate(address: string): boolean {
  if (!URL.canParse(address)) return false;
  const { protocol, hostname } = new URL(address);
  return protocol === 'https:' || ['127.0.0.1', 'localhost', '[::1]'].includes(hostname);
}
