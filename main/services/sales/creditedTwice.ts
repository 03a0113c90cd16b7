import { DEPOSIT_METHOD_CODE } from '../../../shared/settings/paymentMethods.ts';
import type { ServiceContext } from '../../context.ts';
import { SALE_DUE, TAKEN_OFF_BY_RETURN } from '../../db/documentSums.ts';
import { asSameAct, writtenInAct } from '../../db/sameAct.ts';
import { setOffCredit } from '../customers/balance.ts';
import { correctCustomerAccount } from '../customers/correction.ts';
import { moveValue } from '../giftCards/movements.ts';
import type { GiftCard } from '../giftCards/records.ts';
import { correctReturns, memoOf, type ReturnedTwice } from './returnCorrection.ts';

/** The method of what gives an account back a credit that it got twice. No money changes hands by it. */
const ON_ACCOUNT = `(SELECT id FROM payment_methods WHERE kind = 'credit' ORDER BY code LIMIT 1)`;

type Credited = {
  customer_id: number;
  payment_method_id: number;
  /** What returns put onto the account or a card, though the same goods had been credited or paid back already. */
  twice: number;
  /** How much of it is on the account, and how much of that was charged again. */
  on_account: number;
  charged: number;
};

/**
 * A deposit that went back to its work, which holds it once (`settleReturnedDeposits`), is no part of this. Nor is money
 * that was paid out twice: nobody knows whether the customer has it.
 */
const CREDITED = `
  WITH given AS (
    SELECT TOTAL(${TAKEN_OFF_BY_RETURN}) AS off_account, TOTAL(iif(m.kind IN ('gift', 'voucher'), r.payout, 0)) AS on_cards,
      TOTAL(iif(m.kind IN ('credit', 'gift', 'voucher'), 0, r.payout)) AS money
    FROM sale_returns r JOIN sales s ON s.id = r.sale_id LEFT JOIN payment_methods m ON m.id = r.refund_method_id
    WHERE s.id = ?1
  ), sale AS (
    SELECT s.*, iif(s.status = 'voided',
        (SELECT TOTAL(l.amount) FROM sale_returns r JOIN sale_return_items l ON l.return_id = r.id WHERE r.sale_id = s.id),
        (SELECT TOTAL((SELECT SUM(l.amount) FROM sale_return_items l WHERE l.sale_item_id = i.id) - i.line_total)
          FROM sale_items i WHERE i.sale_id = s.id AND i.returned_quantity > i.quantity)) AS again,
      (SELECT TOTAL(amount) FROM customer_payment_allocations WHERE sale_id = s.id)
        + (SELECT TOTAL(p.amount) FROM sale_payments p JOIN payment_methods m ON m.id = p.payment_method_id
          WHERE p.sale_id = s.id AND s.status <> 'voided' AND m.code <> '${DEPOSIT_METHOD_CODE}') AS paid,
      (SELECT TOTAL(p.amount) FROM sale_payments p JOIN payment_methods m ON m.id = p.payment_method_id
        WHERE p.sale_id = s.id AND m.code = '${DEPOSIT_METHOD_CODE}' AND (s.status <> 'voided'
          OR p.created_at IN (SELECT created_at FROM sale_returns WHERE sale_id = s.id))) AS deposit
    FROM sales s WHERE s.id = ?1
  ), credited AS (
    SELECT sale.*, off_account, MAX(0, MIN(off_account + on_cards,
      again + MIN(0, deposit) - MAX(0, money - paid - MAX(0, deposit)))) AS twice
    FROM sale, given
  )
  SELECT customer_id, twice, MIN(twice, off_account) AS on_account, ${ON_ACCOUNT} AS payment_method_id,
    (SELECT -TOTAL(amount) FROM customer_payments WHERE sale_id = credited.id AND amount < 0) AS charged
  FROM credited`;

/** What the program itself keeps for a customer is credited once, however many computers took the goods back. */
export function takeBackCreditedTwice(ctx: ServiceContext, sale: ReturnedTwice): void {
  const credited = ctx.db.prepare<Credited>(CREDITED).get(sale.id)!;
  charge(ctx, sale, credited);
  takeOffCard(ctx, sale, credited.twice - credited.on_account);
}

function charge(
  ctx: ServiceContext,
  sale: ReturnedTwice,
  { customer_id, payment_method_id, on_account, charged }: Credited,
): void {
  const { id: sale_id, uuid, receipt_no: reference, returned_at: created_at } = sale;
  // Another computer that knew of fewer returns has charged less.
  const act = [uuid, 'credited twice', String(on_account), String(charged)];
  if (on_account === charged || writtenInAct(ctx.db, 'journal_entries', act)) return;
  asSameAct(ctx, act, () =>
    correctCustomerAccount(ctx, {
      ...{ customer_id, sale_id, payment_method_id, reference, created_at },
      ...{ amount: charged - on_account, note: memoOf(sale), account: '4000' },
      reverses: { reference_type: 'sale', reference_id: sale_id },
    }),
  );
  // The sale owes it again, as far as there is no credit.
  ctx.db.prepare(`UPDATE sales AS own SET balance_due = ${SALE_DUE} WHERE id = ?`).run(sale_id);
  setOffCredit(ctx.db, [customer_id]);
}

/** The cards that the sale was paid with, and what its returns have loaded and given up again. */
const CARDS = `SELECT c.*, TOTAL(MAX(t.amount, 0)) AS loaded, -TOTAL(MIN(t.amount, 0)) AS taken
  FROM gift_cards c JOIN gift_card_transactions t ON t.card_id = c.id AND t.sale_id = ?1 AND t.type = 'refund'
  WHERE c.code IN (SELECT UPPER(REPLACE(reference, ' ', '')) FROM sale_payments WHERE sale_id = ?1)
  GROUP BY c.id ORDER BY loaded DESC, c.uuid`;

function takeOffCard(ctx: ServiceContext, sale: ReturnedTwice, twice: number): void {
  const cards = ctx.db.prepare<GiftCard & { loaded: number; taken: number }>(CARDS).all(sale.id);
  const taken = cards.reduce((sum, card) => sum + card.taken, 0);
  const [card] = cards;
  if (!card || twice === taken) return;
  const amount = taken - twice;
  correctReturns(ctx, sale, ['loaded twice', twice, taken], {
    ...{ amount: -amount, from: '4000', to: '2350' },
    write: () => moveValue(ctx, card, { type: 'refund', amount, sale_id: sale.id, note: memoOf(sale) }),
  });
}
