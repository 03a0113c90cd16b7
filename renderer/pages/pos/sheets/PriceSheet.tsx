import { useState } from 'react';
import { decimals, money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { Button, Drawer, NumberPad, padValue } from '../../../kit/index.ts';
import { Readout } from './parts.tsx';

type Props = { lineName: string; price: number; onSet: (price: number) => void; onClose: () => void };

/** Asks what one piece costs this time. */
export function PriceSheet({ lineName, price, onSet, onClose }: Props) {
  const { t } = useT();
  const [text, setText] = useState('');
  const { amount, typed } = padValue(text, decimals());
  const set = () => typed && onSet(amount);

  return (
    <Drawer
      touch
      size="sm"
      title={t('sales.list.col_price')}
      description={lineName}
      onClose={onClose}
      footer={
        <>
          <Button type="button" onClick={onClose}>
            {t('common.actions.cancel')}
          </Button>
          <Button
            type="button"
            variant="primary"
            className="sheet-main-action"
            disabled={!typed}
            onClick={set}
          >
            {t('common.actions.save')}
          </Button>
        </>
      }
    >
      <div className="sheet-stack">
        <Readout label={t('sales.list.col_price')} value={money(typed ? amount : price)} dimmed={!typed} />
        <NumberPad size={68} value={text} onChange={setText} allowDecimal={decimals() > 0} onEnter={set} />
      </div>
    </Drawer>
  );
}
