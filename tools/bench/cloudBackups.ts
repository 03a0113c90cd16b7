/*
 * Measures the time, stalls, processor use and memory of sending a backup of 1 GB and of fetching
 * one. A small HTTP server in this process plays the online store: it counts and drops what is
 * sent, and answers a GET by streaming a file from disk. After the upload, `encryptBackup` writes
 * that file with the shop's own key, outside the timing, so that the fetch has something it can
 * open.
 */
import { ok, strictEqual } from 'node:assert';
import { once } from 'node:events';
import { createReadStream, statSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { pipeline } from 'node:stream/promises';

import { encryptBackup } from '../../main/services/cloudBackups/backupFile.ts';
import { openShop, type Shop } from '../../main/testing/shop.ts';
import type { BenchRow } from './bench.ts';
import { LONGEST_STALL } from './measure.ts';

const MB = 2 ** 20;

/** A database of 1 GB is packed and sent online, then fetched and opened. */
export async function benchCloudBackups(): Promise<BenchRow[]> {
  const shop = openShop();
  const stored = join(shop.folder, 'stored.zrvlbk');
  let received = 0;
  // The tests' stand-in holds each request in memory, which would count here.
  const server = createServer(async (request, response) => {
    if (request.method === 'GET') return pipeline(createReadStream(stored), response);
    for await (const chunk of request) received += chunk.length;
    response.end(JSON.stringify({ backup: { id: 1 } }));
  });
  try {
    // Port 0 lets the system pick a free port, which can be read only once the server is
    // listening.
    await once(server.listen(0, '127.0.0.1'), 'listening');
    const backup_url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
    await shop.call('platform.saveChoice', { mode: 'own', backups: 'own', backup_url });
    shop.app.cloud.saveAccount({ token: 'bench' });
    fillOneGigabyte(shop);
    const { cloudBackups } = shop.app;

    const sending = await measure('online backup: pack and send 1 GB', () =>
      cloudBackups.upload(shop.db.path),
    );
    // A hexadecimal digit takes a byte but holds half a byte of noise, so 1024 MB cannot pack to
    // much less than 512 MB. Fewer than 500 received would mean that part of the database was not
    // sent.
    ok(received > 500 * MB, 'Hexadecimal noise packs to no less than half');
    await encryptBackup(shop.db.path, stored, cloudBackups.keys.key());
    const fetching = await measure('online backup: fetch and open 1 GB', async () => {
      const { path } = await cloudBackups.fetch(1, {});
      strictEqual(statSync(path).size, statSync(shop.db.path).size);
    });
    return [...sending, ...fetching];
  } finally {
    server.close();
    shop.close();
  }
}

/** It packs far worse than a shop's records, so the encrypted file is larger than the memory allowed. */
function fillOneGigabyte({ db }: Shop): void {
  db.exec('CREATE TABLE ballast (noise TEXT)');
  // Each row adds about 2 MB, so some 540 are needed. The loop measures the main file alone, and
  // without the checkpoint new rows could wait in the write-ahead log while that file did not
  // grow.
  while (statSync(db.path).size < 1024 * MB) {
    db.exec('INSERT INTO ballast VALUES (hex(randomblob(1000000))); PRAGMA wal_checkpoint(TRUNCATE)');
  }
}

async function measure(name: string, work: () => Promise<unknown>): Promise<BenchRow[]> {
  // Resident memory is that of the whole process, so what worker threads use counts as well.
  const before = process.memoryUsage.rss();
  let peak = before;
  // On a loaded machine a stall may be the wait for a core. The thread's own CPU time tells the two apart.
  let cpu = process.threadCpuUsage();
  let busiest = 0;
  // The timer cannot fire while the main thread is busy, so the next sample covers the whole
  // stretch: 40,000 microseconds since the last one gives 40 ms. Memory is sampled too, so a peak
  // between two samples can be missed.
  const sampler = setInterval(() => {
    const { user, system } = process.threadCpuUsage(cpu);
    busiest = Math.max(busiest, (user + system) / 1000);
    cpu = process.threadCpuUsage();
    peak = Math.max(peak, process.memoryUsage.rss());
  }, 5);
  const delay = monitorEventLoopDelay({ resolution: 1 });
  delay.enable();
  const began = performance.now();
  // Stops the sampler when the work fails as well, since a running interval would keep the process
  // alive.
  await work().finally(() => {
    clearInterval(sampler);
    delay.disable();
  });
  // The histogram counts in nanoseconds, so its maximum is divided by a million to give
  // milliseconds.
  return [
    { name, value: (performance.now() - began) / 1000, unit: 's' },
    { name: `${name}, longest stall`, value: delay.max / 1e6, unit: 'ms', limit: LONGEST_STALL },
    { name: `${name}, most CPU at a stretch`, value: busiest, unit: 'ms' },
    { name: `${name}, added memory`, value: (peak - before) / MB, unit: 'MB', limit: 300 },
  ];
}
