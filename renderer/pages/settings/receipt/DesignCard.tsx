/*
 * Offers the receipt designs as a row of buttons, each with a live thumbnail of the current
 * receipt in that design. Edits reach the thumbnails after a pause, while the pressed state
 * follows the receipt at once. Every thumbnail runs its own preview query, so the pause is what
 * keeps typing elsewhere in the designer from starting one query per design on each keystroke.
 */
import { type ReactNode, useId } from 'react';

import { isThermal } from '../../../../shared/printing/paper.ts';
import { RECEIPT_DESIGNS, type ReceiptDesign } from '../../../../shared/printing/receiptLayout.ts';
import type { ReceiptSettings } from '../../../../shared/settings/receipt.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { DocumentFrame } from '../../../features/printPreview/index.ts';
import { SettingsCard } from '../../../features/settings/index.ts';
import { Field, Spinner, useDebounced } from '../../../kit/index.ts';
import type { DesignerProps } from './layoutEdits.ts';

const THUMBNAIL_PAUSE_MS = 400;
/**
 * Page width given to the frame for roll paper; a sheet passes undefined and leaves the width to
 * the frame.
 */
const ROLL_PAGE_PX = 400;

export function DesignCard({ receipt, setReceipt, save }: DesignerProps & { save: ReactNode }) {
  const { t } = useT();
  // `settled` lags behind on purpose and is for pictures alone. Choosing a design must build on
  // `receipt`, or it would undo edits made within the last 400 ms.
  const settled = useDebounced(receipt, THUMBNAIL_PAUSE_MS);
  return (
    <SettingsCard
      title={t('settings.receipt_layouts.design_title')}
      description={t('settings.receipt_layouts.design_description')}
      footer={save}
    >
      <Field group label={t('settings.receipt_layouts.receipt_design')}>
        <div className="receipt-designs">
          {RECEIPT_DESIGNS.map((design) => (
            <DesignThumb
              key={design}
              receipt={settled}
              design={design}
              chosen={design === receipt.design}
              onChoose={() => setReceipt({ ...receipt, design })}
            />
          ))}
        </div>
      </Field>
    </SettingsCard>
  );
}

type ThumbProps = { receipt: ReceiptSettings; design: ReceiptDesign; chosen: boolean; onChoose: () => void };

function DesignThumb({ receipt, design, chosen, onChoose }: ThumbProps) {
  const { t } = useT();
  // The thumbnail's own design replaces the receipt's, so choosing another design leaves this
  // request the same. `keepPrevious` holds the old picture while a new one loads, which limits the
  // spinner to the first load.
  const { data } = useQuery(
    'settings.previewReceipt',
    { receipt: { ...receipt, design } },
    { keepPrevious: true, live: false },
  );
  // Several thumbnails share the page, so each needs its own id to tie the hint to its button.
  const hintId = useId();
  const name = t(`settings.receipt_layouts.layout.${design}`);
  // The preview sits inside a button, hence `inert`: it keeps focus and clicks out of the framed
  // document.
  return (
    <div className="receipt-design">
      <button
        type="button"
        aria-describedby={hintId}
        aria-pressed={chosen}
        aria-label={t('settings.receipt_layouts.design_aria', { name })}
        onClick={onChoose}
      >
        <span className="receipt-design-picture">
          {data ? (
            <DocumentFrame
              inert
              html={data.html}
              title={t('settings.receipt_layouts.design_preview_frame', { name })}
              pageWidth={isThermal(receipt.paper_width) ? ROLL_PAGE_PX : undefined}
            />
          ) : (
            <Spinner />
          )}
        </span>
        <strong>{name}</strong>
      </button>
      <p id={hintId} className="field-hint">
        {t(`settings.receipt_layouts.layout_hint.${design}`)}
      </p>
    </div>
  );
}
