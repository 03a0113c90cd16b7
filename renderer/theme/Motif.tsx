import { useBusiness } from './business.ts';
import { motifFor, motifSvg } from './motifs.ts';
import './motif.css';

/** Absent: the business of the settings. Null: no business yet. */
export type MotifProps = { type?: string | null };

/** The drawing of a business in the corner of what holds it; the holder has the class "motif-host". */
export function Motif({ type }: MotifProps) {
  const key = useMotif(type);
  return <span className="motif" data-motif={key} aria-hidden {...drawing(key, 3)} />;
}

/** The same across a whole page. */
export function PageMotif({ type }: MotifProps) {
  const key = useMotif(type);
  return <span className="page-motif" data-page-motif={key} aria-hidden {...drawing(key, 3.2)} />;
}

function useMotif(type?: string | null) {
  const business = useBusiness();
  return motifFor(type === undefined ? business.type : type);
}

function drawing(key: Parameters<typeof motifSvg>[0], strokeWidth: number) {
  return { dangerouslySetInnerHTML: { __html: motifSvg(key, strokeWidth) } };
}
