/*
 * Connects the sheets about an item or a cart line to the till. The first group deals with an item
 * on its way into the cart: variant, serials or modifiers are merged into the item, which goes
 * back through `addChosen`. The others change a line that is already there, found by its key or as
 * the selected one. Simple edits go through `changeSale`, while quantity, variant and modifier
 * choices have actions of their own. The sheets hold no sale data themselves, so they redraw as
 * the sale changes.
 */
import { useState } from 'react';
import { goodsName } from '../../../../shared/catalogue/goods.ts';
import type { ModifierGroup } from '../../../../shared/catalogue/modifiers.ts';
import { wordKey } from '../../../../shared/i18n/wordKey.ts';
import { numberedGoods } from '../../../../shared/inventory/serials.ts';
import { allowsFractionalQuantity } from '../../../../shared/quantity.ts';
import { linesGross } from '../../../../shared/sales/cart.ts';
import { useApp } from '../../../core/app.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { ModifierSheet } from '../../../features/modifiers/index.ts';
import {
  addChosen,
  giveDiscount,
  removeLine,
  setLineChoice,
  setLineQuantity,
  setLineVariant,
} from '../actions/cart.ts';
import { openPay } from '../actions/checkout.ts';
import { setCoupon } from '../actions/prices.ts';
import { changeSale, openSheet } from '../actions/till.ts';
import { workLabel } from '../actions/work.ts';
import { useCanDiscount, useTakesCoupons } from '../cart/parts.tsx';
import { type Item, nameAndPrice } from '../sale/lines.ts';
import {
  billOf,
  knownAs,
  removeDiscount,
  serialsInCart,
  setLineNote,
  setLinePrice,
  setLineSerials,
  setLineStaff,
} from '../sale/sale.ts';
import {
  DiscountSheet,
  LineSheet,
  NoteSheet,
  OptionsSheet,
  PriceSheet,
  QuantitySheet,
  SerialSheet,
} from '../sheets/index.ts';
import { mayOversell, useTill, useTillState } from '../tillContext.ts';

/** The sheets about one item or one line. */

type Closes = { onClose: () => void };

/**
 * The chosen variant joins what is already known of the item, and `addChosen` gets the whole
 * again. Whatever else has to be asked is not decided here.
 */
export function Variants({ item, onClose }: Closes & { item: Item }) {
  const till = useTill();
  const { data, loading } = useQuery('products.options', { product_id: item.product.id, for_sale: true });
  return (
    <OptionsSheet
      options={data}
      loading={loading}
      allowNegativeStock={useApp(mayOversell)}
      onChoose={(variant) => addChosen(till, { ...item, variant })}
      onClose={onClose}
    />
  );
}

/**
 * Serials already in the cart are passed as taken, so that one unit is not sold twice in the same
 * sale.
 */
export function Serials({ item, onClose }: Closes & { item: Item }) {
  const till = useTill();
  const sale = useTillState((state) => state.sale);
  return (
    <SerialSheet
      product={{ id: item.product.id, name: goodsName(item.product, item.variant) }}
      variantId={item.variant?.id}
      taken={serialsInCart(sale)}
      sentFor={knownAs(sale)}
      onChoose={(serials) => addChosen(till, { ...item, serials })}
      onClose={onClose}
    />
  );
}

/** The units of a line that came without them, for a set one product after the other. Then the payment goes on. */
export function LineSerials({ lineKey, onClose }: Closes & { lineKey: string }) {
  const till = useTill();
  const sale = useTillState((state) => state.sale);
  // One list of serials per product already answered. Its length is also the position of the
  // product to ask for next.
  const [answers, setAnswers] = useState<string[][]>([]);
  const line = sale.lines.find(({ key }) => key === lineKey);
  const numbered = line ? numberedGoods(line, line) : [];
  // Undefined once there is nothing to ask for, or when the line has gone; either way nothing is
  // drawn.
  const asked = numbered[answers.length];
  if (!line || !asked) return null;
  // The line's own serials are left out of the taken ones, or units it already holds could not be
  // given again.
  const own = line.serials ?? [];
  return (
    <SerialSheet
      key={answers.length}
      product={{ id: asked.product_id, name: asked.name }}
      variantId={asked.variant_id}
      taken={serialsInCart(sale).filter((serial) => !own.includes(serial))}
      sentFor={knownAs(sale)}
      wanted={asked.quantity}
      onChoose={(serials) => {
        // For a set of two numbered products, the first answer makes one list of two and is
        // stored, which brings up a fresh sheet for the second product. The second answer
        // completes the lists, and they are flattened into one for the line. Nothing reaches the
        // sale before that, so closing halfway leaves the line as it was.
        const given = [...answers, serials];
        if (given.length < numbered.length) return setAnswers(given);
        // The serials must be on the line before the payment is opened again. The sheet is also
        // closed first, since closing after `openPay` could take away what that had just opened.
        changeSale(till, (now) => setLineSerials(now, lineKey, given.flat()));
        onClose();
        void openPay(till);
      }}
      onClose={onClose}
    />
  );
}

/**
 * Undefined while there is no profile, and so no presets are offered.
 */
function useNotePresets(): string[] | undefined {
  const { tk } = useT();
  const phrases = useApp((app) => app.profile?.pos.notePresets);
  return phrases?.map((phrase) => tk(`business.note_preset.${wordKey(phrase)}`, undefined, phrase));
}

/**
 * The sheet starts from the quantity the item came with: three of a product open it at 3. Name and
 * price are those of the chosen variant where there is one.
 */
export function ItemModifiers({ item, groups, onClose }: Closes & { item: Item; groups: ModifierGroup[] }) {
  const till = useTill();
  const { name, unit_price } = nameAndPrice(item.product, item.variant);
  return (
    <ModifierSheet
      productName={name}
      unitPrice={unit_price}
      groups={groups}
      initial={{ quantity: item.quantity }}
      allowDecimal={allowsFractionalQuantity(item.product)}
      notePresets={useNotePresets()}
      onConfirm={(choice) => addChosen(till, { ...item, choice })}
      onClose={onClose}
    />
  );
}

/** The selected line as it is priced, with its total. */
function usePricedLine() {
  const sale = useTillState((state) => state.sale);
  const { lines, totals } = useTillState((state) => state.priced);
  // The priced lines and their totals are matched by position, so the index found in one is used
  // in the other. Without a selected line the index is -1, which gives an undefined line and a
  // total of 0.
  const index = lines.findIndex(({ key }) => key === sale.selected);
  return { sale, line: lines[index], total: totals.lines[index]?.line_total ?? 0 };
}

/** Others than whoever takes the money may have served the customer. */
function useServingStaff() {
  const people = useApp((app) => app.users) ?? [];
  const cashier = useApp((app) => app.session);
  const hasBookings = useApp((app) => app.moduleOn('appointments'));
  // Without the appointments module, or with nobody signed in, there is no choice to offer.
  if (!hasBookings || !cashier) return undefined;
  const others = people.filter(({ id }) => id !== cashier.id);
  // Null stands for the cashier, who therefore comes first and is left out of the others, or the
  // same person would be listed twice.
  return [
    { value: null, label: cashier.full_name },
    ...others.map(({ id, full_name }) => ({ value: id, label: full_name })),
  ];
}

type SelectedLineProps = Closes & {
  kind: 'line' | 'qty' | 'price' | 'note' | 'lineModifiers';
  groupsFor: (productId: number) => ModifierGroup[];
};

/**
 * Draws one of five sheets for the selected line. All hooks run before the check for a missing
 * line, since their number must not change between drawings.
 */
export function SelectedLine({ kind, groupsFor, onClose }: SelectedLineProps) {
  const { t } = useT();
  const till = useTill();
  const { sale, line, total } = usePricedLine();
  const allowNegativeStock = useApp(mayOversell);
  const presets = useNotePresets();
  const staff = useServingStaff();
  const takesCoupons = useTakesCoupons();
  // The line can vanish while its sheet is open, for instance when it is removed.
  if (!line) return null;
  const { key, name } = line;
  const groups = groupsFor(line.product_id);
  const bill = billOf(sale, line);
  // Wraps an action so that the sheet closes once the answer has been handed on. Actions left
  // unwrapped, such as quantity, variant and staff on the line sheet, keep it open for further
  // changes.
  const closing =
    <Answer,>(take: (answer: Answer) => void) =>
    (answer: Answer) => {
      take(answer);
      onClose();
    };

  switch (kind) {
    case 'qty':
      return (
        <QuantitySheet
          lineName={name}
          line={line}
          onSet={closing((quantity) => setLineQuantity(till, key, quantity))}
          onClose={onClose}
        />
      );
    // The new price is applied to `now`, the sale at that moment, and not to the one this drawing
    // saw. Notes and staff are set in the same way.
    case 'price':
      return (
        <PriceSheet
          // Of two goods without a price, the second one asks as soon as the first has its own.
          key={key}
          lineName={name}
          price={line.unit_price}
          onSet={closing((price) => changeSale(till, (now) => setLinePrice(now, key, price)))}
          onClose={onClose}
        />
      );
    case 'note':
      return (
        <NoteSheet
          lineName={name}
          initial={line.note}
          presets={presets}
          onSave={closing((note) => changeSale(till, (now) => setLineNote(now, key, note)))}
          onClose={onClose}
        />
      );
    // Unlike for a new item, the sheet opens with the modifiers, quantity and note the line
    // already has, and saving replaces that choice on the same line.
    case 'lineModifiers':
      return (
        <ModifierSheet
          productName={name}
          unitPrice={line.unit_price}
          groups={groups}
          initial={{ modifiers: line.modifiers ?? [], quantity: line.quantity, note: line.note }}
          allowDecimal={allowsFractionalQuantity(line)}
          confirmLabel={t('common.actions.save')}
          notePresets={presets}
          onConfirm={closing((choice) => setLineChoice(till, key, choice))}
          onClose={onClose}
        />
      );
    // Note, modifiers, price and discount open another sheet in place of this one. A missing
    // handler means the line has no such choice: modifiers need at least one group, and a price
    // needs an open-price line.
    case 'line':
      return (
        <LineSheet
          line={line}
          lineTotal={total}
          allowNegativeStock={allowNegativeStock}
          // Anybody may give one; checkout asks a supervisor where the right is missing.
          canDiscount
          work={bill && workLabel(bill, sale.customer)}
          coupon={sale.couponCode}
          onCoupon={takesCoupons ? (code) => setCoupon(till, code) : undefined}
          onQuantity={(quantity) => setLineQuantity(till, key, quantity)}
          onVariant={(variant) => setLineVariant(till, key, variant)}
          staff={staff}
          onStaff={(userId) => changeSale(till, (now) => setLineStaff(now, key, userId))}
          onNote={() => openSheet(till, { kind: 'note' })}
          onModifiers={groups.length > 0 ? () => openSheet(till, { kind: 'lineModifiers' }) : undefined}
          onPrice={line.open_price ? () => openSheet(till, { kind: 'price' }) : undefined}
          onDiscount={() => openSheet(till, { kind: 'discount', target: 'line' })}
          onRemove={closing<void>(() => removeLine(till, key))}
          onClose={onClose}
        />
      );
  }
}

/**
 * Serves both targets. Switching between line and order opens the sheet again with the other
 * target, and the figures for both are passed each time.
 */
export function Discount({ target, onClose }: Closes & { target: 'line' | 'order' }) {
  const till = useTill();
  const { sale, line } = usePricedLine();
  // Without this right the whole order can't be targeted and the approval threshold drops from 100
  // to 0. A line can still be targeted, unless it has a `source`.
  const allowed = useCanDiscount();
  const coupons = useApp((app) => app.moduleOn('promotions'));
  return (
    <DiscountSheet
      target={target}
      onTarget={(next) => openSheet(till, { kind: 'discount', target: next })}
      lineName={line?.name}
      lineBase={line ? linesGross([line]) : 0}
      linePromotion={(line?.promotion_id && line.discount_amount) || 0}
      orderBase={useTillState(({ priced }) => priced.orderBase)}
      orderOff={useTillState(({ priced }) => priced.orderOff)}
      canTargetLine={line !== undefined && !line.source}
      canTargetOrder={allowed}
      approvalThreshold={allowed ? 100 : 0}
      coupon={sale.couponCode}
      onCoupon={coupons ? (code) => setCoupon(till, code) : undefined}
      onApply={(...discount) => {
        // The sheet stays open when `giveDiscount` reports no success, so the entry isn't lost.
        if (giveDiscount(till, ...discount)) onClose();
      }}
      onRemove={(from) => {
        // Removing names the target it is taken from, which need not be the one the sheet was
        // opened for.
        changeSale(till, (now) => removeDiscount(now, from));
        onClose();
      }}
      onClose={onClose}
    />
  );
}
