import { UserRound } from 'lucide-react';
import type { ReactNode } from 'react';

import { orderTypeLabel } from '../../../../shared/business/labels.ts';
import { useApp } from '../../../core/app.ts';
import { money, number } from '../../../core/formatting.ts';
import { currentT, useT } from '../../../core/language.ts';
import { Button, classes, Icon, Notice, pressCue } from '../../../kit/index.ts';
import { openPay } from '../actions/checkout.ts';
import { maybeSoldText, paidInPart, stillDue } from '../actions/partPayments.ts';
import { openRegister } from '../actions/register.ts';
import { changeSale, openSheet } from '../actions/till.ts';
import type { SaleLine } from '../sale/lines.ts';
import { earlierOffers } from '../sale/pricing.ts';
import { isDepositCart } from '../sale/sale.ts';
import { useCanSell, useNothingToActOn, useTill, useTillState } from '../tillContext.ts';
import './cart.css';

/** What the carts of all layouts have in common. */

export function KeyHint({ children }: { children: string }) {
  return (
    <kbd className="keycap" aria-hidden>
      {children}
    </kbd>
  );
}

/** What a customer owes or has as credit. It stands first: a long line is cut off at its end, and $240 would read as $24. */
export function accountText(balance = 0): string | false {
  const { t } = currentT();
  const amount = money(Math.abs(balance));
  return balance !== 0 && (balance > 0 ? t('pos.cart.owes', { amount }) : t('pos.cart.credit', { amount }));
}

export function CustomerButton({ name, details }: { name: string; details?: string }) {
  const till = useTill();
  return (
    <button
      type="button"
      className="cart-customer"
      aria-keyshortcuts="F2"
      {...pressCue}
      onClick={() => openSheet(till, { kind: 'customer' })}
    >
      <Icon icon={UserRound} size={20} />
      <span>
        <strong>{name}</strong>
        {details && <small>{details}</small>}
      </span>
      <KeyHint>F2</KeyHint>
    </button>
  );
}

export function OrderTypes() {
  const translator = useT();
  const till = useTill();
  const types = useApp((app) => app.profile?.pos.orderTypes);
  const chosen = useTillState(({ sale }) => sale.orderType);
  if (!types?.length) return null;
  return (
    <div className="cart-buttons order-types">
      {types.map((orderType) => (
        <Button
          key={orderType}
          variant="quiet"
          aria-pressed={orderType === chosen}
          onClick={() => changeSale(till, (sale) => ({ ...sale, orderType }))}
        >
          {orderTypeLabel(translator, orderType)}
        </Button>
      ))}
    </div>
  );
}

export function TotalRow({
  label,
  strong,
  children,
}: {
  label: string;
  strong?: boolean;
  children: ReactNode;
}) {
  return (
    <div className={classes(strong && 'strong')}>
      <dt>{label}</dt>
      <dd className="num">{children}</dd>
    </div>
  );
}

/** The discount that was agreed on the work in the cart. */
export function AgreedDiscount() {
  const { t } = useT();
  const agreed = useTillState(({ priced }) => priced.agreed);
  return agreed > 0 && <TotalRow label={t('pos.work.agreed_discount')}>{money(-agreed)}</TotalRow>;
}

export function PointsSpent() {
  const { t } = useT();
  const discount = useTillState(({ priced }) => priced.pointsDiscount);
  return discount > 0 && <TotalRow label={t('sales.list.detail.points')}>{money(-discount)}</TotalRow>;
}

/** One for each rate. `added` names a tax that comes on top of the subtotal. */
export function TaxRows({ added }: { added: 'pos.cart.vat' | 'pos.layouts.totals.vat' }) {
  const { t } = useT();
  const { taxes, subtotal } = useTillState(({ priced }) => priced);
  const label = subtotal.taxIncluded ? 'printing.receipt.includes_tax_rate' : added;
  return taxes.map(({ rate, amount }) => (
    <TotalRow key={rate} label={t(label, { rate: number(rate) })}>
      {money(amount)}
    </TotalRow>
  ));
}

/** What the customer has paid on the work and on the lay-by in the cart, and on this sale so far. */
export function PaidEarlier() {
  const { t } = useT();
  const deposits = useTillState(({ priced }) => priced.deposits);
  const layby = useTillState(({ sale }) => sale.held?.paid ?? 0);
  const inPart = useTillState(paidInPart);
  return (
    <>
      {deposits > 0 && <TotalRow label={t('pos.work.deposits_paid')}>{money(-deposits)}</TotalRow>}
      {layby > 0 && <TotalRow label={t('pos.till.confirm_payment.paid_earlier')}>{money(-layby)}</TotalRow>}
      {inPart > 0 && <TotalRow label={t('sales.list.detail.paid_so_far')}>{money(-inPart)}</TotalRow>}
    </>
  );
}

/** Whom the line counts for, if not for whoever takes the money. */
export function useServedBy({ staff_user_id }: SaleLine): string | undefined {
  return useApp((app) => app.users?.find(({ id }) => id === staff_user_id)?.full_name);
}

/** The name of the promotion that gives a line its discount. */
export function usePromotionName({ promotion_id }: SaleLine): string | undefined {
  return useTillState(
    ({ rules, sale }) =>
      [...rules.promotions, ...earlierOffers(sale)].find(({ id }) => id === promotion_id)?.name,
  );
}

/** Null where the sum of the discounts holds others as well. */
export function useOrderDiscountLabel(): string | null {
  const { t } = useT();
  const discount = useTillState(({ sale }) => sale.orderDiscount);
  const isAll = useTillState(({ priced }) => priced.ownDiscount === priced.orderDiscount);
  if (!discount || !isAll) return null;
  if (discount.mode === 'amount') return t('pos.till.discount.order');
  return t('pos.till.discount.order_percent', { percent: number(discount.value, 2) });
}

export function useCanDiscount(): boolean {
  const allowed = useApp((app) => app.can('sale.discount'));
  return useTillState(({ sale }) => !isDepositCart(sale)) && allowed;
}

/** On work, which has no discount of its own, coupons are offered while the shop has any. */
export function useTakesCoupons(): boolean {
  return useTillState(
    ({ sale, rules }) => !isDepositCart(sale) && rules.promotions.some(({ kind }) => kind === 'coupon'),
  );
}

/** Stays until the payment has an answer: the next customer's goods must not go into a cart that may be paid. */
export function MaybeSold() {
  const unanswered = useTillState(({ sale }) => sale.unanswered);
  if (!unanswered) return null;
  const [title, message] = maybeSoldText();
  return (
    <Notice tone="bad">
      <strong>{title}</strong>
      <div>{message}</div>
    </Notice>
  );
}

type PayButtonProps = { pay: string; openRegister: string; askSupervisor: string };

/** Always shows what is to pay, and the next step towards taking it. */
export function PayButton(labels: PayButtonProps) {
  const { t } = useT();
  const till = useTill();
  const canSell = useCanSell();
  const mayOpen = useApp((app) => app.can('cash.shift'));
  const idle = useNothingToActOn();
  const busy = useTillState((state) => state.busy);
  const due = useTillState(stillDue);
  const deposit = useTillState(({ sale }) => isDepositCart(sale));
  const payLabel = deposit ? t('pos.work.take_deposit') : labels.pay;
  return (
    <Button
      variant="primary"
      className="cart-pay"
      aria-keyshortcuts="F8"
      disabled={canSell ? idle : busy || !mayOpen}
      onClick={() => (canSell ? openPay(till) : openRegister(till, 'open'))}
    >
      <span>{canSell ? payLabel : mayOpen ? labels.openRegister : labels.askSupervisor}</span>
      {canSell && <KeyHint>F8</KeyHint>}
      <strong className="num">{money(due)}</strong>
    </Button>
  );
}
