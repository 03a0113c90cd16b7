import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver, SqlRow } from '../../db/driver.ts';
import { identityUuid } from '../../db/identities.ts';
import { CARDS_TO_OPEN } from '../../db/migrations/0131-giftCardsInLedger.ts';
import { postCardValue } from './movements.ts';

const OPENING = 'gift-cards-opened';

const UNPOSTED = `SELECT COUNT(*) AS openings, (SELECT TOTAL(balance) FROM gift_cards) - (
    SELECT TOTAL(l.credit - l.debit) FROM journal_lines l JOIN journal_entries e ON e.id = l.entry_id
    WHERE l.posted_as = '2350' AND e.reference_type IS NOT 'manual') AS value
  FROM journal_entries WHERE uuid GLOB '${OPENING}-*'`;

/**
 * Posts once what is left on cards from before the ledger knew them. Computers that find the same name their entry alike. Where
 * they find different amounts, because one had sold more by then, the first to hear of both entries puts that right.
 * Synchronization calls it once nothing more is on its way: a card may arrive before its entries.
 */
export function openCardAccount(ctx: ServiceContext): void {
  const { db } = ctx;
  if (!db.prepare('SELECT 1 FROM sync_state WHERE key = ?').get(CARDS_TO_OPEN)) return;
  db.transaction(() => {
    const { openings, value } = db.prepare<{ openings: number; value: number }>(UNPOSTED).get()!;
    const uuid = identityUuid(OPENING, [openings, value]);
    postCardValue(ctx, value, '3000', { uuid, memo: english('finance.memo.gift_cards_opened') });
    db.prepare('DELETE FROM sync_state WHERE key = ?').run(CARDS_TO_OPEN);
  });
}

export function noteCardsToOpen(db: NodeSqliteDriver): void {
  db.prepare('INSERT OR REPLACE INTO sync_state (key) VALUES (?)').run(CARDS_TO_OPEN);
}

export function noteCardsOpened(db: NodeSqliteDriver, { uuid }: SqlRow): void {
  if (String(uuid).startsWith(OPENING)) noteCardsToOpen(db);
}
