/*
 * Holds the lists for a workshop's equipment and works out when a machine needs service. A
 * schedule may count calendar days, run hours or both, and whichever runs out first makes the
 * service due. Run hours and the moment come from the caller, so no clock is read here.
 */
import { roundTo } from '../rounding.ts';

export const ASSET_TYPES = [
  { key: 'straight_machine', label: 'Straight-stitch machine' },
  { key: 'industrial_machine', label: 'Industrial sewing machine' },
  { key: 'overlocker', label: 'Overlocker' },
  { key: 'interlock', label: 'Interlock machine' },
  { key: 'buttonhole', label: 'Button-hole machine' },
  { key: 'embroidery_machine', label: 'Embroidery machine' },
  { key: 'iron', label: 'Iron or steamer' },
  { key: 'cutting_table', label: 'Cutting table' },
  { key: 'mannequin', label: 'Mannequin' },
  { key: 'generator', label: 'Generator' },
  { key: 'inverter', label: 'Inverter' },
  { key: 'air_conditioner', label: 'Air conditioner' },
  { key: 'display', label: 'Display fixture' },
  { key: 'other', label: 'Other' },
] as const;
export type AssetType = (typeof ASSET_TYPES)[number]['key'];

export type ServiceSchedule = {
  interval_days?: number | null;
  /** Run hours between services. */
  interval_hours?: number | null;
  last_done_at?: string | null;
  /** The machine's run hours at the last service. */
  last_hours?: number | null;
};

export type ServiceDue = {
  due_at: string | null;
  /** Negative when overdue. */
  hours_left: number | null;
  due: boolean;
};

/** When a machine's next service falls due, judged at a moment (ISO timestamp). */
export function maintenanceDue(schedule: ServiceSchedule, runHours: number, at: string): ServiceDue {
  const { interval_days: days, interval_hours: hours } = schedule;
  // A missing date and an unreadable one both end up as NaN, which stands for a machine never
  // serviced.
  const lastDone = Date.parse(schedule.last_done_at ?? '');
  const neverDone = Number.isNaN(lastDone);
  // An interval of 0 or null sets no date. A machine never serviced has no date to count from
  // either, yet with an interval in days it is due at once.
  const dueAt = days && !neverDone ? lastDone + days * 86_400_000 : null;
  // At 1260.4 run hours, an interval of 250 and a last service at 1000 leave 250 - 260.4 = -10.4.
  // Without last hours the count starts at 0.
  const hoursLeft = hours ? roundTo(hours - (runHours - (schedule.last_hours ?? 0)), 1) : null;
  return {
    due_at: dueAt === null ? null : new Date(dueAt).toISOString(),
    hours_left: hoursLeft,
    due:
      (dueAt !== null && dueAt <= Date.parse(at)) ||
      (hoursLeft !== null && hoursLeft <= 0) ||
      Boolean(days && neverDone),
  };
}

/** An asset that was entered only in the fixed-asset register has no kind. */
export function assetTypeLabel(key: string | null): string {
  return ASSET_TYPES.find((type) => type.key === key)?.label ?? 'Other';
}

export const INCIDENT_KINDS = ['damaged', 'lost', 'stolen'] as const;

export function isOpenRepair({ status }: { status: string }): boolean {
  return status === 'reported' || status === 'in_repair';
}
