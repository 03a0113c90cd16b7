/** Whether a business may use the address for a server of its own: https, or http on its own network. */
export function isAllowedServiceUrl(value: unknown): value is string {
  const url = typeof value === 'string' && value.length <= 300 ? URL.parse(value) : null;
  if (!url || url.username || url.password) return false;
  return url.protocol === 'https:' || (url.protocol === 'http:' && isLocalNetworkHost(url.hostname));
}

/** This computer or the local network. */
export function isLocalNetworkHost(hostname: string): boolean {
  const host = hostname.toLowerCase().replace(/^\[|\]$/g, '');
  if (host === 'localhost' || host === '::1' || host.endsWith('.local')) return true;
  if (!/^\d{1,3}(\.\d{1,3}){3}$/.test(host)) return false;
  const groups = host.split('.').map(Number);
  const [first, second = 0] = groups;
  return (
    groups.every((group) => group <= 255) &&
    (first === 127 ||
      first === 10 ||
      (first === 172 && second >= 16 && second <= 31) ||
      (first === 192 && second === 168) ||
      (first === 169 && second === 254))
  );
}

/** This computer, by a host name as the URL parser writes it. */
export function isLoopbackHost(hostname: string): boolean {
  return hostname === 'localhost' || hostname === '127.0.0.1' || hostname === '[::1]';
}
