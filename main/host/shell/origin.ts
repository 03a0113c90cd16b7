import { open, readFile } from 'node:fs/promises';
import { extname } from 'node:path';
import type { Protocol } from 'devtools-protocol';
import { DOCUMENT_FONTS_FILE } from '../../../shared/printing/fallbackFonts.ts';
import { isConfidentialUpload } from '../../../shared/uploadNames.ts';
import { within } from '../../files.ts';
import { DIALOG_DOCUMENT } from './dialogPage.ts';
import type { Connection } from './protocol.ts';

/**
 * Where the program's own pages live. Names under "localhost" never leave the computer, and no server stands
 * behind this one: every request is answered here.
 */
export const ORIGIN = 'https://zorvaline.localhost';

export interface OriginOptions {
  /** The built pages. */
  pages: string;
  /** The folder of stored uploads at the moment of the request. */
  uploads(): string;
  /** Brings an upload that isn't on this computer into the folder, and tells whether it did. */
  fetchUpload?(name: string): Promise<boolean>;
}

export const DIALOG_ADDRESS = '/dialog';

const CONTENT_SECURITY_POLICY = [
  "default-src 'self'",
  "script-src 'self'",
  "style-src 'self' 'unsafe-inline'",
  "img-src 'self' data: blob:",
  "font-src 'self' data:",
  "connect-src 'self' https:",
  "media-src 'self' data: blob:",
  "object-src 'none'",
  "frame-src 'none'",
  "base-uri 'self'",
  "form-action 'none'",
].join('; ');

/** A browser's pipe carries at most 100 MB at once, and a video player is content with a piece. */
const PIECE = 4 * 1024 * 1024;

const TYPES: Record<string, string> = {
  '.avif': 'image/avif',
  '.bmp': 'image/bmp',
  '.css': 'text/css; charset=utf-8',
  '.gif': 'image/gif',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpeg': 'image/jpeg',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.m4v': 'video/mp4',
  '.mov': 'video/quicktime',
  '.mp3': 'audio/mpeg',
  '.mp4': 'video/mp4',
  '.ogg': 'audio/ogg',
  '.pdf': 'application/pdf',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.wav': 'audio/wav',
  '.webm': 'video/webm',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
};

interface Reply {
  status: number;
  type: string;
  body: Uint8Array;
  headers?: Record<string, string>;
}

const NOT_FOUND: Reply = { status: 404, type: 'text/plain; charset=utf-8', body: Buffer.from('Not found') };

export function isOwnPage(address: string): boolean {
  return URL.parse(address)?.origin === ORIGIN;
}

/**
 * Answers the requests of all windows, and lets no window show a page that isn't the program's own. `prepared` settles
 * when that page may get its document.
 */
export async function answerOrigin(
  connection: Connection,
  options: OriginOptions,
  prepared: (targetId: string) => Promise<void>,
): Promise<void> {
  connection.on('Fetch.requestPaused', async ({ requestId, request, resourceType, frameId }) => {
    try {
      if (isOwnPage(request.url)) {
        // The main frame has the id of its target.
        if (resourceType === 'Document') await prepared(frameId);
        const reply = await answerRequest(options, request).catch(() => NOT_FOUND);
        await connection.send('Fetch.fulfillRequest', { requestId, ...toResponse(reply) });
      } else if (resourceType === 'Document') {
        await connection.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
      } else {
        await connection.send('Fetch.continueRequest', { requestId });
      }
    } catch {
      // The page went away while its request was being answered.
    }
  });
  await connection.send('Fetch.enable', {
    patterns: [{ urlPattern: `${ORIGIN}/*` }, { urlPattern: '*', resourceType: 'Document' }],
  });
}

async function answerRequest(options: OriginOptions, request: Protocol.Network.Request): Promise<Reply> {
  const path = decodeURIComponent(new URL(request.url).pathname);
  if (path.startsWith('/asset/')) return readAsset(options, request);
  if (path === DIALOG_ADDRESS)
    return { status: 200, type: TYPES['.html']!, body: Buffer.from(DIALOG_DOCUMENT) };
  const file = within(options.pages, path === '/' ? 'index.html' : path);
  return file ? { status: 200, type: typeOf(file), body: await readFile(file) } : NOT_FOUND;
}

/** Only the last part of the address names the upload. */
async function readAsset(
  { uploads, fetchUpload }: Pick<OriginOptions, 'uploads' | 'fetchUpload'>,
  request: Protocol.Network.Request,
): Promise<Reply> {
  const { pathname } = new URL(request.url);
  const name = decodeURIComponent(pathname.slice(pathname.lastIndexOf('/') + 1));
  const file = within(uploads(), name);
  if (!file || isConfidentialUpload(file)) return NOT_FOUND;
  const range = Object.entries(request.headers).find(([header]) => header.toLowerCase() === 'range')?.[1];
  return (
    (await readUpload(file, range)) ??
    ((await fetchUpload?.(name)) ? await readUpload(file, range) : undefined) ??
    NOT_FOUND
  );
}

/** A document that is printed gets stored uploads and the shipped fonts, and nothing else of the origin. */
export async function answerDocumentRequest(
  options: Pick<OriginOptions, 'pages' | 'uploads'>,
  request: Protocol.Network.Request,
) {
  const { pathname } = new URL(request.url);
  const allowed =
    pathname === `/${DOCUMENT_FONTS_FILE}` || /^\/(asset\/[^/]+|assets\/[\w-]+\.woff2)$/.test(pathname);
  return toResponse(allowed ? await answerRequest(options, request).catch(() => NOT_FOUND) : NOT_FOUND);
}

async function readUpload(path: string, range: string | undefined): Promise<Reply | undefined> {
  const file = await open(path).catch(() => undefined);
  if (!file) return undefined;
  try {
    const stat = await file.stat();
    if (!stat.isFile()) return undefined;
    // An upload is something to look at or hear: never a page or a script of this origin.
    const type = /^(image|video|audio)\//.test(typeOf(path)) ? typeOf(path) : 'application/octet-stream';
    const asked = /^bytes=(\d+)-(\d*)$/.exec(range ?? '');
    if (!asked) return { status: 200, type, body: await file.readFile() };

    const start = Number(asked[1]);
    if (start >= stat.size) {
      return { ...NOT_FOUND, status: 416, headers: { 'Content-Range': `bytes */${stat.size}` } };
    }
    const last = Math.min(asked[2] ? Number(asked[2]) : stat.size - 1, stat.size - 1, start + PIECE - 1);
    const body = Buffer.alloc(Math.max(0, last - start + 1));
    await file.read(body, 0, body.length, start);
    const headers = { 'Content-Range': `bytes ${start}-${last}/${stat.size}`, 'Accept-Ranges': 'bytes' };
    return { status: 206, type, body, headers };
  } finally {
    await file.close();
  }
}

function typeOf(file: string): string {
  return TYPES[extname(file).toLowerCase()] ?? 'application/octet-stream';
}

function toResponse({ status, type, body, headers }: Reply) {
  const all = {
    'Content-Type': type,
    'Content-Security-Policy': CONTENT_SECURITY_POLICY,
    // A locked browser never lets a page out of its own full screen again; `pos.setFullScreen` takes its place.
    'Permissions-Policy': 'fullscreen=()',
    'X-Content-Type-Options': 'nosniff',
    'Cache-Control': 'no-cache',
    ...headers,
  };
  return {
    responseCode: status,
    responseHeaders: Object.entries(all).map(([name, value]) => ({ name, value })),
    body: Buffer.from(body.buffer, body.byteOffset, body.byteLength).toString('base64'),
  };
}
