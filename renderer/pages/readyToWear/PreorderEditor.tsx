import type { Preorder } from '../../../main/services/readyToWear/records.ts';
import { priceWithTax } from '../../../shared/money.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { call } from '../../core/calls.ts';
import { money } from '../../core/formatting.ts';
import { type PickedProduct, ProductChoice } from '../../features/catalogue/index.ts';
import { useMakingT } from '../../features/making/index.ts';
import { type Client, ClientPicker } from '../../features/quickCreate/index.ts';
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

type Props = { onTaken: (preorder: Preorder) => void; onClose: () => void };

export function PreorderEditor({ onTaken, onClose }: Props) {
  const { t } = useMakingT();
  const form = useForm({
    initial: () => ({
      client: null as Client | null,
      style: null as PickedProduct | null,
      quantity: '1',
      due_date: '',
      notes: '',
      deposit: null as TypedAmount,
    }),
    save: async ({ client, style, quantity, due_date, notes, deposit }) =>
      client !== null &&
      style !== null &&
      call('rtw.createPreorder', {
        customer_id: client.id,
        product_id: style.product.id,
        variant_id: style.variant?.id ?? null,
        quantity: readNumber(quantity) || 1,
        due_date: due_date || null,
        notes,
        deposit: minorUnits(deposit),
      }),
    done: { title: t('fashion.rtw.preorder_taken'), body: t('fashion.rtw.preorder_taken_body') },
    failed: t('fashion.rtw.take_failed'),
    onSaved: onTaken,
    onClose,
  });
  const { client, style } = form.values;

  return (
    <FormDialog
      form={form}
      title={t('fashion.rtw.new_preorder')}
      saveLabel={t('fashion.rtw.take_preorder')}
      canSave={client !== null && style !== null}
    >
      <Field name="client" required label={t('fashion.col.client')}>
        <ClientPicker value={client} onChange={(chosen) => form.set({ client: chosen })} />
      </Field>
      <Field name="style" required label={t('fashion.production.col.style')}>
        <ProductChoice
          limit={8}
          placeholder={t('fashion.production.which_style')}
          value={style && { name: `${style.name} · ${money(priceWithTax(style.price, style.product))}` }}
          onChange={(pick) => form.set({ style: pick })}
        />
      </Field>
      <FormGrid columns={2}>
        <NumberField {...form.field('quantity')} whole min={1} max={1000} label={t('fashion.rtw.how_many')} />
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
