/*
 * Looks up the display texts of custom field kinds and field types through translation keys built
 * from their key or type. The record lookups also hand the kind's own label or description to tk,
 * while the type lookups rely on the translations alone.
 */
import type { CustomFieldKind } from '../../../main/services/customFields/records.ts';
import type { CustomFieldType } from '../../../shared/customFields/types.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';

export const recordName = ({ tk }: Translator, { key, label }: CustomFieldKind) =>
  tk(`settings.custom_fields.record.${key}.name`, undefined, label);

export const recordHint = ({ tk }: Translator, { key, description }: CustomFieldKind) =>
  tk(`settings.custom_fields.record.${key}.hint`, undefined, description);

export const recordInSentence = ({ tk }: Translator, { key, label }: CustomFieldKind) =>
  tk(`settings.custom_fields.record.${key}.in_sentence`, undefined, label);

export const typeName = ({ t }: Translator, type: CustomFieldType) =>
  t(`settings.custom_fields.type.${type}.name`);

export const typeHint = ({ t }: Translator, type: CustomFieldType) =>
  t(`settings.custom_fields.type.${type}.hint`);
