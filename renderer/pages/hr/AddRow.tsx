/*
 * Lays out a one-line form with its add button and, beneath it, the form's error. canSave is given
 * to the form as well as the button, so that both ways of submitting follow it.
 */
import type { ReactNode } from 'react';
import { useT } from '../../core/language.ts';
import { Form, FormError, type FormState, SaveButton } from '../../kit/index.ts';

type Props<Values extends object> = { form: FormState<Values>; canSave?: boolean; children: ReactNode };

/** The fields under a list that add to it. */
export function AddRow<Values extends object>({ form, canSave = true, children }: Props<Values>) {
  const { t } = useT();
  return (
    <Form form={form} canSave={canSave}>
      <div className="hr-add-row">
        {children}
        <SaveButton form={form} variant="ghost" disabled={!canSave}>
          {t('common.actions.add')}
        </SaveButton>
      </div>
      <FormError form={form} />
    </Form>
  );
}
