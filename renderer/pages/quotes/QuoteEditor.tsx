/*
 * Shows a drawer form that writes a new quote or edits a stored one, and sends it with
 * invoices.save. A quote handed in by the caller is shown at once and gives way to the copy that
 * invoices.get loads. Its items become editable lines through storedLine, picked products join or
 * raise lines through withProduct, and lineInput turns the typed figures back into numbers for
 * both the check and the save. Custom fields are kept in a state of their own and join the payload
 * only at saving.
 */
import type { InvoiceWithItems } from '../../../main/services/quotes/records.ts';
import { priceShown } from '../../../shared/catalogue/goods.ts';
import { DEFAULT_VALIDITY_DAYS } from '../../../shared/quotes/quotes.ts';
import { call } from '../../core/calls.ts';
import { today } from '../../core/dates.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { ProductPicker } from '../../features/catalogue/index.ts';
import { CustomFields, useCustomFields } from '../../features/customFields/index.ts';
import { type ChosenCustomer, CustomerChoice } from '../../features/quickCreate/index.ts';
import {
  DateField,
  Field,
  FormDrawer,
  FormGrid,
  type LineColumn,
  LineItems,
  MoneyInput,
  NumberInput,
  TextareaField,
  useForm,
} from '../../kit/index.ts';
import { type EditedLine, lineInput, storedLine, withProduct } from './quoteLines.ts';

type Props = {
  /** Null for a new one. */
  quote: InvoiceWithItems | null;
  onClose: () => void;
};

export function QuoteEditor({ quote: opened, onClose }: Props) {
  const { t } = useT();
  // The 0 is just a placeholder for a new quote, for which the query below is disabled.
  const id = opened?.invoice.id ?? 0;
  // The loaded copy wins as soon as it is there. Until then the quote that was handed in fills the
  // form, and for a new one this stays null.
  const quote = useQuery('invoices.get', { id }, { enabled: opened !== null }).data ?? opened;
  const stored = quote?.invoice;
  // Used twice: as the form's starting customer and as the original that CustomerChoice is given.
  // It is null for a new quote, which then cannot be saved until a customer is chosen.
  const original: ChosenCustomer | null = stored
    ? { id: stored.customer_id, name: stored.customer_name ?? '', phone: stored.customer_phone }
    : null;
  const customFields = useCustomFields('invoices', stored?.uuid ?? null);
  // The draft is named after the quote that was opened, such as "quote 7" or "quote new", so the
  // name does not change when the loaded copy arrives.
  const form = useForm({
    draft: `quote ${opened?.invoice.id ?? 'new'}`,
    initial: {
      customer: original,
      issue_date: stored?.issue_date ?? today(),
      valid_until: stored?.valid_until ?? '',
      lines: quote?.items.map(storedLine) ?? [],
      note: stored?.note ?? '',
    },
    customFields,
    // Finds the first line whose quantity comes out as 0 or less. Text that readNumber gives no
    // number for counts as 0 in lineInput, so it is caught here too. With no such line the message
    // is undefined.
    check: ({ lines }) => {
      const empty = lines.find((line) => lineInput(line).quantity <= 0);
      return { lines: empty && t('sales.invoices.editor.quantity_needed', { name: empty.name }) };
    },
    // The customer is asserted to be there because canSave below demands one. An empty valid_until
    // is left undefined and a blank note becomes null, so neither goes out as an empty string. A
    // null id goes with a new quote.
    save: ({ customer, issue_date, valid_until, lines, note }) =>
      call('invoices.save', {
        id: stored?.id ?? null,
        customer_id: customer!.id,
        issue_date,
        valid_until: valid_until || undefined,
        note: note.trim() || null,
        lines: lines.map(lineInput),
        custom_fields: customFields.payload(),
      }),
    done: t(stored ? 'sales.invoices.editor.updated' : 'sales.invoices.editor.created'),
    failed: t('sales.invoices.editor.save_failed'),
    onClose,
  });
  const { customer, lines } = form.values;

  // Puts both the column and the item into the accessible name, because the same inputs repeat on
  // each line.
  const nameOf = (field: string, { name }: EditedLine) =>
    t('sales.invoices.editor.line_field', { field, name });
  // Builds the price and the discount column from one recipe. The key picks which amount of the
  // line is read and which one a change writes.
  const moneyColumn = (header: string, key: 'unit_price' | 'discount_amount'): LineColumn<EditedLine> => ({
    header,
    width: 140,
    cell: (line, change) => (
      <MoneyInput
        aria-label={nameOf(header, line)}
        value={line[key]}
        onChange={(amount) => change({ [key]: amount })}
      />
    ),
  });

  return (
    <FormDrawer
      form={form}
      size="lg"
      title={
        stored
          ? t('sales.invoices.editor.edit_title', { number: stored.invoice_no })
          : t('sales.invoices.new_quote')
      }
      saveLabel={t('sales.invoices.editor.save')}
      cancelLabel={t('common.actions.close')}
      canSave={customer !== null && lines.length > 0}
      enterSaves={false}
    >
      <Field name="customer" required label={t('sales.invoices.col.customer')}>
        <CustomerChoice
          {...form.field('customer')}
          original={original}
          placeholder={t('sales.invoices.editor.choose_customer')}
        />
      </Field>
      <FormGrid>
        <DateField {...form.field('issue_date')} required label={t('sales.invoices.col.issued')} />
        <DateField
          {...form.field('valid_until')}
          label={t('sales.invoices.col.valid_until')}
          hint={!stored && t('sales.invoices.editor.valid_hint', { days: DEFAULT_VALIDITY_DAYS })}
        />
      </FormGrid>
      <LineItems
        label={t('sales.invoices.items')}
        lines={lines}
        onChange={(changed) => form.set({ lines: changed })}
        lineKey={(line) => line.key}
        lineName={(line) => line.name}
        columns={[
          { header: t('sales.invoices.col.item'), cell: (line) => line.name },
          {
            header: t('sales.invoices.col.qty'),
            width: 100,
            // The input admits 0, for instance while somebody is retyping, and the form's check is
            // what refuses it.
            cell: (line, change) => (
              <NumberInput
                aria-label={nameOf(t('sales.invoices.col.qty'), line)}
                min={0}
                value={line.quantity}
                onChange={(quantity) => change({ quantity })}
              />
            ),
          },
          moneyColumn(t('sales.invoices.col.unit'), 'unit_price'),
          moneyColumn(t('sales.invoices.col.discount'), 'discount_amount'),
        ]}
      >
        <Field label={t('sales.invoices.editor.add_item')}>
          <ProductPicker
            allowCreate="sell"
            limit={8}
            placeholder={t('sales.invoices.editor.search_catalogue')}
            detail={(product) => money(priceShown(product))}
            onPick={(pick) => form.set({ lines: withProduct(lines, pick) })}
          />
        </Field>
      </LineItems>
      <TextareaField
        {...form.field('note')}
        data-scan-input="false"
        rows={3}
        maxLength={2000}
        label={t('sales.invoices.editor.note')}
        hint={t('sales.invoices.editor.note_hint')}
      />
      <CustomFields state={customFields} />
    </FormDrawer>
  );
}
