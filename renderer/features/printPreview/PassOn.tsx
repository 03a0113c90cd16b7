/*
 * Saves a document as a PDF, shares it, or sends a sale's receipt by WhatsApp or email. The
 * actions go through `run`, which marks one as running, blocks the buttons meanwhile and turns a
 * failure into a toast. Email takes two steps: the first looks up the customer's address and opens
 * the dialog, the second sends. The dialog's state is `recipient`, held by `PassOn`: null is
 * closed, and any text, even an empty one, is open.
 */
import { FileDown, Mail, Share2 } from 'lucide-react';
import { type FormEvent, useState } from 'react';

import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { errorMessage } from '../../core/refusals.ts';
import { Button, Field, Input, Modal, useSavedFile, useToast } from '../../kit/index.ts';
import { WhatsAppIcon } from './WhatsAppIcon.tsx';
import { whatsAppLink } from './whatsApp.ts';

type PassOnProps = {
  /** Missing while the document is still being prepared. */
  html?: string;
  /** The file's name, without its ending. */
  name: string;
  /** Set where the document is a sale's receipt, which can also be sent to the customer. */
  saleId?: number;
};

type Action = 'pdf' | 'share' | 'whatsapp' | 'email';

/** The ways of a document other than paper. */
export function PassOn({ html = '', name, saleId }: PassOnProps) {
  const { t } = useT();
  const toast = useToast();
  const reportSaved = useSavedFile();
  const maySend = useApp((app) => app.can('sale.reprint'));
  const [running, setRunning] = useState<Action | null>(null);
  const [recipient, setRecipient] = useState<string | null>(null);

  // A failure of `work` ends in the toast, so the click handlers can ignore the promise. The reset
  // in `finally` matters: without it, one failure would leave the buttons disabled.
  async function run(action: Action, work: () => Promise<void>) {
    setRunning(action);
    try {
      await work();
    } catch (failure) {
      toast.push({ title: t('reports.preview.share_failed'), body: errorMessage(failure), level: 'error' });
    } finally {
      setRunning(null);
    }
  }

  const savePdf = () =>
    run('pdf', async () => {
      const saved = await call('documents.pdf', { html, name });
      // An answer without a path names no saved file, so nothing is reported.
      if ('path' in saved) reportSaved(saved, { title: t('reports.preview.pdf_saved') });
    });
  const share = () =>
    run('share', async () => {
      const { shared } = await call('documents.share', { html, name });
      if (shared === 'folder') toast.push({ title: t('reports.preview.share_folder'), level: 'info' });
    });
  const sendByWhatsApp = (id: number) =>
    run('whatsapp', async () => {
      await call('app.openExternal', { url: whatsAppLink(await call('sales.receiptContact', { id })) });
    });
  const askForAddress = (id: number) =>
    run('email', async () => {
      const { email } = await call('sales.receiptContact', { id });
      // A customer without an address gives an empty text rather than null, or the dialog wouldn't
      // open.
      setRecipient(email ?? '');
    });
  const sendByEmail = (id: number, to: string) =>
    run('email', async () => {
      await call('sales.sendReceipt', { id, channel: 'email', recipient: to });
      toast.push({ title: t('reports.preview.email_queued', { to }), level: 'success' });
      // Closes once the call has succeeded; after a failure this isn't reached, and the typed
      // address stays for another try.
      setRecipient(null);
    });

  // An empty `html` counts as not ready, which disables the receipt buttons too, though their
  // calls use the sale's id and not the text.
  const button = (action: Action) => ({ loading: running === action, disabled: !html || running !== null });
  return (
    <span className="pass-on">
      {saleId !== undefined && maySend && (
        <>
          <Button {...button('whatsapp')} onClick={() => sendByWhatsApp(saleId)}>
            <WhatsAppIcon />
            WhatsApp
          </Button>
          <Button icon={Mail} {...button('email')} onClick={() => askForAddress(saleId)}>
            {t('reports.preview.email')}
          </Button>
          <EmailDialog
            recipient={recipient}
            busy={running === 'email'}
            onChange={setRecipient}
            onSend={(to) => sendByEmail(saleId, to)}
          />
        </>
      )}
      <Button icon={Share2} {...button('share')} onClick={share}>
        {t('reports.preview.share')}
      </Button>
      <Button icon={FileDown} {...button('pdf')} onClick={savePdf}>
        PDF
      </Button>
    </span>
  );
}

type EmailDialogProps = {
  /** The address as typed; null while nobody sends anything. */
  recipient: string | null;
  busy: boolean;
  onChange: (recipient: string | null) => void;
  onSend: (recipient: string) => void;
};

function EmailDialog({ recipient, busy, onChange, onSend }: EmailDialogProps) {
  const { t } = useT();
  const to = (recipient ?? '').trim();
  // A rough check of the form: one @, no spaces inside, and a dot after the @ with something on
  // both sides. So `name@shop` fails for lack of a dot, while spaces around the address are
  // already trimmed.
  const complete = /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(to);

  function submit(event: FormEvent) {
    // The submit button sits in the footer outside the form and is tied to it by id, so a click
    // and the Enter key both arrive here. Without this line the browser would submit the form
    // itself and load a page.
    event.preventDefault();
    if (complete) onSend(to);
  }

  return (
    <Modal
      open={recipient !== null}
      onClose={() => onChange(null)}
      size="sm"
      title={t('reports.preview.email')}
      footer={
        <>
          <Button onClick={() => onChange(null)}>{t('common.actions.cancel')}</Button>
          <Button type="submit" form="email-receipt" variant="primary" loading={busy} disabled={!complete}>
            {t('reports.preview.email_send')}
          </Button>
        </>
      }
    >
      <form id="email-receipt" onSubmit={submit}>
        <Field label={t('reports.preview.email_to')} hint={t('reports.preview.email_hint')}>
          <Input
            autoFocus
            type="email"
            value={recipient ?? ''}
            onChange={(event) => onChange(event.target.value)}
          />
        </Field>
      </form>
    </Modal>
  );
}
