import type { ModuleKey } from '../business/modules.ts';
import { clamp } from '../rounding.ts';

export const PRINT_JOB_TYPES = ['receipt', 'kitchen', 'laundry', 'job_card', 'label', 'report'] as const;
export type PrintJobType = (typeof PRINT_JOB_TYPES)[number];

export const PRINT_JOB_TYPE_LABELS: Readonly<Record<PrintJobType, string>> = {
  receipt: 'Receipts',
  kitchen: 'Kitchen tickets',
  laundry: 'Laundry tickets',
  job_card: 'Repair job cards',
  label: 'Labels',
  report: 'Reports',
};

/** The module without which a job type does not exist. */
const PRINT_JOB_MODULE: Readonly<Partial<Record<PrintJobType, ModuleKey>>> = {
  kitchen: 'restaurant',
  laundry: 'laundry',
  job_card: 'repair',
  label: 'labels',
};

/** The kind of printer that each job type goes to when no route says otherwise. */
export const DEFAULT_KIND = {
  receipt: 'receipt',
  kitchen: 'kitchen',
  laundry: 'receipt',
  job_card: 'receipt',
  label: 'label',
  report: 'a4',
} as const satisfies Record<PrintJobType, string>;

export function printJobTypesFor(modules: Readonly<Partial<Record<ModuleKey, boolean>>>): PrintJobType[] {
  return PRINT_JOB_TYPES.filter((type) => {
    const module = PRINT_JOB_MODULE[type];
    return !module || modules[module];
  });
}

export const MAX_COPIES = 10;

export function clampCopies(copies: number | null | undefined): number {
  return clamp(Math.round(copies ?? 1), 1, MAX_COPIES);
}

/** Null is the catch-all: every station without a route of its own. */
export function cleanStation(station: string | null | undefined): string | null {
  return station?.trim() || null;
}
