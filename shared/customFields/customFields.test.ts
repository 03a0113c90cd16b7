import { describe, expect, it } from 'vitest';
import { type AnswerableField, checkCustomValue, isEmptyValue } from './answers.ts';
import { canEditField, FIELD_KEY_PATTERN, keyFromLabel } from './definition.ts';
import { describeSize } from './files.ts';
import { formatCustomValue } from './format.ts';
import { canChangeType } from './types.ts';

type Field = Partial<AnswerableField>;
const options = ['a', 'b', 'c'].map((value) => ({ value, label: value.toUpperCase() }));
const check = (field_type: AnswerableField['field_type'], config: Field['config'], answer: unknown) =>
  checkCustomValue({ field_type, options, config }, answer);
const file = (name: string, size: unknown = 10) => ({ file: `cf-${'0a'.repeat(12)}.${name}`, size });

describe('an answer', () => {
  it.each([
    ['text', {}, ' Ada ', 'Ada'],
    ['text', {}, 12, '12'],
    ['text', {}, '   ', null],
    ['text', { pattern: '\\d{3}' }, '123', '123'],
    ['text', { pattern: '(' }, 'any', 'any'],
    ['textarea', {}, 'x'.repeat(5000), 'x'.repeat(5000)],
    ['email', {}, 'Ada@Example.COM', 'ada@example.com'],
    ['phone', {}, '+44 (0)20 7946 0958', '+44 (0)20 7946 0958'],
    ['phone', {}, '٠٥٠ ١٢٣ ٤٥٦٧', '050 123 4567'],
    ['url', {}, 'example.com/a b', 'https://example.com/a b'],
    ['url', {}, 'http://localhost:80', 'http://localhost:80'],
    ['integer', {}, '12', 12],
    ['integer', {}, '1e3', 1000],
    ['integer', {}, 2 ** 53 - 1, 2 ** 53 - 1],
    ['decimal', {}, 2.35 + 1e-13, 2.35],
    ['date', {}, ' 2028-02-29 ', '2028-02-29'],
    ['time', {}, '07:30:59', '07:30'],
    ['datetime', {}, '2026-03-01 14:05:09.123', '2026-03-01T14:05'],
    ['select', {}, 'b', 'b'],
    ['multiselect', {}, ['c', 'a', 'c'], ['a', 'c']],
    ['multiselect', { min: 2 }, [], null],
    ['multiselect', {}, '', null],
    ['checkbox', {}, 'true', true],
    ['toggle', {}, 0, false],
    [
      'file',
      { file_types: ['.JPG'] },
      file('jpeg'),
      { ...file('jpeg'), name: file('jpeg').file, type: 'jpeg' },
    ],
  ] as const)('to a %s field with %j: %j is kept', (type, config, answer, value) => {
    expect(check(type, config as Field['config'], answer)).toEqual({ value });
  });

  it.each([
    ['text', {}, true, 'Enter text'],
    ['text', {}, 'x'.repeat(256), 'Use at most 255 characters'],
    ['text', { max_length: 1 }, 'ab', 'Use at most 1 character'],
    ['text', { min_length: 3 }, 'ab', 'Use at least 3 characters'],
    ['text', { pattern: '\\d{3}' }, '1234', 'This is not in the expected format'],
    ['text', { pattern: 'a|b', pattern_message: ' A or B ' }, 'ab', 'A or B'],
    ['email', {}, 'ada@b.c', 'Enter an email address, like name@example.com'],
    ['email', {}, 'a@b@example.com', 'Enter an email address, like name@example.com'],
    ['phone', {}, '1234', 'Enter a phone number: digits, spaces, + and brackets'],
    ['phone', {}, '1234567890123456', 'Enter a phone number: digits, spaces, + and brackets'],
    ['url', {}, 'ftp://example.com', 'Enter a web address, like https://example.com'],
    ['url', {}, 'javascript:alert(1)', 'Enter a web address, like https://example.com'],
    ['url', {}, 'shop', 'Enter a web address, like https://example.com'],
    ['integer', {}, true, 'Enter a number'],
    ['integer', {}, '1,000', 'Enter a number'],
    ['integer', {}, 'Infinity', 'Enter a number'],
    ['integer', {}, '0x10', 'Enter a number'],
    ['integer', {}, 12.5, 'Enter a whole number'],
    ['integer', {}, 2 ** 53, 'That number is too large'],
    ['currency', {}, 12.5, 'Enter an amount of money'],
    ['currency', { min: 100 }, 99, 'Must be at least 100'],
    ['decimal', { max: 2 }, 2.5, 'Must be at most 2'],
    ['decimal', {}, 2.345, 'Use at most 2 decimal places'],
    ['decimal', { decimals: 1 }, 2.34, 'Use at most 1 decimal place'],
    ['decimal', { decimals: 0 }, 2.5, 'Enter a whole number'],
    ['date', {}, '2026-02-29', 'Enter a date'],
    ['date', {}, '2026-03-01T10:00', 'Enter a date'],
    ['time', {}, '7:30', 'Enter a time, like 14:30'],
    ['time', {}, '24:00', 'Enter a time, like 14:30'],
    ['datetime', {}, '2026-02-30T10:00', 'Enter a date and a time'],
    ['select', {}, 'z', 'Choose one of the options'],
    ['multiselect', {}, '  ', 'Choose from the options'],
    ['multiselect', {}, false, 'Choose from the options'],
    ['multiselect', { min: 2 }, ['a'], 'Choose at least 2'],
    ['multiselect', { max: 1 }, ['a', 'b'], 'Choose at most 1'],
    ['checkbox', {}, 'yes', 'Choose yes or no'],
    ['file', {}, { file: '../../secret.pdf', size: 1 }, 'Choose a file'],
    ['file', {}, file('pdf', -1), 'Choose a file'],
    ['file', {}, file('exe'), 'Choose a PDF, PNG, JPG, JPEG, GIF, WEBP, TXT, CSV, DOC, DOCX, XLS, XLSX file'],
    ['file', { file_types: ['jpeg'] }, file('pdf'), 'Choose a JPEG, JPG file'],
    ['file', { max_size_kb: 1 }, file('pdf', 1025), 'The file is larger than 1 KB'],
    ['hologram', {}, 'x', 'This field cannot be answered'],
  ])('to a %s field with %j: %j is refused', (type, config, answer, error) => {
    expect(check(type as AnswerableField['field_type'], config, answer)).toEqual({ value: null, error });
  });

  it('is tested in bounded time, whatever pattern or text somebody typed', () => {
    const start = performance.now();
    expect(check('text', { pattern: '(a+)+$' }, `${'a'.repeat(200)}!`).error).toBeDefined();
    expect(check('email', {}, `a@${'.'.repeat(200_000)} x`).error).toBeDefined();
    expect(performance.now() - start).toBeLessThan(1000);
  });

  it('of false is empty for a checkbox only', () => {
    expect([
      isEmptyValue(false, 'checkbox'),
      isEmptyValue(false, 'toggle'),
      isEmptyValue(0),
      isEmptyValue([]),
    ]).toEqual([true, false, false, true]);
  });
});

it('makes a sound key of any label', () => {
  const labels = ['Date of birth', 'Café crème', '2nd phone', '?!', `${'x'.repeat(47)} y`];
  const keys = labels.map(keyFromLabel);
  expect(keys).toEqual(['date_of_birth', 'cafe_creme', 'f_2nd_phone', 'field', 'x'.repeat(47)]);
  expect(keys.every((key) => FIELD_KEY_PATTERN.test(key))).toBe(true);
});

it('lets only those change a field who see it', () => {
  const field = { visible_roles: ['manager'], editable_roles: ['cashier'] };
  const can = (role: string, is_super_admin = false) =>
    canEditField(field, { roles: [role], is_super_admin });
  expect([can('cashier'), can('manager'), can('owner', true)]).toEqual([false, false, true]);
});

it('keeps answers meaningful when a field changes its type', () => {
  expect([
    canChangeType('integer', 'decimal'),
    canChangeType('decimal', 'integer'),
    canChangeType('text', 'email'),
  ]).toEqual([true, false, false]);
});

it.each([
  ['datetime', '2026-03-01T14:05', '2026-03-01 14:05'],
  ['multiselect', ['a', 'gone'], 'A, gone'],
  ['currency', 500, '$500'],
  ['integer', 'five', ''],
  ['select', ['a'], ''],
  ['toggle', false, 'No'],
  ['checkbox', null, ''],
  ['file', { name: 'bill.pdf' }, 'bill.pdf'],
] as const)('shows a %s answer %j as "%s"', (field_type, value, text) => {
  expect(formatCustomValue({ field_type, options }, value, { money: (amount) => `$${amount}` })).toBe(text);
});

it('words a size', () => {
  expect([5120, 1536, 10_240, 500].map(describeSize)).toEqual(['5 MB', '1.5 MB', '10 MB', '500 KB']);
});
