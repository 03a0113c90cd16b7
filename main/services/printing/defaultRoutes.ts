import { DEFAULT_KIND, PRINT_JOB_TYPES, type PrintJobType } from '../../../shared/printing/jobTypes.ts';
import type { ServiceContext } from '../../context.ts';
import { now } from '../../db/time.ts';
import { isLinkedTill } from '../settings/linkedTillSettings.ts';
import type { PrinterProfile } from '../settings/records.ts';
import { getSettings } from '../settings/settings.ts';
import { isReal, printsFromHere } from './printers.ts';

/**
 * Makes the first routes of a business that has none. Call it before reading routes. Each computer does this for
 * itself, so nothing is queued for sync.
 */
export function ensureDefaultRoutes(ctx: ServiceContext): void {
  if (ctx.db.prepare('SELECT 1 FROM print_routes LIMIT 1').get()) {
    followPrinters(ctx);
    return;
  }
  const printers = activePrinters(ctx);
  const firstOf = (kind: string) => printers.find((printer) => printer.kind === kind);
  const moment = now();
  const add = (jobType: PrintJobType, station: string | null, { id }: PrinterProfile) =>
    ctx.db
      .prepare(
        `INSERT OR IGNORE INTO print_routes
           (job_type, station, printer_profile_id, created_at, updated_at, is_automatic)
         VALUES (?, ?, ?, ?, ?, 1)`,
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

/**
 * Until somebody saves them, the first routes follow the best printer of their own kind: the default one, or another while
 * theirs is switched off. As long as there is none, they stay with the receipt printers.
 */
function followPrinters(ctx: ServiceContext): void {
  const moves = ctx.db
    .prepare<PrinterProfile & { route: number; job_type: PrintJobType }>(
      `SELECT p.*, r.id AS route, r.job_type FROM print_routes r JOIN printer_profiles p ON p.id = r.printer_profile_id
       WHERE r.is_automatic AND r.job_type <> 'kitchen' AND p.deleted_at IS NULL`,
    )
    .all()
    .filter((former) => printsFromHere(ctx, former, { unasked: true }))
    .flatMap(({ route, job_type, ...former }) => {
      const own = ownKindPrinters(ctx, job_type);
      const goesOn = former.kind !== 'receipt' && !isOfficeOnNetwork(former);
      const [best] = own.length > 0 || goesOn ? own : ownKindPrinters(ctx, 'receipt');
      if (!best || best.id === former.id) return [];
      // A linked till's printer stands at that till's counter. The others go on with the one that they have.
      const stays = isLinkedTill(ctx.db, best.device_id) && (former.is_default === 1 || isReal(ctx, former));
      return stays ? [] : { route, best };
    });
  if (moves.length === 0) return;
  ctx.db.transaction(() => {
    for (const { route, best } of moves) moveRoute(ctx, route, best);
  });
}

function moveRoute({ db }: ServiceContext, id: number, to: PrinterProfile): void {
  const moved = db
    .prepare('UPDATE OR IGNORE print_routes SET printer_profile_id = ? WHERE id = ?')
    .run(to.id, id);
  // The unique index says that this printer has such a route already. With both, it would all be printed twice.
  if (moved.changes === 0) db.prepare('DELETE FROM print_routes WHERE id = ?').run(id);
}

/**
 * The active printers of the job type's own kind that this computer can drive, the best one first. A business begins with
 * a receipt printer that may not exist and a kitchen printer that only shows its slips on the screen. Both give way to
 * real ones, but those at another till's counter only where this one has none.
 */
function ownKindPrinters(ctx: ServiceContext, jobType: PrintJobType): PrinterProfile[] {
  const { printer_profile_id: chosen } = getSettings(ctx.db).receipt;
  function rank(printer: PrinterProfile): number {
    if (printer.id === chosen) return 0;
    if (printer.device_id && printer.device_id !== ctx.deviceId) return 2;
    if (printer.is_default || isReal(ctx, printer)) return 1;
    return printer.connection === 'preview' ? 4 : 3;
  }
  return activePrinters(ctx)
    .filter(
      (printer) => printer.kind === DEFAULT_KIND[jobType] && printsFromHere(ctx, printer, { unasked: true }),
    )
    .map((printer) => ({ printer, place: rank(printer) }))
    .sort((a, b) => a.place - b.place)
    .map(({ printer }) => printer);
}

/**
 * Where a job type goes that has no route here, the best printer first: to those that its first route would choose. A
 * route that was paused must not come back on another way.
 */
export function printersWithoutRoute(ctx: ServiceContext, jobType: PrintJobType): PrinterProfile[] {
  const own = ownKindPrinters(ctx, jobType);
  const paused = ctx.db.prepare('SELECT 1 FROM print_routes WHERE job_type = ? AND is_active = 0');
  return own.length > 0 || jobType === 'kitchen' || paused.get(jobType)
    ? own
    : ownKindPrinters(ctx, 'receipt');
}

function activePrinters(ctx: ServiceContext): PrinterProfile[] {
  return ctx.db
    .prepare<PrinterProfile>(
      'SELECT * FROM printer_profiles WHERE is_active = 1 AND deleted_at IS NULL ORDER BY is_default DESC, id',
    )
    .all()
    .filter((printer) => !isOfficeOnNetwork(printer));
}

/**
 * Over the network only rolls are printed, in a language that office printers don't know. Nothing goes there by itself: the
 * shift reports would come out as pages of odd characters.
 */
const isOfficeOnNetwork = ({ kind, connection }: PrinterProfile) => kind === 'a4' && connection === 'network';
