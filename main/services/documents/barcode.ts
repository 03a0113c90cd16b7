import { html } from '../../../shared/html.ts';
import { encode } from '../../../shared/printing/barcodes/encode.ts';
import {
  barcodeProblem,
  detectSymbology,
  type SymbologyKey,
} from '../../../shared/printing/barcodes/symbologies.ts';
import { roundTo } from '../../../shared/rounding.ts';

export type BarcodeOptions = {
  symbology?: SymbologyKey | 'auto';
  /** The narrowest bar, in millimetres. */
  module?: number;
  /** Of the bars, in millimetres. */
  height?: number;
  showText?: boolean;
  /** In points. */
  textSize?: number;
  /** Blank modules at each side. */
  quietZone?: number;
  /** A wide element to a narrow one, from 2 to 3. */
  ratio?: number;
};

/** `modules` is the symbol's width without its quiet zones. */
export type DrawnBarcode = { svg: string; symbology: SymbologyKey; text: string; modules: number };

const MM_PER_POINT = 0.3528;

/** Draws a barcode at an exact size. Throws what `barcodeProblem` says of a value that can't be drawn. */
export function renderBarcode(value: string | null | undefined, options: BarcodeOptions = {}): DrawnBarcode {
  const trimmed = value?.trim() ?? '';
  const symbology =
    !options.symbology || options.symbology === 'auto' ? detectSymbology(trimmed) : options.symbology;
  const problem = barcodeProblem(trimmed, symbology);
  if (problem) throw new Error(problem);

  const { module = 0.33, height = 12, showText = true, textSize = 8 } = options;
  const quietZone = options.quietZone ?? (symbology === 'code128' || symbology === 'code39' ? 10 : 9);
  const { modules, text } = encode(trimmed, symbology, options.ratio);
  const mm = (length: number) => roundTo(length, 3);
  const width = mm((modules.length + 2 * quietZone) * module);
  const fullHeight = mm(height + (showText ? textSize * 0.42 + 0.6 : 0));

  const bars = [...modules.matchAll(/1+/g)].map(
    (bar) =>
      html`<rect x="${mm((quietZone + bar.index) * module)}" y="0" width="${mm(bar[0].length * module)}" height="${mm(height)}"/>`,
  );
  const caption =
    showText &&
    html`<text x="${mm(width / 2)}" y="${mm(fullHeight - 0.4)}" text-anchor="middle" direction="ltr"
font-family="Helvetica Neue, Arial, sans-serif" font-size="${textSize * MM_PER_POINT}" letter-spacing="${mm(module)}"
fill="#000">${text.replace(/\p{Cc}/gu, ' ')}</text>`;
  const svg = html`<svg xmlns="http://www.w3.org/2000/svg" width="${width}mm" height="${fullHeight}mm"
viewBox="0 0 ${width} ${fullHeight}" shape-rendering="crispEdges" fill="#000">${bars}${caption}</svg>`;
  return { svg: String(svg), symbology, text, modules: modules.length };
}
