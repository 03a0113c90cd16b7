import type { KeyboardEvent, ReactNode } from 'react';
import { useT } from '../../core/language.ts';
import { useImageUploading } from '../../core/uploads.ts';
import { Button, type ButtonProps } from '../buttons/Button.tsx';
import { classes } from '../classes.ts';
import { Sheet, type SheetProps } from '../panels/Sheet.tsx';
import { Notice } from '../states.tsx';
import { isScannersEnter } from '../strayInput.ts';
import { FieldRegistryContext } from './fieldRegistry.ts';
import type { FormControls } from './useForm.ts';
import '../inputs/field.css';

export type FormProps = {
  form: FormControls;
  /** Disables every field, for a person who may look but not change. */
  readOnly?: boolean;
  /** False disables Save. Prefer `required` and `check`, which say what is missing. */
  canSave?: boolean;
  /** Turn it off where Enter leads on to the next line. */
  enterSaves?: boolean;
  className?: string;
  children: ReactNode;
};

/** The fields of a `useForm`, one under the other. On a page, add `FormError` and `SaveButton` where they belong. */
export function Form({ form, readOnly, canSave = true, enterSaves = true, className, children }: FormProps) {
  const uploading = useImageUploading();
  const submit = () => !readOnly && canSave && !uploading && void form.submit();

  // The browser would press the first button of the form, whatever that does.
  function onKeyDown(event: KeyboardEvent<HTMLFormElement>) {
    const { target, currentTarget } = event;
    if (event.key !== 'Enter' || event.defaultPrevented || isScannersEnter(event.nativeEvent)) return;
    if (!(target instanceof HTMLInputElement) || !currentTarget.contains(target)) return;
    event.preventDefault();
    if (!enterSaves || target.type === 'search') return;
    // After the render, in which a date field hands over what Enter completed.
    queueMicrotask(() => currentTarget.requestSubmit());
  }

  return (
    <form
      id={form.id}
      noValidate
      data-changed={form.changed ? '' : undefined}
      onKeyDown={onKeyDown}
      onSubmit={(event) => {
        event.preventDefault();
        // A button without a type submits too, though it was put there for something else.
        if (event.nativeEvent.submitter?.hasAttribute('type') !== false) submit();
      }}
    >
      <FieldRegistryContext value={form.registry}>
        <fieldset disabled={readOnly} className={classes('form-fields', className)}>
          {children}
        </fieldset>
      </FieldRegistryContext>
    </form>
  );
}

/** Saves the form; it may stand outside the `Form`. */
export function SaveButton({
  form,
  disabled,
  children,
  ...props
}: Omit<ButtonProps, 'form'> & { form: FormControls }) {
  const { t } = useT();
  const uploading = useImageUploading();
  return (
    <Button
      variant="primary"
      title={form.busy ? t('common.state.saving') : undefined}
      {...props}
      type="submit"
      form={form.id}
      loading={form.busy}
      disabled={disabled || form.waiting}
    >
      {uploading ? t('common.image_source.uploading') : (children ?? t('common.actions.save'))}
    </Button>
  );
}

/** The refusal that belongs to no field. */
export function FormError({ form }: { form: FormControls }) {
  return form.error ? <Notice tone="bad">{form.error}</Notice> : null;
}

export type FormDialogProps = FormProps &
  Pick<SheetProps, 'title' | 'description' | 'size' | 'widthPx'> & {
    saveLabel?: string;
    cancelLabel?: string;
    /** Draws Save as a danger button. */
    danger?: boolean;
    /** At the start of the button row, such as Delete. */
    actions?: ReactNode;
  };

/** A form in a dialog, with Cancel and Save. Draw it while it is open: `{edited && <Editor … />}`. */
export function FormDialog(props: FormDialogProps) {
  return <FormSheet {...props} placement="center" />;
}

/** The same at the side of the window, for a long form. */
export function FormDrawer(props: FormDialogProps) {
  return <FormSheet {...props} placement="side" />;
}

function FormSheet(props: FormDialogProps & Pick<SheetProps, 'placement'>) {
  const {
    title,
    description,
    size,
    widthPx,
    placement,
    saveLabel,
    cancelLabel,
    danger,
    actions,
    ...formProps
  } = props;
  const { form, readOnly, canSave } = formProps;
  const { t } = useT();
  return (
    <Sheet
      {...{ title, description, size, widthPx, placement }}
      onClose={form.requestClose}
      footer={
        <>
          <FormError form={form} />
          {actions}
          <span className="push" />
          <Button type="button" disabled={form.busy} onClick={form.close}>
            {cancelLabel ?? t(readOnly ? 'common.actions.close' : 'common.actions.cancel')}
          </Button>
          {!readOnly && (
            <SaveButton form={form} variant={danger ? 'danger' : 'primary'} disabled={canSave === false}>
              {saveLabel}
            </SaveButton>
          )}
        </>
      }
    >
      <Form {...formProps} />
    </Sheet>
  );
}
