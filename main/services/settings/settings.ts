import { DEFAULT_NUMBERING } from '../../../shared/business/numbering.ts';
import { defaultStockIssuing } from '../../../shared/business/stockIssuing.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { receiptMarginProblem, resolveReceiptLayout } from '../../../shared/printing/receiptLayoutRules.ts';
import { deepMerge, isPlainObject } from '../../../shared/settings/merge.ts';
import {
  type AppSettings,
  DEFAULT_SETTINGS,
  type InventorySettings,
  type SettingsPatch,
} from '../../../shared/settings/settings.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { updateRow } from '../../db/rows.ts';
import { invalid } from '../../errors.ts';
import { parseKept } from './json.ts';
import { setSetting } from './options.ts';
import {
  hasSharedSettings,
  isSharedSetting,
  layShared,
  mergeSection,
  type StoredSettings,
  sharedRows,
  shareSettings,
} from './sharing.ts';
import { activeWarehouses, stockOutsideMainWarehouses } from './warehouses.ts';

/**
 * The settings as they stand at this moment, with a value for every field. All readers share one frozen answer,
 * which is worked out anew when something that it was read from has changed.
 */
export function getSettings(db: NodeSqliteDriver): AppSettings {
  return db.remember(getSettings, () => freezeAll(readSettings(db)));
}

function readSettings(db: NodeSqliteDriver): AppSettings {
  const stored = storedSettings(db);
  const merged = deepMerge(DEFAULT_SETTINGS, stored);
  for (const [section, usual] of Object.entries(DEFAULT_SETTINGS)) {
    // Another version or a damaged row may hold something else where everybody expects fields, a list or a text.
    if (usual !== null && kindOf(merged[section]) !== kindOf(usual)) merged[section] = usual;
  }
  // What is stored was checked when it was saved; this is the one place where it gets its type.
  const settings = merged as unknown as AppSettings;
  const inventory: Partial<InventorySettings> = settings.inventory;
  return {
    ...settings,
    numbering: { ...DEFAULT_NUMBERING, ...settings.numbering },
    stock_issuing: { ...defaultStockIssuing(settings.business_type), ...settings.stock_issuing },
    inventory: {
      ...settings.inventory,
      warehouses: inventory.warehouses ?? activeWarehouses(db) > 1,
    },
  };
}

function kindOf(value: unknown): string {
  if (value === null) return 'nothing';
  return Array.isArray(value) ? 'list' : typeof value;
}

/** What has been saved, without defaults: this computer's copy with the sections of the business laid over it. */
function storedSettings(db: NodeSqliteDriver): StoredSettings {
  const document = new Map(Object.entries(localRow(db).value));
  for (const [section, shared] of sharedRows(db)) {
    if (isSharedSetting(section)) document.set(section, layShared(section, shared, document.get(section)));
  }
  return Object.fromEntries(document);
}

function localRow(db: NodeSqliteDriver): { value: StoredSettings; updated_at: string | null } {
  const row = db
    .prepare<{ value: string; updated_at: string }>(
      `SELECT value, updated_at FROM settings WHERE key = 'app'`,
    )
    .get();
  const value = row && parseKept(db, 'app', row.value);
  return { value: isPlainObject(value) ? value : {}, updated_at: row?.updated_at ?? null };
}

/** Lays a patch over the settings, refusing it whole where one part of it can't be; answers what holds afterwards. */
export function updateSettings(ctx: ServiceContext, patch: SettingsPatch): AppSettings {
  const { db } = ctx;
  db.transaction(() => {
    const current = getSettings(db);
    if (patch.inventory?.warehouses === false && current.inventory.warehouses) refuseStrandedStock(db);

    // Both sides are the program's own types; the patch was checked where it came in.
    const next = {
      ...deepMerge(current, patch),
      dashboard: mergeSection('dashboard', current.dashboard, patch.dashboard ?? {}),
    } as unknown as AppSettings;
    const document = keepWorkedOut(db, patch, { ...next, receipt: withFittingMargins(patch, next) });

    const before = keepWorkedOut(db, patch, current);

    setSetting(db, 'app', document);
    if (next.onboarded && patch.onboarded !== true && ctx.user) {
      shareSettings(ctx, document, Object.keys(patch), { before });
    }
    renameOrganization(ctx, patch);
  });
  return getSettings(db);
}

function refuseStrandedStock(db: NodeSqliteDriver): void {
  const { places, inTransit } = stockOutsideMainWarehouses(db);
  if (places.length > 0) {
    throw invalid(msg('errors.inventory.warehouses_hold_stock', { places: places.join(', ') }), { places });
  }
  if (inTransit > 0) throw invalid(msg('errors.inventory.warehouses_in_transit', { count: inTransit }));
}

/** Margins that the person changed are checked; margins that only meet another paper are refitted to it. */
function withFittingMargins(patch: SettingsPatch, { receipt }: AppSettings): AppSettings['receipt'] {
  const { layout } = receipt;
  if (!patch.receipt || !layout) return receipt;
  const changed = patch.receipt.layout;
  if (changed && (changed.margins !== undefined || changed.printable_mm !== undefined)) {
    const problem = receiptMarginProblem(receipt.paper_width, layout.margins, layout.printable_mm);
    if (problem) throw invalid(problem);
  } else if (patch.receipt.paper_width !== undefined && layout.margins) {
    return { ...receipt, layout: { ...layout, margins: resolveReceiptLayout(receipt).margins } };
  }
  return receipt;
}

/** What nobody has chosen yet isn't stored, so that it goes on following the business type and the warehouses. */
function keepWorkedOut(db: NodeSqliteDriver, patch: SettingsPatch, next: AppSettings): StoredSettings {
  const stored = storedSettings(db);
  const document: Record<string, unknown> = { ...next };
  if (!patch.stock_issuing && !isPlainObject(stored.stock_issuing)) delete document.stock_issuing;
  const chosen = isPlainObject(stored.inventory) ? stored.inventory.warehouses : undefined;
  if (patch.inventory?.warehouses === undefined && typeof chosen !== 'boolean') {
    const { warehouses: _, ...inventory } = next.inventory;
    document.inventory = inventory;
  }
  return document;
}

function renameOrganization(ctx: ServiceContext, patch: SettingsPatch): void {
  const name = patch.business_name?.trim();
  const type = patch.business_type;
  if (!name && !type) return;
  const organization = ctx.db
    .prepare<{ id: number; name: string; business_type: string | null }>(
      'SELECT id, name, business_type FROM organizations ORDER BY id LIMIT 1',
    )
    .get();
  if (!organization) return;
  const changes: { name?: string; business_type?: string } = {};
  if (name && name !== organization.name) changes.name = name;
  if (type && type !== organization.business_type) changes.business_type = type;
  if (Object.keys(changes).length > 0) updateRow(ctx, 'organizations', organization.id, changes);
}

/**
 * Shares what this computer knows and the business doesn't yet. The edit time is that of the last save here, so a
 * later edit made elsewhere wins.
 */
export function publishSharedSettings(ctx: ServiceContext): void {
  const { db } = ctx;
  const local = localRow(db);
  if (local.value.onboarded !== true || !hasSharedSettings(db)) return;
  const present = new Set(
    db
      .prepare<{ section: string }>('SELECT section FROM business_settings')
      .all()
      .map(({ section }) => section),
  );
  const missing = Object.keys(local.value).filter(
    (section) => isSharedSetting(section) && !present.has(section),
  );
  if (missing.length > 0) {
    const known = keepWorkedOut(db, {}, getSettings(db));
    shareSettings(ctx, known, missing, { editedAt: local.updated_at ?? undefined });
  }
}

function freezeAll<T>(value: T): T {
  if (typeof value !== 'object' || value === null || Object.isFrozen(value)) return value;
  for (const part of Object.values(value)) freezeAll(part);
  return Object.freeze(value);
}
