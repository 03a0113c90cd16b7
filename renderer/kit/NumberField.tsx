import { isUnreadNumber } from '../../shared/quantity.ts';
import { useT } from '../core/language.ts';
import { Field, type FieldProps } from './Field.tsx';
import { Input } from './Input.tsx';

export type NumberFieldProps = Pick<FieldProps, 'label' | 'hint' | 'required'> & {
  /** As typed; `readNumber` makes a number of it. */
  value: string;
  onChange: (text: string) => void;
};

/** A field for a quantity. It says so when what is typed is no number. */
export function NumberField({ value, onChange, ...field }: NumberFieldProps) {
  const { t } = useT();
  return (
    <Field {...field} error={isUnreadNumber(value) && t('errors.validation.enter_valid_number')}>
      <Input inputMode="decimal" value={value} onChange={(event) => onChange(event.target.value)} />
    </Field>
  );
}
