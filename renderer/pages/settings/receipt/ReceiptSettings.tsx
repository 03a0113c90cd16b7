/*
 * Puts one form behind all the receipt cards and guards it with two permissions: receipt.configure
 * opens the screen, and settings.manage allows saving. The cards write into the form's values, and
 * the same values go to the sample provider, so the preview follows edits that aren't saved. The
 * provider must enclose the cards, since the live preview reads its sample from there.
 */
import { Lock } from 'lucide-react';

import type { ReceiptSettings as Receipt } from '../../../../shared/settings/receipt.ts';
import { useApp } from '../../../core/app.ts';
import { useT } from '../../../core/language.ts';
import { useSettingsForm } from '../../../features/settings/index.ts';
import { EmptyState, Form, Notice, SaveButton } from '../../../kit/index.ts';
import { CodeCard } from './CodeCard.tsx';
import { DesignCard } from './DesignCard.tsx';
import { PaperCard, rangeProblems, TaxCard } from './PrintingCards.tsx';
import { ReceiptElementsCard } from './ReceiptElementsCard.tsx';
import { ReceiptLayoutCard } from './ReceiptLayoutCard.tsx';
import { ReceiptLivePreview } from './ReceiptLivePreview.tsx';
import { SampleProvider } from './SampleProvider.tsx';
import { WordsCard } from './WordsCard.tsx';
import './receipt.css';

/** What every sale's receipt says, how it looks, and how this till prints it. */
export default function ReceiptSettings() {
  const { t } = useT();
  const allowed = useApp((app) => app.can('receipt.configure'));
  if (allowed) return <ReceiptSettingsForm />;
  return (
    <EmptyState
      icon={Lock}
      title={t('settings.receipt_config.admin_only_title')}
      message={t('settings.receipt_config.admin_only_message')}
    />
  );
}

/**
 * A component of its own, so that the form's hooks run only for those let in; hooks can't follow
 * the early return above.
 */
function ReceiptSettingsForm() {
  const { t } = useT();
  const maySave = useApp((app) => app.can('settings.manage'));
  const form = useSettingsForm<Receipt>({
    initial: useApp((app) => app.settings!.receipt),
    check: (receipt) => rangeProblems(receipt, t),
    patch: (receipt) => ({ receipt }),
  });
  const receipt = form.values;

  // The designer cards take the whole settings and hand back whole settings, unlike the cards that
  // get the form and work with its fields.
  const designer = { receipt, setReceipt: form.set };
  // The same button stands in several cards. The patch holds the whole receipt, so saving from one
  // card includes the edits of the others. Form gets the same two conditions as canSave, so change
  // them together.
  const save = (
    <SaveButton form={form} disabled={!form.changed || !maySave}>
      {t('common.actions.save_changes')}
    </SaveButton>
  );
  return (
    <div className="receipt-settings">
      {!maySave && <Notice tone="warn">{t('settings.receipt.cannot_save')}</Notice>}
      <SampleProvider receipt={receipt}>
        <Form form={form} canSave={maySave && form.changed} className="receipt-cards">
          <WordsCard form={form} save={save} />
          <ReceiptLayoutCard {...designer} save={save} />
          <ReceiptElementsCard {...designer} save={save} />
          <ReceiptLivePreview {...designer} />
          <PaperCard form={form} />
          <TaxCard form={form} save={save} />
          <DesignCard {...designer} save={save} />
          <CodeCard {...designer} save={save} />
        </Form>
      </SampleProvider>
    </div>
  );
}
