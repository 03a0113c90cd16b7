import { useRef } from 'react';
import { useApp } from '../../core/app.ts';
import { useBarcodeScanner } from '../../kit/index.ts';
import { type PickedProduct, productByCode } from './productByCode.ts';

type Options = {
  take: (pick: PickedProduct) => void;
  /** Changes the text of the screen's search, which shows a code that stands for nothing. */
  setText: (change: (now: string) => string) => void;
  enabled?: boolean;
};

const SCAN_INPUT = { autoComplete: 'off', 'data-scan-input': 'true' };

/** Takes scanned goods at once, for a screen that has tiles to choose from. The answer is for its `SearchInput`. */
export function useScannedGoods({ take, setText, enabled }: Options) {
  const mayUseTill = useApp((app) => app.can('pos.use'));
  const ref = useRef<HTMLInputElement>(null);

  async function takeScanned(code: string) {
    // A code that stayed in the box would be continued by the next one.
    setText(() => '');
    const pick = await productByCode(code, mayUseTill).catch(() => null);
    if (pick?.product.is_active) take({ ...pick, scanned: true });
    else setText((now) => now || code);
  }
  useBarcodeScanner(
    (code) => {
      // A dialog that lies over it comes first.
      if (ref.current?.closest('[inert]')) return false;
      void takeScanned(code);
    },
    { enabled },
  );
  return { ref, inputProps: SCAN_INPUT };
}
