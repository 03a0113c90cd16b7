/*
 * Shows one cart line and lets the cashier change it. A line that pays for trade work gets a
 * locked view with little more than removal; the others get the quantity pad, the tools and the
 * product's variations. The only state kept here is the text typed on the pad: the line itself
 * comes in through props, and each change goes out through a callback. A new quantity therefore
 * shows once the caller passes the changed line back.
 */
import { Banknote, Minus, Percent, Plus, SlidersHorizontal, StickyNote, Trash2 } from 'lucide-react';
import { useState } from 'react';
import type { ProductVariant } from '../../../../main/services/catalogue/records.ts';
import { describeModifiers } from '../../../../shared/catalogue/modifiers.ts';
import { allowsFractionalQuantity } from '../../../../shared/quantity.ts';
import type { CartLine } from '../../../../shared/sales/cart.ts';
import { money, number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import {
  Button,
  ChoiceTile,
  ChoiceTiles,
  Drawer,
  IconButton,
  NumberPad,
  SelectField,
} from '../../../kit/index.ts';
import { CouponEntry, type DiscountSheetProps } from './DiscountSheet.tsx';
import { padKeepsKeys } from './parts.tsx';
import { isSellable, padNumber, problemOf, stepQuantity } from './quantities.ts';

export type LineSheetProps = {
  line: CartLine;
  /**
   * Worked out by the caller and shown as it comes, not multiplied here from price and quantity.
   */
  lineTotal: number;
  allowNegativeStock: boolean;
  /**
   * When false the discount button stays in place but is disabled.
   */
  canDiscount: boolean;
  /** The label of the trade work that the line pays for. Such a line can only be removed. */
  work?: string | null;
  onQuantity: (quantity: number) => void;
  onVariant: (variant: ProductVariant) => void;
  onNote: () => void;
  /** Only for a line whose product has modifier groups. */
  onModifiers?: () => void;
  /** Only for a product whose price the till may change. */
  onPrice?: () => void;
  /** Who can earn the commission, where stylists serve and others take the money. */
  staff?: readonly { value: number | null; label: string }[];
  onStaff: (userId: number | null) => void;
  onDiscount: () => void;
  onRemove: () => void;
  onClose: () => void;
} & Pick<DiscountSheetProps, 'coupon' | 'onCoupon'>;

/** Everything that can be changed about one cart line. The till applies its own rules to each change. */
export function LineSheet(props: LineSheetProps) {
  const { work, line } = props;
  // An empty work label counts as none. The key gives each line its own component, so digits typed
  // for one line can't carry over to the next when the sheet switches lines.
  return work ? <WorkLine {...props} work={work} /> : <EditableLine key={line.key} {...props} />;
}

/**
 * Holds the typed text apart from the line's quantity. Nothing reaches the cart until the set
 * button, Enter on the pad, Done or one of the step buttons sends it.
 */
function EditableLine(props: LineSheetProps) {
  const { line, staff, onQuantity, onModifiers, onPrice, onClose } = props;
  const { t } = useT();
  const [text, setText] = useState('');
  const fractions = allowsFractionalQuantity(line);
  const typed = padNumber(text);
  const acceptable = isSellable(typed, fractions);
  // Typed digits win over the line's quantity, and the step buttons start from what is shown. On a
  // line of 3 with 12 typed, plus steps from 12 and not from 3. Minus is off at 1 or below, so a
  // line is taken out with the remove button.
  const shown = text ? typed : line.quantity;
  // Null means that no stock limit applies: negative stock is allowed, the line isn't tracked, or
  // its stock isn't known. Otherwise it is shown in the description and stops the plus button, so
  // with 5 available plus goes off at 5. A typed quantity isn't compared with it here.
  const ceiling = props.allowNegativeStock || !line.track_stock ? null : (line.available ?? null);

  function send(quantity: number) {
    // Clearing the text lets the display fall back to the line's quantity. If it stayed, the old
    // digits would go on hiding the quantity that the caller passes back.
    setText('');
    onQuantity(quantity);
  }
  // Does nothing while the typed number isn't acceptable, so the pad's Enter and Done can call it
  // without a check of their own.
  const set = () => acceptable && send(typed);

  // The label of the set button doubles as the explanation when it is disabled. The order matters:
  // once acceptable numbers and those of zero or less are dealt with, what remains is a positive
  // number that was refused, and the whole-units wording is for that case.
  function setLabel(): string {
    if (acceptable) return t('pos.line.set', { qty: number(typed) });
    if (typed <= 0) return problemOf(t, text) ?? t('pos.line.type_quantity');
    const unit = line.unit_abbreviation;
    return unit ? t('pos.line.whole_unit_only', { unit }) : t('pos.line.whole_units_only');
  }

  // Both figures belong to the line as it stands in the cart and don't follow the digits being
  // typed.
  const prices = { price: money(line.unit_price), total: money(props.lineTotal) };
  return (
    <Drawer
      touch
      title={line.name}
      description={
        ceiling === null
          ? t('pos.line.summary', prices)
          : t('pos.line.summary_stock', { ...prices, stock: number(ceiling) })
      }
      onClose={onClose}
      footer={
        <>
          <Button
            type="button"
            className="sheet-main-action"
            onClick={() => {
              // Done also applies a quantity that was typed but not yet set, and it must do so
              // before closing, because the text is lost with the sheet. An unacceptable number is
              // dropped and the sheet closes all the same.
              set();
              onClose();
            }}
          >
            {t('common.actions.done')}
          </Button>
          <Button
            type="button"
            variant="primary"
            className="sheet-main-action"
            disabled={!acceptable}
            onClick={set}
          >
            {setLabel()}
          </Button>
        </>
      }
    >
      <div className="sheet-stack" {...padKeepsKeys}>
        <div className="line-sheet">
          <div className="line-sheet-quantity">
            <IconButton
              variant="ghost"
              size="lg"
              icon={Minus}
              label={t('pos.line.one_fewer')}
              disabled={shown <= 1}
              onClick={() => send(stepQuantity(shown, -1, fractions))}
            />
            <output className="num" aria-live="polite" aria-label={t('pos.edit.quantity.label')}>
              {number(shown)}
            </output>
            <IconButton
              variant="ghost"
              size="lg"
              icon={Plus}
              label={t('pos.line.one_more')}
              disabled={ceiling !== null && shown >= ceiling}
              onClick={() => send(stepQuantity(shown, 1, fractions))}
            />
          </div>
          <NumberPad size={54} value={text} onChange={setText} allowDecimal={fractions} onEnter={set} />
          <div className="line-sheet-tools">
            <Button type="button" icon={StickyNote} onClick={props.onNote}>
              {t('pos.line.note')}
            </Button>
            <Button type="button" icon={Percent} disabled={!props.canDiscount} onClick={props.onDiscount}>
              {t('pos.line.discount')}
            </Button>
            <Button type="button" icon={Trash2} className="warn" onClick={props.onRemove}>
              {t('common.actions.remove')}
            </Button>
          </div>
        </div>
        {staff && (
          <SelectField
            label={t('pos.line.counts_for')}
            value={line.staff_user_id ?? null}
            onChange={props.onStaff}
            options={staff}
          />
        )}
        {onPrice && (
          <Button type="button" icon={Banknote} onClick={onPrice}>
            {t('sales.list.col_price')}
          </Button>
        )}
        {onModifiers && (
          <Button type="button" icon={SlidersHorizontal} onClick={onModifiers}>
            {line.modifiers?.length
              ? t('pos.line.choices', { choices: describeModifiers(line.modifiers) })
              : t('pos.line.choose_options')}
          </Button>
        )}
        <Variations {...props} />
      </div>
    </Drawer>
  );
}

/**
 * Offers the product's other variations for this line. The choice is passed on whole, and the
 * caller changes the line.
 */
function Variations({ line, allowNegativeStock, onVariant }: LineSheetProps) {
  const { t } = useT();
  const options = useQuery('products.options', { product_id: line.product_id, for_sale: true }).data;
  // Draws nothing until the options have arrived, nor for a product without variations, so the
  // rest of the sheet is usable meanwhile.
  if (!options || options.variants.length === 0) return null;
  return (
    <section className="sheet-section">
      <h3>{t('pos.line.change_variation')}</h3>
      <ChoiceTiles>
        {options.variants.map((variant) => {
          const current = variant.id === line.variant_id;
          // Stock blocks a tile only when the line is tracked and negative stock isn't allowed; a
          // count of 0 or below is then sold out. The current variation is disabled whatever its
          // stock. A variation with no price of its own, or a price of 0, shows the product's
          // price.
          const soldOut = !allowNegativeStock && line.track_stock && variant.stock_on_hand <= 0;
          return (
            <ChoiceTile
              key={variant.id}
              label={variant.name}
              pressed={current}
              disabled={current || soldOut}
              onClick={() => onVariant(variant)}
            >
              <span className="num">{money(variant.selling_price || options.product.selling_price)}</span>
              {line.track_stock && (
                <small>{t('pos.line.left', { qty: number(variant.stock_on_hand) })}</small>
              )}
            </ChoiceTile>
          );
        })}
      </ChoiceTiles>
    </section>
  );
}

/**
 * The quantity appears here only as text, with no pad, note or discount button. The coupon entry
 * is drawn when the caller passes onCoupon.
 */
function WorkLine(props: LineSheetProps & { work: string }) {
  const { line, lineTotal, work, onCoupon, onRemove, onClose } = props;
  const { t } = useT();
  return (
    <Drawer
      touch
      title={line.name}
      description={t('pos.line.summary', { price: money(line.unit_price), total: money(lineTotal) })}
      onClose={onClose}
      footer={
        <Button type="button" block onClick={onClose}>
          {t('common.actions.done')}
        </Button>
      }
    >
      <div className="sheet-stack">
        <p className="sheet-readout">
          <span>{t('pos.work.line_for')}</span>
          <strong>{work}</strong>
        </p>
        <p>{t('pos.work.line_locked_body', { quantity: number(line.quantity) })}</p>
        {/* A line of goods has it in its discount sheet. */}
        {onCoupon && <CouponEntry coupon={props.coupon} onCoupon={onCoupon} />}
        <Button type="button" icon={Trash2} className="warn" onClick={onRemove}>
          {t('pos.work.remove_work')}
        </Button>
      </div>
    </Drawer>
  );
}
