/*
 * Adds indexes that find one person's audit entries, clock-ins and sales by time, then creates the
 * attendance.view permission and grants it to administrators and managers.
 */
import type { Migration } from '../migrate.ts';
import { addPermissions, grantToRole } from './permissions.ts';

/** Who was at work, and what they did meanwhile. */
export const attendance: Migration = {
  id: 32,
  name: 'attendance',
  up(db) {
    db.exec(SCHEMA);
    addPermissions(db, 'Staff', {
      'attendance.view': 'See attendance and what people did while they were clocked in',
    });
    grantToRole(db, 'administrator', 'attendance.view');
    grantToRole(db, 'manager', 'attendance.view');
  },
};

/**
 * IF NOT EXISTS skips an index whose name is already taken, without comparing its columns.
 */
const SCHEMA = `
CREATE INDEX IF NOT EXISTS idx_audit_user_time ON audit_logs (user_id, created_at);
CREATE INDEX IF NOT EXISTS idx_time_clock_user ON time_clock (user_id, clock_in);
CREATE INDEX IF NOT EXISTS idx_sales_user_time ON sales (user_id, created_at);
`;
