/*
 * Creates a projects table and four child tables for milestones, tasks, time logs and links to
 * other records. Each child row holds the project_id of its project and is deleted along with the
 * project row. Only the projects table takes the shared SYNC columns; the children have none of
 * their own.
 */
import type { Migration } from '../migrate.ts';
import { SYNC } from './syncColumns.ts';

/** Projects with their milestones, tasks, hours and documents. */
export const projects: Migration = {
  id: 55,
  name: 'projects',
  up: (db) => db.exec(SCHEMA),
};

/**
 * SYNC is spliced in as the last entry of the table, so the column before it needs its trailing
 * comma. A task names its milestone by text without a foreign key, so the database does not check
 * that the milestone exists or clear the reference when it goes. In project_links the unique key
 * covers project, kind and record together: one invoice can be linked to two projects, but a
 * second link to the same project is rejected.
 */
const SCHEMA = `
CREATE TABLE projects (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  project_no TEXT NOT NULL UNIQUE,
  name TEXT NOT NULL,
  customer_id INTEGER REFERENCES customers(id),
  manager_id INTEGER,
  status TEXT NOT NULL DEFAULT 'planning', -- planning, active, on_hold, completed, cancelled
  budget INTEGER NOT NULL DEFAULT 0, -- what the customer agreed to pay, or what the shop allows itself to spend
  default_hourly_rate INTEGER NOT NULL DEFAULT 0, -- the rate an hour is charged at where a task gives none
  starts_on TEXT,
  due_on TEXT,
  completed_at TEXT,
  description TEXT,
  ${SYNC}
);
CREATE INDEX idx_projects_status ON projects (status);
CREATE INDEX idx_projects_customer ON projects (customer_id);

CREATE TABLE project_milestones (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  project_id INTEGER NOT NULL REFERENCES projects(id) ON DELETE CASCADE,
  name TEXT NOT NULL,
  due_on TEXT,
  completed_at TEXT,
  sort_order INTEGER NOT NULL DEFAULT 0
);
CREATE INDEX idx_project_milestones_project ON project_milestones (project_id);

CREATE TABLE project_tasks (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  project_id INTEGER NOT NULL REFERENCES projects(id) ON DELETE CASCADE,
  milestone_ref TEXT, -- the milestone the task belongs to, referred to within the project rather than by local id
  title TEXT NOT NULL,
  description TEXT,
  status TEXT NOT NULL DEFAULT 'todo', -- todo, in_progress, review, done
  assignee_id INTEGER,
  estimate_minutes INTEGER NOT NULL DEFAULT 0,
  due_on TEXT,
  completed_at TEXT,
  sort_order INTEGER NOT NULL DEFAULT 0
);
CREATE INDEX idx_project_tasks_project ON project_tasks (project_id, status);
CREATE INDEX idx_project_tasks_assignee ON project_tasks (assignee_id);

CREATE TABLE project_time_logs (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  project_id INTEGER NOT NULL REFERENCES projects(id) ON DELETE CASCADE,
  task_title TEXT, -- the task's title when the time was logged, so the log still reads after the task changes or goes
  user_id INTEGER NOT NULL,
  minutes INTEGER NOT NULL,
  logged_on TEXT NOT NULL,
  hourly_rate INTEGER NOT NULL DEFAULT 0, -- the rate when logged; a later change of rate leaves it
  billable INTEGER NOT NULL DEFAULT 1,
  note TEXT,
  created_at TEXT NOT NULL
);
CREATE INDEX idx_project_time_project ON project_time_logs (project_id);
CREATE INDEX idx_project_time_user ON project_time_logs (user_id, logged_on);

CREATE TABLE project_links (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  project_id INTEGER NOT NULL REFERENCES projects(id) ON DELETE CASCADE,
  kind TEXT NOT NULL, -- invoice, sale or expense
  record_uuid TEXT NOT NULL,
  created_at TEXT NOT NULL,
  UNIQUE (project_id, kind, record_uuid)
);
CREATE INDEX idx_project_links_project ON project_links (project_id);
`;
