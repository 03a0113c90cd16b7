/*
 * Registers fixed assets and posts their life to the ledger: the purchase, a charge for each
 * month, and the disposal. What has been charged is summed from the monthly rows on each read, and
 * book value follows from it. Every change runs in one transaction, so asset, journal, drawer and
 * audit entry are written together or not at all. Acts that a second computer may also enter are
 * keyed by what identifies them and go through `asSameAct`. Months and disposals may be entered
 * out of order, so `depreciate` and `disposeAsset` each finish by handing the affected assets to
 * the take-back helpers.
 */
import { isMonth } from '../../../shared/days.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { roundHalfUp } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { uuidOf } from '../../db/links.ts';
import { assertLink, insertRow, updateRow } from '../../db/rows.ts';
import { asSameAct, isDoneElsewhere, nextTime, writtenInAct } from '../../db/sameAct.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { drawerIfAny, type SaidOfCash } from '../cash/enteredCash.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import { postJournal } from '../ledger/posting.ts';
import { changeSupplierBalance } from '../purchasing/balance.ts';
import { today } from '../settings/clock.ts';
import { leftLedger, takeBackLateDepreciation, takeBackMonthsAfter } from './lateDepreciation.ts';
import type { FixedAsset } from './records.ts';

/**
 * The inner query names `depreciated` so that the outer one can subtract it, and callers can add
 * their own WHERE or ORDER BY. An asset without any charge gets 0 rather than null, which would
 * make its book value null too.
 */
const SELECT = `SELECT *, cost - depreciated AS book_value FROM (
  SELECT a.*, (SELECT COALESCE(SUM(amount), 0) FROM asset_depreciation WHERE asset_id = a.id) AS depreciated
  FROM fixed_assets a WHERE a.deleted_at IS NULL)`;

export function listAssets(ctx: ServiceContext): FixedAsset[] {
  return ctx.db.prepare<FixedAsset>(`${SELECT} ORDER BY purchase_date DESC, id DESC`).all();
}

/**
 * Registers an asset, posts its purchase and returns its id. Two computers that enter the same purchase have one asset, unless it was
 * paid in cash: what left two drawers was paid twice.
 */
export function addAsset(
  ctx: ServiceContext,
  input: ChannelData<'finance.addAsset'>,
  serial_no?: string | null,
): number {
  requireUser(ctx);
  const { purchase_date, life_months, supplier_id } = input;
  const name = input.name.trim();
  // Rounded before the checks, so a cost that rounds to 0 is refused.
  const cost = roundHalfUp(input.cost);
  const salvage = roundHalfUp(input.salvage ?? 0);
  if (name === '') throw invalid(msg('errors.finance.name_asset'));
  // Written as a negation so that NaN is refused as well.
  if (!(cost > 0)) throw invalid(msg('errors.finance.asset_cost_something'));
  // A salvage value equal to the cost would leave nothing to spread over the months.
  if (salvage < 0 || salvage >= cost) throw invalid(msg('errors.finance.what_worth_end_less_than_cost'));
  if (!Number.isInteger(life_months) || life_months < 1)
    throw invalid(msg('errors.finance.say_how_many_months_will_last'));
  assertLink(ctx, 'suppliers', supplier_id, null, msg('errors.missing.supplier'));

  // An empty string falls back to 1010 too, which `??` would let through.
  const paid_from = input.paid_from || '1010';
  const on_account = paid_from === '2000' ? cost : 0;
  const supplier = uuidOf(ctx.db, 'suppliers', supplier_id ?? 0);
  const figures = [cost, salvage, life_months].map(String);
  // These values decide whether two entries are the same purchase. The serial number is not stored
  // in the asset's row; it serves here to keep two otherwise equal purchases apart.
  const purchase = ['buy', name, purchase_date, ...figures, paid_from, serial_no || '', supplier ?? ''];

  return ctx.db.transaction(() => {
    const buy = () => {
      const id = insertRow(ctx, 'fixed_assets', {
        name,
        cost,
        salvage,
        purchase_date,
        life_months,
        note: input.note || null,
        supplier_id,
        on_account,
        status: 'active',
      });
      postJournal(ctx, {
        entry_date: purchase_date,
        memo: english('finance.memo.bought', { name }),
        reference_type: 'fixed_asset',
        reference_id: id,
        lines: [
          { account: '1500', debit: cost },
          { account: paid_from, credit: cost },
        ],
      });
      return id;
    };
    const inCash = paid_from === '1000';
    const id = inCash ? buy() : asSameAct(ctx, nextTime(ctx.db, 'fixed_assets', purchase), buy);
    // Comes after the purchase because the drawer movement refers to the asset's id.
    if (inCash) moveCash(ctx, id, cost, english('finance.memo.bought', { name }), input);
    if (supplier_id && on_account) changeSupplierBalance(ctx, supplier_id, on_account);
    audit(ctx, 'finance.asset_added', 'fixed_asset', id, null, { name, cost });
    saveValuesForId(ctx, 'fixed_assets', id, input.custom_fields, { creating: true });
    return id;
  });
}

/** Takes out of a drawer what an asset cost. An amount below 0 came in for it. */
function moveCash(
  ctx: ServiceContext,
  reference_id: number,
  amount: number,
  reason: string,
  said: SaidOfCash,
): void {
  // There may be no drawer to move, and then nothing is recorded here.
  const drawer = drawerIfAny(ctx, amount, said, msg('errors.expenses.open_shift_pay_expense_from_cash'));
  drawer?.move({ reason, reference_type: 'fixed_asset', reference_id });
}

/**
 * Charges one month to every asset that has not had it yet, also where its later disposal was entered first. A month that is
 * never run is not caught up.
 */
export function depreciate(ctx: ServiceContext, month: string): { assets: number; total: number } {
  requireUser(ctx);
  if (!isMonth(month)) throw invalid(msg('errors.finance.choose_month'));
  return ctx.db.transaction(() => {
    // AND binds before OR, so the `leftLedger` condition applies to disposed assets only. One
    // disposed on 2026-05-10 still takes its charge for 2026-03, but not for 2026-05.
    const assets = ctx.db
      .prepare<FixedAsset>(
        `${SELECT} WHERE id NOT IN (SELECT asset_id FROM asset_depreciation WHERE month = ?1) AND id IN (
           SELECT a.id FROM fixed_assets a WHERE a.status = 'active' OR SUBSTR(a.disposed_at, 1, 7) > ?1 AND ${leftLedger()})
         ORDER BY id`,
      )
      .all(month);
    const run = { assets: 0, total: 0 };
    for (const asset of assets) {
      const charge = chargeFor(asset, month);
      // Zero means that the month lies outside the asset's life or that salvage value is reached.
      // No row is written.
      if (charge <= 0) continue;
      const act = [asset.uuid, month];
      // Another computer's entry may be here before the month of its asset.
      const posted = writtenInAct(ctx.db, 'journal_entries', act);
      // The amount already in the journal wins over a fresh calculation, so the monthly row and
      // the ledger agree even if the asset's figures differ here.
      const amount = posted ? depreciationIn(ctx, posted) : charge;
      asSameAct(ctx, act, () => {
        insertRow(ctx, 'asset_depreciation', { asset_id: asset.id, month, amount }, false);
        if (!posted) postDepreciation(ctx, asset, month, amount);
      });
      // The month syncs inside its asset.
      updateRow(ctx, 'fixed_assets', asset.id, {});
      // The totals count what this run posted, not entries that were there before it.
      if (posted) continue;
      run.assets += 1;
      run.total += amount;
    }
    // Covers every asset selected above, including those that were skipped without a charge.
    takeBackLateDepreciation(
      ctx,
      assets.map(({ id }) => id),
    );
    if (run.assets > 0) audit(ctx, 'finance.depreciated', 'fixed_asset', 0, null, { month, ...run });
    return run;
  });
}

function postDepreciation(
  ctx: ServiceContext,
  { id, name }: FixedAsset,
  month: string,
  amount: number,
): void {
  // Every month has a 28th, February too, so the date is valid for any month.
  postJournal(ctx, {
    entry_date: `${month}-28`,
    memo: english('finance.memo.depreciation', { month, name }),
    reference_type: 'depreciation',
    reference_id: id,
    lines: [
      { account: '6200', debit: amount },
      { account: '1510', credit: amount },
    ],
  });
}

/**
 * TOTAL gives 0 where SUM would give null for an entry without lines. The entry has a single
 * credit line, so its credits are the charge.
 */
function depreciationIn({ db }: ServiceContext, entryId: number): number {
  return db
    .prepare<{ amount: number }>('SELECT TOTAL(credit) AS amount FROM journal_lines WHERE entry_id = ?')
    .get(entryId)!.amount;
}

/** Straight-line, from the month after the purchase, and never below the salvage value. */
function chargeFor(
  { cost, salvage, life_months, purchase_date, book_value }: FixedAsset,
  month: string,
): number {
  // Bought in 2026-01 with a life of 12 months, an asset is charged from 2026-02 (age 1) to
  // 2027-01 (age 12).
  const age = monthNumber(month) - monthNumber(purchase_date);
  if (age < 1 || age > life_months) return 0;
  // A cost of 1000 over 6 months without salvage gives 167 a month. After five months 165 is left,
  // and the last charge is cut to that.
  return Math.min(roundHalfUp((cost - salvage) / life_months), book_value - salvage);
}

/**
 * A running count of months makes differences work across years: 2027-01 is 24325 and 2026-12 is
 * 24324. Only year and month are read, so a full date serves as well.
 */
function monthNumber(date: string): number {
  return Number(date.slice(0, 4)) * 12 + Number(date.slice(5, 7));
}

/** Takes an asset off the ledger, and posts what it fetched above or below its book value. */
export function disposeAsset(
  ctx: ServiceContext,
  input: ChannelData<'finance.disposeAsset'>,
): { gain: number } {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    const asset = ctx.db.prepare<FixedAsset>(`${SELECT} WHERE id = ?`).get(input.id);
    if (!asset) throw notFound(msg('errors.missing.asset'));
    const act = [asset.uuid, 'dispose'];
    if (asset.status !== 'active' || isDoneElsewhere(ctx, act))
      throw invalid(msg('errors.finance.asset_already_been_disposed'));
    // One that is lost before the day of its purchase, which may have been entered ahead, leaves on that day.
    const date = input.date || [today(ctx), asset.purchase_date].sort()[1]!;
    // ISO dates sort as text. Only a date that was passed in can fail here, since the default is
    // never before the purchase.
    if (date < asset.purchase_date)
      throw invalid(msg('errors.finance.asset_disposed_before_bought'), { field: 'date' });
    const proceeds = Math.max(0, roundHalfUp(input.proceeds ?? 0));
    // The month of the disposal keeps its charge; only later months are left out.
    const months = ctx.db
      .prepare<{ month: string; amount: number }>(
        'SELECT month, amount FROM asset_depreciation WHERE asset_id = ? AND month > ? ORDER BY month',
      )
      .all(asset.id, date.slice(0, 7));
    const taken = asset.depreciated - months.reduce((sum, { amount }) => sum + amount, 0);
    // With a cost of 1200 and 500 charged, 100 of it for later months, `taken` is 400 and the book
    // value 800. Proceeds of 900 give a gain of 100, and both sides of the entry come to 1300.
    // Proceeds of 700 give -100, posted as a debit to 6200.
    const gain = proceeds - (asset.cost - taken);
    const memo = english('finance.memo.disposed', { name: asset.name });
    asSameAct(ctx, act, () =>
      postJournal(ctx, {
        entry_date: date,
        memo,
        reference_type: 'fixed_asset',
        reference_id: asset.id,
        lines: [
          { account: input.paid_to || '1010', debit: proceeds },
          { account: '1510', debit: taken },
          { account: '1500', credit: asset.cost },
          gain >= 0 ? { account: '4300', credit: gain } : { account: '6200', debit: -gain },
        ],
      }),
    );
    // Negative because `moveCash` takes a cost, and this money comes in.
    if (input.paid_to === '1000' && proceeds > 0) moveCash(ctx, asset.id, -proceeds, memo, input);
    takeBackMonthsAfter(ctx, asset, { months, taken });
    updateRow(ctx, 'fixed_assets', asset.id, { status: 'disposed', disposed_at: date });
    audit(ctx, 'finance.asset_disposed', 'fixed_asset', asset.id, null, { proceeds, gain });
    return { gain };
  });
}
