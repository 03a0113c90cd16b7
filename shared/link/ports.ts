/** Where a main till listens unless the shop chooses another port. */
export const DEFAULT_PORT = 47800;
export const LOWEST_PORT = 1024;
export const HIGHEST_PORT = 65535;

export function isUsablePort(port: unknown): port is number {
  return typeof port === 'number' && Number.isInteger(port) && port >= LOWEST_PORT && port <= HIGHEST_PORT;
}
