/*
 * Connects the accounting channels to the ledger's functions, each with the permission it asks
 * for. Reports and the account list with balances go through long reads, while single entries,
 * names and the mapping are read directly. Saving or deleting an account is paired with the same
 * reader of the account list.
 */
import { POSTING_ROLES } from '../../../shared/ledger/accounts.ts';
import type { ServiceContext } from '../../context.ts';
import { after, serve } from '../../ipc/registry.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { deleteAccount, listAccountNames, saveAccount } from './accounts.ts';
import { journalEntry } from './journal.ts';
import { accountMapping, saveAccountMapping } from './mapping.ts';

/** The module only hides these channels: sales, shifts and expenses post whether it is on or not. */
export function registerLedgerHandlers(): void {
  // Seeing the accounts, changing them and changing the mapping need three different permissions.
  const view = { permission: 'accounting.view', module: 'accounting' } as const;
  const post = { permission: 'accounting.post', module: 'accounting' } as const;
  const manage = { permission: 'settings.manage', module: 'accounting' } as const;
  // Whatever adds up the journal is a long read, and the accounts come with their balances.
  const accounts = (ctx: ServiceContext) => longRead(ctx, 'accounting.accounts');

  // Only an explicit false leaves the balances out; without a query they are added up.
  serve('accounting.accounts', view, (ctx, query) =>
    query?.balances === false ? listAccountNames(ctx) : accounts(ctx),
  );
  serve('accounting.saveAccount', post, after(saveAccount, accounts));
  // The channel sends an object, but deleteAccount takes the bare id.
  serve(
    'accounting.deleteAccount',
    post,
    after((ctx, { id }) => deleteAccount(ctx, id), accounts),
  );
  // The account list is awaited here because it sits inside the reply object.
  serve('accounting.mapping', view, async (ctx) => ({
    roles: POSTING_ROLES,
    mapping: accountMapping(ctx),
    accounts: await accounts(ctx),
  }));
  serve('accounting.saveMapping', manage, (ctx, { mapping }) => ({
    mapping: saveAccountMapping(ctx, mapping),
  }));

  serve('accounting.journal', view, (ctx, query) => longRead(ctx, 'accounting.journal', query));
  serve('accounting.entry', view, (ctx, { id }) => journalEntry(ctx, id));

  // The query may be absent, and then no end date is passed on. Arguments after the name go by
  // position.
  serve('accounting.trialBalance', view, (ctx, query) => longRead(ctx, 'accounting.trialBalance', query?.to));
  serve('accounting.profitLoss', view, (ctx, { from, to }) =>
    longRead(ctx, 'accounting.profitLoss', from, to),
  );
  serve('accounting.balanceSheet', view, (ctx, { to }) => longRead(ctx, 'accounting.balanceSheet', to));
  serve('accounting.tree', view, (ctx, query) => longRead(ctx, 'accounting.tree', query));
  serve('accounting.accountLedger', view, (ctx, query) => longRead(ctx, 'accounting.accountLedger', query));
}
