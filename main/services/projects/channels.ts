/*
 * Connects the project channels to their services, and sets who may call each one and whose
 * projects they may reach. A call needs the module and a permission, and the rules at the end tie
 * it to the people of the project. Most handlers answer the whole project, so they pass through
 * one wrapper that hides amounts from viewers without budget rights. Where input can carry a
 * budget or a rate, it is filtered before the service gets it.
 */
import type { ServiceContext } from '../../context.ts';
import { after, done, serve } from '../../ipc/registry.ts';
import { ownRecordsOnly } from '../users/visibility.ts';
import { forViewer, listForViewer, withAllowedBudget, withAllowedRate } from './budgetAccess.ts';
import { projectFinancials } from './financials.ts';
import { linkRecord, unlinkRecord } from './links.ts';
import { deleteMilestone, saveMilestone, setMilestoneDone } from './milestones.ts';
import { archiveProject, getProject, listProjects, saveProject, setProjectStatus } from './projects.ts';
import type { ProjectDetail } from './records.ts';
import { deleteTask, saveTask, setTaskStatus } from './tasks.ts';
import { deleteTimeLog, logTime } from './timeLogs.ts';

export function registerProjectHandlers(): void {
  const module = 'project_management';
  const view = { module, permission: 'project.view' } as const;
  const work = { module, permission: 'project.log_time' } as const;
  const manage = { module, permission: 'project.manage' } as const;
  const budget = { module, permission: 'project.manage_budget' } as const;

  // The list has rows, not a whole project, so it uses its own filter in place of detail().
  serve('projects.list', view, (ctx, query) => listForViewer(ctx, listProjects(ctx, query)));
  serve(
    'projects.get',
    view,
    detail((ctx, { id }) => getProject(ctx, id)),
  );
  // Budgets are guarded in both directions: the input is corrected before saving, and the answer
  // is stripped afterwards.
  serve(
    'projects.save',
    manage,
    detail((ctx, input) => saveProject(ctx, withAllowedBudget(ctx, input))),
  );
  serve(
    'projects.setStatus',
    manage,
    detail((ctx, { id, status }) => setProjectStatus(ctx, id, status)),
  );
  serve(
    'projects.archive',
    manage,
    after((ctx, { id }) => archiveProject(ctx, id), done),
  );
  // This channel asks for the budget permission itself, so its answer needs no filter for budgets.
  serve('projects.financials', budget, (ctx, { project_id }) => projectFinancials(ctx, project_id));

  serve('projects.saveMilestone', manage, detail(saveMilestone));
  serve(
    'projects.setMilestoneDone',
    manage,
    detail((ctx, input) => setMilestoneDone(ctx, input.id, input.done)),
  );
  serve(
    'projects.deleteMilestone',
    manage,
    detail((ctx, { id }) => deleteMilestone(ctx, id)),
  );
  serve('projects.saveTask', manage, detail(saveTask));
  // Setting a task's status and logging time need only the permission to log time. The other
  // changes need the one to manage projects.
  serve(
    'projects.setTaskStatus',
    work,
    detail((ctx, { id, status }) => setTaskStatus(ctx, id, status)),
  );
  serve(
    'projects.deleteTask',
    manage,
    detail((ctx, { id }) => deleteTask(ctx, id)),
  );
  serve(
    'projects.logTime',
    work,
    detail((ctx, input) => logTime(ctx, withAllowedRate(ctx, input))),
  );
  serve(
    'projects.deleteTime',
    manage,
    detail((ctx, { id }) => deleteTimeLog(ctx, id)),
  );
  serve('projects.link', manage, detail(linkRecord));
  serve(
    'projects.unlink',
    manage,
    detail((ctx, { id }) => unlinkRecord(ctx, id)),
  );

  // Every channel is guarded: each answers the whole project, and one logged minute would make it the person's own.
  for (const verb of ['get', 'save', 'setStatus', 'archive'] as const) {
    ownRecordsOnly(`projects.${verb}`, membersOf('?'));
  }
  // These calls name their project in project_id. Without the key, the id of a task or milestone
  // could be taken for that of a project.
  for (const verb of ['financials', 'saveMilestone', 'saveTask', 'logTime', 'link'] as const) {
    ownRecordsOnly(`projects.${verb}`, { ...membersOf('?'), key: 'project_id' });
  }
  // These calls carry only the id of a child row, so the project is looked up through its table.
  // For deleteTask with id 7, that is the project_id of task 7. A wrong table here would check the
  // members of some other project.
  for (const [verb, table] of [
    ['setMilestoneDone', 'project_milestones'],
    ['deleteMilestone', 'project_milestones'],
    ['setTaskStatus', 'project_tasks'],
    ['deleteTask', 'project_tasks'],
    ['deleteTime', 'project_time_logs'],
    ['unlink', 'project_links'],
  ] as const) {
    ownRecordsOnly(`projects.${verb}`, membersOf(`(SELECT project_id FROM ${table} WHERE id = ?)`));
  }
}

/** Answers the project without the amounts that the caller may not see. */
function detail<Data>(service: (ctx: ServiceContext, data: Data) => ProjectDetail) {
  // The service has finished its work before the amounts are hidden, so this changes the answer
  // and not what is stored.
  return (ctx: ServiceContext, data: Data) => forViewer(ctx, service(ctx, data));
}

/** A project belongs to its manager and to everybody who has a task or logged time on it. */
function membersOf(projectId: string) {
  // projectId is SQL text and not a value, so pass only fixed text such as '?' or a subquery. It
  // is used once, in p, so the query has a single parameter. If no project is found, p is empty
  // and so is the list of owners.
  const owners = `WITH p AS (SELECT id, manager_id FROM projects WHERE id = ${projectId})
    SELECT manager_id AS o FROM p
    UNION SELECT assignee_id FROM project_tasks JOIN p ON p.id = project_id
    UNION SELECT user_id FROM project_time_logs JOIN p ON p.id = project_id`;
  return { entity: 'project', owners } as const;
}
