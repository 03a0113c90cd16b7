import type { ModuleKey } from '../../../shared/business/modules.ts';
import { addDays } from '../../../shared/days.ts';
import type { PermissionCode } from '../../../shared/permissions/catalog.ts';
import type { ServiceContext } from '../../context.ts';
import { now, today } from '../../db/time.ts';
import { chequeSummary } from '../banking/chequeList.ts';
import { pipeline } from '../crm/pipeline.ts';
import { countRows } from '../reports/businessFigures.ts';
import { selectOne } from '../reports/query.ts';
import { sql, within } from '../reports/sql.ts';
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
  const { open_value, overdue_followups } = pipeline(ctx);
  return { open_value, overdue_followups };
}

const VISITS = sql`gym_checkins WHERE outcome <> 'refused' AND deleted_at IS NULL`;

function gymFigures(ctx: ServiceContext): Panel<'gym'> {
  const day = today();
  const visits_today = countRows(ctx, sql`${VISITS} AND ${within('checked_in_at', { from: day, to: day })}`);
  if (!moduleEnabled(ctx.db, 'gym_pro')) return { visits_today };
  // A member's current membership is the one that covers today, else the next to start.
  const members = selectOne<Omit<Panel<'gym'>, 'visits_today'>>(
    ctx,
    sql`WITH bought AS (
      SELECT * FROM gym_memberships WHERE deleted_at IS NULL AND status NOT IN ('pending', 'cancelled') AND ends_on >= ${day}
    ), current AS (
      SELECT *, ROW_NUMBER() OVER (PARTITION BY customer_id ORDER BY MAX(starts_on, ${day}), ends_on DESC) AS place FROM bought
    )
    SELECT COUNT(*) AS active_members,
      COUNT(*) FILTER (WHERE m.ends_on <= ${addDays(day, 14)}
        AND NOT EXISTS (SELECT 1 FROM bought WHERE customer_id = m.customer_id AND starts_on > m.ends_on)) AS renewals_due,
      COUNT(*) FILTER (WHERE m.customer_id NOT IN (
        SELECT customer_id FROM ${VISITS} AND checked_in_at >= ${addDays(day, -14) + now().slice(10)})) AS drifting
    FROM current m JOIN customers c ON c.id = m.customer_id
    WHERE place = 1 AND c.deleted_at IS NULL AND m.status <> 'frozen'
      AND (m.visit_limit IS NULL OR m.visits_used < m.visit_limit)`,
  );
  return { visits_today, ...members };
}
