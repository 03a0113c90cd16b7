/*
 * Asks for the quantity of one cart line. The line's unit decides whether fractions are allowed,
 * and that one answer governs the pad's decimal key, the validity check and the hint below the
 * pad.
 */
import { useState } from 'react';
import { allowsFractionalQuantity, type UnitFields } from '../../../../shared/quantity.ts';
import { swapMarks } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { NumberPad } from '../../../kit/index.ts';
import { LineValueSheet } from './LineValueSheet.tsx';
import { Readout } from './parts.tsx';
import { isSellable, padNumber, problemOf } from './quantities.ts';

export type QuantitySheetProps = {
  lineName: string;
  line: UnitFields;
  onSet: (quantity: number) => void;
  onClose: () => void;
};

export function QuantitySheet({ lineName, line, onSet, onClose }: QuantitySheetProps) {
  const { t } = useT();
  const [text, setText] = useState('');
  const fractions = allowsFractionalQuantity(line);
  const quantity = padNumber(text);
  const valid = isSellable(quantity, fractions);
  // Enter on the pad calls this directly, past the disabled state of the button, so the check has
  // to be repeated here.
  const set = () => valid && onSet(quantity);
  // Half of a translation key: a line with a unit and no fractions reads `whole_only_unit`, one
  // without a unit `whole_only`. A problem with the typed text takes the place of this hint.
  const rule = fractions ? 'parts_allowed' : 'whole_only';
  const unit = line.unit_abbreviation;

  return (
    <LineValueSheet
      title={t('pos.edit.quantity.title')}
      lineName={lineName}
      action={t('pos.edit.quantity.set')}
      canSet={valid}
      onSet={set}
      onClose={onClose}
    >
      <Readout label={t('pos.edit.quantity.label')} value={swapMarks(text) || '0'} dimmed={!text} />
      <NumberPad size={68} value={text} onChange={setText} allowDecimal={fractions} onEnter={set} />
      <p className="sheet-hint" aria-live="polite">
        {problemOf(t, text) ??
          (unit ? t(`pos.edit.quantity.${rule}_unit`, { unit }) : t(`pos.edit.quantity.${rule}`))}
      </p>
    </LineValueSheet>
  );
}
