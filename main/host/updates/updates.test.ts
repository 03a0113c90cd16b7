/*
 * Tests the update manager against a local HTTP server that plays the release feed. A test
 * publishes a manifest and a release into the served map, starts a manager with a settable clock
 * and installation, and compares the status that comes back. The list of asked paths shows whether
 * a release was fetched or reused. The last test hands text straight to the manifest reader.
 */
import { createHash } from 'node:crypto';
import { existsSync, mkdtempSync, rmSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import type { UpdateStatus } from '../../../shared/updates/updates.ts';
import { setPlatform } from '../../platform/platform.ts';
import { createTestPlatform } from '../../testing/platform.ts';
import { parseManifest } from './feed.ts';
import { UpdateManager } from './manager.ts';

/**
 * Noon is outside the quiet hours, which run from 20 to 6, and 20:01 is just inside. Both are
 * local times, as the manager reads local hours.
 */
const NOON = new Date(2026, 5, 1, 12);
const EVENING = new Date(2026, 5, 1, 20, 1);
const RELEASE = 'the next release';
const digest = (text: string) => createHash('sha512').update(text).digest('base64');
const manifest = (version: string, file: string, sha512: string) =>
  `version: ${version}\nfiles:\n  - url: ${file}\n    sha512: ${sha512}\n    size: ${RELEASE.length}\npath: ${file}\n`;

let folder: string;
let feed: Server;
let served: Map<string, string>;
let asked: string[];
let now: Date;

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'updates-'));
  served = new Map();
  asked = [];
  now = NOON;
  feed = createServer((request, answer) => {
    const body = served.get(request.url ?? '');
    asked.push(request.url ?? '');
    answer.writeHead(body === undefined ? 404 : 200).end(body);
  });
  // Port 0 lets the system pick a free port, which startManager reads back for the feed's address.
  await new Promise<void>((listening) => feed.listen(0, '127.0.0.1', listening));
});

afterEach(() => {
  feed.close();
  // Connections that fetch keeps alive would otherwise hold the server open.
  feed.closeAllConnections();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * A second call within one test acts as a restart: the folder with its downloads stays, while the
 * manager's memory starts afresh.
 */
async function startManager(replaceable = true, fits?: () => boolean) {
  setPlatform(createTestPlatform(folder, { isPackaged: true, version: '1.0.0' }));
  const seen: UpdateStatus[] = [];
  const updates = new UpdateManager({
    changed: (status) => seen.push(status),
    quit: () => {},
    fits,
    now: () => now,
    findInstallation: async () =>
      replaceable ? { folder: join(folder, 'installed'), archive: '.tar.gz' } : undefined,
  });
  // Plain HTTP is accepted here because the host is the local machine, and the slash at the end is
  // stripped.
  updates.setFeed(`http://127.0.0.1:${(feed.address() as AddressInfo).port}/`);
  await updates.init('stable');
  // Init started a five-minute loop; the tests call the checks themselves.
  updates.stop();
  return { updates, seen };
}

/**
 * The release is served under every platform's manifest name, so the tests don't depend on where
 * they run. Body and checksum can be set apart to make them disagree.
 */
function publish(version: string, { file = 'next.tar.gz', sha512 = digest(RELEASE), body = RELEASE } = {}) {
  for (const name of ['latest-linux.yml', 'latest-mac.yml', 'latest.yml']) {
    served.set(`/stable/${name}`, manifest(version, file, sha512));
  }
  served.set(`/stable/${file}`, body);
}

describe('an installed copy that can replace itself', () => {
  it('lets a new release wait for the evening, unless somebody asks for it', async () => {
    publish('1.1.0');
    const { updates } = await startManager();
    expect(await updates.check()).toMatchObject({ available: true, deferred: true, version: '1.1.0' });
    expect(asked).not.toContain('/stable/next.tar.gz');
    expect(await updates.downloadNow()).toMatchObject({ downloaded: true, deferred: false, progress: 100 });
  });

  it('downloads by itself in the evening, and finds the checked release again after a restart', async () => {
    publish('1.1.0');
    now = EVENING;
    expect(await (await startManager()).updates.check()).toMatchObject({ downloaded: true });
    now = NOON;
    // A new download would wait at noon, so this passes only because the file on disk still
    // matches the published checksum.
    expect(await (await startManager()).updates.check()).toMatchObject({ downloaded: true, deferred: false });
    expect(asked.filter((path) => path.endsWith('.gz'))).toHaveLength(1);
  });

  it('downloads what this till could not work in yet, and offers it once it can', async () => {
    publish('1.1.0');
    now = EVENING;
    let isMainTillUpdated = false;
    const { updates } = await startManager(true, () => isMainTillUpdated);
    expect(await updates.check()).toMatchObject({ available: false, downloaded: true });
    isMainTillUpdated = true;
    // The manager asks fits again at each check, so the kept file becomes available without
    // another download.
    expect(await updates.check()).toMatchObject({ available: true, downloaded: true });
  });

  // The damaged body is as long as the real one, 16 characters, so only the checksum can tell them
  // apart.
  it.each([
    ['was damaged on its way', { body: 'the next releasf' }],
    ['breaks off', { body: 'the next' }],
    ['has no published checksum', { sha512: '' }],
  ])('throws away a release that %s', async (_, fault) => {
    publish('1.1.0', fault);
    now = EVENING;
    const { updates } = await startManager();
    expect(await updates.check()).toMatchObject({
      available: true,
      downloaded: false,
      downloading: false,
      error: 'Could not check for updates right now',
    });
    // The digest is confirmed while the file still has its spare name, so a failed one never gets
    // the final name.
    expect(existsSync(join(folder, 'updates', 'next.tar.gz'))).toBe(false);
  });

  it('forgets a downloaded release that was withdrawn', async () => {
    publish('1.1.0');
    now = EVENING;
    const { updates } = await startManager();
    await updates.check();
    // The same version as the running one counts as nothing new, which makes the manager delete
    // the stored release.
    publish('1.0.0');
    expect(await updates.check()).toMatchObject({ available: false, downloaded: false });
  });

  it('downloads once, whatever the hour, when the cloud service keeps asking for a version', async () => {
    publish('1.1.0');
    const { updates } = await startManager();
    // The first call notes the version before it awaits anything, so the second returns at once.
    // The third names a version older than 1.0.0 and is ignored.
    await Promise.all([updates.requested('1.1.0'), updates.requested('1.1.0'), updates.requested('0.9.0')]);
    expect(updates.current()).toMatchObject({ pushed: true, downloaded: true });
    expect(asked.filter((path) => path.endsWith('.gz'))).toHaveLength(1);
  });

  it('offers the download page when the feed has no release for this computer', async () => {
    // A file that names another processor matches neither step of chooseFile: not this
    // architecture, and not one without a processor in its name.
    publish('1.1.0', { file: process.arch === 'x64' ? 'next-arm64.tar.gz' : 'next-x64.tar.gz' });
    const { updates } = await startManager();
    expect(await updates.check()).toMatchObject({ available: true, mode: 'manual', downloaded: false });
  });
});

it('only tells of a new release where it cannot replace itself', async () => {
  publish('1.1.0');
  // Without an installation the mode is manual, and the look at the feed ends before a file is
  // chosen, even for a requested version.
  const { updates } = await startManager(false);
  expect(await updates.requested('1.1.0')).toMatchObject({
    available: true,
    downloaded: false,
    mode: 'manual',
  });
});

it('stays on the feed that it has when another one could be changed on its way', async () => {
  publish('1.1.0');
  const { updates } = await startManager();
  // This address is neither HTTPS nor local, so setFeed keeps the old base and the next check
  // still finds 1.1.0.
  updates.setFeed('http://updates.example');
  expect(await updates.check()).toMatchObject({ version: '1.1.0' });
});

it('reads the version and the listed files of a manifest, and nothing else', () => {
  // The unindented path line closes the entry of b.zip, so the indented sha512 after it belongs to
  // no file and b.zip keeps its defaults. The quotes and the CRLF endings must not end up in the
  // values.
  const text = [
    "version: '2.0.1'",
    'files:',
    '  - url: "a-x64.zip"',
    '    sha512: abc==',
    '    size: 12',
    '  - url: b.zip',
    'path: a-x64.zip',
    '  sha512: other',
  ].join('\r\n');
  expect(parseManifest(text)).toEqual({
    version: '2.0.1',
    files: [
      { url: 'a-x64.zip', sha512: 'abc==', size: 12 },
      { url: 'b.zip', sha512: '', size: null },
    ],
  });
});
