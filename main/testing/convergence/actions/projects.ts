/*
 * Projects are planned with a milestone and a task, then worked on by logging time, and sales are
 * linked to them. Work picks up whatever project it finds, so planning has to come first.
 */
import type { DomainActions } from '../computer.ts';
import { NAMED_CUSTOMERS } from './customers.ts';

export const projectActions: DomainActions = {
  modules: ['project_management'],
  actions: {
    'plan a project': async ({ shop, any, unique }) => {
      // One person is drawn and used as both manager and assignee.
      const [customer_id, person] = [any('customers', NAMED_CUSTOMERS).id, any('users').id];
      const project = { name: unique('Project'), customer_id, manager_id: person, default_hourly_rate: 1200 };
      const { id: project_id } = await shop.call('projects.save', project);
      await shop.call('projects.saveMilestone', { project_id, name: 'Survey' });
      await shop.call('projects.saveTask', { project_id, title: 'Measure', assignee_id: person });
    },
    'work on a project': async ({ shop, any, int }) => {
      const log = { project_id: any('projects').id, user_id: any('users').id, minutes: int(1, 480) };
      // The reply to the time entry carries the tasks; with an empty list, task is undefined and
      // nothing more happens.
      const [task] = (await shop.call('projects.logTime', log)).tasks;
      // A first task that stays first is marked done on one run and deleted on the next.
      if (task?.status === 'done') await shop.call('projects.deleteTask', { id: task.id });
      else if (task) await shop.call('projects.setTaskStatus', { id: task.id, status: 'done' });
    },
    'link a sale to a project': ({ shop, any }) =>
      shop.call('projects.link', {
        project_id: any('projects').id,
        kind: 'sale',
        record_id: any('sales').id,
      }),
  },
};
