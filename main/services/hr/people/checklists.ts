/*
 * Keeps each person's checklist items per phase in hr_checklist_items: fills a phase from the
 * settings, ticks items off and takes extra ones by hand. The lists are read through one query
 * that skips soft-deleted rows, so a restart can retire a phase's items and fill it again. Ticking
 * off the last open onboarding item also moves the profile on to probation or active and records
 * that in the history.
 */
import type { ChecklistPhase } from '../../../../shared/hr/people.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { insertRow, requireRow, updateRow } from '../../../db/rows.ts';
import { now } from '../../../db/time.ts';
import { requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { audit } from '../../audit/audit.ts';
import { today } from '../../settings/clock.ts';
import { optionalDay, requirePerson } from '../input.ts';
import type { HrChecklistItem } from '../records.ts';
import { hrSettings } from '../settings.ts';
import { findProfile } from './employees.ts';
import { recordEvent } from './history.ts';

/** Puts tasks added by hand after those from the settings. */
const ADDED_BY_HAND = 999;

export function checklist(ctx: ServiceContext, userId: number): HrChecklistItem[] {
  return ctx.db
    .prepare<HrChecklistItem>(
      `SELECT i.id, i.phase, i.task, i.due_date, i.done_at, u.full_name AS done_by_name
       FROM hr_checklist_items i LEFT JOIN users u ON u.id = i.done_by
       WHERE i.user_id = ? AND i.deleted_at IS NULL ORDER BY i.phase, i.sort_order, i.id`,
    )
    .all(userId);
}

function itemsOf(ctx: ServiceContext, userId: number, phase: ChecklistPhase): HrChecklistItem[] {
  return checklist(ctx, userId).filter((item) => item.phase === phase);
}

/** Fills the phase with the tasks from the settings, unless it has items already. */
export function startChecklist(ctx: ServiceContext, userId: number, phase: ChecklistPhase): void {
  // Any item still there blocks the fill, also one added by hand or already ticked, so a second
  // call adds nothing.
  if (itemsOf(ctx, userId, phase).length > 0) return;
  hrSettings(ctx)[`${phase}_tasks`].forEach((task, sort_order) => {
    insertRow(ctx, 'hr_checklist_items', { user_id: userId, phase, task, sort_order });
  });
}

export function restartChecklist(ctx: ServiceContext, userId: number, phase: ChecklistPhase): void {
  // The old items must go first, or startChecklist would find them and add nothing.
  for (const { id } of itemsOf(ctx, userId, phase))
    updateRow(ctx, 'hr_checklist_items', id, { deleted_at: now() });
  startChecklist(ctx, userId, phase);
}

export function tickChecklist(ctx: ServiceContext, { id, done }: ChannelData<'hr.tickChecklist'>): void {
  const actor = requireUser(ctx);
  // The tick, the change of status it may cause and the audit entry are kept or undone together.
  ctx.db.transaction(() => {
    const item = requireRow(ctx, 'hr_checklist_items', id, msg('errors.missing.item'));
    updateRow(ctx, 'hr_checklist_items', id, {
      done_at: done ? now() : null,
      done_by: done ? actor.id : null,
    });
    // Comes after the update, so that the item just ticked counts as done. Unticking does not take
    // the status back.
    if (done && item.phase === 'onboarding') endOnboardingIfComplete(ctx, item.user_id);
    audit(ctx, done ? 'hr.checklist_done' : 'hr.checklist_undone', 'hr_checklist_item', id);
  });
}

function endOnboardingIfComplete(ctx: ServiceContext, userId: number): void {
  const profile = findProfile(ctx, userId);
  if (profile?.status !== 'onboarding' || itemsOf(ctx, userId, 'onboarding').some((item) => !item.done_at))
    return;
  // A probation that ends today is over: on 2024-05-10, an end of 2024-05-10 gives active and
  // 2024-05-11 gives probation.
  const status = profile.probation_end && profile.probation_end > today(ctx) ? 'probation' : 'active';
  updateRow(ctx, 'worker_profiles', profile.id, { status });
  recordEvent(ctx, userId, 'status_changed', today(ctx), `onboarding → ${status}`);
}

export function addChecklistItem(
  ctx: ServiceContext,
  { user_id, phase, task, due_date }: ChannelData<'hr.addChecklistItem'>,
): number {
  requireUser(ctx);
  requirePerson(ctx, user_id);
  return insertRow(ctx, 'hr_checklist_items', {
    user_id,
    phase,
    task,
    due_date: optionalDay(due_date, 'due_date'),
    sort_order: ADDED_BY_HAND,
  });
}
