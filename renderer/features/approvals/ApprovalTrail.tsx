import type { ApprovalArea } from '../../../shared/settings/approvals.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { TitledCard } from '../../kit/index.ts';
import { ApprovalSteps } from './ApprovalSteps.tsx';

type Props = { area: ApprovalArea; entityId: number; framed?: boolean };

/** The newest approval request of a document; nothing for one that never waited. It reloads after every decision. */
export function ApprovalTrail({ area, entityId, framed }: Props) {
  const { t } = useT();
  const request = useQuery('approvals.trail', { area, entity_id: entityId }).data;
  if (!request) return null;
  if (!framed) return <ApprovalSteps request={request} />;
  return (
    <TitledCard title={t('staff.trail.approval')}>
      <ApprovalSteps request={request} />
    </TitledCard>
  );
}
