/*
 * Describes the input for projects and their milestones, tasks, logged time and linked records.
 * Saving uses one shape for new and existing records, told apart by the optional `id`. The checks
 * here mainly settle types and sizes; the meaning of a status or a name is left to the services.
 */
import { z } from 'zod';

import { calendarDay, id, longText, optionalId, unroundedMoney } from './parts.ts';

// Empty names, unknown statuses and minutes out of range pass here: the services refuse them in their own words.
const text = () => z.string().max(200);
/**
 * Only the length is limited. `setStatus` and `setTaskStatus` require a value, while the save
 * requests add `nullish()` and so can leave the status out.
 */
const status = () => z.string().max(40);
/**
 * An empty string passes as well as null or nothing, so a cleared date field does not fail the
 * whole save.
 */
const day = () => calendarDay.or(z.literal('')).nullish();
/**
 * Whole numbers, negative ones included, so -1 can sort ahead of 0.
 */
const sortOrder = () => z.int().min(-1_000_000).max(1_000_000).nullish();

/**
 * `list` uses `default({})`, so it can be called without input. `milestone_ref` is text, not an
 * `id`.
 */
export const projectSchemas = {
  'projects.list': () =>
    z.object({ status: status().nullish(), search: text().nullish(), assignee_id: optionalId }).default({}),
  'projects.get': () => z.object({ id }),
  'projects.save': () =>
    z.object({
      id: optionalId,
      name: text(),
      customer_id: optionalId,
      manager_id: optionalId,
      budget: unroundedMoney.nullish(),
      default_hourly_rate: unroundedMoney.nullish(),
      starts_on: day(),
      due_on: day(),
      description: longText,
      status: status().nullish(),
    }),
  'projects.setStatus': () => z.object({ id, status: status() }),
  'projects.archive': () => z.object({ id }),
  'projects.financials': () => z.object({ project_id: id }),

  'projects.saveMilestone': () =>
    z.object({ id: optionalId, project_id: id, name: text(), due_on: day(), sort_order: sortOrder() }),
  'projects.setMilestoneDone': () => z.object({ id, done: z.boolean() }),
  'projects.deleteMilestone': () => z.object({ id }),

  'projects.saveTask': () =>
    z.object({
      id: optionalId,
      project_id: id,
      title: text(),
      description: longText,
      status: status().nullish(),
      assignee_id: optionalId,
      milestone_ref: text().nullish(),
      estimate_minutes: z.number().max(10_000_000).nullish(),
      due_on: day(),
      sort_order: sortOrder(),
    }),
  'projects.setTaskStatus': () => z.object({ id, status: status() }),
  'projects.deleteTask': () => z.object({ id }),

  'projects.logTime': () =>
    z.object({
      project_id: id,
      minutes: z.number(),
      user_id: optionalId,
      task_title: text().nullish(),
      logged_on: day(),
      hourly_rate: unroundedMoney.nullish(),
      billable: z.boolean().nullish(),
      note: longText,
    }),
  'projects.deleteTime': () => z.object({ id }),

  'projects.link': () => z.object({ project_id: id, kind: z.string().max(40), record_id: id }),
  'projects.unlink': () => z.object({ id }),
};
