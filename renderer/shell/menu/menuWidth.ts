import { useState } from 'react';

import { readPreference, savePreference } from '../../core/preferences.ts';
import { useSurface } from '../../kit/index.ts';

/** How the menu stands beside the page: with words, as icons only, or not at all. */
export type MenuForm = 'wide' | 'narrow' | 'hidden';

export const MENU_WIDTHS = { least: 184, usual: 224, most: 340 } as const;

const KEY = 'zorvaline.menu';

type Stored = { form: MenuForm | null; width: number };

function read(): Stored {
  const [form = '', width = ''] = (readPreference(KEY) ?? '').split(' ');
  const known = form === 'wide' || form === 'narrow' || form === 'hidden';
  return { form: known ? form : null, width: fitting(Number(width) || MENU_WIDTHS.usual) };
}

function fitting(width: number): number {
  return Math.round(Math.min(MENU_WIDTHS.most, Math.max(MENU_WIDTHS.least, width)));
}

/** The menu's form on this device. Until somebody chooses, small windows start with icons only. */
export function useMenuWidth() {
  const { isCompact } = useSurface();
  const [stored, setStored] = useState(read);
  const form = stored.form ?? (isCompact ? 'narrow' : 'wide');

  function change(next: Partial<Stored>) {
    const kept = { ...stored, ...next };
    savePreference(KEY, `${kept.form ?? ''} ${kept.width}`);
    setStored(kept);
  }

  return {
    form,
    width: stored.width,
    setForm: (next: MenuForm) => change({ form: next }),
    /** Dragged below what words need, the menu becomes icons. */
    setWidth(width: number) {
      if (width < MENU_WIDTHS.least - 40) change({ form: 'narrow' });
      else change({ form: 'wide', width: fitting(width) });
    },
  };
}

export type MenuWidth = ReturnType<typeof useMenuWidth>;
