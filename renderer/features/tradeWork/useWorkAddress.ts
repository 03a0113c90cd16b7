import { useRef } from 'react';
import { useLocation, useNavigate, useParams } from 'react-router';
import { chargeAtTillPath, type TradeWorkKind } from '../../../shared/tradeWork/tradeWork.ts';
import { useApp } from '../../core/app.ts';

/** For a list at "{base}/:id?": the address says which record is open over it, and "new" opens the editor. */
export function useWorkAddress(base: string) {
  const navigate = useNavigate();
  const { search } = useLocation();
  const { id } = useParams();
  return {
    creating: id === 'new',
    openId: Number(id) || null,
    show: (next?: number | 'new') =>
      void navigate(`${base}${next ? `/${next}` : ''}${search}`, { replace: true }),
  };
}

/**
 * The `onSaved` and `onClose` of a form that books work in. A deposit that was asked for leads to the till, for
 * those who may sell; otherwise `onClose` gets the new record's id.
 */
export function useBookingEnd(kind: TradeWorkKind, onClose: (createdId?: number) => void) {
  const navigate = useNavigate();
  const maySell = useApp((app) => app.can('sale.create'));
  const created = useRef<{ id: number; deposit_requested: number }>(undefined);
  return {
    onSaved(work: { id: number; deposit_requested: number }) {
      created.current = work;
    },
    onClose() {
      const work = created.current;
      if (work?.deposit_requested && maySell)
        void navigate(chargeAtTillPath(kind, work.id, 'deposit', work.deposit_requested));
      else onClose(work?.id);
    },
  };
}
