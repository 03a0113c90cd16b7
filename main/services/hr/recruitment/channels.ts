/*
 * Connects the recruitment channels to their services, all behind "recruitment.manage". The save
 * handlers wrap the bare id they get back in an object, as the answer types ask.
 */
import { serve } from '../../../ipc/registry.ts';
import { HR, need } from '../access.ts';
import { hireApplicant, listApplicants, saveApplicant } from './applicants.ts';
import { listOpenings, saveOpening } from './openings.ts';

export function registerRecruitmentHandlers(): void {
  const manage = { ...HR, permission: 'recruitment.manage' } as const;

  serve('recruitment.openings', manage, listOpenings);
  serve('recruitment.saveOpening', manage, (ctx, input) => ({ id: saveOpening(ctx, input) }));
  serve('recruitment.applicants', manage, listApplicants);
  serve('recruitment.saveApplicant', manage, (ctx, input) => ({ id: saveApplicant(ctx, input) }));
  // `saveEmployee` also asks for "users.manage" when the new employee gets a PIN or a role.
  serve('recruitment.hire', manage, (ctx, input) => {
    // Hiring creates an employee, so it needs this permission as well, checked before
    // `hireApplicant` reads or writes anything.
    need(ctx, 'hr.manage');
    return hireApplicant(ctx, input);
  });
}
