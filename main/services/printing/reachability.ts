/** Network printer addresses, and what to tell a shop assistant when one doesn't answer. */

import { english } from '../../../shared/i18n/english.ts';
import type { PrinterReachability, ReachabilityCode } from '../../platform/records.ts';

export type PrinterAddress = { host: string; port: number };

/** Opens a connection and closes it again, or fails with the connection's error. */
export type Connector = { connect(host: string, port: number, timeoutMs: number): Promise<void> };

const DEFAULT_PRINTER_PORT = 9100;
const TIMED_OUT = new Set(['ETIMEDOUT', 'ETIME', 'TIMEOUT']);
const REFUSED = new Set(['ECONNREFUSED', 'ECONNRESET', 'EACCES', 'EPERM']);
const UNREACHABLE = new Set(['ENOTFOUND', 'EAI_AGAIN', 'EHOSTUNREACH', 'ENETUNREACH', 'EHOSTDOWN']);

/**
 * Takes a host of letters, digits, underscores, dots and hyphens, with or without a port: 'pass'
 * gets port 9100, 'pass:9200' gets 9200. Port 0, a port above 65535, empty text and a host that
 * has colons itself all give null.
 */
export function parsePrinterAddress(text: string | null | undefined): PrinterAddress | null {
  const [, host, digits] = /^([\w.-]+)(?::(\d{1,5}))?$/.exec(text?.trim() ?? '') ?? [];
  const port = digits === undefined ? DEFAULT_PRINTER_PORT : Number(digits);
  return host && port >= 1 && port <= 65535 ? { host, port } : null;
}

export function formatPrinterAddress({ host, port }: PrinterAddress): string {
  return `${host}:${port}`;
}

/**
 * A failed connection doesn't reject but resolves with `ok` false and a message. Text that is no
 * address comes back as it was typed, and the connector isn't called.
 */
export async function probePrinterAddress(
  text: string | null,
  connector: Connector,
  timeoutMs = 2000,
): Promise<PrinterReachability> {
  const parsed = parsePrinterAddress(text);
  if (!parsed) return unreachableResult('invalid_address', text);
  const address = formatPrinterAddress(parsed);
  try {
    await connector.connect(parsed.host, parsed.port, timeoutMs);
    return { ok: true, code: 'reachable', address, message: reachabilityMessage('reachable', address) };
  } catch (error) {
    return classifyPrinterError(error, address);
  }
}

export function classifyPrinterError(error: unknown, address: string): PrinterReachability {
  const code = errorCode(error);
  if (TIMED_OUT.has(code)) return unreachableResult('timeout', address);
  if (REFUSED.has(code)) return unreachableResult('refused', address);
  if (UNREACHABLE.has(code)) return unreachableResult('unreachable', address);
  // A code in none of the sets still counts as unreachable, but the message then carries the
  // error's own text, or 'unknown' where that is empty.
  const detail = (error instanceof Error ? error.message : String(error ?? '')) || 'unknown';
  return {
    ...unreachableResult('unreachable', address),
    message: english('errors.print_problem.unreachable_because', { printer: address, reason: detail }),
  };
}

/**
 * A thrown string is itself the code, so 'timeout' matches TIMEOUT; a `code` property is compared
 * as it stands. With neither, the result is empty text, which is in no set.
 */
function errorCode(error: unknown): string {
  if (typeof error === 'string') return error.toUpperCase();
  return typeof error === 'object' && error !== null && 'code' in error ? String(error.code) : '';
}

export function unreachableResult(
  code: Exclude<ReachabilityCode, 'reachable'>,
  address: string | null,
): PrinterReachability {
  return { ok: false, code, address, message: reachabilityMessage(code, address) };
}

function reachabilityMessage(code: ReachabilityCode, address: string | null): string {
  // An empty address gets the general wording as well as null, which `??` would not do.
  const printer = address || english('errors.print_problem.this_printer');
  return english(`errors.print_problem.${code}`, { printer });
}
