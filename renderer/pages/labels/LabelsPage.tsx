/*
 * Lets the user choose products and a label template, preview the sheet and print it. The outer
 * component loads the templates; the inner one holds the lines, the start position and the
 * drawer's state. The profile's template is first adapted to the planned printer, then the
 * geometry, the preview and the print request are all derived from that adapted template. With no
 * lines chosen, a sample product fills the preview, but the print button stays disabled.
 */
import { Printer, Settings2 } from 'lucide-react';
import { useState } from 'react';

import type { SavedLabelTemplate } from '../../../main/services/printing/labels/records.ts';
import { labelGeometry } from '../../../shared/labels/geometry.ts';
import type { LabelField } from '../../../shared/labels/template.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Page } from '../../features/page/index.ts';
import { PrintPreview, usePrintPreview } from '../../features/printPreview/index.ts';
import { Actions, ErrorState, Stack, TableSkeleton, useAttempt } from '../../kit/index.ts';
import { ChosenCard } from './ChosenCard.tsx';
import { totalCopies } from './labelLines.ts';
import { PreviewCard } from './PreviewCard.tsx';
import { ProfileCard } from './ProfileCard.tsx';
import { SheetControls } from './SheetControls.tsx';
import { SettingsDrawer } from './settings/SettingsDrawer.tsx';
import { onPrinter } from './templateEdits.ts';
import { useLabelLines } from './useLabelLines.ts';
import { type TemplateList, useLabelProfile } from './useLabelProfile.ts';
import { type SheetRequest, useLabelSheet } from './useLabelSheet.ts';
import './labels.css';

/**
 * Copies of the sample product in the preview while nothing is chosen.
 */
const SAMPLE_COPIES = 4;
/**
 * A visible block with one of these fields makes the chosen lines offer a choice of batch.
 */
const BATCH_FIELDS: readonly LabelField[] = ['batch', 'expiry'];

export default function LabelsPage() {
  const { t } = useT();
  const { data, error, refresh, setData } = useQuery('labels.templates', undefined, { keepPrevious: true });
  // Data is looked at before the error, so when both are present the designer stays mounted and
  // keeps its lines and settings. A changed template list is put back into the query's data, from
  // where it comes down again as the list.
  if (data) return <Designer list={data} onList={(templates) => setData({ ...data, templates })} />;
  return (
    <Page title={t('products.labels.title')} description={t('products.labels.description')}>
      {error ? <ErrorState message={error} onRetry={refresh} /> : <TableSkeleton />}
    </Page>
  );
}

function Designer({
  list,
  onList,
}: {
  list: TemplateList;
  onList: (templates: SavedLabelTemplate[]) => void;
}) {
  const { t } = useT();
  const profile = useLabelProfile(list, onList);
  const [lines, setLines] = useLabelLines();
  const [settingsOpen, setSettingsOpen] = useState(false);
  // Holds what was asked for, which may exceed the positions on the current sheet; the value in
  // use is limited below.
  const [startAt, setStartAt] = useState(1);
  const [firstFound, setFirstFound] = useState<number>();
  const newest = useQuery('products.list', { pageSize: 1 });
  const printPreview = usePrintPreview();
  const { attempt } = useAttempt();

  const plan = useQuery('printing.plan', { job_type: 'label', station: null });
  // Only this derived copy carries the printer's resolution. The profile keeps its own template,
  // so a printer's dpi doesn't count as an edit by the user.
  const template = onPrinter(profile.template, plan.data);
  const geometry = labelGeometry(template);
  // Limited here and not in the state: with 40 asked for, a sheet of 21 starts at 21, and going
  // back to a sheet of 65 starts at 40 again.
  const start = Math.min(startAt, geometry.perPage);
  // Counts the positions left blank, so starting at 5 skips 4. A roll has no used positions to
  // pass over.
  const skip = geometry.roll ? 0 : start - 1;
  // The first search result wins over the first product of the list, so the preview follows the
  // search. With neither there is no sample.
  const sampleId = firstFound ?? newest.data?.rows[0]?.id;
  const sample = sampleId ? [{ product_id: sampleId, copies: SAMPLE_COPIES }] : [];
  const chosen = lines.map(({ id: product_id, variant_id = null, batch_id, copies }) => {
    return { product_id, variant_id, batch_id, copies };
  });
  // The preview and the alignment test may use the sample. The print button passes the chosen
  // lines instead, so sample labels are not printed as real ones.
  const items = chosen.length > 0 ? chosen : sample;
  const sheet = useLabelSheet({ items, template, skip });

  // The document is rendered inside the callback, so a failing render is handled by the print
  // preview and attempt together, not by the callers. The alignment test passes no skip, as it
  // doesn't depend on the start position.
  const print = (title: string, request: SheetRequest) =>
    attempt(
      () =>
        printPreview.showAsync(
          { jobType: 'label', source: 'product', title },
          async () => (await call('labels.render', request)).html,
        ),
      { failed: t('products.labels.toast.build_failed') },
    );

  return (
    <Page
      title={t('products.labels.title')}
      description={t('products.labels.description')}
      actions={
        <Actions
          items={[
            {
              label: t('products.labels.settings.open'),
              icon: Settings2,
              onClick: () => setSettingsOpen(true),
            },
            {
              label: t('products.labels.print', { count: totalCopies(lines) }),
              icon: Printer,
              primary: true,
              disabled: lines.length === 0,
              onClick: () =>
                print(template.name.trim() || t('products.labels.title'), { items: chosen, template, skip }),
            },
          ]}
        />
      }
    >
      <div className="label-designer">
        <Stack>
          <ProfileCard profile={profile} templates={list.templates} plan={plan.data} />
          <ChosenCard
            lines={lines}
            showsBatch={template.blocks.some(({ field, show }) => show && BATCH_FIELDS.includes(field))}
            onChange={setLines}
            onFirstResult={setFirstFound}
          />
        </Stack>
        <PreviewCard template={template} sheet={sheet} empty={items.length === 0 && !newest.loading}>
          {!geometry.roll && (
            <SheetControls
              perPage={geometry.perPage}
              start={start}
              onStart={setStartAt}
              canAlign={items.length > 0}
              onAlign={() =>
                print(t('products.labels.alignment.title'), { items, template, alignment: true })
              }
            />
          )}
        </PreviewCard>
      </div>
      {settingsOpen && (
        <SettingsDrawer
          profile={profile}
          list={list}
          item={items[0]}
          warnings={sheet.data?.warnings ?? []}
          onStockChosen={() => setStartAt(1)}
          onClose={() => setSettingsOpen(false)}
        />
      )}
      {printPreview.request && (
        <PrintPreview {...printPreview.request} open preferSheetPrinter onClose={printPreview.hide} />
      )}
    </Page>
  );
}
