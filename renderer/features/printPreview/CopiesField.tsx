import { MAX_COPIES } from '../../../shared/printing/jobTypes.ts';
import { clamp } from '../../../shared/rounding.ts';
import { TextField } from '../../kit/index.ts';

type Props = { label: string; hint?: string; value: number; onChange: (copies: number) => void };

/** Always holds a number of copies: what is typed is limited to 1 to 10 at once, and what is no number is 1. */
export function CopiesField({ value, onChange, ...field }: Props) {
  return (
    <TextField
      {...field}
      inputMode="numeric"
      autoComplete="off"
      value={String(value)}
      // The field is never empty, so the next digit has to replace the old one.
      onFocus={({ target }) => target.select()}
      onChange={(typed) => onChange(clamp(Number(typed) || 1, 1, MAX_COPIES))}
    />
  );
}
