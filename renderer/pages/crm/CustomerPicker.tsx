import { useState } from 'react';
import { dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Typeahead, useDebounced } from '../../kit/index.ts';

export type PickedCustomer = { id: number; name: string };

type Props = { value: PickedCustomer | null; onPick: (customer: PickedCustomer | null) => void };

/** Typing after a pick undoes it, so the field never shows one name and saves another. */
export function CustomerPicker({ value, onPick }: Props) {
  const { t } = useT();
  const [text, setText] = useState(value?.name ?? '');
  const q = useDebounced(text, 200).trim();
  const found = useQuery('customers.search', { q, limit: 12 }, { enabled: q !== '' && !value });
  return (
    <Typeahead
      value={text}
      onChange={(typed) => {
        setText(typed);
        onPick(null);
      }}
      // The list stays closed while the text is the picked customer's name.
      minChars={value ? Number.POSITIVE_INFINITY : 1}
      placeholder={t('trades.crm.find_customer')}
      results={q ? found.data?.filter((customer) => !customer.is_walk_in) : undefined}
      loading={found.loading || q !== text.trim()}
      itemKey={(customer) => customer.id}
      renderItem={(customer) => dotted(customer.name, customer.phone)}
      onPick={({ id, name }) => {
        setText(name);
        onPick({ id, name });
      }}
    />
  );
}
