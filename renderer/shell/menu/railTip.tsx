/*
 * Keeps at most one tip, placed from the rectangle of the entry that is hovered or focused; the
 * caller spreads props(label) on entries and renders element once.
 */
import { useState } from 'react';

import { useT } from '../../core/language.ts';

type Tip = { label: string; top: number; left: number };

const GAP = 10;

/** Shows the name of a menu entry beside it while the menu has only icons. */
export function useRailTip(active: boolean) {
  const { dir } = useT();
  const [tip, setTip] = useState<Tip | null>(null);
  const hide = () => setTip(null);

  function props(label: string) {
    if (!active) return {};
    const show = ({ currentTarget }: { currentTarget: Element }) => {
      const entry = currentTarget.getBoundingClientRect();
      // An entry ending at 56 gets its tip at 66; right to left it is measured back from the
      // entry's left edge.
      const left = dir === 'rtl' ? entry.left - GAP : entry.right + GAP;
      setTip({ label, top: entry.top + entry.height / 2, left });
    };
    return { onPointerEnter: show, onFocus: show, onPointerLeave: hide, onBlur: hide };
  }

  const element = active && tip && (
    <span role="tooltip" className="rail-tip" style={{ top: tip.top, left: tip.left }}>
      {tip.label}
    </span>
  );
  return { props, element, hide };
}
