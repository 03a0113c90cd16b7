import { monitorEventLoopDelay } from 'node:perf_hooks';

import type { ChannelInput } from '../../main/ipc/schemas/index.ts';
import { openShop } from '../../main/testing/shop.ts';
import type { BenchRow } from './bench.ts';

const ROWS = 20_000;
const PART = 500;

/** A supplier's whole file: it is checked beside the till's work, and written in one go. */
export async function benchImports(): Promise<BenchRow[]> {
  const shop = openShop();
  shop.db.exec('PRAGMA synchronous = FULL');
  const rows = Array.from({ length: ROWS }, (_, i) => ({
    name: `Article ${i}`,
    sku: `ART-${i}`,
    barcode: String(6_000_000_000_000 + i),
    category: `Shelf ${i % 60}`,
    brand: `Maker ${i % 200}`,
    unit: 'pcs',
    cost_price: '1,250.00',
    markup: '25%',
    tax_rate: '0%',
    opening_stock: i % 2 ? '10' : '',
    reorder_level: '2',
    description: 'As the supplier describes it, in a line or so',
  }));
  try {
    const delays = monitorEventLoopDelay({ resolution: 1 });
    delays.enable();
    let began = performance.now();
    let check: string | null = null;
    for (let at = 0; at < ROWS; at += PART) {
      const part: ChannelInput<'products.importBulk'> = {
        rows: rows.slice(at, at + PART),
        check,
        preview: true,
      };
      ({ check } = await shop.call('products.importBulk', part));
    }
    const checking = performance.now() - began;
    delays.disable();

    began = performance.now();
    const { applied, created } = await shop.call('products.importBulk', {
      rows: [],
      check,
      expected_rows: ROWS,
    });
    const applying = performance.now() - began;
    if (!applied || created !== ROWS) throw new Error(`Only ${created} products were made`);

    const of = `a file of ${ROWS.toLocaleString('en')} products`;
    return [
      { name: `checking ${of}`, value: checking, unit: 'ms' },
      { name: `checking ${of}, longest stall`, value: delays.max / 1e6, unit: 'ms', limit: 50 },
      { name: `writing ${of}`, value: applying, unit: 'ms' },
    ];
  } finally {
    shop.close();
  }
}
