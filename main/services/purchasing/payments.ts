import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { percentOf } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import { asSameAct, isDoneElsewhere, isInAct } from '../../db/sameAct.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { addCashMovement, requireShift } from '../cash/drawer.ts';
import { postJournal } from '../ledger/posting.ts';
import { tenderAccountOfKind } from '../ledger/tenders.ts';
import { today } from '../settings/clock.ts';
import { takeableMethodKind } from '../settings/money.ts';
import { moneyText } from '../settings/moneyText.ts';
import { changeSupplierBalance } from './balance.ts';
import { orderOfSupplier } from './orders.ts';
import { mostRefund } from './paidTwice.ts';
import { storedSupplier } from './suppliers.ts';

/**
 * Records a payment and returns its id. The whole amount settles the supplier's balance; the part that is withheld is
 * owed to the tax authority instead of leaving the bank or the safe. A refund is a payment the other way round: the
 * supplier pays back credit that the business has with them, and its amount is stored below 0.
 */
export function paySupplier(ctx: ServiceContext, input: ChannelData<'suppliers.pay'>): number {
  const user = requireUser(ctx);
  const { amount, payment_method_id, purchase_order_id, refund = false } = input;
  if (amount <= 0) throw invalid(msg('errors.cash.amount_must_greater_than_zero'), { field: 'amount' });
  const rate = input.withholding_rate ?? 0;
  if (rate < 0 || rate >= 100) {
    throw invalid(msg('errors.suppliers.withholding_percentage_below_100'), { field: 'withholding_rate' });
  }
  const withheld = refund ? 0 : percentOf(amount, rate);
  const settled = refund ? -amount : amount;
  const reference = input.reference || null;

  return ctx.db.transaction(() => {
    const supplier = storedSupplier(ctx, input.supplier_id);
    const most = refund ? mostRefund(ctx, supplier) : amount;
    if (amount > most) {
      const credit = moneyText(ctx.db, most);
      throw invalid(msg('errors.suppliers.refund_above_credit', { name: supplier.name, credit }), {
        field: 'amount',
      });
    }
    const order = purchase_order_id ? orderOfSupplier(ctx, purchase_order_id, supplier.id) : null;
    // A shop that takes no cheques at the till has that method switched off, and still writes cheques itself.
    const paidFrom = payment_method_id
      ? tenderAccountOfKind(takeableMethodKind(ctx, payment_method_id, { allowInactive: true }))
      : '1010';

    const payment = {
      supplier_id: supplier.id,
      purchase_order_id,
      amount: settled,
      withholding: withheld,
      payment_method_id,
      reference,
      note: input.note || null,
      user_id: user.id,
    };
    const memo = english(refund ? 'finance.memo.supplier_refund' : 'finance.memo.supplier_payment', {
      name: supplier.name,
    });
    const lines = refund
      ? [
          { account: paidFrom, debit: amount },
          { account: '2000', credit: amount },
        ]
      : [
          { account: '2000', debit: amount },
          { account: paidFrom, credit: amount - withheld },
          { account: '2400', credit: withheld },
        ];
    const record = () => {
      const id = insertRow(ctx, 'supplier_payments', payment);
      postJournal(ctx, { memo, reference_type: 'supplier_payment', reference_id: id, lines });
      return id;
    };
    const act = [
      ...[supplier.uuid, 'pay', order?.uuid ?? '', today(ctx), reference ?? '', paidFrom],
      ...[order?.paid_total ?? supplier.balance, settled, withheld].map(String),
    ];
    // Two computers that record the same payment of one debt on a day have paid it once, unless cash left both drawers.
    const isOwn = input.from_drawer || isInAct(ctx.db) || isDoneElsewhere(ctx, act);
    const id = isOwn ? record() : asSameAct(ctx, act, record);
    changeSupplierBalance(ctx, supplier.id, -settled);
    if (order) updateRow(ctx, 'purchase_orders', order.id, { paid_total: order.paid_total + settled });
    if (input.from_drawer && paidFrom === '1000' && amount > withheld) {
      const shift = requireShift(ctx, msg('errors.cash.open_shift_before_recording_cash'));
      addCashMovement(ctx, {
        shift_id: shift.id,
        kind: refund ? 'cash_in' : 'cash_out',
        amount: amount - withheld,
        reason: memo,
        reference_type: 'supplier_payment',
        reference_id: id,
      });
    }
    audit(ctx, 'supplier.paid', 'supplier', supplier.id, null, { amount: settled, withheld, reference });
    return id;
  });
}
