/*
 * Draws the page for orders placed ahead: a card with the ordering address and its settings, and a
 * list of orders to accept or reject. The page owns the queries and the order being rejected; a
 * row hands its order up through `onReject`, and one dialog asks for the reason. Accepting stays
 * inside the row, where `useAcceptQrOrder` collects the answers before `qrCatalogue.accept` is
 * called. Nothing here reloads the list after either action: it is fetched again when
 * `event.qrOrders` arrives.
 */
import { Check, QrCode, RefreshCw, X } from 'lucide-react';
import { useEffect, useState } from 'react';
import type { QrOrder } from '../../../../main/services/restaurant/records.ts';
import { useApp } from '../../../core/app.ts';
import { call, onEvent } from '../../../core/calls.ts';
import { dateTime, dotted, money, number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { storedText } from '../../../core/refusals.ts';
import { Page } from '../../../features/page/index.ts';
import { useSettings } from '../../../features/settings/index.ts';
import {
  Badge,
  Button,
  CopyButton,
  EmptyState,
  Form,
  Icon,
  Loaded,
  ReasonDialog,
  Row,
  SaveButton,
  TextField,
  TitledCard,
  ToggleField,
  useAttempt,
  useToast,
} from '../../../kit/index.ts';
import { PrintCardsButton } from './PrintCardsButton.tsx';
import { useAcceptQrOrder } from './useAcceptQrOrder.tsx';
import { useQrOrderingForm } from './useQrOrderingForm.ts';
import './qr.css';

export default function OrderAheadPage() {
  const { t } = useT();
  const { push } = useToast();
  const { attempt, busy } = useAttempt();
  // Read from the settings, not from the form in `CodeCard`, so a toggle that isn't saved yet
  // leaves the check button as it was.
  const { enabled } = useSettings().qr_ordering;
  // Undefined until the query has an answer, null when the answer holds no address. Both disable
  // the check button, but `CodeCard` tells them apart.
  const url = useQuery('qrCatalogue.code').data?.url;
  const orders = useQuery('qrCatalogue.orders', { limit: 50 }, { keepPrevious: true });
  // The effect hands back what `onEvent` returns, which React runs as the cleanup, so a new
  // `revalidate` replaces the old subscription instead of adding a second one.
  useEffect(() => onEvent('event.qrOrders', orders.revalidate), [orders.revalidate]);
  // Comes from the answer, not from counting `rows`, for which a limit of 50 is requested. It
  // counts as 0 until there is an answer, which gives the card its plain subtitle.
  const waiting = orders.data?.waiting ?? 0;
  // Holds the order itself, not its id or place in the list. The dialog therefore stays open for
  // the same order when the rows are fetched again meanwhile.
  const [refused, setRefused] = useState<QrOrder | null>(null);

  // Can fail in two ways: an `error` inside the answer becomes a warning here, while a call that
  // throws is left to the `attempt` around the button's press.
  async function checkNow() {
    const { added, error } = await call('qrCatalogue.sync');
    // Returning here keeps the success toast below from following the warning.
    if (error)
      return push({ title: t('trades.order_ahead.unreachable'), body: storedText(error), level: 'warning' });
    // `added` is what this check brought in, not what is waiting: 3 gives the collected text with
    // a count of 3, while 0 gives the other text, also when older orders in the list are still
    // new.
    const title =
      added > 0
        ? t('trades.order_ahead.collected', { count: added })
        : t('trades.order_ahead.nothing_waiting');
    push({ title, level: 'success' });
  }

  return (
    <Page
      title={t('trades.order_ahead.title')}
      description={t('trades.order_ahead.description')}
      actions={
        <Button
          icon={RefreshCw}
          loading={busy}
          disabled={!enabled || !url}
          onClick={() => attempt(checkNow, { failed: t('common.state.did_not_work') })}
        >
          {t('trades.order_ahead.check_now')}
        </Button>
      }
    >
      <div className="order-ahead">
        <CodeCard url={url} />
        <TitledCard
          title={t('trades.order_ahead.orders_title')}
          sub={
            waiting > 0
              ? t('trades.order_ahead.waiting', { count: waiting })
              : t('trades.order_ahead.orders_sub')
          }
        >
          <Loaded query={orders}>
            {({ rows }) =>
              rows.length === 0 ? (
                <EmptyState
                  icon={QrCode}
                  title={t('trades.order_ahead.empty_title')}
                  message={t('trades.order_ahead.empty_message')}
                />
              ) : (
                rows.map((order) => (
                  <CounterOrder key={order.id} order={order} onReject={() => setRefused(order)} />
                ))
              )
            }
          </Loaded>
        </TitledCard>
      </div>
      {refused && (
        <ReasonDialog
          title={t('trades.order_ahead.reject_title')}
          label={t('trades.order_ahead.reject_reason')}
          minLength={3}
          confirmLabel={t('trades.order_ahead.reject')}
          failed={t('common.state.did_not_work')}
          onConfirm={(reason) => call('qrCatalogue.reject', { id: refused.id, reason })}
          onClose={() => setRefused(null)}
        />
      )}
    </Page>
  );
}

/**
 * A string draws the address with its buttons, null the hint that an address is needed, and
 * undefined neither, so the hint doesn't flash up while the query is loading.
 */
function CodeCard({ url }: { url: string | null | undefined }) {
  const { t } = useT();
  // Guards both the print button and the form. Without this permission the address can still be
  // read and copied.
  const setsUp = useApp((app) => app.can('settings.manage'));
  // Called for everyone, though the form is drawn just for those with the permission: React needs
  // the same hooks in the same order at each render.
  const form = useQrOrderingForm();
  return (
    <TitledCard title={t('trades.order_ahead.code_title')} sub={t('trades.order_ahead.code_sub')}>
      {url ? (
        <div className="qr-code-box">
          <Icon icon={QrCode} size={40} />
          <bdi dir="ltr" className="qr-address">
            {url}
          </bdi>
          <Row>
            <CopyButton
              text={url}
              label={t('trades.order_ahead.copy')}
              done={t('trades.order_ahead.copied')}
            />
            {setsUp && (
              <PrintCardsButton
                channel="qrCatalogue.card"
                label={t('trades.order_ahead.print')}
                title={t('trades.order_ahead.card_title')}
                failed={t('common.state.did_not_work')}
              />
            )}
          </Row>
        </div>
      ) : (
        url === null && <p className="qr-code-box">{t('trades.order_ahead.needs_address')}</p>
      )}
      {setsUp && (
        <Form form={form}>
          <ToggleField
            {...form.field('enabled')}
            label={t('trades.order_ahead.enabled')}
            hint={t('trades.order_ahead.enabled_hint')}
          />
          <TextField
            {...form.field('base_url')}
            label={t('trades.order_ahead.address')}
            hint={t('trades.order_ahead.address_hint')}
            placeholder="https://"
            dir="ltr"
            maxLength={300}
          />
          <ToggleField
            {...form.field('auto_accept')}
            label={t('trades.order_ahead.auto_accept')}
            hint={t('trades.order_ahead.auto_accept_hint')}
          />
          <SaveButton form={form} disabled={!form.changed}>
            {t('common.actions.save_changes')}
          </SaveButton>
        </Form>
      )}
      <small className="qr-note">{t('trades.order_ahead.privacy')}</small>
    </TitledCard>
  );
}

/**
 * Has its own `attempt`, so accepting one order doesn't set the buttons of the other rows to busy.
 */
function CounterOrder({ order, onReject }: { order: QrOrder; onReject: () => void }) {
  const { t } = useT();
  const { attempt, busy } = useAttempt();
  // Used where the order is no longer new. Whatever is then not `accepted` gets the neutral badge
  // with the rejected text.
  const accepted = order.status === 'accepted';
  // No `turnAway` is passed, so the answer that the guests have left just closes the question and
  // the order stays new. The callback runs once the questions are answered, and at once if there
  // are none.
  const accepting = useAcceptQrOrder(order, (answers) => {
    void attempt(() => call('qrCatalogue.accept', { id: order.id, ...answers }), {
      done: t('trades.order_ahead.accepted'),
      failed: t('common.state.did_not_work'),
    });
  });
  return (
    <article className="qr-order">
      <header>
        <div>
          <strong>{dotted(order.customer_name ?? t('trades.order_ahead.no_name'), order.phone)}</strong>
          <span>{order.items.map((line) => `${number(line.quantity)} × ${line.name}`).join(', ')}</span>
          <small>
            {dotted(
              dateTime(order.placed_at),
              money(order.total),
              order.note && storedText(order.note),
              order.reject_reason,
            )}
          </small>
        </div>
        {order.status === 'new' ? (
          <Row>
            <Button variant="primary" icon={Check} loading={busy} onClick={accepting.start}>
              {t('trades.order_ahead.accept')}
            </Button>
            <Button icon={X} disabled={busy} onClick={onReject}>
              {t('trades.order_ahead.reject')}
            </Button>
          </Row>
        ) : (
          <Badge tone={accepted ? 'ok' : 'neutral'}>
            {t(`trades.order_ahead.status.${accepted ? 'accepted' : 'rejected'}`)}
          </Badge>
        )}
      </header>
      {accepting.question}
    </article>
  );
}
