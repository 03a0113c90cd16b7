/*
 * Shows the sample receipt held by the surrounding provider and picks its frame by paper: a
 * thermal roll gets the canvas with movable lines, other paper a plain document frame. The HTML
 * comes from the context and the settings from the props, so the two can differ for a moment after
 * an edit.
 */
import { isThermal } from '../../../../shared/printing/paper.ts';
import { useT } from '../../../core/language.ts';
import { DocumentFrame } from '../../../features/printPreview/index.ts';
import { Card, CardHeader, Notice, Spinner } from '../../../kit/index.ts';
import type { DesignerProps } from './layoutEdits.ts';
import { ReceiptPaperCanvas } from './ReceiptPaperCanvas.tsx';
import { useSample } from './SampleProvider.tsx';

/** The sample receipt beside the form. The last good one stays while the next is made, and when that fails. */
export function ReceiptLivePreview({ receipt, setReceipt }: DesignerProps) {
  const { t } = useT();
  const { data, loading, error } = useSample();
  // Its absence, not loading, brings the spinner, so a refresh leaves the old sample standing.
  const html = data?.html;
  // Follows the edited settings at once, while html may still be the sample for the former paper.
  const roll = isThermal(receipt.paper_width);
  const heading = t('settings.receipt_layouts.live_preview');
  const title = t('settings.receipt_layouts.live_preview_frame');
  return (
    <Card padded={false} className="receipt-preview" role="region" aria-label={heading}>
      <CardHeader
        title={heading}
        sub={t(roll ? 'settings.receipt_config.adjust_hint' : 'settings.receipt_layouts.live_preview_hint')}
      />
      {loading && html && <span className="receipt-updating">{t('settings.receipt_layouts.updating')}</span>}
      <div className="receipt-preview-body">
        {!html && <Spinner label={t('settings.receipt_layouts.preparing')} />}
        {html && roll && <ReceiptPaperCanvas {...{ receipt, setReceipt, html, title }} />}
        {html && !roll && <DocumentFrame html={html} title={title} className="outlined" />}
        {error && <Notice tone="bad">{t('settings.receipt_config.preview_failed', { error })}</Notice>}
      </div>
    </Card>
  );
}
