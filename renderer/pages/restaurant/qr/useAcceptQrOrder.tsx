import { type ReactNode, useState } from 'react';
import type { ChannelInput } from '../../../../main/ipc/schemas/index.ts';
import type { QrOrder, QrVariant } from '../../../../main/services/restaurant/records.ts';
import { goodsName, goodsPrice } from '../../../../shared/catalogue/goods.ts';
import { allowsFractionalQuantity, isMeasured } from '../../../../shared/quantity.ts';
import { useApp } from '../../../core/app.ts';
import { useT } from '../../../core/language.ts';
import { VariantChoice } from '../../../features/catalogue/index.ts';
import { ModifierSheet, useModifierMenu } from '../../../features/modifiers/index.ts';

type Choice = NonNullable<ChannelInput<'qr.accept'>['choices']>[number];

/**
 * A guest's page sends only the dish. Before `accept` is called, the variant and the required options of each are asked
 * for, and how much there is of what is weighed: draw `question`.
 */
export function useAcceptQrOrder({ items }: QrOrder, accept: (choices: Choice[]) => void) {
  const { t } = useT();
  const { groupsFor } = useModifierMenu(useApp((app) => app.moduleOn('restaurant')));
  const [given, setGiven] = useState<Choice[] | null>(null);
  const [variant, setVariant] = useState<QrVariant | null>(null);
  const needsChoice = (line: QrOrder['items'][number]) =>
    isMeasured(line) || groupsFor(line.product_id).some((group) => group.min_select > 0);

  function go(choices: Choice[]) {
    const isOpen = (line: QrOrder['items'][number]) => line.variants.length > 0 || needsChoice(line);
    const next = [...choices];
    while (next.length < items.length && !isOpen(items[next.length]!)) next.push({});
    setVariant(null);
    setGiven(next.length < items.length ? next : null);
    if (next.length === items.length) accept(next);
  }

  const line = given && items[given.length];
  let question: ReactNode = null;
  if (line && line.variants.length > 0 && !variant) {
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
  return { start: () => go([]), question };
}
