/*
 * Lists the help topics and works out which of them apply and what they say. topicsInUse filters
 * the list by a test for modules that the caller supplies, and topicTexts builds the catalogue
 * keys of one topic and hands them to the caller's translate function.
 */
import type { ModuleKey } from '../business/modules.ts';
import { TRADE_WORK_MODULES } from '../tradeWork/tradeWork.ts';

/** A short guide to one task. Its texts are in the catalogue under "help.topic." and its id. */
export type HelpTopic = {
  id: string;
  /**
   * Must equal the number of step texts in the catalogue, which are numbered from 1.
   */
  steps: number;
  /**
   * A topic without one does not depend on a module.
   */
  module?: ModuleKey;
  /** It is about the work of these trades, and needs one of them besides. */
  trades?: readonly ModuleKey[];
};

export const HELP_TOPICS: readonly HelpTopic[] = [
  { id: 'taking_sale', steps: 5, module: 'pos' },
  { id: 'holding_sale', steps: 3, module: 'pos' },
  { id: 'refunds', steps: 4, module: 'pos' },
  { id: 'drawer', steps: 5, module: 'cash' },
  { id: 'adding_stock', steps: 4, module: 'products' },
  { id: 'counting', steps: 4, module: 'inventory' },
  { id: 'buying', steps: 3, module: 'purchasing' },
  { id: 'reading_day', steps: 3 },
  { id: 'offline', steps: 3 },
  { id: 'permissions', steps: 3 },
  { id: 'own', steps: 3 },
  { id: 'restaurant', steps: 4, module: 'restaurant' },
  { id: 'kds', steps: 2, module: 'kds' },
  { id: 'laundry', steps: 3, module: 'laundry' },
  { id: 'repair', steps: 3, module: 'repair' },
  { id: 'pharmacy', steps: 3, module: 'pharmacy' },
  { id: 'warehouse', steps: 2, module: 'warehouse' },
  { id: 'deliveries', steps: 2, module: 'delivery' },
  { id: 'appointments', steps: 2, module: 'appointments' },
  { id: 'layby', steps: 2, module: 'layby' },
  { id: 'serials', steps: 2, module: 'serials' },
  { id: 'backups', steps: 3 },
  { id: 'till_trade_work', steps: 6, module: 'pos', trades: TRADE_WORK_MODULES },
  {
    id: 'till_deposits',
    steps: 5,
    module: 'pos',
    trades: ['laundry', 'repair', 'atelier', 'production'],
  },
  { id: 'working_hours', steps: 3, module: 'hr_payroll' },
];

export function topicsInUse(moduleOn: (module: ModuleKey) => boolean): HelpTopic[] {
  // Both conditions must hold, but one trade is enough: till_deposits needs pos and, for example,
  // repair. The order of the list is kept.
  return HELP_TOPICS.filter(
    ({ module, trades }) => (!module || moduleOn(module)) && (!trades || trades.some(moduleOn)),
  );
}

/**
 * For { id: 'kds', steps: 2 } this translates help.topic.kds.title, then .tags, .step.1 and
 * .step.2. The test relies on that order.
 */
export function topicTexts({ id, steps }: HelpTopic, translate: (key: string) => string) {
  const text = (part: string) => translate(`help.topic.${id}.${part}`);
  return {
    title: text('title'),
    tags: text('tags'),
    steps: Array.from({ length: steps }, (_, step) => text(`step.${step + 1}`)),
  };
}
