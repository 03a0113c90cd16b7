import { useT } from '../../core/language.ts';
import { Field, Segmented } from '../../kit/index.ts';

type Props = { of?: 'costs' | 'prices'; value: boolean; onChange: (isOfPack: boolean) => void };

/** Asks what the costs or selling prices of an imported file are for, where it has a column of pack sizes. */
export function PackCostField({ of = 'costs', value, onChange }: Props) {
  const { t } = useT();
  return (
    <Field group label={t(`products.import.${of}_for`)}>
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
