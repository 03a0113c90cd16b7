import type { Channel } from './contract.ts';

/** A channel whose method starts with one of these verbs is a write, and is followed by "event.dataChanged". */
const WRITES =
  /\.(?:save|create|checkout|void|refund|return|pay|deliver|collect|scan|set(?=[A-Z])|record|add|receive|complete|cancel|advance|close|open|punch|issue|move|send|settle|post|approve|reject|adjust|transfer|dispense|accept|finish|start|log|report|update|book|assign|import|delete|dispose|depreciate|redeem|topUp|apply|mark|hold|resume|split|merge|pick|pack|dispatch|remove|reset)/;

/** Reads that match a write verb. A live query that announced a change would reload itself forever. */
const READS: ReadonlySet<string> = new Set<Channel>([
  'ai.proposals.open',
  'app.openExternal',
  'app.openFile',
  'approvals.approvers',
  'customers.openMatters',
  'hr.importPreview',
  'hr.importTemplate',
  'hr.openDocument',
  'inventory.movements',
  'inventory.transfers',
  'notifications.reportRuns',
  'payroll.payslip',
  'receivables.openSales',
  'records.deleted',
  'recruitment.openings',
  'rtw.collection',
  'rtw.collections',
  'sales.resumeHeld',
  'tradeWork.open',
  'updates.openDownload',
  'waiters.assignments',
  'waiters.log',
  'waiters.pickups',
  'warehouse.picks',
  'webhooks.deliveries',
  'workforce.adjustments',
]);

/** A long import is checked in many `preview` requests before one writes it. */
const IMPORTS: ReadonlySet<string> = new Set<Channel>(['products.importBulk', 'products.importPrices']);

export function announcesChange(channel: string, payload: unknown): boolean {
  return WRITES.test(channel) && !READS.has(channel) && !(IMPORTS.has(channel) && asksForPreview(payload));
}

function asksForPreview(payload: unknown): boolean {
  return typeof payload === 'object' && payload !== null && 'preview' in payload && payload.preview === true;
}
