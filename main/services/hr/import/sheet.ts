/*
 * Turns the text of a staff list into typed values, and writes the template for such a list. For a
 * sheet, withWholeNames() joins split names, importColumns() gives headings their columns and
 * cellsOf() keeps what a row holds under them. datesOf() and payMarks() then look at all rows
 * together, because one cell alone may leave its notation open, and readRow() reads each row with
 * what they found. Nothing is stored here: a cell that is refused ends in an error for the caller.
 */
import { withoutNumberFormat } from '../../../../shared/catalogue/barcodes.ts';
import { BYTE_ORDER_MARK, cellSeparator, csvField } from '../../../../shared/csvField.ts';
import { fold } from '../../../../shared/fold.ts';
import { employeeFallback, employeeLabel } from '../../../../shared/hr/importLabels.ts';
import { EMPLOYMENT_TYPES, isOneOf, PAY_MODELS } from '../../../../shared/hr/people.ts';
import { type MessageDescriptor, msg } from '../../../../shared/i18n/descriptor.ts';
import { headingName, labelFinder } from '../../../../shared/i18n/labelFinder.ts';
import { invalid } from '../../../errors.ts';
import { emailAddress } from '../../../ipc/schemas/hr.ts';
import {
  assertCellTexts,
  assertNotSpoilt,
  cellText,
  codeIn,
  foldCase,
  tidyName,
  wordsOf,
} from '../../../platform/importRows.ts';
import {
  marksIn,
  parseAmount,
  readAnswer,
  type SheetNotation,
  unclearAmount,
} from '../../catalogue/imports/sheet.ts';
import { dateReader, unclearDate } from './dates.ts';

/** The columns in the order of the template, each with its example. */
const EXAMPLE = {
  full_name: 'Amina Bello',
  employee_no: 'EMP0001',
  email: 'amina@example.com',
  phone: '0803 000 0001',
  job_role: 'Cashier',
  department: 'Sales',
  employment_type: 'full_time',
  start_date: '2025-03-01',
  pay_model: 'salary',
  monthly_salary: '150000',
  hourly_rate: '',
  bank_name: 'Example Bank',
  bank_account_no: '0123456789',
  bank_account_name: 'Amina Bello',
  tax_id: '12345678-0001',
  pension_pin: 'PEN100000000001',
  pension_pfa: 'Example Pensions',
  nhf_number: 'NHF0000001',
  date_of_birth: '1994-07-15',
  gender: 'female',
  address: 'Ikeja, Lagos',
  emergency_name: 'Musa Bello',
  emergency_phone: '0803 000 0002',
  ytd_gross: '0',
  ytd_tax: '0',
  ytd_pension: '0',
};

type TemplateColumn = keyof typeof EXAMPLE;
/** Lists from elsewhere also say who has left. */
type Column = TemplateColumn | 'status';
const EMPLOYEE_IMPORT_COLUMNS = Object.keys(EXAMPLE) as TemplateColumn[];

/**
 * Digits that identify something, so a leading zero counts. cellsOf() strips number formatting
 * from them, and the importer puts back the stored value where a spreadsheet has cut it.
 */
export const NUMBERS = [
  'employee_no',
  'phone',
  'bank_account_no',
  'tax_id',
  'pension_pin',
  'nhf_number',
  'emergency_phone',
] as const satisfies Column[];
const CODES: readonly Column[] = [...NUMBERS, 'email'];

/** The cells of a row that hold something, trimmed. */
export type Cells = Partial<Record<Column, string>>;

export function importTemplate(decimalComma: boolean): string {
  const separator = cellSeparator(decimalComma);
  const line = (cells: readonly string[]) =>
    `${cells.map((cell) => csvField(cell, separator)).join(separator)}\r\n`;
  // The byte order mark lets spreadsheet programs read the file as UTF-8. importColumn() takes it
  // off again when the file comes back.
  return BYTE_ORDER_MARK + line(EMPLOYEE_IMPORT_COLUMNS) + line(Object.values(EXAMPLE));
}

const STATUS_HEADINGS = new Set(
  ['Employment status', 'Employee status', 'Staff status', 'Statut', 'Situação'].map(headingName),
);

/**
 * Status headings go first, then the template's own names, then other labels. "Employee No"
 * becomes "employee_no" and is found in the second step. After null, importColumns() still tries
 * employeeFallback().
 */
export function importColumn(header: string): Column | null {
  if (STATUS_HEADINGS.has(headingName(header))) return 'status';
  const key = header.replaceAll(BYTE_ORDER_MARK, '').trim().toLowerCase().replace(/\s+/g, '_');
  return isOneOf(EMPLOYEE_IMPORT_COLUMNS, key) ? key : (employeeLabel(header) ?? null);
}

const FIRST_NAMES = new Set(
  [
    ...['First name', 'Given name', 'Given names', 'Forename', 'Other names', 'Prénom', 'Prénoms'],
    'Jina la kwanza',
  ].map(headingName),
);
const LAST_NAMES = new Set(
  [
    ...['Last name', 'Surname', 'Family name', 'Apellido', 'Apellidos', 'Apelido', 'Sobrenome'],
    ...['Jina la ukoo', 'Sunan mahaifi', 'उपनाम', 'اللقب', 'اسم العائلة', '姓'],
  ].map(headingName),
);

type Sheet = { headers: readonly string[]; rows: readonly (readonly string[])[] };

/** The sheet with each name whole. Beside "Prénom" or "Apellidos", "Nom" and "Nombre" are only the other part of it. */
export function withWholeNames({ headers, rows }: Sheet): Sheet {
  const names = headers.map(headingName);
  const isWhole = (name: string) => name === 'full_name' || employeeFallback(name) === 'full_name';
  const having = (isPart: (name: string) => boolean) =>
    names.flatMap((name, at) => (isPart(name) ? [at] : []));
  const first = having((name) => FIRST_NAMES.has(name));
  const last = having((name) => LAST_NAMES.has(name));
  const others = having((name) => importColumn(name) === 'full_name');
  // This is the order of the joined name: "Bello" under "Nom" and "Amina" under "Prénom" give
  // "Amina Bello", wherever the columns stand.
  const parts = [...first, ...others, ...last];
  if (names.some(isWhole) || first.length + last.length === 0 || parts.length < 2) return { headers, rows };
  // "Amina" under "First name" beside "Amina Bello" under "Name" leaves only the longer one, which
  // has all words of the other. "Amina" and "Bello" are joined.
  const nameIn = (row: readonly string[]) => {
    const written = parts.map((at) => tidyName(cellText(row[at]))).filter(Boolean);
    // "Name" may be whole beside "First name".
    const isInAnother = (name: string) =>
      written.some((other) => other.length > name.length && wordsOf(name).isSubsetOf(wordsOf(other)));
    return written.filter((name) => !isInAnother(name)).join(' ');
  };
  // Joined headings are blanked, not removed, and short rows are filled up to the length of the
  // headings, so that the cell added last stands under "full_name".
  return {
    headers: [...headers.map((header, at) => (parts.includes(at) ? '' : header)), 'full_name'],
    rows: rows.map((row) => [...headers.map((_, at) => row[at] ?? ''), nameIn(row)]),
  };
}

/**
 * The looser readings come second, and only for a column that no heading has claimed yet. Of two
 * headings with the same fallback, the first gets it.
 */
export function importColumns(headers: readonly string[]): (Column | null)[] {
  const columns = headers.map(importColumn);
  headers.forEach((header, at) => {
    const column = employeeFallback(header);
    if (column && !columns.includes(column)) columns[at] = column;
  });
  return columns;
}

export function cellsOf(columns: readonly (Column | null)[], row: readonly string[]): Cells {
  const cells: Cells = {};
  columns.forEach((column, index) => {
    const text = cellText(row[index]);
    const value = column && CODES.includes(column) ? withoutNumberFormat(codeIn(text)) : text;
    if (!column || !value) return;
    // "Status" may be that of a marriage, beside "Active" or "Employment status".
    if (column === 'status' && !hasLeft(cells)) cells.status = value;
    // A second status is no clash, unlike in the other columns. "Active" and then "Left" gives
    // "Left"; after "Left" nothing replaces it, since hasLeft() already holds.
    if (column === 'status') return;
    // The first value stays. A repeat that differs in case alone passes, and an empty second cell
    // doesn't get this far.
    cells[column] ??= value;
    // Two lists side by side, or two salaries.
    if (foldCase(cells[column]) !== foldCase(value)) {
      const [first, second] = [`${column}: ${cells[column]}`, `${column}: ${value}`];
      throw invalid(msg('errors.import.two_columns', { column, first, second }));
    }
  });
  return cells;
}

export type SheetDates = ReturnType<typeof datesOf>;

export function payMarks(sheet: readonly Cells[]): Set<string> {
  return marksIn(sheet.flatMap((cells) => [cells.monthly_salary, cells.hourly_rate]));
}

/**
 * Each reader gets the dates of both columns, its own first, and is built once for the whole
 * sheet. Rows without such a cell drop out through the empty array.
 */
export function datesOf(sheet: readonly Cells[], monthFirst?: boolean) {
  const textsOf = (column: Column) => sheet.flatMap((cells) => cells[column] ?? []);
  const [starts, births] = [textsOf('start_date'), textsOf('date_of_birth')];
  return {
    startDate: dateReader([...starts, ...births], monthFirst),
    birthDate: dateReader([...births, ...starts], monthFirst),
    unclear: unclearDate([...starts, ...births]),
  };
}

/** A row's cells as values. The first cell that cannot be read is refused. */
export function readRow(cells: Cells, notation: SheetNotation & SheetDates) {
  if (!cells.full_name) throw invalid(msg('errors.hr.import_row_no_name'));
  const amount = (column: Column) => readAmount(cells[column], column, notation);
  // What is taken out here stays out of the employee's values: department and opening are returned
  // apart, and status has served its purpose in hasLeft().
  const { ytd_gross, ytd_tax, ytd_pension, department, status, ...texts } = cells;
  const pay = { monthly_salary: amount('monthly_salary'), hourly_rate: amount('hourly_rate') };
  const opening = {
    gross: amount('ytd_gross'),
    tax: amount('ytd_tax'),
    pension_employee: amount('ytd_pension'),
  };
  if (!emailAddress().safeParse(cells.email).success) throw invalid(msg('errors.sales.not_email_address'));
  // The raw texts go first so that the values read below replace them. An unknown gender stays as
  // written, while an unknown employment type or pay model is refused.
  const employee = {
    ...texts,
    ...pay,
    gender: cells.gender && (genderIn(cells.gender) ?? cells.gender),
    start_date: notation.startDate(cells.start_date),
    date_of_birth: notation.birthDate(cells.date_of_birth),
    employment_type: readChoice(
      cells.employment_type,
      EMPLOYMENT_TYPES,
      employmentIn,
      msg('errors.hr.employment_type'),
    ),
    pay_model: readChoice(cells.pay_model, PAY_MODELS, payModelIn, msg('errors.hr.pay_model')),
  };
  assertCellTexts(cells, { full_name: 200, employee_no: 30, email: 200, bank_account_no: 40 });
  for (const [column, text] of Object.entries(cells)) assertNotSpoilt(column, text);
  // These are the raw texts, so "0" counts as filled and gives an opening of zero. Only three
  // empty cells give null.
  return { employee, department, opening: ytd_gross || ytd_tax || ytd_pension ? opening : null };
}

function readAmount(text: string | undefined, column: Column, notation: SheetNotation): number | undefined {
  if (text === undefined) return undefined;
  const amount = parseAmount(text, notation) ?? Number.NaN;
  // Written this way round because NaN >= 0 is false: unreadable and negative amounts are both
  // refused, and 0 passes.
  if (!(amount >= 0)) throw invalid(msg('errors.hr.import_bad_amount', { column }));
  const unclear = unclearAmount(text, notation);
  if (unclear) throw invalid(msg('common.number.ambiguous', unclear));
  return amount;
}

const employmentIn = labelFinder({
  full_time: ['hr.employment.full_time'],
  part_time: ['hr.employment.part_time'],
  contract: ['hr.employment.contract'],
  intern: ['hr.employment.intern'],
  casual: ['hr.employment.casual'],
});
const payModelIn = labelFinder({
  salary: ['hr.pay_model.salary'],
  hourly: ['hr.pay_model.hourly'],
  commission: ['hr.pay_model.commission'],
  piece_rate: ['hr.pay_model.piece_rate'],
  mixed: ['hr.pay_model.mixed'],
});
const genderIn = labelFinder({
  female: ['hr.gender.female'],
  male: ['hr.gender.male'],
  other: ['hr.gender.other'],
});

const leftIn = labelFinder({
  left: [
    'hr.status.left',
    'hr.exit.resigned',
    'hr.exit.terminated',
    'hr.exit.retired',
    'hr.exit.contract_ended',
    'hr.exit.redundancy',
    'hr.exit.deceased',
  ],
});

/** How lists in the languages of the program say it otherwise, whoever it is about. */
const LEFT = new RegExp(
  `^(left|resign|terminat|dismiss|fired|sacked|retired|quit|exited|former|ex[ -]|deceased|departed|abscond|partie?$|
  demission|licenci|retraite|baja|renunci|despedid|cesad|jubilad|saiu|demiti|desligad|aposentad|مستقيل|استقال|ترك|مفصول|متقاعد|
  छोड़|इस्तीफ|ya bar|ta bar|an kore|ameacha|amefukuz|amestaafu|离职|辞职|退休|解雇)`.replace(/\s*\n\s*/g, ''),
);

/** Whether a status says that somebody doesn't work there any more. */
export function hasLeft({ status = '' }: Cells): boolean {
  // There are three ways to say it: a plain no, as under a heading like "Active"; a label of the
  // program; or a beginning listed in LEFT. There "partie?$" must also end the text, so "partie"
  // counts as gone but "partiel" doesn't. Folding lets "Démission" meet "demission".
  return (
    readAnswer(status) === false || leftIn(status) === 'left' || LEFT.test(fold(status).normalize('NFC'))
  );
}

function readChoice<Value extends string>(
  text: string | undefined,
  choices: readonly Value[],
  labelIn: (text: string) => Value | undefined,
  refusal: MessageDescriptor,
): Value | undefined {
  if (text === undefined) return undefined;
  // A known label wins. Otherwise "Full-Time" becomes "full_time" and is compared with the codes.
  const value = labelIn(text) ?? text.toLowerCase().replace(/[\s-]+/g, '_');
  if (!isOneOf(choices, value)) throw invalid(refusal);
  return value;
}
