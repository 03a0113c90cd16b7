/*
 * Draws a rating as stars, once for reading and once as a choice. Both walk through the same
 * RATINGS, so the scale is set in one place, and both name a rating with the same translated text
 * for screen readers.
 */
import { Star } from 'lucide-react';
import { useId } from 'react';
import { useT } from '../../core/language.ts';
import { Icon, useFieldLabel } from '../../kit/index.ts';

export const RATINGS = [1, 2, 3, 4, 5];

/**
 * The slice takes as many entries as the rating: 3 gives 1, 2, 3 and so three stars, while 0 gives
 * none.
 */
export function Stars({ rating }: { rating: number }) {
  const { t } = useT();
  return (
    <span className="hr-stars" role="img" aria-label={t('hr.performance.stars', { rating })}>
      {RATINGS.slice(0, rating).map((point) => (
        <Icon key={point} icon={Star} size={14} />
      ))}
    </span>
  );
}

/** Five stars that act as one choice. It stands in a `Field` with `group`. */
export function StarsInput({ value, onChange }: { value: number; onChange: (rating: number) => void }) {
  const { t } = useT();
  // Radio buttons with the same name exclude each other, so each StarsInput needs its own name, or
  // two questions in one form would share a single choice.
  const name = useId();
  return (
    <div className="hr-stars-input" role="radiogroup" aria-labelledby={useFieldLabel()}>
      {RATINGS.map((rating) => (
        <label key={rating} data-lit={rating <= value ? '' : undefined}>
          <input
            type="radio"
            name={name}
            aria-label={t('hr.performance.stars', { rating })}
            checked={rating === value}
            onChange={() => onChange(rating)}
          />
          <Icon icon={Star} size={26} />
        </label>
      ))}
    </div>
  );
}
