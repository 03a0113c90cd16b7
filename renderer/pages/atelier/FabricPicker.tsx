/*
 * Lets the user pick a product, or shows the picked one with a button to change it. The parent
 * owns the value, so a choice appears once it is passed back in; changing sets it to null, which
 * brings the picker back.
 */
import { useState } from 'react';
import { setProblem } from '../../../shared/catalogue/goods.ts';
import { useT } from '../../core/language.ts';
import { type PickedProduct, ProductPicker } from '../../features/catalogue/index.ts';
import { Button } from '../../kit/index.ts';
import './atelier.css';

/**
 * The name is kept with the ids so that the choice can be shown without another query.
 */
export type Fabric = { product_id: number; variant_id: number | null; name: string };

type Props = {
  value: Fabric | null;
  onChange: (fabric: Fabric | null) => void;
  placeholder?: string;
  autoFocus?: boolean;
};

/** Chooses one product as a fabric or another material. */
export function FabricPicker({ value, onChange, placeholder, autoFocus }: Props) {
  const { t } = useT();
  // The control that had the focus is gone after a choice, so what takes its place gets it.
  const [used, setUsed] = useState(false);
  // Both picking and clearing go through here, since each swaps the control on screen and the
  // focus has to follow.
  function choose(fabric: Fabric | null) {
    setUsed(true);
    onChange(fabric);
  }
  // A product picked without a variant gets null for it, not undefined.
  const pick = ({ product, variant, name }: PickedProduct) =>
    choose({ product_id: product.id, variant_id: variant?.id ?? null, name });
  if (!value) {
    return (
      <ProductPicker
        limit={8}
        autoFocus={autoFocus || used}
        placeholder={placeholder ?? t('fashion.atelier.find_fabric')}
        refuse={setProblem}
        onPick={pick}
      />
    );
  }
  return (
    <div className="atelier-fabric">
      <strong>{value.name}</strong>
      <Button type="button" variant="quiet" size="sm" autoFocus={used} onClick={() => choose(null)}>
        {t('fashion.client.change')}
      </Button>
    </div>
  );
}
