import type { NodeSqliteDriver } from './driver.ts';
import { identityUuid } from './identities.ts';
import { uuid } from './time.ts';

const DRINKS =
  /\b(drink|beverage|bar|beer|wine|spirit|liquor|cocktail|juice|soda|soft|water|coffee|tea|smoothie|shake|mocktail|whisky|whiskey|vodka|gin|rum|champagne|cider|lager|stout)s?\b/i;

/** Whether a category's name suggests that its products are made at the bar. */
export function isDrinksCategory(category: string): boolean {
  return DRINKS.test(category);
}

/** Deterministic, so that the same station set up on two tills merges when they sync. */
function stationUuid(kind: string, name: string): string {
  return identityUuid('station', [kind, name.trim().toLowerCase()]);
}

/** The station's deterministic uuid, or a random one if another station has it. */
export function freeStationUuid(db: NodeSqliteDriver, kind: string, name: string, except = 0): string {
  const own = stationUuid(kind, name);
  const taken = db.prepare('SELECT 1 FROM stations WHERE uuid = ? AND id <> ?').get(own, except);
  return taken ? `stn-${uuid()}` : own;
}
