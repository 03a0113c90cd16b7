import { addDays } from '../days.ts';
import { english } from '../i18n/english.ts';
import type { MessageArguments, MessageKey } from '../i18n/keys.ts';
import { clamp, roundTo } from '../rounding.ts';
import { latinDigits } from '../typedNumbers.ts';
import type {
  CustomFieldConfig,
  CustomFieldDefinition,
  CustomFieldFile,
  CustomFieldOption,
  CustomFieldValue,
} from './definition.ts';
import { allowedFileTypes, CUSTOM_FILE_NAME, describeSize, fileLimitKb } from './files.ts';
import { compilePattern } from './pattern.ts';
import type { CustomFieldType } from './types.ts';

/** An answer as it is stored, null for none, or why it is refused, in English: `sayAgain` says it to the reader. */
export type CheckedAnswer = { value: CustomFieldValue | null; error?: string };

/** Also fits a field that is still being edited. */
export type AnswerableField = Pick<CustomFieldDefinition, 'field_type' | 'options'> & {
  config?: CustomFieldConfig | null;
};

const good = (value: CustomFieldValue | null): CheckedAnswer => ({ value });
const refused = <Key extends MessageKey>(key: Key, ...params: MessageArguments<Key>): CheckedAnswer => ({
  value: null,
  error: english(key, ...params),
});

/**
 * Tests one answer and brings it to the form in which it is stored. Screens and services use this same rule; `money`
 * writes an amount for the reason of a refusal.
 */
export function checkCustomValue(
  field: AnswerableField,
  answer: unknown,
  money: (amount: number) => string = String,
): CheckedAnswer {
  const type = field.field_type;
  const config = field.config ?? {};
  if (answer === null || answer === undefined) return good(null);
  if (typeof answer === 'string' && answer.trim() === '' && type !== 'multiselect') return good(null);

  switch (type) {
    case 'text':
    case 'textarea':
    case 'email':
    case 'phone':
    case 'url':
      return checkText(type, config, answer);
    case 'integer':
    case 'decimal':
    case 'currency':
      return checkNumber(type, config, answer, type === 'currency' ? money : String);
    case 'date':
    case 'time':
    case 'datetime':
      return checkMoment(type, answer);
    case 'select':
    case 'radio':
      return field.options.some((option) => option.value === answer)
        ? good(String(answer))
        : refused('errors.answer.one_option');
    case 'multiselect':
      return checkChoices(field.options, config, answer);
    case 'checkbox':
    case 'toggle':
      if (answer === true || answer === 1 || answer === '1' || answer === 'true') return good(true);
      if (answer === false || answer === 0 || answer === '0' || answer === 'false') return good(false);
      return refused('errors.answer.yes_or_no');
    case 'file':
      return checkFile(config, answer);
    default:
      // A field that a newer version made, and this one does not know.
      return refused('errors.answer.unknown_kind');
  }
}

/** Whether an answer counts as not given. A checkbox that must be ticked is not answered by false. */
export function isEmptyValue(value: unknown, type?: CustomFieldType): boolean {
  if (value === null || value === undefined || value === '') return true;
  if (Array.isArray(value)) return value.length === 0;
  return value === false && type === 'checkbox';
}

function defaultMaxLength(type: CustomFieldType): number {
  if (type === 'textarea') return 5000;
  return type === 'url' ? 2000 : 255;
}

function checkText(type: CustomFieldType, config: CustomFieldConfig, answer: unknown): CheckedAnswer {
  if (typeof answer !== 'string' && typeof answer !== 'number') return refused('errors.answer.text');
  let text = String(answer).trim();
  if (type === 'email') {
    text = text.toLowerCase();
    if (!isEmail(text)) return refused('errors.answer.email');
  }
  if (type === 'phone') {
    text = latinDigits(text).trim();
    if (!isPhone(text)) return refused('errors.answer.phone');
  }
  if (type === 'url') {
    if (!/^[a-z][a-z0-9+.-]*:/i.test(text)) text = `https://${text}`;
    if (!isWebAddress(text)) return refused('errors.answer.web_address');
  }

  const shortest = config.min_length ?? 0;
  const longest = config.max_length || defaultMaxLength(type);
  if (text.length < shortest) return refused('errors.answer.too_short', { count: shortest });
  if (text.length > longest) return refused('errors.answer.too_long', { count: longest });

  const matches = compilePattern(config.pattern);
  if (matches && !matches(text)) {
    const error = config.pattern_message?.trim();
    return error ? { value: null, error } : refused('errors.answer.format');
  }
  return good(text);
}

/** Somebody, one at sign, and a domain with a dot and two characters behind it. */
function isEmail(text: string): boolean {
  const [name, domain, ...more] = text.split('@');
  if (!name || !domain || more.length > 0 || /\s/.test(text)) return false;
  const dot = domain.indexOf('.', 1);
  return dot > 0 && domain.length - dot > 2;
}

function isPhone(text: string): boolean {
  const digits = text.replace(/\D/g, '').length;
  return /^\+?[\d\s().-]{5,24}$/.test(text) && digits >= 5 && digits <= 15;
}

function isWebAddress(text: string): boolean {
  if (!URL.canParse(text)) return false;
  const { protocol, hostname } = new URL(text);
  return /^https?:$/.test(protocol) && (hostname.includes('.') || hostname === 'localhost');
}

function checkNumber(
  type: 'integer' | 'decimal' | 'currency',
  config: CustomFieldConfig,
  answer: unknown,
  write: (limit: number) => string,
): CheckedAnswer {
  let number = toNumber(answer);
  if (number === null || !Number.isFinite(number)) return refused('errors.answer.number');
  if (type === 'integer' && !Number.isInteger(number)) return refused('errors.answer.whole_number');
  if (type === 'currency' && !Number.isInteger(number)) return refused('errors.answer.amount');
  if (!Number.isSafeInteger(Math.trunc(number))) return refused('errors.answer.too_large');

  if (type === 'decimal') {
    const places = clamp(config.decimals ?? 2, 0, 6);
    const rounded = roundTo(number, places);
    if (Math.abs(rounded - number) > 1e-9) {
      return places === 0
        ? refused('errors.answer.whole_number')
        : refused('errors.answer.decimals', { count: places });
    }
    number = rounded;
  }
  if (config.min != null && number < config.min)
    return refused('errors.answer.least', { limit: write(config.min) });
  if (config.max != null && number > config.max)
    return refused('errors.answer.most', { limit: write(config.max) });
  return good(number);
}

/** The number that an answer holds, NaN for other text, null for what is neither text nor number. */
export function toNumber(answer: unknown): number | null {
  if (typeof answer === 'number') return answer;
  if (typeof answer !== 'string' || answer.trim() === '') return null;
  // Otherwise "0x10" would be 16.
  return /^\s*[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?\s*$/i.test(answer) ? Number(answer) : Number.NaN;
}

const DATE = /^\d{4}-\d{2}-\d{2}$/;
const TIME = /^((?:[01]\d|2[0-3]):[0-5]\d)(?::[0-5]\d)?$/;
const DATETIME = /^(\d{4}-\d{2}-\d{2})[T ]((?:[01]\d|2[0-3]):[0-5]\d)(?::[0-5]\d(?:\.\d+)?)?$/;

/** Whether a text names a day of the calendar. */
function realDate(text: string): boolean {
  return DATE.test(text) && addDays(text, 0) === text;
}

function checkMoment(type: 'date' | 'time' | 'datetime', answer: unknown): CheckedAnswer {
  const text = typeof answer === 'string' ? answer.trim() : '';
  if (type === 'date') return realDate(text) ? good(text) : refused('errors.answer.date');
  if (type === 'time') {
    const [, time] = TIME.exec(text) ?? [];
    return time ? good(time) : refused('errors.answer.time');
  }
  const [, date, time] = DATETIME.exec(text) ?? [];
  return date && time && realDate(date) ? good(`${date}T${time}`) : refused('errors.answer.date_and_time');
}

function checkChoices(
  options: readonly CustomFieldOption[],
  config: CustomFieldConfig,
  answer: unknown,
): CheckedAnswer {
  const typed = typeof answer === 'string' ? [answer].filter(Boolean) : answer;
  if (!Array.isArray(typed) || !typed.every((item) => options.some((option) => option.value === item))) {
    return refused('errors.answer.options');
  }
  const chosen = options.map((option) => option.value).filter((value) => typed.includes(value));
  if (chosen.length === 0) return good(null);
  if (config.min != null && chosen.length < config.min)
    return refused('errors.answer.choose_least', { limit: String(config.min) });
  if (config.max != null && chosen.length > config.max)
    return refused('errors.answer.choose_most', { limit: String(config.max) });
  return good(chosen);
}

function checkFile(config: CustomFieldConfig, answer: unknown): CheckedAnswer {
  if (typeof answer !== 'object' || answer === null) return refused('errors.answer.file');
  const { file, name, size }: { [key in keyof CustomFieldFile]?: unknown } = answer;
  if (typeof file !== 'string' || !CUSTOM_FILE_NAME.test(file)) return refused('errors.answer.file');

  const extension = file.slice(file.lastIndexOf('.') + 1);
  const allowed = allowedFileTypes(config);
  if (!allowed.some((type) => type === extension)) {
    return refused('errors.answer.file_type', { types: allowed.join(', ').toUpperCase() });
  }
  const bytes = toNumber(size);
  if (bytes === null || !Number.isFinite(bytes) || bytes < 0) return refused('errors.answer.file');
  const limit = fileLimitKb(config);
  if (bytes > limit * 1024) return refused('errors.answer.file_size', { size: describeSize(limit) });
  const shown = typeof name === 'string' ? name.trim().slice(0, 200) : '';
  return good({ file, name: shown || file, size: bytes, type: extension });
}
