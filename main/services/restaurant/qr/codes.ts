import { priceShown } from '../../../../shared/catalogue/goods.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { sayStartingText } from '../../../../shared/settings/startingTexts.ts';
import type { ServiceContext } from '../../../context.ts';
import { identityUuid } from '../../../db/identities.ts';
import { TABLE_ORDER } from '../../../db/tableBranches.ts';
import { AppError } from '../../../errors.ts';
import { NO_MATERIAL, OFFERED_BY_ITSELF } from '../../catalogue/lookups.ts';
import { VARIANTS_FROM } from '../../catalogue/productRows.ts';
import type { QrMenu } from '../../cloud/wire.ts';
import { letterhead } from '../../documents/letterhead.ts';
import { renderTableCards, type TableCard } from '../../documents/tableCards.ts';
import { JOIN_CATEGORY } from '../../inventory/goods.ts';
import { carriedAt, mainOutlet } from '../../settings/outlets.ts';
import { getSettings } from '../../settings/settings.ts';
import type { QrCards, TableCode } from '../records.ts';
import { counterTokens, ensureTableTokens, shopToken, tableTokens } from './tokens.ts';

export type QrPublication = QrMenu;

/** What stands in the place of a table's name on an order that is collected at the counter. */
export const COUNTER_NAME = 'Order ahead';
const MOST_DISHES_PUBLISHED = 500;

/** Phones open only what has its https:// in the code, which people leave out when they type an address. */
function tableUrl(baseUrl: string | null, token: string): string | null {
  if (!baseUrl) return null;
  const address = /^https?:\/\//i.test(baseUrl) ? baseUrl : `https://${baseUrl}`;
  return `${address.replace(/\/+$/, '')}/t/${token}`;
}

export function listTableCodes(ctx: ServiceContext): TableCode[] {
  ensureTableTokens(ctx);
  const { base_url } = getSettings(ctx.db).qr_ordering;
  return ctx.db
    .prepare<Omit<TableCode, 'url'>>(
      `SELECT t.id, t.name, s.name AS section, t.qr_token AS token
       FROM restaurant_tables t LEFT JOIN restaurant_sections s ON s.id = t.section_id
       WHERE t.deleted_at IS NULL ORDER BY ${TABLE_ORDER}`,
    )
    .all()
    .map((table) => ({ ...table, url: tableUrl(base_url, table.token) }));
}

export function shopCode(ctx: ServiceContext): { token: string; url: string | null } {
  const { token } = shopToken(ctx);
  return { token, url: tableUrl(getSettings(ctx.db).qr_ordering.base_url, token) };
}

type Dish = QrPublication['items'][number];
type Priced = Parameters<typeof priceShown>[0];

/** Row ids differ between computers and never come this far. Orders from before there were such numbers name the id. */
const FIRST_DISH_NUMBER = 2 ** 30;

/** The catch of the day costs what the waiter says, and guests would order it for nothing. */
const IS_PRICED = `(p.allow_price_override = 0 OR p.selling_price > 0 OR ${VARIANTS_FROM} > 0)`;

/**
 * The menu by row id: what the till offers, without a workshop's materials and what the trades sell their work through. Its dishes have the same numbers on every computer, since any of them may collect what guests
 * order from it.
 */
function menu(ctx: ServiceContext): ReadonlyMap<number, Dish> {
  const outlet = mainOutlet(ctx);
  return ctx.db.remember(`qr menu ${outlet}`, () => {
    const carried = carriedAt(ctx, 'p', outlet);
    const dishes = ctx.db
      .prepare<Omit<Dish, 'product_id' | 'price'> & Priced & { id: number; uuid: string }>(
        `SELECT p.id, p.uuid, p.name, p.selling_price, ${VARIANTS_FROM} AS variants_from, c.name AS category, p.description
         FROM products p ${JOIN_CATEGORY}
         WHERE p.deleted_at IS NULL AND p.is_active = 1 AND ${carried.sql} AND ${OFFERED_BY_ITSELF} AND ${NO_MATERIAL} AND ${IS_PRICED}
         ORDER BY c.sort_order, p.name, p.uuid LIMIT ${MOST_DISHES_PUBLISHED}`,
      )
      .all(...carried.params);
    const taken = new Set<number>();
    return new Map(
      dishes.map(({ id, uuid, selling_price, variants_from, ...dish }) => {
        let product_id = FIRST_DISH_NUMBER + Number.parseInt(identityUuid('dish', [uuid]).slice(-7), 16);
        while (taken.has(product_id)) product_id++;
        taken.add(product_id);
        return [id, { product_id, ...dish, price: priceShown({ selling_price, variants_from }) }];
      }),
    );
  });
}

/** The row id of what a guest ordered. */
export function orderedProductId(ctx: ServiceContext, number: number): number | undefined {
  if (number < FIRST_DISH_NUMBER) return number;
  for (const [id, { product_id }] of menu(ctx)) if (product_id === number) return id;
  return undefined;
}

/** The tables and the menu as guests see them. `counter` adds the codes for ordering ahead. */
export function publication(ctx: ServiceContext, { counter = false } = {}): QrPublication {
  const tables = tableTokens(ctx);
  if (counter) {
    shopToken(ctx);
    for (const token of counterTokens(ctx.db)) tables.push({ token, name: COUNTER_NAME, section: null });
  }
  return { tables, items: [...menu(ctx).values()] };
}

export function tableCards(ctx: ServiceContext, { ids }: { ids?: readonly number[] }): QrCards {
  return renderCards(ctx, () => listTableCodes(ctx).filter((table) => !ids || ids.includes(table.id)));
}

export function counterCard(ctx: ServiceContext): QrCards {
  return renderCards(ctx, () => [
    { name: letterhead(ctx).organization.name, section: shopToken(ctx).branch, url: shopCode(ctx).url },
  ]);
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
