/*
 * Finds deposits that remain after their work is done with and warns about each. Given uuids of
 * works lead to deposit lines, from there to the local work, and then to the deposits marked
 * `left_over`.
 */
import { english } from '../../../shared/i18n/english.ts';
import type { TradeWorkKind } from '../../../shared/tradeWork/tradeWork.ts';
import type { ServiceContext } from '../../context.ts';
import { isMadeHere } from '../../db/madeHere.ts';
import { notify } from '../notifications/notifications.ts';
import { depositsForWork } from '../sales/deposits.ts';
import type { DepositOfWork } from '../sales/records.ts';
import { moneyText } from '../settings/moneyText.ts';
import { localWorkId, workReference } from '../tradeWork/providers.ts';

/**
 * One computer may take a deposit while another hands the work over or cancels it. The shop owes that money to the customer
 * until somebody voids the deposit.
 */
export function reportLeftDeposits(ctx: ServiceContext, workUuids: string): void {
  // `workUuids` is a JSON array as text. DISTINCT keeps a work with several deposit lines from
  // being handled repeatedly.
  const works = ctx.db
    .prepare<{ kind: TradeWorkKind; uuid: string }>(
      `SELECT DISTINCT source_kind AS kind, source_uuid AS uuid FROM deposit_receipt_lines
       WHERE source_uuid IN (SELECT value FROM json_each(?))`,
    )
    .all(workUuids);
  for (const { kind, uuid } of works) {
    // Without a local id the work's deposits can't be looked up, so it is passed over.
    const id = localWorkId(ctx, kind, null, uuid);
    if (!id) continue;
    const left = depositsForWork(ctx, { kind, id }).filter((deposit) => deposit.left_over);
    for (const deposit of left) report(ctx, deposit, workReference(ctx, kind, id) ?? '');
  }
}

/**
 * The key uses the deposit's uuid, so repeated reports of one deposit share it. `push` is set just
 * where the deposit was made.
 */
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
