/*
 * Shows one ticket in a drawer, with controls to move it through its stages, print, edit, cancel
 * or charge it. One query feeds the view, the footer and the dialogs. Both sets of stage controls
 * take their targets from movesOf and hand the chosen one to the same `move`, which sets the
 * status or first asks for a rider. Payment is not taken here: the charge buttons navigate to the
 * till with the ticket and the kind of payment in the path.
 */
import { Pencil, Printer, Truck, X } from 'lucide-react';
import { type MouseEvent, useState } from 'react';
import { useNavigate } from 'react-router';
import type { TicketDetail } from '../../../main/services/laundry/records.ts';
import { depositDue } from '../../../shared/laundry/pricing.ts';
import { FINISHED, HANDED_OVER, isOpenTicket, type LaundryStatus } from '../../../shared/laundry/stages.ts';
import { chargeAtTillPath } from '../../../shared/tradeWork/tradeWork.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useApproval } from '../../features/authorization/index.ts';
import { useRecordTitle } from '../../features/page/index.ts';
import { CancelWorkDialog, useWorkPrint } from '../../features/tradeWork/index.ts';
import { Actions, Button, Drawer, Loaded, Row, Select, useAttempt } from '../../kit/index.ts';
import { TicketEditor } from './editor/TicketEditor.tsx';
import { useStageName } from './labels.tsx';
import { SendOutDialog } from './SendOutDialog.tsx';
import { TicketView } from './TicketView.tsx';

/**
 * A single state holds one of these or null, so two of the dialogs cannot be open together.
 */
type Dialog = 'edit' | 'sendOut' | 'cancel';
type MoveProps = {
  ticket: TicketDetail;
  busy: boolean;
  /**
   * Buttons pass their click so that a double click can be told apart; the select has none to
   * pass.
   */
  move: (status: LaundryStatus, click?: MouseEvent) => void;
};

export function TicketDrawer({ id, onClose }: { id: number; onClose: () => void }) {
  const { t } = useT();
  const { attempt, busy } = useAttempt();
  const query = useQuery('laundry.get', { id });
  const ticket = query.data;
  useRecordTitle(id, ticket?.ticket_no);
  const [dialog, setDialog] = useState<Dialog | null>(null);
  const closeDialog = () => setDialog(null);
  // Supplies the `authorized_by` of the cancel call. Its own dialog has to be rendered too, which
  // happens at the end of the drawer.
  const approval = useApproval();
  const failed = t('trades.laundry.update_failed');

  // Each change of stage comes through here. `detail` is the browser's count of clicks in a row: 1
  // for a single click, 2 for the second of a double click, and 0 when a key presses the button,
  // so the keyboard still works.
  function move(status: LaundryStatus, click?: MouseEvent) {
    // After the first click of a double click, the button already leads one stage further.
    if (click && click.detail > 1) return;
    // Leaving for delivery needs a rider's name, so the dialog makes the call and this function
    // sends nothing.
    if (status === 'out_for_delivery') setDialog('sendOut');
    else void attempt(() => call('laundry.setStatus', { id, status }), { failed });
  }

  // Falsy while the ticket loads and when it is not open. The footer and the moves under the route
  // then disappear together, and with them the ways to edit or cancel.
  const moving = ticket && isOpenTicket(ticket) && { ticket, busy, move };
  return (
    <Drawer
      width="min(760px, 100vw)"
      title={ticket?.ticket_no ?? t('trades.laundry.col.ticket')}
      onClose={onClose}
      footer={moving && <TicketActions {...moving} open={setDialog} />}
    >
      <Loaded query={query}>
        {(loaded) => <TicketView ticket={loaded} moves={moving && <OtherMoves {...moving} />} />}
      </Loaded>
      {ticket && dialog === 'edit' && <TicketEditor ticket={ticket} onClose={closeDialog} />}
      {ticket && dialog === 'sendOut' && <SendOutDialog ticket={ticket} onClose={closeDialog} />}
      {ticket && dialog === 'cancel' && (
        <CancelWorkDialog
          work={ticket}
          texts={{
            title: t('trades.laundry.cancel_title', { ticket_no: ticket.ticket_no }),
            action: t('trades.laundry.cancel_ticket'),
            confirm: t('trades.laundry.cancel_confirm'),
            done: t('trades.laundry.cancelled', { ticket_no: ticket.ticket_no }),
            failed,
          }}
          cancel={(request) =>
            approval.withApproval((authorized_by) =>
              call('laundry.cancel', { id, ...request, authorized_by }),
            )
          }
          onClose={closeDialog}
        />
      )}
      {approval.dialog}
    </Drawer>
  );
}

/** An open ticket is off its route when an edit took its stage away. It may then go to any stage. */
function movesOf({ route, status }: TicketDetail) {
  // Finished stages are no target of these controls, so at the last unfinished stage `next` is
  // undefined and `later` is empty.
  const stages = route.filter((stage) => !FINISHED.includes(stage));
  // With stages A, B, C, D and status B, `here` is 1: back is A, next is C and later holds D. At
  // A, stages[-1] is undefined, so there is no way back. A status off the route gives -1, and then
  // only `later` is filled and the footer has no next button.
  const here = stages.indexOf(status);
  return here < 0
    ? { later: stages }
    : { back: stages[here - 1], next: stages[here + 1], later: stages.slice(here + 2) };
}

/**
 * Offers the moves apart from the next one, which the footer has. The select stays on its caption
 * after a choice, so the same stage can be picked again if a call failed.
 */
function OtherMoves({ ticket, busy, move }: MoveProps) {
  const { t } = useT();
  const stageName = useStageName();
  const { back, later } = movesOf(ticket);
  return (
    <Row className="ticket-moves">
      {later.length > 0 && (
        <Select
          aria-label={t('trades.laundry.jump_to')}
          value=""
          disabled={busy}
          onChange={(event) => move(event.target.value as LaundryStatus)}
        >
          <option value="">{t('trades.laundry.jump_to')}</option>
          {later.map((stage) => (
            <option key={stage} value={stage}>
              {stageName(stage)}
            </option>
          ))}
        </Select>
      )}
      {back && (
        <Button disabled={busy} onClick={(click) => move(back, click)}>
          {t('trades.laundry.back_to', { stage: stageName(back) })}
        </Button>
      )}
    </Row>
  );
}

/**
 * Footer of an open ticket. A deposit can be charged until the ticket is handed over, the balance
 * from then on, so at most one charge button shows. The next button is not disabled while busy; it
 * ignores the click instead.
 */
function TicketActions({ ticket, busy, move, open }: MoveProps & { open: (dialog: Dialog) => void }) {
  const { t } = useT();
  const stageName = useStageName();
  const navigate = useNavigate();
  // Without this permission neither charge button appears.
  const maySell = useApp((app) => app.can('sale.create'));
  const { print, preview } = useWorkPrint();
  const { id, ticket_no } = ticket;
  const { next } = movesOf(ticket);
  const handedOver = HANDED_OVER.includes(ticket.status);
  const deposit = depositDue(ticket);
  // The balance would close a ticket that still waits for its rider. Without an amount the till asks, unless a deposit is due.
  const paysAhead = next === 'out_for_delivery' && ticket.balance_due > 0;
  // `deposit && balance_due` gives 0 when no deposit is due, and otherwise the whole balance, not
  // just the deposit: with a balance of 5000 and 2000 due, the path gets 5000.
  const balancePath = paysAhead
    ? chargeAtTillPath('laundry_ticket', id, 'deposit', deposit && ticket.balance_due)
    : chargeAtTillPath('laundry_ticket', id, 'balance');

  // The callback asks for the HTML by id and does not build it from the data on screen.
  const printTicket = () =>
    print(
      {
        jobType: 'laundry',
        title: t('trades.laundry.print_title', { ticket_no }),
        reference: ticket_no,
        source: 'laundry_ticket',
        sourceId: id,
      },
      () => call('laundry.ticketHtml', { id }),
    );

  return (
    <>
      <Actions
        items={[
          { label: t('trades.laundry.print'), icon: Printer, onClick: printTicket },
          { label: t('common.actions.edit'), icon: Pencil, onClick: () => open('edit') },
          { label: t('trades.laundry.cancel_ticket'), icon: X, onClick: () => open('cancel') },
        ]}
      />
      <span className="push" />
      {next && (
        <Button
          icon={next === 'out_for_delivery' ? Truck : undefined}
          onClick={(click) => busy || move(next, click)}
        >
          {next === 'out_for_delivery'
            ? t('trades.laundry.runs.send_out')
            : t('trades.move_to', { stage: stageName(next) })}
        </Button>
      )}
      {maySell && !handedOver && deposit > 0 && (
        <Button
          variant="primary"
          onClick={() => navigate(chargeAtTillPath('laundry_ticket', id, 'deposit', deposit))}
        >
          {t('trades.charge_deposit_at_till', { amount: money(deposit) })}
        </Button>
      )}
      {maySell && handedOver && (
        <Button variant="primary" onClick={() => navigate(balancePath)}>
          {t('common.charge_at_till')} · {money(ticket.balance_due)}
        </Button>
      )}
      {preview}
    </>
  );
}
