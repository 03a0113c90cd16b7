import type { CustomFieldDefinition, CustomFieldFile } from '../../../shared/customFields/definition.ts';
import { formatCustomValue } from '../../../shared/customFields/format.ts';
import { date, money, swapMarks } from '../../core/formatting.ts';
import { currentT } from '../../core/language.ts';

/** A stored answer as people read it. */
export function displayCustomValue(
  field: Pick<CustomFieldDefinition, 'field_type' | 'options'>,
  value: unknown,
): string {
  const { t } = currentT();
  return formatCustomValue(field, value, {
    money,
    number: (number) => swapMarks(String(number)),
    date,
    dateTime: localDateTime,
    yes: t('common.yes'),
    no: t('common.no'),
  });
}

/** A moment without a time zone, such as "2026-03-14T14:30": the same on every screen. */
export function localDateTime(text: string): string {
  const [day, time] = text.split('T');
  return time ? `${date(day)} ${time}` : date(day);
}

export function isFileAnswer(value: unknown): value is CustomFieldFile {
  return typeof value === 'object' && value !== null && !Array.isArray(value) && 'file' in value;
}
