import type { ServiceContext } from '../../context.ts';
import { requireUser } from '../../errors.ts';
import { listDocuments } from './documents/documents.ts';
import { payslipsFor } from './pay/payslips.ts';
import { checklist } from './people/checklists.ts';
import { findEmployee } from './people/employees.ts';
import type { MyHr } from './records.ts';

export function myHr(ctx: ServiceContext): MyHr {
  const { id } = requireUser(ctx);
  return {
    employee: findEmployee(ctx, id),
    documents: listDocuments(ctx).filter(({ user_id }) => user_id === null || user_id === id),
    checklist: checklist(ctx, id),
    payslips: payslipsFor(ctx, id),
  };
}
