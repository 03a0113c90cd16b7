/*
 * Lists the dishes of one order and lets each be stepped up or down, changed or cancelled. What an
 * action does depends on how far the dish has come: a line that is still `new` is edited or
 * cancelled directly, while a later one is reduced through a dialog, or left alone and joined by
 * another dish. Edits go through `change`, and additional dishes go to `onAdd`, where they may be
 * merged with a line that is alike. Two pieces of state, `choosing` and `cancelling`, hold the
 * line that an open sheet or dialog is about.
 */
import { Trash2 } from 'lucide-react';
import { useState } from 'react';
import type { ChannelInput } from '../../../../main/ipc/schemas/index.ts';
import type { OrderDetail, OrderedDish } from '../../../../main/services/restaurant/records.ts';
import {
  describeModifiers,
  type ModifierGroup,
  parseModifiers,
} from '../../../../shared/catalogue/modifiers.ts';
import { allowsFractionalQuantity, isMeasured, tidyQuantity } from '../../../../shared/quantity.ts';
import { isLiveStatus } from '../../../../shared/restaurant/statuses.ts';
import { lineName, unitWithChoices } from '../../../../shared/restaurant/tableOrder.ts';
import { roundTo } from '../../../../shared/rounding.ts';
import { call } from '../../../core/calls.ts';
import { money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { storedText } from '../../../core/refusals.ts';
import { ModifierSheet } from '../../../features/modifiers/index.ts';
import { OrderStatusBadge } from '../../../features/orderStatus/index.ts';
import { Button, IconButton, QuantityStepper } from '../../../kit/index.ts';
import { CancelDialog } from './CancelDialog.tsx';
import type { NewItem } from './OrderMenu.tsx';
import type { ChangeOrder } from './useOrder.ts';

type Props = {
  order: OrderDetail;
  groupsFor: (productId: number) => ModifierGroup[];
  change: ChangeOrder;
  onAdd: (item: NewItem) => void;
};

export function OrderLines({ order, groupsFor, change, onAdd }: Props) {
  const { t } = useT();
  // The line whose choices are open. Its status decides what confirming does: a `new` line is
  // updated, any other is kept and a further dish is added.
  const [choosing, setChoosing] = useState<OrderedDish | null>(null);
  // Without a quantity the whole line is to be cancelled; with one, only that many of it.
  const [cancelling, setCancelling] = useState<{ line: OrderedDish; quantity?: number } | null>(null);
  const live = isLiveStatus(order.status);
  // For patches that don't depend on the current state of the order. `step` calls `change` itself,
  // because it has to read the latest quantity first.
  const update = (patch: ChannelInput<'restaurant.updateItem'>, failed: string) =>
    change(() => call('restaurant.updateItem', patch), failed);

  const cancel = (item_id: number, some: { quantity?: number; made?: boolean } = {}) =>
    update({ item_id, cancel: true, ...some }, t('restaurant.toast.cancel_failed'));

  /** Of several dishes that the kitchen has got, one can be cancelled. Nobody gives back a part of a fish. */
  const canCancelOne = (line: OrderedDish) => line.quantity > 1 && !line.share_label && !isMeasured(line);

  // One more of a guest's share is a dish of its own, and each fish has its own weight.
  function step(line: OrderedDish, quantity: number) {
    // The line's price is carried over as the typed price, so that a repeated dish costs what this
    // one did.
    const { id, product_id, variant_id, unit_price: typed_price, note, course, seat } = line;
    // Both buttons of the stepper lead here for a measured line. The requested quantity is
    // dropped, and the sheet asks for the real one.
    if (isMeasured(line)) return setChoosing(line);
    // Only going up is special for a share. Going down continues below like any other line.
    if (quantity > line.quantity && line.share_label) {
      const modifiers = parseModifiers(line.modifiers_json);
      onAdd({ product_id, variant_id, typed_price, quantity: 1, modifiers, note, course, seat });
      return;
    }
    // The difference is kept instead of the target, since the target was worked out from the
    // quantity on the screen.
    const by = quantity - line.quantity;
    // A dish past `new` is not reduced at once: going from 3 to 2 gives -1 here and opens the
    // dialog for a quantity of 1.
    if (by < 0 && line.status !== 'new') return setCancelling({ line, quantity: -by });
    void change((latest) => {
      // Two quick touches on a line showing 2 both ask for 3. Because each adds 1 to the latest
      // quantity, the second finds 3 and sends 4. If the line is gone from the latest order, the
      // quantity on the screen is used.
      const now = latest.items.find((item) => item.id === id)?.quantity ?? line.quantity;
      // The floor of 1 keeps the stepper from emptying a line: 1 with a step of -1 gives 0 and is
      // sent as 1. Removing a line is left to the bin button.
      return call('restaurant.updateItem', { item_id: id, quantity: Math.max(1, tidyQuantity(now + by)) });
    }, t('restaurant.toast.quantity_failed'));
  }

  // This return has to stay below the hooks, which React needs to run in the same order on every
  // render.
  if (order.items.length === 0) return <p className="order-empty">{t('restaurant.order.empty')}</p>;
  // The cancel dialog gets a copy of the line with the quantity to be cancelled, so for one of
  // three dishes it shows 1. It answers with a list of what was already made, which is reduced to
  // yes or no because only one line is involved.
  return (
    <>
      <ul className="order-lines">
        {order.items.map((line) => {
          const name = lineName(line, storedText);
          const modifiers = parseModifiers(line.modifiers_json);
          // A `new` badge is shown only while the order is live. The stepper gives a reason for
          // refusing fewer when a line is past `new` and is a single dish, a share or measured; a
          // line of 3 ordinary dishes can still lose one through the dialog. The bin button
          // cancels a whole line in either case, at once when it is `new` and through the dialog
          // otherwise.
          return (
            <li key={line.id}>
              <div className="order-line-words">
                <strong>{name}</strong>
                <span>
                  <span className="num">{money(unitWithChoices(line))}</span>
                  {(live || line.status !== 'new') && (
                    <>
                      {' · '}
                      <OrderStatusBadge status={line.status} />
                    </>
                  )}
                </span>
                {modifiers.length > 0 && <span>+ {describeModifiers(modifiers, money)}</span>}
                {line.note && <em>{line.note}</em>}
                {live && line.status === 'new' && (
                  <Button type="button" variant="quiet" size="sm" onClick={() => setChoosing(line)}>
                    {groupsFor(line.product_id).length > 0 || isMeasured(line)
                      ? t('restaurant.order.change_choices')
                      : t('pos.modifiers.kitchen_note')}
                  </Button>
                )}
              </div>
              <QuantityStepper
                name={name}
                value={roundTo(line.quantity, 3)}
                disabled={!live}
                noFewerBecause={
                  line.status === 'new' || canCancelOne(line)
                    ? undefined
                    : t('errors.restaurant.reduce_quantity_cancelling_item_after')
                }
                labels={{
                  fewer: t('restaurant.order.decrease', { name }),
                  more: t('restaurant.order.increase', { name }),
                }}
                onChange={(quantity) => step(line, quantity)}
              />
              <IconButton
                icon={Trash2}
                label={t('restaurant.order.cancel_item', { name })}
                disabled={!live}
                onClick={() => (line.status === 'new' ? cancel(line.id) : setCancelling({ line }))}
              />
            </li>
          );
        })}
      </ul>
      {cancelling && (
        <CancelDialog
          title={t('restaurant.order.cancel_item', { name: lineName(cancelling.line, storedText) })}
          labels={{ keep: t('restaurant.order.keep_item'), cancel: t('restaurant.order.cancel_item_now') }}
          dishes={[{ ...cancelling.line, quantity: cancelling.quantity ?? cancelling.line.quantity }]}
          onCancel={(made) =>
            cancel(cancelling.line.id, { quantity: cancelling.quantity, made: made.length > 0 })
          }
          onClose={() => setCancelling(null)}
        />
      )}
      {choosing && (
        <ModifierSheet
          productName={choosing.name}
          unitPrice={choosing.unit_price}
          groups={groupsFor(choosing.product_id)}
          initial={{ ...choosing, modifiers: parseModifiers(choosing.modifiers_json) }}
          allowDecimal={Boolean(choosing.share_label) || allowsFractionalQuantity(choosing)}
          confirmLabel={choosing.status === 'new' ? t('restaurant.order.update') : undefined}
          onClose={() => setChoosing(null)}
          onConfirm={(choice) => {
            // The sheet closes before the request is made, so a failure is reported by message and
            // not in the sheet. `choosing` can still be read below, because this closure keeps the
            // value it was drawn with.
            setChoosing(null);
            const { product_id, variant_id, course, seat, unit_price: typed_price } = choosing;
            // Only a measured line gets here past `new`, by way of `step`. The choice is spread
            // last, so whatever was entered in the sheet wins over the values copied from the old
            // line.
            if (choosing.status !== 'new')
              return onAdd({ product_id, variant_id, course, seat, typed_price, ...choice });
            // A missing note is sent as an empty string, so that deleting it in the sheet is part
            // of the patch and not left undefined.
            void update(
              { ...choice, item_id: choosing.id, note: choice.note ?? '' },
              t('restaurant.toast.choices_failed'),
            );
          }}
        />
      )}
    </>
  );
}
