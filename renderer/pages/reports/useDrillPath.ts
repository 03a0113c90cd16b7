import { useState } from 'react';
import type { DrillTarget } from '../../../shared/reports/drill.ts';
import type { ReportParams } from '../../../shared/reports/report.ts';

/** `label` is the text of the cell that was clicked. */
export type DrillStep = DrillTarget & { label: string };

const startAt = (report: string): DrillStep[] => [{ report, label: '', params: {} }];

/** The way from the report chosen in the list down to the one on screen. */
export function useDrillPath(firstReport: string) {
  const [path, setPath] = useState(() => startAt(firstReport));
  const drillParams: ReportParams = Object.assign({}, ...path.map(({ params }) => params));
  return {
    path,
    root: path[0]!.report,
    current: path.at(-1)!.report,
    drillParams,
    push: (step: DrillStep) => setPath([...path, step]),
    goTo: (index: number) => setPath(path.slice(0, index + 1)),
    reset: (report: string) => setPath(startAt(report)),
  };
}
