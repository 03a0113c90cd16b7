import { english } from '../../../shared/i18n/english.ts';
import { clampCopies, type PrintJobType } from '../../../shared/printing/jobTypes.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow } from '../../db/rows.ts';
import { printerChosenAtTill } from '../settings/linkedTillSettings.ts';
import type { PrinterProfile } from '../settings/records.ts';
import { getSettings } from '../settings/settings.ts';
import { ensureDefaultRoutes, printersWithoutRoute } from './defaultRoutes.ts';
import {
  categoryLimit,
  labelDpi,
  linkedTillPrinter,
  otherComputer,
  printsFromHere,
  reachableHere,
} from './printers.ts';
import type { PrintTarget } from './records.ts';

type RoutedPrinter = PrinterProfile & { copies: number };

/** The printers that a printout goes to from this computer. One that is switched off stays in, as not available. */
export function resolveTargets(
  ctx: ServiceContext,
  jobType: PrintJobType,
  station?: string | null,
  stationId?: number | null,
): PrintTarget[] {
  ensureDefaultRoutes(ctx);
  const routes = ctx.db
    .prepare<RoutedPrinter & { station: string | null; is_automatic: number }>(
      `SELECT p.*, r.station, r.copies, r.is_automatic FROM print_routes r JOIN printer_profiles p ON p.id = r.printer_profile_id
       WHERE r.job_type = ? AND r.is_active = 1 AND p.deleted_at IS NULL ORDER BY r.sort_order, p.name`,
    )
    .all(jobType)
    .filter((printer) => printsFromHere(ctx, printer, { unasked: printer.is_automatic === 1 }));
  const wanted = station?.trim().toLowerCase();
  const named = wanted ? routes.filter((route) => route.station?.toLowerCase() === wanted) : [];
  let routed: RoutedPrinter[] = named.length > 0 ? named : routes.filter((route) => !route.station);
  if (jobType === 'receipt') routed = withReceiptSettings(ctx, routed);
  if (stationId) routed = withStationPrinters(ctx, routed, stationId);
  const usual = printersWithoutRoute(ctx, jobType).map((printer) => ({ ...printer, copies: 1 }));

  // The first of these that finds any. A printer of other stations serves this one only where there is no other.
  const isOfStation = stationId ? notOnlyElsewhere(ctx, stationId) : () => true;
  const ways = [
    routed.filter(isOfStation),
    named.length > 0 ? [] : usual.filter(isOfStation).slice(0, 1),
    routed,
    usual.slice(0, 1),
  ];
  const printers = ways.find((found) => found.length > 0) ?? [];
  const leastCopies = jobType === 'receipt' ? getSettings(ctx.db).receipt.copies || 1 : 1;
  return (jobType === 'kitchen' ? printers : onOwnCounter(ctx, jobType, printers)).map((printer) =>
    toTarget(
      ctx,
      printer.kind === 'receipt' ? { ...printer, copies: Math.max(printer.copies, leastCopies) } : printer,
    ),
  );
}

/**
 * The printer for receipts, whose cash drawer opens. One that was chosen in the settings counts even while it is
 * switched off.
 */
export function receiptPrinter(ctx: ServiceContext, preferredId?: number | null): PrinterProfile | undefined {
  const id = preferredId ?? linkedTillPrinter(ctx)?.id ?? getSettings(ctx.db).receipt.printer_profile_id;
  const chosen = id ? findRow(ctx, 'printer_profiles', id) : undefined;
  if (chosen) return chosen;
  const routed = resolveTargets(ctx, 'receipt')
    .map((target) => findRow(ctx, 'printer_profiles', target.printer_profile_id))
    .find((printer) => printer?.kind === 'receipt' && printer.is_active);
  return routed ?? printersWithoutRoute(ctx, 'receipt')[0];
}

/**
 * A linked till with a receipt printer of its own prints there what the main till prints on its own one. That may be an office
 * printer for receipts.
 */
function onOwnCounter(ctx: ServiceContext, jobType: PrintJobType, routed: RoutedPrinter[]): RoutedPrinter[] {
  const own = linkedTillPrinter(ctx);
  if (!own) return routed;
  const replaced =
    routed.find(({ id }) => id === own.id) ??
    routed.find(({ kind }) => kind === 'receipt') ??
    (jobType === 'receipt' ? routed[0] : undefined);
  // What somebody has chosen there for receipts counts also where the main till prints none.
  if (!replaced && !(jobType === 'receipt' && printerChosenAtTill(ctx))) return routed;
  const others = routed.filter((printer) => printer !== replaced && printer.kind !== 'receipt');
  return [{ ...own, copies: replaced?.copies ?? 1 }, ...others];
}

/** The receipt printer of the settings replaces routed receipt printers. */
function withReceiptSettings(ctx: ServiceContext, routed: RoutedPrinter[]): RoutedPrinter[] {
  const { printer_profile_id } = getSettings(ctx.db).receipt;
  const own = printer_profile_id && findRow(ctx, 'printer_profiles', printer_profile_id);
  if (!own || !reachableHere(ctx, own)) return routed;
  const listed = routed.find(({ id }) => id === own.id);
  const others = routed.filter((printer) => printer !== listed && (listed || printer.kind !== 'receipt'));
  return [listed || { ...own, copies: 1 }, ...others];
}

/** The printers that were ticked for a station, on this computer, print its tickets without a route, too. */
function withStationPrinters(
  ctx: ServiceContext,
  routed: RoutedPrinter[],
  stationId: number,
): RoutedPrinter[] {
  const own = ctx.db
    .prepare<PrinterProfile>(
      `SELECT p.* FROM station_printers s JOIN printer_profiles p ON p.id = s.printer_profile_id
       WHERE s.station_id = ? AND p.deleted_at IS NULL ORDER BY p.name`,
    )
    .all(stationId)
    .filter((printer) => reachableHere(ctx, printer) && !routed.some(({ id }) => id === printer.id));
  return [...routed, ...own.map((printer) => ({ ...printer, copies: 1 }))];
}

/** Whether a printer was ticked for this station, or for none. */
function notOnlyElsewhere({ db }: ServiceContext, stationId: number): (printer: { id: number }) => boolean {
  const elsewhere = db
    .prepare<{ id: number }>(
      'SELECT printer_profile_id AS id FROM station_printers GROUP BY 1 HAVING MAX(station_id = ?) = 0',
    )
    .all(stationId)
    .map(({ id }) => id);
  return ({ id }) => !elsewhere.includes(id);
}

function toTarget(ctx: ServiceContext, printer: RoutedPrinter): PrintTarget {
  const available = printer.is_active === 1;
  return {
    printer_profile_id: printer.id,
    printer_name: printer.name,
    connection: printer.connection ?? 'system',
    address: printer.address,
    copies: clampCopies(printer.copies),
    dpi: labelDpi(printer),
    computer: otherComputer(ctx, printer),
    available,
    categories: printerCategoryNames(ctx, printer.category_ids),
    ...(!available && { reason: english('errors.print_problem.printer_off', { printer: printer.name }) }),
  };
}

/** The names of the categories that a printer is limited to, from its stored list of ids. */
export function printerCategoryNames(ctx: ServiceContext, stored: string | null): string[] {
  return ctx.db
    .prepare<{ name: string }>(
      'SELECT name FROM categories WHERE id IN (SELECT value FROM json_each(?)) ORDER BY name',
    )
    .all(JSON.stringify(categoryLimit(ctx, stored)))
    .map(({ name }) => name);
}

/** The categories whose items a printer prints: those of its stored list and all below them. Empty for no limit. */
export function printerCategoryIds(ctx: ServiceContext, stored: string | null): number[] {
  return ctx.db
    .prepare<{ id: number }>(
      `WITH RECURSIVE tree (id) AS (
         SELECT value FROM json_each(?) UNION SELECT c.id FROM categories c JOIN tree ON c.parent_id = tree.id
       ) SELECT id FROM tree`,
    )
    .all(JSON.stringify(categoryLimit(ctx, stored)))
    .map(({ id }) => id);
}
