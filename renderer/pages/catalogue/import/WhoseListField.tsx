import { useT } from '../../../core/language.ts';
import { Field, Segmented } from '../../../kit/index.ts';

type Props = {
  /** Whether it is a supplier's; null where the person has to say. */
  value: boolean | null;
  onChange: (ofSupplier: boolean) => void;
};

/** Asks whose list a file is. A supplier's tells what goods cost, but not what the shop calls them, charges or has in stock. */
export function WhoseListField({ value, onChange }: Props) {
  const { t } = useT();
  return (
    <Field
      group
      label={t('products.import.whose')}
      hint={value && t('products.import.whose_hint')}
      error={value === null && t('common.placeholder.choose')}
    >
      <Segmented
        options={[
          { value: 'false', label: t('products.import.whose_own') },
          { value: 'true', label: t('products.import.whose_supplier') },
        ]}
        value={String(value)}
        onChange={(choice) => onChange(choice === 'true')}
      />
    </Field>
  );
}
