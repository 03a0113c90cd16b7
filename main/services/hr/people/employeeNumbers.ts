import type { ServiceContext } from '../../../context.ts';
import { hrSettings } from '../settings.ts';

/** Hands out the numbers above the highest one in use, removed profiles and `reserved` included. */
export function employeeNumberSeries(ctx: ServiceContext, reserved: readonly string[] = []): () => string {
  const prefix = hrSettings(ctx).employee_no_prefix;
  const inUse = ctx.db
    .prepare<{ employee_no: string }>('SELECT employee_no FROM worker_profiles WHERE employee_no IS NOT NULL')
    .all()
    .map((profile) => profile.employee_no);
  // A typed number may be longer than a double can count.
  let highest = 0n;
  for (const number of [...inUse, ...reserved]) {
    if (number.slice(0, prefix.length).toLowerCase() !== prefix.toLowerCase()) continue;
    // Only the first run of digits: after a clash between two tills a number reads "EMP0005-3F9A".
    const value = BigInt(/\d+/.exec(number.slice(prefix.length))?.[0] ?? 0);
    if (value > highest) highest = value;
  }
  return () => prefix + String(++highest).padStart(4, '0');
}

export function nextEmployeeNo(ctx: ServiceContext): string {
  return employeeNumberSeries(ctx)();
}
