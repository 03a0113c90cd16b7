import { types } from 'node:util';
import type { ModuleKey } from '../../shared/business/modules.ts';
import type { PermissionCode } from '../../shared/permissions/catalog.ts';
import type { ServiceContext } from '../context.ts';
import type { NotPromise } from '../db/driver.ts';
import type { AppContext } from '../host/context.ts';
import type { ChannelAnswer } from './answers.ts';
import { type Channel, isChannel } from './contract.ts';
import { type AsyncOnceChannel, isAsyncOnceChannel } from './once.ts';
import type { ChannelData } from './schemas/index.ts';

/** A handler's first argument: the application context, with the caller's session. */
export type HandlerContext = AppContext;

/** The access rules of a channel. By default it only needs a signed-in user. */
export type HandlerMeta<Once extends boolean = boolean, Data = never> = {
  /** Needs no session; `permission` is then ignored. */
  public?: boolean;
  /** One of several will do. */
  permission?: PermissionCode | readonly PermissionCode[];
  /** Needed beside it: a file takes the right to export and that to see its list. */
  also?: PermissionCode;
  module?: ModuleKey;
  /**
   * It moves money, stock, dishes or hours, or promises something. A request that carries a request key runs only once,
   * and whoever enters it anew after a lost answer hears that the first one was saved.
   */
  once?: Once;
  /**
   * What has been paid, returned or used so far of the record that the request books more on, as its dialog shows it.
   * A dialog that shows something else was filled in before somebody else's booking, and is told so.
   */
  booked?: (ctx: ServiceContext, data: Data) => unknown;
};

/** A once-only handler is synchronous, so that its writes and its request key are committed together. */
type HandlerResult<C extends Channel, Once extends boolean> =
  | ChannelAnswer<C>
  | (true extends Once
      ? C extends AsyncOnceChannel
        ? Promise<ChannelAnswer<C>>
        : never
      : Promise<ChannelAnswer<C>>);

type AnyHandler = (ctx: HandlerContext, data: unknown) => unknown;
type AnyGuard = (ctx: HandlerContext, data: unknown) => unknown;
export type Registration = { channel: Channel; meta: HandlerMeta; handler: AnyHandler; guards: AnyGuard[] };

const registry = new Map<string, Registration>();
const guards = new Map<string, AnyGuard[]>();

/** Registers a channel's handler. Start printers, messages and other side effects in `db.afterCommit`. */
export function handle<C extends Channel, Once extends boolean = false>(
  channel: C,
  meta: HandlerMeta<Once, ChannelData<C>>,
  handler: (ctx: HandlerContext, data: ChannelData<C>) => NoInfer<HandlerResult<C, Once>>,
): void {
  if (!isChannel(channel)) throw new Error(`Channel "${channel}" is not declared in the IPC contract`);
  if (registry.has(channel)) throw new Error(`Channel "${channel}" is registered twice`);
  assertSynchronousIfOnce(channel, meta, handler);
  registry.set(channel, { channel, meta, handler: handler as AnyHandler, guards: guardsOf(channel) });
}

/** Like `handle`, for a service function that needs only the `ServiceContext`. Most channels use this. */
export function serve<C extends Channel, Once extends boolean = false>(
  channel: C,
  meta: HandlerMeta<Once, ChannelData<C>>,
  service: (ctx: ServiceContext, data: ChannelData<C>) => NoInfer<HandlerResult<C, Once>>,
): void {
  assertSynchronousIfOnce(channel, meta, service);
  handle(channel, meta, (ctx, data) => service(ctx.serviceContext(), data));
}

function assertSynchronousIfOnce(channel: string, meta: HandlerMeta, handler: unknown): void {
  if (meta.once && types.isAsyncFunction(handler) && !isAsyncOnceChannel(channel)) {
    throw new Error(`Channel "${channel}" is once-only, so its handler cannot be async`);
  }
}

/** Runs a write, then answers with a read, such as the updated list. */
export function after<Data, Answer>(
  change: (ctx: ServiceContext, data: Data) => NotPromise,
  read: (ctx: ServiceContext) => Answer,
): (ctx: ServiceContext, data: Data) => Answer {
  return (ctx, data) => {
    change(ctx, data);
    return read(ctx);
  };
}

/** The answer of a write that has nothing to return: `after(deleteThing, done)`. */
export const done = () => ({ ok: true }) as const;

/** Adds a check that runs before the handler. It may throw, or return data that replaces the input. */
export function guard<C extends Channel>(
  channel: C,
  fn: (ctx: HandlerContext, data: ChannelData<C>) => ChannelData<C> | undefined,
): void {
  guardsOf(channel).push(fn as AnyGuard);
}

function guardsOf(channel: string): AnyGuard[] {
  let list = guards.get(channel);
  if (!list) {
    list = [];
    guards.set(channel, list);
  }
  return list;
}

export function registrationOf(channel: string): Registration | undefined {
  return registry.get(channel);
}

export function registeredChannels(): Channel[] {
  return [...registry.values()].map(({ channel }) => channel);
}
