/*
 * Lets the user tick customers from a searchable, paged list. The ticks are kept by the caller in
 * `picks`, not here, so they survive a change of search or page, and the count covers those no
 * longer in view. The typed text is debounced before it reaches the query.
 */
import { useState } from 'react';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import {
  Checkbox,
  Loaded,
  Pagination,
  type Picks,
  Row,
  SearchInput,
  Stack,
  useDebounced,
  useResetOnChange,
} from '../../kit/index.ts';

/**
 * Also decides on the pager: 50 matches fit without one, 51 bring it up.
 */
const PAGE_SIZE = 50;

/** Ticks customers, across searches and pages. */
export function CustomerChecklist({ picks }: { picks: Picks<{ id: number }> }) {
  const { t } = useT();
  const [text, setText] = useState('');
  const [page, setPage] = useState(1);
  const search = useDebounced(text);
  // A new search starts at page 1, as page 4 of the old results may not exist in the new ones.
  useResetOnChange(search, () => setPage(1));
  const customers = useQuery('customers.list', { page, pageSize: PAGE_SIZE, search }, { keepPrevious: true });
  // Holds just the current page, so the "select shown" box ticks or clears at most 50 customers
  // and leaves other picks alone. The length check is needed because `every` is true for an empty
  // list. While the next page loads, these are still the previous rows.
  const shown = customers.data?.rows ?? [];
  return (
    <Stack gap="s">
      <Row gap="m">
        <SearchInput
          value={text}
          onChange={setText}
          placeholder={t('sales.gift_cards.issue_modal.customer_search')}
        />
        <Checkbox
          label={t('sales.gift_cards.batch.select_shown')}
          disabled={shown.length === 0}
          checked={shown.length > 0 && shown.every(picks.has)}
          onChange={(ticked) => picks.set(shown, ticked)}
        />
        <span className="muted num" role="status">
          {t('sales.gift_cards.batch.picked', { count: picks.picked.length })}
        </span>
      </Row>
      <Loaded query={customers}>
        {({ rows, total }) => (
          <>
            <div className="customer-checklist" key={`${page} ${search}`}>
              {rows.map((customer) => (
                <Checkbox
                  key={customer.id}
                  label={customer.name}
                  hint={<bdi>{customer.email || customer.phone}</bdi>}
                  checked={picks.has(customer)}
                  onChange={(ticked) => picks.set([customer], ticked)}
                />
              ))}
              {rows.length === 0 && <p className="muted">{t('sales.gift_cards.batch.no_customers')}</p>}
            </div>
            {total > PAGE_SIZE && (
              <Pagination page={page} pageSize={PAGE_SIZE} total={total} onPage={setPage} />
            )}
          </>
        )}
      </Loaded>
    </Stack>
  );
}
