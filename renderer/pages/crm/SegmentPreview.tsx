/*
 * Shows the customers that a segment matches in a drawer, with their contact details, spending,
 * last purchase and marketing consent. The rows come from a query by the segment's id, while the
 * name and the number of members come from the segment that the caller passes in.
 */
import { Users } from 'lucide-react';
import type { CrmSegment } from '../../../main/services/crm/records.ts';
import { dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Drawer, List, Tag } from '../../kit/index.ts';

export function SegmentPreview({ segment, onClose }: { segment: CrmSegment; onClose: () => void }) {
  const { t } = useT();
  const { id, name, members } = segment;
  const preview = useQuery('crm.previewSegment', { id });
  // Until the rows arrive, this equals the number of members, so the description is just the name.
  // If 50 rows then come back for 200 members, 50 is less than 200 and the description adds that
  // these are the first 50. With all members listed, the addition stays away.
  const shown = preview.data?.length ?? members;
  return (
    <Drawer
      title={t('trades.crm.preview')}
      description={dotted(name, shown < members && t('trades.crm.preview_first', { shown, members }))}
      width="min(720px, 96vw)"
      onClose={onClose}
    >
      <List
        label={name}
        query={preview}
        rows={preview.data}
        empty={{ icon: Users, title: t('trades.crm.nobody_matches') }}
        columns={[
          {
            title: t('trades.crm.customer'),
            field: 'name',
            sub: ({ phone, email }) => <bdi>{dotted(phone, email)}</bdi>,
          },
          { title: t('trades.crm.spent'), field: 'total_spent', as: 'money', phone: 'end' },
          { title: t('trades.crm.last_purchase'), field: 'last_purchase_at', as: 'date' },
          {
            title: t('trades.crm.consent_short'),
            field: 'marketing_consent',
            cell: (member) =>
              member.marketing_consent ? (
                <Tag tone="ok">{t('trades.crm.yes')}</Tag>
              ) : (
                <Tag>{t('trades.crm.no')}</Tag>
              ),
          },
        ]}
      />
    </Drawer>
  );
}
