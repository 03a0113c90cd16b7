/*
 * Adds, edits, moves and deletes the tasks of a project. Each function hands its write to
 * changeProject and returns the whole project. Status and completion time come as a pair from
 * statusColumns, so a task gets a time only when it is done.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { PROJECT_TASK_STATUSES } from '../../../shared/projects/projects.ts';
import type { ServiceContext } from '../../context.ts';
import { assertLink, findRow, insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, notFound } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { changeProject } from './projects.ts';
import type { ProjectDetail } from './records.ts';

/** Writes the whole task: an edit without a status puts it back to "todo". */
export function saveTask(ctx: ServiceContext, input: ChannelData<'projects.saveTask'>): ProjectDetail {
  const { id, project_id } = input;
  return changeProject(ctx, project_id, () => {
    const title = input.title.trim();
    if (!title) throw invalid(msg('errors.projects.task_title_required'));
    const columns = statusColumns(input.status || 'todo');
    // A negative estimate becomes 0 and a fraction is rounded, so 12.6 minutes is stored as 13.
    const task = {
      project_id,
      title,
      description: input.description || null,
      assignee_id: input.assignee_id ?? null,
      milestone_ref: input.milestone_ref || null,
      estimate_minutes: Math.max(0, Math.round(input.estimate_minutes ?? 0)),
      due_on: input.due_on || null,
      sort_order: input.sort_order ?? 0,
    };
    const stored = id ? findRow(ctx, 'project_tasks', id) : undefined;
    // This catches both an unknown id, where stored is undefined, and a task of another project,
    // so an edit can't move a task between projects.
    if (id && stored?.project_id !== project_id) throw notFound(msg('errors.projects.task_missing'));
    assertLink(ctx, 'users', task.assignee_id, stored?.assignee_id, msg('errors.missing.user'));
    // A correction doesn't finish a finished task anew.
    const moved = stored?.status === columns.status ? {} : columns;
    // When the status is unchanged, moved is empty and the old completion time stays. A new task
    // has no earlier status and takes both columns.
    if (id) updateRow(ctx, 'project_tasks', id, { ...task, ...moved }, false);
    else insertRow(ctx, 'project_tasks', { ...task, ...columns }, false);
  });
}

export function setTaskStatus(ctx: ServiceContext, id: number, status: string): ProjectDetail {
  // A bad status is refused before the task is even looked up.
  const columns = statusColumns(status);
  const { project_id } = requireRow(ctx, 'project_tasks', id, msg('errors.projects.task_missing'));
  return changeProject(ctx, project_id, () => updateRow(ctx, 'project_tasks', id, columns, false));
}

export function deleteTask(ctx: ServiceContext, id: number): ProjectDetail {
  // The project must be read before the delete, since afterwards no row would tell which project
  // to mark as changed.
  const { project_id } = requireRow(ctx, 'project_tasks', id, msg('errors.projects.task_missing'));
  return changeProject(ctx, project_id, () =>
    ctx.db.prepare('DELETE FROM project_tasks WHERE id = ?').run(id),
  );
}

/**
 * Any status other than "done" gives a null time, so reopening a task clears it.
 */
function statusColumns(text: string) {
  const status = PROJECT_TASK_STATUSES.find((known) => known === text);
  if (!status) throw invalid(msg('errors.projects.bad_task_status'));
  return { status, completed_at: status === 'done' ? now() : null };
}
