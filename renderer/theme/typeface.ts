import { DEFAULT_FONT } from '../../shared/theme/defaults.ts';
import { fontChoices, isFontKey } from '../../shared/theme/fonts.ts';

/** The faces whose digits are not of equal width, so that amounts would not line up. */
const PROPORTIONAL_FIGURES: readonly string[] = ['quicksand', 'comfortaa'];

export function fontStack(choice?: string | null): string {
  return fontChoices[isFontKey(choice) ? choice : DEFAULT_FONT].stack;
}

/** The stack for amounts and quantities. */
export function numberStack(choice?: string | null, stack = fontStack(choice)): string {
  return PROPORTIONAL_FIGURES.includes(choice || DEFAULT_FONT) ? `'Zorvaline Figures', ${stack}` : stack;
}
