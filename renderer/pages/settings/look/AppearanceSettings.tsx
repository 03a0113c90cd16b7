/*
 * Edits the stored appearance settings in one form and, apart from that form, offers two actions
 * that run at once. LookCard owns the form, and its fields bind to it by key, so a choice stays in
 * the form until the card is saved. Font and style are tried on the whole window through
 * useTryOut, while depth is shown on a sample row. DiagnosticsCard exports logs and, while the app
 * state asks for it, offers sample data; both go through useAttempt, which supplies the busy flag
 * and is handed the text for a failure.
 */
import { Download, Sparkles } from 'lucide-react';
import type { CSSProperties } from 'react';

import { DENSITIES, SURFACE_STYLES } from '../../../../shared/settings/device.ts';
import { DEPTH_DEFAULT } from '../../../../shared/theme/defaults.ts';
import { refreshBootstrapSoon, useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import type { ThemeChoice } from '../../../core/deviceTheme.ts';
import { useT } from '../../../core/language.ts';
import { SettingsCard, useSettings, useSettingsForm } from '../../../features/settings/index.ts';
import {
  Button,
  ChoiceTile,
  Field,
  type FieldBinding,
  FormGrid,
  Row,
  Segmented,
  SelectField,
  Slider,
  ToggleField,
  useAttempt,
  useSavedFile,
  useToast,
} from '../../../kit/index.ts';
import { resolvedTheme } from '../../../theme/applyTheme.ts';
import { depthVariables } from '../../../theme/depth.ts';
import { FontField } from './FontField.tsx';
import { useTryOut } from './useTryOut.ts';
import './look.css';

/**
 * Each value is both what the form stores and the ending of a translation key, so a new choice
 * also needs its theme_ text.
 */
const THEME_CHOICES = ['system', 'light', 'dark'] as const;

/** How the screens of this computer look. */
export default function AppearanceSettings() {
  return (
    <>
      <LookCard />
      <DiagnosticsCard />
    </>
  );
}

/**
 * The theme field goes two ways: it is stored by the form, and its unsaved value is passed to
 * DepthField so that the sample follows it. Density, touch mode and shortcuts get no trial here.
 */
function LookCard() {
  const { t } = useT();
  const form = useSettingsForm({
    initial: useSettings().appearance,
    patch: (appearance) => ({ appearance }),
  });
  // These run on each render with the unsaved values, so the window follows the form. Leaving the
  // page puts back whatever the settings hold by then, which after a save is the new choice.
  useTryOut('font', form.values.font);
  useTryOut('style', form.values.style);
  return (
    <SettingsCard title={t('settings.appearance.title')} form={form}>
      <FormGrid>
        <SelectField
          {...form.field('theme')}
          label={t('settings.appearance.theme')}
          options={THEME_CHOICES.map((value) => ({ value, label: t(`settings.appearance.theme_${value}`) }))}
        />
        <Field label={t('settings.appearance.style')} hint={t('settings.appearance.style_hint')}>
          <Segmented
            {...form.field('style')}
            options={SURFACE_STYLES.map((value) => ({
              value,
              label: t(`settings.appearance.style_${value}`),
            }))}
          />
        </Field>
      </FormGrid>
      <FontField {...form.field('font')} />
      <FormGrid>
        <SelectField
          {...form.field('density')}
          label={t('settings.appearance.density')}
          options={DENSITIES.map((value) => ({ value, label: t(`settings.appearance.density_${value}`) }))}
        />
      </FormGrid>
      <DepthField {...form.field('depth')} theme={form.values.theme} />
      <ToggleField
        {...form.field('touch_mode')}
        label={t('settings.appearance.touch_mode')}
        hint={t('settings.appearance.touch_mode_hint')}
      />
      <ToggleField
        {...form.field('show_shortcuts')}
        label={t('settings.appearance.show_shortcuts')}
        hint={t('settings.appearance.show_shortcuts_hint')}
      />
    </SettingsCard>
  );
}

/**
 * Picks the ending of a translation key for the slider's label. The tests run from low to high and
 * the first match wins, so their order matters.
 */
function depthWord(depth: number) {
  if (depth <= 0) return 'flat';
  // The limit moves with the default, a quarter above it, so a default above zero is itself
  // described as near_flat. Were DEPTH_DEFAULT raised, this band would grow into the ones below.
  if (depth <= DEPTH_DEFAULT * 1.25) return 'near_flat';
  if (depth < 40) return 'light';
  // Of the depths that get this far, 65 gives raised and 70 gives deep, as the upper limit is
  // exclusive.
  return depth < 70 ? 'raised' : 'deep';
}

/**
 * Puts the depth into words, not a number, and shows it on a few sample controls. The variables
 * are set on the Row alone, so the rest of the window keeps its depth while the slider moves.
 * resolvedTheme turns the choice, which may be 'system', into the theme that depthVariables needs.
 * The Row is inert, so its buttons can't be pressed or reached with the keyboard.
 */
function DepthField({ value, onChange, theme }: FieldBinding<number> & { theme: ThemeChoice }) {
  const { t } = useT();
  return (
    <>
      <Slider
        value={value}
        onChange={onChange}
        min={0}
        max={100}
        step={5}
        hideValue
        label={t('settings.appearance.depth_label', {
          depth: t(`settings.appearance.depth.${depthWord(value)}`),
        })}
        aria-label={t('settings.appearance.depth_aria')}
        hint={t('settings.appearance.depth_hint')}
      />
      <Row
        inert
        gap="m"
        className="depth-preview"
        data-own-depth=""
        style={depthVariables(resolvedTheme(theme), value) as CSSProperties}
      >
        <Button type="button" variant="subtle">
          {t('settings.appearance.preview_button')}
        </Button>
        <Button type="button" variant="primary">
          {t('settings.appearance.preview_pay')}
        </Button>
        <ChoiceTile label={t('settings.appearance.preview_tile')} />
      </Row>
    </>
  );
}

/**
 * The card gets no form, as nothing in it waits to be saved.
 */
function DiagnosticsCard() {
  const { t } = useT();
  const needsDemo = useApp((app) => app.needs_demo);
  const showSaved = useSavedFile();
  const { busy, attempt } = useAttempt();
  // showSaved runs after the call has succeeded, with its result. A rejected call skips it and
  // reaches attempt, which has the failure text.
  const exportLogs = async () =>
    showSaved(await call('app.exportLogs'), { title: t('settings.appearance.toast.logs_exported') });
  return (
    <SettingsCard
      title={t('settings.appearance.diagnostics_title')}
      description={t('settings.appearance.diagnostics_description')}
    >
      <Row>
        <Button
          type="button"
          icon={Download}
          loading={busy}
          onClick={() => attempt(exportLogs, { failed: t('common.toast.did_not_work') })}
        >
          {t('settings.appearance.export_logs')}
        </Button>
        {needsDemo && <SampleDataButton />}
      </Row>
    </SettingsCard>
  );
}

function SampleDataButton() {
  const { t } = useT();
  const { push } = useToast();
  const { busy, attempt } = useAttempt();
  // Seeds first and reports afterwards, since the message quotes the numbers of products and sales
  // that the call returns. It is handed to attempt together with a question, because it adds data
  // to the shop.
  async function load() {
    const { products, sales } = await call('demo.seed');
    push({
      level: 'success',
      title: t('settings.appearance.toast.sample_loaded'),
      body: t('settings.appearance.toast.sample_loaded_body', { products, sales }),
    });
    // DiagnosticsCard shows this button for as long as needs_demo is set in the app state, so that
    // state has to be brought up to date after seeding. A rejected seed never gets here.
    refreshBootstrapSoon();
  }
  return (
    <Button
      type="button"
      icon={Sparkles}
      loading={busy}
      onClick={() =>
        attempt(load, {
          ask: {
            title: t('settings.appearance.load_sample'),
            message: t('settings.appearance.sample_message'),
            confirmLabel: t('settings.appearance.load_sample'),
          },
          failed: t('settings.appearance.toast.sample_failed'),
        })
      }
    >
      {t('settings.appearance.load_sample')}
    </Button>
  );
}
