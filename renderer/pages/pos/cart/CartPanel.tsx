/*
 * Draws the classic cart from top to bottom: the customer, the scrolling lines, tools for the
 * selected line, totals and the buttons that hold, discount or pay. The sections pass nothing
 * about the sale to one another: they read it from the till's state and hand the till to an action
 * when pressed. A press on a row therefore only has to set the selection, and the tools below
 * follow because they look up the selected line in the same state.
 */
import { Ban, Hash, Minus, Percent, Plus, StickyNote, Trash2 } from 'lucide-react';
import { memo } from 'react';
import { useShallow } from 'zustand/shallow';

import { describeModifiers } from '../../../../shared/catalogue/modifiers.ts';
import { useApp } from '../../../core/app.ts';
import { dotted, money, number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { lineName } from '../../../core/lineName.ts';
import { Button, type IconType, pressCue, Tag } from '../../../kit/index.ts';
import { openOrderDiscount, removeLine, selectLine, stepQuantity, voidSale } from '../actions/cart.ts';
import { payNow } from '../actions/checkout.ts';
import { holdSale } from '../actions/held.ts';
import { openSheet } from '../actions/till.ts';
import { itemCount, selectedLine } from '../sale/sale.ts';
import { useCanSell, useNothingToActOn, useTill, useTillState } from '../tillContext.ts';
import { useCustomerWord } from '../words.ts';
import { CartLines, type LineRowProps } from './CartLines.tsx';
import {
  AgreedDiscount,
  accountText,
  CustomerButton,
  KeyHint,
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
} from './parts.tsx';

/** The cart of the classic layout. */
export function CartPanel() {
  const { t } = useT();
  return (
    <section className="till-cart" aria-label={t('pos.cart.title')} data-on-surface>
      <Head />
      <MaybeSold />
      <OrderTypes />
      <CartLines Row={LineRow} emptyTitle={t('pos.cart.empty_title')} emptyHint={t('pos.cart.empty_hint')} />
      <LineTools />
      <Totals />
      <SaleButtons />
      <PayButton
        pay={t('pos.cart.pay')}
        openRegister={t('pos.cart.open_register')}
        askSupervisor={t('pos.cart.ask_supervisor')}
      />
    </section>
  );
}

function Head() {
  const translator = useT();
  const { t } = translator;
  const till = useTill();
  const saleT = useApp((app) => app.saleT);
  const loyalty = useApp((app) => app.moduleOn('loyalty'));
  const customer = useTillState(({ sale }) => sale.customer);
  const word = { customer: useCustomerWord() };
  // With loyalty on, a customer who has no points figure is shown with 0 points; with it off, the
  // points go to dotted as false.
  const details = customer
    ? dotted(
        accountText(customer.account_balance),
        customer.group_name,
        customer.phone,
        loyalty && t('pos.cart.points', { points: customer.loyalty_points ?? 0 }),
      )
    : t(loyalty ? 'pos.cart.add_customer' : 'pos.cart.add_customer_plain', word);
  return (
    <div className="cart-head">
      <CustomerButton name={customer?.name ?? t('pos.cart.walk_in', word)} details={details} />
      <Button
        variant="subtle"
        className="cart-tool bad"
        icon={Ban}
        title={t('pos.cart.void_sale_title')}
        disabled={useNothingToActOn()}
        onClick={() => voidSale(till)}
      >
        {saleT(translator, 'pos.cart.void_sale')}
      </Button>
    </div>
  );
}

/**
 * Declared once at module level because CartLines compares Row by identity: a component made
 * inside CartPanel would be a new type on each render, and React would rebuild the rows. memo
 * compares props shallowly, so a changed line must arrive as a new object; one altered in place
 * would keep its old words on the screen.
 */
const LineRow = memo(function LineRow({ line, total, was, selected, work }: LineRowProps) {
  const { t } = useT();
  const till = useTill();
  const {
    modifiers,
    serials,
    discount_reason: reason,
    discount_percent: percent,
    is_comp,
    tax_rate,
    note,
  } = line;
  const promotion = usePromotionName(line);
  const servedBy = useServedBy(line);
  // Being given away wins over a percentage: with is_comp set, a percent of 100 isn't shown, only
  // the given-away text.
  const price = dotted(
    t('pos.cart.each', { price: money(line.unit_price) }),
    is_comp ? t('pos.cart.given_away') : percent && `−${number(percent, 2)}%`,
    tax_rate && t('pos.cart.tax_rate', { rate: number(tax_rate) }),
  );

  // The sheet is opened by its kind alone, with no line key, so this line has to be the selected
  // one before it opens.
  function open() {
    selectLine(till, line.key);
    openSheet(till, { kind: 'line' });
  }

  // CartLines finds the row to scroll to by the cart-line class together with data-selected. React
  // would write false out as an attribute, which that query matches too, so undefined is used to
  // leave it off.
  return (
    <li className="cart-line" data-selected={selected || undefined}>
      <button type="button" className="cart-line-main" aria-pressed={selected} {...pressCue} onClick={open}>
        <span className="cart-quantity num">{number(line.quantity)}</span>
        <span className="cart-words">
          <strong>{lineName(line)}</strong>
          {work && <Tag tone="info">{work}</Tag>}
          <small>{price}</small>
          {modifiers?.length ? <small>+ {describeModifiers(modifiers, money)}</small> : null}
          {promotion && <small>{promotion}</small>}
          {servedBy && <small>{servedBy}</small>}
          {reason && (
            <small className="warn">
              {t(is_comp ? 'pos.cart.reason_given_away' : 'pos.cart.reason_discount', { reason })}
            </small>
          )}
          {serials?.length ? <small>{t('pos.cart.serials', { serials: serials.join(', ') })}</small> : null}
          {note && <small>{t('pos.cart.note', { note })}</small>}
        </span>
        <span className="cart-amount num">
          {money(total)}
          {was !== null && <s>{money(was)}</s>}
        </span>
      </button>
    </li>
  );
});

function LineTools() {
  const { t } = useT();
  const till = useTill();
  const canDiscount = useCanDiscount();
  // The selector builds a new object each time it runs, which by identity would count as a change.
  // useShallow compares the three flags instead, so stepping a quantity from 3 to 4 doesn't draw
  // the tools again.
  const { none, locked, single } = useTillState(
    useShallow(({ sale }) => {
      const line = selectedLine(sale);
      // A step down is offered only above 1: a quantity of 2 gives single as false, 1 or 0.5 gives
      // true, and so does no line, which counts as 0.
      return { none: !line, locked: Boolean(line?.source), single: (line?.quantity ?? 0) <= 1 };
    }),
  );

  // The name picks the translation keys and the special cases. A missing discount right changes
  // just the title, and the button still opens its sheet. A line with a source disables the
  // button, and its title outranks the others.
  function tool(name: 'less' | 'more' | 'qty' | 'discount' | 'note', icon: IconType, onClick: () => void) {
    const denied = name === 'discount' && !canDiscount;
    const title = t(denied ? 'pos.cart.tool.discount_denied' : `pos.cart.tool.${name}_title`);
    return (
      <Button
        variant="quiet"
        className="cart-tool"
        icon={icon}
        title={locked ? t('pos.work.line_locked') : title}
        disabled={none || locked || (name === 'less' && single)}
        onClick={onClick}
      >
        {t(`pos.cart.tool.${name}`)}
      </Button>
    );
  }

  // The void button isn't made by tool because it stays usable on a line with a source. It reads
  // the selected key at the moment of the press, so LineTools needn't subscribe to it.
  return (
    <div className="cart-buttons tools">
      {tool('less', Minus, () => stepQuantity(till, -1))}
      {tool('more', Plus, () => stepQuantity(till, 1))}
      {tool('qty', Hash, () => openSheet(till, { kind: 'qty' }))}
      {tool('discount', Percent, () => openSheet(till, { kind: 'discount', target: 'line' }))}
      {tool('note', StickyNote, () => openSheet(till, { kind: 'note' }))}
      <Button
        variant="quiet"
        className="cart-tool bad"
        icon={Trash2}
        title={t('pos.cart.tool.void_title')}
        disabled={none}
        onClick={() => removeLine(till, till.getState().sale.selected ?? '')}
      >
        {t('pos.cart.tool.void')}
      </Button>
    </div>
  );
}

function Totals() {
  const { t } = useT();
  const { subtotal, ownDiscount } = useTillState((state) => state.priced);
  const count = useTillState(({ sale }) => itemCount(sale));
  const discountLabel = useOrderDiscountLabel() ?? t('pos.cart.line_discounts');
  // ownDiscount is a positive amount negated for display, so 5 is shown as minus 5. At 0 the row
  // is left out.
  return (
    <dl className="cart-totals">
      <TotalRow label={t('pos.cart.subtotal', { count, qty: number(count) })}>
        {money(subtotal.subtotal)}
      </TotalRow>
      {ownDiscount > 0 && <TotalRow label={discountLabel}>{money(-ownDiscount)}</TotalRow>}
      <AgreedDiscount />
      <PointsSpent />
      <TaxRows added="pos.cart.vat" />
      <PaidEarlier />
    </dl>
  );
}

/**
 * Unlike the line tool, the order discount is disabled without the discount right, and exact cash
 * also needs useCanSell to agree. payNow gets no amount here, whereas the quick cash keys of the
 * keypad pass the one on their face.
 */
function SaleButtons() {
  const { t } = useT();
  const till = useTill();
  const idle = useNothingToActOn();
  const canDiscount = useCanDiscount();
  const canSell = useCanSell();
  return (
    <div className="cart-buttons">
      <Button disabled={idle} onClick={() => holdSale(till)}>
        {t('pos.cart.hold')} <KeyHint>F4</KeyHint>
      </Button>
      <Button disabled={idle || !canDiscount} onClick={() => openOrderDiscount(till)}>
        {t('pos.cart.discount')} <KeyHint>F6</KeyHint>
      </Button>
      <Button disabled={idle || !canSell} onClick={() => payNow(till, 'cash')}>
        {t('pos.cart.exact_cash')} <KeyHint>F9</KeyHint>
      </Button>
    </div>
  );
}
