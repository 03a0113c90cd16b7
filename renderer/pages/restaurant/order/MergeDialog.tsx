/*
 * Merges other open orders into the one on screen. The list comes from a query, the ticks are kept
 * as ids, and both are brought together in each render, so that the total, the count and the
 * request rest on the same rows. The open order is the target and keeps its number; the ticked
 * ones are the sources. After a merge the dialog closes and the kitchen slips that came back are
 * shown.
 */
import { useState } from 'react';
import type { OrderDetail } from '../../../../main/services/restaurant/records.ts';
import { call } from '../../../core/calls.ts';
import { dotted, money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { storedText } from '../../../core/refusals.ts';
import { previewSlips } from '../../../features/kitchenSlips/index.ts';
import { statusLabel } from '../../../features/orderStatus/index.ts';
import {
  Button,
  ChoiceTile,
  ChoiceTiles,
  Loaded,
  Modal,
  Stack,
  useAttempt,
  useToast,
} from '../../../kit/index.ts';
import { orderPlace } from '../labels.ts';

export function MergeDialog({ order, onClose }: { order: OrderDetail; onClose: () => void }) {
  const translator = useT();
  const { t } = translator;
  const { push } = useToast();
  const { attempt, busy } = useAttempt();
  const { order_no } = order;
  const live = useQuery('restaurant.orders', { open: true, pageSize: 200 });
  // The order can't be merged with itself, so it is taken out. Until the query has data the list
  // is empty, which also keeps the submit button disabled.
  const others = live.data?.rows.filter(({ id }) => id !== order.id) ?? [];
  // Ids and not rows, because a reload brings new row objects; amounts and names thus come from
  // the latest data. The id of an order that has left the list may stay in here, and `ticked`
  // passes over it.
  const [tickedIds, setTickedIds] = useState<readonly number[]>([]);
  // An order that is paid meanwhile leaves the list, and with it the choice.
  const ticked = others.filter(({ id }) => tickedIds.includes(id));
  // Starts from this order's own subtotal: 40 here with 25 and 10 ticked makes 75. With nothing
  // ticked it is simply this order's.
  const together = ticked.reduce((sum, other) => sum + other.subtotal, order.subtotal);
  const toggle = (id: number) =>
    setTickedIds(tickedIds.includes(id) ? tickedIds.filter((other) => other !== id) : [...tickedIds, id]);

  // Runs inside `attempt`. If the call fails, the lines after it are skipped: the dialog stays
  // open with its ticks, and the failure text is shown.
  async function merge() {
    const { documents } = await call('restaurant.mergeTables', {
      target_order_id: order.id,
      source_order_ids: ticked.map(({ id }) => id),
    });
    // Counts the target as well, so two ticked orders are reported as three merged. The submit
    // button counts only the ticked ones.
    const title = t('restaurant.merge.done', { count: ticked.length + 1, order_no });
    push({ title, body: t('restaurant.merge.done_body'), level: 'success' });
    // The dialog makes way before the slips are shown, so that the two don't lie on top of each
    // other.
    onClose();
    previewSlips(documents);
  }

  return (
    <Modal
      size="lg"
      title={t('restaurant.merge.title', { order_no })}
      description={t('restaurant.merge.description', { place: orderPlace(translator, order) })}
      onClose={onClose}
      footer={
        <>
          <output className="order-outcome">
            {t('restaurant.merge.together', { amount: money(together) })}
          </output>
          <Button type="button" onClick={onClose}>
            {t('common.actions.cancel')}
          </Button>
          <Button
            type="button"
            variant="primary"
            loading={busy}
            disabled={ticked.length === 0}
            onClick={() => attempt(merge, { failed: t('restaurant.toast.merge_failed') })}
          >
            {t('restaurant.merge.submit', { count: ticked.length })}
          </Button>
        </>
      }
    >
      <Stack>
        <p className="order-footnote">{t('restaurant.merge.intro', { order_no })}</p>
        <Loaded query={live}>
          {() =>
            others.length === 0 ? (
              <p className="order-empty">{t('restaurant.merge.none')}</p>
            ) : (
              <fieldset className="order-choices" aria-label={t('restaurant.merge.legend')}>
                <ChoiceTiles least={220}>
                  {others.map((other) => (
                    <ChoiceTile
                      key={other.id}
                      label={dotted(orderPlace(translator, other), other.order_no)}
                      pressed={tickedIds.includes(other.id)}
                      onClick={() => toggle(other.id)}
                    >
                      <small>
                        {dotted(
                          other.guest_count > 0 && t('restaurant.guests', { count: other.guest_count }),
                          other.customer_name,
                          // The name of a bill that was split off.
                          other.note && storedText(other.note),
                          statusLabel(translator, other.status),
                        )}
                      </small>
                      <span className="num">{money(other.subtotal)}</span>
                    </ChoiceTile>
                  ))}
                </ChoiceTiles>
              </fieldset>
            )
          }
        </Loaded>
      </Stack>
    </Modal>
  );
}
