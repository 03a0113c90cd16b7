/*
 * Checks and normalises the parts of a custom field's definition: its choices, its configuration
 * and its roles. Each exported cleaner takes raw input and returns the value to store, or throws
 * an invalid error with a message for the person. cleanConfig puts its result together from
 * smaller cleaners chosen by field type, and these read numbers through numberOrUndefined and
 * wholeOrUndefined, where undefined means that no limit was set.
 */
import { toNumber } from '../../../shared/customFields/answers.ts';
import {
  type CustomFieldConfig,
  type CustomFieldOption,
  freeName,
  keyFromLabel,
} from '../../../shared/customFields/definition.ts';
import { CUSTOM_FILE_TYPES, describeSize, MAX_CUSTOM_FILE_KB } from '../../../shared/customFields/files.ts';
import { compilePattern, MAX_PATTERN_LENGTH } from '../../../shared/customFields/pattern.ts';
import {
  CHOICE_TYPES,
  type CustomFieldType,
  NUMBER_TYPES,
  TEXT_TYPES,
} from '../../../shared/customFields/types.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { invalid } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';

/** Brings what the editor sends of a field into the form in which it is kept, or refuses it. */

type Input = ChannelData<'customFields.saveDefinition'>;

const MAX_CHOICES = 100;

/**
 * Trims before it cuts, so blanks in front do not use up the length. Text that is blank or absent
 * becomes undefined.
 */
export function trimmed(text: string | null | undefined, longest: number): string | undefined {
  return text?.trim().slice(0, longest) || undefined;
}

/** The same text to a person: "Colour" and "colour" are one label. */
export const sameText = (one: string, other: string): boolean => one.toLowerCase() === other.toLowerCase();

/**
 * Gives every choice the value that answers keep. One that sends a value of the field's present options keeps it,
 * so a choice can get a new label without losing its answers, and no new choice ever takes a kept value.
 */
export function cleanOptions(
  type: CustomFieldType,
  sent: NonNullable<Input['options']>,
  previous: readonly CustomFieldOption[],
): CustomFieldOption[] {
  if (!CHOICE_TYPES.includes(type)) return [];
  const labels = sent.map((option) => trimmed(option.label, 80) ?? '');
  if (labels.includes('')) throw invalid(msg('errors.custom_fields.every_choice_needs_label'));
  if (labels.length === 0) throw invalid(msg('errors.custom_fields.add_least_one_choice'));
  if (labels.length > MAX_CHOICES) throw invalid(msg('errors.custom_fields.field_most_100_choices'));
  // Finds the second of two equal labels, so for B and b the message names b.
  const twice = labels.find((label, at) => labels.slice(0, at).some((other) => sameText(label, other)));
  if (twice) throw invalid(msg('errors.custom_fields.choice_o_label_listed_twice', { o_label: twice }));

  // Kept values are claimed in a first pass over the whole list, before any new name is made.
  // Otherwise a new choice placed above a kept one could be given that one's value, and with it
  // its answers.
  const taken = new Set<string>();
  const kept = sent.map((option) => {
    const value = trimmed(option.value, 60);
    // A value that the field does not have, or that an earlier choice in the list already claimed,
    // is not kept; that choice gets a name made from its label.
    if (!value || taken.has(value) || !previous.some((old) => old.value === value)) return null;
    taken.add(value);
    return value;
  });
  return labels.map((label, at) => ({ label, value: kept[at] ?? freeName(keyFromLabel(label), taken) }));
}

/** Keeps what applies to the type. The default answer is looked at later: it has to pass these very rules. */
export function cleanConfig(type: CustomFieldType, raw: NonNullable<Input['config']>): CustomFieldConfig {
  // Spreading false adds nothing, so rules of other types drop out here. For a decimal field,
  // absent decimals become 2, 9 becomes 6, and a negative or broken number is refused.
  return withoutBlanks({
    // A switch always has an answer.
    required: (type !== 'toggle' && raw.required) || undefined,
    show_in_list: raw.show_in_list || undefined,
    placeholder: trimmed(raw.placeholder, 120),
    help_text: trimmed(raw.help_text, 300),
    ...(TEXT_TYPES.includes(type) && cleanTextRules(type, raw)),
    ...((NUMBER_TYPES.includes(type) || type === 'multiselect') && cleanLimits(type, raw)),
    ...(type === 'decimal' && { decimals: Math.min(wholeOrUndefined(raw.decimals, 0) ?? 2, 6) }),
    ...(type === 'file' && cleanFileRules(raw)),
  });
}

/**
 * Only undefined drops out. A limit of 0 is a real limit and stays.
 */
function withoutBlanks(config: CustomFieldConfig): CustomFieldConfig {
  return Object.fromEntries(Object.entries(config).filter(([, value]) => value !== undefined));
}

function cleanTextRules(type: CustomFieldType, raw: CustomFieldRules): CustomFieldConfig {
  const pattern = raw.pattern?.trim() || undefined;
  // The length is tested first, so an overlong pattern is never compiled.
  if (pattern && pattern.length > MAX_PATTERN_LENGTH) {
    throw invalid(
      msg('errors.custom_fields.keep_pattern_under_max_pattern_length', {
        MAX_PATTERN_LENGTH: String(MAX_PATTERN_LENGTH),
      }),
    );
  }
  if (pattern && !compilePattern(pattern)) {
    throw invalid(msg('errors.custom_fields.pattern_not_valid_regular_expression'));
  }
  const shortest = wholeOrUndefined(raw.min_length, 0);
  const longest = wholeOrUndefined(raw.max_length, 1);
  if (shortest !== undefined && longest !== undefined && shortest > longest) {
    throw invalid(msg('errors.custom_fields.shortest_answer_cannot_longer_than'));
  }
  // A shortest length of 0 demands nothing and is left out. A longest length of 5000 is lowered to
  // 2000, but stays as it is for a textarea. The message is kept only along with a pattern.
  return {
    pattern,
    pattern_message: pattern && trimmed(raw.pattern_message, 120),
    min_length: shortest || undefined,
    max_length: longest && Math.min(longest, type === 'textarea' ? 20_000 : 2000),
  };
}

function cleanLimits(type: CustomFieldType, raw: CustomFieldRules): CustomFieldConfig {
  const [min, max] = [numberOrUndefined(raw.min), numberOrUndefined(raw.max)];
  if (min !== undefined && max !== undefined && min > max) {
    throw invalid(msg('errors.custom_fields.smallest_value_cannot_above_largest'));
  }
  // Only decimal fields may have fractions in their limits. Currency limits count minor units, so
  // 1.5 is refused there with a message of its own.
  if (type !== 'decimal' && [min, max].some((limit) => limit !== undefined && !Number.isInteger(limit))) {
    throw invalid(
      type === 'currency'
        ? msg('errors.custom_fields.limits_amounts_minor_units')
        : msg('errors.custom_fields.limits_must_whole_numbers'),
    );
  }
  return { min, max };
}

function cleanFileRules(raw: CustomFieldRules): CustomFieldConfig {
  // Case and a leading dot do not matter: .PDF and pdf become the one entry pdf.
  const types = [...new Set((raw.file_types ?? []).map((type) => type.toLowerCase().replace(/^\./, '')))];
  const unknown = types.filter((type) => !CUSTOM_FILE_TYPES.some((known) => known === type));
  if (unknown.length > 0) {
    throw invalid(
      msg('errors.custom_fields.files_type_unknown_cannot_accepted', { unknown: unknown.join(', ') }),
    );
  }
  const size = wholeOrUndefined(raw.max_size_kb, 1);
  // Too large a size is refused and not lowered, unlike the text length above.
  if (size && size > MAX_CUSTOM_FILE_KB) {
    throw invalid(
      msg('errors.custom_fields.file_most_max_custom_file_kb', {
        MAX_CUSTOM_FILE_KB: describeSize(MAX_CUSTOM_FILE_KB),
      }),
    );
  }
  // An empty list of types is stored as no rule at all.
  return { file_types: types.length > 0 ? types : undefined, max_size_kb: size };
}

type CustomFieldRules = NonNullable<Input['config']>;

function numberOrUndefined(raw: unknown): number | undefined {
  const number = toNumber(raw);
  if (number === null) return undefined;
  if (!Number.isFinite(number)) throw invalid(msg('errors.custom_fields.limits_must_numbers'));
  return number;
}

/**
 * The lowest number allowed depends on the rule: 0 for a shortest length or for decimals, 1 for a
 * longest length or a file size.
 */
function wholeOrUndefined(raw: unknown, least: number): number | undefined {
  const number = numberOrUndefined(raw);
  if (number !== undefined && (!Number.isInteger(number) || number < least)) {
    throw invalid(msg('errors.custom_fields.limits_must_whole_numbers_min_more', { min: String(least) }));
  }
  return number;
}

/**
 * Roles that were deleted since the field was limited to them drop out. The last ones stay: a list without any role
 * would mean everybody.
 */
export function cleanRoles(
  ctx: ServiceContext,
  sent: readonly string[],
  stored: readonly string[] = [],
): string[] {
  const codes = [...new Set(sent.map((code) => code.trim()).filter(Boolean))];
  const isRole = ctx.db.prepare('SELECT 1 FROM roles WHERE code = ? AND deleted_at IS NULL');
  const live = codes.filter((code) => isRole.get(code));
  // A code that is no live role passes only if the field already had it; any other is taken for a
  // mistake and refused.
  const unknown = codes.filter((code) => !live.includes(code) && !stored.includes(code));
  if (unknown.length > 0) {
    throw invalid(msg('errors.custom_fields.there_no_role_called_unknown', { unknown: unknown.join(', ') }));
  }
  // With night deleted, night and day become day alone, while night by itself stays night. An
  // empty list that was sent stays empty.
  return live.length > 0 ? live : codes;
}
