/*
 * Issues gift cards in batches, either to customers or as a counted stack without holders, and
 * lists the batches issued. Holders are picked and the size is checked first; then one transaction
 * inserts the cards, notifies holders, stores the batch, posts its value and writes the audit
 * entry. Both kinds of batch run through the same steps, because a card without a holder is simply
 * a null in the list of holders.
 */
import { cleanPrefix, DEFAULT_PREFIX, MAX_BATCH } from '../../../shared/giftCards/giftCards.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { PageRequest, PageResult } from '../../../shared/paging.ts';
import type { ServiceContext } from '../../context.ts';
import { inOrder, paginate } from '../../db/paginate.ts';
import { assertLink, insertRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { currentShift } from '../cash/drawer.ts';
import { oncePerPerson } from '../customers/duplicates.ts';
import { MAY_GET_OFFERS } from '../customers/unsentOffers.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import { today } from '../settings/clock.ts';
import { ownerClause } from '../users/visibility.ts';
import { cardTerms } from './cards.ts';
import { randomBody, randomCode } from './codes.ts';
import { type Holder, notifyHolders } from './holderMessages.ts';
import { insertCard, postCardValue } from './movements.ts';
import { PAID_INTO, requireCardRight } from './payment.ts';
import type { BatchIssueResult, ListedBatch } from './records.ts';

type BatchRequest = ChannelData<'giftcards.issueBatch'>;

/** The walk-in customer could never spend a card. */
const selectHolders = (mayBeTold: string) =>
  `SELECT id, name, email, phone, ${mayBeTold} AS may_be_told FROM customers WHERE deleted_at IS NULL AND is_walk_in = 0`;

/** Issues a card to each chosen customer, or a counted stack of unassigned cards: all of them, or none. */
export function issueBatch(ctx: ServiceContext, request: BatchRequest): BatchIssueResult {
  const user = requireUser(ctx);
  const { mode, customer_group_id, note, notify } = request;
  const { kind, amount } = cardTerms(request);
  // A prefix that is missing, or empty once cleaned, falls back to the default for the kind of
  // card. "ab-12 x" is cleaned to "AB12X".
  const prefix = cleanPrefix(request.prefix ?? '') || DEFAULT_PREFIX[kind];
  const expires_at = request.expires_at || null;
  assertLink(ctx, 'customer_groups', customer_group_id, null, msg('errors.missing.customer_group'));
  const { holders, skipped } =
    mode === 'customers' ? chosenCustomers(ctx, request) : { holders: blankHolders(request), skipped: 0 };
  const batch_no = batchNumber(ctx);

  return ctx.db.transaction(() => {
    requireCardRight(ctx, request.authorized_by);
    // The group is stored only on a card without a holder. The order of holders is kept, so the
    // returned cards line up with it.
    const cards = holders.map((holder) => {
      const code = randomCode(ctx, prefix);
      const id = insertCard(ctx, {
        code,
        kind,
        initial_balance: amount,
        customer_id: holder?.id,
        customer_group_id: holder ? null : customer_group_id,
        expires_at,
        note,
        batch_no,
      });
      saveValuesForId(ctx, 'gift_cards', id, request.custom_fields, { creating: true });
      return { id, code, holder };
    });
    // Messages quote the codes, so this has to follow the cards. Without a channel all three
    // counts are 0.
    const { notified, unreachable, refused } = notify
      ? notifyHolders(ctx, notify, { batch_no, kind, amount, expires_at }, cards)
      : { notified: 0, unreachable: 0, refused: 0 };

    const batch = { batch_no, kind, amount, count: cards.length, mode };
    const audience = mode === 'customers' ? (request.audience ?? 'selected') : null;
    const terms = { audience, customer_group_id, expires_at, note, prefix, notify_channel: notify, notified };
    // The batch stays on this device; its cards sync, and carry its number.
    insertRow(ctx, 'gift_card_batches', { ...batch, ...terms, user_id: user.id, created_at: now() }, false);
    // The value is posted once for the whole batch: 1000 cards of 2500 make a single posting of
    // 2500000.
    const total = amount * batch.count;
    // A missing `paid` is treated as "not". The posting refers to the first card, which exists
    // because both ways of picking holders refuse an empty batch.
    postCardValue(ctx, total, PAID_INTO[request.paid ?? 'not'], {
      memo: english('finance.memo.gift_card_sold', { number: batch_no }),
      reference_type: 'gift_card',
      reference_id: cards[0]!.id,
    });
    // Records the batch and its total without the codes of the cards.
    audit(ctx, 'giftcard.batch_issued', 'gift_card_batch', null, null, {
      ...batch,
      total,
      paid: request.paid,
      shift: currentShift(ctx)?.uuid,
    });
    return {
      batch_no,
      issued: cards.length,
      skipped,
      notified,
      unreachable,
      refused,
      cards: cards.map(({ id, code, holder }) => ({
        id,
        code,
        customer_id: holder?.id ?? null,
        customer_name: holder?.name ?? null,
      })),
    };
  });
}

/** "GCB-260415-K7QM", with today's date. */
function batchNumber(ctx: ServiceContext): string {
  // Drops the century and the dashes, so 2026-04-15 becomes 260415. The random end tells apart
  // batches of the same day.
  return `GCB-${today(ctx).slice(2).replaceAll('-', '')}-${randomBody(4)}`;
}

/**
 * A card for a whole group is an offer, and some want none. Whoever is chosen by name is told in any case. Of a whole
 * group, a customer who is stored twice gets one card.
 */
function chosenCustomers(ctx: ServiceContext, request: BatchRequest): { holders: Holder[]; skipped: number } {
  const { audience, customer_group_id, customer_ids = [] } = request;
  let holders: Holder[];
  let skipped = 0;
  if (audience === 'all' || audience === 'group') {
    // For `all` the group becomes null even when the request names one, and the null then switches
    // off the group condition in the query.
    const groupId = audience === 'group' ? customer_group_id : null;
    if (audience === 'group' && !groupId) throw invalid(msg('errors.giftcards.batch_choose_group'));
    // Reading one row beyond the limit is enough to notice that there are too many, without
    // loading every customer. The size is checked before duplicates are merged, so 1001 records
    // are refused even if two are the same person.
    const found = ctx.db
      .prepare<Holder>(
        `${selectHolders(MAY_GET_OFFERS)} AND is_active = 1 AND (? IS NULL OR customer_group_id = ?) ORDER BY name LIMIT ?`,
      )
      .all(groupId, groupId, MAX_BATCH + 1);
    assertBatchSize(found.length);
    holders = oncePerPerson(ctx, found);
    skipped = found.length - holders.length;
  } else {
    // Ids that are not positive integers are dropped and not counted as skipped. Repeated ones
    // stay in `sent`, so each repeat adds to `skipped`.
    const sent = customer_ids.filter((id) => Number.isInteger(id) && id > 0);
    const ids = [...new Set(sent)];
    assertBatchSize(ids.length);
    // `'1'` marks everyone as allowed to be told. `json_each` takes the whole list as one
    // parameter, and since the query sets no order, `inOrder` restores that of the request.
    const found = ctx.db
      .prepare<Holder>(`${selectHolders('1')} AND id IN (SELECT value FROM json_each(?))`)
      .all(JSON.stringify(ids));
    holders = inOrder(ids, found);
    skipped = sent.length - holders.length;
  }
  if (holders.length === 0) throw invalid(msg('errors.giftcards.batch_no_customers'));
  assertBatchSize(holders.length);
  return { holders, skipped };
}

function blankHolders(request: BatchRequest): null[] {
  const count = Math.floor(request.count ?? 0);
  // A missing count becomes 0 and a fraction is rounded down, so 0.9 fails too. The negated
  // comparison also catches NaN, which `count < 1` would let through.
  if (!(count >= 1)) throw invalid(msg('errors.giftcards.batch_count_required'));
  assertBatchSize(count);
  return Array.from({ length: count }, () => null);
}

function assertBatchSize(count: number): void {
  if (count > MAX_BATCH) throw invalid(msg('errors.giftcards.batch_too_many', { max: MAX_BATCH }));
}

export function listBatches(ctx: ServiceContext, query: PageRequest = {}): PageResult<ListedBatch> {
  const own = ownerClause(ctx, 'giftcard', 'b.user_id');
  // Shared by both subqueries below, so the remaining balance and the number used are taken from
  // the same cards, leaving out deleted ones.
  const cards = 'FROM gift_cards g WHERE g.batch_no = b.batch_no AND g.deleted_at IS NULL';
  const sql = `
    SELECT b.*, u.full_name AS issued_by_name, cg.name AS group_name,
      (SELECT COALESCE(SUM(g.balance), 0) ${cards}) AS balance_left,
      (SELECT COUNT(*) ${cards} AND g.balance < g.initial_balance) AS used
    FROM gift_card_batches b
    LEFT JOIN users u ON u.id = b.user_id
    LEFT JOIN customer_groups cg ON cg.id = b.customer_group_id
    WHERE ${own.sql}`;
  // A card is used once its balance is below the initial one, which includes a voided card. A
  // batch with no cards left shows a balance of 0, not null.
  return paginate(ctx.db, sql, own.params, { ...query, orderBy: 'b.id DESC' });
}
