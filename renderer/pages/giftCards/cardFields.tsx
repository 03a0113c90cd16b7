/*
 * Wraps the kit's form controls with the labels, options and limits that gift cards need. Each
 * component takes a field binding and spreads it onto its control, so the value stays with the
 * form that owns it. `useCardPayments` supplies the choices that a caller hands to `PaymentField`.
 */
import { CARD_KINDS, type CardKind } from '../../../shared/giftCards/giftCards.ts';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { DateField, type FieldBinding, optionsOf, SelectField, TextareaField } from '../../kit/index.ts';

/** The fields that issuing one card and issuing a batch have in common. */

export function KindField(field: FieldBinding<CardKind>) {
  const { t } = useT();
  return (
    <SelectField
      {...field}
      label={t('sales.gift_cards.kind')}
      options={CARD_KINDS.map((value) => ({ value, label: t(`sales.gift_cards.issue_modal.kind.${value}`) }))}
    />
  );
}

/**
 * The order here is the order of the choices on screen. `CardPayment` is derived from this list,
 * so a new entry widens the type and needs a translation under `sales.gift_cards.paid`.
 */
const PAYMENTS = ['cash', 'bank', 'online', 'not'] as const;
export type CardPayment = (typeof PAYMENTS)[number];

/** Only a shop with a website sells cards there. */
export function useCardPayments(): readonly CardPayment[] {
  const hasWebsite = useApp((app) => app.moduleOn('ecommerce'));
  return PAYMENTS.filter((payment) => payment !== 'online' || hasWebsite);
}

/**
 * Generic so that a form with a narrower type, such as 'bank' | 'not', can bind its field and is
 * held by the compiler to choices of that type.
 */
export function PaymentField<Payment extends CardPayment>({
  payments,
  ...field
}: FieldBinding<Payment> & { payments: readonly Payment[]; hint?: string | undefined }) {
  const { t } = useT();
  return (
    <SelectField
      {...field}
      label={t('sales.gift_cards.payment')}
      options={payments.map((value) => ({ value, label: t(`sales.gift_cards.paid.${value}`) }))}
    />
  );
}

export function ExpiryField(field: FieldBinding<string>) {
  const { t } = useT();
  return (
    <DateField
      {...field}
      label={t('sales.gift_cards.issue_modal.expires')}
      hint={t('sales.gift_cards.issue_modal.expires_hint')}
    />
  );
}

export type Groups = readonly { id: number; name: string }[];

/**
 * `groups` is taken out before the rest is spread, so it doesn't reach the select as a prop. Null
 * stands for no group chosen yet.
 */
export function GroupField({ groups, ...field }: FieldBinding<number | null> & { groups: Groups }) {
  const { t } = useT();
  return (
    <SelectField
      {...field}
      required
      label={t('sales.gift_cards.issue_modal.group')}
      options={optionsOf(groups, t('sales.gift_cards.issue_modal.choose_group'))}
    />
  );
}

export function NoteField(field: FieldBinding<string>) {
  const { t } = useT();
  return <TextareaField {...field} rows={2} maxLength={500} label={t('sales.gift_cards.issue_modal.note')} />;
}

/** For `untracked`: these dialogs keep their values when they are closed, so closing needs no warning. */
export function fieldNames<Values extends object>(values: Values) {
  // Object.keys is typed as string[], hence the cast. It is true as long as `values` has no keys
  // beyond its declared type.
  return Object.keys(values) as (keyof Values & string)[];
}
