/*
 * Edits the texts and the logo of the receipt and lets the person try them before saving. The
 * fields write straight into the shared form, while the logo is picked through a call to the main
 * process and comes back later as a path. The sample buttons send the form's present values along
 * with their calls, so they need no saved state. Calls that throw are reported through useAttempt;
 * answers that merely say no are handled where they arrive.
 */
import { Eye, Printer } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import { sayAgain } from '../../../../shared/i18n/sayAgain.ts';

import type { ReceiptSettings } from '../../../../shared/settings/receipt.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { SettingsCard, useStartingText } from '../../../features/settings/index.ts';
import {
  Button,
  Field,
  FormGrid,
  type FormState,
  Input,
  TextareaField,
  TextField,
  useAttempt,
  useToast,
} from '../../../kit/index.ts';
import { SampleDialog } from '../SampleDialog.tsx';
import { type DesignerProps, setShown } from './layoutEdits.ts';

/**
 * Applied at each edit: of 14 pasted lines the first 12 stay, and the rest vanish from the field,
 * whose value is joined from the stored list. An emptied field is stored as one empty line, not as
 * an empty list.
 */
const MAX_EXTRA_LINES = 12;

/** The texts and the logo of the receipt. */
export function WordsCard({ form, save }: { form: FormState<ReceiptSettings>; save: ReactNode }) {
  const { t } = useT();
  const receipt = form.values;
  const header = useStartingText(form.field('header'));
  const footer = useStartingText(form.field('footer'));
  return (
    <SettingsCard
      title={t('settings.receipt.title')}
      description={t('settings.receipt.description')}
      footer={
        <>
          <SampleButtons receipt={receipt} />
          {save}
        </>
      }
    >
      <TextField {...header} label={t('settings.receipt.header')} maxLength={300} dir="auto" />
      <TextareaField {...footer} label={t('settings.receipt.footer')} maxLength={1000} rows={2} dir="auto" />
      <TextareaField
        name="extra_lines"
        label={t('settings.receipt.extra_lines')}
        hint={t('settings.receipt.extra_lines_hint')}
        rows={3}
        dir="auto"
        value={receipt.extra_lines.join('\n')}
        onChange={(text) => form.set({ extra_lines: text.split('\n').slice(0, MAX_EXTRA_LINES) })}
      />
      <FormGrid>
        <TextField
          {...form.field('address')}
          label={t('settings.receipt.address')}
          hint={t('settings.receipt.address_hint')}
          maxLength={300}
        />
        <TextField {...form.field('phone')} label={t('settings.receipt.phone')} type="tel" maxLength={80} />
      </FormGrid>
      <TextField
        {...form.field('tax_id')}
        label={t('settings.receipt.tax_id')}
        hint={t('settings.receipt.tax_id_hint')}
        placeholder={t('settings.receipt.tax_id_placeholder')}
        maxLength={60}
      />
      <LogoField receipt={receipt} setReceipt={form.set} />
      <p className="field-hint">{t('settings.receipt_config.what_shows_pointer')}</p>
    </SettingsCard>
  );
}

function LogoField({ receipt, setReceipt }: DesignerProps) {
  const { t } = useT();
  const { push } = useToast();
  const { busy, attempt } = useAttempt();
  // Storing a picture takes a moment, in which the person may go on typing.
  const latest = useRef(receipt);
  // Renewed at each render, so that choose, begun in an earlier one, builds on the present
  // settings after its wait. Its own receipt would undo what was typed meanwhile.
  latest.current = receipt;
  // A missing path becomes empty text, which brings up the placeholder and leaves out the remove
  // button. A data: path holds the picture itself, so a label stands in for it in the field.
  const path = receipt.logo_path ?? '';

  // There are three answers. A path is stored and the logo switched on in the same change, so a
  // logo hidden before shows up again. No path with supported set changes nothing. No path without
  // it brings the warning.
  async function choose() {
    const chosen = await call('app.selectImage', { name: 'receipt-logo' });
    if (chosen.path) setReceipt(setShown({ ...latest.current, logo_path: chosen.path }, 'logo', true));
    else if (!chosen.supported) {
      push({
        title: t('settings.receipt.toast.not_available'),
        body: t('settings.receipt.toast.not_available_body'),
        level: 'warning',
      });
    }
  }

  return (
    <Field name="logo_path" label={t('settings.receipt.logo')} hint={t('settings.receipt.logo_hint')}>
      <div className="receipt-logo">
        <Input
          readOnly
          value={path.startsWith('data:') ? t('settings.receipt.shared_logo') : path}
          placeholder={t('settings.receipt.no_logo')}
        />
        <Button
          type="button"
          loading={busy}
          onClick={() => attempt(choose, { failed: t('settings.receipt.toast.image_failed') })}
        >
          {t('settings.receipt.choose')}
        </Button>
        {path && (
          <Button type="button" variant="subtle" onClick={() => setReceipt({ ...receipt, logo_path: null })}>
            {t('common.actions.remove')}
          </Button>
        )}
      </div>
    </Field>
  );
}

/** Both use the settings as they stand on the screen, saved or not. */
function SampleButtons({ receipt }: { receipt: ReceiptSettings }) {
  // Kept whole because sayAgain needs the translator itself, not just its t.
  const translator = useT();
  const { t } = translator;
  const { push } = useToast();
  const { busy, attempt } = useAttempt();
  // Null means that the dialog is closed. The text is a copy from the moment of the click, so
  // later edits don't alter an open dialog.
  const [sample, setSample] = useState<string | null>(null);
  // Wraps the work into a click handler, so nothing runs while rendering. Both buttons share one
  // attempt and therefore show as loading together.
  const run = (work: () => Promise<void>) => () =>
    attempt(work, { failed: t('settings.receipt.toast.sample_failed') });

  // The dialog opens only once the answer is there; a failed call leaves it closed.
  const preview = run(async () => setSample((await call('settings.previewReceipt', { receipt })).html));
  const testPrint = run(async () => {
    // A refused print is an ordinary answer with ok false and gets a warning with its message.
    // Only a call that throws gets the general failure text from run.
    const { ok, message } = await call('settings.testPrint', { receipt });
    const title = t(ok ? 'settings.receipt.toast.test_sent' : 'settings.receipt.toast.not_accepted');
    push({ title, body: sayAgain(translator, message), level: ok ? 'success' : 'warning' });
  });

  return (
    <>
      <Button type="button" icon={Eye} loading={busy} onClick={preview}>
        {t('settings.receipt.preview')}
      </Button>
      <Button type="button" icon={Printer} loading={busy} onClick={testPrint}>
        {t('settings.receipt.test_print')}
      </Button>
      {sample !== null && (
        <SampleDialog
          html={sample}
          title={t('settings.receipt.preview_title')}
          description={t('settings.receipt.preview_description')}
          onClose={() => setSample(null)}
        />
      )}
    </>
  );
}
