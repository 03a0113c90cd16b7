/*
 * Offers the start position and the alignment test for sheets; both are handed to the parent,
 * which holds the position.
 */
import { Grid3x3 } from 'lucide-react';

import { clamp } from '../../../shared/rounding.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { useT } from '../../core/language.ts';
import { Button, Field } from '../../kit/index.ts';
import { CountInput } from './CountInput.tsx';

type Props = {
  perPage: number;
  /** The first position to print on, from 1. */
  start: number;
  /**
   * Gets a whole number from 1 to perPage on each keystroke: with 65 positions, 99 becomes 65 and
   * 0 becomes 1. Text that can't be read as a number counts as 1.
   */
  onStart: (position: number) => void;
  canAlign: boolean;
  onAlign: () => void;
};

/** What only sheets have: the position to start at, and the alignment test. */
export function SheetControls({ perPage, start, onStart, canAlign, onAlign }: Props) {
  const { t } = useT();
  return (
    <div className="label-sheet-controls">
      <Field
        label={t('products.labels.print_from.label')}
        hint={t('products.labels.print_from.hint', { count: perPage })}
      >
        <CountInput
          value={start}
          onType={(text) => onStart(clamp(Math.round(readNumber(text) ?? 1), 1, perPage))}
        />
      </Field>
      <Button icon={Grid3x3} disabled={!canAlign} onClick={onAlign}>
        {t('products.labels.alignment.print')}
      </Button>
    </div>
  );
}
