/*
 * Builds CRM and project rows in one SQL script whose statements depend on their order. Leads and
 * projects get explicit ids from 1 up, and the later inserts work out those ids by a remainder
 * instead of looking them up. Activities copy the customer and uuid of their lead, and project
 * links take theirs from sales that must already be there.
 */
import type { Shop } from '../../../main/testing/shop.ts';
import { CUSTOMERS, numbers, SALES, timestampOf, UUID } from './sql.ts';

const LEADS = 10_000;
const ACTIVITIES = 50_000;
const PROJECTS = 1000;
/**
 * A subquery and not a value, so it is evaluated inside each statement and gives NULL if there are
 * no users.
 */
const OWNER = '(SELECT MIN(id) FROM users)';

/**
 * One customer in five has agreed to marketing. Leads, most of them closed, with their activities; and projects with
 * tasks, hours and linked sales.
 */
export default function addCrmRows({ db }: Shop): void {
  // Four expressions for uuid, created_at, updated_at and sync_status, so a column list that uses
  // them must end with these four in this order. They refer to `n`, and `count` should equal the
  // rows being generated.
  const stamps = (count: number) =>
    `${UUID}, ${timestampOf('n', count)}, ${timestampOf('n', count)}, 'synced'`;
  const logged = timestampOf('n', ACTIVITIES);
  // The CASE tests 20 before 3: lead 21 is a proposal although 3 divides it, while lead 42 is
  // lost. Each lead gets 50,000 / 10,000 = 5 activities. Activity 52 is due and done, 51 has
  // neither time, and 50 is due but still open, as is every fiftieth, 1000 in all.
  db.exec(`
    UPDATE customers SET marketing_consent = 1 WHERE id % 5 = 0;

    INSERT INTO crm_leads (id, lead_no, customer_id, title, stage, value, owner_id, uuid, created_at, updated_at, sync_status)
    ${numbers(LEADS)}
    SELECT n, 'OLD-' || n, 2 + n * 7 % ${CUSTOMERS - 2}, 'Lead ' || n,
      CASE n % 20 WHEN 0 THEN 'new' WHEN 1 THEN 'proposal' ELSE IIF(n % 3 = 0, 'lost', 'won') END,
      1000 + n, ${OWNER}, ${stamps(LEADS)} FROM numbers;

    INSERT INTO crm_activities (customer_id, lead_uuid, kind, summary, user_id, due_at, done_at, uuid, created_at, updated_at, sync_status)
    ${numbers(ACTIVITIES)}
    SELECT l.customer_id, l.uuid, 'call', 'Asked about the offer', ${OWNER}, IIF(n % 2 = 0, ${logged}, NULL),
      IIF(n % 2 = 0 AND n % 50 > 0, ${logged}, NULL), ${stamps(ACTIVITIES)}
    FROM numbers JOIN crm_leads l ON l.id = 1 + n % ${LEADS};

    INSERT INTO projects (id, project_no, name, customer_id, status, budget, uuid, created_at, updated_at, sync_status)
    ${numbers(PROJECTS)}
    SELECT n, 'OLD-' || n, 'Project ' || n, 1 + n, IIF(n % 10 = 0, 'active', 'completed'), 500000, ${stamps(PROJECTS)} FROM numbers;

    INSERT INTO project_tasks (project_id, title, status)
    ${numbers(20 * PROJECTS)} SELECT 1 + n % ${PROJECTS}, 'Task ' || n, IIF(n % 7 = 0, 'todo', 'done') FROM numbers;

    INSERT INTO project_time_logs (project_id, user_id, minutes, logged_on, hourly_rate, created_at)
    ${numbers(ACTIVITIES)} SELECT 1 + n % ${PROJECTS}, ${OWNER}, 60, date(${logged}), 2000, ${logged} FROM numbers;

    INSERT INTO project_links (project_id, kind, record_uuid, created_at)
    SELECT 1 + id % ${PROJECTS}, 'sale', uuid, created_at FROM sales WHERE id > ${SALES - 10 * PROJECTS};
  `);
}
