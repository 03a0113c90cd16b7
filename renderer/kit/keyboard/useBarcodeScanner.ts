import { useEffect, useEffectEvent } from 'react';
import { latinDigits } from '../../../shared/typedNumbers.ts';
import { EDITABLE } from '../buttons/pressEffects.ts';

/** Keys that follow each other faster than this come from a scanner. */
export const SCANNER_GAP_MS = 45;

export type ScannerOptions = {
  enabled?: boolean;
  /** The shortest code, after trimming. */
  minLength?: number;
  /** The longest pause between two keys of one code. */
  maxGapMs?: number;
};

/**
 * Hears a barcode scanner, which types a code faster than any person and ends it with Enter. Typing into a field is
 * left alone unless the field has `data-scan-input="true"`.
 */
export function useBarcodeScanner(
  onScan: (code: string) => void,
  { enabled = true, minLength = 4, maxGapMs = SCANNER_GAP_MS }: ScannerOptions = {},
): void {
  const scanned = useEffectEvent(onScan);

  useEffect(() => {
    if (!enabled) return;
    let buffer = '';
    let lastKeyAt = 0;

    function onKeyDown(event: KeyboardEvent) {
      if (isTypingElsewhere()) return;
      // The time of the key, not of its handling: a busy page must not cut a code in two.
      if (event.timeStamp - lastKeyAt > maxGapMs) buffer = '';
      lastKeyAt = event.timeStamp;
      if (event.key === 'Enter') {
        const code = buffer.trim();
        buffer = '';
        if (code.length < minLength) return;
        event.preventDefault();
        scanned(code);
      } else if (event.key?.length === 1 && !event.ctrlKey && !event.altKey && !event.metaKey) {
        buffer += latinDigits(event.key);
      }
    }

    window.addEventListener('keydown', onKeyDown, { capture: true });
    return () => window.removeEventListener('keydown', onKeyDown, { capture: true });
  }, [enabled, minLength, maxGapMs]);
}

function isTypingElsewhere(): boolean {
  const focused = document.activeElement;
  return Boolean(focused?.matches(EDITABLE) && !focused.matches('select, [data-scan-input="true"]'));
}
