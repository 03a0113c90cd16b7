/*
 * Edits the fees, the starch price and the express terms that apply to laundry tickets. `valuesOf`
 * turns settings into form values, both at the start and after saving, and `save` turns them back
 * into numbers.
 */
import type { LaundrySettings } from '../../../../shared/laundry/pricing.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import {
  Form,
  FormGrid,
  MoneyField,
  minorUnits,
  NumberField,
  SaveButton,
  TitledCard,
  type TypedAmount,
  useForm,
} from '../../../kit/index.ts';

/**
 * Each name is at once a key of the settings, a form field and the end of a translation key.
 */
const AMOUNTS = ['pickup_fee', 'delivery_fee', 'starch_price'] as const;

function valuesOf(settings: LaundrySettings) {
  // The annotation has the compiler check that these settings can be held as typed amounts. It
  // does not pick them out: at run time this is the whole settings object, and the spread copies
  // its other keys too. `save` therefore names what it sends.
  const amounts: Record<(typeof AMOUNTS)[number], TypedAmount> = settings;
  return {
    ...amounts,
    percent: String(settings.express_surcharge_percent),
    hours: String(settings.express_hours),
  };
}

export function LaundryFees({ settings }: { settings: LaundrySettings }) {
  const { t } = useT();
  const form = useForm({
    initial: valuesOf(settings),
    // Percent and hours are held as text, so they are converted here; the amounts go through
    // `minorUnits`.
    save: (values) =>
      call('laundry.saveSettings', {
        express_surcharge_percent: Number(values.percent),
        express_hours: Number(values.hours),
        pickup_fee: minorUnits(values.pickup_fee),
        delivery_fee: minorUnits(values.delivery_fee),
        starch_price: minorUnits(values.starch_price),
      }),
    // What was stored may be a limit in place of what was typed.
    onSaved: (stored): void => form.set(valuesOf(stored)),
    done: t('trades.services.saved'),
    failed: t('common.toast.could_not_save'),
  });
  return (
    <TitledCard
      title={t('trades.laundry.fees_title')}
      sub={t('trades.laundry.fees_hint')}
      action={<SaveButton form={form} />}
    >
      <Form form={form}>
        <FormGrid columns={3}>
          {AMOUNTS.map((name) => (
            <MoneyField key={name} {...form.field(name)} label={t(`trades.laundry.${name}`)} />
          ))}
          <NumberField {...form.field('percent')} label={t('trades.laundry.express_percent')} />
          <NumberField {...form.field('hours')} label={t('trades.laundry.express_hours')} />
        </FormGrid>
      </Form>
    </TitledCard>
  );
}
