/*
 * Holds the cards for the words and the footer links of the sign-in screens. Both cards hand a
 * list from the form to EditedList, which looks after adding, changing and removing entries, while
 * the card decides which inputs an entry has. Every edit gives a new array to the form's onChange,
 * and the lists themselves hold no state.
 */
import { Plus, Trash2 } from 'lucide-react';
import type { ReactNode } from 'react';

import { numberWithin } from '../../../../shared/signIn/cleaning.ts';
import { MAX_CAPTIONS, MAX_LINKS } from '../../../../shared/signIn/design.ts';
import { useT } from '../../../core/language.ts';
import { SettingsCard } from '../../../features/settings/index.ts';
import {
  Button,
  Field,
  type FieldBinding,
  IconButton,
  NumberField,
  Row,
  Section,
  Stack,
  singlePress,
  TextField,
  ToggleField,
} from '../../../kit/index.ts';
import type { SignInFormProps } from './signInForm.ts';

/**
 * Headline, tagline and captions are plain text with a length limit at the input. The seconds are
 * turned into a number at each change and passed through numberWithin with the bounds 0 and 60, so
 * the form holds a number here and not the typed text.
 */
export function WordsCard({ form }: SignInFormProps) {
  const { t } = useT();
  return (
    <SettingsCard title={t('settings.sign_in.words')} description={t('settings.sign_in.words_hint')}>
      <TextField {...form.field('headline')} maxLength={80} label={t('settings.sign_in.headline')} />
      <TextField {...form.field('tagline')} maxLength={160} label={t('settings.sign_in.tagline')} />
      <Section title={t('settings.sign_in.captions')} hint={t('settings.sign_in.captions_hint')}>
        <EditedList
          {...form.field('captions')}
          blank={{ title: '', body: '' }}
          most={MAX_CAPTIONS}
          addLabel={t('settings.sign_in.add_caption')}
        >
          {({ title, body }, change, number) => (
            <>
              <TextField
                value={title}
                onChange={(title) => change({ title })}
                maxLength={80}
                label={t('settings.sign_in.caption_title', { number })}
              />
              <TextField
                value={body}
                onChange={(body) => change({ body })}
                maxLength={200}
                label={t('settings.sign_in.caption_body', { number })}
              />
            </>
          )}
        </EditedList>
      </Section>
      <NumberField
        value={form.values.caption_seconds}
        onChange={(typed) => form.set({ caption_seconds: numberWithin(Number(typed), 0, 60, 0) })}
        label={t('settings.branding.sign_in_seconds')}
        hint={t('settings.branding.sign_in_seconds_hint')}
      />
    </SettingsCard>
  );
}

/**
 * Spaces around a link's address are trimmed at each change, so a pasted address with a space at
 * its end is kept without it. The address field stays left to right in every language. The Field
 * is named links, the same name under which the form's check reports an incomplete link.
 */
export function FooterCard({ form }: SignInFormProps) {
  const { t } = useT();
  return (
    <SettingsCard title={t('settings.sign_in.footer')} description={t('settings.sign_in.footer_hint')}>
      <Field group name="links">
        <EditedList
          {...form.field('links')}
          blank={{ label: '', url: '' }}
          most={MAX_LINKS}
          addLabel={t('settings.sign_in.add_link')}
        >
          {({ label, url }, change) => (
            <>
              <TextField
                value={label}
                onChange={(label) => change({ label })}
                maxLength={40}
                label={t('settings.sign_in.link_label')}
              />
              <TextField
                value={url}
                onChange={(url) => change({ url: url.trim() })}
                dir="ltr"
                maxLength={500}
                placeholder="https://"
                label={t('settings.sign_in.link_url')}
              />
            </>
          )}
        </EditedList>
      </Field>
      <ToggleField
        {...form.field('language_switch')}
        label={t('settings.sign_in.language_switch')}
        hint={t('settings.sign_in.language_switch_hint')}
      />
    </SettingsCard>
  );
}

/**
 * Takes the value and onChange of a form field, so that the result of form.field can be spread
 * straight into the list.
 */
type EditedListProps<Item> = FieldBinding<Item[]> & {
  /**
   * NoInfer keeps this entry from deciding the type: Item comes from the list, and the blank entry
   * has to fit it.
   */
  blank: NoInfer<Item>;
  /**
   * Stops adding at this length. A longer list that is already stored is still shown in full and
   * can be shortened.
   */
  most: number;
  addLabel: string;
  /**
   * Draws the inputs of one entry. The change function takes just the parts that differ, and
   * number counts from 1 for use in labels.
   */
  children: (item: Item, change: (part: Partial<Item>) => void, number: number) => ReactNode;
};

/**
 * Entries have no id, so their position serves as the key. This works while the inputs take their
 * values from the item; local state inside an entry would stay at its position when an earlier
 * entry is removed. A change copies the entry and lays the new part over it: { title: 'A', body:
 * 'B' } changed with { title: 'C' } becomes { title: 'C', body: 'B' }. The blank object can
 * therefore be added repeatedly without being altered.
 */
function EditedList<Item>({
  value: items,
  onChange,
  blank,
  most,
  addLabel,
  children,
}: EditedListProps<Item>) {
  const { t } = useT();
  return (
    <Stack>
      {items.map((item, index) => (
        <div key={index} className="sign-in-entry">
          <Stack gap="s">
            {children(item, (part) => onChange(items.with(index, { ...item, ...part })), index + 1)}
          </Stack>
          <IconButton
            icon={Trash2}
            label={t('common.actions.remove')}
            onClick={singlePress(() => onChange(items.toSpliced(index, 1)))}
          />
        </div>
      ))}
      <Row>
        <Button
          type="button"
          icon={Plus}
          disabled={items.length >= most}
          onClick={() => onChange([...items, blank])}
        >
          {addLabel}
        </Button>
      </Row>
    </Stack>
  );
}
