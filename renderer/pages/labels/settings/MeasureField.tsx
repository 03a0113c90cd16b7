import { readNumber } from '../../../../shared/typedNumbers.ts';
import { Field, NumberInput } from '../../../kit/index.ts';

type Props = {
  label: string;
  hint?: string;
  value: number;
  bounds: readonly [min: number, max: number];
  whole?: boolean;
  disabled?: boolean;
  onChange: (value: number) => void;
};

/** Reports only numbers within the bounds, so the template stays printable while "4" is on its way to "40". */
export function MeasureField({ label, hint, bounds: [min, max], onChange, ...input }: Props) {
  function type(text: string) {
    const typed = readNumber(text);
    if (typed !== null && typed >= min && typed <= max && (!input.whole || Number.isInteger(typed)))
      onChange(typed);
  }
  return (
    <Field label={label} hint={hint}>
      <NumberInput {...input} min={min} max={max} onChange={type} />
    </Field>
  );
}
