/*
 * Lists the fixed assets and, for those who may post, lets them add one, run depreciation for a
 * month and dispose of one. Adding and disposing are forms whose save function sends the values,
 * converted from what was typed, and returns what the next step needs. Both take part of their
 * request from a payment or cash hook that is itself built on the form. The tab keeps only the
 * asset being disposed of and the values that carry over to the next new asset.
 */
import { Truck } from 'lucide-react';
import { useState } from 'react';
import type { FixedAsset } from '../../../main/services/banking/records.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { call, useOnce } from '../../core/calls.ts';
import { today } from '../../core/dates.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useDatedState } from '../../core/useDatedState.ts';
import { PAID_BY_BANK, useAssetPayment } from '../../features/assets/index.ts';
import { useCashPlace } from '../../features/cash/index.ts';
import { CustomFields, useCustomFields } from '../../features/customFields/index.ts';
import {
  Badge,
  Button,
  DateField,
  Field,
  Form,
  FormDialog,
  FormGrid,
  List,
  MoneyField,
  MonthInput,
  minorUnits,
  NumberField,
  SaveButton,
  Stack,
  TextField,
  TitledCard,
  ToggleField,
  type TypedAmount,
  useAttempt,
  useForm,
  useToast,
} from '../../kit/index.ts';

export function AssetsTab({ canPost }: { canPost: boolean }) {
  const { t } = useT();
  const assets = useQuery('finance.assets');
  const [disposed, setDisposed] = useState<FixedAsset | null>(null);
  // Each new asset starts a fresh form, with the date and the life of the one before.
  const [next, setNext] = useState(() => ({ key: 0, purchase_date: today(), life_months: '36' }));
  // A new key makes React drop the card and mount a fresh one. After an asset with a life of 60 is
  // added under key 0, the card comes back under key 1 with name and cost empty, but with 60 and
  // the same purchase date.
  const { key, ...kept } = next;
  return (
    <Stack>
      {canPost && <NewAssetCard key={key} {...kept} onAdded={(used) => setNext({ ...used, key: key + 1 })} />}
      {canPost && <DepreciationBar />}
      <List
        label={t('reports.accounting.tab.assets')}
        query={assets}
        rows={assets.data}
        columns={[
          { title: t('reports.accounting.asset'), field: 'name' },
          { title: t('reports.accounting.bought'), field: 'purchase_date', as: 'date' },
          { title: t('reports.accounting.cost'), field: 'cost', as: 'money' },
          { title: t('reports.accounting.used_up'), field: 'depreciated', as: 'money' },
          {
            title: t('reports.accounting.worth_now'),
            field: 'book_value',
            as: 'money',
            strong: true,
            phone: 'end',
          },
          {
            title: t('reports.accounting.status'),
            field: 'status',
            as: 'status',
            cell: ({ status }) =>
              status === 'active' ? (
                <Badge tone="ok">{t('reports.accounting.in_use')}</Badge>
              ) : (
                <Badge>{t('reports.accounting.disposed')}</Badge>
              ),
          },
          canPost && {
            title: t('reports.accounting.disposal'),
            sort: false,
            phone: 'bare',
            // Only an active asset can be disposed of, so the cell of another one stays empty.
            cell: (asset) =>
              asset.status === 'active' && (
                <Button size="sm" onClick={() => setDisposed(asset)}>
                  {t('reports.accounting.dispose')}
                </Button>
              ),
          },
        ]}
        empty={{
          icon: Truck,
          title: t('reports.accounting.no_assets'),
          message: t('reports.accounting.no_assets_message'),
        }}
      />
      {disposed && <DisposalDialog asset={disposed} onClose={() => setDisposed(null)} />}
    </Stack>
  );
}

/**
 * Both are the texts from the form fields and not converted values, so they can go straight into
 * the next form.
 */
type Kept = { purchase_date: string; life_months: string };

function NewAssetCard({ onAdded, ...kept }: Kept & { onAdded: (used: Kept) => void }) {
  const { t } = useT();
  const once = useOnce();
  const answers = useCustomFields('fixed_assets', null);
  const form = useForm({
    // The kept values are spread last, so the date and life from the asset before take precedence
    // over the starting values above them.
    initial: () => ({
      name: '',
      cost: null as TypedAmount,
      salvage: null as TypedAmount,
      ...PAID_BY_BANK,
      ...kept,
    }),
    customFields: answers,
    // The payment used here is declared further down, because its hook needs the form first. That
    // works since save runs only on submit, after the render has set it; calling save during the
    // render would throw.
    async save({ name, cost, salvage, purchase_date, life_months }) {
      // Amounts are converted to minor units here, since the form holds them as typed. A life that
      // reads as zero or as no number is sent as 1 month.
      await once('finance.addAsset', {
        name,
        cost: minorUnits(cost),
        salvage: minorUnits(salvage),
        purchase_date,
        life_months: readNumber(life_months) || 1,
        ...payment,
        custom_fields: answers.payload(),
      });
      // Reaches the tab through onSaved. The life goes back as it was typed and not as the number
      // that was sent, since it fills a text value in the next form.
      return { purchase_date, life_months };
    },
    refusals: {
      'errors.finance.what_worth_end_less_than_cost': 'salvage',
      'errors.finance.say_how_many_months_will_last': 'life_months',
    },
    done: t('reports.accounting.asset_added'),
    failed: t('reports.accounting.could_not_do'),
    onSaved: onAdded,
  });
  const { paymentFields, payment } = useAssetPayment(form);
  // An asset needs a name that is not just spaces and a cost above zero. The form and its button
  // get the same answer, so the two cannot disagree.
  const canSave = form.values.name.trim() !== '' && minorUnits(form.values.cost) > 0;
  return (
    <TitledCard title={t('reports.accounting.add_asset')}>
      <Form form={form} canSave={canSave}>
        <div className="field-bar">
          <TextField
            {...form.field('name')}
            required
            maxLength={200}
            className="wide"
            label={t('reports.accounting.what_it_is')}
          />
          <MoneyField {...form.field('cost')} required label={t('reports.accounting.cost')} />
          <MoneyField {...form.field('salvage')} label={t('reports.accounting.worth_at_end')} />
          <DateField
            {...form.field('purchase_date')}
            happened
            max={today()}
            required
            label={t('reports.accounting.bought')}
          />
          <NumberField {...form.field('life_months')} label={t('reports.accounting.lasts_months')} />
          {paymentFields}
          <SaveButton form={form} disabled={!canSave}>
            {t('common.actions.add')}
          </SaveButton>
        </div>
        <CustomFields state={answers} />
      </Form>
    </TitledCard>
  );
}

/**
 * Runs depreciation for one month for all assets at once; no single asset is chosen here. The run
 * goes through attempt, which keeps the button busy and reports a failure, so run itself handles
 * only success.
 */
function DepreciationBar() {
  const { t } = useT();
  const { push } = useToast();
  const { busy, attempt } = useAttempt();
  // The first seven characters of the day are its month: 2024-03-15 gives 2024-03.
  const [month, setMonth] = useDatedState(() => today().slice(0, 7));

  async function run() {
    // A count of 0 is a normal outcome and not a failure. The message then names the month instead
    // of an amount, so the user can see which month had nothing left to do.
    const { assets: count, total } = await call('finance.depreciate', { month });
    const title =
      count > 0
        ? t('reports.accounting.depreciated', { amount: money(total), count })
        : t('reports.accounting.nothing_to_depreciate', { month });
    push({ title, level: 'success' });
  }

  return (
    <div className="field-bar">
      <Field label={t('reports.accounting.depreciate_for')}>
        <MonthInput value={month} since="" onChange={setMonth} />
      </Field>
      <Button loading={busy} onClick={() => attempt(run, { failed: t('reports.accounting.could_not_do') })}>
        {t('reports.accounting.run_depreciation')}
      </Button>
    </div>
  );
}

/**
 * Asks what an asset was sold for, when, and whether in cash, and shows the gain or loss before
 * anything is saved.
 */
function DisposalDialog({ asset, onClose }: { asset: FixedAsset; onClose: () => void }) {
  const { t } = useT();
  const { id, name, book_value, purchase_date } = asset;
  // Serves both the hint while typing and the message after saving. With a book value of 50000 and
  // proceeds of 30000 the gain is -20000, which gives the written-off text with 20000, as the
  // wording already tells the direction. Breaking even counts as a gain of 0.
  const outcome = (gain: number) =>
    t(gain >= 0 ? 'reports.accounting.sold_gain' : 'reports.accounting.written_off', {
      amount: money(Math.abs(gain)),
    });
  const form = useForm({
    // Starts on the later of today and the purchase date, so the first value is not before the
    // field's minimum. Sorting as text works because the dates are written year first: 2024-05-20
    // and 2024-06-01 sort in that order, and the second is taken.
    initial: () => ({
      proceeds: null as TypedAmount,
      date: [today(), purchase_date].sort()[1]!,
      in_cash: false,
      place: null as string | null,
    }),
    // As in the form for a new asset, said comes from a hook below that needs this form, and is
    // read only once save runs.
    async save({ proceeds, date, in_cash }) {
      const sold = { proceeds: minorUnits(proceeds), date, paid_to: in_cash ? '1000' : '1010' };
      // The message after saving uses the gain that the call returns, while the hint before it is
      // worked out from the book value loaded with the list.
      const { gain } = await call('finance.disposeAsset', { id, ...sold, ...said });
      return outcome(gain);
    },
    // Receives what save returned, which is already the finished text.
    done: (title) => title,
    failed: t('reports.accounting.could_not_do'),
    onClose,
  });
  const { in_cash, date } = form.values;
  const proceeds = minorUnits(form.values.proceeds);
  // The place for the cash matters only when cash comes in, so it is asked for with the switch on
  // and proceeds above zero. An asset that is written off for nothing needs none.
  const { placeField, said } = useCashPlace({
    ...form.field('place'),
    enabled: in_cash && proceeds > 0,
    cameIn: true,
    amount: proceeds,
    day: date,
  });
  return (
    <FormDialog form={form} title={name} saveLabel={t('reports.accounting.dispose')}>
      <FormGrid>
        <MoneyField
          {...form.field('proceeds')}
          autoFocus
          label={t('reports.accounting.sold_for')}
          hint={outcome(proceeds - book_value)}
        />
        <DateField
          {...form.field('date')}
          happened
          min={purchase_date}
          max={today()}
          required
          label={t('reports.accounting.date')}
        />
      </FormGrid>
      <ToggleField {...form.field('in_cash')} label={t('reports.eod.by_cash')} />
      {placeField}
    </FormDialog>
  );
}
