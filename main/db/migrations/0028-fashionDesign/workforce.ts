/*
 * Holds the SQL for workers and their pay: a profile per user, rates for piece work, the tasks
 * handed out, one-off adjustments, and payroll runs with a line per person. Tasks and adjustments
 * carry a payroll_run_id that can tie them to a run, and the run's lines hold the resulting
 * amounts. The fashionDesign migration runs it after the bespoke orders, which tasks can
 * reference.
 */
import { SYNC } from '../syncColumns.ts';

/**
 * A task stores its own rate, pieces and earnings, so changing piece_rates later does not alter
 * work already recorded. For an advance of 10000 with an installment of 3000 and 9000 recovered,
 * 1000 is left, which is below the cap for one run. Deleting a run cascades to its lines only;
 * payroll_run_id on tasks and adjustments has no foreign key and keeps its old value, so code that
 * removes a run has to clear it.
 */
export const WORKFORCE = `
CREATE TABLE worker_profiles (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL UNIQUE,
  job_role TEXT,
  pay_model TEXT NOT NULL DEFAULT 'salary',
  monthly_salary INTEGER NOT NULL DEFAULT 0,
  skills TEXT,
  supervisor_id INTEGER,
  start_date TEXT,
  is_apprentice INTEGER NOT NULL DEFAULT 0,
  stipend INTEGER NOT NULL DEFAULT 0,
  max_open_tasks INTEGER NOT NULL DEFAULT 5,
  ${SYNC}
);

-- What one piece of work at one stage pays.
CREATE TABLE piece_rates (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  stage TEXT NOT NULL,
  garment_type TEXT, -- empty: any garment
  rate INTEGER NOT NULL,
  ${SYNC}
);

-- One stage of work given to a person, on an order line or a production batch, with what it earned.
CREATE TABLE worker_tasks (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  order_id INTEGER REFERENCES atelier_orders(id),
  line_id INTEGER,
  batch_id INTEGER,
  stage TEXT NOT NULL,
  user_id INTEGER NOT NULL,
  status TEXT NOT NULL DEFAULT 'assigned',
  assigned_at TEXT NOT NULL,
  started_at TEXT,
  finished_at TEXT,
  due_at TEXT,
  minutes INTEGER NOT NULL DEFAULT 0,
  pieces REAL NOT NULL DEFAULT 1,
  rate INTEGER NOT NULL DEFAULT 0,
  earnings INTEGER NOT NULL DEFAULT 0,
  is_rework INTEGER NOT NULL DEFAULT 0,
  payroll_run_id INTEGER,
  ${SYNC}
);
CREATE INDEX idx_worker_tasks_user ON worker_tasks (user_id, status);
CREATE INDEX idx_worker_tasks_line ON worker_tasks (line_id);
CREATE INDEX idx_worker_tasks_finished ON worker_tasks (finished_at);

-- A one-off addition to or deduction from a person's pay (a bonus, a deduction, an advance, a loan),
-- settled by a payroll run.
CREATE TABLE payroll_adjustments (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL,
  kind TEXT NOT NULL,
  amount INTEGER NOT NULL,
  reason TEXT,
  entry_date TEXT NOT NULL,
  payroll_run_id INTEGER,
  installment INTEGER NOT NULL DEFAULT 0, -- for an advance or a loan, the most taken back from one run's pay
  recovered INTEGER NOT NULL DEFAULT 0, -- how much of an advance or a loan has been paid back so far
  loan_uuid TEXT, -- for a repayment, the advance or loan that it pays back
  ${SYNC}
);

CREATE TABLE payroll_runs (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  run_no TEXT NOT NULL UNIQUE,
  period_from TEXT NOT NULL,
  period_to TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'draft',
  total INTEGER NOT NULL DEFAULT 0,
  posted_at TEXT,
  user_id INTEGER,
  ${SYNC}
);

-- One person's pay in a run.
CREATE TABLE payroll_lines (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  run_id INTEGER NOT NULL REFERENCES payroll_runs(id) ON DELETE CASCADE,
  user_id INTEGER NOT NULL,
  salary INTEGER NOT NULL DEFAULT 0,
  piece_earnings INTEGER NOT NULL DEFAULT 0,
  commission INTEGER NOT NULL DEFAULT 0,
  overtime INTEGER NOT NULL DEFAULT 0,
  bonus INTEGER NOT NULL DEFAULT 0,
  advances INTEGER NOT NULL DEFAULT 0,
  deductions INTEGER NOT NULL DEFAULT 0,
  net INTEGER NOT NULL DEFAULT 0,
  detail_json TEXT
);
`;
