import type { ReactNode } from 'react';

import { useT } from '../../core/language.ts';
import { Button, Card, CardHeader, Form, type FormControls, FormError, SaveButton } from '../../kit/index.ts';
import './settingsCard.css';

export type SettingsCardProps = {
  title: string;
  description?: ReactNode;
  /** From `useSettingsForm` or `useForm`: the card then has Save and Discard, which work once something changed. */
  form?: FormControls;
  /** In place of "Save changes". */
  saveLabel?: string;
  children: ReactNode;
  /** The card's other actions. */
  footer?: ReactNode;
};

/** A titled group of settings. */
export function SettingsCard({ title, description, form, saveLabel, children, footer }: SettingsCardProps) {
  const { t } = useT();
  return (
    <Card padded={false} className="settings-card">
      <CardHeader title={title} sub={description} />
      <div className="settings-fields">{form ? <Form form={form}>{children}</Form> : children}</div>
      {(form || footer) && (
        <footer>
          {form && <FormError form={form} />}
          {form?.changed && (
            <Button type="button" variant="subtle" disabled={form.busy} onClick={form.reset}>
              {t('common.form.discard')}
            </Button>
          )}
          {footer}
          {form && (
            <SaveButton form={form} disabled={!form.changed}>
              {saveLabel ?? t('common.actions.save_changes')}
            </SaveButton>
          )}
        </footer>
      )}
    </Card>
  );
}
