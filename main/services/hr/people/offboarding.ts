/*
 * Ends a person's employment and takes them back again, each as one transaction over the profile,
 * the sign-in, the checklist and the history. Both look up the profile first, write its new state,
 * record a history event and an audit entry, and answer the employee as read after those writes.
 * The profile object from that first lookup keeps the old values, which the audit entry and the
 * rehire event still need.
 */
import { isOneOf } from '../../../../shared/hr/people.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { updateRow } from '../../../db/rows.ts';
import { notFound, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { pick } from '../../../pick.ts';
import { audit } from '../../audit/audit.ts';
import { today } from '../../settings/clock.ts';
import { setUserActive } from '../../users/people.ts';
import { protectSuperAdmin } from '../../users/rights.ts';
import { freeTablesOfClosedAccounts } from '../../waiters/assignments.ts';
import { requireDay, requirePerson } from '../input.ts';
import type { Employee } from '../records.ts';
import { restartChecklist, startChecklist } from './checklists.ts';
import { findProfile, getEmployee } from './employees.ts';
import { recordEvent } from './history.ts';

/** With a last day in the future the person is "leaving" and keeps their sign-in until they are offboarded again. */
export function offboard(ctx: ServiceContext, input: ChannelData<'hr.offboard'>): Employee {
  const actor = requireUser(ctx);
  const { user_id, reason } = input;
  const end_date = requireDay(input.end_date, 'end_date');
  return ctx.db.transaction(() => {
    const profile = findProfile(ctx, user_id);
    if (!profile || profile.deleted_at) throw notFound(msg('errors.missing.person'));
    protectSuperAdmin(ctx.db, actor, user_id);

    // The last day itself counts as left. With today at 2025-06-10, an end date of 2025-06-10
    // gives 'left' and 2025-06-11 gives 'leaving'. Days are written year first, so comparing them
    // as text is enough.
    const hasLeft = end_date <= today(ctx);
    updateRow(ctx, 'worker_profiles', profile.id, {
      end_date,
      exit_reason: reason,
      // Whoever may not see them leaves them out.
      ...(input.notes !== undefined && { exit_notes: input.notes || null }),
      status: hasLeft ? 'left' : 'leaving',
    });
    // Three reasons are event kinds of their own. Any other is filed as 'left', with the reason
    // kept as the event's summary.
    const kind = isOneOf(['resigned', 'terminated', 'retired'], reason) ? reason : 'left';
    recordEvent(ctx, user_id, kind, end_date, reason);
    startChecklist(ctx, user_id, 'offboarding');
    // Leaving disable_access out counts as yes; only an explicit false keeps the sign-in.
    if (hasLeft && input.disable_access !== false) {
      setUserActive(ctx, { user_id, active: false });
      freeTablesOfClosedAccounts(ctx);
    }
    audit(ctx, 'hr.offboarded', 'user', user_id, { status: profile.status }, { end_date, reason });
    return getEmployee(ctx, user_id);
  });
}

export function rehire(ctx: ServiceContext, input: ChannelData<'hr.rehire'>): Employee {
  requireUser(ctx);
  const { user_id } = input;
  const start_date = requireDay(input.start_date, 'start_date');
  return ctx.db.transaction(() => {
    requirePerson(ctx, user_id);
    const profile = findProfile(ctx, user_id);
    // A profile marked as deleted is accepted here, unlike in offboard, because the update below
    // clears deleted_at.
    if (!profile) throw notFound(msg('errors.missing.person'));

    setUserActive(ctx, { user_id, active: true });
    updateRow(ctx, 'worker_profiles', profile.id, {
      status: 'onboarding',
      start_date,
      end_date: null,
      exit_reason: null,
      deleted_at: null,
    });
    restartChecklist(ctx, user_id, 'onboarding');
    // The days up to the last one may not have been paid yet. Whoever started as early as before has never left.
    const ended =
      profile.end_date &&
      start_date > (profile.start_date ?? '') &&
      pick(profile, ['start_date', 'end_date']);
    // A person employed from 2020-01-01 to 2024-05-31 and rehired from 2024-09-01 gets both old
    // days stored with the event; rehired from 2020-01-01, none. A missing old start counts as
    // earlier than any day.
    recordEvent(ctx, user_id, 'rehired', start_date, null, ended || undefined);
    audit(ctx, 'hr.rehired', 'user', user_id);
    return getEmployee(ctx, user_id);
  });
}
