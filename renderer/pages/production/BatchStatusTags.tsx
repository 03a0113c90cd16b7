/*
 * Draws a batch's status as a badge, with a late tag beside it when the batch is flagged late; a
 * cancelled batch has the same tone as one in progress.
 */
import type { ProductionBatch } from '../../../main/services/production/records.ts';
import { batchStatusLabel, RiskTag } from '../../features/atelier/index.ts';
import { useMakingT } from '../../features/making/index.ts';
import { Badge, Row } from '../../kit/index.ts';

export function BatchStatusTags({ batch }: { batch: ProductionBatch }) {
  const words = useMakingT();
  return (
    <Row gap="xs">
      <Badge tone={batch.status === 'completed' ? 'ok' : 'info'}>
        {batchStatusLabel(words, batch.status, batch.status_label)}
      </Badge>
      {batch.late && <RiskTag risk="late" />}
    </Row>
  );
}
