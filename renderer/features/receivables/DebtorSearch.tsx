/*
 * Searches customers with a balance as the user types and shows each match with the amount on
 * their account. The typed text is debounced, trimmed and cut to 200 characters before it is sent,
 * and a picked row goes straight to the parent.
 */
import { useState } from 'react';
import type { CustomerListRow } from '../../../main/services/customers/records.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Field, Typeahead, useDebounced } from '../../kit/index.ts';

/** Finds a customer among those who owe. */
export function DebtorSearch({ onPick }: { onPick: (customer: CustomerListRow) => void }) {
  const { t } = useT();
  const [text, setText] = useState('');
  const search = useDebounced(text, 200).trim().slice(0, 200);
  // An empty search asks nothing, and the results are withheld then too, so earlier matches don't
  // linger under an empty box. Otherwise at most eight rows are requested.
  const found = useQuery(
    'customers.list',
    { search, withBalance: true, pageSize: 8 },
    { enabled: search !== '' },
  );
  return (
    <Field required label={t('sales.payments.customer')} error={found.error || undefined}>
      <Typeahead
        autoFocus
        value={text}
        onChange={setText}
        results={search ? found.data?.rows : undefined}
        loading={found.loading || search !== text.trim()}
        onPick={onPick}
        itemKey={(customer) => customer.id}
        renderItem={(customer) => (
          <span className="debtor-row">
            <span>{customer.name}</span>
            <span className="num">{money(customer.account_balance)}</span>
          </span>
        )}
        placeholder={t('sales.payments.customer_search')}
        emptyText={t('sales.payments.no_one_owing')}
      />
    </Field>
  );
}
