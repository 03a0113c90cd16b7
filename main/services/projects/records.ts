import type { ProjectLinkKind, ProjectStatus, ProjectTaskStatus } from '../../../shared/projects/projects.ts';
import type { Tables } from '../../db/tables.ts';

export type Project = Tables['projects'] & {
  status: ProjectStatus;
  customer_name: string | null;
  manager_name: string | null;
};

export type ProjectListRow = Project & { tasks_total: number; tasks_done: number };

export type ProjectMilestone = Tables['project_milestones'];
export type ProjectTask = Tables['project_tasks'] & {
  status: ProjectTaskStatus;
  assignee_name: string | null;
};
export type ProjectTimeLog = Tables['project_time_logs'] & { user_name: string | null };

export type ProjectLink = {
  id: number;
  kind: ProjectLinkKind;
  record_uuid: string;
  /** Null while the record is not on this computer. */
  label: string | null;
  /** Also null for a person who may not see budgets. */
  amount: number | null;
};

export type ProjectDetail = Project & {
  milestones: ProjectMilestone[];
  tasks: ProjectTask[];
  time_logs: ProjectTimeLog[];
  links: ProjectLink[];
};

export type ProjectFinancials = {
  project_id: number;
  /** The linked sales, with tax, less their refunds. */
  revenue: number;
  /** What is tax in the revenue. No part of profit. */
  tax: number;
  /** What the goods in the linked sales cost. Null, as the profit, for who may not see that. */
  goods_cost: number | null;
  /** Quotations that were sent and have not become a sale. No part of revenue or profit. */
  quoted: number;
  expenses: number;
  labour_cost: number;
  labour_minutes: number;
  billable_minutes: number;
  /** Expenses and labour, which the budget is for. */
  costs: number;
  profit: number | null;
  budget: number;
  /** Null without a budget. */
  budget_used_pct: number | null;
};

export type ProjectAnswers = {
  'projects.list': ProjectListRow[];
  'projects.get': ProjectDetail;
  'projects.save': ProjectDetail;
  'projects.setStatus': ProjectDetail;
  'projects.archive': { ok: true };
  'projects.financials': ProjectFinancials;
  'projects.saveMilestone': ProjectDetail;
  'projects.setMilestoneDone': ProjectDetail;
  'projects.deleteMilestone': ProjectDetail;
  'projects.saveTask': ProjectDetail;
  'projects.setTaskStatus': ProjectDetail;
  'projects.deleteTask': ProjectDetail;
  'projects.logTime': ProjectDetail;
  'projects.deleteTime': ProjectDetail;
  'projects.link': ProjectDetail;
  'projects.unlink': ProjectDetail;
};
