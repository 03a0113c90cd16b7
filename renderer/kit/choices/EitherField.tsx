import type { ReactNode } from 'react';

import { useT } from '../../core/language.ts';
import { Field } from '../inputs/Field.tsx';
import { Segmented } from './Tabs.tsx';

type Props = {
  label: ReactNode;
  hint?: ReactNode;
  /** In the order in which they are shown. */
  options: readonly (readonly [value: boolean, label: string])[];
  /** Null where the person has to say. */
  value: boolean | null;
  onChange: (value: boolean) => void;
};

/** A question with two answers that are more than yes and no. */
export function EitherField({ label, hint, options, value, onChange }: Props) {
  const { t } = useT();
  return (
    <Field group label={label} hint={hint} error={value === null && t('common.placeholder.choose')}>
      <Segmented
        options={options.map(([value, label]) => ({ value: String(value), label }))}
        value={String(value)}
        onChange={(choice) => onChange(choice === 'true')}
      />
    </Field>
  );
}
