import { APPROVAL_AREAS } from '../../../shared/settings/approvals.ts';
import { deepMerge, isPlainObject } from '../../../shared/settings/merge.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { changedNow, fieldName } from '../../db/editTimes.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import { parseJson } from '../../json.ts';
import { pictureData } from '../../pictures.ts';
import { parseKept } from './json.ts';

/** The settings as they are stored: any section, any form, perhaps from another version. */
export type StoredSettings = Readonly<Record<string, unknown>>;

/** What describes this computer never leaves it. Every other section belongs to the business. */
const LOCAL_SECTIONS: ReadonlySet<string> = new Set([
  'onboarded',
  'backup',
  'sync',
  'desktop',
  'appearance',
  'sound',
  'update_channel',
]);

/** Fields of shared sections that each computer keeps for itself. */
const LOCAL_FIELDS: ReadonlyMap<string, readonly string[]> = new Map([
  [
    'receipt',
    [
      'printer_profile_id',
      'paper_width',
      'characters_per_line',
      'auto_print',
      'copies',
      'cut_after_print',
      'open_drawer_after_print',
      'feed_lines',
      'layout',
    ],
  ],
  ['pos', ['customer_display']],
  ['security', ['biometric_login']],
]);

const SIGN_IN_PICTURE = ['sign_in', 'image_path'];

/** Picture files that the shared form carries as the picture itself. */
const PICTURES: ReadonlyMap<string, readonly (readonly string[])[]> = new Map([
  ['receipt', [['logo_path']]],
  ['branding', [['logo_path'], ['logo_dark_path'], SIGN_IN_PICTURE]],
]);

const TAX_RATE_SECTION = 'default_tax_rate_id';
const PAYMENT_METHOD_FIELD = 'default_payment_method_id';
const PAYMENT_METHOD_UUID = `${PAYMENT_METHOD_FIELD}__uuid`;

/** Sections that change as a whole. Of every other, two computers may each change a field before they hear of it. */
const WHOLE_SECTIONS: ReadonlySet<string> = new Set([
  'ai',
  'currencies',
  TAX_RATE_SECTION,
  'option:expenses.category_accounts',
]);

/** Fields that only make sense together, or are checked against each other when they are saved. */
const FIELDS_TOGETHER: ReadonlyMap<string, readonly (readonly string[])[]> = new Map([
  ['pos', [[PAYMENT_METHOD_FIELD, PAYMENT_METHOD_UUID]]],
  ['loyalty', [['points_per_currency_unit', 'redemption_value']]],
  ['dashboard', [['default_period', 'periods']]],
  ['branding', [['palette_mode', 'preset', 'use_custom_palette', 'light', 'dark']]],
  [
    'option:hr',
    [
      ['country', 'rules', 'earlier_rules'],
      ['day_start', 'day_end'],
    ],
  ],
]);

/** Fields whose own fields are checked against each other. Of any other, each may change on another computer. */
const WHOLE_FIELDS: ReadonlySet<string> = new Set([
  'fashion.hours',
  ...APPROVAL_AREAS.map((area) => `approval_workflows.${area}`),
]);

/** The sections of this computer alone that a backup, once restored, leaves as they are. */
export const OWN_SECTIONS = [...LOCAL_SECTIONS].filter((section) => section !== 'onboarded');

export function isSharedSetting(section: string): boolean {
  return !LOCAL_SECTIONS.has(section);
}

/** The form in which a section travels: no local fields, pictures whole, and linked rows named by their uuid too. */
function toShared(db: NodeSqliteDriver, section: string, value: unknown): unknown {
  if (value === undefined) return undefined;
  if (section === TAX_RATE_SECTION) return { value, uuid: uuidOf(db, 'tax_rates', value) };
  if (!isPlainObject(value)) return value;

  const own = LOCAL_FIELDS.get(section) ?? [];
  let shared: StoredSettings = Object.fromEntries(
    Object.entries(value).filter(([field]) => !own.includes(field)),
  );
  if (section === 'pos') {
    shared = { ...shared, [PAYMENT_METHOD_UUID]: uuidOf(db, 'payment_methods', value[PAYMENT_METHOD_FIELD]) };
  }
  if (section === 'branding') shared = withoutSmallPicture(shared);
  for (const path of PICTURES.get(section) ?? []) shared = replaceAt(shared, path, pictureData);
  return shared;
}

/** Pictures stay data addresses: they serve as the picture itself. */
function fromShared(db: NodeSqliteDriver, section: string, value: unknown): unknown {
  if (!isPlainObject(value)) return value;
  if (section === TAX_RATE_SECTION) {
    return 'value' in value ? (idOf(db, 'tax_rates', value.uuid) ?? value.value) : value;
  }
  if (section === 'pos' && PAYMENT_METHOD_UUID in value) {
    const { [PAYMENT_METHOD_UUID]: uuid, ...pos } = value;
    return {
      ...pos,
      [PAYMENT_METHOD_FIELD]: idOf(db, 'payment_methods', uuid) ?? pos[PAYMENT_METHOD_FIELD] ?? null,
    };
  }
  return value;
}

function uuidOf(db: NodeSqliteDriver, table: 'tax_rates' | 'payment_methods', id: unknown): string | null {
  if (typeof id !== 'number') return null;
  return db.prepare<{ uuid: string | null }>(`SELECT uuid FROM ${table} WHERE id = ?`).get(id)?.uuid ?? null;
}

function idOf(db: NodeSqliteDriver, table: 'tax_rates' | 'payment_methods', uuid: unknown): number | null {
  if (typeof uuid !== 'string') return null;
  return db.prepare<{ id: number }>(`SELECT id FROM ${table} WHERE uuid = ?`).get(uuid)?.id ?? null;
}

/**
 * What the business shares, by section, in its local form. A row that cannot be parsed counts as absent, so that
 * one damaged text doesn't take a whole section away.
 */
export function sharedRows(db: NodeSqliteDriver): Map<string, unknown> {
  const shared = new Map<string, unknown>();
  if (!hasSharedSettings(db)) return shared;
  const rows = db
    .prepare<{ section: string; value: string }>(
      `SELECT section, value FROM business_settings WHERE deleted_at IS NULL AND section NOT LIKE 'option:%'`,
    )
    .all();
  for (const { section, value } of rows) {
    const parsed = parseKept(db, section, value);
    if (parsed !== undefined) shared.set(section, fromShared(db, section, parsed));
  }
  return shared;
}

/** Lays one section over another. Roles' own widgets change together: merged, none could ever be taken back. */
export function mergeSection(section: string, base: StoredSettings, over: StoredSettings): StoredSettings {
  const merged = deepMerge(base, over);
  return section === 'dashboard' && over.layouts ? { ...merged, layouts: over.layouts } : merged;
}

/** Lays a section that the business shares over this computer's copy, which keeps its local fields. */
export function layShared(section: string, shared: unknown, local: unknown): unknown {
  if (!isPlainObject(shared) || !isPlainObject(local)) return shared;
  let merged = mergeSection(section, local, shared);
  for (const path of PICTURES.get(section) ?? []) {
    // The file that the shared picture was made from says the same in a few characters.
    const own = valueAt(local, path);
    if (typeof own !== 'string') continue;
    merged = replaceAt(merged, path, (picture) => (pictureData(own) === picture ? own : picture));
  }
  const isOurs =
    section !== 'branding' || valueAt(merged, SIGN_IN_PICTURE) === valueAt(local, SIGN_IN_PICTURE);
  return isOurs ? merged : withoutSmallPicture(merged);
}

/** The small copy of the sign-in picture is a file of this computer; it is worth nothing beside another picture. */
function withoutSmallPicture(branding: StoredSettings): StoredSettings {
  if (!isPlainObject(branding.sign_in) || !('image_small_path' in branding.sign_in)) return branding;
  const { image_small_path: _, ...signIn } = branding.sign_in;
  return { ...branding, sign_in: signIn };
}

function valueAt(section: StoredSettings, path: readonly string[]): unknown {
  return path.reduce<unknown>(
    (value, field) => (isPlainObject(value) && Object.hasOwn(value, field) ? value[field] : undefined),
    section,
  );
}

/** A copy of the section with the text at `path`, if there is one, replaced. */
function replaceAt(
  section: StoredSettings,
  [field = '', ...deeper]: readonly string[],
  replace: (text: string) => string,
): StoredSettings {
  const value = Object.hasOwn(section, field) ? section[field] : undefined;
  if (typeof value === 'string' && deeper.length === 0) return { ...section, [field]: replace(value) };
  return isPlainObject(value) ? { ...section, [field]: replaceAt(value, deeper, replace) } : section;
}

/**
 * Offers the sections to the business's other computers. One whose shared form is unchanged isn't written again.
 * `before` is what held until now, defaults included.
 */
export function shareSettings(
  ctx: ServiceContext,
  next: StoredSettings,
  sections: readonly string[],
  { before = {}, editedAt }: { before?: StoredSettings; editedAt?: string | undefined } = {},
): void {
  if (!hasSharedSettings(ctx.db)) return;
  for (const section of sections) {
    if (!isSharedSetting(section) || !Object.hasOwn(next, section)) continue;
    const shared = toShared(ctx.db, section, next[section]);
    if (shared === undefined) continue;
    const earlier = JSON.stringify(toShared(ctx.db, section, before[section]));
    writeShared(ctx, section, JSON.stringify(shared), { before: earlier, editedAt });
  }
}

/** Writes one shared row, which any device names alike. */
export function writeShared(
  ctx: ServiceContext,
  section: string,
  value: string,
  {
    before,
    editedAt,
    evenUnchanged = false,
  }: { before?: string | undefined; editedAt?: string | undefined; evenUnchanged?: boolean } = {},
): void {
  const row = ctx.db
    .prepare<{ id: number; value: string; details_at: string | null }>(
      'SELECT id, value, details_at FROM business_settings WHERE section = ?',
    )
    .get(section);
  const changed = changedFields(section, before ?? row?.value, value);
  const times = changed.length > 0 ? { details_at: changedNow('business_settings', row ?? {}, changed) } : {};
  if (!row) {
    const uuid = `settings-${section}`.slice(0, 64);
    insertRow(ctx, 'business_settings', {
      section,
      value,
      uuid,
      ...times,
      ...(editedAt && { created_at: editedAt, updated_at: editedAt }),
    });
  } else if (evenUnchanged || row.value !== value) {
    updateRow(ctx, 'business_settings', row.id, { value, deleted_at: null, ...times });
  }
}

/** By the names that their times have. */
function changedFields(section: string, before: string | undefined, after: string): string[] {
  const [old, next] = [parseJson(before), parseJson(after)];
  if (WHOLE_SECTIONS.has(section) || !isPlainObject(old) || !isPlainObject(next)) return [];
  const changed = new Set(differing(old, next));
  const joined = FIELDS_TOGETHER.get(section) ?? [];
  for (const together of joined) {
    if (together.some((field) => changed.has(field))) for (const field of together) changed.add(field);
  }
  return [...changed].flatMap((field) => {
    const name = fieldName('value', field);
    const [before, now] = [old[field], next[field]];
    const isWhole = WHOLE_FIELDS.has(`${section}.${field}`) || joined.flat().includes(field);
    return isWhole || !isPlainObject(before) || !isPlainObject(now)
      ? name
      : differing(before, now).map((inner) => fieldName(name, inner));
  });
}

const differing = (old: StoredSettings, next: StoredSettings) =>
  Object.keys({ ...old, ...next }).filter(
    (field) => JSON.stringify(old[field]) !== JSON.stringify(next[field]),
  );

/** The table is younger than the first migrations, which already read settings. */
export function hasSharedSettings(db: NodeSqliteDriver): boolean {
  return db.remember(
    hasSharedSettings,
    () =>
      db.prepare(`SELECT 1 FROM sqlite_schema WHERE type = 'table' AND name = 'business_settings'`).get() !==
      undefined,
  );
}
