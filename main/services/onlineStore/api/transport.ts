import { Agent, request } from 'node:https';
import { createSecureContext, getCACertificates, type TLSSocket } from 'node:tls';

import { english } from '../../../../shared/i18n/english.ts';
import { WooHttpError } from './errors.ts';

export type WooRequest = {
  method: 'GET' | 'POST' | 'PUT' | 'DELETE';
  url: string;
  headers: Record<string, string>;
  body?: string | undefined;
  /** How long the connection may stay idle. */
  timeoutMs: number;
  minTls: 'TLSv1.3' | 'TLSv1.2';
  signal?: AbortSignal | undefined;
};

export type WooAnswer = { status: number; headers: Record<string, string>; body: string; tls: string | null };
export type WooTransport = (request: WooRequest) => Promise<WooAnswer>;

/** Room for a page of 100 products with long descriptions. */
const MAX_BODY = 32 * 1024 * 1024;

/** Sends requests over kept-alive connections. Certificates are always verified and redirects never followed. */
export function createHttpsTransport({ extraCa }: { extraCa?: readonly string[] } = {}): WooTransport {
  // One context serves all connections. From a list of certificates, each of them would build its own.
  const contextFor = (minVersion: WooRequest['minTls']) =>
    createSecureContext({ minVersion, ca: [...getCACertificates(), ...extraCa!] });
  const agentFor = (minVersion: WooRequest['minTls']) =>
    new Agent({
      keepAlive: true,
      maxSockets: 4,
      minVersion,
      ...(extraCa && { secureContext: contextFor(minVersion) }),
    });
  const agents = { 'TLSv1.3': agentFor('TLSv1.3'), 'TLSv1.2': agentFor('TLSv1.2') };

  return ({ method, url, headers, body, timeoutMs, minTls, signal }) =>
    new Promise((resolve, reject) => {
      if (URL.parse(url)?.protocol !== 'https:') {
        throw new WooHttpError('Only https addresses are used', 0, 'insecure', false);
      }
      const outgoing = request(url, {
        method,
        headers: { ...headers, ...(body !== undefined && { 'content-length': Buffer.byteLength(body) }) },
        agent: agents[minTls],
        minVersion: minTls,
        rejectUnauthorized: true,
        timeout: timeoutMs,
        signal,
      });
      const abandon = (reason: string) => {
        reject(new Error(reason));
        outgoing.destroy();
      };
      outgoing.on('error', reject);
      outgoing.on('timeout', () => abandon(english('errors.stored.store_slow')));
      outgoing.on('response', (response) => {
        const tls = (response.socket as TLSSocket).getProtocol();
        const chunks: Buffer[] = [];
        let size = 0;
        response.on('error', reject);
        response.on('data', (chunk: Buffer) => {
          size += chunk.length;
          if (size > MAX_BODY) abandon('The answer was too large');
          else chunks.push(chunk);
        });
        response.on('end', () => {
          const received = Object.entries(response.headersDistinct);
          resolve({
            status: response.statusCode ?? 0,
            headers: Object.fromEntries(received.map(([name, values = []]) => [name, values.join(', ')])),
            // TextDecoder drops the byte order mark that some WordPress plugins put before the JSON.
            body: new TextDecoder().decode(Buffer.concat(chunks)),
            tls,
          });
        });
      });
      outgoing.end(body);
    });
}
