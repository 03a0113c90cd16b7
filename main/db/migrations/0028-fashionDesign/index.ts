import type { Migration } from '../../migrate.ts';
import { BESPOKE_ORDERS } from './bespokeOrders.ts';
import { CLIENT_RECORDS } from './clientRecords.ts';
import { EQUIPMENT } from './equipment.ts';
import { PRODUCTION } from './production.ts';
import { READY_TO_WEAR } from './readyToWear.ts';
import { WORKFORCE } from './workforce.ts';

/** The fashion house: clients and their measurements, bespoke orders, ready-to-wear, production and equipment. */
export const fashionDesign: Migration = {
  id: 28,
  name: 'fashion_design',
  up(db) {
    for (const family of [CLIENT_RECORDS, BESPOKE_ORDERS, WORKFORCE, READY_TO_WEAR, PRODUCTION, EQUIPMENT])
      db.exec(family);
  },
};
