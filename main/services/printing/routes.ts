/*
 * Decides which printers a job type goes to and, for kitchen tickets, from which station. Reading
 * goes through one list that first sees to the default routes and then joins each route to its
 * printer; the search for problems works on the same list. Saving and deleting each run in one
 * transaction that changes the route, queues the printers concerned for sync and writes the audit
 * entry, so a refusal part way leaves nothing behind.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import {
  clampCopies,
  cleanStation,
  PRINT_JOB_TYPE_LABELS,
  type PrintJobType,
  printJobTypesFor,
} from '../../../shared/printing/jobTypes.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow, markForSync, noteChangedLines, requireRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { enabledModules } from '../settings/modules.ts';
import { ensureDefaultRoutes, printersWithoutRoute } from './defaultRoutes.ts';
import { otherComputer } from './printers.ts';
import type { ListedRoute, PrintPlan, Routing, RoutingProblem } from './records.ts';
import { resolveTargets } from './targets.ts';

/** The routes of every computer's printers, and the problems of the job types that this business has. */
export function routing(ctx: ServiceContext): Routing {
  const jobTypes = printJobTypesFor(enabledModules(ctx.db));
  return {
    routes: listRoutes(ctx),
    problems: routingProblems(ctx, jobTypes),
    without_route: Object.fromEntries(
      jobTypes.map((jobType) => [jobType, printersWithoutRoute(ctx, jobType)[0]?.name]),
    ),
  };
}

/**
 * The station narrows only the targets. The problems are those of the whole job type, so a printer
 * without an address at another station is listed, too.
 */
export function planFor(
  ctx: ServiceContext,
  { job_type, station, station_id }: ChannelData<'printing.plan'>,
): PrintPlan {
  return {
    targets: resolveTargets(ctx, job_type, station, station_id),
    problems: routingProblems(ctx, [job_type]),
  };
}

/**
 * A route whose printer was deleted drops out of the join, while switched-off routes and printers
 * stay in the list. The device columns serve only to work out `computer` and are not passed on.
 */
function listRoutes(ctx: ServiceContext): ListedRoute[] {
  ensureDefaultRoutes(ctx);
  return ctx.db
    .prepare<Omit<ListedRoute, 'computer'> & { attached_to: string | null; device_name: string | null }>(
      `SELECT r.*, p.device_id AS attached_to, p.device_name, p.name AS printer_name, p.kind AS printer_kind, p.connection AS printer_connection,
         p.address AS printer_address, p.is_active AS printer_is_active
       FROM print_routes r JOIN printer_profiles p ON p.id = r.printer_profile_id AND p.deleted_at IS NULL
       ORDER BY r.job_type, r.station, r.sort_order, p.name`,
    )
    .all()
    .map(({ attached_to: device_id, device_name, ...route }) => ({
      ...route,
      computer: otherComputer(ctx, { device_id, device_name }),
    }));
}

function routingProblems(ctx: ServiceContext, jobTypes: readonly PrintJobType[]): RoutingProblem[] {
  // A route that is switched off counts as none, so a job type with only such routes can be
  // reported as `no_route`.
  const active = listRoutes(ctx).filter((route) => route.is_active);
  const problems: RoutingProblem[] = [];
  for (const job_type of jobTypes) {
    const label = PRINT_JOB_TYPE_LABELS[job_type];
    const routes = active.filter((route) => route.job_type === job_type);
    // Without a station the problem concerns the job type as a whole; only a missing address is
    // tied to the station of its route.
    const report = (code: RoutingProblem['code'], message: string, station: string | null = null) =>
      problems.push({ job_type, station, code, message });
    if (routes.length === 0) {
      // A job type without a route is no problem as long as some printer takes it anyway.
      if (printersWithoutRoute(ctx, job_type).length > 0) continue;
      report('no_route', english('errors.print_problem.no_printer_for', { jobs: label }));
    } else if (!routes.some((route) => route.printer_is_active)) {
      // One printer that is switched on is enough: with two kitchen routes and one of the printers
      // off, nothing is reported.
      report(
        'printer_inactive',
        english('errors.print_problem.all_switched_off', { jobs: label.toLowerCase() }),
      );
    }
    // An attached printer needs no address: without one, the computer's default printer takes the job.
    for (const { printer_connection, printer_address, printer_name, station } of routes) {
      // An address of nothing but spaces counts as missing. Switched-off printers are checked as
      // well, so one route can lead to both `printer_inactive` and `no_address`.
      if (printer_connection !== 'network' || printer_address?.trim()) continue;
      report('no_address', english('errors.print_problem.no_address', { printer: printer_name }), station);
    }
  }
  return problems;
}

/** Routes sync as part of their printer, so every change queues that. */
function queueRoutes(ctx: ServiceContext, printerId: number): void {
  markForSync(ctx, 'printer_profiles', printerId);
  noteChangedLines(ctx, 'print_routes', printerId);
}

export function saveRoute(ctx: ServiceContext, input: ChannelData<'printing.saveRoute'>): void {
  const { db } = ctx;
  db.transaction(() => {
    // A first route saved by hand must not keep the default ones from being made.
    ensureDefaultRoutes(ctx);
    // Refuses an id that is gone. The statement below would otherwise insert the route again under
    // its old id.
    const before = input.id ? requireRoute(ctx, input.id) : null;
    const printer = findRow(ctx, 'printer_profiles', input.printer_profile_id);
    if (!printer) throw invalid(msg('errors.printing.choose_printer_still_exists'));
    // Only kitchen tickets are split by station, so a route moved from the kitchen to another job
    // type loses its station.
    const station = input.job_type === 'kitchen' ? cleanStation(input.station) : null;
    // Stations are matched whatever their case, so "bar" beside "Bar" would print every ticket twice.
    const repeated = db
      .prepare<{ station: string | null }>(
        'SELECT station FROM print_routes WHERE job_type = ? AND printer_profile_id = ? AND id IS NOT ?',
      )
      .all(input.job_type, printer.id, before?.id ?? null)
      .some((other) => (other.station ?? '').toLowerCase() === (station ?? '').toLowerCase());
    // A new route is compared with all others of the same job type and printer, since `id IS NOT
    // NULL` holds for each; an edited one is not compared with itself. A missing station counts as
    // empty text, so two routes without one clash as well.
    if (repeated) {
      throw invalid(
        msg('errors.printing.printer_name_already_listed_printout', { printer_name: printer.name }),
      );
    }

    const moment = now();
    // A null id conflicts with nothing and makes a new row; a known id updates its row, which
    // keeps its `created_at` and no longer counts as automatic. An edit replaces the other values:
    // leaving out `is_active` switches the route on, and leaving out `sort_order` sets it to 0.
    const saved = db
      .prepare<{ id: number }>(
        `INSERT INTO print_routes
           (id, job_type, station, printer_profile_id, copies, is_active, sort_order, created_at, updated_at)
         VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)
         ON CONFLICT (id) DO UPDATE SET job_type = excluded.job_type, station = excluded.station,
           printer_profile_id = excluded.printer_profile_id, copies = excluded.copies,
           is_active = excluded.is_active, sort_order = excluded.sort_order, updated_at = excluded.updated_at,
           is_automatic = 0
         RETURNING *`,
      )
      .get(
        before?.id ?? null,
        input.job_type,
        station,
        printer.id,
        clampCopies(input.copies),
        input.is_active === false ? 0 : 1,
        input.sort_order ?? 0,
        moment,
        moment,
      )!;
    queueRoutes(ctx, printer.id);
    // The former printer has lost a route, so its copy elsewhere has to change, too.
    if (before) queueRoutes(ctx, before.printer_profile_id);
    audit(ctx, 'printing.route_saved', 'print_route', saved.id, before, saved);
  });
}

/** Kitchen routes name their station, so they follow its new name. */
export function renameRoutedStation(ctx: ServiceContext, from: string, to: string): void {
  // A change of case alone, from "bar" to "Bar", still goes through. No transaction is opened
  // here, so the routes change together only if the caller has opened one.
  if (from === to) return;
  // The case is compared here and not in SQL, because SQLite's own LOWER changes only ASCII
  // letters; `saveRoute` compares stations in the same way.
  const routes = ctx.db
    .prepare<{ id: number; station: string; printer_profile_id: number }>(
      `SELECT id, station, printer_profile_id FROM print_routes WHERE job_type = 'kitchen' AND station IS NOT NULL`,
    )
    .all()
    .filter(({ station }) => station.toLowerCase() === from.toLowerCase());
  for (const { id, printer_profile_id } of routes) {
    // Where the new name would break a unique constraint, OR IGNORE leaves that route as it was
    // and the loop goes on.
    ctx.db
      .prepare('UPDATE OR IGNORE print_routes SET station = ?, updated_at = ? WHERE id = ?')
      .run(to, now(), id);
    queueRoutes(ctx, printer_profile_id);
  }
}

export function deleteRoute(ctx: ServiceContext, { id }: { readonly id: number }): void {
  ctx.db.transaction(() => {
    // Read before it is deleted, because the sync needs its printer and the audit entry its former
    // values.
    const route = requireRoute(ctx, id);
    ctx.db.prepare('DELETE FROM print_routes WHERE id = ?').run(id);
    queueRoutes(ctx, route.printer_profile_id);
    audit(ctx, 'printing.route_deleted', 'print_route', id, route);
  });
}

function requireRoute(ctx: ServiceContext, id: number) {
  return requireRow(ctx, 'print_routes', id, msg('errors.printing.route_no_longer_exists'));
}
