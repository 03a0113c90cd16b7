import type { ReportDefinition, ReportParams, ReportRow } from './report.ts';

export type DrillTarget = { report: string; params: ReportParams };

/** The report that a cell opens, if the person is offered it and the row holds everything that it needs. */
export function drillFor(
  definition: Pick<ReportDefinition, 'drills'> | undefined,
  column: string,
  row: ReportRow,
  isOffered: (key: string) => boolean,
): DrillTarget | undefined {
  const drill = definition?.drills?.find((candidate) => candidate.column === column);
  if (!drill) return undefined;
  const report = String((drill.reportFrom ? row[drill.reportFrom] : drill.report) ?? '');
  const carried = Object.entries(drill.carry).map(([param, field]) => [param, row[field] ?? '']);
  if (!isOffered(report) || carried.some(([, value]) => value === '')) return undefined;
  return { report, params: { ...drill.fixed, ...Object.fromEntries(carried) } };
}
