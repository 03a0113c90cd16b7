import type { Tables } from '../../db/tables.ts';

/** What the workforce channels answer. Amounts are in minor units. */
export interface WorkforceAnswers {
  'workforce.workers': WorkerEntry[];
  'workforce.saveProfile': { id: number };
  'workforce.pieceRates': PieceRate[];
  'workforce.savePieceRate': { id: number };
  'workforce.tasks': WorkerTask[];
  'workforce.assign': WorkerTask;
  'workforce.start': WorkerTask;
  'workforce.finish': WorkerTask;
  'workforce.cancelTask': { ok: true };
  'workforce.correctTask': WorkerTask;
  'workforce.workload': WorkloadEntry[];
}

/** A rate without a garment type pays its stage for any garment. */
export type PieceRate = Pick<Tables['piece_rates'], 'id' | 'stage' | 'garment_type' | 'rate'>;

/** An active user. One without a work profile has the defaults. */
export type WorkerEntry = Pick<
  Tables['worker_profiles'],
  | 'user_id'
  | 'job_role'
  | 'pay_model'
  | 'monthly_salary'
  | 'skills'
  | 'supervisor_id'
  | 'start_date'
  | 'is_apprentice'
  | 'stipend'
  | 'max_open_tasks'
> & {
  full_name: string;
  commission_rate: number;
  role_name: string | null;
  supervisor_name: string | null;
  open_tasks: number;
  /** When the person clocked in, while they are in. */
  clocked_in: string | null;
  /** The asker may not see this person's pay: salary, stipend and commission read 0. */
  pay_hidden: boolean;
};

export type WorkerTask = Tables['worker_tasks'] & {
  /** The garment's work order code, or the batch number. */
  reference: string | null;
  /** The garment type, or the name of the batch's style. */
  garment: string | null;
  /** The order or batch was cancelled. Its tasks stay, because work that was begun may still be paid. */
  work_cancelled: number;
};

export type WorkloadEntry = Pick<WorkerEntry, 'user_id' | 'full_name' | 'role_name' | 'clocked_in'> & {
  open: number;
  limit: number;
  full: boolean;
  /** Listed only until somebody has taken their tasks over. */
  has_left: boolean;
  tasks: WorkerTask[];
};
