import { useT } from '../../core/language.ts';
import { Field, Segmented } from '../../kit/index.ts';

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
    <Field
      group
      label={t(`products.import.${of}_for`)}
      error={value === null && t('common.placeholder.choose')}
    >
      <Segmented
        options={[
          { value: 'false', label: t('products.import.costs_for_piece') },
          { value: 'true', label: t('products.import.costs_for_pack') },
        ]}
        value={String(value)}
        onChange={(choice) => onChange(choice === 'true')}
      />
    </Field>
  );
}
