/*
 * Shows either the chosen client with a button to change it, or a search box with matching
 * customers below. The parent owns the choice: picking a row, creating a customer or pressing
 * change goes out through onChange, and the new value that comes back decides which of the two is
 * drawn. Typed text passes through a debounce to the customer search. Someone who may manage
 * customers can also open the creation dialog with the typed text as the name.
 */
import { UserRound, UserRoundPlus } from 'lucide-react';
import { useRef, useState } from 'react';
import type { CustomerRow } from '../../../main/services/customers/records.ts';
import { useApp } from '../../core/app.ts';
import { dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Button, Icon, moveWithArrows, Notice, SearchInput, useDebounced } from '../../kit/index.ts';
import { QuickCustomerDialog } from './QuickPartyDialogs.tsx';
import './quickCreate.css';

/** What the picker shows of a customer and hands back. */
export type Client = Pick<CustomerRow, 'id' | 'name' | 'code' | 'phone'>;

/**
 * The value needs just the four fields of Client, so a form may keep its own smaller record, while
 * onChange hands over the full customer row, or null to clear.
 */
export type ClientPickerProps<Chosen extends Client> = {
  value: Chosen | null;
  onChange: (client: CustomerRow | null) => void;
  placeholder?: string;
  autoFocus?: boolean;
};

/** Whom something is made for: found among the customers, or noted on the spot. */
export function ClientPicker<Chosen extends Client>({
  value,
  onChange,
  placeholder,
  autoFocus = true,
}: ClientPickerProps<Chosen>) {
  const { t } = useT();
  // The control that had the focus is gone after a choice, so what takes its place gets it.
  const [used, setUsed] = useState(false);
  function choose(client: CustomerRow | null) {
    setUsed(true);
    onChange(client);
  }
  // On first showing, focus follows the autoFocus prop. Once a choice was made or cleared here,
  // the search takes focus even if autoFocus is false.
  if (!value) return <ClientSearch onPick={choose} placeholder={placeholder} autoFocus={autoFocus || used} />;
  return (
    <div className="client">
      <Icon icon={UserRound} size={20} />
      <ClientSummary client={value} />
      <Button type="button" variant="quiet" size="sm" autoFocus={used} onClick={() => choose(null)}>
        {t('fashion.client.change')}
      </Button>
    </div>
  );
}

type SearchProps = { onPick: (client: CustomerRow) => void; placeholder?: string; autoFocus: boolean };

function ClientSearch({ onPick, placeholder, autoFocus }: SearchProps) {
  const { t } = useT();
  const mayCreate = useApp((app) => app.can('customer.manage'));
  const list = useRef<HTMLUListElement>(null);
  const [text, setText] = useState('');
  // Null keeps the dialog closed. A string opens it and is the name it starts with.
  const [creating, setCreating] = useState<string | null>(null);
  const typed = text.trim();
  const asked = useDebounced(text).trim();
  const { data, error } = useQuery(
    'customers.search',
    { q: asked, limit: 12 },
    { enabled: asked !== '', keepPrevious: true },
  );
  // The query keeps its previous rows while a new answer loads, and the debounced text lags behind
  // the box, so both texts must be filled. Otherwise old matches would stay listed after the box
  // is emptied.
  const found = typed && asked ? (data ?? []).filter((customer) => !customer.is_walk_in) : [];

  return (
    <div className="client-search">
      <SearchInput
        autoFocus={autoFocus}
        value={text}
        onChange={setText}
        placeholder={placeholder ?? t('fashion.client.find')}
        onKeyDown={(event) => {
          // Arrow down moves from the box to the first match, and the list's own key handler takes
          // over there. With no matches there is no list, and nothing happens.
          if (event.key !== 'ArrowDown') return;
          event.preventDefault();
          list.current?.querySelector('button')?.focus();
        }}
      />
      {found.length > 0 && (
        <ul
          ref={list}
          className="client-list"
          aria-label={t('fashion.client.list')}
          onKeyDown={(event) => moveWithArrows(event, list.current)}
        >
          {found.map((customer) => (
            <li key={customer.id}>
              <button type="button" className="popup-row" onClick={() => onPick(customer)}>
                <ClientSummary client={customer} />
              </button>
            </li>
          ))}
        </ul>
      )}
      {error && typed && <Notice tone="warn">{error}</Notice>}
      {mayCreate && typed && asked && (
        <Button type="button" variant="quiet" icon={UserRoundPlus} onClick={() => setCreating(typed)}>
          {t('fashion.client.create', { name: typed })}
        </Button>
      )}
      <QuickCustomerDialog
        open={creating !== null}
        initialName={creating ?? ''}
        onClose={() => setCreating(null)}
        onCreated={(customer) => {
          setText('');
          onPick(customer);
        }}
      />
    </div>
  );
}

function ClientSummary({ client }: { client: Client }) {
  return (
    <span className="client-words">
      <strong>{client.name}</strong>
      <small>{dotted(client.code, client.phone)}</small>
    </span>
  );
}
