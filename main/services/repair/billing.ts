/*
 * Lets the till take money for repair jobs, as a deposit or as the balance on collection. A job is
 * offered by open, turned into cart lines by bill, booked by settle once it is paid, and put back
 * by reverse when that sale is voided or refunded. These steps share the row in repair_jobs, where
 * balance_due is kept as total less deposit until collection sets it to 0. Changes of status or
 * deposit are also written to the job's history.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { roundMoney } from '../../../shared/money.ts';
import { depositStillAsked } from '../../../shared/repair/jobs.ts';
import type { CartLine } from '../../../shared/sales/cart.ts';
import type { TradeSource, TradeWorkPart } from '../../../shared/tradeWork/tradeWork.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid } from '../../errors.ts';
import { audit } from '../audit/audit.ts';
import { depositsPaid } from '../sales/deposits.ts';
import {
  depositBill,
  ensureServiceProduct,
  minimumWithTax,
  type PricedProduct,
  serviceLine,
  workSearch,
} from '../tradeWork/billing.ts';
import type { TradeWorkProvider } from '../tradeWork/providers.ts';
import type { TradeWorkItem } from '../tradeWork/records.ts';
import { getJob, JOBS_WITH_NAMES, jobHistory, OPEN_JOB } from './jobs.ts';
import { handOverParts, serialsNote, serialsOfSoldParts, takeBackSoldParts } from './parts.ts';
import type { JobDetail, RepairJob } from './records.ts';

const kind = 'repair_job';
const CANCELLED = msg('errors.repair.job_cancelled');

export const repairWork: TradeWorkProvider = {
  kind,
  module: 'repair',
  saleSource: 'repair',

  open(ctx, { search, limit }) {
    const matching = workSearch(search, {
      names: ['c.name'],
      phones: ['c.phone'],
      others: ['w.job_no', 'w.serial_no', 'w.imei'],
    });
    // Cashiers who may open no jobs look here for a deposit that was entered wrongly.
    const held = search ? 'w.deposit > 0' : 'FALSE';
    // Without a search the list has only open jobs that are ready or still ask for a deposit; a
    // search adds open jobs that hold one. Ready jobs come first, then the earliest promised date,
    // with undated jobs last.
    return ctx.db
      .prepare<RepairJob>(
        `${JOBS_WITH_NAMES}
         WHERE ${OPEN_JOB} AND (w.status = 'ready' OR w.deposit_requested > w.deposit OR ${held}) ${matching.sql}
         ORDER BY w.status = 'ready' DESC, w.promised_at NULLS LAST, w.id LIMIT ?`,
      )
      .all(...matching.args, limit)
      .map(workItem);
  },

  bill(ctx, id, part, { amount }) {
    const job = getJob(ctx, id);
    const { job_no: ref, customer_id, customer_name, total, deposit } = job;
    // Checked before either part is billed, so a closed job can take neither a deposit nor a
    // second balance.
    if (job.status === 'collected') throw invalid(msg('errors.repair.job_already_collected'));
    if (job.status === 'cancelled') throw invalid(CANCELLED);
    const product = ensureServiceProduct(ctx, 'Repair Labour', 'REPAIR-LABOUR');
    const work = { ref, customer_id, customer_name };
    if (part === 'deposit') {
      // Until the job is done it has no final total, perhaps only an estimate or the deposit that was asked for.
      const price = job.status === 'ready' ? total : Math.max(total, job.estimate, job.deposit_requested);
      const title = english('pos.work_line.deposit_on', { number: ref });
      // With a total of 0, an estimate of 5000 and 500 already paid, the price is 5000 and 4500 is
      // passed as what remains. If the cashier gives no amount, the bill is for what is still
      // asked.
      const bill = depositBill(
        { ...work, kind, id, title },
        product,
        amount ?? depositStillAsked(job),
        price - deposit,
      );
      // Counts from the actual total, not the estimate: 3000 less 1000 paid and 500 due now leaves
      // 1500. A job without a total yet shows 0.
      return { ...bill, owing_after: Math.max(0, total - deposit - bill.due) };
    }
    if (part !== 'balance') throw invalid(msg('errors.trade.part_not_offered'));
    const source: TradeSource = { kind, id, part };
    // A finished job may cost nothing, but a deposit on it has to be paid back first.
    const free = job.labour_charge <= 0 && job.parts.length === 0;
    if (free && (job.status !== 'ready' || deposit > 0)) throw invalid(msg('errors.repair.nothing_bill_job'));
    const lines = balanceLines(job, product, source, termsOfParts(ctx, id));
    // The lines show the full price and the deposit is credited against it. A total of 800 with a
    // deposit of 1000 gives a due of 0, never a negative sum.
    return {
      ...work,
      source,
      title: english('pos.work_line.repair', { number: ref }),
      lines,
      prior_discount: 0,
      deposit_credit: deposit,
      due: Math.max(0, total - deposit),
      owing_after: 0,
    };
  },

  settle(ctx, id, part, { amount, receipt_no, sale_id }) {
    const job = getJob(ctx, id);
    const { status, deposit, balance_due } = job;
    if (part === 'deposit') {
      // Both fields move by the same amount, which keeps them in step: a total of 3000 with 500
      // paid goes from 2500 to 1500 owed after another 1000.
      updateRow(ctx, 'repair_jobs', id, { deposit: deposit + amount, balance_due: balance_due - amount });
      jobHistory.add(ctx, id, status, status, `deposit:${receipt_no}`);
      audit(ctx, 'repair.deposit', kind, id, null, { receipt_no, amount });
      return;
    }
    // From here on sale_id ties the job to its sale, and reverse depends on it to recognise the
    // sale that may reopen the job.
    updateRow(ctx, 'repair_jobs', id, { status: 'collected', collected_at: now(), balance_due: 0, sale_id });
    handOverParts(ctx, job);
    jobHistory.add(ctx, id, status, 'collected');
    audit(ctx, 'repair.collected', kind, id, null, { sale_id });
  },

  reverse(ctx, id, part, { amount, sale_id, return_id, by, returned_before }) {
    const job = getJob(ctx, id);
    const { job_no: ref, status } = job;
    if (part === 'deposit') {
      // The deposit was credited on the final bill, so that sale has to be reversed before the
      // deposit can be.
      if (status === 'collected') throw invalid(msg('errors.trade.deposit_already_used', { ref }));
      if (status === 'cancelled') throw invalid(CANCELLED);
      // The balance is worked out again from the total: 3000 with a deposit of 1500, of which 1000
      // is voided, leaves 500 paid and 2500 owed.
      const deposit = Math.max(0, job.deposit - amount);
      updateRow(ctx, 'repair_jobs', id, { deposit, balance_due: job.total - deposit });
      jobHistory.add(ctx, id, status, status, 'deposit voided');
      return;
    }
    // Only the sale that collected the job may reopen it. Reopening clears sale_id, so a repeated
    // call stops here and changes nothing.
    if (!sale_id || job.sale_id !== sale_id) return;
    // Parts that the return doesn't write off stay fitted, and go back on the shelf if the job is cancelled.
    if (return_id && !findRow(ctx, 'sale_returns', return_id)?.restock) takeBackSoldParts(ctx, id, return_id);
    // Read again because taking parts back can change the total. The labour charge below still
    // comes from the first read.
    const { total } = getJob(ctx, id);
    const deposit = depositsPaid(ctx, { kind, id });
    // Labour is the first line of a bill that has any. Parts that had come back have left the job already.
    const labour_charge = roundMoney(job.labour_charge * (1 - (returned_before[0] ?? 0)));
    // Takes off the labour that was refunded earlier. With a total of 8000, labour of 5000 and a
    // share of 0.4 returned, labour becomes 3000 and the charge 6000; a deposit of 1000 leaves
    // 5000 owed. On a job without labour the first line is a part, but its share is multiplied by
    // 0 and has no effect.
    const charged = total - job.labour_charge + labour_charge;
    updateRow(ctx, 'repair_jobs', id, {
      status: 'ready',
      collected_at: null,
      sale_id: null,
      deposit,
      labour_charge,
      total: charged,
      balance_due: charged - deposit,
    });
    jobHistory.add(ctx, id, status, 'ready', by === 'void' ? 'sale voided' : 'sale refunded');
    audit(ctx, 'repair.reopened', kind, id, null, { sale_id, by });
  },

  returnPart(ctx, id, { return_id, serials }) {
    // Without a return there is nothing to match the parts to, so the call does nothing.
    if (return_id) takeBackSoldParts(ctx, id, return_id, serials);
  },

  soldSerials: serialsOfSoldParts,
};

function workItem(job: RepairJob): TradeWorkItem {
  const { id, job_no: ref, customer_id, customer_name, status } = job;
  // The balance goes in first, so parts[0] is the deposit only when the job isn't ready, and
  // amount_due below relies on that order. A job found by search for its held deposit may offer
  // neither part. On a ready job a balance of -200 shows as 0 due and 200 overpaid.
  const parts: TradeWorkPart[] = status === 'ready' ? ['balance'] : [];
  if (depositStillAsked(job) > 0) parts.push('deposit');
  return {
    kind,
    id,
    ref,
    title: [
      english('pos.work_line.repair', { number: ref }),
      [job.brand, job.model].filter(Boolean).join(' ') || job.device_type,
    ].join(' · '),
    customer_id,
    customer_name,
    phone: job.customer_phone,
    status,
    amount_due: parts[0] === 'deposit' ? depositStillAsked(job) : Math.max(0, job.balance_due),
    parts,
    overpaid: status === 'ready' ? Math.max(0, -job.balance_due) : 0,
    at: job.promised_at,
  };
}

type PartTerms = Pick<CartLine, 'tax_rate' | 'minimum_price'>;

/** What the parts that came from the catalogue take from it, by part. */
function termsOfParts({ db }: ServiceContext, jobId: number): ReadonlyMap<number, PartTerms> {
  // The inner join leaves out parts without a product, which then keep the defaults in
  // balanceLines. A product without a tax rate counts as 0, which is not the same as the null of a
  // part from elsewhere.
  const found = db
    .prepare<{ id: number } & PricedProduct>(
      `SELECT j.id, p.minimum_price, p.tax_inclusive, COALESCE(t.rate, 0) AS tax_rate
       FROM repair_job_parts j JOIN products p ON p.id = j.product_id
       LEFT JOIN tax_rates t ON t.id = p.tax_rate_id WHERE j.job_id = ?`,
    )
    .all(jobId);
  return new Map(
    found.map(({ id, ...product }) => [
      id,
      { tax_rate: product.tax_rate, minimum_price: minimumWithTax(product) },
    ]),
  );
}

function balanceLines(
  job: JobDetail,
  product: number,
  source: TradeSource,
  terms: ReadonlyMap<number, PartTerms>,
): CartLine[] {
  const labour = serviceLine(
    product,
    'labour',
    english('pos.work_line.labour', { number: job.job_no }),
    1,
    job.labour_charge,
    {
      source,
      note: job.diagnosis,
    },
  );
  // The lines all use the one service product, so the part's id in the key tells them apart. The
  // catalogue's terms are spread after tax_rate: null and therefore replace it where they exist.
  const parts = job.parts.map((part) => {
    const { id, name, quantity, unit_price, unit_cost, stock_movement_id, list_price, approved_by } = part;
    return serviceLine(product, `part-${id}`, name, quantity, unit_price, {
      source,
      tax_rate: null,
      ...terms.get(id),
      list_price,
      approved_by,
      // A part that was bought for the job is an expense already.
      cost_price: stock_movement_id ? unit_cost : 0,
      note: serialsNote(part),
    });
  });
  return job.labour_charge > 0 || parts.length === 0 ? [labour, ...parts] : parts;
}
