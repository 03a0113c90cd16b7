import { Download, FolderTree, Ruler, Tag, Tags, Upload } from 'lucide-react';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import type { ProductListRow } from '../../../main/services/catalogue/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { hasPage } from '../../core/pages.ts';
import { CatalogListManager, type ListKind } from '../../features/lists/index.ts';
import { Actions, useAttempt, useSavedFile } from '../../kit/index.ts';
import { ImportDialog } from './import/ImportDialog.tsx';

/** The most products that the labels page is handed. */
const MOST_LABELLED = 500;

/** What concerns the catalogue as a whole: files in and out, labels, and its short lists. */
export function CatalogueActions({ labelled }: { labelled: readonly ProductListRow[] }) {
  const { t } = useT();
  const navigate = useNavigate();
  const can = useApp((app) => app.can);
  const moduleOn = useApp((app) => app.moduleOn);
  const showsBrands = useApp((app) => app.settings?.pos.show_brands === true);
  const [importing, setImporting] = useState(false);
  const [list, setList] = useState<ListKind | null>(null);
  const { busy, attempt } = useAttempt();
  const tellSaved = useSavedFile();

  const exportProducts = () =>
    attempt(
      async () => {
        const file = await call('products.exportCsv');
        const body = t('products.page.exported_count', { count: file.rows });
        tellSaved(file, { title: t('products.page.exported'), body });
      },
      { failed: t('products.page.export_failed') },
    );

  function printLabels() {
    const ids = labelled.slice(0, MOST_LABELLED).map((row) => row.id);
    navigate(`/labels?products=${ids.join(',')}`);
  }

  return (
    <>
      <Actions
        items={[
          (can('product.import') || can('product.edit')) && {
            label: t('common.actions.import'),
            icon: Upload,
            onClick: () => setImporting(true),
          },
          can('reports.export') && {
            label: t('common.actions.export'),
            icon: Download,
            loading: busy,
            onClick: exportProducts,
          },
          moduleOn('labels') &&
            hasPage('/labels') && {
              label: t('products.page.labels'),
              icon: Tags,
              disabled: labelled.length === 0,
              onClick: printLabels,
            },
          { label: t('products.page.categories'), icon: FolderTree, onClick: () => setList('category') },
          { label: t('products.page.units'), icon: Ruler, onClick: () => setList('unit') },
          showsBrands && { label: t('products.page.brands'), icon: Tag, onClick: () => setList('brand') },
        ]}
      />
      <ImportDialog open={importing} onClose={() => setImporting(false)} />
      {list && <CatalogListManager kind={list} onClose={() => setList(null)} />}
    </>
  );
}
