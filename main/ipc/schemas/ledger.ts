/*
 * Checks the requests that keep the chart of accounts, post manual journal entries and fetch
 * reports. Accounts are named by code in mappings and journal lines, but by id where one account
 * is opened or deleted. Where the whole request is optional, it may be left out; the profit and
 * loss report and the balance sheet insist on their dates. Journal lines are checked one at a
 * time, and debits aren't added up against credits: 500 against 400 passes here.
 */
import { z } from 'zod';

import { ACCOUNT_TYPES } from '../../../shared/ledger/accounts.ts';
import { empty, id, isoDate, money, optDate, optionalId, page } from './parts.ts';

/**
 * Not trimmed, so a code with a space after it stays a different text. In a mapping, both the keys
 * and the values follow this limit.
 */
const accountCode = z.string().max(40);

// Blank codes, names and memos pass here: the services refuse them in words of their own.
export const ledgerSchemas = {
  'accounting.accounts': () => z.object({ balances: z.boolean().optional() }).optional(),
  'accounting.saveAccount': () =>
    z.object({
      id: optionalId,
      code: accountCode,
      name: z.string().max(200),
      type: z.enum(ACCOUNT_TYPES),
      parent_id: optionalId,
    }),
  'accounting.deleteAccount': () => z.object({ id }),
  'accounting.mapping': () => empty.optional(),
  'accounting.saveMapping': () =>
    z.object({ mapping: z.record(accountCode, accountCode.nullable()).nullish() }),

  'accounting.journal': () =>
    page.extend({ from: optDate, to: optDate, accountCode: accountCode.nullish() }).optional(),
  'accounting.entry': () => z.object({ id }),
  'accounting.postManual': () =>
    z.object({
      memo: z.string().max(500),
      // An entry can never be corrected, so its day must be one that exists.
      entry_date: z.iso.date('Use a date in YYYY-MM-DD format').nullish(),
      lines: z
        .array(
          z.object({ account: accountCode, debit: money.min(0).optional(), credit: money.min(0).optional() }),
        )
        .max(200),
      /** The entry that this one takes back. */
      takes_back: optionalId,
    }),

  'accounting.trialBalance': () => z.object({ to: optDate }).optional(),
  'accounting.profitLoss': () => z.object({ from: isoDate, to: isoDate }),
  'accounting.balanceSheet': () => z.object({ to: isoDate }),
  'accounting.tree': () => z.object({ to: optDate }).optional(),
  'accounting.accountLedger': () =>
    z.object({
      accountId: id,
      includeSubAccounts: z.boolean().optional(),
      from: optDate,
      to: optDate,
      limit: z.int().positive().optional(),
      part: page.pick({ page: true, pageSize: true }).optional(),
    }),
};
