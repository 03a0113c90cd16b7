import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { isMadeHere } from '../../db/madeHere.ts';
import { notify } from '../notifications/notifications.ts';
import { today } from '../settings/clock.ts';
import { clash, OPEN } from './diary.ts';
import type { Appointment } from './records.ts';

/** SQL for which of the `appointments` keep somebody busy. Those of the past are left out where today is known. */
export const KEEPS_BUSY = `${OPEN} AND staff_user_id > 0 AND deleted_at IS NULL AND starts_at >= date('now', '-1 day')`;

/** Two computers that worked apart may each have given away a colleague's time. Only people can ask a client to come later. */
export function reportBookedTwice(ctx: ServiceContext, ids: readonly number[]): void {
  const bookings = ctx.db
    .prepare<Appointment & { staff_user_id: number }>(
      `SELECT * FROM appointments WHERE id IN (SELECT value FROM json_each(?)) AND ${KEEPS_BUSY} AND starts_at >= ?`,
    )
    .all(JSON.stringify(ids), today(ctx));
  for (const booking of bookings) {
    const { id, starts_at, duration_minutes, staff_user_id } = booking;
    const other = clash(ctx, staff_user_id, starts_at, duration_minutes, id);
    if (other) report(ctx, [booking, other], other.staff_name ?? '');
  }
}

function report(ctx: ServiceContext, bookings: readonly Appointment[], name: string): void {
  const [first, second] = bookings.toSorted((a, b) =>
    a.created_at + a.uuid < b.created_at + b.uuid ? -1 : 1,
  );
  const words = (one: Appointment) => `${one.customer_name} ${one.starts_at.slice(11, 16)}`;
  notify(ctx, {
    kind: 'appointment_booked_twice',
    title: english('notifications.notice.booked_twice', {
      name,
      date: first!.starts_at.slice(0, 10),
      first: words(first!),
      second: words(second!),
    }),
    body: english('notifications.notice.booked_twice_help'),
    level: 'warning',
    entity: 'appointment',
    entity_id: second!.id,
    dedupe_key: `booked-twice-${first!.uuid}-${second!.uuid}`,
    push: isMadeHere(ctx, second!.device_id ?? ''),
  });
}
