/*
 * Adds departments and employees, changes posts and pay, ticks checklists, files documents, and
 * offboards and rehires people. Steps that could touch somebody's access draw from worker_profiles
 * under HIRED, so only accounts whose username begins with employee are transferred, offboarded or
 * rehired.
 */
import { SMALL_PDF } from '../../hr.ts';
import type { DomainActions } from '../computer.ts';

/** The three people whom every computer starts with must stay able to sign in. */
const HIRED = `user_id IN (SELECT id FROM users WHERE username LIKE 'employee%')`;

/**
 * Department heads, supervisors and owners of documents come from all users, since those steps
 * leave the person's own employment alone. Offboarding ends in January 2020 and rehiring starts in
 * January 2021, so the start lies after the end.
 */
export const employeeActions: DomainActions = {
  modules: ['hr_payroll'],
  actions: {
    'add a department': ({ shop, unique, any }) =>
      shop.call('hr.saveDepartment', { name: unique('Department'), head_user_id: any('users').id }),
    // Every computer takes the next employee number that it knows of, so the numbers clash.
    'add an employee': ({ shop, unique, int }) =>
      shop.call('hr.saveEmployee', { full_name: unique('Employee'), monthly_salary: int(1, 900) * 100 }),
    'transfer an employee and change their pay': ({ shop, any, int }) =>
      shop.call('hr.saveEmployee', {
        user_id: any('worker_profiles', HIRED).user_id,
        department_id: any('departments').id,
        supervisor_id: any('users').id,
        monthly_salary: int(1, 900) * 100,
      }),
    'tick a checklist': ({ shop, any }) =>
      shop.call('hr.tickChecklist', { id: any('hr_checklist_items').id, done: true }),
    'file a document': ({ shop, any, unique }) =>
      shop.call('hr.addDocument', {
        user_id: any('users').id,
        kind: 'id',
        title: unique('Permit'),
        data: SMALL_PDF,
      }),
    'offboard an employee': ({ shop, any }) =>
      shop.call('hr.offboard', {
        user_id: any('worker_profiles', HIRED).user_id,
        end_date: '2020-01-31',
        reason: 'resigned',
      }),
    'rehire an employee': ({ shop, any }) =>
      shop.call('hr.rehire', { user_id: any('worker_profiles', HIRED).user_id, start_date: '2021-01-01' }),
  },
};
