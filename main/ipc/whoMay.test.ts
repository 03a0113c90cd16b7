/*
 * Works out which built-in roles pass checkAccess for each registered channel and compares the
 * result with one stored table per domain. The set-up opens a shop and sorts the channels into
 * domains, which both the second test and its tables rely on. Each table groups channels by the
 * same answer, found by trying every role in turn.
 */
import { globSync } from 'node:fs';
import { basename } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';

import { BUILT_IN_ROLES } from '../../shared/permissions/roles.ts';
import type { SessionUser } from '../../shared/users/session.ts';
import { openShop, type Shop } from '../testing/shop.ts';
import { checkAccess } from './access.ts';
import { IPC_CHANNELS } from './contract.ts';
import { registeredChannels, registrationOf } from './registry.ts';

/**
 * What each built-in role may do, as tables that a shop's owner can check: `whoMay/` has one for each domain, named
 * like its schemas. A new channel fails here until its domain's table has it: `vitest run whoMay -u` writes it,
 * and the change is there to be read.
 */
const EVERYBODY = [...BUILT_IN_ROLES.values()];

let shop: Shop;
let person: SessionUser;
let domains: Map<string, string[]>;

beforeAll(async () => {
  shop = openShop();
  // Only a template: personWith replaces the roles, permissions and super admin flag and keeps the
  // rest.
  person = shop.ctx('cashier').user!;
  const registered = new Set<string>(registeredChannels());
  domains = new Map();
  for (const file of globSync('schemas/*.ts', { cwd: import.meta.dirname }).sort()) {
    const domain = basename(file, '.ts');
    const exported: Record<string, unknown> = await import(`./schemas/${domain}.ts`);
    // The export is found by the ending of its name. A file without one yields no channels and so
    // gets no table.
    const schemas = Object.entries(exported).find(([name]) => name.endsWith('Schemas'))?.[1];
    const channels = Object.keys(schemas ?? {}).filter((channel) => registered.has(channel));
    if (channels.length > 0) domains.set(domain, channels);
  }
});
afterAll(() => shop.close());

it('every channel that a screen may call is answered', () => {
  expect(registeredChannels().sort()).toEqual([...IPC_CHANNELS].sort());
});

it('every channel stands in the table of its domain', async () => {
  // A channel that no schema file has, or that two have, makes these lists differ, so none can go
  // without a table unnoticed.
  expect([...domains.values()].flat().sort()).toEqual([...registeredChannels()].sort());
  for (const [domain, channels] of domains) {
    await expect(tableOf(domain, channels)).toMatchFileSnapshot(`./whoMay/${domain}.md`);
  }
});

function tableOf(domain: string, channels: readonly string[]): string {
  // A map keeps the order of insertion, so headings follow the first channel of each group, and
  // reordering a schema file can change its table.
  const rows = new Map<string, string[]>();
  for (const channel of channels) {
    const who = whoMay(channel);
    const row = rows.get(who);
    if (row) row.push(channel);
    else rows.set(who, [channel]);
  }
  const lines = [...rows].map(
    ([who, row]) => `## ${who}\n\n${row.map((channel) => `- ${channel}\n`).join('')}`,
  );
  return `# Who may do what: ${domain}\n\n${lines.join('\n')}`;
}

function whoMay(channel: string): string {
  if (passes(null, channel)) return 'Anybody, before signing in';
  const may = EVERYBODY.filter(({ code }) => passes(personWith(code), channel)).map(({ name }) => name);
  if (may.length === EVERYBODY.length) return 'Everybody who is signed in';
  // The shorter list is written. Of 10 roles, 4 that pass are named (8 < 10), while with 5 the
  // text names the others instead.
  if (may.length * 2 < EVERYBODY.length) return may.join(', ');
  const others = EVERYBODY.filter(({ name }) => !may.includes(name));
  return `Everybody but ${others.map(({ name }) => name).join(', ')}`;
}

function personWith(role: string): SessionUser {
  const { permissions } = BUILT_IN_ROLES.get(role)!;
  return {
    ...person,
    roles: [role],
    permissions: [...permissions],
    is_super_admin: permissions.includes('*'),
  };
}

/** With every module switched on, so that only the person's rights decide. */
function passes(session: SessionUser | null, channel: string): boolean {
  // The trap answers true for any key, even one that the copied object lacks.
  const everything = new Proxy({ ...shop.app.modules() }, { get: () => true });
  try {
    checkAccess({ session, modules: () => everything }, registrationOf(channel)!.meta);
    return true;
  } catch {
    // A refusal arrives as a thrown error, so any error counts as one.
    return false;
  }
}
