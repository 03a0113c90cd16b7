/*
 * Turns a repair job's status and device fields into text for the screen, with the stage name
 * coming from the current language.
 */
import type { RepairJob } from '../../../main/services/repair/records.ts';
import type { RepairStatus } from '../../../shared/repair/jobs.ts';
import { titleCase } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { StageBadge } from '../../features/tradeWork/index.ts';

/**
 * Returns a function, so one hook call can name many statuses, even inside a loop or callback.
 */
export function useStageName(): (status: RepairStatus) => string {
  const { tk } = useT();
  return (status) => tk(`trades.repair.stage.${status}`, undefined, titleCase(status));
}

export function JobStage({ status }: { status: RepairStatus }) {
  return <StageBadge status={status}>{useStageName()(status)}</StageBadge>;
}

export function deviceName({ device_type, brand, model }: RepairJob): string {
  // Empty parts are dropped before joining, so "Phone", null and "X1" give "Phone X1" with a
  // single space.
  return [device_type, brand, model].filter(Boolean).join(' ');
}
