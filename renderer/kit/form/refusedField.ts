import { currentT } from '../../core/language.ts';
import { errorMessage, isPosError } from '../../core/refusals.ts';

/**
 * The field that a refusal is about, and what to say there. It is the one that `byKey` gives for the refusal's message
 * key or code, else the one that the refusal names itself (`details.field`, as every refused input schema does).
 */
export function refusedField(
  failure: unknown,
  onScreen: (name: string) => boolean,
  byKey: Readonly<Record<string, string | undefined>> = {},
): { name: string; message: string } | null {
  if (!isPosError(failure)) return null;
  const { key = '', code, details } = failure;
  const mapped = new Map(Object.entries(byKey));
  const path = typeof details === 'object' && details && 'field' in details ? String(details.field) : '';
  const name = [mapped.get(key), mapped.get(code), path, ...path.split('.')].find(
    (one) => one && onScreen(one),
  );
  if (!name) return null;

  // These two texts spell out the column's name, which the field's own label says better.
  const { t } = currentT();
  if (key === 'errors.validation.field_required') return { name, message: t('common.form.required') };
  if (key === 'errors.validation.field_invalid') return { name, message: t('common.form.invalid') };
  return { name, message: errorMessage(failure) };
}
