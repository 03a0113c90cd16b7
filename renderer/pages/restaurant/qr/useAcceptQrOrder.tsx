/*
 * Walks through an order line by line and gathers what must be known before it can be accepted.
 * `start` first asks whose guests they are if that is unclear, then `go` skips lines that need
 * nothing and stops at the first that does. Each answer calls `go` again with one more choice,
 * until there are as many choices as items and `accept` is called.
 */
import { type ReactNode, useState } from 'react';
import type { ChannelInput } from '../../../../main/ipc/schemas/index.ts';
import type { QrOrder, QrVariant } from '../../../../main/services/restaurant/records.ts';
import { goodsName, goodsPrice } from '../../../../shared/catalogue/goods.ts';
import { allowsFractionalQuantity, isMeasured } from '../../../../shared/quantity.ts';
import { useApp } from '../../../core/app.ts';
import { useT } from '../../../core/language.ts';
import { VariantChoice } from '../../../features/catalogue/index.ts';
import { ModifierSheet, useModifierMenu } from '../../../features/modifiers/index.ts';
import { ChoiceTile, ChoiceTiles, Modal } from '../../../kit/index.ts';
import { orderPlace } from '../labels.ts';

export type Answers = Pick<ChannelInput<'qr.accept'>, 'choices' | 'bill_id'>;
type Choice = NonNullable<Answers['choices']>[number];

/**
 * A guest's page sends only the dish. Before `accept` is called, the variant and the required options of each are asked
 * for, and how much there is of what is weighed: draw `question`. It also asks whose guests they are where nobody else can
 * tell. Those who have left get nothing, so their order is turned away.
 */
export function useAcceptQrOrder(
  { items, moved_bill, guests_paid, table_name }: QrOrder,
  accept: (answers: Answers) => void,
  turnAway?: () => void,
) {
  const translator = useT();
  const { t } = translator;
  const { groupsFor } = useModifierMenu(useApp((app) => app.moduleOn('restaurant')));
  const [asksWhose, setAsksWhose] = useState(false);
  const [bill, setBill] = useState<Answers['bill_id']>();
  // Choices for the first lines, in the order of `items`; its length is the index of the line
  // being asked about. Null means that no line is being asked about.
  const [given, setGiven] = useState<Choice[] | null>(null);
  const [variant, setVariant] = useState<QrVariant | null>(null);
  // Optional groups alone don't count: with every `min_select` at 0, a line that isn't measured is
  // passed over. Once the sheet does open, it offers the optional groups too.
  const needsChoice = (line: QrOrder['items'][number]) =>
    isMeasured(line) || groupsFor(line.product_id).some((group) => group.min_select > 0);

  const isUnclear = moved_bill !== null || guests_paid;

  function leave() {
    setAsksWhose(false);
    turnAway?.();
  }

  // `setBill` takes effect at the next render, so the bill is also handed to `go` directly. Null
  // stands for the guests now at the table and, unlike undefined, doesn't trigger the default of
  // `go`.
  function choose(bill_id: number | null) {
    setAsksWhose(false);
    setBill(bill_id);
    go([], bill_id);
  }

  // With a plain dish, one with variants and another plain one, `go([])` fills in `{}` for the
  // first and stops at length 1. The picked variant makes 2, the last `{}` makes 3, and `accept`
  // gets three choices matching the items by position.
  function go(choices: Choice[], bill_id = bill) {
    const isOpen = (line: QrOrder['items'][number]) => line.variants.length > 0 || needsChoice(line);
    const next = [...choices];
    while (next.length < items.length && !isOpen(items[next.length]!)) next.push({});
    setVariant(null);
    setGiven(next.length < items.length ? next : null);
    if (next.length === items.length) accept({ choices: next, bill_id });
  }

  const line = given && items[given.length];
  let question: ReactNode = null;
  if (asksWhose && isUnclear) {
    const table = table_name ?? '';
    question = (
      <Modal
        size="sm"
        title={t('restaurant.qr.whose')}
        description={t(moved_bill ? 'restaurant.qr.whose_hint' : 'errors.qr_orders.guests_paid', { table })}
        onClose={() => setAsksWhose(false)}
      >
        <ChoiceTiles least={220}>
          {moved_bill ? (
            <ChoiceTile label={orderPlace(translator, moved_bill)} onClick={() => choose(moved_bill.id)}>
              <small>{moved_bill.order_no}</small>
            </ChoiceTile>
          ) : (
            <ChoiceTile label={t('restaurant.qr.guests_gone')} onClick={leave} />
          )}
          <ChoiceTile label={t('restaurant.qr.guests_now', { table })} onClick={() => choose(null)} />
        </ChoiceTiles>
      </Modal>
    );
  } else if (line && line.variants.length > 0 && !variant) {
    // The key changes with each line, so the next one starts with a fresh component even if both
    // are asked in the same way.
    question = (
      <VariantChoice
        key={given.length}
        product={{ name: line.name, selling_price: line.unit_price }}
        variants={line.variants}
        onPick={(picked) =>
          needsChoice(line) ? setVariant(picked) : go([...given, { variant_id: picked.id }])
        }
        onClose={() => setGiven(null)}
      />
    );
  } else if (line) {
    // Reached with a variant already picked, or for a line that has none. Closing drops all
    // choices so far, and the next `go` clears the variant.
    question = (
      <ModifierSheet
        key={given.length}
        productName={goodsName(line, variant)}
        unitPrice={goodsPrice({ selling_price: line.unit_price }, variant)}
        groups={groupsFor(line.product_id)}
        initial={{ quantity: line.quantity, note: line.note }}
        allowDecimal={allowsFractionalQuantity(line)}
        confirmLabel={t('restaurant.qr.accept')}
        onConfirm={(choice) => go([...given, { variant_id: variant?.id, ...choice }])}
        onClose={() => setGiven(null)}
      />
    );
  }
  return { start: () => (isUnclear ? setAsksWhose(true) : go([])), question };
}
