import type { ComponentProps } from 'react';

import { digitsOnly } from '../../../shared/typedNumbers.ts';
import { TextField } from '../../kit/index.ts';

export const SHORTEST_PIN = 4;
const LONGEST_PIN = 8;

/** A masked field for a new PIN. It takes digits only. */
export function PinField({ onChange, ...props }: ComponentProps<typeof TextField>) {
  return (
    <TextField
      {...props}
      type="password"
      inputMode="numeric"
      autoComplete="off"
      onChange={(text) => onChange(digitsOnly(text, LONGEST_PIN))}
    />
  );
}
