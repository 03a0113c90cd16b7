/*
 * Shows a drawer with two views: a searchable list of customers, and a short form for a new one.
 * The search itself belongs to the owner, which receives each change of the text and hands back
 * results, a loading flag and a possible problem. Picking a row reports the customer, or null for
 * the walk-in row; saving the form hands over the new customer's details. Neither closes the
 * drawer from here, so the owner decides what follows.
 */
import { UserPlus, UserRound } from 'lucide-react';
import { Fragment, useRef, useState } from 'react';
import type { CustomerRow } from '../../../../main/services/customers/records.ts';
import type { CustomFieldValues } from '../../../../shared/customFields/definition.ts';
import { useApp } from '../../../core/app.ts';
import { money, number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { PosCustomFields, useCustomFields } from '../../../features/customFields/index.ts';
import {
  Avatar,
  Button,
  Drawer,
  Form,
  Icon,
  pressCue,
  SaveButton,
  SearchInput,
  TableSkeleton,
  Tag,
  TextField,
  useForm,
} from '../../../kit/index.ts';
import { useCustomerWord } from '../words.ts';
import { ArrowKeys, onEnter } from './parts.tsx';

/**
 * Counted after trimming, so a single letter with spaces around it is still too short.
 */
const SHORTEST_NAME = 2;

/**
 * Name and phone arrive trimmed. The phone may be an empty string, as only the name has to be
 * filled in.
 */
export type NewCustomer = { name: string; phone: string; custom_fields: CustomFieldValues };

/**
 * The least a row needs in order to be drawn. The sheet is generic over it, so `onSelect` gives
 * the owner back its own, fuller customer type.
 */
type Listed = Pick<
  CustomerRow,
  'id' | 'name' | 'phone' | 'account_balance' | 'loyalty_points' | 'is_walk_in'
>;

export type CustomerSheetProps<Customer> = {
  /**
   * Held by the owner. It also fills in the form when a new customer is started from a search.
   */
  query: string;
  onQuery: (query: string) => void;
  /**
   * May include the walk-in customer, who is filtered out before the rows are drawn.
   */
  results: readonly Customer[];
  /**
   * Shows a skeleton only while there are no rows; earlier results stay in sight during the next
   * search.
   */
  loading: boolean;
  /** Why nobody could be looked for, as where the role lacks the right. */
  problem: string | null;
  /**
   * Decides whether the button that opens the form is shown.
   */
  canCreate: boolean;
  /**
   * Holds back saving a new customer, however complete the form is.
   */
  busy: boolean;
  /** Null for the walk-in customer. */
  onSelect: (customer: Customer | null) => void;
  /** Rejects with the refusal, whose field errors are then marked. */
  onCreate: (customer: NewCustomer) => Promise<unknown>;
  /**
   * Called by the drawer and by the list's Close button. Cancel in the form goes back to the list
   * instead.
   */
  onClose: () => void;
};

/** Chooses the sale's customer, or creates one on the spot. */
export function CustomerSheet<Customer extends Listed>(props: CustomerSheetProps<Customer>) {
  const { t } = useT();
  const customer = useCustomerWord();
  // Switches title, footer and body together, so that the form never appears with the list's
  // buttons.
  const [creating, setCreating] = useState(false);
  const customFields = useCustomFields('customers', null, creating);
  // The custom fields join the form only while it is open. The promise of `onCreate` is returned
  // from `save`, which is how a refusal gets back to the form; without the return its field errors
  // would be lost.
  const form = useForm({
    initial: { name: '', phone: '' },
    untracked: ['name', 'phone'],
    customFields: creating ? customFields : undefined,
    save: ({ name, phone }) =>
      props.onCreate({ name: name.trim(), phone: phone.trim(), custom_fields: customFields.payload() }),
  });
  // Given to both the form and the save button, so that the two follow the same rule.
  const canSave = !props.busy && form.values.name.trim().length >= SHORTEST_NAME;

  function startCreating() {
    // What was searched for without a letter in it was a phone number.
    const isName = /\p{L}/u.test(props.query);
    // `\p{L}` matches letters of any script. "Ana 2" becomes the name, "0712" the phone, and an
    // empty search leaves both blank. Both fields are set each time, so nothing remains from a
    // form that was cancelled before.
    form.set(isName ? { name: props.query, phone: '' } : { name: '', phone: props.query });
    setCreating(true);
  }

  const footer = creating ? (
    <Fragment key="create">
      <Button type="button" onClick={() => setCreating(false)}>
        {t('common.actions.cancel')}
      </Button>
      <SaveButton form={form} className="sheet-main-action" disabled={!canSave}>
        {t('pos.picker.customer.save_select')}
      </SaveButton>
    </Fragment>
  ) : (
    <Button type="button" block onClick={props.onClose}>
      {t('common.actions.close')}
    </Button>
  );

  return (
    <Drawer
      touch
      title={t(creating ? 'pos.picker.customer.new' : 'pos.picker.customer.select', { customer })}
      description={creating ? undefined : t('pos.picker.customer.description')}
      onClose={props.onClose}
      footer={footer}
    >
      {creating ? (
        <Form form={form} canSave={canSave}>
          <TextField
            data-scan-input="false"
            {...form.field('name')}
            autoFocus
            required
            label={t('pos.picker.customer.name')}
          />
          <TextField
            data-scan-input="false"
            {...form.field('phone')}
            type="tel"
            label={t('pos.picker.customer.phone')}
          />
          <PosCustomFields state={customFields} />
        </Form>
      ) : (
        <CustomerList {...props} onNew={startCreating} />
      )}
    </Drawer>
  );
}

/**
 * Draws the search field, the walk-in row and the found customers. A positive balance is shown as
 * owed, a negative one as credit with its sign turned, and 0 gets no tag. The avatar is given at
 * most the first two words of a name: "Ana Maria Lopez" becomes "Ana Maria".
 */
function CustomerList<Customer extends Listed>(props: CustomerSheetProps<Customer> & { onNew: () => void }) {
  const { onSelect } = props;
  const { t } = useT();
  const word = { customer: useCustomerWord() };
  // With the module on, each found customer gets a points tag, and missing points count as 0.
  const loyalty = useApp((app) => app.moduleOn('loyalty'));
  // Set on the first found customer, not on the walk-in row, so Enter in the search moves there.
  // Without results it is null and Enter leaves the focus where it is.
  const firstResult = useRef<HTMLButtonElement>(null);
  // The walk-in customer has the first row already.
  const results = props.results.filter((customer) => !customer.is_walk_in);

  // The hint that nobody was found waits until loading has ended and needs a search text that is
  // not blank; a problem is shown even without one, and takes its place. Both this and the
  // skeleton count the filtered rows, so a search that finds only the walk-in customer counts as
  // empty.
  return (
    <ArrowKeys>
      <div className="sheet-search sheet-entry">
        <SearchInput
          autoFocus
          value={props.query}
          onChange={props.onQuery}
          placeholder={t('pos.picker.customer.search_placeholder')}
          inputProps={{ 'aria-label': t('pos.picker.customer.search_label', word) }}
          // It does not choose at once: the results may still be those of the text before.
          onKeyDown={onEnter(() => firstResult.current?.focus())}
        />
        {props.canCreate && (
          <Button type="button" icon={UserPlus} onClick={props.onNew}>
            {t('pos.picker.customer.new_button')}
          </Button>
        )}
      </div>
      <div className="sheet-rows">
        <button type="button" className="sheet-row" {...pressCue} onClick={() => onSelect(null)}>
          <span className="walk-in-mark">
            <Icon icon={UserRound} size={18} />
          </span>
          <span className="sheet-row-text">
            <strong>{t('pos.picker.customer.walk_in', word)}</strong>
            <small>{t('pos.picker.customer.walk_in_hint')}</small>
          </span>
        </button>
        {results.map((customer, place) => (
          <button
            key={customer.id}
            ref={place === 0 ? firstResult : undefined}
            type="button"
            className="sheet-row"
            {...pressCue}
            onClick={() => onSelect(customer)}
          >
            <Avatar decorative name={customer.name.trim().split(/\s+/, 2).join(' ')} />
            <span className="sheet-row-text">
              <strong>{customer.name}</strong>
              <small>
                {customer.phone ? <bdi dir="ltr">{customer.phone}</bdi> : t('pos.picker.customer.no_phone')}
              </small>
            </span>
            {customer.account_balance > 0 && (
              <Tag tone="warn">
                {t('pos.picker.customer.owes', { amount: money(customer.account_balance) })}
              </Tag>
            )}
            {customer.account_balance < 0 && (
              <Tag tone="accent">{t('pos.cart.credit', { amount: money(-customer.account_balance) })}</Tag>
            )}
            {loyalty && (
              <Tag tone="accent">
                {t('pos.picker.customer.points', { points: number(customer.loyalty_points ?? 0) })}
              </Tag>
            )}
          </button>
        ))}
      </div>
      {results.length === 0 && props.loading && <TableSkeleton rows={1} cols={2} />}
      {results.length === 0 && !props.loading && (props.problem || props.query.trim()) && (
        <p className="sheet-hint">{props.problem || t('pos.picker.customer.none_found', word)}</p>
      )}
    </ArrowKeys>
  );
}
