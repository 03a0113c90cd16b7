/*
 * Builds the dashboard's panels for optional modules. A panel's query runs only after its module
 * and the person's permission have been checked, so a shop without these modules pays for none of
 * them. The figures come from the modules' own reads, cut down here to the few numbers that a
 * panel shows.
 */
import type { ModuleKey } from '../../../shared/business/modules.ts';
import type { PermissionCode } from '../../../shared/permissions/catalog.ts';
import type { ServiceContext } from '../../context.ts';
import { maySee } from '../../may.ts';
import { chequeSummary } from '../banking/chequeList.ts';
import { pipeline } from '../crm/pipeline.ts';
import { membersInGoodStanding, visitsToday } from '../gym/insights.ts';
import { selectOne } from '../reports/query.ts';
import { sql } from '../reports/sql.ts';
import { today } from '../settings/clock.ts';
import { moduleEnabled } from '../settings/modules.ts';
import { seesAll } from '../users/visibility.ts';
import type { DashboardPanels } from './records.ts';

type Panel<Name extends keyof DashboardPanels> = NonNullable<DashboardPanels[Name]>;

export function dashboardPanels(ctx: ServiceContext): DashboardPanels {
  const allowed = (module: ModuleKey, permission: PermissionCode) =>
    moduleEnabled(ctx.db, module) && maySee(ctx, permission);
  // A refused panel spreads false, which adds no key at all. Projects ask for more than the
  // permission because their query has no filter by person.
  return {
    ...(allowed('cheques', 'cheque.view') && { cheques: chequeSummary(ctx) }),
    ...(allowed('crm', 'crm.view') && { crm: pipelineFigures(ctx) }),
    ...(allowed('project_management', 'project.view') &&
      seesAll(ctx, 'project') && { projects: projectFigures(ctx) }),
    ...(allowed('gym', 'gym.view_members') && { gym: gymFigures(ctx) }),
  };
}

/**
 * Overdue also counts planned and paused projects, so it can exceed active. A project without a
 * due date is never overdue, as a comparison with NULL doesn't hold.
 */
export function projectFigures(ctx: ServiceContext): Panel<'projects'> {
  return selectOne(
    ctx,
    sql`SELECT COUNT(*) FILTER (WHERE status = 'active') AS active, COUNT(*) FILTER (WHERE due_on < ${today(ctx)}) AS overdue
    FROM projects WHERE deleted_at IS NULL AND status IN ('planning', 'active', 'on_hold')`,
  );
}

function pipelineFigures(ctx: ServiceContext): Panel<'crm'> {
  const { open_value, overdue_followups } = pipeline(ctx);
  return { open_value, overdue_followups };
}

function gymFigures(ctx: ServiceContext): Panel<'gym'> {
  const visits_today = visitsToday(ctx);
  // Without this module the member figures stay absent, which differs from zero.
  if (!moduleEnabled(ctx.db, 'gym_pro')) return { visits_today };
  // The list of drifting members is replaced by its length.
  const { drifting, ...members } = membersInGoodStanding(ctx);
  return { visits_today, ...members, drifting: drifting.length };
}
