/*
 * Books hours on a project and takes them off again. Both functions hand their write to
 * changeProject as a callback and return the ProjectDetail that it gives back. Logging checks the
 * permission before it goes there, and the minutes and the user inside it.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { roundMoney } from '../../../shared/money.ts';
import { MAX_LOG_MINUTES } from '../../../shared/projects/projects.ts';
import type { ServiceContext } from '../../context.ts';
import { assertLink, insertRow, requireRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { AppError, invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { maySee } from '../../may.ts';
import { today } from '../settings/clock.ts';
import { changeProject } from './projects.ts';
import type { ProjectDetail } from './records.ts';

/** The log keeps its own rate and the task's title, whatever becomes of the project's rate or of the task. */
export function logTime(ctx: ServiceContext, input: ChannelData<'projects.logTime'>): ProjectDetail {
  const user = requireUser(ctx);
  const user_id = input.user_id ?? user.id;
  // Anybody may log their own hours, but naming someone else takes project.manage.
  if (user_id !== user.id && !maySee(ctx, 'project.manage')) {
    throw new AppError('forbidden', msg('errors.projects.not_your_hours'), undefined, 403);
  }
  return changeProject(ctx, input.project_id, (project) => {
    const minutes = Math.round(input.minutes);
    // Rounding comes first, so 0.4 minutes become 0 and are refused. The negated test also catches
    // NaN, which fails both comparisons.
    if (!(minutes > 0 && minutes <= MAX_LOG_MINUTES)) throw invalid(msg('errors.projects.bad_minutes'));
    assertLink(ctx, 'users', user_id, user.id, msg('errors.missing.user'));
    // A rate of 0 is kept, since only a missing one falls back to the project's. Hours are
    // billable unless the input says false.
    const log = {
      project_id: project.id,
      task_title: input.task_title?.trim() || null,
      user_id,
      minutes,
      logged_on: input.logged_on || today(ctx),
      hourly_rate: Math.max(0, roundMoney(input.hourly_rate ?? project.default_hourly_rate)),
      billable: input.billable !== false,
      note: input.note || null,
      created_at: now(),
    };
    insertRow(ctx, 'project_time_logs', log, false);
  });
}

export function deleteTimeLog(ctx: ServiceContext, id: number): ProjectDetail {
  // The caller gives only the log's id, so its row has to tell the project before it is deleted.
  const { project_id } = requireRow(ctx, 'project_time_logs', id, msg('errors.projects.time_missing'));
  return changeProject(ctx, project_id, () =>
    ctx.db.prepare('DELETE FROM project_time_logs WHERE id = ?').run(id),
  );
}
