import { type Plan, RandomDays } from './randomDays.ts';
import type { Shop } from './shop.ts';
import type { SyncedShops } from './syncedShops.ts';
import type { Goods, Till } from './till.ts';

export const CODES = ['MAIN', 'MALL', 'PORT'] as const;
export type Code = (typeof CODES)[number];

/** The computer hasn't heard of it yet, or another one keeps it. */
export class NotHere extends Error {}

/** One business of three branches on one or more computers, which `At` names. Records are known by their uuids. */
export abstract class Branches<At extends string | number, Days extends Plan> extends RandomDays<Days> {
  abstract readonly shops: Record<At, Shop>;
  abstract readonly tills: Record<At, Till>;
  /** Null on a single computer. */
  readonly synced: SyncedShops | null;

  constructor(seed: number, synced: SyncedShops | null) {
    super(seed);
    this.synced = synced;
  }

  id(on: At, table: string, uuid: string): number {
    const id = this.tills[on].value<number | undefined>(`SELECT id FROM ${table} WHERE uuid = ?`, uuid);
    if (!id) throw new NotHere(`${table} ${uuid} is not known on ${on}`);
    return id;
  }
  uuid = (on: At, table: string, id: number) =>
    this.tills[on].value<string>(`SELECT uuid FROM ${table} WHERE id = ?`, id);
  branchId = (on: At, of: Code) => this.tills[on].value('SELECT id FROM branches WHERE code = ?', of);
  userId = (on: At, name: string) => this.tills[on].value('SELECT id FROM users WHERE username = ?', name);
  place = (on: At, of: Code) =>
    this.tills[on].value(
      'SELECT w.id FROM warehouses w JOIN branches b ON b.id = w.branch_id WHERE b.code = ? ORDER BY w.id',
      of,
    );
  goods = (on: At, name: string) =>
    this.shops[on].db
      .prepare<Goods>('SELECT id, name, selling_price FROM products WHERE name = ?')
      .get(name)!;

  /** Opens the branches on a computer, with a manager and a cashier each: `managerMALL` and so on. */
  async openBranches(on: At) {
    const shop = this.shops[on];
    // The first branch goes by another code after set-up.
    const [first] = await shop.call('branches.list');
    await shop.call('branches.save', { id: first!.id, code: 'MAIN', name: 'Main' });
    await shop.call('branches.save', { code: 'MALL', name: 'Mall' });
    await shop.call('branches.save', { code: 'PORT', name: 'Airport' });
    for (const code of CODES)
      for (const role of ['manager', 'cashier']) await this.hire(on, `${role}${code}`, role, [code]);
  }

  async hire(on: At, username: string, role: string, branches: readonly Code[]) {
    await this.shops[on].call('users.save', {
      username,
      full_name: username,
      password: 'a long password',
      role_codes: [role],
      branch_ids: branches.map((code) => this.branchId(on, code)),
    });
  }
}
