import { DEFAULT_KIND, PRINT_JOB_TYPES, type PrintJobType } from '../../../shared/printing/jobTypes.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import type { PrinterProfile } from '../settings/records.ts';
import { getSettings } from '../settings/settings.ts';
import { linkedTillPrinter, reachableHere } from './printers.ts';

/**
 * Makes the first routes of a business that has none. Call it before reading routes. Each computer does this for
 * itself, so nothing is queued for sync.
 */
export function ensureDefaultRoutes(ctx: ServiceContext): void {
  if (ctx.db.prepare('SELECT 1 FROM print_routes LIMIT 1').get()) {
    adoptOwnKindPrinters(ctx);
    return;
  }
  const printers = activePrinters(ctx);
  const firstOf = (kind: string) => printers.find((printer) => printer.kind === kind);
  // One timestamp for all: it is how a route that nobody has touched is recognised later.
  const moment = now();
  const add = (jobType: PrintJobType, station: string | null, { id }: PrinterProfile) =>
    ctx.db
      .prepare(
        `INSERT OR IGNORE INTO print_routes (job_type, station, printer_profile_id, created_at, updated_at)
         VALUES (?, ?, ?, ?, ?)`,
      )
      .run(jobType, station, id, moment, moment);

  ctx.db.transaction(() => {
    for (const printer of printers.filter(({ kind }) => kind === 'kitchen')) {
      add('kitchen', printer.name, printer);
      if (printer.is_default) add('kitchen', null, printer);
    }
    for (const jobType of PRINT_JOB_TYPES.filter((type) => type !== 'kitchen')) {
      const printer = firstOf(DEFAULT_KIND[jobType]) ?? firstOf('receipt');
      if (printer) add(jobType, null, printer);
    }
  });
}

/** Moves a first route that fell back to the receipt printer, once a printer of the right kind exists. */
function adoptOwnKindPrinters(ctx: ServiceContext): void {
  const fallbacks = ctx.db
    .prepare<{ id: number; job_type: PrintJobType; kind: string }>(
      `SELECT r.id, r.job_type, p.kind FROM print_routes r
       JOIN printer_profiles p ON p.id = r.printer_profile_id AND p.deleted_at IS NULL
       WHERE r.station IS NULL AND r.job_type NOT IN ('kitchen', 'receipt') AND r.created_at = r.updated_at
         AND EXISTS (SELECT 1 FROM print_routes first WHERE first.job_type = 'receipt' AND first.station IS NULL
           AND first.printer_profile_id = p.id AND first.created_at = r.created_at)`,
    )
    .all();
  const moves = fallbacks.flatMap(({ id, job_type, kind }) => {
    const printer = kind !== DEFAULT_KIND[job_type] && ownKindPrinter(ctx, job_type);
    return printer ? { id, printer } : [];
  });
  if (moves.length === 0) return;
  ctx.db.transaction(() => {
    for (const { id, printer } of moves) {
      const moved = ctx.db
        .prepare('UPDATE OR IGNORE print_routes SET printer_profile_id = ?, updated_at = ? WHERE id = ?')
        .run(printer.id, now(), id);
      // The unique index says that this printer has such a route already.
      if (moved.changes === 0) ctx.db.prepare('DELETE FROM print_routes WHERE id = ?').run(id);
    }
  });
}

/**
 * The active printer of the job type's own kind that this computer can drive, the default one first. A business begins
 * with a kitchen printer that only shows its slips on the screen, which gives way to the first real one.
 */
export function ownKindPrinter(ctx: ServiceContext, jobType: PrintJobType): PrinterProfile | undefined {
  const printers = activePrinters(ctx).filter(
    (printer) => printer.kind === DEFAULT_KIND[jobType] && reachableHere(ctx, printer),
  );
  return printers.find(({ is_default, connection }) => is_default || connection !== 'preview') ?? printers[0];
}

/** The printer for receipts and the cash drawer. One that was chosen counts even while it is switched off. */
export function receiptPrinter(ctx: ServiceContext, preferredId?: number | null): PrinterProfile | undefined {
  const id = preferredId ?? linkedTillPrinter(ctx)?.id ?? getSettings(ctx.db).receipt.printer_profile_id;
  return (id ? findRow(ctx, 'printer_profiles', id) : undefined) ?? ownKindPrinter(ctx, 'receipt');
}

function activePrinters(ctx: ServiceContext): PrinterProfile[] {
  return ctx.db
    .prepare<PrinterProfile>(
      'SELECT * FROM printer_profiles WHERE is_active = 1 AND deleted_at IS NULL ORDER BY is_default DESC, id',
    )
    .all();
}
