/*
 * Exports the cards of one gift card batch, with their codes and holders, to a CSV file that the
 * platform saves. The cards are read under the visibility rules of gift cards, turned into rows by
 * the shop's notation for amounts, and handed over as one text. The caller gets the platform's
 * answer plus the number of cards.
 */
import { amountNotationOf } from '../../../shared/i18n/amountNotation.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { amountCell, csvText, phoneCell } from '../../platform/csv.ts';
import { platform } from '../../platform/platform.ts';
import type { SavedCsv } from '../../platform/records.ts';
import { getSettings } from '../settings/settings.ts';
import { assertVisible, ownerClause } from '../users/visibility.ts';
import type { GiftCard } from './records.ts';

type BatchCard = Pick<GiftCard, 'code' | 'kind' | 'initial_balance' | 'balance' | 'status' | 'expires_at'> &
  Record<'customer_name' | 'customer_email' | 'customer_phone' | 'group_name', string | null>;

/**
 * Headings and cells are matched by position alone, so the order here must stay that of the array
 * built in `exportBatch`.
 */
const HEADINGS = [
  'code',
  'kind',
  'value',
  'balance',
  'status',
  'expires',
  'customer',
  'email',
  'phone',
  'group',
];

export async function exportBatch(
  ctx: ServiceContext,
  { batch_no }: { batch_no: string },
): Promise<SavedCsv> {
  // `decimals` places the point within an amount, so 1050 becomes 10.50 with two decimals;
  // `decimalComma` is a matter for the CSV text as a whole.
  const { decimals, decimalComma } = amountNotationOf(getSettings(ctx.db));
  const lines = batchCards(ctx, batch_no).map((card) => [
    card.code,
    card.kind,
    amountCell(card.initial_balance, decimals),
    amountCell(card.balance, decimals),
    card.status,
    card.expires_at,
    card.customer_name,
    card.customer_email,
    phoneCell(card.customer_phone),
    card.group_name,
  ]);
  const saved = await platform().saveFile({
    title: msg('shell.files.gift_cards'),
    suggestedName: `gift-cards-${batch_no}.csv`,
    contents: `${csvText([HEADINGS, ...lines], decimalComma)}\n`,
    mimeType: 'text/csv',
  });
  // Counts the cards without the heading, so an export that matches nothing reports 0 rows.
  return { ...saved, rows: lines.length };
}

/** A batch from another device has no row here, so visibility is also applied card by card. */
function batchCards(ctx: ServiceContext, batchNo: string): BatchCard[] {
  const batch = ctx.db
    .prepare<{ user_id: number | null }>('SELECT user_id FROM gift_card_batches WHERE batch_no = ?')
    .get(batchNo);
  // With a batch row, a user who may not see it is refused outright. Without one, the owner
  // condition below merely leaves out the cards of others.
  if (batch) assertVisible(ctx, 'giftcard', batch.user_id);
  const own = ownerClause(ctx, 'giftcard', 'g.issued_by');
  // Left joins keep unassigned cards, whose customer columns are then null. The batch number is
  // bound before the owner parameters, in the order of the placeholders.
  return ctx.db
    .prepare<BatchCard>(
      `SELECT g.code, g.kind, g.initial_balance, g.balance, g.status, g.expires_at, c.name AS customer_name,
         c.email AS customer_email, c.phone AS customer_phone, cg.name AS group_name
       FROM gift_cards g
       LEFT JOIN customers c ON c.id = g.customer_id
       LEFT JOIN customer_groups cg ON cg.id = g.customer_group_id
       WHERE g.batch_no = ? AND g.deleted_at IS NULL AND ${own.sql} ORDER BY g.id`,
    )
    .all(batchNo, ...own.params);
}
