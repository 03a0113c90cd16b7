/*
 * Lets the reader pick a paper for each kind of printed document and look at a sample before
 * saving. The choices live in a settings form over the stored documents. The sample button sends
 * the form's present choice to settings.previewDocument and keeps the returned HTML in local
 * state, which opens the dialog. Closing the dialog clears that state and leaves the form alone.
 */
import { Eye } from 'lucide-react';
import { useState } from 'react';

import {
  type DocumentPaper,
  PRINTED_DOCUMENTS,
  type PrintedDocument,
} from '../../../shared/printing/documentPaper.ts';
import { PAPER_SIZES } from '../../../shared/settings/receipt.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { SettingsCard, useSettingsForm } from '../../features/settings/index.ts';
import { Button, SelectField, useAttempt } from '../../kit/index.ts';
import { SampleDialog } from './SampleDialog.tsx';
import './paperLayout.css';

/**
 * The select shows the choices in this order. Each value needs a text under settings.paper.option,
 * because paperName builds its key from it.
 */
const PAPER_OPTIONS: readonly DocumentPaper[] = ['receipt', 'printer', ...PAPER_SIZES];

/** Which paper each kind of document is laid out for. */
export default function PaperLayoutSettings() {
  const { t } = useT();
  const receiptPaper = useApp((app) => app.settings!.receipt.paper_width);
  const form = useSettingsForm({
    initial: useApp((app) => app.settings!.documents),
    patch: (documents) => ({ documents }),
  });
  const { attempt } = useAttempt();
  // Null means that the dialog is closed.
  const [sample, setSample] = useState<{ title: string; html: string } | null>(null);
  const paperName = (paper: DocumentPaper) => t(`settings.paper.option.${paper}`);
  const kindName = (kind: PrintedDocument) => t(`settings.paper.document.${kind}`);

  // Reads form.values and not the stored settings, so a choice that is not yet saved is the one
  // shown. If the call fails, setSample is not reached and no dialog opens; the attempt around it
  // in the button has the failure text.
  async function showSample(kind: PrintedDocument) {
    const { paper, html } = await call('settings.previewDocument', {
      document: kind,
      paper: form.values[kind],
    });
    // The title names the paper from the reply, not the one that was sent.
    setSample({
      html,
      title: t('settings.paper.preview_title', { document: kindName(kind), paper: paperName(paper) }),
    });
  }

  return (
    <>
      <SettingsCard
        title={t('settings.paper.title')}
        description={t('settings.paper.description', { paper: paperName(receiptPaper) })}
        form={form}
      >
        {PRINTED_DOCUMENTS.map((kind) => (
          <div key={kind} className="document-paper">
            <SelectField
              {...form.field(kind)}
              label={kindName(kind)}
              hint={t(`settings.paper.document_hint.${kind}`)}
              options={PAPER_OPTIONS.map((value) => ({ value, label: paperName(value) }))}
            />
            <Button
              type="button"
              icon={Eye}
              aria-label={t('settings.paper.preview_aria', { document: kindName(kind) })}
              onClick={() =>
                attempt(() => showSample(kind), { failed: t('settings.paper.toast.sample_failed') })
              }
            >
              {t('settings.paper.preview')}
            </Button>
          </div>
        ))}
      </SettingsCard>
      {sample && (
        <SampleDialog
          {...sample}
          description={t('settings.paper.preview_description')}
          onClose={() => setSample(null)}
        />
      )}
    </>
  );
}
