import type { ChannelAnswer } from '../ipc/answers.ts';
import type { Channel } from '../ipc/contract.ts';
import type { ChannelInput } from '../ipc/schemas/index.ts';
import { SHOP_PASSWORD, type Shop, type ShopPerson } from './shop.ts';

export type TestWaiter = Awaited<ReturnType<typeof addWaiter>>;

/** Adds a waiter who holds these tables and is on the floor. The username is the name in lower case. */
export async function addWaiter(shop: Shop, full_name: string, table_ids: number[] = []) {
  const username = full_name.toLowerCase();
  const { user_id } = await shop.call('waiters.save', {
    account: { full_name, username, password: SHOP_PASSWORD },
  });
  const call = <C extends Channel>(channel: C, payload?: ChannelInput<C>): Promise<ChannelAnswer<C>> =>
    shop.call(channel, payload, { as: username as ShopPerson });
  await shop.call('waiters.assign', { user_id, table_ids });
  await call('waiter.signIn');
  await call('waiter.markAlerts', { all: true });
  return {
    id: user_id,
    call,
    tables: async () => (await call('waiter.floor')).tables.map((table) => table.name),
    unread: async () => (await call('waiter.alerts', { unread: true })).map((alert) => alert.title),
    /** Orders one of each dish and sends them. */
    order: (table_id: number | null, ...dishes: { id: number }[]) =>
      call('waiter.createOrder', {
        table_id,
        items: dishes.map(({ id }) => ({ product_id: id, quantity: 1 })),
      }),
  };
}
