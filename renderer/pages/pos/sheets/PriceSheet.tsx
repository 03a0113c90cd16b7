/*
 * Asks for a new price for one line and passes it to `onSet`. Until something is typed, the
 * current price stands dimmed in the readout and neither the button nor Enter sets anything.
 */
import { useState } from 'react';
import { decimals, money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { NumberPad, padValue } from '../../../kit/index.ts';
import { LineValueSheet } from './LineValueSheet.tsx';
import { Readout } from './parts.tsx';

type Props = { lineName: string; price: number; onSet: (price: number) => void; onClose: () => void };

/** Asks what one piece costs this time. */
export function PriceSheet({ lineName, price, onSet, onClose }: Props) {
  const { t } = useT();
  const [text, setText] = useState('');
  const { amount, typed } = padValue(text, decimals());
  // Tests `typed` and not the amount, so that an untouched pad is told apart from an entered price
  // and cannot overwrite the current one.
  const set = () => typed && onSet(amount);

  return (
    <LineValueSheet
      title={t('sales.list.col_price')}
      lineName={lineName}
      action={t('common.actions.save')}
      canSet={typed}
      onSet={set}
      onClose={onClose}
    >
      <Readout label={t('sales.list.col_price')} value={money(typed ? amount : price)} dimmed={!typed} />
      <NumberPad size={68} value={text} onChange={setText} allowDecimal={decimals() > 0} onEnter={set} />
    </LineValueSheet>
  );
}
