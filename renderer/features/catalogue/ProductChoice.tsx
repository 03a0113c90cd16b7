import { useState } from 'react';
import { useT } from '../../core/language.ts';
import { Button, Row } from '../../kit/index.ts';
import { ProductPicker, type ProductPickerProps } from './ProductPicker.tsx';
import type { PickedProduct } from './productByCode.ts';

export type ProductChoiceProps = Omit<ProductPickerProps, 'onPick'> & {
  value: { name: string } | null;
  onChange: (pick: PickedProduct | null) => void;
};

/** A field for one product: the picker, and once one is chosen its name with a button to change it. */
export function ProductChoice({ value, onChange, ...picker }: ProductChoiceProps) {
  const { t } = useT();
  // The picker and the button replace each other, and hand the focus on once somebody has used one.
  const [used, setUsed] = useState(false);
  function change(pick: PickedProduct | null) {
    setUsed(true);
    onChange(pick);
  }

  if (!value) return <ProductPicker {...picker} autoFocus={used || picker.autoFocus} onPick={change} />;
  return (
    <Row>
      <strong>{value.name}</strong>
      <Button type="button" variant="quiet" size="sm" autoFocus={used} onClick={() => change(null)}>
        {t('common.product_picker.change')}
      </Button>
    </Row>
  );
}
