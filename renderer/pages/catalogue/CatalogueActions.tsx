/*
 * Gathers the actions on the whole catalogue in one menu: import, export, labels and the short
 * lists. Import opens a dialog, export runs a call and reports the saved file, and labels moves to
 * another page with the product ids in the address. Entries that the person may not use are false
 * in the list instead of objects. The short lists come from useListActions, whose entries and
 * dialog both have to be placed here.
 */
import { Download, Tags, Upload } from 'lucide-react';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import type { ProductListRow } from '../../../main/services/catalogue/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { mayOpen } from '../../core/pages.ts';
import { Actions, useAttempt, useSavedFile } from '../../kit/index.ts';
import { ImportDialog } from './import/ImportDialog.tsx';
import { useListActions } from './ListActions.tsx';

/** The most products that the labels page is handed. */
const MOST_LABELLED = 500;

/** What concerns the catalogue as a whole: files in and out, labels, and its short lists. */
export function CatalogueActions({ labelled }: { labelled: readonly ProductListRow[] }) {
  const { t } = useT();
  const navigate = useNavigate();
  const can = useApp((app) => app.can);
  const [importing, setImporting] = useState(false);
  const lists = useListActions();
  const { busy, attempt } = useAttempt();
  const tellSaved = useSavedFile();

  // The answer carries both the saved file and its number of rows, so the toast can name the
  // count. An error thrown inside attempt leads to the failure text, and busy keeps the menu entry
  // marked as loading meanwhile.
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
    // Takes the first rows in the order they were handed over: of 620 products, the first 500 go
    // along and the other 120 are left out. Ids 4 and 9 give /labels?products=4,9.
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
            // The entry is there for either permission, to import or to edit products.
            onClick: () => setImporting(true),
          },
          can('reports.export') && {
            label: t('common.actions.export'),
            icon: Download,
            loading: busy,
            onClick: exportProducts,
          },
          mayOpen('/labels') && {
            label: t('products.page.labels'),
            icon: Tags,
            disabled: labelled.length === 0,
            onClick: printLabels,
          },
          ...lists.actions,
        ]}
      />
      <ImportDialog open={importing} onClose={() => setImporting(false)} />
      {lists.dialog}
    </>
  );
}
