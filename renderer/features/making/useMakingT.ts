import { useMemo } from 'react';
import { neutralMaking } from '../../../shared/fashion/neutralMaking.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';

export function useIsFashionHouse(): boolean {
  return useApp((app) => app.profile?.family === 'fashion');
}

/** The translator of the production, materials and collections screens: only a fashion house reads of cutting and sewing. */
export function useMakingT(): Translator {
  const translator = useT();
  const isFashion = useIsFashionHouse();
  return useMemo(() => (isFashion ? translator : neutralMaking(translator)), [translator, isFashion]);
}
