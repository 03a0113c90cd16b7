/*
 * Chooses the layout of the sign-in screens, for all of them or one by one, and then the placement
 * options those layouts need. Two values must be kept apart: `form.values.layout` may be
 * `'platform'`, meaning that the supplier's is followed, while the `layout` prop is the actual
 * layout in force. `LayoutCard` writes the choices, and `PlacementCard` works out from the same
 * form which groups of options to show.
 */
import {
  FORM_POSITIONS,
  LAYOUTS,
  LOGO_POSITIONS,
  SIGN_IN_SCREENS,
  type SignInLayout,
} from '../../../../shared/signIn/design.ts';
import { useT } from '../../../core/language.ts';
import { SettingsCard } from '../../../features/settings/index.ts';
import {
  ChoiceTile,
  ChoiceTiles,
  Field,
  Section,
  Segmented,
  SelectField,
  Stack,
  Toggle,
  ToggleField,
} from '../../../kit/index.ts';
import type { SignInFormProps } from './signInForm.ts';

/** `layout` is the one in force: the supplier's while the form follows that. */
type Props = SignInFormProps & { layout: SignInLayout };

/**
 * A tile is pressed when it matches the layout in force, so the supplier's choice shows even while
 * the form holds `'platform'`; clicking a tile stores that layout and so ends the following.
 * Turning the toggle off stores the layout in force, which keeps the look as it was: if the
 * supplier uses `cover`, the form goes from `'platform'` to `'cover'`.
 */
export function LayoutCard({ form, layout }: Props) {
  const { t } = useT();
  // Holds each screen's own layout. A screen with no entry counts as `'default'`, the same as all;
  // choosing that option again stores the word and doesn't remove the entry. Each change copies
  // the other screens' entries, since `set` is given the whole `screens` object.
  const { screens } = form.values;
  return (
    <SettingsCard title={t('settings.sign_in.title')} description={t('settings.sign_in.intro')}>
      <fieldset className="sign-in-layouts" aria-label={t('settings.sign_in.layout')}>
        <ChoiceTiles least={260}>
          {LAYOUTS.map((one) => (
            <ChoiceTile
              key={one}
              label={t(`settings.sign_in.layout.${one}`)}
              pressed={one === layout}
              onClick={() => form.set({ layout: one })}
            >
              <small>{t(`settings.sign_in.layout.${one}_hint`)}</small>
              <span className="layout-thumb" data-layout={one} />
            </ChoiceTile>
          ))}
        </ChoiceTiles>
      </fieldset>
      <Toggle
        checked={form.values.layout === 'platform'}
        onChange={(follow) => form.set({ layout: follow ? 'platform' : layout })}
        label={t('settings.sign_in.follow_supplier')}
        hint={t('settings.sign_in.follow_supplier_hint')}
      />
      <Section title={t('settings.sign_in.per_screen')} hint={t('settings.sign_in.per_screen_hint')}>
        <Stack>
          {SIGN_IN_SCREENS.map((screen) => (
            <SelectField
              key={screen}
              value={screens[screen] ?? 'default'}
              onChange={(own) => form.set({ screens: { ...screens, [screen]: own } })}
              label={t(`settings.sign_in.screen.${screen}`)}
              options={[
                { value: 'default', label: t('settings.sign_in.same_as_all') },
                ...LAYOUTS.map((value) => ({ value, label: t(`settings.sign_in.layout.${value}`) })),
              ]}
            />
          ))}
        </Stack>
      </Section>
    </SettingsCard>
  );
}

/**
 * Start and end, not left and right, so the names hold in both reading directions. Their labels
 * come from the same `settings.sign_in.position.*` keys as the form positions.
 */
const SIDES = ['start', 'end'] as const;
const ON_A_PHONE = ['hide', 'banner'] as const;

/** Offers the choices of the layouts that some screen uses. */
export function PlacementCard({ form, layout }: Props) {
  const { t } = useT();
  // Gathers the common layout and each screen's own. With `split` in force and `cover` set for one
  // screen, both groups of options appear. A stored `'default'` may land in the set too, but
  // matches neither test. Options that disappear keep their values in the form, as hiding them
  // sets nothing.
  const used = new Set([layout, ...Object.values(form.values.screens)]);
  return (
    <SettingsCard title={t('settings.sign_in.placement')}>
      <SelectField
        {...form.field('logo_position')}
        label={t('settings.sign_in.logo_position')}
        hint={t('settings.sign_in.logo_position_hint')}
        options={LOGO_POSITIONS.map((value) => ({ value, label: t(`settings.sign_in.logo.${value}`) }))}
      />
      {used.has('split') && (
        <>
          <Field label={t('settings.sign_in.image_side')}>
            <Segmented
              {...form.field('image_side')}
              options={SIDES.map((value) => ({ value, label: t(`settings.sign_in.position.${value}`) }))}
            />
          </Field>
          <SelectField
            {...form.field('mobile')}
            label={t('settings.sign_in.mobile')}
            hint={t('settings.sign_in.mobile_hint')}
            options={ON_A_PHONE.map((value) => ({ value, label: t(`settings.sign_in.mobile.${value}`) }))}
          />
        </>
      )}
      {used.has('cover') && (
        <>
          <Field label={t('settings.sign_in.form_position')}>
            <Segmented
              {...form.field('form_position')}
              options={FORM_POSITIONS.map((value) => ({
                value,
                label: t(`settings.sign_in.position.${value}`),
              }))}
            />
          </Field>
          <ToggleField {...form.field('glass')} label={t('settings.sign_in.glass')} />
        </>
      )}
    </SettingsCard>
  );
}
