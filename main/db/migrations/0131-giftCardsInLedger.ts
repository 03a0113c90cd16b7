import type { Migration } from '../migrate.ts';

export const CARDS_TO_OPEN = 'open_gift_cards';

/** The ledger didn't know gift cards. What is left on those of this shop is posted by the program, which knows its accounts. */
export const giftCardsInLedger: Migration = {
  id: 131,
  name: 'gift_cards_in_ledger',
  up: (db) =>
    db.exec(`INSERT INTO sync_state (key) SELECT '${CARDS_TO_OPEN}' WHERE EXISTS (SELECT 1 FROM gift_cards)`),
};
