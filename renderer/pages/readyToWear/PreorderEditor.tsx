/*
 * Takes a new pre-order or changes an open one in the same dialog; whether preorder is given
 * decides which. The form values become one order object, which goes to rtw.changePreorder with
 * the pre-order's id or to rtw.createPreorder with the client's. The price is worked out for
 * display alone and isn't part of what is sent.
 */
import type { CustomerRow } from '../../../main/services/customers/records.ts';
import type { Preorder } from '../../../main/services/readyToWear/records.ts';
import { priceWithTax } from '../../../shared/money.ts';
import { isMeasured } from '../../../shared/quantity.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { call } from '../../core/calls.ts';
import { dotted, money } from '../../core/formatting.ts';
import { idsOf, type PickedProduct, ProductChoice, useGroupPrices } from '../../features/catalogue/index.ts';
import { useMakingT } from '../../features/making/index.ts';
import { ClientPicker } from '../../features/quickCreate/index.ts';
import {
  DateField,
  Field,
  FormDialog,
  FormGrid,
  MoneyField,
  minorUnits,
  NumberField,
  TextField,
  type TypedAmount,
  useForm,
} from '../../kit/index.ts';
import { pieceName } from './tabs.ts';

/** Without a pick it is what the client ordered, at the price that was agreed. */
type Piece = { product_id: number; variant_id: number | null; name: string; pick?: PickedProduct };
type Props = {
  /** The open pre-order to change, instead of a new one. Its client stays. */
  preorder?: Preorder;
  onSaved: (preorder: Preorder) => void;
  onClose: () => void;
};

export function PreorderEditor({ preorder, onSaved, onClose }: Props) {
  const { t } = useMakingT();
  // Changing starts from the pre-order's own values, a new one from a single piece. A
  // deposit_requested of 0 becomes null, so the field starts empty instead of showing a zero.
  const form = useForm({
    initial: {
      client: null as CustomerRow | null,
      style: preorder ? pieceOf(preorder) : (null as Piece | null),
      quantity: preorder ? String(preorder.quantity) : '1',
      due_date: preorder?.due_date ?? '',
      notes: preorder?.notes ?? '',
      deposit: (preorder?.deposit_requested || null) as TypedAmount,
    },
    save: async ({ client, style, quantity, due_date, notes, deposit }) => {
      // Returning false ends the save without a call. canSave already asks for a style, but the
      // type still allows null here.
      if (!style) return false;
      const { product_id, variant_id } = style;
      // An amount that reads as nothing or as 0 is sent as 1, and an empty date as null.
      const order = {
        product_id,
        variant_id,
        quantity: readNumber(quantity) || 1,
        due_date: due_date || null,
        notes,
        deposit: minorUnits(deposit),
      };
      // No customer goes along, since the client of an existing pre-order can't be changed here.
      if (preorder) return call('rtw.changePreorder', { ...order, id: preorder.id });
      return client !== null && call('rtw.createPreorder', { ...order, customer_id: client.id });
    },
    done: preorder
      ? { title: t('fashion.rtw.preorder_changed') }
      : { title: t('fashion.rtw.preorder_taken'), body: t('fashion.rtw.preorder_taken_body') },
    failed: preorder ? undefined : t('fashion.rtw.take_failed'),
    onSaved,
    onClose,
  });
  const { client, style } = form.values;
  // An existing pre-order brings its own customer group. For a new one the group follows the
  // chosen client, so the shown price can change when the client does.
  const priceOf = useGroupPrices((preorder ?? client)?.customer_group_id);
  // A roast or biscuits are ordered by the kilo.
  const byWeight = isMeasured(style?.pick?.product ?? preorder ?? {});
  // A fresh pick is priced for the client's group with tax added. Without one the agreed
  // unit_price stands, so opening a pre-order of 90 still shows 90 after the product's price has
  // gone up to 100.
  const price = style?.pick ? priceWithTax(priceOf(style.pick), style.pick.product) : preorder?.unit_price;

  // The client value stays null while changing, so canSave accepts the pre-order in its place.
  // Goods by weight may be ordered in fractions from 0.001 up; others in whole pieces from 1.
  return (
    <FormDialog
      form={form}
      title={preorder ? dotted(preorder.preorder_no, preorder.customer_name) : t('fashion.rtw.new_preorder')}
      saveLabel={preorder ? undefined : t('fashion.rtw.take_preorder')}
      canSave={(preorder !== undefined || client !== null) && style !== null}
    >
      {!preorder && (
        <Field name="client" required label={t('fashion.col.client')}>
          <ClientPicker value={client} onChange={(chosen) => form.set({ client: chosen })} />
        </Field>
      )}
      <Field name="style" required label={t('fashion.production.col.style')}>
        <ProductChoice
          limit={8}
          placeholder={t('fashion.production.which_style')}
          value={style && { name: dotted(style.name, money(price ?? 0)) }}
          onChange={(pick) => form.set({ style: pick && { ...idsOf(pick), name: pick.name, pick } })}
        />
      </Field>
      <FormGrid columns={2}>
        <NumberField
          {...form.field('quantity')}
          whole={!byWeight}
          min={byWeight ? 0.001 : 1}
          max={1000}
          label={t('fashion.rtw.how_many')}
        />
        <DateField {...form.field('due_date')} label={t('fashion.rtw.expected')} />
      </FormGrid>
      <TextField {...form.field('notes')} maxLength={500} label={t('fashion.atelier.notes')} />
      <MoneyField
        {...form.field('deposit')}
        label={t('fashion.atelier.deposit_asked')}
        hint={t('fashion.atelier.deposit_at_till_hint')}
      />
    </FormDialog>
  );
}

/**
 * Leaves pick out on purpose of the price: its absence is what makes the editor show the agreed
 * one.
 */
function pieceOf(preorder: Preorder): Piece {
  const { product_id, variant_id } = preorder;
  return { product_id, variant_id, name: pieceName(preorder) };
}
