import { once } from 'node:events';
import { type AddressInfo, createServer } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';

import type { AppContext } from '../host/context.ts';
import type { ChannelAnswer } from '../ipc/answers.ts';
import type { Channel } from '../ipc/contract.ts';
import { dispatch } from '../ipc/dispatch.ts';
import type { ChannelInput } from '../ipc/schemas/index.ts';
import { LanManager } from '../services/link/manager.ts';
import { openNewInstallation } from './newInstallation.ts';
import type { TestPlatform } from './platform.ts';
import { SHOP_PASSWORD } from './shop.ts';

/** Tills without windows that talk to each other over real sockets. */

type Computer = { app: AppContext; platform: TestPlatform };

export type LanTill = Computer & {
  readonly link: LanManager;
  /** Sends a request as this till's windows do. Rejects with the refusal. */
  call<C extends Channel>(channel: C, payload?: ChannelInput<C>): Promise<ChannelAnswer<C>>;
  signIn(username: string): Promise<unknown>;
  /** Starts the link again from its saved setting, as a restart of the program does. */
  restart(): Promise<void>;
  connected(): Promise<void>;
  /** The payloads of one event, as this till's windows received them. */
  heard(event: string): unknown[];
};

export type MainTill = LanTill & { port: number };
export type NewTill = LanTill & { close(): void };

export async function freePort(): Promise<number> {
  const server = createServer();
  await once(server.listen(0), 'listening');
  const { port } = server.address() as AddressInfo;
  await new Promise((resolve) => server.close(resolve));
  return port;
}

export async function until(condition: () => unknown, what: string, timeoutMs = 60_000): Promise<void> {
  const deadline = performance.now() + timeoutMs;
  while (!(await condition())) {
    if (performance.now() > deadline) throw new Error(`Waited in vain until ${what}`);
    await wait(10);
  }
}

/** Gives a computer its link manager, as start-up does. */
export async function startLink({ app, platform }: Computer, discoveryPort?: number): Promise<LanTill> {
  const till: LanTill = {
    app,
    platform,
    get link() {
      return app.link!;
    },
    async call(channel, payload) {
      const reply = await till.link.route(channel, payload ?? null);
      if (reply.ok) return reply.data as ChannelAnswer<typeof channel>;
      throw Object.assign(new Error(reply.error.message), reply.error);
    },
    signIn: (username) => till.call('auth.loginPassword', { username, password: SHOP_PASSWORD }),
    async restart() {
      app.link?.stop();
      app.link = new LanManager(app, dispatch, platform, discoveryPort);
      await app.link.start();
    },
    connected: () => until(() => till.link.status().connected, 'the till is connected'),
    heard: (event) => platform.sent.filter(({ channel }) => channel === event).map(({ payload }) => payload),
  };
  await till.restart();
  return till;
}

/** Makes a shop the main till "Counter", with the owner signed in. Stop it with `link.stop()`. */
export async function startMainTill(shop: Computer, discoveryPort?: number): Promise<MainTill> {
  const till = await startLink(shop, discoveryPort ?? (await freePort()));
  await till.signIn('owner');
  const port = await freePort();
  await till.call('lan.setMode', { mode: 'server', name: 'Counter', port });
  return Object.assign(till, { port });
}

/** A new installation, not linked yet. */
export async function openNewTill(name: string, discoveryPort?: number): Promise<NewTill> {
  const installation = openNewInstallation();
  const till = await startLink(installation, discoveryPort);
  await till.call('lan.setMode', { mode: 'standalone', name });
  return Object.assign(till, {
    close() {
      till.link.stop();
      installation.close();
    },
  });
}

/** A new installation that was paired with the main till, has restarted and is connected. */
export async function openLinkedTill(
  main: Pick<MainTill, 'call' | 'port'>,
  name: string,
  port = main.port,
): Promise<NewTill> {
  const till = await openNewTill(name);
  const { code } = await main.call('lan.startPairing');
  await till.call('lan.link', { address: '127.0.0.1', port, code });
  await till.restart();
  await till.connected();
  return till;
}
