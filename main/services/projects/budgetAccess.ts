import type { ServiceContext } from '../../context.ts';
import { findRow } from '../../db/rows.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { maySee } from '../../may.ts';
import type { ProjectDetail, ProjectListRow } from './records.ts';

/** Without "project.manage_budget" a person neither gets nor sets a budget, a rate or a linked amount. */

const seesBudgets = (ctx: ServiceContext) => maySee(ctx, 'project.manage_budget');

const NO_BUDGET = { budget: 0, default_hourly_rate: 0 };

export function listForViewer(ctx: ServiceContext, projects: ProjectListRow[]): ProjectListRow[] {
  return seesBudgets(ctx) ? projects : projects.map((project) => ({ ...project, ...NO_BUDGET }));
}

export function forViewer(ctx: ServiceContext, project: ProjectDetail): ProjectDetail {
  if (seesBudgets(ctx)) return project;
  return {
    ...project,
    ...NO_BUDGET,
    time_logs: project.time_logs.map((log) => ({ ...log, hourly_rate: 0 })),
    links: project.links.map((link) => ({ ...link, amount: null })),
  };
}

/** An edit keeps the stored budget and rate. */
export function withAllowedBudget(ctx: ServiceContext, input: ChannelData<'projects.save'>): typeof input {
  if (seesBudgets(ctx)) return input;
  const { budget, default_hourly_rate } = (input.id && findRow(ctx, 'projects', input.id)) || NO_BUDGET;
  return { ...input, budget, default_hourly_rate };
}

/** The log takes the project's rate. */
export function withAllowedRate(ctx: ServiceContext, input: ChannelData<'projects.logTime'>): typeof input {
  return seesBudgets(ctx) ? input : { ...input, hourly_rate: null };
}
