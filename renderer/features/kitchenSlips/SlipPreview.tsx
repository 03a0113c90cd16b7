/*
 * Shows one kitchen slip in the print preview, with the ticket's current HTML in place of the copy
 * the slip carries as soon as the query has answered. If the answer says that the ticket is no
 * longer wanted, it draws nothing and calls `onClose`, which lets the host go on to its next slip.
 */
import { useEffect } from 'react';
import type { KitchenDocument } from '../../../main/services/restaurant/records.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { PrintPreview } from '../printPreview/index.ts';

export function SlipPreview({ slip, onClose }: { slip: KitchenDocument; onClose: () => void }) {
  const { t } = useT();
  const { ticket_id, ticket_no, station, station_id } = slip;
  // The order can change for as long as its slip waits.
  const { data: current } = useQuery('kds.ticketHtml', { id: ticket_id }, { enabled: ticket_id > 0 });
  // Only an explicit `false` counts. While the query has no data, or for a slip without a ticket
  // id, the slip's own HTML is shown.
  const isCancelled = current?.wanted === false;
  // `onClose` changes the host's state, so it has to wait for an effect instead of running during
  // the render.
  useEffect(() => {
    if (isCancelled) onClose();
  }, [isCancelled, onClose]);
  if (isCancelled) return null;

  return (
    <PrintPreview
      open
      jobType="kitchen"
      title={t('restaurant.kitchen.ticket_title', {
        station: station ?? t('restaurant.kitchen.default_station'),
        ticket_no,
      })}
      reference={ticket_no}
      source="kitchen_ticket"
      sourceId={ticket_id || undefined}
      station={station ?? undefined}
      stationId={station_id ?? undefined}
      html={current?.html ?? slip.html}
      onClose={onClose}
    />
  );
}
