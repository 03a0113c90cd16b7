import type { Translator } from '../../../shared/i18n/translator.ts';
import type { LabelStock } from '../../../shared/labels/stocks.ts';
import type { LabelWarning } from '../../../shared/labels/warnings.ts';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';

/** The trade's word for a product, for the middle of a sentence. */
export function useProductWord(): string {
  const translator = useT();
  return useApp((app) => app.termT(translator, 'product', 'Product')).toLowerCase();
}

export function stockName(
  { t }: Translator,
  { kind, code, width, height, columns, rows }: LabelStock,
): string {
  const name =
    kind === 'sheet'
      ? t('products.labels.stock.sheet_name', { count: columns * rows, width, height })
      : columns > 1
        ? t('products.labels.stock.roll_across_name', { across: columns, width, height })
        : t('products.labels.stock.roll_name', { width, height });
  return code ? `${name} · ${code}` : name;
}

/** Empty for a code that only a newer main till knows. */
export function labelWarningText({ tk }: Translator, { code, values }: LabelWarning): string {
  return tk(`products.labels.warning.${code}`, values, '');
}

/** A screen text as the name of a template: without the direction marks that a right-to-left screen adds. */
export function templateName(text: string): string {
  return text.replace(/[\u2066-\u2069]/g, '').slice(0, 80);
}
