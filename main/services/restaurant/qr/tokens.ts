import type { ServiceContext } from '../../../context.ts';
import type { NodeSqliteDriver } from '../../../db/driver.ts';
import { identityUuid } from '../../../db/identities.ts';
import { updateRow } from '../../../db/rows.ts';
import { now, uuid } from '../../../db/time.ts';
import { getSetting, setSetting } from '../../settings/options.ts';
import { writeShared } from '../../settings/sharing.ts';
import type { RestaurantTable } from '../records.ts';

/**
 * The tokens in the printed codes. Two computers that work apart may each give one table a token, and print it. So each
 * token is a shared row of its own, which says what it stands for, and all of them stay good on every computer.
 */

const SHOP_TOKEN_KEY = 'qr_ordering.shop_token';
export const TOKEN_SECTION = 'option:qr_token:';
/** What a token for ordering ahead stands for. Every other one names the uuid of its table. */
const COUNTER = 'counter';

const randomHex = (length: number) => uuid().replaceAll('-', '').slice(0, length);

function share(ctx: ServiceContext, token: string, standsFor: string): void {
  writeShared(ctx, TOKEN_SECTION + token, JSON.stringify(standsFor));
}

/** A token is never replaced, so that printed cards stay good. */
export function ensureTableTokens(ctx: ServiceContext): void {
  const tables = ctx.db
    .prepare<{ id: number; uuid: string; qr_token: string | null; shared: string | null }>(
      `SELECT id, uuid, NULLIF(qr_token, '') AS qr_token,
         (SELECT substr(section, ${TOKEN_SECTION.length + 1}) FROM business_settings
          WHERE section GLOB '${TOKEN_SECTION}*' AND value = json_quote(t.uuid) ORDER BY section) AS shared
       FROM restaurant_tables t
       WHERE deleted_at IS NULL AND NOT EXISTS (SELECT 1 FROM business_settings WHERE section = '${TOKEN_SECTION}' || t.qr_token)`,
    )
    .all();
  if (tables.length === 0) return;
  ctx.db.transaction(() => {
    for (const { id, uuid, qr_token, shared } of tables) {
      const token = qr_token ?? shared ?? randomHex(20);
      if (!qr_token) updateRow(ctx, 'restaurant_tables', id, { qr_token: token, updated_at: now() }, false);
      share(ctx, token, uuid);
    }
  });
}

/** Where the business has several branches, each has a code for ordering ahead, the same on all of its computers. */
function branchesByToken(db: NodeSqliteDriver): Map<string, { id: number; name: string }> {
  const branches = db
    .prepare<{ id: number; name: string; uuid: string }>(
      'SELECT id, name, uuid FROM branches WHERE is_active = 1 AND deleted_at IS NULL',
    )
    .all();
  if (branches.length < 2) return new Map();
  return new Map(
    branches.map(({ uuid, ...branch }) => [`s${identityUuid('', [COUNTER, uuid]).slice(1, 24)}`, branch]),
  );
}

/** The token on the code for ordering ahead that is printed in this branch, with its name where there are several. */
export function shopToken(ctx: ServiceContext): { token: string; branch?: string } {
  for (const [token, { id, name }] of branchesByToken(ctx.db)) {
    if (id !== ctx.branchId) continue;
    share(ctx, token, COUNTER);
    return { token, branch: name };
  }
  const stored = getSetting<string | null>(ctx.db, SHOP_TOKEN_KEY, null);
  const token = stored ?? counterTokens(ctx.db)[0] ?? `s${randomHex(23)}`;
  if (!stored) setSetting(ctx.db, SHOP_TOKEN_KEY, token);
  share(ctx, token, COUNTER);
  return { token };
}

export function counterTokens(db: NodeSqliteDriver): string[] {
  return db
    .prepare<{ token: string }>(
      `SELECT substr(section, ${TOKEN_SECTION.length + 1}) AS token FROM business_settings
       WHERE section GLOB '${TOKEN_SECTION}*' AND value = ? ORDER BY section`,
    )
    .all(JSON.stringify(COUNTER))
    .map(({ token }) => token);
}

/** Every token of the tables, also those that only another computer prints. */
export function tableTokens(ctx: ServiceContext): { token: string; name: string; section: string | null }[] {
  ensureTableTokens(ctx);
  return ctx.db
    .prepare<{ token: string; name: string; section: string | null }>(
      `SELECT substr(b.section, ${TOKEN_SECTION.length + 1}) AS token, t.name, s.name AS section
       FROM business_settings b JOIN restaurant_tables t ON b.value = json_quote(t.uuid)
       LEFT JOIN restaurant_sections s ON s.id = t.section_id
       WHERE b.section GLOB '${TOKEN_SECTION}*' AND t.deleted_at IS NULL ORDER BY s.sort_order, t.name, token`,
    )
    .all();
}

export type ScannedTable = Pick<RestaurantTable, 'id' | 'name' | 'current_order_id'>;

/** What the code stands for that a guest scanned: a table, ordering ahead, or nothing that is known here. */
export function scannedCode(
  { db }: ServiceContext,
  token: string,
): { counter: boolean; branch_id?: number | null; table?: ScannedTable } {
  const code = db
    .prepare<{ value: string; branch_id: number | null }>(
      `SELECT value, branch_id FROM business_settings WHERE section = '${TOKEN_SECTION}' || ?`,
    )
    .get(token);
  if (code?.value === JSON.stringify(COUNTER)) return { counter: true, branch_id: code.branch_id };
  const table = db
    .prepare<ScannedTable>(
      'SELECT id, name, current_order_id FROM restaurant_tables WHERE json_quote(uuid) = ? AND deleted_at IS NULL',
    )
    .get(code?.value);
  return { counter: false, table };
}
