/*
 * Brings together the settings of the till: its look, its selling rules, its cash handling and,
 * where offered, loyalty. One form is created at the top and handed to the groups of fields, so
 * they are checked and saved together. Parts of the page depend on the modules that are on, on the
 * business profile or on a switch in the same form. Opening the customer display and testing the
 * cash drawer are actions that take effect at once and have nothing to do with saving. The card
 * for the customer display keeps its own form.
 */
import { Monitor } from 'lucide-react';
import { sayAgain } from '../../../../shared/i18n/sayAgain.ts';
import { TILE_SIZES } from '../../../../shared/settings/till.ts';
import { digitsOnly } from '../../../../shared/typedNumbers.ts';
import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { SettingsCard, useSettings, useSettingsForm } from '../../../features/settings/index.ts';
import {
  Button,
  Field,
  FormGrid,
  type FormState,
  MoneyField,
  NumberField,
  Row,
  Segmented,
  TextField,
  ToggleField,
  useAttempt,
  useToast,
} from '../../../kit/index.ts';
import { CurrencyRows } from './CurrencyRows.tsx';
import { CustomerDisplaySettingsCard } from './CustomerDisplaySettingsCard.tsx';
import { TillLayoutPicker } from './TillLayoutPicker.tsx';
import { readQuickCash, type TillValues, tillPatch, tillValues } from './tillForm.ts';
import './tillSettings.css';

/**
 * Exactly this many quick amounts still pass; the thirteenth brings up the message.
 */
const MOST_QUICK_AMOUNTS = 12;

/**
 * The groups of fields share this form, so a value set in one group is seen by the others at the
 * next render.
 */
type Props = { form: FormState<TillValues> };

/** How the till looks, and the rules that it sells by. */
export default function PosSettings() {
  const { t } = useT();
  const settings = useSettings();
  const loyaltyOffered = useApp((app) => app.moduleOn('loyalty'));
  // The fields hold till values that tillValues makes from the settings, and tillPatch turns them
  // back into a patch for saving. A new field has to be known to both.
  const form = useSettingsForm({
    initial: tillValues(settings),
    // The text is read into amounts first, and a 0 among them is reported as unreadable. This is
    // tested before the number of amounts, so a list of 13 that contains a 0 gets the message
    // about reading. With neither problem the result is false, which means no error.
    check: ({ quick_cash }) => {
      const amounts = readQuickCash(quick_cash);
      return {
        quick_cash: amounts.includes(0)
          ? t('common.number.amount_unreadable', { example: '5, 10, 20' })
          : amounts.length > MOST_QUICK_AMOUNTS &&
            t('settings.pos.quick_cash_too_many', { count: MOST_QUICK_AMOUNTS }),
      };
    },
    patch: tillPatch,
  });

  return (
    <>
      <SettingsCard title={t('settings.pos.title')} form={form}>
        <OpenDisplay />
        <LookFields form={form} />
        <hr className="till-settings-rule" />
        <SellingFields form={form} />
        <hr className="till-settings-rule" />
        <CashFields form={form} currency={settings.currency} />
        {loyaltyOffered && <LoyaltyFields form={form} />}
      </SettingsCard>
      <CustomerDisplaySettingsCard />
    </>
  );
}

/**
 * Asks the app to open the display and falls back on a browser window when the answer says that it
 * did not.
 */
function OpenDisplay() {
  const { t } = useT();
  const { busy, attempt } = useAttempt();

  // Errors are left to attempt, which has the message for them and keeps the button busy
  // meanwhile.
  async function open() {
    const { opened } = await call('display.open');
    // Everything before the hash is kept and the route is replaced, so '/app#/settings' leads to
    // '/app#/display'.
    if (!opened) window.open(`${location.href.split('#')[0]}#/display`, '_blank');
  }

  return (
    <div className="display-opener">
      <div>
        <strong>{t('settings.pos.display.title')}</strong>
        <p className="till-settings-note">{t('settings.pos.display.hint')}</p>
      </div>
      <Button
        type="button"
        icon={Monitor}
        loading={busy}
        onClick={() => attempt(open, { failed: t('common.state.did_not_work') })}
      >
        {t('settings.pos.display.open')}
      </Button>
    </div>
  );
}

/**
 * Sends a test to the drawer right away. It uses the settings as they are saved, since no form
 * values go with the call.
 */
function TestDrawer() {
  const translator = useT();
  const { t } = translator;
  const toast = useToast();
  const { busy, attempt } = useAttempt();
  // Used in two places: as the title when the answer is not ok, and as the message when the call
  // itself fails.
  const failed = t('settings.pos.drawer.not_opened');

  // A drawer that does not open is a normal answer here, not an exception, so it is shown as a
  // warning together with the message that came back.
  async function test() {
    const { ok, message } = await call('settings.testDrawer');
    toast.push({
      title: ok ? t('settings.pos.drawer.opened') : failed,
      body: sayAgain(translator, message),
      level: ok ? 'success' : 'warning',
    });
  }

  return (
    <Row>
      <Button type="button" loading={busy} onClick={() => attempt(test, { failed })}>
        {t('settings.pos.drawer.test')}
      </Button>
    </Row>
  );
}

/**
 * The tile size appears just while tiles are offered and switched on. Hiding it leaves its value
 * in the form, so switching tiles on again brings back the earlier size. The three switches at the
 * end build their label and hint keys from the field name, so another name in that list needs both
 * texts.
 */
function LookFields({ form }: Props) {
  const { t } = useT();
  // Tiles are hidden by an explicit false alone. Without a profile they are offered.
  const tilesOffered = useApp((app) => app.profile?.pos.showTiles !== false);
  return (
    <>
      <Field group label={t('settings.pos.till_layout')} hint={t('settings.pos.till_layout_hint')}>
        <TillLayoutPicker {...form.field('till_layout')} />
      </Field>
      {tilesOffered && (
        <ToggleField
          {...form.field('show_tiles')}
          label={t('settings.pos.show_tiles')}
          hint={t('settings.pos.show_tiles_hint')}
        />
      )}
      {tilesOffered && form.values.show_tiles && (
        <Field label={t('settings.pos.tile_size')} hint={t('settings.pos.tile_size_hint')}>
          <Segmented
            {...form.field('tile_size')}
            options={TILE_SIZES.map((value) => ({ value, label: t(`settings.pos.size.${value}`) }))}
          />
        </Field>
      )}
      {(['show_brands', 'colour_by_category', 'colourful_buttons'] as const).map((name) => (
        <ToggleField
          key={name}
          {...form.field(name)}
          label={t(`settings.pos.${name}`)}
          hint={t(`settings.pos.${name}_hint`)}
        />
      ))}
    </>
  );
}

/**
 * The barcode prefix replaces the onChange from form.field, and so has to come after the spread;
 * placed before it, the typed text would reach the form without passing through digitsOnly. The
 * prefix shows while the switch for price barcodes is on.
 */
function SellingFields({ form }: Props) {
  const { t } = useT();
  // The switch for selling below zero stock has no use without the inventory module, so it is left
  // out then.
  const countsStock = useApp((app) => app.moduleOn('inventory'));
  return (
    <>
      {countsStock && (
        <ToggleField
          {...form.field('allow_negative_stock')}
          label={t('settings.pos.negative_stock')}
          hint={t('settings.pos.negative_stock_hint')}
        />
      )}
      <ToggleField {...form.field('require_customer')} label={t('settings.pos.require_customer')} />
      <ToggleField {...form.field('open_drawer_on_cash')} label={t('settings.pos.drawer_on_cash')} />
      <TestDrawer />
      <TextField
        {...form.field('quick_cash')}
        dir="ltr"
        label={t('settings.pos.quick_cash')}
        hint={t('settings.pos.quick_cash_hint')}
      />
      <ToggleField
        {...form.field('price_embedded_barcodes')}
        label={t('settings.pos.scale_labels')}
        hint={t('settings.pos.scale_labels_hint')}
      />
      {form.values.price_embedded_barcodes && (
        <TextField
          {...form.field('barcode_prefix')}
          onChange={(typed) => form.set({ barcode_prefix: digitsOnly(typed) })}
          className="scale-prefix"
          maxLength={4}
          placeholder="2"
          label={t('settings.pos.scale_prefix')}
          hint={t('settings.pos.scale_prefix_hint')}
        />
      )}
    </>
  );
}

/**
 * The currency is the business's own, taken from the saved settings and not from this form. It can
 * be empty, and the hint then uses a general wording. The rows of currencies are shown while their
 * switch is on; turning it off here does not clear them from the form.
 */
function CashFields({ form, currency }: Props & { currency: string }) {
  const { t } = useT();
  return (
    <>
      <p className="till-settings-note">{t('settings.pos.shift_note')}</p>
      <MoneyField
        {...form.field('shift_difference')}
        className="till-settings-amount"
        label={t('settings.pos.shift_difference')}
        hint={t('settings.pos.shift_difference_hint')}
      />
      <ToggleField
        {...form.field('currencies_enabled')}
        label={t('settings.pos.currencies')}
        hint={t('settings.pos.currencies_hint', {
          currency: currency || t('settings.pos.currency.your_currency'),
        })}
      />
      {form.values.currencies_enabled && <CurrencyRows {...form.field('currencies')} home={currency} />}
      <MoneyField
        {...form.field('count_approval_above')}
        className="till-settings-amount"
        label={t('settings.pos.count_approval')}
        hint={t('settings.pos.count_approval_hint')}
      />
    </>
  );
}

/**
 * Drawn when the loyalty module is on. It brings its own dividing line, so that no line is left
 * over at the end of the card when loyalty is not offered. The points and their value follow the
 * switch in the form.
 */
function LoyaltyFields({ form }: Props) {
  const { t } = useT();
  return (
    <>
      <hr className="till-settings-rule" />
      <ToggleField
        {...form.field('loyalty_enabled')}
        label={t('settings.pos.loyalty')}
        hint={t('settings.pos.loyalty_hint')}
      />
      {form.values.loyalty_enabled && (
        <FormGrid>
          <NumberField
            {...form.field('points_per_currency_unit')}
            min={0}
            max={1000}
            label={t('settings.pos.loyalty_points_per_unit')}
          />
          <MoneyField {...form.field('redemption_value')} label={t('settings.pos.loyalty_point_value')} />
        </FormGrid>
      )}
    </>
  );
}
