/*
 * Puts the assistant's tools into one ordered list and narrows it to those that fit a given
 * context. Each tool decides through `available` whether it can be used, and what is left is
 * paired with the name, description and schema that present it. The order of the list carries
 * through to the result.
 */
import { PROPOSAL_TOOLS } from '../proposals/proposalTools.ts';
import {
  businessInsights,
  businessOverview,
  profitAndLoss,
  reorderSuggestions,
  searchRecords,
  stockAlerts,
} from './businessFigures.ts';
import { customerGroups } from './customerGroups.ts';
import { projectFigures, salesByDay } from './dailyFigures.ts';
import { howTo } from './howTo.ts';
import { dataHealth, explainChange, findings } from './intelligence.ts';
import { OFFICE_TOOLS } from './officeTools.ts';
import { planAhead } from './planAhead.ts';
import { runReportTool } from './reportTools.ts';
import type { AiTool, InputSchema, ToolContext } from './tool.ts';
import { TRADE_TOOLS } from './tradeTools.ts';

/** In the order in which they are offered. */
export const AI_TOOLS: readonly AiTool[] = [
  businessOverview,
  businessInsights,
  salesByDay,
  projectFigures,
  runReportTool,
  stockAlerts,
  reorderSuggestions,
  profitAndLoss,
  searchRecords,
  ...OFFICE_TOOLS,
  ...TRADE_TOOLS,
  howTo,
  dataHealth,
  explainChange,
  findings,
  planAhead,
  customerGroups,
  ...PROPOSAL_TOOLS,
];

export type OfferedTool = {
  tool: AiTool;
  spec: { name: string; description: string; input_schema: InputSchema };
};

/**
 * While a branch is pinned, tools that are not marked `branchAware` are left out.
 */
export function toolsFor(ctx: ToolContext): OfferedTool[] {
  return AI_TOOLS.filter((tool) => tool.available(ctx) && (tool.branchAware || !ctx.pinnedBranch)).map(
    (tool) => {
      // A tool with `describe` words its description and schema for this context; the name stays
      // fixed.
      const { description, schema } = tool.describe?.(ctx) ?? tool;
      return { tool, spec: { name: tool.name, description, input_schema: schema } };
    },
  );
}
