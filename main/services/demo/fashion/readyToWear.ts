/*
 * Builds the ready-to-wear side of the sample fashion house: collections, styles in four sizes,
 * bills of materials and two production batches. The ids returned by addCollection feed addStyle,
 * and the ids of the two kaftans feed saveBom and then `plan`. The bills are saved before the
 * batches that make those products. The kaftans open with no stock, while the other four styles
 * open with three of each size.
 */
import { addDays } from '../../../../shared/days.ts';
import { ensureCategory, saveProduct } from '../../catalogue/saveProduct.ts';
import { saveVariant } from '../../catalogue/variants.ts';
import { advanceBatch } from '../../production/advanceBatch.ts';
import { moveMaterial } from '../../production/batchMaterials.ts';
import { saveBom } from '../../production/boms.ts';
import { completeBatch } from '../../production/completeBatch.ts';
import { createBatch } from '../../production/createBatch.ts';
import { qualityCheck } from '../../production/quality.ts';
import { assignStyles, saveCollection } from '../../readyToWear/collections.ts';
import { today } from '../../settings/clock.ts';
import type { House } from './house.ts';
import type { Materials } from './materials.ts';
import type { Staff } from './staff.ts';

/**
 * The position in this list ends up in each variant's barcode, so reordering the sizes would
 * change the barcodes.
 */
const SIZES = ['S', 'M', 'L', 'XL'];

/** Three collections. The two kaftans come from batches: one is finished, the other being cut. */
export function seedReadyToWear(house: House, staff: Staff, materials: Materials): void {
  const { ctx, money } = house;
  const festive = addCollection(house, 'Sallah 2026', 'Festive', '2026-03-01', { days: 0, percent: 15 });
  const party = addCollection(house, 'Owambe Edit', 'Party', '2026-06-01', { days: 45, percent: 20 });
  const summer = addCollection(house, 'Ibadan Linen', 'Summer', '2026-08-15');

  const senator = addStyle(house, festive, 101, 'Senator kaftan', 45_000, 0);
  const embroidered = addStyle(house, festive, 102, 'Embroidered kaftan', 60_000, 0);
  addStyle(house, party, 201, 'Owambe peplum top', 38_000, 3);
  addStyle(house, party, 202, 'Adire wrap dress', 52_000, 3);
  addStyle(house, summer, 301, 'Linen shirt', 22_000, 3);
  addStyle(house, summer, 302, 'Linen trousers', 25_000, 3);

  // Turns a compact stage-to-rate object into the rows saveBom takes, converting each rate with
  // `money`.
  const labour = (rates: Record<string, number>) =>
    Object.entries(rates).map(([stage, rate]) => ({ stage, rate: money(rate) }));
  // Only L and XL carry a size factor here; S and M are left without one.
  saveBom(ctx, {
    product_id: senator,
    items: [
      {
        component_product_id: materials.poplin,
        quantity: 3.5,
        size_factors: { L: 1.1, XL: 1.2 },
        wastage_percent: 8,
      },
      { component_product_id: materials.buttons, quantity: 0.25 },
      { component_product_id: materials.thread, quantity: 0.1 },
    ],
    labour: labour({ cutting: 1000, sewing: 3500, finishing: 800 }),
    packaging_cost: money(500),
  });
  saveBom(ctx, {
    product_id: embroidered,
    items: [
      { component_product_id: materials.blueWaxPrint, quantity: 3.5, wastage_percent: 8 },
      { component_product_id: materials.yoke, quantity: 1 },
      { component_product_id: materials.interfacing, quantity: 0.5 },
    ],
    labour: labour({ cutting: 1000, sewing: 4500 }),
  });

  const plan = (product_id: number, pieces: Record<string, number>, dueIn: number) =>
    createBatch(ctx, {
      product_id,
      sizes: Object.entries(pieces).map(([size, planned]) => ({ size, planned })),
      due_date: addDays(today(ctx), dueIn),
    });

  // Twelve pieces, with a due date three days ago.
  const { batch, outputs } = plan(senator, { S: 2, M: 4, L: 4, XL: 2 }, -3);
  // The call names no stage, so the order of this list decides which worker is recorded for which
  // step.
  for (const worker_id of [staff.cutter, staff.firstTailor, staff.secondTailor, staff.finisher])
    advanceBatch(ctx, batch.id, { worker_id });
  qualityCheck(ctx, { batch_id: batch.id, items: [] });
  completeBatch(ctx, {
    batch_id: batch.id,
    outputs: outputs.map(({ id, size, planned }) => {
      // One L piece is rejected, so L has 3 produced out of 4 planned. Produced and rejected add
      // up to the plan for every size: 11 good pieces and 1 rejected.
      const rejected = size === 'L' ? 1 : 0;
      return { output_id: id, produced: planned - rejected, rejected };
    }),
  });

  // This batch is advanced once and never completed, so it stays in progress. The waste recorded
  // below is of the wax print listed in its bill of materials.
  const batch_id = plan(embroidered, { S: 1, M: 3, L: 3, XL: 1 }, 5).batch.id;
  advanceBatch(ctx, batch_id, { worker_id: staff.cutter });
  moveMaterial(ctx, {
    batch_id,
    product_id: materials.blueWaxPrint,
    kind: 'waste',
    quantity: 1.2,
    worker_id: staff.cutter,
  });
}

function addCollection(
  { ctx }: House,
  name: string,
  season: string,
  launch_date: string,
  markdown?: { days: number; percent: number },
): number {
  // The comparison below is between texts, which works for dates written year first. With 45 days,
  // a run 60 days before the launch gives a day 15 days too early, so the launch date is used; a
  // run 10 days before it gives a day 35 days after, which stands. Without a markdown the value
  // goes unused.
  const day = addDays(today(ctx), markdown?.days ?? 0);
  // Whatever the computer's date, a markdown may not start before the launch.
  const markdowns = markdown && [
    { starts_on: day > launch_date ? day : launch_date, percent: markdown.percent },
  ];
  return saveCollection(ctx, { name, season, launch_date, markdowns });
}

function addStyle(
  { ctx, money }: House,
  collection_id: number,
  code: number,
  name: string,
  price: number,
  stockOfEachSize: number,
): number {
  // Cost is 40% of the price, so 45,000 gives 18,000. The product and its four variants share both
  // amounts.
  const prices = { cost_price: money(price * 0.4), selling_price: money(price) };
  const product_id = saveProduct(ctx, {
    name,
    ...prices,
    category_id: ensureCategory(ctx, 'Ready-to-wear'),
    reorder_level: 4,
  });
  for (const [position, size] of SIZES.entries()) {
    // The barcode joins 20, the style code padded to four digits and the size's position padded to
    // six: style 101 in S becomes 200101000001. Codes must therefore differ between styles.
    saveVariant(ctx, {
      product_id,
      name: size,
      sku: `STY-${code}-${size}`,
      barcode: `20${String(code).padStart(4, '0')}${String(position + 1).padStart(6, '0')}`,
      ...prices,
      attributes: { size },
      opening_stock: stockOfEachSize,
    });
  }
  // The style code is also the start of each variant's SKU, as in STY-101 and STY-101-S, so the
  // two should change together.
  assignStyles(ctx, {
    collection_id,
    product_ids: [product_id],
    style_codes: { [product_id]: `STY-${code}` },
  });
  return product_id;
}
