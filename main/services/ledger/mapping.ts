import { msg } from '../../../shared/i18n/descriptor.ts';
import { POSTING_ROLES, SYSTEM_ACCOUNTS } from '../../../shared/ledger/accounts.ts';
import type { ServiceContext } from '../../context.ts';
import { invalid, requireUser } from '../../errors.ts';
import { audit } from '../audit/audit.ts';
import { getSetting, setBusinessSetting } from '../settings/options.ts';
import type { AccountMapping, ChartAccount } from './records.ts';

/** Postings name a role by its standard code; the business may point each role at an account of its own. */

const MAPPING_KEY = 'accounts.mapping';

/** The account with this code, unless it is deleted. */
export function accountByCode(ctx: ServiceContext, code: string) {
  return ctx.db.remember(`accountByCode ${code}`, () =>
    ctx.db
      .prepare<Pick<ChartAccount, 'id' | 'uuid' | 'is_system'>>(
        'SELECT id, uuid, is_system FROM accounts WHERE code = ? AND deleted_at IS NULL',
      )
      .get(code),
  );
}

/**
 * Choices are stored by the account's uuid, since another computer may give it a new code meanwhile. Earlier versions
 * stored the code.
 */
const CHOSEN = `SELECT code FROM accounts WHERE (uuid = ?1 OR code = ?1) AND deleted_at IS NULL
  ORDER BY uuid IS ?1 DESC LIMIT 1`;

/** The mapping in force: a stored choice whose account is gone does not apply, but stays stored. */
export function accountMapping(ctx: ServiceContext): AccountMapping {
  return ctx.db.remember('accountMapping', () => {
    const stored = storedMapping(ctx);
    const mapping: Record<string, string> = {};
    for (const { code: role } of POSTING_ROLES) {
      const chosen = stored[role];
      if (typeof chosen !== 'string') continue;
      const code = ctx.db.prepare<{ code: string }>(CHOSEN).get(chosen)?.code;
      if (code && code !== role) mapping[role] = code;
    }
    return Object.freeze(mapping);
  });
}

/** The code that a line naming `code` lands on. The mapping is applied once and never followed further. */
export function mappedCode(mapping: AccountMapping, code: string): string {
  return Object.hasOwn(mapping, code) ? mapping[code]! : code;
}

const STANDARD_CODES: ReadonlySet<string> = new Set(SYSTEM_ACCOUNTS.map(({ code }) => code));

/**
 * The role that a line on the account `code` counts for. What a book-keeper has put on an account of the shop's own counts
 * for the role that lands there.
 */
export function roleOfLine(mapping: AccountMapping, posted_as: string | null, code: string): string {
  const named = [posted_as, code].find((one) => one !== null && STANDARD_CODES.has(one));
  return named ?? Object.keys(mapping).find((role) => mapping[role] === code) ?? code;
}

export function storedMapping(ctx: ServiceContext): Record<string, unknown> {
  const stored = getSetting<unknown>(ctx.db, MAPPING_KEY, {});
  return typeof stored === 'object' ? { ...stored } : {};
}

/** Replaces the whole mapping: a role that is left out goes back to its own account. */
export function saveAccountMapping(
  ctx: ServiceContext,
  given?: Readonly<Record<string, string | null>> | null,
): AccountMapping {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    const mapping: Record<string, string> = {};
    const stored: Record<string, string> = {};
    for (const [role, code] of Object.entries(given ?? {})) {
      if (!POSTING_ROLES.some((known) => known.code === role)) {
        throw invalid(msg('errors.accounting.role_not_something_application_posts', { role }));
      }
      if (!code || code === role) continue;
      const account = accountByCode(ctx, code);
      if (!account) throw invalid(msg('errors.accounting.there_no_account_code', { code }));
      mapping[role] = code;
      stored[role] = account.uuid ?? code;
    }
    const before = accountMapping(ctx);
    setBusinessSetting(ctx, MAPPING_KEY, stored);
    audit(ctx, 'accounting.mapping_changed', 'settings', null, before, mapping);
    return mapping;
  });
}
