/*
 * Lists, reads, saves and archives projects, and provides the transaction in which their children
 * change. A change first requires a user and a project that is not archived, then writes, and ends
 * in getProject, so the caller gets the state after the write; archiving alone returns nothing.
 * changeProject wraps that sequence for the status here and for milestones, tasks and links
 * elsewhere. Statuses are checked against the known list on the way in and replaced on the way out
 * if unknown.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { roundMoney } from '../../../shared/money.ts';
import { PROJECT_STATUSES, type ProjectStatus } from '../../../shared/projects/projects.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import { contains } from '../../db/like.ts';
import { assertLink, insertRow, requireRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { onlyOwner } from '../users/visibility.ts';
import type {
  Project,
  ProjectDetail,
  ProjectLink,
  ProjectListRow,
  ProjectMilestone,
  ProjectTask,
  ProjectTimeLog,
} from './records.ts';

/**
 * These names rely on the aliases p, c and u in FROM. Its joins are LEFT JOINs, so a project
 * without a customer or manager is still found, with null for the name.
 */
const COLUMNS = 'p.*, c.name AS customer_name, u.full_name AS manager_name';
const FROM =
  'projects p LEFT JOIN customers c ON c.id = p.customer_id LEFT JOIN users u ON u.id = p.manager_id';
/**
 * Each of these two conditions holds one placeholder, so whoever uses one must add one id to the
 * parameters, in the same order.
 */
const HAS_TASK = 'p.id IN (SELECT project_id FROM project_tasks WHERE assignee_id = ?)';
const HAS_TIME = 'p.id IN (SELECT project_id FROM project_time_logs WHERE user_id = ?)';

export function listProjects(
  ctx: ServiceContext,
  query: ChannelData<'projects.list'> = {},
): ProjectListRow[] {
  const { conditions, params, where } = filters('p.deleted_at IS NULL');
  const viewer = onlyOwner(ctx, 'project');
  const search = query.search?.trim();
  // A viewer who is limited to their own projects sees those they manage, have a task on or logged
  // time on. The id is passed three times, once for each placeholder.
  if (viewer) where(`(p.manager_id = ? OR ${HAS_TASK} OR ${HAS_TIME})`, viewer, viewer, viewer);
  if (query.status) where('p.status = ?', query.status);
  if (query.assignee_id) where(HAS_TASK, query.assignee_id);
  if (search) {
    where(...contains(search, { names: ['p.name', 'c.name'], others: ['p.project_no'] }));
  }
  // Tasks are counted per project before the join, so a project stays one row, and one without
  // tasks gets 0 through COALESCE. The comparison with 'done' is 1 or 0, so its sum counts
  // finished tasks. Within a status, "due_on IS NULL" puts undated projects last, and equal dates
  // show the newest id first.
  return ctx.db
    .prepare<ProjectListRow>(
      `SELECT ${COLUMNS}, COALESCE(t.total, 0) AS tasks_total, COALESCE(t.done, 0) AS tasks_done FROM ${FROM}
       LEFT JOIN (SELECT project_id, COUNT(*) AS total, SUM(status = 'done') AS done FROM project_tasks GROUP BY project_id) t
         ON t.project_id = p.id
       WHERE ${conditions.join(' AND ')}
       ORDER BY CASE p.status WHEN 'active' THEN 0 WHEN 'planning' THEN 1 WHEN 'on_hold' THEN 2 ELSE 3 END,
         p.due_on IS NULL, p.due_on, p.id DESC`,
    )
    .all(...params)
    .map(withKnownStatus);
}

export function getProject(ctx: ServiceContext, id: number): ProjectDetail {
  const project = ctx.db
    .prepare<Project>(`SELECT ${COLUMNS} FROM ${FROM} WHERE p.id = ? AND p.deleted_at IS NULL`)
    .get(id);
  // An archived project fails here exactly like an id that never existed.
  if (!project) throw notFound(msg('errors.projects.missing'));
  return {
    ...withKnownStatus(project),
    milestones: ctx.db
      .prepare<ProjectMilestone>(
        'SELECT * FROM project_milestones WHERE project_id = ? ORDER BY sort_order, id',
      )
      .all(id),
    tasks: ctx.db
      .prepare<ProjectTask>(
        `SELECT t.*, u.full_name AS assignee_name FROM project_tasks t LEFT JOIN users u ON u.id = t.assignee_id
         WHERE t.project_id = ? ORDER BY t.sort_order, t.id`,
      )
      .all(id),
    time_logs: ctx.db
      .prepare<ProjectTimeLog>(
        `SELECT l.*, u.full_name AS user_name FROM project_time_logs l LEFT JOIN users u ON u.id = l.user_id
         WHERE l.project_id = ? ORDER BY l.logged_on DESC, l.id DESC`,
      )
      .all(id),
    links: linksOf(ctx, id),
  };
}

/** A record that was deleted after it was linked still shows its label. */
function linksOf(ctx: ServiceContext, projectId: number): ProjectLink[] {
  // Each join also tests the kind, so at most one of the three tables supplies the label and
  // amount. An expense with an empty description is labelled with its reference number.
  return ctx.db
    .prepare<ProjectLink>(
      `SELECT l.id, l.kind, l.record_uuid,
         COALESCE(s.receipt_no, i.invoice_no, NULLIF(e.description, ''), e.reference_no) AS label,
         COALESCE(s.total, i.total, e.amount) AS amount
       FROM project_links l
       LEFT JOIN sales s ON l.kind = 'sale' AND s.uuid = l.record_uuid
       LEFT JOIN invoices i ON l.kind = 'invoice' AND i.uuid = l.record_uuid
       LEFT JOIN expenses e ON l.kind = 'expense' AND e.uuid = l.record_uuid
       WHERE l.project_id = ? ORDER BY l.created_at DESC, l.id DESC`,
    )
    .all(projectId);
}

/** Writes the whole record: what an edit leaves out is cleared, except the status. */
export function saveProject(ctx: ServiceContext, input: ChannelData<'projects.save'>): ProjectDetail {
  requireUser(ctx);
  // Negative amounts become 0, and an empty date or description becomes null.
  const values = {
    name: input.name.trim(),
    customer_id: input.customer_id ?? null,
    manager_id: input.manager_id ?? null,
    budget: Math.max(0, roundMoney(input.budget ?? 0)),
    default_hourly_rate: Math.max(0, roundMoney(input.default_hourly_rate ?? 0)),
    starts_on: input.starts_on || null,
    due_on: input.due_on || null,
    description: input.description || null,
  };
  if (!values.name) throw invalid(msg('errors.projects.name_required'));
  // The dates are compared as text, which works for the year-month-day form: "2030-01-31" sorts
  // before "2030-02-01" and is refused. Equal dates pass.
  if (values.starts_on && values.due_on && values.due_on < values.starts_on) {
    throw invalid(msg('errors.projects.due_before_start'));
  }
  const status = input.status ? checkStatus(input.status) : null;
  return ctx.db.transaction(() => {
    // Reading the stored project inside the transaction also refuses an edit of an archived one
    // before anything is written.
    const stored = input.id ? requireProject(ctx, input.id) : null;
    assertLink(ctx, 'customers', values.customer_id, stored?.customer_id, msg('errors.missing.customer'));
    assertLink(ctx, 'users', values.manager_id, stored?.manager_id, msg('errors.missing.user'));
    if (stored) {
      updateRow(ctx, 'projects', stored.id, values);
      // An edit that names no status skips this, so status and completion time stay as they were.
      if (status) applyStatus(ctx, stored.id, status);
      audit(ctx, 'project.updated', 'project', stored.id);
      return getProject(ctx, stored.id);
    }
    // Only a new project takes a number. An edit never touches it, as project_no is not among the
    // values.
    const project_no = nextDocumentNumber(ctx, 'project');
    const id = insertRow(ctx, 'projects', { ...values, project_no, status: status ?? 'planning' });
    audit(ctx, 'project.created', 'project', id, null, { name: values.name });
    return getProject(ctx, id);
  });
}

export function setProjectStatus(ctx: ServiceContext, id: number, status: string): ProjectDetail {
  return changeProject(ctx, id, () => {
    applyStatus(ctx, id, checkStatus(status));
    audit(ctx, 'project.status', 'project', id, null, { status });
  });
}

/**
 * The row is only marked as deleted and its children stay. This can't go through changeProject,
 * which ends by reading the project and would fail on one that was just archived.
 */
export function archiveProject(ctx: ServiceContext, id: number): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    requireProject(ctx, id);
    updateRow(ctx, 'projects', id, { deleted_at: now() });
    audit(ctx, 'project.archived', 'project', id);
  });
}

export function requireProject(ctx: ServiceContext, id: number): Tables['projects'] {
  return requireRow(ctx, 'projects', id, msg('errors.projects.missing'));
}

/**
 * Runs a change to a project that is not archived, and answers the project after it. Milestones, tasks, time logs
 * and links sync inside their project, so the project is marked as changed.
 */
export function changeProject(
  ctx: ServiceContext,
  id: number,
  change: (project: Tables['projects']) => void,
): ProjectDetail {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    // The project is checked before the change runs, so a child's write never reaches an archived
    // project. An error in the change leaves the transaction before the project is marked or read.
    change(requireProject(ctx, id));
    updateRow(ctx, 'projects', id, {});
    return getProject(ctx, id);
  });
}

function applyStatus(ctx: ServiceContext, id: number, status: ProjectStatus): void {
  // Both columns are written together, so leaving "completed" also clears the time.
  updateRow(ctx, 'projects', id, { status, completed_at: status === 'completed' ? now() : null });
}

function checkStatus(text: string): ProjectStatus {
  const status = PROJECT_STATUSES.find((known) => known === text);
  if (!status) throw invalid(msg('errors.projects.bad_status'));
  return status;
}

/** A newer version on another computer may store a status that this one does not know. */
function withKnownStatus<Row extends Project>(project: Row): Row {
  // Only the returned copy says "planning"; the stored status is kept.
  return PROJECT_STATUSES.includes(project.status) ? project : { ...project, status: 'planning' };
}
