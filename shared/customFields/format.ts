/*
 * Turns a stored answer into text for display, choosing by the field's type and then testing that
 * the value has the shape this type needs. The caller must supply the money formatter and may
 * supply the rest; without them numbers and days show nearly as stored.
 */
import type { CustomFieldDefinition, CustomFieldOption } from './definition.ts';

export type AnswerFormatter = {
  money: (amount: number) => string;
  number?: (number: number) => string;
  date?: (day: string) => string;
  /** Of "YYYY-MM-DDTHH:MM". */
  dateTime?: (moment: string) => string;
  yes?: string;
  no?: string;
};

/** The label of a chosen option; one that has since been removed shows as it was stored. */
function optionLabel(options: readonly CustomFieldOption[], value: string): string {
  return options.find((option) => option.value === value)?.label ?? value;
}

/** A stored answer as text; nothing for an answer that does not fit its field. */
export function formatCustomValue(
  field: Pick<CustomFieldDefinition, 'field_type' | 'options'>,
  value: unknown,
  format: AnswerFormatter,
): string {
  // Zero and false must get past this line, because they are real answers: 0 in an integer field
  // shows as "0".
  if (value === null || value === undefined || value === '') return '';
  const text = typeof value === 'string' ? value : null;
  const number = typeof value === 'number' ? value : null;
  switch (field.field_type) {
    case 'currency':
      return number === null ? '' : format.money(number);
    case 'integer':
    case 'decimal':
      return number === null ? '' : (format.number ?? String)(number);
    case 'checkbox':
    case 'toggle':
      // Only the boolean true is a yes, so the caller must pass booleans: the number 1 gives the
      // word for no.
      return value === true ? (format.yes ?? 'Yes') : (format.no ?? 'No');
    case 'select':
    case 'radio':
      return text === null ? '' : optionLabel(field.options, text);
    case 'multiselect':
      return Array.isArray(value)
        ? value.map((item) => optionLabel(field.options, String(item))).join(', ')
        : '';
    case 'file':
      // Null has already returned above, so `in` can't throw here.
      return typeof value === 'object' && 'name' in value ? String(value.name) : '';
    case 'date':
      return text === null ? '' : (format.date?.(text) ?? text);
    case 'datetime':
      return text === null ? '' : (format.dateTime?.(text) ?? text.replace('T', ' '));
    default:
      return typeof value === 'object' ? '' : String(value);
  }
}
