import type { ComponentProps } from 'react';

import { digitsOnly } from '../../../shared/typedNumbers.ts';
import { useT } from '../../core/language.ts';
import { TextField, useToast } from '../../kit/index.ts';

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

/** Says that somebody else has a new PIN too. Later nobody can find out, since PINs are stored so that none can be read. */
export function useSharedPinWarning(): (taken: boolean) => void {
  const { t } = useT();
  const { push } = useToast();
  return (taken) => {
    if (!taken) return;
    push({ title: t('staff.users.pin_taken'), body: t('staff.users.pin_taken_body'), level: 'warning' });
  };
}
