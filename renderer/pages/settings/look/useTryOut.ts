import { useEffect } from 'react';

import type { AppearanceSettings } from '../../../../shared/settings/device.ts';
import { useApp } from '../../../core/app.ts';
import { applyFace } from '../../../theme/applyTheme.ts';
import { useBusiness } from '../../../theme/business.ts';

const APPLY = {
  font: (font: string) => applyFace(font, useApp.getState().settings!.custom_languages),
  style: (style: string) =>
    document.documentElement.setAttribute('data-style', style === 'glass' ? 'glass' : 'standard'),
  press_effect: (effect: string) => document.documentElement.setAttribute('data-press-effect', effect),
};

/** Shows an unsaved choice on the whole window, and puts the saved one back when the section closes. */
export function useTryOut<Key extends keyof typeof APPLY>(key: Key, value: AppearanceSettings[Key]): void {
  // Changes whenever the saved theme is applied again, which undoes the choice.
  const applied = useBusiness();
  useEffect(() => {
    APPLY[key](value);
    return () => void APPLY[key](useApp.getState().settings!.appearance[key]);
  }, [key, value, applied]);
}
