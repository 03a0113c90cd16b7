/*
 * Lists HR documents, either fetched by this component for one person or for everybody, or handed
 * in ready-made as rows to read. Viewing and downloading share one call, which answers with a
 * picture to show here or with a file that was saved. Uploading and removing are offered by
 * permission, and the upload form is a dialog mounted on demand. Whether userId is null also
 * decides where the upload button stands and whether the person's name has a column.
 */
import { Download, Eye, FileText, Lock, Trash2, Upload } from 'lucide-react';
import { useState } from 'react';
import type { HrDocument } from '../../../../main/services/hr/records.ts';
import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { today } from '../../../core/dates.ts';
import { date, dotted } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { PageActions } from '../../../features/page/index.ts';
import {
  Button,
  type Filters,
  Icon,
  ImageViewer,
  List,
  Tag,
  useAttempt,
  useSavedFile,
} from '../../../kit/index.ts';
import { UploadDialog } from './UploadDialog.tsx';

type DocumentListProps = {
  /** Null lists every document that the reader may see, with a column for the person. */
  userId: number | null;
  /**
   * Without filters, as in the employee drawer, the query asks with expiring set to false.
   */
  filters?: Filters<{ expiring: boolean }>;
  /** What to list instead, only for reading. */
  documents?: readonly HrDocument[];
};

export function DocumentList({ userId, filters, documents }: DocumentListProps) {
  const { t } = useT();
  // Documents handed in make the list read-only, whatever permissions the reader holds.
  const mayChange = useApp((app) => app.can('hr.documents') || app.can('hr.manage')) && !documents;
  // The hook has to be called in either case, so enabled is what keeps it from fetching when the
  // rows were handed in.
  const query = useQuery(
    'hr.documents',
    { user_id: userId, expiring: filters?.values.expiring ?? false },
    { enabled: !documents },
  );
  const reportSaved = useSavedFile();
  const { attempt } = useAttempt();
  const [uploading, setUploading] = useState(false);
  // Holds the whole picture as a data URL. Setting it opens the viewer, and closing the viewer
  // sets it back to null, which lets go of the data.
  const [picture, setPicture] = useState<{ src: string; alt: string } | null>(null);
  const failed = t('common.state.did_not_work');

  // The save flag asks for a file on disk instead of the content. Downloading passes true. Viewing
  // passes false only for a mime type that starts with image/, so image/png is shown here, while a
  // PDF or a document without a mime type is saved.
  const open = ({ id, title }: HrDocument, save: boolean) =>
    attempt(
      async () => {
        // The shape of the answer, not the flag, decides what happens next: base64 content goes to
        // the viewer, and everything else is reported as a saved file.
        const answer = await call('hr.openDocument', { id, save });
        if ('base64' in answer)
          setPicture({ src: `data:${answer.mime};base64,${answer.base64}`, alt: title });
        else reportSaved(answer, { title: t('hr.documents.saved') });
      },
      { failed },
    );
  // Pages can open no windows, so a PDF or Word file is saved first; the toast then offers to open it.
  const view = (document: HrDocument) => open(document, !document.mime?.startsWith('image/'));
  const remove = ({ id, title }: HrDocument) =>
    attempt(() => call('hr.removeDocument', { id }), {
      ask: {
        title: t('hr.documents.remove_confirm', { title }),
        confirmLabel: t('common.actions.remove'),
        tone: 'danger',
      },
      failed,
    });

  // The documents of everybody are a page's tab; one person's stand in a drawer.
  const onPage = userId === null;
  // This is false for somebody who may not change documents, and React draws nothing for false in
  // either of the two places it is put.
  const upload = mayChange && (
    <Button variant="primary" icon={Upload} onClick={() => setUploading(true)}>
      {t('hr.documents.upload')}
    </Button>
  );

  return (
    <>
      {onPage && <PageActions>{upload}</PageActions>}
      <List
        label={t('hr.tab.documents')}
        query={documents ? undefined : query}
        rows={documents ?? query.data}
        filters={filters}
        barEnd={!onPage && upload}
        empty={{
          icon: FileText,
          title: t('hr.documents.empty_title'),
          message: t('hr.documents.empty_message'),
        }}
        columns={[
          {
            title: t('hr.documents.title'),
            field: 'title',
            // The flag is a number, and the comparison turns it into a boolean. With confidential
            // && alone, React would print a 0 after the title of an ordinary document.
            cell: ({ title, confidential }) => (
              <>
                {title}
                {confidential > 0 && (
                  <span
                    className="hr-lock"
                    role="img"
                    aria-label={t('hr.documents.confidential')}
                    title={t('hr.documents.confidential')}
                  >
                    <Icon icon={Lock} size={14} />
                  </span>
                )}
              </>
            ),
            sub: (document) => dotted(document.uploaded_by_name, date(document.created_at)),
          },
          (userId === null || documents !== undefined) && {
            title: t('hr.field.name'),
            // A document that belongs to nobody in particular has no full_name and is labelled as
            // company-wide.
            cell: (document) => document.full_name ?? t('hr.documents.company_wide'),
          },
          { title: t('hr.documents.kind'), cell: ({ kind }) => t(`hr.document_kind.${kind}`) },
          {
            title: t('hr.documents.expires'),
            field: 'expires_on',
            // A document that expires today still gets the warn tone and turns bad the day after.
            // One without an expiry day shows a dash.
            cell: ({ expires_on }) =>
              expires_on ? <Tag tone={expires_on < today() ? 'bad' : 'warn'}>{date(expires_on)}</Tag> : '—',
          },
        ]}
        rowActions={(document) => {
          // The buttons show just an icon, so the spoken label adds the title. Otherwise a screen
          // reader would read the same words in every row.
          const action = (label: string) => ({
            label,
            ariaLabel: `${label}: ${document.title}`,
            iconOnly: true,
          });
          return [
            { ...action(t('hr.documents.view')), icon: Eye, onClick: () => view(document) },
            { ...action(t('hr.documents.download')), icon: Download, onClick: () => open(document, true) },
            mayChange && {
              ...action(t('common.actions.remove')),
              icon: Trash2,
              danger: true,
              onClick: () => remove(document),
            },
          ];
        }}
      />
      {uploading && <UploadDialog userId={userId} onClose={() => setUploading(false)} />}
      {picture && <ImageViewer {...picture} onClose={() => setPicture(null)} />}
    </>
  );
}
