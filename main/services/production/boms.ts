/*
 * Lists, reads and saves the bills of materials that say what a style is made of and what each
 * stage pays. Prices are not stored on a bill: the costing functions work them out on each read,
 * so a new material price shows at once. saveBom checks the whole input, writes the bill and its
 * lines, then passes the result on to planned materials and waiting tasks, all in one transaction.
 * A style can have several bills, and its newest one stands for it wherever it is a component of
 * another.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { roundMoney } from '../../../shared/money.ts';
import { SEES_COST } from '../../../shared/permissions/seesCost.ts';
import { SEES_PAY } from '../../../shared/permissions/seesPay.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, replaceLines, requireRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { parseJson } from '../../json.ts';
import { maySee } from '../../may.ts';
import { audit } from '../audit/audit.ts';
import { requireMaterialToUse } from '../materials/stock.ts';
import { rateWaitingTasks } from '../workforce/pieceRates.ts';
import { costSheet, costSheets, lineCost, newestBom, unitCostOf } from './costing.ts';
import { followBill } from './planMaterials.ts';
import type { BomDetail, BomItem, BomLabour, CostedBom, StyleBom } from './records.ts';
import { assertVariantOf } from './variants.ts';

type BomInput = ChannelData<'production.saveBom'>;

/** How many levels of sub-assemblies a bill may have below it. */
const DEEPEST_NESTING = 7;

/**
 * is_replaced is 1 for every bill of a style but its newest. The text ends inside its WHERE
 * clause, so callers may add AND conditions or go straight to ORDER BY.
 */
const BOM_SELECT = `SELECT b.*, p.name AS product_name, p.selling_price, b.id <> ${newestBom('p.id')} AS is_replaced
  FROM style_boms b JOIN products p ON p.id = b.product_id WHERE b.deleted_at IS NULL`;

export function listBoms(ctx: ServiceContext): CostedBom[] {
  const boms = ctx.db.prepare<StyleBom>(`${BOM_SELECT} ORDER BY p.name COLLATE NOCASE, b.id`).all();
  // All bills are costed in one call and all labour is read in one query, so the list does not run
  // queries bill by bill here.
  const sheets = costSheets(
    ctx,
    boms.map(({ id }) => id),
  );
  const labour = Map.groupBy(
    ctx.db
      .prepare<{ bom_id: number; stage: string }>('SELECT bom_id, stage FROM bom_labour ORDER BY id')
      .all(),
    ({ bom_id }) => bom_id,
  );
  // A bill without labour rows gets an empty list of stages. The cost lookup relies on costSheets
  // having an entry for every id it was given.
  return boms.map((bom) => ({
    ...bom,
    cost: sheets.get(bom.id)!,
    stages: (labour.get(bom.id) ?? []).map(({ stage }) => stage),
  }));
}

export function getBom(ctx: ServiceContext, id: number): BomDetail {
  const bom = ctx.db.prepare<StyleBom>(`${BOM_SELECT} AND b.id = ?`).get(id);
  if (!bom) throw notFound(msg('errors.missing.bill_materials'));
  const items = ctx.db
    .prepare<
      Tables['bom_items'] &
        Pick<BomItem, 'component_name' | 'material_kind' | 'variant_name'> & { composite: number }
    >(
      `SELECT i.*, p.name AS component_name, p.material_kind, v.name AS variant_name,
         ${newestBom('p.id')} IS NOT NULL AS composite
       FROM bom_items i JOIN products p ON p.id = i.component_product_id
       LEFT JOIN product_variants v ON v.id = i.component_variant_id WHERE i.bom_id = ? ORDER BY i.id`,
    )
    .all(id)
    .map((item) => {
      // The variant is passed along because its price may differ from that of the product.
      const unit_cost = unitCostOf(ctx, item.component_product_id, item.component_variant_id);
      // The fields after the spread replace stored values: the factors go from JSON text to an
      // object, and composite from SQLite's 1 or 0 to a boolean.
      return {
        ...item,
        size_factors: readFactors(item.size_factors),
        unit_cost,
        line_cost: roundMoney(lineCost(unit_cost, item)),
        composite: item.composite === 1,
      };
    });
  // What a stage pays is pay, and a part of the cost.
  const seesRates = maySee(ctx, ...SEES_COST, ...SEES_PAY);
  // Stages stay visible to everyone who can open the bill; only the rate is blanked. A 0 here can
  // thus mean hidden as well as unpaid.
  const labour = ctx.db
    .prepare<BomLabour>('SELECT stage, rate FROM bom_labour WHERE bom_id = ? ORDER BY id')
    .all(id)
    .map((line) => (seesRates ? line : { ...line, rate: 0 }));
  return { bom, items, labour, cost: costSheet(ctx, id) };
}

/**
 * Keeps only numeric factors, so {"L": 1.1, "XL": "big"} becomes {"L": 1.1}. No stored factors
 * gives an empty object.
 */
function readFactors(text: string | null): Record<string, number> {
  const factors = Object.entries(parseJson(text) ?? {});
  return Object.fromEntries(
    factors.filter((entry): entry is [string, number] => typeof entry[1] === 'number'),
  );
}

/** Writes the whole bill: a field that is left out goes back to its default. Without an id it always adds one. */
export function saveBom(ctx: ServiceContext, input: BomInput): number {
  requireUser(ctx);
  const { id, items } = input;
  if (items.length === 0) throw invalid(msg('errors.production.bill_materials_needs_least_one_material'));
  return ctx.db.transaction(() => {
    const style = requireRow(ctx, 'products', input.product_id, msg('errors.missing.style'));
    if (id) requireRow(ctx, 'style_boms', id, msg('errors.missing.bill_materials'));
    assertValidItems(ctx, input);

    // The two percentages fall back to null and not 0, which keeps 'not set' apart from a
    // deliberate 0. A name of only spaces falls back to the style's name.
    const bom = {
      product_id: style.id,
      name: input.name?.trim() || style.name,
      is_composite: input.is_composite === true,
      embellishment_cost: input.embellishment_cost ?? 0,
      packaging_cost: input.packaging_cost ?? 0,
      overhead_per_unit: input.overhead_per_unit ?? 0,
      overhead_percent: input.overhead_percent ?? null,
      target_margin_percent: input.target_margin_percent ?? null,
      notes: input.notes ?? null,
    };
    const savedId = id ?? insertRow(ctx, 'style_boms', bom);
    if (id) updateRow(ctx, 'style_boms', id, bom);
    // The lines must be written first: getBom reads them back from the database, and followBill
    // would otherwise get the old ones.
    writeLines(ctx, savedId, input);
    followBill(ctx, getBom(ctx, savedId));
    // Limited to tasks of batches made from this bill.
    rateWaitingTasks(ctx, 'batch_id IN (SELECT id FROM production_batches WHERE bom_id = ?)', savedId);
    audit(ctx, id ? 'bom.updated' : 'bom.created', 'style_bom', savedId, null, {
      product: style.name,
      items: items.length,
    });
    return savedId;
  });
}

function assertValidItems(ctx: ServiceContext, { id, product_id, items }: BomInput): void {
  // A material that was deleted since may stay on the bill that has it.
  const stored = ctx.db
    .prepare<{ id: number }>('SELECT component_product_id AS id FROM bom_items WHERE bom_id = ?')
    .all(id ?? null)
    .map((component) => component.id);
  for (const { component_product_id, component_variant_id, quantity } of items) {
    // Written as a negation so that NaN is refused along with 0 and negative quantities.
    if (!(quantity > 0)) throw invalid(msg('errors.production.every_material_needs_quantity'));
    if (!stored.includes(component_product_id)) {
      requireMaterialToUse(ctx, component_product_id);
    }
    // Checked for materials already on the bill too, since the variant may have been changed.
    assertVariantOf(ctx, component_product_id, component_variant_id);
  }
  // Runs after the loop, so an unknown material is reported as not found before nesting is looked
  // at.
  if (
    usesProduct(
      ctx,
      items.map((item) => item.component_product_id),
      product_id,
    )
  ) {
    throw invalid(msg('errors.production.material_cannot_contain_style_used_make'));
  }
}

/** Whether any of the components is the style or contains it. Nesting too deep to follow counts as containing it. */
function usesProduct(ctx: ServiceContext, componentIds: number[], styleId: number, depth = 0): boolean {
  // The empty check must come before the depth check. With six panels over cloth, the cloth is at
  // depth 6 and depth 7 has nothing left, so the bill is allowed. With seven panels the cloth
  // itself is at depth 7 and the bill is refused. The limit also ends the search if other bills
  // form a circle.
  if (componentIds.length === 0) return false;
  if (componentIds.includes(styleId) || depth >= DEEPEST_NESTING) return true;
  // Moves down one level for all components at once, through the newest bill of each. A plain
  // material has no bill and so adds nothing to the next level.
  const below = ctx.db
    .prepare<{ id: number }>(
      `SELECT DISTINCT component_product_id AS id FROM bom_items
       WHERE bom_id IN (SELECT ${newestBom('component.value')} FROM json_each(?) component)`,
    )
    .all(JSON.stringify(componentIds));
  return usesProduct(
    ctx,
    below.map(({ id }) => id),
    styleId,
    depth + 1,
  );
}

/**
 * Replaces lines instead of comparing them, so they get new rows on every save. They are inserted
 * in input order, which getBom keeps by sorting on id.
 */
function writeLines(ctx: ServiceContext, bom_id: number, { items, labour = [] }: BomInput): void {
  replaceLines(ctx, 'bom_items', bom_id, () => {
    ctx.db.prepare('DELETE FROM bom_items WHERE bom_id = ?').run(bom_id);
    for (const item of items) {
      // An empty set of factors is stored as null, the same as none given.
      const hasFactors = Object.keys(item.size_factors ?? {}).length > 0;
      const row = {
        bom_id,
        component_product_id: item.component_product_id,
        component_variant_id: item.component_variant_id,
        quantity: item.quantity,
        size_factors: hasFactors ? JSON.stringify(item.size_factors) : null,
        wastage_percent: item.wastage_percent ?? 0,
        kind: item.kind || null,
      };
      insertRow(ctx, 'bom_items', row, false);
    }
  });
  // Left-out labour clears the stored rows, and a bill without any is costed at the house-wide
  // piece rates. A row with a rate of 0 is kept and means the stage pays nothing.
  replaceLines(ctx, 'bom_labour', bom_id, () => {
    ctx.db.prepare('DELETE FROM bom_labour WHERE bom_id = ?').run(bom_id);
    for (const { stage, rate } of labour) insertRow(ctx, 'bom_labour', { bom_id, stage, rate }, false);
  });
}
