/*
 * Lays out three independent cards: payment methods, tax rates and the tax-inclusive pricing
 * switch. The first two work alike: a query fills a list, and pressing a row or the add button
 * sets `edited`, which opens the dialog until it closes and sets it back to null. The third is a
 * settings form, with a notice for products priced the other way, offered to those who may edit
 * products. Each list card loads and fails on its own, so trouble with one query leaves the other
 * list usable.
 */
import { ChevronRight, Plus } from 'lucide-react';
import type { ReactNode } from 'react';
import type { PaymentMethod, TaxRate } from '../../../../main/services/settings/records.ts';
import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { SettingsCard, useSettingsForm } from '../../../features/settings/index.ts';
import {
  Badge,
  Button,
  Icon,
  Loaded,
  Notice,
  TableSkeleton,
  ToggleField,
  useAttempt,
  useEditedRow,
} from '../../../kit/index.ts';
import { kindLabel, PaymentMethodDialog } from './PaymentMethodDialog.tsx';
import { TaxRateDialog } from './TaxRateDialog.tsx';
import './payments.css';

/** The ways to pay, the tax rates, and whether prices include tax. */
export default function PaymentSettings() {
  // The cards share no props or state; they can be reordered here freely.
  return (
    <>
      <PaymentMethods />
      <TaxRates />
      <Pricing />
    </>
  );
}

function PaymentMethods() {
  const translator = useT();
  const { t } = translator;
  const methods = useQuery('settings.listPaymentMethods');
  // Holds null, 'new' or the row being edited. The 'new' marker keeps "add one" apart from
  // "nothing open", and becomes an undefined `method` for the dialog. The hook is also given the
  // current rows, since the edited row belongs to that list.
  const [edited, setEdited] = useEditedRow<PaymentMethod, 'new'>(methods.data);
  return (
    <SettingsCard
      title={t('settings.payments.methods.title')}
      description={t('settings.payments.methods.description')}
      footer={
        <Button type="button" icon={Plus} onClick={() => setEdited('new')}>
          {t('settings.payments.methods.add')}
        </Button>
      }
    >
      <Loaded query={methods} waiting={<TableSkeleton rows={5} cols={3} />}>
        {(rows) => (
          <ul className="setting-rows">
            {rows.map((method) => (
              <EditableRow
                key={method.id}
                name={method.name}
                detail={kindLabel(translator, method.kind)}
                onOpen={() => setEdited(method)}
              >
                <Badge tone={method.is_active ? 'ok' : 'neutral'}>
                  {t(method.is_active ? 'settings.payments.badge.active' : 'settings.payments.badge.hidden')}
                </Badge>
              </EditableRow>
            ))}
          </ul>
        )}
      </Loaded>
      {edited && (
        <PaymentMethodDialog method={edited === 'new' ? undefined : edited} onClose={() => setEdited(null)} />
      )}
    </SettingsCard>
  );
}

/**
 * Follows the same pattern as PaymentMethods, but the badge is chosen by rank: a default rate
 * shows the default badge whether or not it is active, another inactive rate shows the hidden
 * badge, and an active rate that isn't the default shows none.
 */
function TaxRates() {
  const { t } = useT();
  const rates = useQuery('settings.listTaxRates');
  const [edited, setEdited] = useEditedRow<TaxRate, 'new'>(rates.data);
  return (
    <SettingsCard
      title={t('settings.payments.taxes.title')}
      description={t('settings.payments.taxes.description')}
      footer={
        <Button type="button" icon={Plus} onClick={() => setEdited('new')}>
          {t('settings.payments.taxes.add')}
        </Button>
      }
    >
      <Loaded query={rates} waiting={<TableSkeleton rows={3} cols={3} />}>
        {(rows) => (
          <ul className="setting-rows">
            {rows.map((rate) => (
              <EditableRow
                key={rate.id}
                name={rate.name}
                detail={`${number(rate.rate)}%`}
                onOpen={() => setEdited(rate)}
              >
                {rate.is_default ? (
                  <Badge tone="info">{t('settings.payments.badge.default')}</Badge>
                ) : (
                  !rate.is_active && <Badge>{t('settings.payments.badge.hidden')}</Badge>
                )}
              </EditableRow>
            ))}
          </ul>
        )}
      </Loaded>
      {edited && (
        <TaxRateDialog rate={edited === 'new' ? undefined : edited} onClose={() => setEdited(null)} />
      )}
    </SettingsCard>
  );
}

function Pricing() {
  const { t } = useT();
  // The assertion requires the app's settings to be loaded before this card renders. This is the
  // stored value, not the one being edited in the form.
  const tax_inclusive_pricing = useApp((app) => app.settings!.tax_inclusive_pricing);
  const mayChangeProducts = useApp((app) => app.can('product.edit'));
  const form = useSettingsForm({
    initial: { tax_inclusive_pricing },
    // The form's one value has the same name as the setting, so it can be sent as it is.
    patch: (values) => values,
  });
  return (
    <SettingsCard
      title={t('settings.payments.pricing.title')}
      description={t('settings.payments.pricing.description')}
      form={form}
    >
      <ToggleField
        {...form.field('tax_inclusive_pricing')}
        label={t('settings.payments.pricing.inclusive')}
        hint={t('settings.payments.pricing.inclusive_hint')}
      />
      {mayChangeProducts && <PricedOtherwise taxInPrices={tax_inclusive_pricing} />}
    </SettingsCard>
  );
}

/** Whoever sets this wrongly notices it on the first receipts, when the products are there already. */
function PricedOtherwise({ taxInPrices }: { taxInPrices: boolean }) {
  // `taxInPrices` comes from the stored setting, so flipping the switch above doesn't change this
  // notice or its question until the new value has been saved and reaches the app's settings.
  const { t } = useT();
  // While the query is loading or has failed the count is 0, and no notice appears.
  const count = useQuery('products.pricedOtherwise').data?.count ?? 0;
  const { attempt, busy } = useAttempt();
  // The question names the effect on prices: 'will_include' when prices are stored with tax
  // inside, 'will_add' when tax goes on top. `busy` disables the button meanwhile, against a
  // second press.
  const change = () =>
    attempt(() => call('products.setTaxInPrices'), {
      ask: {
        title: t('settings.payments.pricing.change_title'),
        message: t(`settings.payments.pricing.${taxInPrices ? 'will_include' : 'will_add'}`),
        confirmLabel: t('settings.payments.pricing.change_them'),
      },
      done: t('settings.payments.pricing.changed'),
      failed: t('common.toast.could_not_save'),
    });
  // The comparison matters: `count && ...` would make React print a bare 0 when there is nothing
  // to change.
  return (
    count > 0 && (
      <Notice
        action={
          <Button type="button" size="sm" disabled={busy} onClick={change}>
            {t('settings.payments.pricing.change_them')}
          </Button>
        }
      >
        {t(`settings.payments.pricing.${taxInPrices ? 'on_top' : 'inside'}`, { count })}
      </Notice>
    )
  );
}

/**
 * `children` is the badge slot. It is rendered inside a button, so it must not hold buttons or
 * links of its own.
 */
type RowProps = { name: string; detail: string; onOpen: () => void; children: ReactNode };

/**
 * The whole row is one real button, which makes it reachable by keyboard without further handlers.
 */
function EditableRow({ name, detail, onOpen, children }: RowProps) {
  return (
    <li>
      <button type="button" onClick={onOpen}>
        <strong>{name}</strong>
        <span>{detail}</span>
        <span>{children}</span>
        <Icon icon={ChevronRight} className="mirrored" />
      </button>
    </li>
  );
}
