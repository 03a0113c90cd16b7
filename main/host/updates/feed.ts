import { createHash } from 'node:crypto';
import { createReadStream, createWriteStream } from 'node:fs';
import { pipeline } from 'node:stream/promises';

const MANIFEST_TIMEOUT = 20_000;
const DOWNLOAD_TIMEOUT = 30 * 60_000;

export interface ReleaseFile {
  /** Absolute, or relative to the manifest. */
  url: string;
  /** In base64; empty when the manifest tells none. */
  sha512: string;
  size: number | null;
}

export interface ReleaseManifest {
  version: string | null;
  files: ReleaseFile[];
}

export async function fetchManifest(address: string): Promise<ReleaseManifest> {
  const answer = await fetch(address, { signal: AbortSignal.timeout(MANIFEST_TIMEOUT), cache: 'no-store' });
  if (!answer.ok) throw new Error(`The update feed answered ${answer.status}`);
  return parseManifest(await answer.text());
}

/** Reads the few lines that are needed of a manifest in YAML; the rest of it is for other programs. */
export function parseManifest(text: string): ReleaseManifest {
  const manifest: ReleaseManifest = { version: null, files: [] };
  let file: ReleaseFile | undefined;
  for (const line of text.split(/\r?\n/).map((raw) => raw.trimEnd())) {
    const version = /^version:\s*["']?([^"']+)["']?$/.exec(line)?.[1];
    const url = /^\s*-\s+url:\s*["']?([^"']+)["']?$/.exec(line)?.[1];
    if (version) manifest.version = version.trim();
    if (url) {
      file = { url, sha512: '', size: null };
      manifest.files.push(file);
    } else if (file && /^\s{2}/.test(line)) {
      file.sha512 = /^\s+sha512:\s*["']?([^"']+)["']?$/.exec(line)?.[1] ?? file.sha512;
      const size = /^\s+size:\s*(\d+)$/.exec(line)?.[1];
      if (size) file.size = Number(size);
    } else if (!/^\s*-/.test(line)) {
      file = undefined;
    }
  }
  return manifest;
}

/** The archive for this processor, else one that is for every processor. */
export function chooseFile(
  files: readonly ReleaseFile[],
  extension: string,
  architecture: string,
): ReleaseFile | undefined {
  const archives = files.filter(({ url }) => url.endsWith(extension));
  return (
    archives.find(({ url }) => url.includes(architecture)) ??
    archives.find(({ url }) => !/arm64|x64/.test(url))
  );
}

/** Writes what the address answers into a file, and tells the per cent received whenever it changes. */
export async function download(
  address: string,
  size: number | null,
  path: string,
  progress: (percent: number) => void,
): Promise<void> {
  const answer = await fetch(address, { signal: AbortSignal.timeout(DOWNLOAD_TIMEOUT) });
  if (!answer.ok || !answer.body) throw new Error(`The update download answered ${answer.status}`);
  const total = size ?? Number(answer.headers.get('content-length'));
  let received = 0;
  let told = 0;
  async function* count(chunks: AsyncIterable<Uint8Array>) {
    for await (const chunk of chunks) {
      received += chunk.length;
      const percent = total > 0 ? Math.min(99, Math.floor((received / total) * 100)) : 0;
      if (percent !== told) progress(percent);
      told = percent;
      yield chunk;
    }
  }
  await pipeline(count(answer.body), createWriteStream(path, { mode: 0o600 }));
}

export async function digestOf(path: string): Promise<string> {
  const digest = createHash('sha512');
  await pipeline(createReadStream(path), digest);
  return digest.digest('base64');
}
