/*
 * Shows the documents of everybody, with a toggle that narrows the list to those that are
 * expiring.
 */
import { useT } from '../../../core/language.ts';
import { filter, useFilters } from '../../../kit/index.ts';
import { DocumentList } from './DocumentList.tsx';

export function DocumentsTab() {
  const { t } = useT();
  const filters = useFilters({ expiring: filter.toggle({ label: t('hr.documents.expiring_only') }) });
  return <DocumentList userId={null} filters={filters} />;
}
