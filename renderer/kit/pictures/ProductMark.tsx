/*
 * Draws the product's mark as inline SVG from the shapes and colours in `brand.ts`: alone, beside
 * the product's word, or as a small credit. The logo and the credit both render `ZorvalineMark`,
 * and a screen reader meets it as a named image only where a `label` is passed on.
 */
import { useT } from '../../core/language.ts';
import { useBusiness } from '../../theme/business.ts';
import { classes } from '../classes.ts';
import { BRAND, MARK } from './brand.ts';
import './marks.css';

export type ZorvalineMarkProps = {
  size?: number;
  /** Swaps tile and glyph, for dark grounds. */
  reverse?: boolean;
  className?: string;
  /** Names the mark where it stands alone; without it, it is decoration. */
  label?: string;
};

export function ZorvalineMark({ size = 40, reverse = false, className, label }: ZorvalineMarkProps) {
  const [tile, glyph] = reverse ? [BRAND.mint, BRAND.ink] : [BRAND.ink, BRAND.mint];
  // An empty label counts as none, so the mark is then hidden from screen readers instead of being
  // an image without a name.
  const naming = label ? { role: 'img', 'aria-label': label } : { 'aria-hidden': true };
  return (
    // biome-ignore lint/a11y/noSvgWithoutTitle: named by its label, or decoration
    <svg
      {...naming}
      className={className}
      width={size}
      height={size}
      viewBox={`0 0 ${MARK.grid} ${MARK.grid}`}
    >
      <rect width={MARK.grid} height={MARK.grid} rx={MARK.corner} fill={tile} />
      <path
        d={MARK.glyph}
        transform={`translate(${MARK.shift} 0)`}
        fill="none"
        stroke={glyph}
        strokeWidth={MARK.stroke}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
      <circle cx={MARK.coin.x} cy={MARK.coin.y} r={MARK.coin.radius} fill={glyph} />
    </svg>
  );
}

/** The mark and the product's word. */
export function ZorvalineLogo({ size = 40, reverse, className }: Omit<ZorvalineMarkProps, 'label'>) {
  // Gap and lettering grow with the mark: at 40 the gap is 12 px and the letters are 25 px,
  // rounded from 24.8.
  return (
    <span className={classes('product-logo', className)} style={{ gap: Math.round(size * 0.3) }}>
      <ZorvalineMark size={size} reverse={reverse} />
      <span style={{ fontSize: Math.round(size * 0.62) }}>zorvaline</span>
    </span>
  );
}

/** The small credit at the foot of a screen. */
export function PoweredBy({ compact = false, className }: { compact?: boolean; className?: string }) {
  const { t } = useT();
  const { theme } = useBusiness();
  const words = t('common.powered_by', { name: 'Zorvaline' });
  // Compact leaves only the mark, which then has to carry the words as its label. Otherwise the
  // hidden span says them, and the visible word is kept from being read as well.
  return (
    <span className={classes('powered-by', className)} title={words}>
      <ZorvalineMark
        size={compact ? 20 : 15}
        reverse={theme === 'dark'}
        label={compact ? words : undefined}
      />
      {!compact && (
        <>
          <span className="visually-hidden">{words}</span>
          <span aria-hidden>zorvaline</span>
        </>
      )}
    </span>
  );
}
