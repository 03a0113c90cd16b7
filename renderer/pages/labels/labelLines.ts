/** The products and variants that labels are printed for, with their copies. */

import { goodsName } from '../../../shared/catalogue/goods.ts';
import { MAX_LINE_COPIES } from '../../../shared/labels/template.ts';

export type LabelLine = {
  key: string;
  id: number;
  variant_id?: number;
  name: string;
  copies: number;
  track_batches?: number;
  /** Whose number and expiry date to print, in place of those of the batch that is sold first. */
  batch_id?: number;
};

type Named = { id: number; name: string };
type Labelled = Named & Pick<LabelLine, 'track_batches'>;

/** The largest page that the product list gives. */
const MAX_HANDED_OVER = 500;

export function lineOf({ id, name, track_batches }: Labelled, variant?: Named | null, copies = 1): LabelLine {
  if (!variant) return { key: String(id), id, name, copies, track_batches };
  return {
    key: `${id}:${variant.id}`,
    id,
    variant_id: variant.id,
    name: goodsName({ name }, variant),
    copies,
    track_batches,
  };
}

/** A line that is already listed gets the new one's copies. */
export function addLine(lines: readonly LabelLine[], added: LabelLine): LabelLine[] {
  const listed = lines.find(({ key }) => key === added.key);
  return listed ? withCopies(lines, listed.key, listed.copies + added.copies) : [...lines, added];
}

export function withCopies(lines: readonly LabelLine[], key: string, copies: number): LabelLine[] {
  const held = Math.max(1, Math.min(copies, MAX_LINE_COPIES));
  return lines.map((line) => (line.key === key ? { ...line, copies: held } : line));
}

/** Replaces a product's line, in its place, by one for each variant with the same copies. */
export function splitIntoVariants(
  lines: readonly LabelLine[],
  key: string,
  variants: readonly Named[],
): LabelLine[] {
  return lines
    .flatMap((line) =>
      line.key === key && variants.length > 0
        ? variants.map((variant) => lineOf(line, variant, line.copies))
        : line,
    )
    .reduce<LabelLine[]>(addLine, []);
}

export function totalCopies(lines: readonly LabelLine[]): number {
  return lines.reduce((total, { copies }) => total + copies, 0);
}

/** The ids in a link such as "/labels?products=3,5". */
export function handedOverIds(parameter: string): number[] {
  const ids = parameter
    .split(',')
    .map(Number)
    .filter((id) => Number.isSafeInteger(id) && id > 0);
  return [...new Set(ids)].slice(0, MAX_HANDED_OVER);
}
