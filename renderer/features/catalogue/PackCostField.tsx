import { useT } from '../../core/language.ts';
import { Field, Segmented } from '../../kit/index.ts';

type Props = { value: boolean; onChange: (isOfPack: boolean) => void };

/** Asks what the costs of an imported file are for, where it has a column of pack sizes. */
export function PackCostField({ value, onChange }: Props) {
  const { t } = useT();
  return (
    <Field group label={t('products.import.costs_for')}>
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
