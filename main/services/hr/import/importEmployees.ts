/*
 * Brings a staff list into the payroll in one database transaction and reports what it did or
 * would do. The sheet is first read as a whole: split names joined, columns recognised, people who
 * have left blanked out, the date order settled. Then rowImporter() builds the state that the rows
 * share (known people, departments, reserved numbers), and each row in turn is matched, read,
 * stored and remembered for those below it. Refusals of single rows are collected, and even one of
 * them undoes all writes, as a preview does.
 */
import { ownCurrencyOf } from '../../../../shared/catalogue/ownCurrency.ts';
import { amountNotationOf } from '../../../../shared/i18n/amountNotation.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { asSameAct, nextTime } from '../../../db/sameAct.ts';
import { AppError, invalid } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { pick } from '../../../pick.ts';
import { foldCase, isLeftOf, tidyName, totalFinder } from '../../../platform/importRows.ts';
import { audit } from '../../audit/audit.ts';
import { parseAmount } from '../../catalogue/imports/sheet.ts';
import { loadAllShippedTexts } from '../../i18n/shippedTexts.ts';
import { today } from '../../settings/clock.ts';
import { getSettings } from '../../settings/settings.ts';
import { need } from '../access.ts';
import { saveOpening } from '../pay/openings.ts';
import { listDepartments, saveDepartment } from '../people/departments.ts';
import { employeeNumberSeries } from '../people/employeeNumbers.ts';
import { findProfile } from '../people/employees.ts';
import { storeEmployee } from '../people/saveEmployee.ts';
import type { EmployeeImportResult, ImportedPay } from '../records.ts';
import { PeopleMatcher } from './matching.ts';
import {
  type Cells,
  cellsOf,
  datesOf,
  hasLeft,
  importColumns,
  NUMBERS,
  payMarks,
  readRow,
  type SheetDates,
  withWholeNames,
} from './sheet.ts';

/**
 * Thrown to make the transaction undo its writes, then swallowed right outside it, so that a
 * preview or a sheet with problems still returns its result.
 */
class RollBack extends Error {}

const PAY = ['monthly_salary', 'hourly_rate'] as const;
/** A list may have the account from before somebody changed it, and nobody must be paid there unseen. */
const SHOWN = [...PAY, 'bank_account_no'] as const;

/** All or nothing. A preview does the same writes and rolls them back, so it shows exactly what would happen. */
export async function importEmployees(
  ctx: ServiceContext,
  input: ChannelData<'hr.import'> & { apply: boolean },
): Promise<EmployeeImportResult> {
  need(ctx, 'hr.sensitive');
  // Headings and choices may be in any of them.
  await loadAllShippedTexts();
  const currency = ownCurrencyOf(getSettings(ctx.db));
  const { headers, rows } = withWholeNames(input);
  const columns = importColumns(headers.map(currency.withoutIt));
  if (!columns.includes('full_name')) throw invalid(msg('errors.hr.import_needs_name'));
  // Two columns that contradict each other make cellsOf() throw here, outside the try around
  // single rows, so such a sheet is refused whole.
  const everybody = rows.map((row) => cellsOf(columns, row));
  const left = everybody.filter(hasLeft);
  // An empty object keeps the place of somebody who has left, so an index means the same row in
  // rows, everybody and sheet. Their numbers, dates and pay then count for nothing below.
  const sheet = everybody.map((cells) => (left.includes(cells) ? {} : cells));
  const dates = datesOf(sheet, input.month_first);
  const result: EmployeeImportResult = { applied: false, added: 0, updated: 0, problems: [] };
  const renamed: NonNullable<EmployeeImportResult['renamed']> = [];
  const pay: NonNullable<EmployeeImportResult['pay']> = [];
  const totals: string[] = [];
  // withWholeNames() blanks the headings of the name parts it has joined, so trim() keeps them out
  // of this list.
  const ignored = headers.filter((header, at) => header.trim() && !columns[at]);
  if (ignored.length > 0) result.ignored_columns = ignored;
  const paid = headers.filter((_, at) => PAY.some((column) => column === columns[at]));
  const amounts = sheet.flatMap((cells) => PAY.flatMap((column) => cells[column] ?? []));
  const other_currency = currency.findOther(paid, amounts);
  if (other_currency) result.other_currency = other_currency;
  if (left.length > 0) result.left = left.map(({ full_name = '' }) => full_name);
  if (dates.unclear) result.unclear_date = dates.unclear;

  try {
    ctx.db.transaction(() => {
      const importRow = rowImporter(ctx, sheet, dates, input.tax_year ?? Number(today(ctx).slice(0, 4)));
      sheet.forEach((cells, index) => {
        if (!rows[index]?.some((text) => text.trim()) || left.includes(everybody[index]!)) return;
        // A refused row may already have created its department. That stays until the loop ends,
        // when the problem noted here rolls back the whole sheet. An error other than AppError
        // ends the import at once.
        try {
          const imported = importRow(cells);
          const name = cells.full_name ?? '';
          if (!imported) {
            totals.push(name || Object.values(cells)[0]!);
            return;
          }
          const { from, before, after } = imported;
          result[from === undefined ? 'added' : 'updated'] += 1;
          // The headings are row 1 and index starts at 0, so the first person is in row 2, as a
          // spreadsheet counts.
          if (Object.keys(after).length > 0) pay.push({ row: index + 2, name, before, after });
          if (from !== undefined && foldCase(from) !== foldCase(name))
            renamed.push({ row: index + 2, from, name });
        } catch (error) {
          if (!(error instanceof AppError)) throw error;
          result.problems.push({ row: index + 2, message: error.message });
        }
      });
      if (!input.apply || result.problems.length > 0) throw new RollBack();
      audit(ctx, 'hr.imported', 'user', null, null, { added: result.added, updated: result.updated });
    });
    result.applied = true;
  } catch (error) {
    if (!(error instanceof RollBack)) throw error;
  }
  if (totals.length > 0) result.totals = totals;
  if (renamed.length > 0) result.renamed = renamed;
  if (pay.length > 0 && !result.applied) result.pay = pay;
  return result;
}

function rowImporter(ctx: ServiceContext, sheet: readonly Cells[], dates: SheetDates, taxYear: number) {
  const notation = { ...amountNotationOf(getSettings(ctx.db)), ...dates, marks: payMarks(sheet) };
  const isTotal = totalFinder();
  const people = new PeopleMatcher(ctx, sheet);
  // With 2 bare names among 10 filled rows, 2 < 5 holds and bare names pass for headings. In a
  // list of 10 names and nothing else, 10 < 5 fails and they can be imported.
  const filled = sheet.filter((cells) => Object.keys(cells).length > 0);
  /** "Kitchen" above those who work there would join the staff. */
  const hasHeadings = filled.filter(isOnlyName).length < filled.length / 2;
  const departments = new Map(listDepartments(ctx).map(({ id, name }) => [foldCase(name), id]));
  // The sheet's own numbers are reserved: a later row would otherwise match whoever was just given its number.
  const nextNumber = employeeNumberSeries(
    ctx,
    sheet.flatMap((cells) => cells.employee_no ?? []),
  );

  /** Computers that import the same staff before they hear of each other would otherwise pay everybody twice. */
  function asOneRecord(table: string, cells: (string | undefined)[], create: () => number): number {
    const identity = ['imported', ...cells.map((cell = '') => foldCase(cell))];
    return asSameAct(ctx, nextTime(ctx.db, table, identity), create);
  }

  function departmentId(name: string): number {
    const create = () => saveDepartment(ctx, { name: tidyName(name) });
    const id = departments.get(foldCase(name)) ?? asOneRecord('departments', [name], create);
    departments.set(foldCase(name), id);
    return id;
  }

  /** Answers the name that somebody known had until now, and what changes in their pay; null for a total. */
  return (row: Cells): { from?: string; before: ImportedPay; after: ImportedPay } | null => {
    const matched = people.find(row);
    // Read before store() runs, since the answer compares the new pay with what was stored until
    // now.
    const profile = matched && findProfile(ctx, matched.id);
    const { full_name: name = '' } = row;
    const label = name || row.employee_no || row.department || '';
    const isSum = isTotal(label, parseAmount(row.monthly_salary ?? '', notation) || 0);
    // Even a row that looks like a sum is a person if somebody known matches it, or if it has a
    // name together with a number or e-mail. Otherwise null sends it to the totals.
    if (isSum && !matched && !(name && (row.employee_no || row.email))) return null;
    if (!matched && hasHeadings && isOnlyName(row))
      throw invalid(msg('errors.hr.import_only_name', { name: row.full_name ?? '' }));
    const cells = withWholeNumbers(row, { ...profile, phone: matched?.phone });
    const { employee, department, opening } = readRow(cells, notation);
    // Otherwise they would have a salary, of nothing.
    if (!profile && employee.hourly_rate && !employee.monthly_salary) employee.pay_model ??= 'hourly';
    // The sheet's number wins, then the one already held. The series is drawn on only if both are
    // lacking, so known staff keep theirs.
    const employee_no = employee.employee_no || profile?.employee_no || nextNumber();
    const department_id = department ? departmentId(department) : undefined;
    const status = matched ? undefined : 'active';
    const store = () =>
      storeEmployee(ctx, { ...employee, employee_no, user_id: matched?.id, department_id, status });
    // The identity is built from the row's own cells, not from employee_no, which may come from
    // the series: two computers must reach the same one from the same sheet.
    const id = matched ? store() : asOneRecord('users', [row.full_name, row.employee_no, row.email], store);
    if (opening) saveOpening(ctx, { user_id: id, tax_year: taxYear, ...opening, source: 'import' });
    const email = employee.email ?? matched?.email ?? null;
    const phone = employee.phone ?? matched?.phone ?? null;
    // The merged values go back to the matcher, so that a later row can find this person under a
    // number or e-mail that was stored just now.
    people.remember(matched, { id, employee_no, email, phone, full_name: employee.full_name ?? '' }, row);
    // An empty cell falls back to the stored value and is no change: 10000 is compared with
    // itself. A cell that reads as 12000 differs and is shown.
    const changed = SHOWN.filter((field) => (employee[field] ?? profile?.[field]) !== profile?.[field]);
    return {
      from: matched?.full_name,
      before: profile ? pick(profile, changed) : {},
      after: pick(employee, changed),
    };
  };
}

/**
 * Cells hold no empty entries, so one key means one filled cell among the recognised columns.
 */
const isOnlyName = (cells: Cells) => Boolean(cells.full_name) && Object.keys(cells).length === 1;

type Numbers = { [column in (typeof NUMBERS)[number]]?: string | null };

/** A spreadsheet saves the account 0123456789 as 123456789, and somebody else would get the wages. */
function withWholeNumbers(cells: Cells, stored: Numbers): Cells {
  const whole = { ...cells };
  for (const column of NUMBERS)
    if (isLeftOf(stored[column], cells[column] ?? '')) whole[column] = stored[column]!;
  return whole;
}
