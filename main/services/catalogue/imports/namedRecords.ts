import { msg } from '../../../../shared/i18n/descriptor.ts';
import { kept } from '../../../../shared/i18n/kept.ts';
import type { ServiceContext } from '../../../context.ts';
import { invalid } from '../../../errors.ts';
import { assertNoDate, foldCase, tidyName } from '../../../platform/importRows.ts';
import { getSettings } from '../../settings/settings.ts';
import { insertItem } from '../lists.ts';
import { ensureCategory } from '../saveProduct.ts';
import { saysIfTaxed, spellings, waysToReadRate } from './sheet.ts';

/** In place of the id of a tax rate. */
const USUAL = 0;

/** All of these lookups ignore case. */
const FIND = {
  category: 'SELECT id FROM categories WHERE deleted_at IS NULL AND name = ? COLLATE NOCASE ORDER BY id',
  brand: 'SELECT id FROM brands WHERE deleted_at IS NULL AND name = ? COLLATE NOCASE ORDER BY id',
  unit: `SELECT id FROM units WHERE deleted_at IS NULL AND ?1 COLLATE NOCASE IN (name, abbreviation) ORDER BY id`,
  supplier: `SELECT id FROM suppliers WHERE deleted_at IS NULL AND (name = ?1 COLLATE NOCASE OR code = ?1) ORDER BY id`,
  tax_rate: `SELECT id FROM tax_rates
    WHERE deleted_at IS NULL AND is_active = 1 AND name = ? COLLATE NOCASE ORDER BY is_default DESC, id`,
} as const;

export type NamedRecords = ReturnType<typeof namedRecords>;

/**
 * Resolves the names in a file to ids, with one lookup each. A missing category, brand or unit gets a negative
 * placeholder id, and is created only when `idToSave` is called.
 */
export function namedRecords(ctx: ServiceContext) {
  const ids = new Map<string, number>();
  const toMake: { kind: 'category' | 'brand' | 'unit'; name: string; id?: number }[] = [];

  const find = (kind: keyof typeof FIND, name: string) =>
    spellings(name)
      .map((written) => ctx.db.prepare<{ id: number }>(FIND[kind]).get(written)?.id)
      .find(Boolean);

  const findOrMake = (kind: 'category' | 'brand' | 'unit') => (name: string) =>
    kept(ids, `${kind} ${foldCase(name)}`, () => {
      const id = find(kind, name);
      if (id) return id;
      assertNoDate(kind, name);
      return -toMake.push({ kind, name: tidyName(name) });
    });

  return {
    category: findOrMake('category'),
    brand: findOrMake('brand'),
    unit: findOrMake('unit'),

    supplier: (name: string) =>
      kept(ids, `supplier ${name}`, () => {
        const id = find('supplier', name);
        if (!id) throw invalid(msg('errors.import.unknown_supplier', { value: name }));
        return id;
      }),

    /**
     * By its name, or by its rate: "7.5%". Some lists only say that goods are taxed, and these keep their own rate or get the usual
     * one.
     */
    taxRate(name: string, own: number | null | undefined): number | null {
      const id = kept(ids, `tax rate ${name}`, () => {
        const known =
          find('tax_rate', name) ??
          waysToReadRate(name)
            .map((rate) => taxRateOf(ctx, rate))
            .find(Boolean);
        const isTaxed = known ? undefined : saysIfTaxed(name);
        const found = isTaxed === false ? taxRateOf(ctx, 0) : (known ?? (isTaxed && USUAL));
        if (found === undefined) throw invalid(msg('errors.import.unknown_tax_rate', { value: name }));
        return found;
      });
      if (id !== USUAL) return id;
      return (this.rateOf(own) > 0 && own) || getSettings(ctx.db).default_tax_rate_id;
    },

    /** Per cent. New goods of which nothing is said get the shop's usual tax. */
    rateOf: (id: number | null | undefined = getSettings(ctx.db).default_tax_rate_id) =>
      kept(ids, `rate ${id}`, () => {
        const found =
          id && ctx.db.prepare<{ rate: number }>('SELECT rate FROM tax_rates WHERE id = ?').get(id);
        return found ? found.rate : 0;
      }),

    idToSave(id: number | null | undefined): number | null | undefined {
      const missing = id && id < 0 ? toMake[-id - 1] : undefined;
      if (!missing) return id;
      const { kind, name } = missing;
      missing.id ??= kind === 'category' ? ensureCategory(ctx, name) : insertItem(ctx, kind, { name });
      return missing.id;
    },
  };
}

export function taxRateOf(ctx: ServiceContext, rate: number): number | undefined {
  if (Number.isNaN(rate)) return undefined;
  return ctx.db
    .prepare<{ id: number }>(
      `SELECT id FROM tax_rates WHERE deleted_at IS NULL AND is_active = 1 AND ABS(rate - ?) < 0.0001
       ORDER BY is_default DESC, id`,
    )
    .get(rate)?.id;
}
