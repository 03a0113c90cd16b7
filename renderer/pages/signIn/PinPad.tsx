import { Delete } from 'lucide-react';
import { type ReactNode, useRef } from 'react';

import { useT } from '../../core/language.ts';
import { Icon, type PadKey, pressCue, useKeypadKeys } from '../../kit/index.ts';

export const SHORTEST_PIN = 4;
const LONGEST_PIN = 8;
const DIGITS = ['1', '2', '3', '4', '5', '6', '7', '8', '9'] as const;

export type PinPadProps = {
  pin: string;
  onChange: (next: (pin: string) => string) => void;
  onEnter: () => void;
  /** Why the last one was turned down. It has its place, so that no key moves away under a finger. */
  refusal?: string;
};

export function PinPad({ pin, onChange, onEnter, refusal }: PinPadProps) {
  const { t } = useT();
  const keypad = useRef<HTMLDivElement>(null);

  function press(key: PadKey) {
    onChange((held) => {
      if (key === 'clear') return '';
      if (key === 'back') return held.slice(0, -1);
      return key === '.' || held.length >= LONGEST_PIN ? held : held + key;
    });
  }
  useKeypadKeys(keypad, press, { onEnter });

  return (
    <>
      <div className="pin-entry">
        <div className="pin-dots" data-refused={(refusal && pin === '') || undefined}>
          <span className="visually-hidden" aria-live="polite">
            {t('auth.login.digits_entered', { count: pin.length })}
          </span>
          {Array.from({ length: Math.max(SHORTEST_PIN, pin.length) }, (_, place) => (
            <i key={place} data-filled={place < pin.length || undefined} />
          ))}
        </div>
        {refusal && <p role="alert">{refusal}</p>}
      </div>
      <div ref={keypad} className="keypad" dir="ltr">
        {DIGITS.map((digit) => (
          <PinKey key={digit} padKey={digit} onPress={press}>
            {digit}
          </PinKey>
        ))}
        <PinKey padKey="clear" onPress={press} quiet>
          {t('auth.login.clear')}
        </PinKey>
        <PinKey padKey="0" onPress={press}>
          0
        </PinKey>
        <PinKey padKey="back" onPress={press} label={t('auth.login.delete_digit')} quiet>
          <Icon icon={Delete} size={22} />
        </PinKey>
      </div>
    </>
  );
}

export type PinKeyProps = {
  padKey: PadKey;
  onPress: (key: PadKey) => void;
  label?: string;
  /** For what corrects, not enters. */
  quiet?: boolean;
  children: ReactNode;
};

/** It counts when the finger goes down: of two quick fingers only the first would make a click. */
function PinKey({ padKey, onPress, label, quiet, children }: PinKeyProps) {
  return (
    <button
      type="button"
      className="pin-key"
      data-pad-key={padKey}
      data-quiet={quiet || undefined}
      aria-label={label}
      onPointerDown={(event) => {
        if (event.button !== 0) return;
        pressCue.onPointerDown();
        onPress(padKey);
      }}
      // A click without a pointer: the space bar, or a screen reader.
      onClick={(event) => event.detail === 0 && onPress(padKey)}
    >
      {children}
    </button>
  );
}
