/*
 * Fills the gift card and quote tables with one SQL script, then calls two functions of the gift
 * card service. The cards go in first, because their `issue` transactions and their batch rows are
 * both selected back from `gift_cards`. The quotes work the same way: their lines are read from
 * `invoices` once those exist.
 */
import { noteCardsToOpen, openCardAccount } from '../../../main/services/giftCards/opening.ts';
import type { Shop } from '../../../main/testing/shop.ts';
import { CUSTOMERS, numbers, timestampOf, UUID } from './sql.ts';

const CARDS = 50_000;
const QUOTES = 20_000;

/** Gift cards in batches of 500, every other one held by a customer, and quotes of one line each. */
export default function addCardsAndQuotes(shop: Shop): void {
  const { db } = shop;
  const issued = timestampOf('n', CARDS);
  const written = timestampOf('n', QUOTES);
  // Integer division picks the batch. Card 501 gives (501 - 1) / 500 = 1, so it belongs to
  // GCB-0001 with a balance of 600. Cards of one batch are worth the same, which is why
  // MIN(balance) can stand as the batch amount. A quote's line takes the product that has the
  // quote's own id, and the inner join leaves out the line if there is no such product.
  db.exec(`
    INSERT INTO gift_cards (code, initial_balance, balance, customer_id, issued_by, batch_no, uuid, created_at,
      updated_at, sync_status)
    ${numbers(CARDS)}
    SELECT 'GC-' || hex(randomblob(8)), 500 + (n - 1) / 500 * 100, 500 + (n - 1) / 500 * 100,
      iif(n % 2, 2 + n % ${CUSTOMERS}, NULL), 1, printf('GCB-%04d', (n - 1) / 500), ${UUID}, ${issued}, ${issued}, 'synced'
    FROM numbers;

    INSERT INTO gift_card_transactions (card_id, type, amount, balance_after, reference, user_id, uuid, created_at,
      updated_at, sync_status)
    SELECT id, 'issue', balance, balance, batch_no, 1, ${UUID}, created_at, created_at, 'synced' FROM gift_cards;

    INSERT INTO gift_card_batches (batch_no, kind, amount, count, mode, user_id, created_at)
    SELECT batch_no, 'gift', MIN(balance), COUNT(*), 'unassigned', 1, MIN(created_at) FROM gift_cards GROUP BY batch_no;

    INSERT INTO invoices (invoice_no, status, customer_id, user_id, issue_date, valid_until, subtotal, total, uuid,
      created_at, updated_at, sync_status)
    ${numbers(QUOTES)}
    SELECT printf('QUO-%06d', n), iif(n % 3, 'sent', 'draft'), 2 + n * 7 % ${CUSTOMERS}, 1, date(${written}),
      date(${written}, '+14 days'), 1000 + n, 1000 + n, ${UUID}, ${written}, ${written}, 'synced'
    FROM numbers;

    INSERT INTO invoice_items (invoice_id, product_id, name, quantity, unit_price, line_total)
    SELECT i.id, p.id, p.name, 1, i.total, i.total FROM invoices i JOIN products p ON p.id = i.id;
  `);
  // The script inserts the cards directly and writes no journal rows for them, so both calls have
  // to come after it, the note before the opening.
  noteCardsToOpen(db);
  openCardAccount(shop.ctx());
}
