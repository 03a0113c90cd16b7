/*
 * Pages through repair jobs and lists the people who may be given one. A job query starts from
 * open or all work, is narrowed to what the caller may see and then by the query's technician, and
 * goes to pageOfWork with JOBS, which tells it where to read, search and group. The technicians
 * come from one query that counts open jobs by the same OPEN_JOB rule.
 */
import type { PageResult } from '../../../shared/paging.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { ALL_WORK, pageOfWork, type WorkList } from '../tradeWork/workList.ts';
import { ownerClause } from '../users/visibility.ts';
import { JOBS_WITH_NAMES, OPEN_JOB } from './jobs.ts';
import type { RepairJob, Technician } from './records.ts';

/**
 * The separator char(31) keeps a search from matching across the end of one field and the start of
 * the next.
 */
const JOBS: WorkList = {
  table: 'repair_jobs',
  rows: JOBS_WITH_NAMES,
  searched: 'concat_ws(char(31), w.job_no, w.serial_no, w.imei, w.model, w.brand)',
  groupSorts: new Map([
    [
      'technician_name',
      { by: 'w.technician_id', name: '(SELECT full_name FROM users WHERE id = found.value) COLLATE NOCASE' },
    ],
  ]),
};

export function listJobs(ctx: ServiceContext, query: ChannelData<'repair.jobs'>): PageResult<RepairJob> {
  const filter = filters(query.active ? OPEN_JOB : ALL_WORK);
  const own = ownerClause(ctx, 'repair', 'w.technician_id', { orUnowned: true });
  filter.where(own.sql, ...own.params);
  if (query.technicianId) filter.where('w.technician_id = ?', query.technicianId);
  // Together with a technicianId this finds nothing, since a null technician equals no id.
  if (query.unassigned) filter.where('w.technician_id IS NULL');
  return pageOfWork(ctx.db, JOBS, query, filter);
}

/** Also whoever holds open jobs without being one, or after they have left: somebody has to take them over. */
export function listTechnicians({ db }: ServiceContext): Technician[] {
  return db
    .prepare<Technician>(
      `SELECT u.id, u.full_name, COALESCE(workload.jobs, 0) AS open_jobs,
         u.is_active = 0 OR u.deleted_at IS NOT NULL AS has_left FROM users u
       LEFT JOIN (SELECT w.technician_id, COUNT(*) AS jobs FROM repair_jobs w WHERE ${OPEN_JOB}
                  GROUP BY +w.technician_id) workload ON workload.technician_id = u.id
       WHERE workload.jobs > 0 OR (u.is_active = 1 AND u.deleted_at IS NULL AND u.id IN (
         SELECT user_id FROM user_roles JOIN role_permissions USING (role_id)
         WHERE permission_code IN ('repair.technician', 'repair.*', '*')))
       ORDER BY u.full_name COLLATE NOCASE`,
    )
    .all();
}
