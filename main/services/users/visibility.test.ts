/*
 * Runs the visibility rules against a shop's database, both as a guard on one record and as a
 * condition in a list query. The whole file shares one shop, and the cashier's tests share three
 * leads and one rule that are set up before them, so no test here may change those rows.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest';

import { addRow } from '../../testing/addRow.ts';
import { openShop, type Shop, type ShopPerson } from '../../testing/shop.ts';
import { ownerClause, ownRecordsOnly, visibilityRules } from './visibility.ts';

let shop: Shop;
beforeAll(() => {
  shop = openShop();
});
afterAll(() => shop.close());

it('reads the owners of every guarded record from the tables as they are', () => {
  for (const [channel, { owners }] of visibilityRules) {
    expect(() => shop.db.prepare(owners).all(1), channel).not.toThrow();
  }
});

describe('a cashier', () => {
  const idOf = (person: ShopPerson) => shop.ctx(person).user!.id;
  let leads: { own: number; others: number; unowned: number };

  beforeAll(() => {
    const leadOf = (owner_id: number | null) => addRow(shop.db, 'crm_leads', { owner_id });
    leads = { own: leadOf(idOf('cashier')), others: leadOf(idOf('manager')), unowned: leadOf(null) };
    // Any channel that names a record by its id will do.
    ownRecordsOnly('notifications.markRead', {
      entity: 'sale',
      owners: 'SELECT owner_id AS o FROM crm_leads WHERE id = ?',
      actsOnAny: ['sale.refund'],
      orUnowned: true,
    });
  });

  const open = (id: number, as: ShopPerson = 'cashier') =>
    shop.call('notifications.markRead', { id }, { as });

  it('opens their own records by number, and those that nobody owns, but not another’s', async () => {
    await open(leads.own);
    await open(leads.unowned);
    // No lead has this number, so the owners query finds no row and the guard lets the call
    // through to the handler.
    await open(9999);
    await expect(open(leads.others)).rejects.toMatchObject({
      key: 'errors.visibility.not_yours',
      details: { entity: 'sale' },
    });
    await open(leads.own, 'manager');
  });

  // The cashier's plain condition is "owner_id = ?", which a NULL owner never meets, so unowned
  // leads need the extra test. A context without a user gets TRUE, like the manager.
  it.each<[ShopPerson | null, boolean, string[]]>([
    ['cashier', false, ['own']],
    ['cashier', true, ['own', 'unowned']],
    ['manager', false, ['own', 'others', 'unowned']],
    [null, false, ['own', 'others', 'unowned']],
  ])('lists as %s, unowned too: %s', (as, orUnowned, seen) => {
    const { sql, params } = ownerClause(shop.ctx(as), 'sale', 'owner_id', { orUnowned });
    const rows = shop.db.prepare(`SELECT id FROM crm_leads WHERE ${sql} ORDER BY id`).all(...params);
    // The leads were added as own, others, unowned, so their ids rise in that order.
    expect(rows.map(({ id }) => id)).toEqual(seen.map((name) => leads[name as keyof typeof leads]));
  });
});
