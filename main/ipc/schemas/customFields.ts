/*
 * Describes the input for defining custom fields, ordering them, and reading or uploading their
 * values. A module name and a field key or record key together point to a value, so those small
 * schemas are shared by the calls. The rules inside a field's config are checked for type and size
 * here, not against each other.
 */
import { z } from 'zod';

import { CUSTOM_FIELD_TYPES } from '../../../shared/customFields/types.ts';

const module = z.string().trim().min(1).max(40);
/**
 * Checked for length alone, not for the form of a UUID.
 */
const uuid = z.string().max(40);
const fieldKey = z.string().max(48);
const recordKey = z.string().max(200);
/**
 * Negative numbers and fractions pass, and null is accepted like a missing value.
 */
const limit = z.number().nullish();
/**
 * May be left out, but not null. An empty list is valid and differs from a missing one.
 */
const roles = z.array(z.string().max(60)).max(100).optional();

/**
 * Zod drops keys that aren't listed, so a new setting must be added here or it is lost before the
 * service gets it. The default value may be of any type, and the pattern is kept as text without
 * being tried as an expression.
 */
const config = z.object({
  required: z.boolean().optional(),
  default_value: z.unknown().optional(),
  placeholder: z.string().max(120).optional(),
  help_text: z.string().max(300).optional(),
  pattern: z.string().max(200, 'Keep the pattern under 200 characters').optional(),
  pattern_message: z.string().max(120).optional(),
  min_length: limit,
  max_length: limit,
  min: limit,
  max: limit,
  decimals: z.int().min(0).max(6).optional(),
  file_types: z.array(z.string().max(10)).max(20).optional(),
  max_size_kb: z.int().min(1).nullish(),
  show_in_list: z.boolean().optional(),
});

/**
 * The accepted types are read from CUSTOM_FIELD_TYPES, so a type added there passes here at once.
 * A choice needs a label, while its value may be left out.
 */
const customFieldDefinitionInput = () =>
  z.object({
    uuid: uuid.optional(),
    module,
    label: z.string().trim().min(1, 'Give the field a label').max(80, 'Keep the label under 80 characters'),
    field_key: z.string().trim().max(48).nullish(),
    field_type: z.enum(CUSTOM_FIELD_TYPES.map((info) => info.type)),
    options: z
      .array(z.object({ value: z.string().max(60).nullish(), label: z.string().max(80) }))
      .max(100, 'A field can have at most 100 choices')
      .optional(),
    config: config.optional(),
    visible_roles: roles,
    editable_roles: roles,
  });

/**
 * An upload of 10 MB becomes between 13.3 and 14 million characters, depending on how a megabyte
 * is counted, so it fits under the limit of 15,000,000. Raise the two together.
 */
export const customFieldSchemas = {
  'customFields.modules': () => z.object({}),
  'customFields.definitions': () => z.object({ module, includeArchived: z.boolean().optional() }),
  'customFields.roles': () => z.object({}),
  'customFields.saveDefinition': customFieldDefinitionInput,
  'customFields.archiveDefinition': () => z.object({ uuid, archived: z.boolean() }),
  'customFields.deleteDefinition': () => z.object({ uuid }),
  'customFields.reorder': () => z.object({ module, uuids: z.array(uuid).max(500) }),
  'customFields.form': () => z.object({ module }),
  'customFields.values': () => z.object({ module, record_key: recordKey }),
  'customFields.valuesFor': () => z.object({ module, record_keys: z.array(recordKey).max(5000) }),
  // The largest file that any field accepts is 10 MB, a third more as text.
  'customFields.upload': () =>
    z.object({ module, field_key: fieldKey, name: z.string().max(500), data: z.string().max(15_000_000) }),
  'customFields.download': () => z.object({ module, record_key: recordKey, field_key: fieldKey }),
};
