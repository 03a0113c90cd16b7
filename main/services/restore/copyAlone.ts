import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { openDatabase } from '../../db/driver.ts';
import { now } from '../../db/time.ts';
import { highestSkuNumber } from '../catalogue/codes.ts';
import { remindersFrom, WENT_ON_ALONE } from '../customers/changedSinceBackup.ts';
import { notify } from '../notifications/notifications.ts';
import { sendsStock } from '../onlineStore/connections.ts';
import { today } from '../settings/clock.ts';
import { setSetting } from '../settings/options.ts';
import { getSettings } from '../settings/settings.ts';
import { IS_IN_TOUCH, lastSaleText } from './lastSale.ts';
import { remindsCustomers } from './takesOver.ts';

/** More than a shop gives out of one series between two backups. */
const LOST = 5000;

/** The numbers go on from another place each minute, and from the same one again after two months. */
const PLACES = 90_000;

/**
 * For a copy that replaces a database which can't tell any more what has left the building since, as on a new computer. What a
 * sync server knows comes back with its numbers and payments, if the business was still in touch with it.
 */
export function goOnFromCopyAlone(copy: string): void {
  const db = openDatabase(copy);
  try {
    if (db.prepare(IS_IN_TOUCH).get()) return;
    const ctx = { db, user: null, branchId: null, deviceId: '', origin: { device: null, ip: null } };
    db.transaction(() => {
      skipNumbers(ctx);
      setSetting(db, WENT_ON_ALONE, now());
      notify(ctx, {
        kind: 'backup.restored',
        title: english('notifications.notice.numbers_skipped'),
        body: [
          lastSaleText(db),
          english('notifications.notice.numbers_skipped_why'),
          remindsCustomers(db) &&
            english('notifications.notice.reminders_held', { date: remindersFrom(ctx) }),
          sendsStock(ctx) && english('notifications.notice.backup_restored_website'),
        ]
          .filter(Boolean)
          .join(' · '),
      });
    });
  } finally {
    db.close();
  }
}

/**
 * Customers hold receipts that are newer than the copy, and none may have the number of another one. So all numbers go on with a
 * higher first digit: SALE-143210 after SALE-000049. The other digits come from the clock, since an earlier computer that is
 * lost by now may have gone on from the same copy.
 */
function skipNumbers(ctx: ServiceContext): void {
  const { db } = ctx;
  // The clock of a new computer may be wrong.
  const { latest } = db
    .prepare<{ latest: number | null }>('SELECT MAX(year) AS latest FROM document_sequences')
    .get()!;
  const thisYear = Math.max(Number(today(ctx).slice(0, 4)), latest ?? 0);
  const given = db.prepare<{ next_value: number }>(
    'SELECT next_value FROM document_sequences WHERE key = ? AND year = ?',
  );
  const goOn =
    db.prepare(`INSERT OR REPLACE INTO document_sequences (key, year, prefix, next_value, padding, yearly)
      VALUES (?, ?, ?, ?, ?, ?)`);
  const sku = { prefix: 'SKU', padding: 6, yearly: false };
  const place = (Math.floor(Date.now() / 60_000) % PLACES) / 100_000;
  for (const [key, series] of Object.entries({ ...getSettings(db).numbering, sku })) {
    const { prefix, padding, yearly } = series;
    const year = yearly ? thisYear : 0;
    const last = key === 'sku' ? highestSkuNumber(ctx) : (given.get(key, year)?.next_value ?? 1) - 1;
    const step = 10 ** Math.max(4, padding - 1);
    const first = Math.ceil((last + Math.max(LOST, step / 10)) / step) * step;
    const next = first + Math.floor(place * step) + 1;
    goOn.run(key, year, prefix, next, padding, yearly);
  }
}
