/*
 * Tests the store's client against a real HTTPS server on this computer with a certificate made
 * for the test, and the rate limiter alone with a clock that stands still.
 */
import { describe, expect, it, onTestFinished } from 'vitest';

import { makeCertificate } from '../../../testing/certificates.ts';
import { startHttpServer } from '../../../testing/httpServer.ts';
import { WooClient, type WooClientOptions } from './client.ts';
import { RateLimiter } from './rateLimiter.ts';
import { createHttpsTransport } from './transport.ts';

async function clientOf(handler: Parameters<typeof startHttpServer>[0], tls: object = {}) {
  const certificate = await makeCertificate();
  const server = await startHttpServer(handler, { ...certificate, ...tls });
  onTestFinished(server.close);
  // Waits between tries end at once, so a failure that is tried three times doesn't slow the
  // tests.
  const sleep = async () => {};
  return (options: Partial<WooClientOptions> = {}) =>
    new WooClient({
      ...{ storeUrl: server.url, key: 'key', secret: 'secret', sleep },
      transport: createHttpsTransport({ extraCa: [certificate.cert] }),
      limiter: new RateLimiter(600, Date.now, sleep),
      ...options,
    });
}

describe('the store’s client', () => {
  it('speaks TLS 1.2 only where that is allowed, and never plain http', async () => {
    // The server stops at TLS 1.2, while the client asks for 1.3 unless told otherwise.
    const client = await clientOf((_, response) => response.end('[]'), { maxVersion: 'TLSv1.2' });
    await expect(client().get('products')).rejects.toMatchObject({ code: 'tls', retryable: false });
    await expect(client({ allowTls12: true }).get('products')).resolves.toEqual([]);
    await expect(client({ storeUrl: 'http://127.0.0.1:1' }).get('products')).rejects.toMatchObject({
      code: 'insecure',
    });
  });

  it('gives up on a store that stays silent', async () => {
    // The handler never answers, so each try ends by the timeout.
    const client = await clientOf(() => {});
    await expect(client({ timeoutMs: 20 }).get('products')).rejects.toMatchObject({
      message: 'Could not reach the website: The website took too long to answer',
      retryable: true,
    });
  });

  it('leaves out what is no record of a list', async () => {
    // Only 7 is a whole number above zero; an id that is an object, or is absent, turns into NaN.
    const client = await clientOf((_, response) => response.end('[null, {"id": {}}, {"id": 7}, {}]'));
    const { items } = await client().page('products', {});
    expect(items).toMatchObject([{ id: 7 }]);
  });

  it('spaces requests evenly, and holds them back when the store asks', async () => {
    const waits: number[] = [];
    // 120 a minute is one every 500 ms. The first goes at once, the next two wait 500 and 1000,
    // and the store's 120 seconds then outweigh the 1500 that would follow.
    const limiter = new RateLimiter(
      120,
      () => 1000,
      async (ms) => waits.push(ms),
    );
    await Promise.all([limiter.take(), limiter.take(), limiter.take()]);
    limiter.backOff(120_000);
    await limiter.take();
    expect(waits).toEqual([500, 1000, 120_000]);
  });
});
