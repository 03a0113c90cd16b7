import { LINE_MONEY, type LineMoney } from './payLine.ts';

/** The sum of these columns over all lines. */
export function sumLines(lines: readonly LineMoney[], ...columns: (keyof LineMoney)[]): number {
  let sum = 0;
  for (const line of lines) for (const column of columns) sum += line[column];
  return sum;
}

/** Other lines only keep what the run was worked out from, such as of somebody paid by the hour who didn't come. */
export function paysAnything(line: LineMoney): boolean {
  return LINE_MONEY.some((column) => line[column] !== 0);
}

/** Lines from before the HR module have no gross of their own. */
export function grossOf(line: LineMoney): number {
  return line.gross || line.salary + line.piece_earnings + line.commission + line.overtime + line.bonus;
}

export function sumGross(lines: readonly LineMoney[]): number {
  return lines.reduce((sum, line) => sum + grossOf(line), 0);
}

/** The totals that a run stores. */
export function runTotals(lines: readonly LineMoney[]) {
  const gross = sumGross(lines);
  return {
    total: sumLines(lines, 'net'),
    gross_total: gross,
    tax_total: sumLines(lines, 'tax'),
    pension_total: sumLines(lines, 'pension_employee', 'pension_employer', 'voluntary_pension'),
    housing_fund_total: sumLines(lines, 'housing_fund'),
    health_total: sumLines(lines, 'health_employee', 'health_employer'),
    employer_cost:
      gross -
      sumLines(lines, 'deductions') +
      sumLines(lines, 'pension_employer', 'health_employer', 'employer_benefits'),
  };
}
