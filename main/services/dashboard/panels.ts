import type { ModuleKey } from '../../../shared/business/modules.ts';
import { CRM_OPEN_STAGES } from '../../../shared/crm/crm.ts';
import type { PermissionCode } from '../../../shared/permissions/catalog.ts';
import type { ServiceContext } from '../../context.ts';
import { now, today } from '../../db/time.ts';
import { chequeSummary } from '../banking/chequeList.ts';
import { membersInGoodStanding, visitsToday } from '../gym/insights.ts';
import { selectOne, visibleTo } from '../reports/query.ts';
import { oneOf, sql } from '../reports/sql.ts';
import { moduleEnabled } from '../settings/modules.ts';
import { maySee, seesAll } from '../users/visibility.ts';
import type { DashboardPanels } from './records.ts';

type Panel<Name extends keyof DashboardPanels> = NonNullable<DashboardPanels[Name]>;

export function dashboardPanels(ctx: ServiceContext): DashboardPanels {
  const allowed = (module: ModuleKey, permission: PermissionCode) =>
    moduleEnabled(ctx.db, module) && maySee(ctx, permission);
  return {
    ...(allowed('cheques', 'cheque.view') && { cheques: chequeSummary(ctx) }),
    ...(allowed('crm', 'crm.view') && { crm: pipelineFigures(ctx) }),
    ...(allowed('project_management', 'project.view') &&
      seesAll(ctx, 'project') && { projects: projectFigures(ctx) }),
    ...(allowed('gym', 'gym.view_members') && { gym: gymFigures(ctx) }),
  };
}

export function projectFigures(ctx: ServiceContext): Panel<'projects'> {
  return selectOne(
    ctx,
    sql`SELECT COUNT(*) FILTER (WHERE status = 'active') AS active, COUNT(*) FILTER (WHERE due_on < ${today()}) AS overdue
    FROM projects WHERE deleted_at IS NULL AND status IN ('planning', 'active', 'on_hold')`,
  );
}

function pipelineFigures(ctx: ServiceContext): Panel<'crm'> {
  return selectOne(
    ctx,
    sql`SELECT TOTAL(value) AS open_value,
      (SELECT COUNT(*) FROM crm_activities WHERE deleted_at IS NULL AND done_at IS NULL AND due_at <= ${now()}) AS overdue_followups
    FROM crm_leads WHERE deleted_at IS NULL AND ${oneOf('stage', CRM_OPEN_STAGES)} AND ${visibleTo(ctx, 'crm', 'owner_id')}`,
  );
}

function gymFigures(ctx: ServiceContext): Panel<'gym'> {
  const visits_today = visitsToday(ctx);
  if (!moduleEnabled(ctx.db, 'gym_pro')) return { visits_today };
  const { drifting, ...members } = membersInGoodStanding(ctx);
  return { visits_today, ...members, drifting: drifting.length };
}
