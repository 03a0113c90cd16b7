import { useT } from '../../core/language.ts';
import { EitherField } from '../../kit/index.ts';

type Props = {
  of?: 'costs' | 'prices' | 'quantities';
  /** Null where the person has to say. */
  value: boolean | null;
  onChange: (isOfPack: boolean) => void;
};

/** Asks what the costs, selling prices or quantities of an imported file are for, where it has a column of pack sizes. */
export function PackCostField({ of = 'costs', value, onChange }: Props) {
  const { t } = useT();
  return (
    <EitherField
      label={t(`products.import.${of}_for`)}
      options={[
        [false, t('products.import.costs_for_piece')],
        [true, t('products.import.costs_for_pack')],
      ]}
      value={value}
      onChange={onChange}
    />
  );
}
