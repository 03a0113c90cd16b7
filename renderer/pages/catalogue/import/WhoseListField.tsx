import { useT } from '../../../core/language.ts';
import { EitherField } from '../../../kit/index.ts';

type Props = {
  /** Whether it is a supplier's; null where the person has to say. */
  value: boolean | null;
  onChange: (ofSupplier: boolean) => void;
};

/** Asks whose list a file is. A supplier's tells what goods cost, but not what the shop calls them, charges or has in stock. */
export function WhoseListField({ value, onChange }: Props) {
  const { t } = useT();
  return (
    <EitherField
      label={t('products.import.whose')}
      hint={value && t('products.import.whose_hint')}
      options={[
        [false, t('products.import.whose_own')],
        [true, t('products.import.whose_supplier')],
      ]}
      value={value}
      onChange={onChange}
    />
  );
}
