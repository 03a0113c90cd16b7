/*
 * Adds, edits, finishes and deletes the milestones of a project. Each function passes its write to
 * changeProject, which refuses an archived project and returns the project with its new list.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow, insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, notFound } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { changeProject } from './projects.ts';
import type { ProjectDetail } from './records.ts';

export function saveMilestone(
  ctx: ServiceContext,
  input: ChannelData<'projects.saveMilestone'>,
): ProjectDetail {
  const { id, project_id } = input;
  return changeProject(ctx, project_id, () => {
    const name = input.name.trim();
    if (!name) throw invalid(msg('errors.projects.milestone_name_required'));
    // Without an id this check is skipped and a row is inserted. An unknown id gives undefined,
    // which differs from project_id, so it is refused just like a milestone of another project.
    if (id && findRow(ctx, 'project_milestones', id)?.project_id !== project_id) {
      throw notFound(msg('errors.projects.milestone_missing'));
    }
    const milestone = { project_id, name, due_on: input.due_on || null, sort_order: input.sort_order ?? 0 };
    // completed_at is not among these columns, so an edit leaves a finished milestone finished.
    if (id) updateRow(ctx, 'project_milestones', id, milestone, false);
    else insertRow(ctx, 'project_milestones', milestone, false);
  });
}

/**
 * Only the milestone's id comes in, so its row is read first to learn the project.
 */
export function setMilestoneDone(ctx: ServiceContext, id: number, done: boolean): ProjectDetail {
  const { project_id } = requireRow(ctx, 'project_milestones', id, msg('errors.projects.milestone_missing'));
  return changeProject(ctx, project_id, () =>
    updateRow(ctx, 'project_milestones', id, { completed_at: done ? now() : null }, false),
  );
}

export function deleteMilestone(ctx: ServiceContext, id: number): ProjectDetail {
  const { project_id } = requireRow(ctx, 'project_milestones', id, msg('errors.projects.milestone_missing'));
  return changeProject(ctx, project_id, () =>
    ctx.db.prepare('DELETE FROM project_milestones WHERE id = ?').run(id),
  );
}
