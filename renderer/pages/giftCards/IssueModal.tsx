/*
 * Draws the dialog that issues a single gift card and sends it over `giftcards.issue`. The form
 * hook holds the typed values, `save` turns them into the request, and the returned card becomes a
 * toast whose print action hands it to `onPrint`. The request is made inside `withApproval`, and
 * the `dialog` from the same hook is drawn beside the form so that it has a place on the page. The
 * hooks run on closed renders too, and the early return comes after them.
 */
import { Printer } from 'lucide-react';

import type { GiftCard } from '../../../main/services/giftCards/records.ts';
import type { CardKind } from '../../../shared/giftCards/giftCards.ts';
import { useOnce } from '../../core/calls.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useApproval } from '../../features/authorization/index.ts';
import { CustomFields, useCustomFields } from '../../features/customFields/index.ts';
import { type ChosenCustomer, CustomerChoice } from '../../features/quickCreate/index.ts';
import {
  Field,
  FormDialog,
  MoneyField,
  SelectField,
  TextField,
  type TypedAmount,
  useForm,
} from '../../kit/index.ts';
import {
  type CardPayment,
  ExpiryField,
  fieldNames,
  GroupField,
  KindField,
  NoteField,
  PaymentField,
  useCardPayments,
} from './cardFields.tsx';

/** Emptied after each card. The other fields stay for the next one. */
const PER_CARD = { amount: null as TypedAmount, code: '', note: '' };

/**
 * `holder` decides which of `customer` and `groupId` counts. The other may still hold a value from
 * an earlier choice, and `save` leaves it out. The casts widen the literals, so that a field
 * starting as null or 'gift' can take its other values later.
 */
const INITIAL = {
  ...PER_CARD,
  kind: 'gift' as CardKind,
  holder: 'anyone' as 'anyone' | 'customer' | 'group',
  customer: null as ChosenCustomer | null,
  groupId: null as number | null,
  expires_at: '',
  paid: 'cash' as CardPayment,
};

type Props = { open: boolean; onClose: () => void; onPrint: (card: GiftCard) => void };

/** Issues one card. It stays mounted with the page, so that it keeps its values between openings. */
export function IssueModal({ open, onClose, onPrint }: Props) {
  const { t } = useT();
  const sendOnce = useOnce();
  const { withApproval, dialog } = useApproval();
  // Asked for only while the dialog is open. Until an answer arrives the list is empty, and an
  // empty list also takes the group choice out of the holder options below.
  const groups = useQuery('customerGroups.list', undefined, { enabled: open }).data ?? [];
  const payments = useCardPayments();
  const customFields = useCustomFields('gift_cards', null, open);
  const form = useForm<typeof INITIAL, GiftCard>({
    initial: () => INITIAL,
    untracked: fieldNames(INITIAL),
    customFields,
    // The approval passes `authorized_by` to the inner function, which builds the request. Text is
    // trimmed, and blank text goes as null: a code of two spaces is sent as null, " AB1 " as
    // "AB1". Only the id that matches `holder` is passed on, so a customer picked before switching
    // to a group isn't sent along with the group.
    save: ({ kind, amount, code, expires_at, note, holder, customer, groupId, paid }) =>
      withApproval((authorized_by) =>
        sendOnce('giftcards.issue', {
          paid,
          authorized_by,
          kind,
          amount: Number(amount),
          code: code.trim() || null,
          expires_at: expires_at || null,
          note: note.trim() || null,
          customer_id: holder === 'customer' ? customer?.id : null,
          customer_group_id: holder === 'group' ? groupId : null,
          custom_fields: customFields.payload(),
        }),
      ),
    // Reads the code and balance from the returned card and not from the form, where the code may
    // have been left blank and the amount is emptied after saving.
    done: (card) => ({
      title: t('sales.gift_cards.toast.issued', { code: card.code }),
      body: t('sales.gift_cards.toast.issued_body', { amount: money(card.balance) }),
      actions: [{ label: t('sales.gift_cards.print'), icon: Printer, onClick: () => onPrint(card) }],
    }),
    failed: t('sales.gift_cards.toast.issue_failed'),
    onSaved: () => form.set(PER_CARD),
    onClose,
  });
  // Has to stay below the hooks, because React needs the same hooks in the same order on each
  // render, open or closed. Returning null draws nothing but keeps the component mounted, and its
  // form state with it.
  if (!open) return null;

  const { amount, holder, customer, groupId } = form.values;
  // Picks the condition that belongs to the current holder. With 'group' and no group chosen it
  // gives false, so an amount of 25 can't be saved yet. An amount not yet typed is null, and since
  // Number(null) is 0 it fails the `> 0` test in `canSave`.
  const holderChosen = { anyone: true, customer: customer !== null, group: groupId !== null }[holder];
  return (
    <>
      <FormDialog
        form={form}
        size="sm"
        title={t('sales.gift_cards.issue_modal.title')}
        saveLabel={t('sales.gift_cards.issue')}
        canSave={Number(amount) > 0 && holderChosen}
        enterSaves={false}
      >
        <KindField {...form.field('kind')} />
        <SelectField
          {...form.field('holder')}
          label={t('sales.gift_cards.issue_modal.who')}
          options={[
            { value: 'anyone', label: t('sales.gift_cards.holder.anyone') },
            { value: 'customer', label: t('sales.gift_cards.issue_modal.holder.customer') },
            ...(groups.length > 0
              ? [{ value: 'group' as const, label: t('sales.gift_cards.issue_modal.holder.group') }]
              : []),
          ]}
        />
        {holder === 'customer' && (
          <Field name="customer" required label={t('sales.gift_cards.issue_modal.customer')}>
            <CustomerChoice
              {...form.field('customer')}
              placeholder={t('sales.gift_cards.issue_modal.customer_search')}
            />
          </Field>
        )}
        {holder === 'group' && <GroupField {...form.field('groupId')} groups={groups} />}
        <MoneyField
          {...form.field('amount')}
          required
          autoFocus
          label={t('sales.gift_cards.issue_modal.value')}
        />
        <TextField
          {...form.field('code')}
          data-holds-code
          maxLength={40}
          label={t('sales.gift_cards.issue_modal.code')}
          hint={t('sales.gift_cards.issue_modal.code_hint')}
          placeholder={t('sales.gift_cards.issue_modal.code_placeholder')}
        />
        <PaymentField {...form.field('paid')} payments={payments} />
        <ExpiryField {...form.field('expires_at')} />
        <NoteField {...form.field('note')} />
        <CustomFields state={customFields} />
      </FormDialog>
      {dialog}
    </>
  );
}
