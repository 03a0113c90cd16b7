import { Delete, Keyboard } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { decimalMark, swapMarks } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { pressCue } from '../../theme/sound/playCue.ts';
import { Button } from '../buttons/Button.tsx';
import { Icon } from '../buttons/Icon.tsx';
import { classes } from '../classes.ts';
import { Input } from '../inputs/Input.tsx';
import { type PadKey, useKeypadKeys } from '../keyboard/useKeypadKeys.ts';
import { applyPadKey, cleanPadText } from './padText.ts';
import './numbers.css';

const KEYS: readonly PadKey[] = ['1', '2', '3', '4', '5', '6', '7', '8', '9', '.', '0', 'back'];
const LARGE_KEYS = 68;

export type NumberPadProps = {
  /** The text being typed; `padValue` reads it as money. */
  value: string;
  onChange: (text: string) => void;
  /** The text was not typed just now but chosen, or refused: the next digit begins a new one, as in a selected field. */
  suggested?: boolean;
  /** The height of a key in pixels. */
  size?: number;
  /** Off where a typed point can only group thousands: for PINs, counts, and amounts without decimals. */
  allowDecimal?: boolean;
  onEnter?: () => void;
  /** For a PIN: no field for the device's keyboard, which would show it. */
  secret?: boolean;
};

/** The touch keypad for amounts and quantities. A real keyboard works it too; a barcode scanner does not. */
export function NumberPad({
  value,
  onChange,
  suggested = false,
  size = 60,
  allowDecimal = true,
  onEnter,
  secret,
}: NumberPadProps) {
  const { t } = useT();
  const keys = useRef<HTMLDivElement>(null);
  const field = useRef<HTMLInputElement>(null);
  const [typing, setTyping] = useState(false);
  const press = (key: PadKey) =>
    onChange(applyPadKey(suggested && key !== 'back' ? '' : value, key, allowDecimal));
  useKeypadKeys(keys, press, { onEnter });
  useEffect(() => {
    if (suggested && value) field.current?.select();
  }, [suggested, value]);

  return (
    <div className="number-pad">
      {typing && (
        <Input
          ref={field}
          autoFocus
          className="num"
          aria-label={t('pos.pad.type_amount')}
          inputMode={allowDecimal ? 'decimal' : 'numeric'}
          enterKeyHint="done"
          autoComplete="off"
          value={swapMarks(value)}
          onChange={(event) => onChange(cleanPadText(event.target.value, allowDecimal))}
          onBlur={() => setTyping(false)}
          onKeyDown={(event) => {
            if (event.key !== 'Enter' || !onEnter) return;
            event.preventDefault();
            onEnter();
          }}
        />
      )}
      <div ref={keys} dir="ltr" className={classes('number-pad-keys', size >= LARGE_KEYS && 'large')}>
        {KEYS.map((key) => (
          <button
            key={key}
            type="button"
            className="num"
            style={{ height: size }}
            data-pad-key={key}
            // The keyboard has these keys itself; twelve stops would only lengthen the way to the sheet's buttons.
            tabIndex={-1}
            aria-label={key === 'back' ? t('pos.pad.backspace') : undefined}
            disabled={key === '.' && !allowDecimal}
            {...pressCue}
            // Taking the focus would close the field above and move the keys under the finger.
            onMouseDown={(event) => typing && event.preventDefault()}
            onClick={() => press(key)}
          >
            {key === 'back' ? <Icon icon={Delete} size="1em" /> : key === '.' ? decimalMark() : key}
          </button>
        ))}
      </div>
      {!typing && !secret && (
        <Button type="button" variant="subtle" size="sm" icon={Keyboard} onClick={() => setTyping(true)}>
          {t('pos.pad.device_keyboard')}
        </Button>
      )}
    </div>
  );
}
