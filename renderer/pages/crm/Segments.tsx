/*
 * Lists the customer segments with their counts and offers preview, editing, export and deletion
 * for each row. Editor and preview have separate states and open above the list. Exporting and
 * deleting run through the same attempt; deleting asks first, while exporting starts at once and
 * passes its result to showSaved. The export action needs the crm.export permission.
 */
import { Download, Plus, Trash2, Users } from 'lucide-react';
import { useState } from 'react';
import type { CrmSegment } from '../../../main/services/crm/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { PageActions } from '../../features/page/index.ts';
import { Button, List, useAttempt, useEditedRow, useSavedFile } from '../../kit/index.ts';
import { SegmentEditor } from './SegmentEditor.tsx';
import { SegmentPreview } from './SegmentPreview.tsx';

export function Segments() {
  const { t } = useT();
  const mayExport = useApp((app) => app.can('crm.export'));
  const segments = useQuery('crm.segments');
  const { busy, attempt } = useAttempt();
  const showSaved = useSavedFile();
  const [edited, setEdited] = useEditedRow<CrmSegment, 'new'>(segments.data);
  // Plain state, so the preview keeps the segment as it was when clicked, including the name and
  // member count it shows, even if the list is loaded again meanwhile.
  const [previewed, setPreviewed] = useState<CrmSegment | null>(null);
  // Exporting and deleting report a failure with the same words.
  const failed = t('common.state.did_not_work');

  const exportContacts = ({ id }: CrmSegment) =>
    attempt(
      async () => {
        // The answer serves twice: showSaved gets it whole, and its row count goes into the
        // message. If the call throws, showSaved is not reached, so no export is announced that
        // did not happen.
        const saved = await call('crm.exportSegment', { id });
        showSaved(saved, {
          title: t('trades.crm.exported'),
          body: t('trades.crm.exported_count', { count: saved.rows }),
        });
      },
      { failed },
    );
  // The name is part of the question, so the user can tell which row is about to go. The call is
  // handed over as a function and not made here, which lets attempt put the question first.
  const remove = ({ id, name }: CrmSegment) =>
    attempt(() => call('crm.deleteSegment', { id }), {
      ask: {
        title: t('trades.crm.delete_segment_title', { name }),
        message: t('trades.crm.delete_segment_message'),
      },
      failed,
    });

  return (
    <>
      <PageActions>
        <Button variant="primary" icon={Plus} onClick={() => setEdited('new')}>
          {t('trades.crm.new_segment')}
        </Button>
      </PageActions>
      <List
        label={t('trades.crm.tab.segments')}
        query={segments}
        rows={segments.data}
        empty={{
          icon: Users,
          title: t('trades.crm.no_segments_title'),
          message: t('trades.crm.no_segments_message'),
        }}
        columns={[
          {
            title: t('trades.crm.segment'),
            field: 'name',
            // The reachable figure is the one that Campaigns quotes in its question before sending
            // to the segment.
            sub: ({ members, reachable }) => t('trades.crm.segment_counts', { members, reachable }),
          },
        ]}
        rowActions={(segment) => [
          { label: t('trades.crm.preview'), onClick: () => setPreviewed(segment) },
          { label: t('common.actions.edit'), onClick: () => setEdited(segment) },
          mayExport && {
            label: t('trades.crm.export'),
            icon: Download,
            disabled: busy,
            onClick: () => exportContacts(segment),
          },
          { label: t('common.actions.delete'), icon: Trash2, iconOnly: true, onClick: () => remove(segment) },
        ]}
      />
      {edited && (
        <SegmentEditor segment={edited === 'new' ? undefined : edited} onClose={() => setEdited(null)} />
      )}
      {previewed && <SegmentPreview segment={previewed} onClose={() => setPreviewed(null)} />}
    </>
  );
}
