/*
 * Edits a list of recipients that the parent owns, one entry at a time. Typed text stays local
 * until it passes the checks, and then a new array goes out through onChange; removing a chip does
 * the same with a filtered array. The table of recipient kinds also serves the test form on the
 * transport card.
 */
import { useState } from 'react';

import {
  isRecipientAddress,
  isRecipientNumber,
  MAX_RECIPIENTS,
} from '../../../shared/notifications/recipients.ts';
import { latinDigits } from '../../../shared/typedNumbers.ts';
import { useT } from '../../core/language.ts';
import { Button, ChipRow, Field, type FieldBinding, Input, RemovableChip, Stack } from '../../kit/index.ts';

/**
 * The const assertion keeps invalidMessage a literal text key, which the translator's typing can
 * check, and lets RecipientListProps derive its allowed kinds from these keys.
 */
export const RECIPIENT_KINDS = {
  email: {
    type: 'email',
    placeholder: 'owner@example.com',
    validate: isRecipientAddress,
    invalidMessage: 'settings.notifications.invalid_email',
  },
  number: {
    type: 'tel',
    placeholder: '+234 800 000 0000',
    validate: isRecipientNumber,
    invalidMessage: 'settings.notifications.invalid_number',
  },
} as const;

type RecipientListProps = FieldBinding<string[]> & {
  kind: keyof typeof RECIPIENT_KINDS;
  label: string;
  hint?: string;
};

/** Edits a list of e-mail addresses or WhatsApp numbers. */
export function RecipientList({ name, value: values, onChange, kind, label, hint }: RecipientListProps) {
  const { t } = useT();
  const { type, placeholder, validate, invalidMessage } = RECIPIENT_KINDS[kind];
  const [typed, setTyped] = useState('');
  const [error, setError] = useState<string>();

  // Called on blur, on Enter and by the button. Clicking the button after typing therefore runs it
  // twice: the blur adds the entry and clears the text, and the click then finds nothing to add. A
  // refused entry stays in the input for correction.
  function add() {
    // Digits are converted before the checks, so a number typed in another script's digits is
    // validated, compared and stored in Latin ones. E-mail addresses are only trimmed.
    const entry = (kind === 'number' ? latinDigits(typed) : typed).trim();
    if (!entry) return;
    if (!validate(entry)) return setError(t(invalidMessage));
    // Entries must stay unique, because the chips use the value as their React key and removal
    // filters out every equal value. The comparison is exact, so letter case counts.
    if (values.includes(entry)) return setError(t('settings.notifications.already_listed'));
    // Checked before adding: a list one short of the maximum still takes an entry, a full one
    // doesn't.
    if (values.length >= MAX_RECIPIENTS)
      return setError(t('settings.notifications.list_full', { count: MAX_RECIPIENTS }));
    onChange([...values, entry]);
    setTyped('');
    setError(undefined);
  }

  return (
    <Stack gap="s">
      <Field name={name} label={label} hint={hint} error={error}>
        <div className="settings-adder">
          <Input
            type={type}
            dir="ltr"
            autoComplete="off"
            placeholder={placeholder}
            value={typed}
            onChange={(event) => setTyped(event.target.value)}
            // Whoever saves at once means this one too.
            onBlur={add}
            onKeyDown={(event) => {
              if (event.key !== 'Enter') return;
              // Enter adds the entry and does not save the form around the list.
              event.preventDefault();
              add();
            }}
          />
          <Button type="button" onClick={add}>
            {t('common.actions.add')}
          </Button>
        </div>
      </Field>
      {values.length === 0 ? (
        <p className="settings-note">{t('settings.notifications.nobody_yet')}</p>
      ) : (
        <ChipRow aria-label={label} className="recipients">
          {values.map((value) => (
            <RemovableChip
              key={value}
              label={value}
              removeLabel={t('settings.notifications.remove_recipient', { value })}
              onRemove={() => onChange(values.filter((other) => other !== value))}
            />
          ))}
        </ChipRow>
      )}
    </Stack>
  );
}
