/*
 * Draws the cart for two layouts from one set of parts. The counter layout has full totals and
 * worded sale buttons; the keypad layout saves room with a one-row total, short buttons and the
 * digit pad. The sale is read from the till's state and changed through actions. A row opens its
 * own actions when it is selected, so there is no separate tool bar, and the slower controls of a
 * row wait for usePainted so that the line itself can appear first.
 */
import { Ban } from 'lucide-react';
import { memo, useState } from 'react';

import { describeModifiers } from '../../../../shared/catalogue/modifiers.ts';
import { useApp } from '../../../core/app.ts';
import { dotted, money, number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { lineName } from '../../../core/lineName.ts';
import { Button, pressCue, QuantityStepper } from '../../../kit/index.ts';
import { openOrderDiscount, removeLine, selectLine, setLineQuantity, voidSale } from '../actions/cart.ts';
import { holdSale } from '../actions/held.ts';
import { openSheet } from '../actions/till.ts';
import { usePainted } from '../frame/afterPaint.ts';
import { hasOwnSerials, type SaleLine } from '../sale/lines.ts';
import { itemCount } from '../sale/sale.ts';
import { useNothingToActOn, useTill, useTillSettings, useTillState } from '../tillContext.ts';
import { useCustomerWord } from '../words.ts';
import { CartLines, type LineRowProps } from './CartLines.tsx';
import { Keypad } from './Keypad.tsx';
import {
  AgreedDiscount,
  accountText,
  CustomerButton,
  MaybeSold,
  OrderTypes,
  PaidEarlier,
  PayButton,
  PointsSpent,
  TaxRows,
  TotalRow,
  useCanDiscount,
  useOrderDiscountLabel,
  usePromotionName,
  useServedBy,
  useTakesCoupons,
} from './parts.tsx';

/** The cart of the counter and keypad layouts. */
export function ModernCart({ variant }: { variant: 'counter' | 'keypad' }) {
  // The variant decides the parts around the list. CartLines hands its rows nothing but
  // LineRowProps, so LineRow reads the layout from the till settings instead.
  const { t } = useT();
  const keypad = variant === 'keypad';
  return (
    <section className="till-cart" aria-label={t('pos.cart.title')} data-on-surface>
      <div className="cart-head">
        <Customer withDetails={!keypad} />
        {keypad && <SaleButtons brief />}
      </div>
      <MaybeSold />
      <OrderTypes />
      <CartLines Row={LineRow} emptyTitle={t('pos.layouts.empty')} />
      {keypad ? <CompactTotals /> : <Totals />}
      {keypad ? (
        <Keypad />
      ) : (
        <div className="cart-buttons">
          <SaleButtons />
        </div>
      )}
      <PayButton
        pay={t('pos.layouts.charge')}
        openRegister={t('pos.layouts.open_register')}
        askSupervisor={t('pos.layouts.ask_supervisor')}
      />
    </section>
  );
}

function Customer({ withDetails }: { withDetails: boolean }) {
  const { t } = useT();
  const loyalty = useApp((app) => app.moduleOn('loyalty'));
  const customer = useTillState(({ sale }) => sale.customer);
  const word = { customer: useCustomerWord() };
  const points = loyalty && t('pos.layouts.customer.points', { points: customer?.loyalty_points ?? 0 });
  const hint = loyalty ? t('pos.layouts.customer.add_hint') : t('pos.layouts.customer.add_hint_plain', word);
  const details = customer
    ? dotted(accountText(customer.account_balance), customer.group_name, customer.phone, points)
    : hint;
  // An empty text keeps the details out of the keypad layout, where the sale buttons share the
  // head with the customer.
  return (
    <CustomerButton
      name={customer?.name ?? t('pos.pay.walk_in', word)}
      details={withDetails ? details : ''}
    />
  );
}

function SaleButtons({ brief = false }) {
  const translator = useT();
  const { t } = translator;
  const till = useTill();
  const idle = useNothingToActOn();
  const canDiscount = useCanDiscount();
  const voidLabel = useApp((app) => app.saleT)(translator, 'pos.layouts.void_sale');
  // In brief form the order discount is left out and voiding shrinks to an icon. Its label then
  // moves to aria-label and title, as the button has no words left to be read out. Spreading false
  // adds no props, so the full form is unaffected.
  return (
    <>
      <Button disabled={idle} aria-keyshortcuts="F4" onClick={() => holdSale(till)}>
        {t('pos.layouts.hold')}
      </Button>
      {!brief && (
        <Button
          disabled={idle || !canDiscount}
          aria-keyshortcuts="F6"
          onClick={() => openOrderDiscount(till)}
        >
          {t('pos.layouts.totals.discount')}
        </Button>
      )}
      <Button
        className="bad"
        {...(brief && { icon: Ban, iconOnly: true, 'aria-label': voidLabel, title: voidLabel })}
        disabled={idle}
        onClick={() => voidSale(till)}
      >
        {!brief && voidLabel}
      </Button>
    </>
  );
}

/**
 * isNew holds what selected was when the row was mounted and doesn't follow it later. If selected
 * itself were passed on to LineQuantity, each change of selection would get past its memo and draw
 * the stepper again.
 */
const LineRow = memo(function LineRow({ line, total, selected, work }: LineRowProps) {
  const { t } = useT();
  const till = useTill();
  const keypad = useTillSettings().till_layout === 'keypad';
  // A line is selected as it is added.
  const [isNew] = useState(selected);
  const name = lineName(line);
  const { key, quantity, modifiers, serials, note, discount_percent: percent } = line;
  const price = { price: money(line.unit_price) };
  const promotion = usePromotionName(line);
  const servedBy = useServedBy(line);
  // The keypad layout names the unit price only when the quantity isn't 1: three at 4.00 show it
  // beside their total, a single one doesn't. The false, 0 or undefined left by a part that
  // doesn't apply is handed to dotted with the rest.
  const details = dotted(
    work,
    keypad ? quantity !== 1 && t('pos.layouts.line.each_short', price) : t('pos.layouts.line.each', price),
    line.is_comp
      ? t('pos.layouts.line.given_away')
      : percent && t('pos.layouts.line.percent_off', { percent: number(percent, 2) }),
    promotion,
    servedBy,
    modifiers?.length && `+ ${describeModifiers(modifiers, money)}`,
    serials?.length && t('pos.layouts.line.serials', { serials: serials.join(', ') }),
    note && t('pos.layouts.line.note', { note }),
  );

  // A second press on a selected row passes null and so closes its actions, unlike the classic
  // row, which opens a sheet. The quantity sits beside this button and not in it, since HTML
  // allows no button within a button. CartLines needs the class and data-selected to scroll the
  // row into sight.
  return (
    <li className="cart-line modern" data-selected={selected || undefined}>
      <div className="cart-line-main">
        <button
          type="button"
          className="cart-words"
          aria-pressed={selected}
          data-no-press-effect
          {...pressCue}
          onClick={() => selectLine(till, selected ? null : key)}
        >
          <strong>{name}</strong>
          {details && <small>{details}</small>}
        </button>
        <LineQuantity line={line} name={name} isNew={isNew} />
        <span className="cart-amount num">{money(total)}</span>
      </div>
      {selected && (
        <div className="cart-line-actions">
          <LineActions line={line} />
        </div>
      )}
    </li>
  );
});

type LineQuantityProps = { line: SaleLine; name: string; isNew: boolean };

/**
 * Apart from the line, which is drawn again whenever it is selected or no longer is. The buttons of a new line follow a frame
 * after it, as its actions do.
 */
const LineQuantity = memo(function LineQuantity({ line, name, isNew }: LineQuantityProps) {
  const { t } = useT();
  const till = useTill();
  // A row that was selected when it mounted starts with its quantity as plain text, and the
  // stepper takes its place once painted turns true.
  const painted = usePainted(isNew);
  const { key, quantity, source } = line;
  // A line with a source gets no stepper at all, so its quantity can't be changed from the row.
  // The check comes after the hooks, which React needs to run in the same order on every render.
  if (source) {
    return (
      <span className="cart-quantity num" title={t('pos.work.line_locked')}>
        {number(quantity)}
      </span>
    );
  }
  if (!painted) return <span className="cart-quantity-new num">{number(quantity, 6)}</span>;
  return (
    <QuantityStepper
      name={name}
      value={quantity}
      labels={{
        fewer: t('pos.layouts.stepper.fewer', { name }),
        more: t('pos.layouts.stepper.more', { name }),
        type: t('pos.layouts.stepper.type', { name }),
      }}
      noMoreBecause={hasOwnSerials(line) ? t('pos.layouts.stepper.serial_hint') : undefined}
      onChange={(wanted) => setLineQuantity(till, key, wanted)}
      onType={() => {
        // Typing goes to a sheet that is opened without a line key, and the stepper is also drawn
        // on rows that aren't selected, so the line is selected first. The key is passed outright
        // here: a toggle would deselect a row that is already open.
        selectLine(till, key);
        openSheet(till, { kind: 'qty' });
      }}
    />
  );
});

/** They follow a frame after the line, which the cashier waits for. Their room is kept free. */
function LineActions({ line }: { line: SaleLine }) {
  // LineRow mounts this only while its line is selected, so the wait for the first paint begins
  // again with each selection. The other hooks stand above the early return, because a hook below
  // it would be skipped on the first render and break React's order of hooks.
  const { t } = useT();
  const till = useTill();
  const hasBookings = useApp((app) => app.moduleOn('appointments'));
  const takesCoupons = useTakesCoupons();
  if (!usePainted()) return null;
  // The sheets are given no line and can rely on the selection, as these buttons exist only on the
  // selected row; removeLine alone gets the key. A line with a source keeps just its removal and,
  // where coupons are taken, the line sheet.
  return (
    <>
      {line.source ? (
        <>
          <small>{t('pos.work.line_locked')}</small>
          {takesCoupons && (
            <Button size="sm" onClick={() => openSheet(till, { kind: 'line' })}>
              {t('pos.edit.discount.use_coupon')}
            </Button>
          )}
        </>
      ) : (
        <>
          {/* Anybody may give one; checkout asks a supervisor where the right is missing. */}
          <Button size="sm" onClick={() => openSheet(till, { kind: 'discount', target: 'line' })}>
            {t('pos.layouts.line.discount')}
          </Button>
          {line.open_price && (
            <Button size="sm" onClick={() => openSheet(till, { kind: 'price' })}>
              {t('sales.list.col_price')}
            </Button>
          )}
          {till.host.hasModifiers(line.product_id) && (
            <Button size="sm" onClick={() => openSheet(till, { kind: 'lineModifiers' })}>
              {t('pos.layouts.line.options')}
            </Button>
          )}
          <Button size="sm" onClick={() => openSheet(till, { kind: 'note' })}>
            {t('pos.layouts.line.add_note')}
          </Button>
          {hasBookings && (
            <Button size="sm" onClick={() => openSheet(till, { kind: 'line' })}>
              {t('pos.line.counts_for')}
            </Button>
          )}
        </>
      )}
      <Button size="sm" className="bad" onClick={() => removeLine(till, line.key)}>
        {t('common.actions.remove')}
      </Button>
    </>
  );
}

function Totals() {
  const { t } = useT();
  const { totals, subtotal, ownDiscount } = useTillState((state) => state.priced);
  const count = useTillState(({ sale }) => itemCount(sale));
  const discountLabel = useOrderDiscountLabel() ?? t('pos.layouts.totals.discount');
  // Tax rows stand where the sum reads correctly. When tax comes on top, 100 and a tax of 20 lead
  // down to a total of 120; when it is included, the total comes first and the tax within it is
  // listed below. The discount row stays at 0 too, with a dash, where the classic cart drops it.
  return (
    <dl className="cart-totals">
      <TotalRow label={t('pos.layouts.totals.subtotal', { count })}>{money(subtotal.subtotal)}</TotalRow>
      <TotalRow label={discountLabel}>{ownDiscount > 0 ? money(-ownDiscount) : '—'}</TotalRow>
      <AgreedDiscount />
      <PointsSpent />
      {!subtotal.taxIncluded && <TaxRows added="pos.layouts.totals.vat" />}
      <TotalRow strong label={t('pos.layouts.totals.total')}>
        {money(totals.total)}
      </TotalRow>
      {subtotal.taxIncluded && <TaxRows added="pos.layouts.totals.vat" />}
      <PaidEarlier />
    </dl>
  );
}

function CompactTotals() {
  const { t } = useT();
  const { discount_total, total } = useTillState(({ priced }) => priced.totals);
  const { subtotal } = useTillState(({ priced }) => priced.subtotal);
  // Both wordings of the label share these figures. The hook inside the literal is fine because it
  // runs unconditionally on each render.
  const figures = { count: useTillState(({ sale }) => itemCount(sale)), subtotal: money(subtotal) };
  // The discount here is discount_total from the totals, not the ownDiscount of the full table.
  // Above 0 it becomes part of the label, so the layout keeps to one row for count, subtotal,
  // discount and total.
  const label =
    discount_total > 0
      ? t('pos.layouts.totals.compact_discount', { ...figures, discount: money(discount_total) })
      : t('pos.layouts.totals.compact', figures);
  return (
    <dl className="cart-totals compact">
      <TotalRow label={label}>{money(total)}</TotalRow>
      <PaidEarlier />
    </dl>
  );
}
