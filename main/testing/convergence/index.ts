import { appointmentActions } from './actions/appointments.ts';
import { atelierActions } from './actions/atelier.ts';
import { catalogueActions } from './actions/catalogue.ts';
import { crmActions } from './actions/crm.ts';
import { customerActions } from './actions/customers.ts';
import { employeeActions } from './actions/employees.ts';
import { equipmentActions } from './actions/equipment.ts';
import { expenseActions } from './actions/expenses.ts';
import { gymActions } from './actions/gym.ts';
import { inventoryActions } from './actions/inventory.ts';
import { laundryActions } from './actions/laundry.ts';
import { leaveActions } from './actions/leave.ts';
import { measurementActions } from './actions/measurements.ts';
import { payrollActions } from './actions/payroll.ts';
import { peopleActions } from './actions/people.ts';
import { pharmacyActions } from './actions/pharmacy.ts';
import { productionActions } from './actions/production.ts';
import { projectActions } from './actions/projects.ts';
import { purchasingActions } from './actions/purchasing.ts';
import { readyToWearActions } from './actions/readyToWear.ts';
import { repairActions } from './actions/repair.ts';
import { restaurantActions } from './actions/restaurant.ts';
import { salesActions } from './actions/sales.ts';
import type { DomainActions } from './computer.ts';

/**
 * What the computers of `main/services/sync/convergence.test.ts` do, and the shop of `main/testing/tradingYear/`. A
 * domain adds a file and a line.
 */
// biome-ignore format: one domain a line, so that additions never meet
export const DOMAIN_ACTIONS: readonly DomainActions[] = [
  peopleActions,
  employeeActions,
  payrollActions,
  leaveActions,
  catalogueActions,
  inventoryActions,
  customerActions,
  salesActions,
  purchasingActions,
  expenseActions,
  measurementActions,
  equipmentActions,
  atelierActions,
  productionActions,
  readyToWearActions,
  restaurantActions,
  laundryActions,
  repairActions,
  appointmentActions,
  gymActions,
  pharmacyActions,
  crmActions,
  projectActions,
];
