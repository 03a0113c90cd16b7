/** The fields of the printer dialog that depend on the connection. The tests use the printer as it is saved. */

import { useState } from 'react';

import type { PrinterReachability, SystemPrinter } from '../../../main/platform/records.ts';
import { sayAgain } from '../../../shared/i18n/sayAgain.ts';
import { PRINT_PLACEMENT_LIMITS } from '../../../shared/printing/documentPaper.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import {
  Button,
  FormGrid,
  type FormState,
  NumberField,
  Row,
  SelectField,
  TextField,
  useAttempt,
  useToast,
} from '../../kit/index.ts';
import type { PrinterValues } from './printerValues.ts';

/**
 * The id is undefined until the printer has been saved. The tests need it, because they send only
 * the id and none of the form's values.
 */
type Props = { form: FormState<PrinterValues>; printerId: number | undefined };

/**
 * Serves USB and the other attached printers with the same options; only the label and the hint
 * differ.
 */
export function SystemPrinterField({
  form,
  printers,
}: Pick<Props, 'form'> & { printers: readonly SystemPrinter[] }) {
  const { t } = useT();
  const { connection, systemName } = form.values;
  // A chosen printer that the system doesn't list at the moment gets an option of its own, so the
  // select can still show it. With Bar chosen and only Kitchen and Office listed, the options are
  // the default, Bar, Kitchen and Office. When no name is chosen, the default entry covers it.
  const unlisted = systemName && !printers.some(({ name }) => name === systemName);
  const isUsb = connection === 'usb';
  return (
    <SelectField
      {...form.field('systemName')}
      label={t(isUsb ? 'settings.printers.field.device' : 'settings.printers.field.windows_printer')}
      hint={isUsb ? t('settings.printers.field.device_hint') : undefined}
      options={[
        { value: '', label: t('settings.printers.field.default_printer') },
        ...(unlisted ? [{ value: systemName, label: systemName }] : []),
        ...printers.map(({ name, displayName }) => ({ value: name, label: displayName })),
      ]}
    />
  );
}

/**
 * Language and resolution are asked only for label printers. The connection test appears once the
 * printer has an id.
 */
export function NetworkFields({ form, printerId }: Props) {
  const translator = useT();
  const { t } = translator;
  const { busy, attempt } = useAttempt();
  // Null means there is no result to show. The status paragraph is rendered even then, because
  // screen readers announce changes to a live region more reliably when it is already on the page.
  const [result, setResult] = useState<PrinterReachability | null>(null);

  function test(printer_profile_id: number) {
    // Removes the previous answer first. If the new call fails, no old result is left standing
    // beside the button.
    setResult(null);
    // A printer that can't be reached is still an answer: it has ok false and its message appears
    // beside the button. Only a call that fails itself leads to the failed text.
    return attempt(() => call('printing.testConnection', { printer_profile_id }).then(setResult), {
      failed: t('settings.printers.toast.could_not_test'),
    });
  }

  return (
    <>
      <TextField
        {...form.field('address')}
        dir="ltr"
        spellCheck={false}
        label={t('settings.printers.field.address')}
        hint={t('settings.printers.field.address_hint')}
      />
      {form.values.kind === 'label' && (
        <FormGrid>
          <SelectField
            {...form.field('label_language')}
            label={t('settings.printers.field.language')}
            hint={t('settings.printers.field.language_hint')}
            options={[
              { value: 'tspl', label: t('settings.printers.language.tspl') },
              { value: 'zpl', label: t('settings.printers.language.zpl') },
            ]}
          />
          <SelectField
            {...form.field('dpi')}
            label={t('settings.printers.field.dpi')}
            hint={t('settings.printers.field.dpi_hint')}
            options={[203, 300].map((value) => ({ value, label: `${value} dpi` }))}
          />
        </FormGrid>
      )}
      {printerId && (
        <div className="connection-test">
          <Button type="button" loading={busy} onClick={() => test(printerId)}>
            {t('settings.printers.test_connection')}
          </Button>
          <p role="status" dir="auto" className={result?.ok ? 'printer-good' : 'printer-bad'}>
            {result && sayAgain(translator, result.message)}
          </p>
        </div>
      )}
    </>
  );
}

/**
 * The printable width may not exceed the chosen paper: on 58 mm paper the maximum is 58, or the
 * general limit if that is lower. It follows paper_width as the form changes, before anything is
 * saved.
 */
export function PlacementFields({ form, printerId }: Props) {
  const translator = useT();
  const { t } = translator;
  const toast = useToast();
  const { busy, attempt } = useAttempt();
  // The offset limits are spread into the number field as they are, so their names must match its
  // props. The width limits are passed one by one because the maximum also depends on the paper.
  const { left_offset, printable_width } = PRINT_PLACEMENT_LIMITS;
  // Shared by both ways to fail: an answer with ok false and a call that throws.
  const failed = t('settings.printers.placement.test_failed');

  // Throws if the call does, which the attempt around it handles. An answer with ok false does not
  // throw, so it gets its error toast here, with the message from the main process.
  async function printRuler(printer_profile_id: number) {
    const { ok, message } = await call('printing.alignmentTest', { printer_profile_id });
    const sent = t('settings.printers.placement.test_sent');
    toast.push(
      ok
        ? { title: sent, body: t('settings.printers.placement.test_read'), level: 'success' }
        : { title: failed, body: sayAgain(translator, message), level: 'error' },
    );
  }

  // The test button stays visible but disabled for an unsaved printer, with a note to save first.
  // The check in onClick also narrows the id to a number for TypeScript.
  return (
    <section className="printer-section">
      <header>
        <h3>{t('settings.printers.placement.title')}</h3>
        <p className="printer-note">{t('settings.printers.placement.hint')}</p>
      </header>
      <FormGrid>
        <NumberField
          {...form.field('print_left_mm')}
          {...left_offset}
          label={t('settings.printers.placement.left')}
          placeholder={t('settings.printers.placement.as_driver')}
        />
        <NumberField
          {...form.field('print_width_mm')}
          min={printable_width.min}
          max={Math.min(printable_width.max, form.values.paper_width)}
          label={t('settings.printers.placement.width')}
          placeholder={t('settings.printers.placement.as_driver')}
        />
      </FormGrid>
      <Row>
        <Button
          type="button"
          size="sm"
          loading={busy}
          disabled={!printerId}
          onClick={() => printerId && attempt(() => printRuler(printerId), { failed })}
        >
          {t('settings.printers.placement.test')}
        </Button>
        {!printerId && <span className="printer-note">{t('settings.printers.placement.save_first')}</span>}
      </Row>
    </section>
  );
}
