/** The parts of the new-order form around its garments. */

import { CalendarPlus } from 'lucide-react';
import { ORDER_TYPES } from '../../../../shared/fashion/orders.ts';
import { money, moneyInput } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { orderTypeWord, priorityWord } from '../../../features/atelier/index.ts';
import { ClientPicker } from '../../../features/quickCreate/index.ts';
import { useSettings } from '../../../features/settings/index.ts';
import {
  Button,
  DateField,
  DateTimeField,
  FormGrid,
  type FormState,
  MoneyField,
  Row,
  SelectField,
  Stack,
  TextField,
} from '../../../kit/index.ts';
import { Amounts } from '../Amounts.tsx';
import { MeasurementsField } from '../MeasurementsField.tsx';
import { useStaffOptions } from '../useStaffOptions.ts';
import { type Draft, draftMoney } from './draft.ts';

type Props = { form: FormState<Draft> };

/**
 * Limits only the button that adds a fitting. With 2 booked the button offers number 3, and with 3
 * it disappears, while a draft that already holds more still shows a field for each.
 */
const MOST_FITTINGS = 3;

/**
 * Choosing a client clears the chosen measurements in the same form.set, because a measurement
 * version is looked up under one customer. Setting the client alone would leave the earlier
 * client's version on the draft. The measurements field waits for a client, since it needs that
 * client's id.
 */
export function ClientFields({ form }: Props) {
  const { client } = form.values;
  return (
    <Stack>
      <ClientPicker
        value={client}
        onChange={(chosen) => form.set({ client: chosen, measurement_version_id: null })}
      />
      {client && <MeasurementsField {...form.field('measurement_version_id')} customerId={client.id} />}
    </Stack>
  );
}

/** What a new order has and the alteration of an earlier one has not, around the ready-by time that both have. */
export function BespokeFields({ form }: Props) {
  // The word helpers take the whole language object, while plain labels need only its t function,
  // so both are kept.
  const words = useT();
  const { t } = words;
  // These percentages only fill the labels of the priority choices. The surcharge itself is worked
  // out by draftMoney in MoneyFields, from the same fashion settings.
  const { express_surcharge_percent, rush_surcharge_percent } = useSettings().fashion;
  const designers = useStaffOptions(t('fashion.atelier.not_assigned'), { withRole: true });
  // One text value per booked fitting, where an empty string is a fitting without a time yet.
  // Edits go through with() and a spread, which build new arrays, so the array held by the form is
  // never changed in place. Entries are only replaced or appended here, which keeps the index
  // usable as the key.
  const { fittings } = form.values;
  return (
    <>
      <FormGrid columns={3}>
        <SelectField
          {...form.field('order_type')}
          label={t('fashion.atelier.kind')}
          options={ORDER_TYPES.map((value) => ({ value, label: orderTypeWord(words, value) }))}
        />
        <TextField
          {...form.field('occasion')}
          label={t('fashion.atelier.occasion')}
          placeholder={t('fashion.atelier.occasion_placeholder')}
          maxLength={160}
        />
        <DateField {...form.field('event_date')} label={t('fashion.atelier.event_date')} />
      </FormGrid>
      <FormGrid>
        <SelectField
          {...form.field('priority')}
          label={t('fashion.atelier.priority')}
          options={[
            { value: 'normal', label: t('fashion.priority.normal') },
            { value: 'express', label: t('fashion.atelier.express_pct', { pct: express_surcharge_percent }) },
            { value: 'rush', label: t('fashion.atelier.rush_pct', { pct: rush_surcharge_percent }) },
          ]}
        />
        <SelectField
          {...form.field('designer_id')}
          label={t('fashion.atelier.designer')}
          options={designers}
        />
        <DateField
          {...form.field('measurement_date')}
          happened
          label={t('fashion.atelier.measured_on_label')}
        />
        <DateField {...form.field('fabric_ready_date')} label={t('fashion.atelier.fabric_ready_by')} />
        <ReadyByField form={form} />
        {fittings.map((moment, index) => (
          <DateTimeField
            key={index}
            label={t('fashion.atelier.fitting_n', { n: index + 1 })}
            defaultTime="11:00"
            value={moment}
            onChange={(typed) => form.set({ fittings: fittings.with(index, typed) })}
          />
        ))}
      </FormGrid>
      {fittings.length < MOST_FITTINGS && (
        <Row>
          <Button
            type="button"
            size="sm"
            icon={CalendarPlus}
            onClick={() => form.set({ fittings: [...fittings, ''] })}
          >
            {t('fashion.atelier.book_fitting_n', { n: fittings.length + 1 })}
          </Button>
        </Row>
      )}
    </>
  );
}

/**
 * Stands on its own so that it can be shown without the other bespoke fields. BespokeFields places
 * the same component inside its grid, so both uses write expected_at.
 */
export function ReadyByField({ form }: Props) {
  const { t } = useT();
  return (
    <DateTimeField {...form.field('expected_at')} label={t('fashion.atelier.ready_by')} defaultTime="17:00" />
  );
}

/**
 * The two flags act separately: ofEarlierOrder removes the discount field and isFree removes the
 * deposit field. Neither changes the sums, which come from the draft.
 */
type MoneyProps = Props & { ofEarlierOrder: boolean; isFree: boolean };

/**
 * Recalculates the amounts from the draft on each render, so no total is stored in the form where
 * it could fall behind the garments, priority or discount.
 */
export function MoneyFields({ form, ofEarlierOrder, isFree }: MoneyProps) {
  const words = useT();
  const { t } = words;
  const { fashion } = useSettings();
  // The suggested deposit is shown as a row and as the placeholder of the deposit field, but is
  // never written to the draft. A deposit left blank therefore stays blank in the form values.
  const { garments, surcharge, total, suggested } = draftMoney(form.values, fashion);
  // Follows the order type in the draft and not ofEarlierOrder. For an alteration the suggested
  // row and the placeholder go away, yet a deposit can still be typed unless isFree is set.
  const asksDeposit = form.values.order_type !== 'alteration';
  const priority = priorityWord(words, form.values.priority);
  return (
    <Stack>
      <Amounts
        rows={[
          { label: t('fashion.atelier.garments'), value: money(garments) },
          surcharge > 0 && { label: t('fashion.atelier.surcharge', { priority }), value: money(surcharge) },
        ]}
      />
      {!ofEarlierOrder && <MoneyField {...form.field('discount')} label={t('fashion.atelier.discount')} />}
      <Amounts
        rows={[
          { label: t('fashion.col.total'), value: money(total), strong: true },
          asksDeposit && {
            label: t('fashion.atelier.deposit_pct', { pct: fashion.deposit_percent }),
            value: money(suggested),
          },
        ]}
      />
      {!isFree && (
        <MoneyField
          {...form.field('deposit')}
          label={t('fashion.atelier.deposit_asked')}
          hint={t('fashion.atelier.deposit_at_till_hint')}
          placeholder={asksDeposit ? moneyInput(suggested) : ''}
        />
      )}
    </Stack>
  );
}
