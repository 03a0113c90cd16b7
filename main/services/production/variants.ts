import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import type { Tables } from '../../db/tables.ts';
import { invalid, notFound } from '../../errors.ts';
import { parseJson } from '../../json.ts';

type Variant = Pick<Tables['product_variants'], 'id' | 'name' | 'attributes_json'>;

/** Refuses a variant of another product. */
export function assertVariantOf(ctx: ServiceContext, productId: number, variantId?: number | null): void {
  const sql = 'SELECT 1 FROM product_variants WHERE id = ? AND product_id = ?';
  if (variantId && !ctx.db.prepare(sql).get(variantId, productId))
    throw notFound(msg('errors.missing.size_colour'));
}

export function variantsOf(ctx: ServiceContext, styleId: number): Variant[] {
  return ctx.db
    .prepare<Variant>(
      'SELECT id, name, attributes_json FROM product_variants WHERE product_id = ? AND deleted_at IS NULL ORDER BY id',
    )
    .all(styleId);
}

/** The variant that pieces go into stock under. Under none, the till could not sell them, unless the style has none. */
export function variantToStock(
  variants: Variant[],
  { size, variant_id }: { size: string; variant_id?: number | null },
): number | null {
  const found = variant_id ?? variantFor(variants, size);
  if (!found && variants.length > 0) throw invalid(msg('errors.production.size_not_in_style', { size }));
  return found;
}

/** The variant that a size means: by its whole name, else by an attribute, else by a word of its name ("Blue / M"). */
function variantFor(variants: Variant[], size: string): number | null {
  const isSize = (value: unknown) => String(value).trim().toLowerCase() === size.trim().toLowerCase();
  const match =
    variants.find(({ name }) => isSize(name)) ??
    variants.find(({ attributes_json }) => Object.values(parseJson(attributes_json) ?? {}).some(isSize)) ??
    variants.find(({ name }) => name.split(/[\s/·,-]+/).some(isSize));
  return match?.id ?? null;
}
