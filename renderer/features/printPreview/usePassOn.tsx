/*
 * Passes a document on as a PDF, through the share function, by WhatsApp or by e-mail, and hands
 * the preview the buttons and the e-mail row to place. The actions go through run(), which marks
 * the one in progress and reports failures, so a second cannot be started from the buttons
 * meanwhile. E-mail takes two steps: the first fetches the known address and opens the row, the
 * second sends to what is typed there. WhatsApp and e-mail exist only for sales, and the desktop
 * app and the browser share and open links in different ways.
 */
import { FileDown, Mail, Share2 } from 'lucide-react';
import { type FormEvent, useState } from 'react';

import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { appKind } from '../../core/hostVersion.ts';
import { useT } from '../../core/language.ts';
import { failureNotice } from '../../core/refusals.ts';
import { Button, TextField, useResetOnChange, useSavedFile, useToast } from '../../kit/index.ts';
import type { PrintPreviewRequest } from './usePrintPreview.ts';
import { WhatsAppIcon } from './WhatsAppIcon.tsx';
import { whatsAppLink } from './whatsApp.ts';

type Action = 'pdf' | 'share' | 'whatsapp' | 'email';

/**
 * Without bytes it gives an empty file, which is enough to ask the browser whether it can share a
 * PDF.
 */
const pdfFile = (name: string, bytes: BlobPart[] = []) => new File(bytes, name, { type: 'application/pdf' });

/** The ways of a document other than paper: the buttons, and the row in which an e-mail address is typed. */
export function usePassOn(request: PrintPreviewRequest & { open: boolean }) {
  const { open, html = '', title, reference, source, sourceId } = request;
  const { t } = useT();
  const toast = useToast();
  const reportSaved = useSavedFile();
  const maySend = useApp((app) => app.can('sale.reprint'));
  const mayEmail = useApp((app) => app.can('sale.create'));
  const [running, setRunning] = useState<Action | null>(null);
  // Null means that the row is closed; an empty text is an open row with no address yet.
  const [recipient, setRecipient] = useState<string | null>(null);
  const name = reference || title;
  // Undefined for documents that are not a sale and for people without the permission, which hides
  // WhatsApp, e-mail and the address row together.
  const saleId = source === 'sale' && maySend ? sourceId : undefined;
  const onDesktop = appKind() === 'desktop';
  useResetOnChange(`${open} ${name}`, () => setRecipient(null));

  async function run(action: Action, work: () => Promise<void>) {
    setRunning(action);
    try {
      await work();
    } catch (failure) {
      // The person closed the share sheet.
      if (failure instanceof DOMException && failure.name === 'AbortError') return;
      toast.push(failureNotice(t('reports.preview.share_failed'), failure));
    } finally {
      setRunning(null);
    }
  }

  async function savePdf() {
    const saved = await call('documents.pdf', { html, name });
    // Without a path in the answer there is no saved file to report, and the action ends without a
    // message.
    if ('path' in saved) reportSaved(saved, { title: t('reports.preview.pdf_saved') });
  }

  async function share() {
    if (onDesktop) {
      const { shared } = await call('documents.share', { html, name });
      if (shared === 'folder') toast.push({ title: t('reports.preview.share_folder'), level: 'info' });
      return;
    }
    // The browser shares the file itself, so the PDF is asked for as base64 instead of as a saved
    // file.
    const pdf = await call('documents.pdf', { html, name, inline: true });
    if (!('base64' in pdf)) return;
    // atob() gives one character per byte, so the character codes are the bytes of the PDF.
    const bytes = Uint8Array.from(atob(pdf.base64), (character) => character.charCodeAt(0));
    await navigator.share({ title, files: [pdfFile(pdf.name, [bytes])] });
  }

  async function sendByWhatsApp(id: number) {
    const url = whatsAppLink(await call('sales.receiptContact', { id }));
    if (onDesktop) await call('app.openExternal', { url });
    else window.open(url, '_blank', 'noopener');
  }

  async function askForAddress(id: number) {
    // A customer without a known address still gets the row, just empty.
    setRecipient((await call('sales.receiptContact', { id })).email ?? '');
  }

  async function sendByEmail(id: number, to: string) {
    const { queued } = await call('sales.sendReceipt', { id, channel: 'email', recipient: to });
    if (queued) toast.push({ title: t('reports.preview.email_queued', { to }), level: 'success' });
    else toast.push({ title: t('reports.preview.email_sent_before', { to }), level: 'info' });
    // Reached only if the call succeeded. After a failure the row stays open with the typed
    // address, ready for another try.
    setRecipient(null);
  }

  // Both e-mail steps run under the same action. The button in the bar shows progress only while
  // the address is fetched; once the row is open, its own send button does.
  const button = (action: Action, work: () => Promise<void>) => ({
    loading: running === action && (action !== 'email' || recipient === null),
    disabled: !html || running !== null,
    onClick: () => run(action, work),
  });
  // canShare is missing in some browsers, and the optional call then hides the button instead of
  // failing.
  const canShare = onDesktop || navigator.canShare?.({ files: [pdfFile('document.pdf')] });

  return {
    buttons: (
      <span className="pass-on">
        {saleId && (
          <>
            <Button {...button('whatsapp', () => sendByWhatsApp(saleId))}>
              <WhatsAppIcon />
              WhatsApp
            </Button>
            {mayEmail && (
              <Button icon={Mail} {...button('email', () => askForAddress(saleId))}>
                {t('reports.preview.email')}
              </Button>
            )}
          </>
        )}
        {canShare && (
          <Button icon={Share2} {...button('share', share)}>
            {t('reports.preview.share')}
          </Button>
        )}
        <Button icon={FileDown} {...button('pdf', savePdf)}>
          PDF
        </Button>
      </span>
    ),
    emailRow: saleId && recipient !== null && (
      <EmailRow
        recipient={recipient}
        running={running}
        onChange={setRecipient}
        onSend={(to) => run('email', () => sendByEmail(saleId, to))}
      />
    ),
  };
}

type EmailRowProps = {
  recipient: string;
  running: Action | null;
  /** Null closes the row. */
  onChange: (recipient: string | null) => void;
  onSend: (recipient: string) => void;
};

function EmailRow({ recipient, running, onChange, onSend }: EmailRowProps) {
  const { t } = useT();
  const to = recipient.trim();
  const ready = /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(to) && running === null;

  function submit(event: FormEvent) {
    event.preventDefault();
    // React passes it up to the form of whichever screen opened the preview.
    event.stopPropagation();
    if (ready) onSend(to);
  }

  return (
    <form className="email-row" noValidate onSubmit={submit}>
      <TextField
        autoFocus
        type="email"
        dir="ltr"
        label={t('reports.preview.email_to')}
        hint={t('reports.preview.email_hint')}
        value={recipient}
        onChange={onChange}
      />
      <Button type="button" onClick={() => onChange(null)}>
        {t('common.actions.cancel')}
      </Button>
      <Button type="submit" variant="primary" loading={running === 'email'} disabled={!ready}>
        {t('reports.preview.email_send')}
      </Button>
    </form>
  );
}
