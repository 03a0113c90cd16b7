import type { ModuleKey } from '../../../../shared/business/modules.ts';
import { type AiPreferences, aiPreferences, PART_MODULES } from '../../../../shared/insights/preferences.ts';
import type { PermissionCode } from '../../../../shared/permissions/catalog.ts';
import type { ReportDefinition } from '../../../../shared/reports/report.ts';
import type { AppSettings } from '../../../../shared/settings/settings.ts';
import type { CallChannel } from '../callChannel.ts';
import type { PeopleKeys } from '../masker.ts';
import type { Person } from '../personalData.ts';
import type { AnswerChart, DraftCard, Evidence } from '../records.ts';

/** As the model wrote it: any field may be missing or of any type. */
export type ToolInput = Readonly<Record<string, unknown>>;
export type InputFields = Readonly<Record<string, object>>;
export type InputSchema = { type: 'object'; properties: InputFields; required?: string[] };

export type NewDraft = {
  kind: string;
  title: string;
  /** The input of the kind's channel. */
  payload: object;
  lines: string[];
  rationale: string;
  evidence: Evidence[];
  /** What the draft assumed, for the test at approval. */
  check?: object;
};

export type ToolContext = {
  /** The only way to the business's data: a request channel, run as the asker. */
  call: CallChannel;
  can(permission: PermissionCode): boolean;
  moduleOn(module: ModuleKey): boolean;
  settings: AppSettings;
  today: string;
  /** Set for a person who is not in all branches. */
  pinnedBranch: number | null;
  /** The reports that the asker may run. */
  reports: readonly ReportDefinition[];
  /** Only in a conversation, and with the module "ai_intelligence". */
  saveProposal?(draft: NewDraft): DraftCard;
};

export type ToolResult = {
  /** The step as the screen shows it. */
  label: string;
  /** What the model reads, after masking. */
  data: object;
  charts?: AnswerChart[];
  peopleKeys?: PeopleKeys;
  /** People whom the data names inside sentences. They may be missing from the masker's directory. */
  people?: readonly Person[];
  proposal?: DraftCard;
};

export type AiTool = {
  name: string;
  description: string;
  schema: InputSchema;
  /** Whether its figures can be limited to one branch. Other tools are not offered to a person pinned to one. */
  branchAware?: boolean;
  available(ctx: ToolContext): boolean;
  /** A description and a schema made for this person. */
  describe?(ctx: ToolContext): Pick<AiTool, 'description' | 'schema'>;
  run(ctx: ToolContext, input: ToolInput): Promise<ToolResult>;
};

/** A refusal in words for the model. */
export class ToolRefused extends Error {
  readonly code: string;
  readonly people: readonly Person[];

  constructor(code: string, message: string, people: readonly Person[] = []) {
    super(message);
    this.code = code;
    this.people = people;
  }
}

export function inputSchema(properties: InputFields = {}, ...required: string[]): InputSchema {
  return { type: 'object', properties, ...(required.length > 0 && { required }) };
}

export const field = {
  text: (description?: string) => ({ type: 'string', description }),
  number: (description: string) => ({ type: 'number', description }),
  choice: (values: readonly string[], description?: string) => ({
    type: 'string',
    enum: values,
    description,
  }),
  whole: (minimum: number, maximum: number, description: string) => ({
    type: 'integer',
    minimum,
    maximum,
    description,
  }),
};

export const DATE_RANGE = {
  from: field.text('First day, YYYY-MM-DD.'),
  to: field.text('Last day, YYYY-MM-DD. Today if not given.'),
};

export function needs(permission: PermissionCode, module?: ModuleKey): AiTool['available'] {
  return (ctx) => ctx.can(permission) && (!module || ctx.moduleOn(module));
}

export type AssistantPart = keyof AiPreferences['features'];

/** Whether the business uses this part of the assistant. A part stays switched on while its module is off. */
export function partIsOn({ settings, moduleOn }: ToolContext, part: AssistantPart): boolean {
  return aiPreferences(settings.ai).features[part] && moduleOn(PART_MODULES[part]);
}

export function assertShown(ctx: ToolContext, permission: PermissionCode, subject: string): void {
  if (!ctx.can(permission))
    throw new ToolRefused('not_allowed', `${subject} not something this person’s role shows.`);
}
