/*
 * Wraps a text field around a number in millimetres: `draft` holds the text while someone types,
 * and `value` from the parent shows through when there is none.
 */
import { type KeyboardEvent, useState } from 'react';

import { oneDecimal } from '../../../../shared/printing/receiptLayoutRules.ts';
import { clamp } from '../../../../shared/rounding.ts';
import { readNumber } from '../../../../shared/typedNumbers.ts';
import { swapMarks } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { TextField } from '../../../kit/index.ts';

/**
 * Other keys give undefined, which `onKeyDown` takes as no step.
 */
const ARROW_STEPS: Readonly<Record<string, number>> = { ArrowUp: 0.5, ArrowDown: -0.5 };

type Props = {
  label: string;
  hint?: string;
  value: number;
  min: number;
  max: number;
  onCommit: (mm: number) => void;
};

/** Millimetres. A good number counts as it is typed; a bad one is mended when the field is left. */
export function MarginInput({ label, hint, value, min, max, onCommit }: Props) {
  const { t } = useT();
  // Null means nobody is typing. An empty string is a draft too, so the field can be cleared
  // without the old value springing back.
  const [draft, setDraft] = useState<string | null>(null);
  const typed = draft === null ? value : readNumber(draft, 'decimal');
  const inRange = (mm: number) => mm >= min && mm <= max;
  const error =
    typed === null
      ? t('settings.receipt_config.margin_number')
      : !inRange(typed) && t('settings.receipt_config.margin_range', { min, max });

  // With limits 0 to 20, a 25 is kept as 20. An unchanged result isn't reported, so merely leaving
  // the field makes no edit.
  function commit(mm: number) {
    const kept = oneDecimal(clamp(mm, min, max));
    if (kept !== value) onCommit(kept);
  }

  // Unreadable text falls back to `value`: from 3, 'abc' and ArrowUp give 3.5.
  function finish(step = 0) {
    setDraft(null);
    commit((typed ?? value) + step);
  }

  function onKeyDown(event: KeyboardEvent) {
    const step = ARROW_STEPS[event.key];
    if (step) event.preventDefault();
    if (step || event.key === 'Enter') finish(step);
  }

  return (
    <TextField
      {...{ label, hint, error, onKeyDown }}
      inputMode="decimal"
      autoComplete="off"
      value={draft ?? swapMarks(String(value))}
      onBlur={() => finish()}
      onChange={(text) => {
        setDraft(text);
        const mm = readNumber(text, 'decimal');
        if (mm !== null && inRange(mm)) commit(mm);
      }}
    />
  );
}
