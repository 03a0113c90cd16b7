/*
 * Converts a custom field between its stored form and the draft that the editor works on.
 * `draftOf` opens a field as text and lists that inputs can hold; `definitionOf` and
 * `definitionInput` lead back, one for display and one for saving, and share `configOf` for the
 * limits. The functions change neither the draft nor its lists but return new objects, which the
 * form takes as patches.
 */
import type { ChannelInput } from '../../../main/ipc/schemas/index.ts';
import type { AnsweredDefinition } from '../../../main/services/customFields/records.ts';
import { type CustomFieldConfig, freeName, keyFromLabel } from '../../../shared/customFields/definition.ts';
import {
  CHOICE_TYPES,
  type CustomFieldType,
  NUMBER_TYPES,
  TEXT_TYPES,
} from '../../../shared/customFields/types.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { moneyInput, parseMoney } from '../../core/formatting.ts';

export type LimitName = 'min' | 'max' | 'min_length' | 'max_length' | 'max_size_kb';

/** A field while it is edited. */
export type CustomFieldDraft = {
  label: string;
  field_key: string;
  /** The key no longer follows the label. */
  keyTouched: boolean;
  field_type: CustomFieldType;
  /** A choice that was added here has no value yet. `key` stays with it while it is moved. */
  options: { key: number; value: string | null; label: string }[];
  config: Omit<CustomFieldConfig, LimitName>;
  /** As typed; amounts in major units. */
  limits: Record<LimitName, string>;
  visible_roles: string[];
  editable_roles: string[];
};

export function draftOf(field: AnsweredDefinition | null): CustomFieldDraft {
  // Takes the limits out of the config, because the draft holds them apart as text; `configOf`
  // puts them back.
  const { min, max, min_length, max_length, max_size_kb, ...config } = field?.config ?? {};
  const text = (limit?: number) => String(limit ?? '');
  // Only `min` and `max` can be amounts, so the other limits use `text` directly. An unset limit
  // becomes '' and not "undefined".
  const bound = (limit?: number) =>
    limit !== undefined && field?.field_type === 'currency' ? moneyInput(limit) : text(limit);
  return {
    label: field?.label ?? '',
    field_key: field?.field_key ?? '',
    keyTouched: field !== null,
    field_type: field?.field_type ?? 'text',
    options: (field?.options ?? []).map((option, key) => ({ ...option, key })),
    config,
    limits: {
      min: bound(min),
      max: bound(max),
      min_length: text(min_length),
      max_length: text(max_length),
      max_size_kb: text(max_size_kb),
    },
    visible_roles: field?.visible_roles ?? [],
    editable_roles: field?.editable_roles ?? [],
  };
}

/**
 * One above the highest key present, so keys 0 and 2 give 3. The -1 makes the first key of an
 * empty list 0.
 */
export function withBlankChoice(options: CustomFieldDraft['options']): CustomFieldDraft['options'] {
  return [...options, { key: Math.max(-1, ...options.map(({ key }) => key)) + 1, value: null, label: '' }];
}

/** The choices as they were changed. The default answer follows its choice to a new name, and goes with it. */
export function withChoices(
  t: Translator,
  draft: CustomFieldDraft,
  options: CustomFieldDraft['options'],
): Pick<CustomFieldDraft, 'options' | 'config'> {
  // Both lists run parallel to the draft's options, so an index in one is valid in the other. For
  // a type without choices both are empty and the default answer goes.
  const before = definitionOf(t, draft).options;
  const after = definitionOf(t, { ...draft, options }).options;
  // From old value to position, to key, to new position, to new value. If "Radio" with key 0 is
  // renamed to "Wireless", "radio" leads to key 0 and on to "wireless". A removed choice is not
  // found and gives undefined, which the `flatMap` below drops from a list.
  const renamed = (value: unknown) => {
    const key = draft.options[before.findIndex((option) => option.value === value)]?.key;
    return after[options.findIndex((option) => option.key === key)]?.value;
  };
  const usual = draft.config.default_value;
  const default_value = Array.isArray(usual)
    ? usual.flatMap((value) => renamed(value) ?? [])
    : renamed(usual);
  return { options, config: { ...draft.config, default_value } };
}

/**
 * Limits typed for another type stay in the draft but are not sent, as they are not named here.
 */
function limitsFor(type: CustomFieldType): LimitName[] {
  if (TEXT_TYPES.includes(type)) return ['min_length', 'max_length'];
  if (NUMBER_TYPES.includes(type) || type === 'multiselect') return ['min', 'max'];
  return type === 'file' ? ['max_size_kb'] : [];
}

function configOf({ field_type, config, limits }: CustomFieldDraft): CustomFieldConfig {
  const read = field_type === 'currency' ? parseMoney : Number;
  // Blank limits have to go before they are read: `Number('')` is 0 and would turn "no limit" into
  // a limit of 0.
  const given = limitsFor(field_type).filter((name) => limits[name].trim() !== '');
  return { ...config, ...Object.fromEntries(given.map((name) => [name, read(limits[name])])) };
}

/** The field as forms will show it. New choices get the values that the service will give them. */
export function definitionOf({ t }: Translator, draft: CustomFieldDraft) {
  const choices = CHOICE_TYPES.includes(draft.field_type) ? draft.options : [];
  // Stored values are gathered before new ones are handed out, so a new choice cannot take the
  // value of a stored one further down the list.
  const taken = new Set(choices.flatMap(({ value }) => value ?? []));
  return {
    field_key: draft.field_key || keyFromLabel(draft.label),
    label: draft.label.trim() || t('settings.custom_fields.new_field'),
    field_type: draft.field_type,
    config: configOf(draft),
    options: choices.map(({ value, label }, index) => ({
      value: value ?? freeName(keyFromLabel(label || `choice ${index + 1}`), taken),
      label: label || t('settings.custom_fields.choice_n', { no: index + 1 }),
    })),
  };
}

/**
 * Unlike `definitionOf` it makes nothing up: a new choice goes out with a null value, and so does
 * a key that only followed the label.
 */
export function definitionInput(
  draft: CustomFieldDraft,
): Omit<ChannelInput<'customFields.saveDefinition'>, 'module'> {
  const { label, field_type, visible_roles, editable_roles } = draft;
  return {
    label,
    field_key: draft.keyTouched ? draft.field_key : null,
    field_type,
    options: CHOICE_TYPES.includes(field_type)
      ? draft.options.map(({ value, label }) => ({ value, label }))
      : [],
    config: configOf(draft),
    visible_roles,
    editable_roles,
  };
}
