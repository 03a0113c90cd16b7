import type { PageResult } from '../../../shared/paging.ts';
import type { RepairStatus } from '../../../shared/repair/jobs.ts';
import type { Tables } from '../../db/tables.ts';
import type { PaidBy } from '../sales/records.ts';
import type { StatusChange } from '../tradeWork/records.ts';

export interface RepairAnswers {
  'repair.jobs': PageResult<RepairJob>;
  'repair.get': JobDetail;
  'repair.create': JobDetail;
  'repair.update': JobDetail;
  'repair.setStatus': JobDetail;
  'repair.addPart': JobDetail;
  'repair.removePart': JobDetail;
  'repair.technicians': Technician[];
  'repair.jobCardHtml': { html: string };
}

export type RepairJob = Omit<Tables['repair_jobs'], 'status'> & {
  status: RepairStatus;
  customer_name: string;
  customer_phone: string | null;
  customer_group_id: number | null;
  technician_name: string | null;
  /** What was paid back of the labour. It is still in `labour_charge` and `total`. */
  returned: number;
  /** What the customer paid or owes for it, after a discount at the till and without what came back. */
  charged: number;
};

export type RepairPart = Tables['repair_job_parts'];

export type JobDetail = RepairJob & {
  parts: RepairPart[];
  deposit_payments: PaidBy[];
  /** Of the deposit, when the job was cancelled. */
  given_back: number;
  history: StatusChange<RepairStatus>[];
};

export type Technician = { id: number; full_name: string; open_jobs: number; has_left: 0 | 1 };
