import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver, SqlRow } from '../../db/driver.ts';
import { naturalUuid } from '../../db/identities.ts';
import { assertLink, findRow, insertRow, markForSync, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { notFound } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { parseJson } from '../../json.ts';
import { pick } from '../../pick.ts';
import { platform } from '../../platform/platform.ts';
import { audit } from '../audit/audit.ts';
import { computerNames } from '../settings/computerNames.ts';
import { isLinkedTill, printerChosenAtTill } from '../settings/linkedTillSettings.ts';
import type { ListedPrinter, PrinterProfile } from '../settings/records.ts';
import { getSettings, updateSettings } from '../settings/settings.ts';
import { computerBranch } from '../users/computerBranch.ts';
import type { PrinterChoice } from './records.ts';

/** The devices whose attached printers this computer drives: the one that asks, its own, and the linked tills. */
function devicesHere(ctx: ServiceContext): Set<string> {
  const own = ctx.db
    .prepare<{ device: string }>(
      `SELECT value AS device FROM sync_state WHERE key = 'device.self' AND value IS NOT NULL
       UNION SELECT device_id FROM lan_devices WHERE revoked_at IS NULL`,
    )
    .all();
  return new Set([ctx.deviceId, ...own.map(({ device }) => device)]);
}

export function reachableHere(
  ctx: ServiceContext,
  { device_id }: Pick<PrinterProfile, 'device_id'>,
): boolean {
  return !device_id || devicesHere(ctx).has(device_id);
}

/** Where this computer stands, whichever branch its person works for: the paper has to come out there. */
const branchHere = (ctx: ServiceContext) => computerBranch(ctx) ?? ctx.branchId;

/** Printers that are plugged into no computer. The column may be empty. */
const IN_BRANCH = `IFNULL(connection, '') IN ('network', 'preview')`;
const standsInBranch = (connection: string | null) => connection === 'network' || connection === 'preview';

/**
 * Whether this computer prints there by itself. A network printer of another branch gives way to one of the same kind in
 * this branch: it stands in another building, and its address may be some other printer's here. So does one that only
 * shows its slips on the screen, with which a branch says that its kitchen has no paper. Where nobody has chosen the printer
 * (`unasked`), a receipt printer here also takes what the other branch prints on its office printer.
 */
export function printsFromHere(
  ctx: ServiceContext,
  printer: Pick<PrinterProfile, 'kind' | 'connection' | 'device_id' | 'branch_id'>,
  { unasked = false } = {},
): boolean {
  if (!reachableHere(ctx, printer)) return false;
  const { kind, connection, branch_id } = printer;
  if (!standsInBranch(connection) || !branch_id) return true;
  const here = branchHere(ctx);
  const isHere = branch_id === here;
  // A laptop that works for another branch may have gone there, with what is plugged into it.
  if (!here || (isHere && (ctx.branchId ?? here) === here)) return true;
  const substitute = unasked && kind !== 'kitchen' && !isHere ? 'receipt' : kind;
  return !ctx.db
    .prepare<PrinterProfile>(
      `SELECT * FROM printer_profiles WHERE kind IN (?, ?) AND is_active = 1 AND deleted_at IS NULL
         AND (branch_id = ? AND ${IN_BRANCH} OR device_id IS NOT NULL)`,
    )
    .all(kind, substitute, isHere ? null : here)
    .some((own) => reachableHere(ctx, own));
}

/** The active printers that are plugged into one computer, the default ones first. */
export function attachedPrinters(db: NodeSqliteDriver, deviceId: string): PrinterProfile[] {
  return db
    .prepare<PrinterProfile>(
      `SELECT * FROM printer_profiles WHERE device_id = ? AND is_active = 1 AND deleted_at IS NULL
       ORDER BY is_default DESC, id`,
    )
    .all(deviceId);
}

/**
 * The receipt printer of the linked till that asks: the one that was chosen there, or else the one plugged into it.
 * Routes and settings are the main till's, and would send this till's receipts and drawer pulses to another counter.
 */
export function linkedTillPrinter(ctx: ServiceContext): PrinterProfile | undefined {
  const { db, deviceId } = ctx;
  const chosen = printerChosenAtTill(ctx);
  if (chosen) return findRow(ctx, 'printer_profiles', chosen);
  if (!isLinkedTill(db, deviceId)) return undefined;
  return attachedPrinters(db, deviceId).find(({ kind }) => kind === 'receipt');
}

/** A new main till takes the attached printers that name no computer, so that no linked till looks for them. */
export function claimPrinters(ctx: ServiceContext, deviceName: string): void {
  ctx.db.transaction(() => {
    const unclaimed = ctx.db
      .prepare<{ id: number }>(
        `SELECT id FROM printer_profiles
         WHERE device_id IS NULL AND COALESCE(connection, '') IN ('', 'system', 'usb') AND deleted_at IS NULL`,
      )
      .all();
    for (const { id } of unclaimed) {
      updateRow(ctx, 'printer_profiles', id, { device_id: ctx.deviceId, device_name: deviceName }, false);
      markForSync(ctx, 'printer_profiles', id);
    }
  });
}

/** Every database starts with a profile for the default printer, which counts only once it has printed. */
export function isReal(
  ctx: ServiceContext,
  { id, connection, address }: Pick<PrinterProfile, 'id' | 'connection' | 'address'>,
): boolean {
  return connection !== 'preview' && (Boolean(address) || hasPrinted(ctx, id));
}

function hasPrinted({ db }: ServiceContext, id: number): boolean {
  const sent = `SELECT 1 FROM print_job_targets WHERE printer_profile_id = ? AND status = 'sent' LIMIT 1`;
  return db.prepare(sent).get(id) !== undefined;
}

/** Seeded as "the system's default printer": the profile is one, the printer is another on each computer. */
const isEveryComputers = (printer: Partial<PrinterProfile> | undefined) =>
  printer !== undefined && !printer.device_id && !printer.deleted_at && printer.connection === 'system';

/**
 * The list of printers is shared, the printer at this counter is not: receipts go on coming out there when another
 * computer claims, changes or deletes the profile behind it, or makes another printer the default one.
 */
export function keepReceiptPrinter(ctx: ServiceContext, id: number, former: SqlRow | undefined): void {
  const before = former as Partial<PrinterProfile> | undefined;
  const arrived = findRow(ctx, 'printer_profiles', id);
  const { printer_profile_id: chosen } = getSettings(ctx.db).receipt;
  const choose = (own: number) => updateSettings(ctx, { receipt: { printer_profile_id: own } });
  if (before?.kind === 'receipt' && isEveryComputers(before) && !isEveryComputers(arrived)) {
    const wasUsed = chosen ? chosen === id : before.is_default;
    if (!before.is_active || !wasUsed || !hasPrinted(ctx, id)) return;
    const kept = pick(before, ['name', 'kind', 'connection', 'address', 'paper_width']);
    const device_name = platform().deviceName();
    choose(
      insertRow(ctx, 'printer_profiles', { ...kept, name: String(before.name), is_default: 0, device_name }),
    );
  } else if (!chosen && arrived?.kind === 'receipt' && arrived.is_default && !before?.is_default) {
    const own = lastReceiptPrinter(ctx);
    if (own && own.id !== id && own.connection !== 'network' && [null, ctx.deviceId].includes(own.device_id))
      choose(own.id);
  }
}

function lastReceiptPrinter({ db }: ServiceContext): PrinterProfile | undefined {
  return db
    .prepare<PrinterProfile>(
      `SELECT p.* FROM print_job_targets t JOIN print_jobs j ON j.id = t.print_job_id AND j.job_type = 'receipt'
       JOIN printer_profiles p ON p.id = t.printer_profile_id AND p.deleted_at IS NULL
       WHERE t.status = 'sent' ORDER BY t.id DESC LIMIT 1`,
    )
    .get();
}

/** A till may print at another counter, and its person has to know where the paper comes out. */
export function otherComputer(
  { db, deviceId }: ServiceContext,
  { device_id, device_name }: Pick<PrinterProfile, 'device_id' | 'device_name'>,
): string | null {
  return !device_id || device_id === deviceId ? null : (computerNames(db)[device_id] ?? device_name);
}

/** The printers of the whole business, the default ones first. */
export function listPrinters(ctx: ServiceContext): ListedPrinter[] {
  return ctx.db
    .prepare<PrinterProfile>(
      'SELECT * FROM printer_profiles WHERE deleted_at IS NULL ORDER BY is_default DESC, name',
    )
    .all()
    .map((printer) => {
      const limit = categoryLimit(ctx, printer.category_ids);
      const category_ids = limit.length > 0 ? JSON.stringify(limit) : null;
      return {
        ...printer,
        category_ids,
        reachable: reachableHere(ctx, printer),
        computer: otherComputer(ctx, printer),
      };
    });
}

/** The categories that a printer is limited to, without those that were deleted since; none is no limit. */
export function categoryLimit({ db }: ServiceContext, stored: string | null): number[] {
  const ids = parseJson(stored);
  if (!Array.isArray(ids)) return [];
  return db
    .prepare<{ id: number }>(
      'SELECT id FROM categories WHERE id IN (SELECT value FROM json_each(?)) AND deleted_at IS NULL',
    )
    .all(JSON.stringify(ids.map(Number)))
    .map(({ id }) => id);
}

/** The printers that this computer may use. One on the network belongs to no computer. */
export function printersHere(ctx: ServiceContext): ListedPrinter[] {
  return listPrinters(ctx).filter(({ reachable }) => reachable);
}

/** The printers that a person may add to a printout. */
export function printerChoices(ctx: ServiceContext): PrinterChoice[] {
  return printersHere(ctx)
    .filter(({ is_active }) => is_active === 1)
    .map((printer) => ({
      ...pick(printer, [
        'id',
        'name',
        'kind',
        'connection',
        'address',
        'paper_width',
        'is_default',
        'is_active',
        'computer',
      ]),
      dpi: labelDpi(printer),
    }));
}

/** The resolution of a network label printer, which we send the dots themselves. */
export function labelDpi({
  kind,
  connection,
  dpi,
}: Pick<PrinterProfile, 'kind' | 'connection' | 'dpi'>): number | null {
  return kind === 'label' && connection === 'network' ? dpi : null;
}

export function savePrinter(ctx: ServiceContext, input: ChannelData<'settings.savePrinter'>): void {
  const { name, kind, connection, address = null, paper_width = 80, is_active = true } = input;
  const attached = connection === 'system' || connection === 'usb';
  const isLabel = kind === 'label';
  const placement = { print_left_mm: input.print_left_mm, print_width_mm: input.print_width_mm };
  const isPlaced = placement.print_left_mm !== undefined || placement.print_width_mm !== undefined;
  const profile = {
    name,
    kind,
    connection,
    address,
    paper_width,
    is_active,
    ...categoryFilter(ctx.db, input.category_ids ?? []),
    label_language: isLabel ? (input.label_language ?? 'tspl') : null,
    dpi: isLabel ? (input.dpi ?? 203) : null,
    // Only the driver of an attached printer places the print; saved without a word about it, it stays as it was.
    ...(!attached && { print_left_mm: null, print_width_mm: null }),
    ...(attached && isPlaced && placement),
  };
  ctx.db.transaction(() => {
    const { id: savedId } = input;
    if (savedId) refuseMissing(ctx.db, savedId);
    const stored = savedId ? findRow(ctx, 'printer_profiles', savedId) : undefined;
    assertLink(ctx, 'branches', input.branch_id, stored?.branch_id, msg('errors.missing.branch'));
    const owner = ownerOf(ctx, stored, attached, { address, branch_id: input.branch_id });
    const id = savedId ?? insertRow(ctx, 'printer_profiles', { ...profile, ...owner, is_default: 0 }, false);
    if (savedId) updateRow(ctx, 'printer_profiles', id, { ...profile, ...owner });
    else markForSync(ctx, 'printer_profiles', id);
    if (input.is_default || (!savedId && isFirstReceiptPrinter(ctx, id))) makeDefault(ctx, id, kind);
  });
}

/** Which categories' tickets the printer takes; none is all. They travel by uuid. */
function categoryFilter(
  db: NodeSqliteDriver,
  ids: readonly number[],
): Pick<PrinterProfile, 'category_ids' | 'category_uuids'> {
  const distinct = [...new Set(ids)];
  if (distinct.length === 0) return { category_ids: null, category_uuids: null };
  const uuids = new Map(
    db
      .prepare<{ id: number; uuid: string }>(
        'SELECT id, uuid FROM categories WHERE id IN (SELECT value FROM json_each(?))',
      )
      .all(JSON.stringify(distinct))
      .map(({ id, uuid }) => [id, uuid]),
  );
  return {
    category_ids: JSON.stringify(distinct),
    category_uuids: JSON.stringify(distinct.flatMap((id) => uuids.get(id) ?? [])),
  };
}

/** An attached printer stays its computer's, whoever saves it again, and one on the network stands where somebody said. */
function ownerOf(
  ctx: ServiceContext,
  stored: PrinterProfile | undefined,
  attached: boolean,
  { address, branch_id }: { address: string | null; branch_id: number | null | undefined },
): Partial<Pick<PrinterProfile, 'device_id' | 'device_name' | 'branch_id'>> {
  if (!attached) {
    const stayed = stored?.address === address ? stored.branch_id : null;
    // Older versions didn't store the branch.
    return { device_id: null, device_name: null, branch_id: branch_id ?? stayed ?? ctx.branchId };
  }
  return stored?.device_id ? {} : { device_id: ctx.deviceId, device_name: platform().deviceName() };
}

/**
 * Whether a new printer is the first one for receipts. The seeded profile is the default one, but may stand for no printer
 * or for the office's, which would get the customers' receipts.
 */
function isFirstReceiptPrinter(ctx: ServiceContext, id: number): boolean {
  if (isLinkedTill(ctx.db, ctx.deviceId)) return false;
  const known = ctx.db
    .prepare<PrinterProfile>(`SELECT * FROM printer_profiles WHERE kind = 'receipt' AND deleted_at IS NULL`)
    .all()
    .filter((printer) => !isLinkedTill(ctx.db, printer.device_id))
    .filter((printer) => isReal(ctx, printer) || !isSeeded(printer));
  return known.length === 1 && known[0]!.id === id && isReal(ctx, known[0]!) && !known[0]!.category_ids;
}

/** Only a seeded profile began without a computer, which a main till has given it since (`claimPrinters`). */
const isSeeded = (printer: PrinterProfile) =>
  printer.connection === 'system' &&
  printer.uuid === naturalUuid('printer_profiles', { ...printer, device_id: null });

/** The default printers of one branch leave those that stand in others alone. */
function makeDefault(ctx: ServiceContext, id: number, kind: string): void {
  const { connection, branch_id } = findRow(ctx, 'printer_profiles', id)!;
  const here = branchHere(ctx);
  const isElsewhere = standsInBranch(connection) && branch_id !== here;
  const moved = ctx.db
    .prepare<{ id: number }>(
      `SELECT id FROM printer_profiles WHERE kind = ?1 AND is_default <> (id = ?2)
         AND (id = ?2 OR ${IN_BRANCH} AND branch_id = ?3
           OR NOT ?4 AND (NOT ${IN_BRANCH} OR branch_id IS NULL))`,
    )
    .all(kind, id, isElsewhere ? branch_id : here, isElsewhere);
  for (const row of moved) updateRow(ctx, 'printer_profiles', row.id, { is_default: row.id === id });
  // Whoever says this at the computer itself means its receipts, too.
  const { printer_profile_id: chosen } = getSettings(ctx.db).receipt;
  if (
    kind === 'receipt' &&
    !isElsewhere &&
    moved.length > 0 &&
    chosen &&
    chosen !== id &&
    !isLinkedTill(ctx.db, ctx.deviceId)
  )
    updateSettings(ctx, { receipt: { printer_profile_id: null } });
}

function refuseMissing(db: NodeSqliteDriver, id: number): { name: string } {
  const printer = db
    .prepare<{ name: string }>('SELECT name FROM printer_profiles WHERE id = ? AND deleted_at IS NULL')
    .get(id);
  if (!printer) throw notFound(msg('errors.printing.choose_printer_still_exists'));
  return printer;
}

/** Its routes and station links go with it, and receipts stop naming it. */
export function deletePrinter(ctx: ServiceContext, { id }: { readonly id: number }): void {
  const { db } = ctx;
  db.transaction(() => {
    const { name } = refuseMissing(db, id);
    db.prepare('DELETE FROM print_routes WHERE printer_profile_id = ?').run(id);
    db.prepare('DELETE FROM station_printers WHERE printer_profile_id = ?').run(id);
    markForSync(ctx, 'printer_profiles', id);
    updateRow(ctx, 'printer_profiles', id, { deleted_at: now(), is_default: 0 });
    if (getSettings(db).receipt.printer_profile_id === id) {
      updateSettings(ctx, { receipt: { printer_profile_id: null } });
    }
    audit(ctx, 'settings.printer_deleted', 'printer_profile', id, { name });
  });
}
