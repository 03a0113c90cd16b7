/*
 * Connects the HR channels to the functions that do the work and holds the permission rules of
 * many of them. Where one permission decides, it stands in the channel's meta; where several would
 * do, or people may see their own records, the handler checks before it calls on. Handlers that
 * must refresh the session are registered with `handle`, which passes the app instead of a service
 * context.
 */
import { writesDecimalComma } from '../../../shared/i18n/amountNotation.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import type { AppContext } from '../../host/context.ts';
import { after, done, handle, serve } from '../../ipc/registry.ts';
import { platform } from '../../platform/platform.ts';
import { getSettings } from '../settings/settings.ts';
import { isPinTaken } from '../users/people.ts';
import { HR, need, needUnlessSelf, seesSensitive } from './access.ts';
import { addDocument, listDocuments, openDocument, removeDocument } from './documents/documents.ts';
import { importEmployees } from './import/importEmployees.ts';
import { importTemplate } from './import/sheet.ts';
import { myHr } from './myHr.ts';
import { employeeComponents } from './pay/components.ts';
import { saveOpening } from './pay/openings.ts';
import { addChecklistItem, checklist, tickChecklist } from './people/checklists.ts';
import { listDepartments, saveDepartment } from './people/departments.ts';
import { getEmployee, listEmployees } from './people/employees.ts';
import { addEvent, history } from './people/history.ts';
import { offboard, rehire } from './people/offboarding.ts';
import { exportEmployeeData, forgetEmployee } from './people/personalData.ts';
import { saveEmployee } from './people/saveEmployee.ts';
import { upcoming } from './people/upcoming.ts';
import { hrSettingsWithRules, saveHrSettings } from './settings.ts';

export function registerHrHandlers(): void {
  // For channels where `hr.manage` is the one permission that counts.
  const manage = { ...HR, permission: 'hr.manage' } as const;

  serve('hr.settings', HR, (ctx) => {
    // Any one of these is enough, so somebody who only manages leave can read the settings too.
    need(ctx, 'hr.view', 'payroll.view', 'payroll.settings', 'leave.manage');
    return hrSettingsWithRules(ctx);
  });
  serve('hr.saveSettings', HR, (ctx, patch) => {
    // The two view permissions that open the settings for reading don't allow saving them.
    need(ctx, 'hr.manage', 'payroll.settings', 'leave.manage');
    return saveHrSettings(ctx, patch);
  });

  serve('hr.departments', HR, listDepartments);
  serve('hr.saveDepartment', manage, (ctx, input) => ({ id: saveDepartment(ctx, input) }));
  serve('hr.employees', HR, (ctx, filter) => {
    // Being an employee is not enough for the list; people reach their own record through
    // `hr.employee`.
    need(
      ctx,
      'hr.view',
      'payroll.view',
      'payroll.run',
      'leave.approve',
      'performance.manage',
      'recruitment.manage',
    );
    return listEmployees(ctx, filter);
  });
  serve('hr.employee', HR, (ctx, { user_id }) => {
    needUnlessSelf(ctx, user_id, 'hr.view', 'payroll.view');
    const employee = getEmployee(ctx, user_id);
    // Somebody with `payroll.view` but not `hr.sensitive` gets a colleague's record with an empty
    // component list, which looks the same as having no components.
    return { employee, components: seesSensitive(ctx, user_id) ? employeeComponents(ctx, user_id) : [] };
  });
  handle('hr.saveEmployee', manage, async (app, input) => {
    const employee = refreshesSession(saveEmployee)(app, input);
    // Looked up after the save, when a new employee has a user id to leave out of the comparison.
    // The result is only reported and takes nothing back. Without a PIN in the input there is no
    // lookup and the answer is false.
    const pin_taken =
      Boolean(input.pin) && (await isPinTaken(app.serviceContext(), input.pin!, employee.user_id));
    return { ...employee, pin_taken };
  });
  serve('hr.saveOpening', HR, (ctx, input) => {
    need(ctx, 'hr.sensitive', 'payroll.run');
    return { id: saveOpening(ctx, input) };
  });

  serve('hr.history', HR, (ctx, { user_id }) => {
    // Stricter than `hr.employee`: `payroll.view` doesn't open somebody else's history.
    needUnlessSelf(ctx, user_id, 'hr.view');
    return history(ctx, user_id);
  });
  serve('hr.addEvent', manage, (ctx, input) => ({ id: addEvent(ctx, input) }));
  serve('hr.checklist', HR, (ctx, { user_id }) => {
    needUnlessSelf(ctx, user_id, 'hr.view');
    return checklist(ctx, user_id);
  });
  serve('hr.tickChecklist', manage, after(tickChecklist, done));
  serve('hr.addChecklistItem', manage, (ctx, input) => ({ id: addChecklistItem(ctx, input) }));
  handle('hr.offboard', manage, refreshesSession(offboard));
  serve('hr.rehire', manage, rehire);

  serve('hr.upcoming', { ...HR, permission: 'hr.view' }, upcoming);
  serve('hr.documents', HR, listDocuments);
  serve('hr.addDocument', HR, (ctx, input) => {
    need(ctx, 'hr.documents', 'hr.manage');
    return { id: addDocument(ctx, input) };
  });
  serve('hr.openDocument', HR, openDocument);
  serve('hr.removeDocument', HR, (ctx, { id }) => {
    need(ctx, 'hr.documents', 'hr.manage');
    removeDocument(ctx, id);
    return done();
  });

  // Preview and import run the same function and differ only in `apply`, so a change to the import
  // shows in the preview as well. `apply` comes after the spread so that nothing in the sheet can
  // override it.
  serve('hr.importPreview', manage, (ctx, sheet) => importEmployees(ctx, { ...sheet, apply: false }));
  serve('hr.import', manage, (ctx, sheet) => importEmployees(ctx, { ...sheet, apply: true }));
  // The locale in the settings decides whether the template is written for a decimal comma, as in
  // 12,50, or a point.
  serve('hr.importTemplate', manage, ({ db }) =>
    platform().saveFile({
      title: msg('shell.files.employee_template'),
      suggestedName: 'employees-import.csv',
      contents: importTemplate(writesDecimalComma(getSettings(db).locale)),
      mimeType: 'text/csv',
    }),
  );

  // The suggested name carries the user id and not the person's name: employee 12 gives
  // employee-12-data.json.
  serve('hr.exportData', HR, (ctx, { user_id }) =>
    platform().saveFile({
      title: msg('shell.files.employee_data'),
      suggestedName: `employee-${user_id}-data.json`,
      contents: JSON.stringify(exportEmployeeData(ctx, user_id), null, 2),
      mimeType: 'application/json',
    }),
  );
  // `hr.manage` alone doesn't allow this, unlike saving or offboarding an employee.
  handle('hr.forget', { ...HR, permission: 'hr.sensitive' }, refreshesSession(forgetEmployee));
  serve('hr.me', HR, myHr);
}

/** Somebody who was renamed goes on under the new name, and somebody who was switched off is signed out. */
function refreshesSession<Data, Answer>(change: (ctx: ServiceContext, data: Data) => Answer) {
  // The refresh has to come after the change, since it reads the session's user from the database
  // again. If the change throws, the refresh is skipped and the error goes on to the caller.
  // `change` must finish synchronously: a promise would be handed back unawaited, and the refresh
  // could read the old state.
  return (app: AppContext, data: Data): Answer => {
    const answer = change(app.serviceContext(), data);
    app.refreshSessionFromDb();
    return answer;
  };
}
