/** The laundry's services, garment types and their prices. They don't sync: each database keeps its own. */

import { msg } from '../../../shared/i18n/descriptor.ts';
import { knownSteps, type LaundryStep, stepsFromName } from '../../../shared/laundry/stages.ts';
import { roundMoney } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, requireRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { invalid } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { parseJson } from '../../json.ts';
import type { GarmentPrice, GarmentType, LaundryService } from './records.ts';

/**
 * Reads and writes three tables: services, garment types, and prices for a pair of the two. A
 * service carries a base price, and a stored price for a garment type and service pair takes its
 * place when a ticket is priced. The save functions check their input before they write and throw
 * on a bad name, price or id. Service steps are kept as JSON text and become a list again on
 * reading. Nothing is cached between calls, so a saved price counts from the next lookup.
 */
export const NO_SERVICE = msg('errors.missing.service');
export const NO_GARMENT = msg('errors.missing.garment');
const NEGATIVE_PRICE = msg('errors.laundry.price_cannot_negative');

/** Stored steps that can't be used give way to those that the service's name suggests. */
export function readSteps(stored: string | null, name: string): LaundryStep[] {
  const names = parseJson(stored);
  // Text that parses to something other than an array counts as no steps, so it too falls through
  // to the name.
  const steps = Array.isArray(names) ? knownSteps(names) : [];
  return steps.length > 0 ? steps : stepsFromName(name);
}

/**
 * The flag doubles as the lower bound: true binds 1 and lets through rows with `is_active` 1,
 * false binds 0 and lets through 0 and 1 alike.
 */
export function listServices({ db }: ServiceContext, activeOnly = true): LaundryService[] {
  return db
    .prepare<Tables['laundry_services']>(
      'SELECT * FROM laundry_services WHERE is_active >= ? ORDER BY name COLLATE NOCASE',
    )
    .all(Number(activeOnly))
    .map((service) => ({ ...service, steps: readSteps(service.steps, service.name) }));
}

/**
 * An edit writes the whole set of columns, so a field left out takes its default and not the
 * stored value: no turnaround gives 48, no `is_active` switches the service on. Steps are the
 * exception.
 */
export function saveService(ctx: ServiceContext, input: ChannelData<'laundry.saveService'>): number {
  const name = input.name.trim();
  if (!name) throw invalid(msg('errors.laundry.service_name_required'));
  if (input.price < 0) throw invalid(NEGATIVE_PRICE);
  // Steps left out stay undefined and pass the check below, while a list that was sent but holds
  // no known step is refused.
  const steps = input.steps && knownSteps(input.steps);
  if (steps?.length === 0) throw invalid(msg('errors.laundry.service_needs_step'));
  const stored = input.id ? requireRow(ctx, 'laundry_services', input.id, NO_SERVICE) : undefined;
  // On an edit without steps the stored text goes back unparsed. A new service without steps gets
  // those its trimmed name suggests.
  const service = {
    name,
    price: roundMoney(input.price),
    unit: input.unit || 'piece',
    turnaround_hours: Math.round(input.turnaround_hours ?? 48),
    is_active: input.is_active !== false,
    steps: stored && !steps ? stored.steps : JSON.stringify(steps ?? stepsFromName(name)),
  };
  if (!stored) return insertRow(ctx, 'laundry_services', service, false);
  updateRow(ctx, 'laundry_services', stored.id, service, false);
  return stored.id;
}

export function listGarments({ db }: ServiceContext, activeOnly = true): GarmentType[] {
  return db
    .prepare<GarmentType>('SELECT * FROM garment_types WHERE is_active >= ? ORDER BY name COLLATE NOCASE')
    .all(Number(activeOnly));
}

/** Adding a name that is there already shows that garment type again. */
export function saveGarment(ctx: ServiceContext, input: ChannelData<'laundry.saveGarment'>): number {
  const name = input.name.trim();
  if (!name) throw invalid(msg('errors.laundry.garment_name_required'));
  if (input.id) {
    requireRow(ctx, 'garment_types', input.id, NO_GARMENT);
    updateRow(ctx, 'garment_types', input.id, { name, is_active: input.is_active !== false }, false);
    return input.id;
  }
  // The upsert needs a unique name in the table. It keeps the existing row's id, so prices stored
  // for that garment type apply again.
  ctx.db
    .prepare('INSERT INTO garment_types (name) VALUES (?) ON CONFLICT (name) DO UPDATE SET is_active = 1')
    .run(name);
  // Read back by name, because the statement above may have updated an old row instead of
  // inserting one. Either way the row exists by now, hence the `!`.
  return ctx.db.prepare<{ id: number }>('SELECT id FROM garment_types WHERE name = ?').get(name)!.id;
}

export function listPrices({ db }: ServiceContext): GarmentPrice[] {
  return db.prepare<GarmentPrice>('SELECT garment_type_id, service_id, price FROM laundry_prices').all();
}

/** Without a price, the garment goes back to the service's. */
export function savePrice(ctx: ServiceContext, input: ChannelData<'laundry.savePrice'>): void {
  const { garment_type_id, service_id, price } = input;
  requireRow(ctx, 'garment_types', garment_type_id, NO_GARMENT);
  requireRow(ctx, 'laundry_services', service_id, NO_SERVICE);
  // Zero is not "no price": it is stored and makes the pair free of charge.
  if (price === null || price === undefined) {
    ctx.db
      .prepare('DELETE FROM laundry_prices WHERE garment_type_id = ? AND service_id = ?')
      .run(garment_type_id, service_id);
    return;
  }
  if (price < 0) throw invalid(NEGATIVE_PRICE);
  ctx.db
    .prepare('INSERT OR REPLACE INTO laundry_prices (garment_type_id, service_id, price) VALUES (?, ?, ?)')
    .run(garment_type_id, service_id, roundMoney(price));
}

/**
 * With a service price of 500 and a pair price of 350 the answer is 350, and a pair price of 0
 * stays 0. Without a garment type the query compares with NULL, which matches no row in SQL, so
 * the service's price applies.
 */
export function priceFor(
  { db }: ServiceContext,
  garmentTypeId: number | null | undefined,
  service: { id: number; price: number },
): number {
  const own = db
    .prepare<{ price: number }>(
      'SELECT price FROM laundry_prices WHERE garment_type_id = ? AND service_id = ?',
    )
    .get(garmentTypeId ?? null, service.id);
  return own?.price ?? service.price;
}
