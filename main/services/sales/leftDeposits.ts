import { addDays } from '../../../shared/days.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { TradeWorkKind } from '../../../shared/tradeWork/tradeWork.ts';
import type { ServiceContext } from '../../context.ts';
import { COUNTS_DEPOSIT } from '../../db/documentSums.ts';
import { isMadeHere } from '../../db/madeHere.ts';
import { now } from '../../db/time.ts';
import { notify } from '../notifications/notifications.ts';
import { moneyText } from '../settings/moneyText.ts';
import { localWorkId, workReference } from '../tradeWork/providers.ts';
import { depositsForWork } from './deposits.ts';
import type { DepositOfWork } from './records.ts';

const DAYS = 90;

/** Work with a deposit since some day, of which no sale has counted all. */
const UNCOUNTED = `SELECT l.source_kind AS kind, l.source_uuid AS uuid
  FROM deposit_receipt_lines l JOIN deposit_receipts r ON r.id = l.receipt_id
  WHERE r.status <> 'voided' AND l.source_uuid IN (SELECT source_uuid FROM deposit_receipts late
    JOIN deposit_receipt_lines ON receipt_id = late.id WHERE late.created_at > ?)
  GROUP BY l.source_uuid HAVING SUM(l.amount - l.released) > (SELECT TOTAL(p.amount)
    FROM sale_payments p JOIN sales s ON s.id = p.sale_id WHERE p.source_uuid = l.source_uuid AND ${COUNTS_DEPOSIT})`;

/**
 * One computer may take a deposit while another hands the work over or cancels it. The shop owes that money to the customer
 * until somebody voids the deposit. This runs in the morning: while changes arrive, a deposit may be here before the sale
 * that counts it.
 */
export function reportLeftDeposits(ctx: ServiceContext): void {
  const since = addDays(now().slice(0, 10), -DAYS);
  for (const { kind, uuid } of ctx.db.prepare<{ kind: TradeWorkKind; uuid: string }>(UNCOUNTED).all(since)) {
    const id = localWorkId(ctx, kind, null, uuid);
    if (!id) continue;
    const left = depositsForWork(ctx, { kind, id }).filter((deposit) => deposit.left_over);
    for (const deposit of left) report(ctx, deposit, workReference(ctx, kind, id) ?? '');
  }
}

function report(ctx: ServiceContext, deposit: DepositOfWork, ref: string): void {
  const { id, uuid, receipt_no: receipt, total, device_id } = deposit;
  notify(ctx, {
    kind: 'deposit_left_over',
    title: english('notifications.notice.deposit_left', { receipt, amount: moneyText(ctx.db, total), ref }),
    body: english('notifications.notice.deposit_left_help', { ref }),
    level: 'warning',
    entity: 'deposit_receipt',
    entity_id: id,
    dedupe_key: `deposit-left-${uuid}`,
    push: isMadeHere(ctx, device_id ?? ''),
  });
}
