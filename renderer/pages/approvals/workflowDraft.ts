/*
 * Turns saved approval workflows into drafts that a form can edit, and back into plain input. On
 * the way in each level gets a `key`; on the way out `levelInput` drops it again. New levels and
 * new workflows both come from `withBlankLevel`, so keys stay unique within a workflow.
 */
import type { ModuleKey } from '../../../shared/business/modules.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import type {
  ApprovalArea,
  ApprovalLevel,
  ApprovalWorkflow,
  ApprovalWorkflows,
} from '../../../shared/settings/approvals.ts';

/** The module that each area belongs to. */
export const AREA_MODULES = {
  requisition: 'expenses',
  purchase_order: 'purchasing',
  stock_transfer: 'inventory',
  stock_count: 'inventory',
  stock_issue: 'inventory',
  leave_request: 'hr_payroll',
  payroll_run: 'hr_payroll',
} as const satisfies Record<ApprovalArea, ModuleKey>;

export const MAX_LEVELS = 10;

/** `key` stays with a level while it is moved. */
export type LevelDraft = ApprovalLevel & { key: number };
export type WorkflowDraft = Omit<ApprovalWorkflow, 'levels'> & { levels: readonly LevelDraft[] };
export type WorkflowDrafts = Partial<Record<ApprovalArea, WorkflowDraft>>;

export function areaText(
  { t }: Translator,
  area: ApprovalArea,
  text: 'title' | 'title_in_sentence' | 'final_does' | 'fallback' | 'measure',
): string {
  return t(`settings.approvals.area.${area}.${text}`);
}

/**
 * The first keys are the levels' positions, so they are unique within one workflow but repeat
 * between areas.
 */
export function draftsOf(workflows: ApprovalWorkflows): WorkflowDrafts {
  return Object.fromEntries(
    Object.entries(workflows).map(([area, workflow]) => [
      area,
      { ...workflow, levels: workflow.levels.map((level, key) => ({ ...level, key })) },
    ]),
  );
}

/**
 * An area may be present with an undefined draft, as `Partial` permits. The filter drops it before
 * its levels are read.
 */
export function workflowsOf(drafts: WorkflowDrafts) {
  return Object.fromEntries(
    Object.entries(drafts)
      .filter(([, draft]) => draft)
      .map(([area, draft]) => [area, { ...draft, levels: draft.levels.map(levelInput) }]),
  );
}

/**
 * Picks the fields by name, which is how `key` is left out. A field added to `ApprovalLevel` must
 * be named here too or it is lost. The arrays are copied, so the result shares none with the
 * draft.
 */
export function levelInput({ name, role_codes, permissions, min_amount }: ApprovalLevel) {
  return { name, role_codes: [...role_codes], permissions: [...permissions], min_amount };
}

export function withBlankLevel({ t }: Translator, levels: readonly LevelDraft[]): LevelDraft[] {
  const name = t('settings.approvals.new_level_name', { no: levels.length + 1 });
  // One above the highest key, not the number of levels: with keys 0 and 2 left after a removal,
  // the length would give 2 again, while this gives 3. The -1 makes an empty list start at 0.
  const key = Math.max(-1, ...levels.map((level) => level.key)) + 1;
  return [...levels, { key, name, role_codes: [], permissions: [], min_amount: 0 }];
}

export function blankWorkflow(translator: Translator): WorkflowDraft {
  return { enabled: false, min_amount: 0, distinct_approvers: true, levels: withBlankLevel(translator, []) };
}
