/*
 * Stacks the HR setup cards by permission: hr.manage shows the working week and departments,
 * leave.manage shows leave types and holidays, and someone with neither sees an empty stack.
 */
import { useApp } from '../../../core/app.ts';
import { Stack } from '../../../kit/index.ts';
import { Departments } from './Departments.tsx';
import { Holidays } from './Holidays.tsx';
import { LeaveTypes } from './LeaveTypes.tsx';
import { WorkingWeek } from './WorkingWeek.tsx';

export function HrSetup() {
  const can = useApp((app) => app.can);
  return (
    <Stack>
      {can('hr.manage') && <WorkingWeek />}
      {can('hr.manage') && <Departments />}
      {can('leave.manage') && <LeaveTypes />}
      {can('leave.manage') && <Holidays />}
    </Stack>
  );
}
