import { createContext, type ReactNode, useContext } from 'react';

import { useT } from '../../core/language.ts';
import {
  Button,
  Card,
  CardHeader,
  classes,
  Form,
  type FormControls,
  FormError,
  SaveButton,
} from '../../kit/index.ts';
import './settingsCard.css';

const SharedFormId = createContext<string | null>(null);

/** One form over several cards. Each card that is given the same `form` gets buttons that save all of them. */
export function SettingsForm({ form, children }: { form: FormControls; children: ReactNode }) {
  return (
    <SharedFormId value={form.id}>
      <Form form={form}>{children}</Form>
    </SharedFormId>
  );
}

export type SettingsCardProps = {
  title: string;
  description?: ReactNode;
  /** From `useSettingsForm` or `useForm`: the card then has Save and Discard, which work once something changed. */
  form?: FormControls;
  /** In place of "Save changes". */
  saveLabel?: string;
  /** Beside the title. */
  action?: ReactNode;
  /** For a table that reaches the card's edges. */
  flush?: boolean;
  children?: ReactNode;
  /** The card's other actions. */
  footer?: ReactNode;
};

/** A titled group of settings. */
export function SettingsCard(props: SettingsCardProps) {
  const { title, description, form, saveLabel, action, flush, children, footer } = props;
  const { t } = useT();
  const sharedFormId = useContext(SharedFormId);
  return (
    <Card padded={false} className="settings-card">
      <CardHeader title={title} sub={description} action={action} />
      {children && (
        <div className={classes('settings-fields', flush && 'flush')}>
          {form && form.id !== sharedFormId ? <Form form={form}>{children}</Form> : children}
        </div>
      )}
      {(form || footer) && (
        <footer data-changed={form?.changed ? '' : undefined}>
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
