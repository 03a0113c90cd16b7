import { type ReactNode, useRef, useState } from 'react';
import type { ProductListRow, ProductVariant } from '../../../main/services/catalogue/records.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { errorMessage } from '../../core/refusals.ts';
import { useToast } from '../../kit/index.ts';
import { type PickedProduct, picked } from './productByCode.ts';
import { VariantChoice } from './VariantChoice.tsx';

type Question = { number: number; pick: PickedProduct; variants: ProductVariant[] };

/**
 * Asks which variant is meant, for a screen with a product search of its own: give what was chosen to `take` and draw
 * `question`. A product without variants, or a scanned variant, is passed on at once.
 */
export function useVariantChoice(onPick: (pick: PickedProduct) => void): {
  take: (pick: PickedProduct | ProductListRow) => void;
  question: ReactNode;
} {
  const { t } = useT();
  const { push } = useToast();
  /** The next code may be scanned before the first question is there. */
  const [questions, setQuestions] = useState<readonly Question[]>([]);
  const [asking] = questions;
  const asked = useRef(0);

  async function ask(pick: PickedProduct) {
    const all = await call('products.variants', { product_id: pick.product.id });
    const variants = all.filter((variant) => variant.is_active);
    if (variants.length === 0) return onPick(pick);
    const number = ++asked.current;
    setQuestions((now) => [...now, { number, pick, variants }]);
  }

  const answered = () => setQuestions((now) => now.slice(1));

  return {
    take(chosen) {
      const pick = 'product' in chosen ? chosen : picked(chosen);
      if (pick.variant || pick.product.variant_count === 0) return onPick(pick);
      ask(pick).catch((failure) =>
        push({ level: 'error', title: t('common.toast.did_not_work'), body: errorMessage(failure) }),
      );
    },
    question: asking && (
      <VariantChoice
        key={asking.number}
        product={asking.pick.product}
        variants={asking.variants}
        onClose={answered}
        onPick={(variant) => {
          answered();
          const { product, quantity, scanned } = asking.pick;
          onPick({ ...picked(product, variant, quantity), scanned });
        }}
      />
    ),
  };
}
