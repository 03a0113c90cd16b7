import { msg } from '../../../../shared/i18n/descriptor.ts';
import { sayStartingText } from '../../../../shared/settings/startingTexts.ts';
import type { ServiceContext } from '../../../context.ts';
import { updateRow } from '../../../db/rows.ts';
import { now, uuid } from '../../../db/time.ts';
import { AppError } from '../../../errors.ts';
import type { QrMenu } from '../../cloud/wire.ts';
import { letterhead } from '../../documents/letterhead.ts';
import { renderTableCards, type TableCard } from '../../documents/tableCards.ts';
import { JOIN_CATEGORY } from '../../inventory/goods.ts';
import { getSetting, setSetting } from '../../settings/options.ts';
import { carriedAt, mainOutlet } from '../../settings/outlets.ts';
import { getSettings } from '../../settings/settings.ts';
import type { QrCards, TableCode } from '../records.ts';

export type QrPublication = QrMenu;

const SHOP_TOKEN_KEY = 'qr_ordering.shop_token';
/** What stands in the place of a table's name on an order that is collected at the counter. */
export const COUNTER_NAME = 'Order ahead';
const MOST_DISHES_PUBLISHED = 500;

const randomHex = (length: number) => uuid().replaceAll('-', '').slice(0, length);

/** A token is never replaced, so that printed cards stay good. Returns how many tables got theirs. */
function ensureTableTokens(ctx: ServiceContext): number {
  const tables = ctx.db
    .prepare<{ id: number }>(
      `SELECT id FROM restaurant_tables WHERE deleted_at IS NULL AND COALESCE(qr_token, '') = ''`,
    )
    .all();
  if (tables.length === 0) return 0;
  return ctx.db.transaction(() => {
    for (const { id } of tables) {
      updateRow(ctx, 'restaurant_tables', id, { qr_token: randomHex(20), updated_at: now() }, false);
    }
    return tables.length;
  });
}

export function storedShopToken(ctx: ServiceContext): string | null {
  return getSetting<string | null>(ctx.db, SHOP_TOKEN_KEY, null);
}

/** The token of this computer's one code for ordering ahead. */
function shopToken(ctx: ServiceContext): string {
  const stored = storedShopToken(ctx);
  if (stored) return stored;
  const token = `s${randomHex(23)}`;
  setSetting(ctx.db, SHOP_TOKEN_KEY, token);
  return token;
}

function tableUrl(baseUrl: string | null, token: string): string | null {
  return baseUrl ? `${baseUrl.replace(/\/+$/, '')}/t/${token}` : null;
}

export function listTableCodes(ctx: ServiceContext): TableCode[] {
  ensureTableTokens(ctx);
  const { base_url } = getSettings(ctx.db).qr_ordering;
  return ctx.db
    .prepare<Omit<TableCode, 'url'>>(
      `SELECT t.id, t.name, s.name AS section, t.qr_token AS token
       FROM restaurant_tables t LEFT JOIN restaurant_sections s ON s.id = t.section_id
       WHERE t.deleted_at IS NULL ORDER BY s.sort_order, t.name`,
    )
    .all()
    .map((table) => ({ ...table, url: tableUrl(base_url, table.token) }));
}

export function shopCode(ctx: ServiceContext): { token: string; url: string | null } {
  const token = shopToken(ctx);
  return { token, url: tableUrl(getSettings(ctx.db).qr_ordering.base_url, token) };
}

/** The tables and the menu as guests see them. `counter` adds the shop's own code. */
export function publication(ctx: ServiceContext, { counter = false } = {}): QrPublication {
  const tables = listTableCodes(ctx).map(({ token, name, section }) => ({ token, name, section }));
  if (counter) tables.push({ token: shopToken(ctx), name: COUNTER_NAME, section: null });
  const outlet = mainOutlet(ctx);
  const items = ctx.db.remember(`qr menu ${outlet}`, () => {
    const carried = carriedAt(ctx, 'p', outlet);
    return ctx.db
      .prepare<QrPublication['items'][number]>(
        `SELECT p.id AS product_id, p.name, p.selling_price AS price, c.name AS category, p.description
         FROM products p ${JOIN_CATEGORY}
         WHERE p.deleted_at IS NULL AND p.is_active = 1 AND ${carried.sql}
         ORDER BY c.sort_order, p.name LIMIT ${MOST_DISHES_PUBLISHED}`,
      )
      .all(...carried.params);
  });
  return { tables, items };
}

export function tableCards(ctx: ServiceContext, { ids }: { ids?: readonly number[] }): QrCards {
  return renderCards(ctx, () => listTableCodes(ctx).filter((table) => !ids || ids.includes(table.id)));
}

export function counterCard(ctx: ServiceContext): QrCards {
  return renderCards(ctx, () => [{ name: letterhead(ctx).organization.name, url: shopCode(ctx).url }]);
}

type Code = Omit<TableCard, 'url'> & { url: string | null };

/** Reading the codes can make tokens, which a refusal takes back. */
function renderCards(ctx: ServiceContext, readCodes: () => Code[]): QrCards {
  return ctx.db.transaction(() => {
    const cards = readCodes().flatMap(({ url, ...card }) => (url ? { ...card, url } : []));
    if (cards.length === 0) {
      throw new AppError('qr_not_configured', msg('errors.modules.set_address_your_ordering_page_under'));
    }
    const { instruction } = getSettings(ctx.db).qr_ordering;
    const { t, organization } = letterhead(ctx);
    const business = { name: organization.name, instruction: instruction && sayStartingText(t, instruction) };
    return { html: renderTableCards(cards, business), cards: cards.length };
  });
}
