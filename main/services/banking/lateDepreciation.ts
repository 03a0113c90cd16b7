import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { madeHere } from '../../db/madeHere.ts';
import { asSameAct } from '../../db/sameAct.ts';
import { postJournal, signedLine } from '../ledger/posting.ts';

type Late = { id: number; uuid: string; name: string; day: string; charged: number; taken: number };

/** Whether the disposal of the asset `a` has its entry, by this `maker`. One without is from before the accounts were cleared. */
export const leftLedger = (maker = 'TRUE') => `EXISTS (
  SELECT 1 FROM journal_entries e CROSS JOIN journal_lines l ON l.entry_id = e.id
  WHERE e.reference_type = 'fixed_asset' AND e.reference_id = a.id AND l.posted_as = '1500' AND l.credit > 0 AND ${maker})`;

/** The assets that were disposed of on this computer and left the ledger with other depreciation than they were charged. */
const LATE = `SELECT * FROM (
  SELECT a.id, a.uuid, a.name,
    MAX(a.disposed_at, (SELECT MAX(month) || '-28' FROM asset_depreciation WHERE asset_id = a.id)) AS day,
    (SELECT TOTAL(amount) FROM asset_depreciation WHERE asset_id = a.id) AS charged,
    (SELECT TOTAL(l.debit - l.credit) FROM journal_entries e CROSS JOIN journal_lines l ON l.entry_id = e.id
      WHERE e.reference_type = 'fixed_asset' AND e.reference_id = a.id AND l.posted_as = '1510') AS taken
  FROM fixed_assets a
  WHERE a.id IN (SELECT value FROM json_each(?)) AND a.status = 'disposed' AND ${leftLedger(madeHere('e.device_id'))}
) WHERE charged <> taken`;

/**
 * A month may be charged to an asset after its disposal was entered, here or on another computer. The disposal had booked
 * that month's share of the price already, so the charge is taken back from then on.
 */
export function takeBackLateDepreciation(ctx: ServiceContext, assetIds: Iterable<number>): void {
  const found = ctx.db.prepare<Late>(LATE).all(JSON.stringify([...assetIds]), ctx.deviceId);
  for (const late of found) takeBack(ctx, late);
}

/**
 * A disposal may be entered after later months were charged. Each is taken back on its own day, so that a year that is over
 * has neither their cost nor their share of the price.
 */
export function takeBackMonthsAfter(
  ctx: ServiceContext,
  asset: Pick<Late, 'id' | 'uuid' | 'name'>,
  { months, taken }: { months: readonly { month: string; amount: number }[]; taken: number },
): void {
  let before = taken;
  for (const { month, amount } of months) {
    const charged = before + amount;
    takeBack(ctx, { ...asset, day: `${month}-28`, taken: before, charged });
    before = charged;
  }
}

function takeBack(ctx: ServiceContext, { id, uuid, name, day, charged, taken }: Late): void {
  const late = charged - taken;
  asSameAct(ctx, [uuid, 'late depreciation', String(taken), String(charged)], () =>
    postJournal(ctx, {
      entry_date: day,
      memo: english('finance.memo.disposed', { name }),
      reference_type: 'fixed_asset',
      reference_id: id,
      reverses: { reference_type: 'depreciation', reference_id: id },
      lines: [signedLine('1510', late), signedLine('6200', -late)],
    }),
  );
}
