import { BUNDLED_FACES, fontChoices, isFontKey } from '../../shared/theme/fonts.ts';

/** Finds out which interface fonts this computer can draw. Browsers don't list fonts, so text is measured. */

const SAMPLE = 'mmmmmmmmmmlli WW@#1234567890 Qgjy';
const BASE_FAMILIES = ['monospace', 'serif', 'sans-serif'];
const GENERIC =
  /^(serif|sans-serif|monospace|cursive|fantasy|system-ui|ui-[a-z-]+|-apple-system|emoji|math)$/i;

/** For the fonts whose label is not part of their family's name. */
const NEEDLE = new Map([
  ['rounded', 'rounded'],
  ['compact', 'condensed'],
  ['franklin', 'franklin'],
]);

const known = new Map(BUNDLED_FACES.map((family) => [family.toLowerCase(), true]));
let context: CanvasRenderingContext2D | null = null;

/** Only a family of the font's own name counts, not the look-alikes further down its stack. */
export function fontAvailable(key: string): boolean {
  if (key === 'sans' || key === 'system') return true;
  if (!isFontKey(key)) return false;
  const { label, stack } = fontChoices[key];
  const needle = NEEDLE.get(key) ?? label.split(' · ')[0]!.toLowerCase();
  return families(stack).some((family) => family.toLowerCase().includes(needle) && installed(family));
}

function families(stack: string): string[] {
  return stack
    .split(',')
    .map((family) => family.trim().replace(/^['"]|['"]$/g, ''))
    .filter((family) => family && !GENERIC.test(family));
}

function installed(family: string): boolean {
  const remembered = known.get(family.toLowerCase());
  if (remembered !== undefined) return remembered;
  context ??= document.createElement('canvas').getContext('2d');
  const canvas = context;
  if (!canvas) return true;
  const widthIn = (stack: string) => {
    canvas.font = `72px ${stack}`;
    return canvas.measureText(SAMPLE).width;
  };
  const found = BASE_FAMILIES.some((base) => widthIn(`"${family}", ${base}`) !== widthIn(base));
  known.set(family.toLowerCase(), found);
  return found;
}
