import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import type { CountLine, StockCount } from '../../../../main/services/inventory/counts/records.ts';
import { SCANNER_GAP_MS, typeInto, useBarcodeScanner } from '../../../kit/index.ts';
import { QUANTITIES } from './CountLines.tsx';
import type { Edit, Edits } from './readings.ts';

type Options = {
  count: StockCount | null;
  search: string;
  setSearch: (search: string) => void;
  /** The search whose lines are shown, or being read. */
  asked: string;
  edits: Edits;
  setEdits: (change: (now: Edits) => Edits) => void;
  /** The next key begins a new figure. */
  onReached: () => void;
};

/** What is scanned, or typed into the search and ended with Enter, leads to the quantity of the first line that it finds. */
export function useScannedLine({ count, search, setSearch, asked, edits, setEdits, onReached }: Options) {
  const lines = useRef<HTMLDivElement>(null);
  const [seeking, setSeeking] = useState(false);
  /** What is typed after a scan before its line is there. In the line before, it would continue that one's figure. */
  const typedAhead = useRef<string>(undefined);
  useEffect(() => {
    function note({ key, target }: globalThis.KeyboardEvent) {
      if (typedAhead.current === undefined || key.length > 1 || target instanceof HTMLInputElement) return;
      typedAhead.current += key;
    }
    // A quantity that gets the focus right after the key goes down gets its character, too.
    window.addEventListener('keypress', note);
    return () => window.removeEventListener('keypress', note);
  }, []);
  const shown = useRef({ count, asked });
  useEffect(() => {
    if (shown.current.count !== count) shown.current = { count, asked };
    if (!seeking || shown.current.asked !== search.trim()) return;
    setSeeking(false);
    // Rows that come after an empty list are drawn a moment later. And a field that was scanned into takes its text back at
    // the end of that key, and would lose the selection.
    window.setTimeout(() => {
      const first = lines.current?.querySelector<HTMLInputElement>(QUANTITIES);
      first?.focus();
      first?.select();
      onReached();
      const ahead = typedAhead.current;
      typedAhead.current = undefined;
      if (ahead && first && first === document.activeElement) typeInto(first, ahead);
    });
  });

  const scannedCode = useRef('');
  const lastKeyAt = useRef(0);
  const beforeScan = useRef<{ lineId: number; edit?: Edit }>(undefined);
  function noteKey({ id: lineId }: CountLine, { timeStamp }: KeyboardEvent) {
    if (timeStamp - lastKeyAt.current > SCANNER_GAP_MS)
      beforeScan.current = { lineId, edit: edits.get(lineId) };
    lastKeyAt.current = timeStamp;
  }

  useBarcodeScanner((code) => {
    const before = beforeScan.current;
    // The scanner typed its code into the quantity that had the focus.
    if (before && document.activeElement?.matches(QUANTITIES))
      setEdits((now) => {
        const restored = new Map(now);
        if (before.edit) restored.set(before.lineId, before.edit);
        else restored.delete(before.lineId);
        return restored;
      });
    if (document.activeElement instanceof HTMLInputElement) document.activeElement.blur();
    typedAhead.current = '';
    scannedCode.current = code;
    setSearch(code);
    setSeeking(true);
  });

  return {
    lines,
    /** For the keys in a quantity, before they change it. */
    noteKey,
    seek: () => setSeeking(true),
    isScanned: () => search !== '' && search === scannedCode.current,
  };
}
