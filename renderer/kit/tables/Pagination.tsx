/*
 * Draws the range of rows in sight, a choice of page size and the two buttons that step between
 * pages. It holds no page state: the numbers come in through props and each press goes out through
 * `onPage` or `onPageSize`, so the owner must pass the new values back. On a phone the page count
 * takes the place of the range.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react';
import { useT } from '../../core/language.ts';
import { PAGE_SIZES } from '../../theme/pageSize.ts';
import { useSurface } from '../../theme/screen.ts';
import { Button } from '../buttons/Button.tsx';
import { Icon } from '../buttons/Icon.tsx';
import { Select } from '../choices/Choices.tsx';
import './table.css';

export type PaginationProps = {
  /** From 1. */
  page: number;
  pageSize: number;
  /** Rows in the whole list. */
  total: number;
  onPage: (page: number) => void;
  /**
   * Without it the choice of size is left out, as it is when `total` does not exceed the first of
   * `PAGE_SIZES`.
   */
  onPageSize?: (size: number) => void;
};

/** The foot of a paged table. */
export function Pagination({ page, pageSize, total, onPage, onPageSize }: PaginationProps) {
  const { t } = useT();
  const { isPhone } = useSurface();
  if (total === 0) return null;
  // A part page counts as a whole one: 45 rows at 20 a page give 3 pages, and page 3 reads from 41
  // to 45.
  const pages = Math.max(1, Math.ceil(total / pageSize));
  const place = t('common.pagination.pages', { page, pages });
  return (
    <div className="pagination" data-pagination="">
      <span className="num">
        {isPhone
          ? place
          : t('common.pagination.range', {
              from: (page - 1) * pageSize + 1,
              to: Math.min(page * pageSize, total),
              total,
            })}
      </span>
      {onPageSize && total > PAGE_SIZES[0]! && (
        <span className="pagination-size">
          {!isPhone && <span aria-hidden>{t('common.pagination.per_page')}</span>}
          <Select
            data-page-size=""
            aria-label={t('common.pagination.per_page')}
            value={pageSize}
            onChange={(event) => onPageSize(Number(event.target.value))}
          >
            {PAGE_SIZES.map((size) => (
              <option key={size}>{size}</option>
            ))}
          </Select>
        </span>
      )}
      <span className="pagination-moves">
        <Button
          type="button"
          size="sm"
          icon={ChevronLeft}
          disabled={page <= 1}
          onClick={() => onPage(page - 1)}
        >
          {t('common.actions.previous')}
        </Button>
        {!isPhone && <span className="num">{place}</span>}
        <Button type="button" size="sm" disabled={page >= pages} onClick={() => onPage(page + 1)}>
          {t('common.actions.next')}
          <Icon icon={ChevronRight} />
        </Button>
      </span>
    </div>
  );
}
