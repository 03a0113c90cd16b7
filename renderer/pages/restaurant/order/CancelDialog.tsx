/*
 * Asks for confirmation before something is cancelled, and which of its dishes were already made.
 * The ticks start from what the statuses say and can be corrected by hand. Nothing is cancelled in
 * here: the ids of the ticked dishes go to `onCancel`, and the caller does the rest.
 */
import { type ReactNode, useId } from 'react';
import type { OrderedDish } from '../../../../main/services/restaurant/records.ts';
import { isBegun } from '../../../../shared/restaurant/statuses.ts';
import { lineName } from '../../../../shared/restaurant/tableOrder.ts';
import { roundTo } from '../../../../shared/rounding.ts';
import { useT } from '../../../core/language.ts';
import { storedText } from '../../../core/refusals.ts';
import { Button, Checkbox, Modal, Stack, usePicks } from '../../../kit/index.ts';

type Props = {
  title: string;
  message?: ReactNode;
  /** The buttons that call it off and go through with it. */
  labels: { keep: string; cancel: string };
  /**
   * May be empty: the question about made dishes is then left out, and `onCancel` gets an empty
   * list. The box that ticks all of them appears from two dishes on.
   */
  dishes: readonly OrderedDish[];
  /**
   * Receives the ids of the dishes ticked as made, not of those to be cancelled.
   */
  onCancel: (made: number[]) => void;
  onClose: () => void;
};

/** Not every kitchen says on its display what it has made, and what a waiter brings from the bar is on none. */
export function CancelDialog({ title, message, labels, dishes, onCancel, onClose }: Props) {
  const { t } = useT();
  const hint = useId();
  // Dishes that count as begun are ticked beforehand, so the user corrects a first guess and
  // doesn't start from nothing.
  const made = usePicks<OrderedDish>(undefined, { initial: dishes.filter(isBegun) });
  return (
    <Modal
      size="sm"
      title={title}
      onClose={onClose}
      footer={
        <>
          <Button type="button" autoFocus onClick={onClose}>
            {labels.keep}
          </Button>
          <Button
            type="button"
            variant="danger"
            onClick={() => {
              // Closes first, so the dialog doesn't wait for the cancelling or stay open if that
              // fails. The picks belong to this render and can still be read afterwards.
              onClose();
              onCancel(made.picked.map(({ id }) => id));
            }}
          >
            {labels.cancel}
          </Button>
        </>
      }
    >
      <Stack>
        {message && <div>{message}</div>}
        {dishes.length > 0 && (
          <fieldset className="order-choices" aria-describedby={hint}>
            <legend>{t('restaurant.order.made')}</legend>
            <Stack gap="s">
              <small id={hint} className="order-footnote">
                {t('restaurant.order.made_hint')}
              </small>
              {dishes.length > 1 && (
                <Checkbox
                  label={t('settings.pickers.choose_all')}
                  checked={dishes.every(made.has)}
                  onChange={(ticked) => made.set(dishes, ticked)}
                />
              )}
              {dishes.map((dish) => (
                <Checkbox
                  key={dish.id}
                  label={`${roundTo(dish.quantity, 3)}× ${lineName(dish, storedText)}`}
                  checked={made.has(dish)}
                  onChange={(ticked) => made.set([dish], ticked)}
                />
              ))}
            </Stack>
          </fieldset>
        )}
      </Stack>
    </Modal>
  );
}
