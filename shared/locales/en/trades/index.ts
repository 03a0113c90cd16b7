import { tradesApiKeys } from './apiKeys.ts';
import { tradesAppointments } from './appointments.ts';
import { tradesCheques } from './cheques.ts';
import { tradesCrm } from './crm.ts';
import { tradesDeliveries } from './deliveries.ts';
import { tradesGym } from './gym.ts';
import { tradesLaundry } from './laundry.ts';
import { tradesMaking } from './making.ts';
import { tradesProjects } from './projects.ts';
import { tradesRepair } from './repair.ts';
import { tradesWork } from './work.ts';

export const trades = {
  ...tradesWork,
  ...tradesLaundry,
  ...tradesRepair,
  ...tradesAppointments,
  ...tradesGym,
  ...tradesCrm,
  ...tradesProjects,
  ...tradesApiKeys,
  ...tradesDeliveries,
  ...tradesCheques,
  ...tradesMaking,
} as const;
