import type { Channel } from './contract.ts';

/** A channel whose method starts with one of these verbs is a write, and is followed by "event.dataChanged". */
const WRITES =
  /\.(?:save|create|checkout|void|refund|return|pay|deliver|collect|scan|set|record|add|receive|complete|cancel|advance|close|open|join|punch|issue|move|send|settle|post|approve|reject|adjust|transfer|dispense|accept|finish|start|log|report|update|book|assign|import|delete|dispose|depreciate|redeem|topUp|apply|mark|hold|resume|split|merge|pick|pack|dispatch|remove|reset|draft|archive|freeze|unfreeze|decide|discard|deposit|bounce|clear|reconcile|hire|rehire|offboard|forget|purge|register|reorder|correct|clock|claim|tick|remit|request|take|carry|resolve|deactivate|acknowledge|revoke|rotate|change|login|logout)(?![a-z])/;

/** Writes whose names have none of these verbs. */
const FURTHER_WRITES: ReadonlySet<string> = new Set<Channel>([
  'atelier.alteration',
  'atelier.broadcast',
  'cash.movement',
  'dataReset.perform',
  'demo.seed',
  'equipment.fuel',
  'equipment.hours',
  'equipment.incident',
  'finance.bank',
  'gym.checkIn',
  'performance.feedback',
  'performance.selfReview',
  'production.material',
  'production.qc',
  'production.rework',
  'projects.link',
  'projects.unlink',
  'records.restore',
  'requisitions.submit',
  'requisitions.toExpense',
  'serials.writeOff',
  'stations.queueMode',
  'waiter.signIn',
  'waiter.signOut',
  'warehouse.putaway',
]);

/** Reads that match a write verb. A live query that announced a change would reload itself forever. */
const READS: ReadonlySet<string> = new Set<Channel>([
  'ai.proposals.open',
  'app.openExternal',
  'app.openFile',
  'customers.openMatters',
  'hr.importPreview',
  'hr.importTemplate',
  'hr.openDocument',
  'notifications.reportRuns',
  'pharmacy.register',
  'purchasing.reorderSuggestions',
  'receivables.openSales',
  'sales.resumeHeld',
  'tradeWork.open',
  'updates.openDownload',
  'waiters.log',
]);

/** A long import is checked in many `preview` requests before one writes it. */
const IMPORTS: ReadonlySet<string> = new Set<Channel>(['products.importBulk', 'products.importPrices']);

export function announcesChange(channel: string, payload: unknown): boolean {
  const writes = FURTHER_WRITES.has(channel) || (WRITES.test(channel) && !READS.has(channel));
  return writes && !(IMPORTS.has(channel) && asksForPreview(payload));
}

function asksForPreview(payload: unknown): boolean {
  return typeof payload === 'object' && payload !== null && 'preview' in payload && payload.preview === true;
}
