/*
 * Shows the label sheet as it will be printed, with its size, its warnings and a hint on how to
 * print it. The size and the hint come from the template's geometry, whereas the pages and
 * warnings come from the sheet query, whose error takes the place of the size. The parent's
 * controls are placed between the heading and the warnings.
 */
import { Tags } from 'lucide-react';
import { type ReactNode, useMemo, useRef } from 'react';

import type { LabelSheetLayout } from '../../../main/services/printing/labels/records.ts';
import { labelGeometry } from '../../../shared/labels/geometry.ts';
import type { LabelTemplate } from '../../../shared/labels/template.ts';
import { clamp } from '../../../shared/rounding.ts';
import { appKind } from '../../core/hostVersion.ts';
import { useT } from '../../core/language.ts';
import type { Query } from '../../core/queries.ts';
import { DocumentFrame, sheetWidthOf } from '../../features/printPreview/index.ts';
import { EmptyState, TitledCard, useWidth } from '../../kit/index.ts';
import { LabelWarnings } from './LabelWarnings.tsx';
import { useProductWord } from './words.ts';

type Props = {
  template: LabelTemplate;
  sheet: Query<LabelSheetLayout>;
  /** There is no product to show. */
  empty: boolean;
  children: ReactNode;
};

export function PreviewCard({ template, sheet, empty, children }: Props) {
  const { t } = useT();
  const product = useProductWord();
  const { width, height } = template;
  const { roll, columns, perPage, paper, pageWidth, pageHeight } = labelGeometry(template);
  const size = roll
    ? t('products.labels.preview.size_roll_across', { width, height, across: columns })
    : t('products.labels.preview.size_sheet_count', { width, height, count: perPage });

  // The browser case comes first because there the user needs the paper size for both rolls and
  // sheets. Where the geometry names no paper, the page's measures are given, such as 40 × 30 mm.
  function howToPrint(): string {
    if (appKind() !== 'desktop')
      return t('products.labels.how.browser', { paper: paper ?? `${pageWidth} × ${pageHeight} mm` });
    return roll
      ? t('products.labels.how.roll', { width: pageWidth, height: pageHeight })
      : t('products.labels.how.sheet');
  }

  return (
    <TitledCard
      title={t('products.labels.preview.title')}
      sub={
        sheet.error ? (
          <span className="label-failure" role="alert">
            {sheet.error}
          </span>
        ) : (
          size
        )
      }
    >
      {children}
      <LabelWarnings warnings={sheet.data?.warnings ?? []} />
      {empty && !sheet.data ? (
        <EmptyState
          icon={Tags}
          title={t('products.labels.preview.empty_title')}
          message={t('products.labels.preview.empty_message', { product })}
        />
      ) : (
        <PreviewFrame html={sheet.data?.html} />
      )}
      <p className="label-note">{howToPrint()}</p>
    </TitledCard>
  );
}

/** The pages fill the card's width, at 0.2 to 4 times their size, and scroll inside it. */
function PreviewFrame({ html = '' }: { html?: string }) {
  const { t } = useT();
  // The box is rendered even without a document, so its width can be measured before the first one
  // arrives.
  const box = useRef<HTMLDivElement>(null);
  const width = useWidth(box);
  // Remembered per document, so resizing the card doesn't work out the page width again. For a box
  // 600 wide, the width passed on is kept between 150 and 3000: a page of 100 counts as 150 and so
  // appears at 4 times its size instead of 6.
  const natural = useMemo(() => sheetWidthOf(html), [html]);
  return (
    <div ref={box} className="label-preview">
      {html && (
        <DocumentFrame
          html={html}
          title={t('products.labels.preview.frame')}
          pageWidth={clamp(natural, width / 4, width / 0.2)}
        />
      )}
    </div>
  );
}
