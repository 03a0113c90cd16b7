// `npm run missing`: the channels that screens may ask and that nothing answers yet, by group.
import { IPC_CHANNELS } from '../main/ipc/contract.ts';
import { registerAllHandlers } from '../main/ipc/handlers.ts';
import { registeredChannels } from '../main/ipc/registry.ts';

registerAllHandlers();
const answered = new Set<string>(registeredChannels());
const missing = Map.groupBy(
  [...IPC_CHANNELS].filter((channel) => !answered.has(channel)),
  (channel) => channel.slice(0, channel.indexOf('.')),
);
for (const [group, channels] of missing) {
  console.log(`${group}: ${channels.map((channel) => channel.slice(group.length + 1)).join(', ')}`);
}
console.log(`${answered.size} of ${IPC_CHANNELS.size} channels answer.`);
