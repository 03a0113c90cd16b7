/*
 * Shows a button that fetches printable HTML over the given channel and opens it in the print
 * preview. `attempt` reports a failure under the `failed` text, and the preview is drawn for as
 * long as `usePrintPreview` holds a request.
 */
import { Printer } from 'lucide-react';
import { call } from '../../../core/calls.ts';
import { PrintPreview, usePrintPreview } from '../../../features/printPreview/index.ts';
import { Button, useAttempt } from '../../../kit/index.ts';

type Props = {
  channel: 'qr.tableCards' | 'qrCatalogue.card';
  label: string;
  /** Of the preview, and of the toast when the cards can't be made. */
  title: string;
  failed: string;
  disabled?: boolean;
};

export function PrintCardsButton({ channel, label, title, failed, disabled }: Props) {
  const preview = usePrintPreview();
  const { attempt } = useAttempt();
  // Both channels answer with `html` and use the same job type and source.
  const show = () =>
    preview.showAsync(
      { jobType: 'report', title, source: 'qr_table' },
      async () => (await call(channel)).html,
    );
  return (
    <>
      <Button
        type="button"
        size="sm"
        icon={Printer}
        disabled={disabled}
        onClick={() => attempt(show, { failed })}
      >
        {label}
      </Button>
      {preview.request && <PrintPreview {...preview.request} open onClose={preview.hide} />}
    </>
  );
}
