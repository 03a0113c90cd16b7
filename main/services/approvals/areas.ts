import { msg } from '../../../shared/i18n/descriptor.ts';
import type { PermissionCode } from '../../../shared/permissions/catalog.ts';
import type { ApprovalArea } from '../../../shared/settings/approvals.ts';
import type { ServiceContext, SessionUser } from '../../context.ts';
import { invalid } from '../../errors.ts';
import type { AppContext } from '../../host/context.ts';

/** What a domain tells of its documents that can wait for approval. */
export type AreaHandlers = {
  /** Whoever holds it approves the levels that name nobody. */
  permission: PermissionCode;
  /** Reads the document; refuses one that is not there. */
  describe(ctx: ServiceContext, id: number): DescribedDocument;
  /** The last level said yes. What it refuses undoes the whole decision. */
  finalize?(ctx: ServiceContext, id: number, approver: SessionUser): void;
  /** A level said no, and why. */
  reject?(ctx: ServiceContext, id: number, note: string, approver: SessionUser): void;
  /** `finalize` and `reject` tell the requester themselves. Other decisions, with their reason, are in everybody's bell. */
  tellsRequester?: true;
  /** Long work that the last yes starts, once that is safe in the books. The approval stands should it fail. */
  afterwards?(app: AppContext, id: number, approver: SessionUser): void | Promise<void>;
};

export type DescribedDocument = {
  reference: string;
  summary?: string | null;
  /** Minor units, or whole days for leave: what the minimums of a workflow are compared with. */
  amount: number;
  requested_by: number;
};

const areas = new Map<string, AreaHandlers>();

/** Called once by the domain that owns the documents, beside its channels. */
export function registerArea(area: ApprovalArea, handlers: AreaHandlers): void {
  areas.set(area, handlers);
}

export function hasArea(area: string): boolean {
  return areas.has(area);
}

export function areaOf(area: string): AreaHandlers {
  const handlers = areas.get(area);
  if (!handlers) throw invalid(msg('errors.approvals.nothing_approved_area', { area }));
  return handlers;
}
