/*
 * Shows the bill's total and takes an optional tip before the order goes to the till. Saving sets
 * the order to "billing" together with the tip, and only then does the app move to the till's page
 * for this order. Dishes that the kitchen hasn't been sent yet bring up a warning with a button to
 * send them, but they don't block the charge.
 */
import { Send } from 'lucide-react';
import { useNavigate } from 'react-router';
import type { OrderDetail } from '../../../../main/services/restaurant/records.ts';
import { chargeAtTillPath } from '../../../../shared/tradeWork/tradeWork.ts';
import { call } from '../../../core/calls.ts';
import { money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { Button, FormDialog, MoneyField, Notice, type TypedAmount, useForm } from '../../../kit/index.ts';

type Props = {
  order: OrderDetail;
  /** Sends what is new to the kitchen, and shows the order and its slips again. */
  onSend: () => void;
  onClose: () => void;
};

/** Notes the tip, marks the bill as asked for, and hands the order to the till. */
export function BillDialog({ order, onSend, onClose }: Props) {
  const { t } = useT();
  const navigate = useNavigate();
  // A tip of 0 starts as an empty field, so the waiter needn't clear a zero before typing.
  const form = useForm<{ tip: TypedAmount }>({
    initial: { tip: order.tip || null },
    untracked: ['tip'],
    // An empty tip counts as 0, since `Number(null)` is 0: it passes here and is saved as 0. The
    // check yields false when there is nothing to complain about.
    check: ({ tip }) => ({ tip: Number(tip) < 0 && t('restaurant.bill.tip_negative') }),
    save: ({ tip }) =>
      call('restaurant.setStatus', { order_id: order.id, status: 'billing', tip: Number(tip) }),
    failed: t('restaurant.toast.close_bill_failed'),
    onSaved: () => navigate(chargeAtTillPath('restaurant_order', order.id, 'full')),
    onClose,
  });
  // Counts lines, not portions: one new line of three coffees is 1.
  const unsent = order.items.filter((line) => line.status === 'new').length;
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('restaurant.bill.title')}
      saveLabel={t('common.charge_at_till')}
    >
      <p className="bill-total">
        {t('restaurant.bill.total')}
        <strong className="num">{money(order.bill_total)}</strong>
      </p>
      {unsent > 0 && (
        <Notice
          tone="warn"
          action={
            <Button type="button" icon={Send} onClick={onSend}>
              {t('restaurant.order.send_to_kitchen', { count: unsent })}
            </Button>
          }
        >
          {t('restaurant.bill.unsent', { count: unsent })}
        </Notice>
      )}
      <MoneyField
        {...form.field('tip')}
        label={t('restaurant.bill.tip')}
        hint={t('restaurant.optional')}
        autoFocus
      />
      <p className="order-footnote">{t('restaurant.bill.at_till_hint')}</p>
    </FormDialog>
  );
}
