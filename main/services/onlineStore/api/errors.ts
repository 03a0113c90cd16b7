import { parseJson } from '../../../json.ts';
import type { StoreError } from './types.ts';

export class WooHttpError extends Error {
  override readonly name = 'WooHttpError';
  /** 0 when no answer came. */
  readonly status: number;
  readonly code: string;
  readonly retryable: boolean;
  readonly retryAfterMs: number | null;
  /** The store record that a "taken" or "exists" refusal names. */
  resourceId?: number | undefined;

  constructor(
    message: string,
    status: number,
    code: string,
    retryable: boolean,
    retryAfterMs: number | null = null,
  ) {
    super(message);
    this.status = status;
    this.code = code;
    this.retryable = retryable;
    this.retryAfterMs = retryAfterMs;
  }

  /** Refused keys, a wrong address or a store that asks for a pause fail every request alike. A bare 403 is a firewall's. */
  get concernsConnection(): boolean {
    const { status, code, retryAfterMs } = this;
    return (
      status === 401 ||
      retryAfterMs !== null ||
      (status === 403 && code !== 'http_403') ||
      ['tls', 'insecure'].includes(code)
    );
  }
}

export const hasStatus = (error: unknown, ...statuses: number[]): error is WooHttpError =>
  error instanceof WooHttpError && statuses.includes(error.status);

/** For `catch`: turns answers with these statuses into null. */
export const nullOn =
  (...statuses: number[]) =>
  (error: unknown) => {
    if (hasStatus(error, ...statuses)) return null;
    throw error;
  };

/** Without such permalinks, WordPress has no REST API at its usual address. */
export const ADDRESS_ADVICE =
  'Check the website address, and in WordPress that Settings > Permalinks is not set to "Plain".';

/** What the shop can do about an answer that did not come from WooCommerce. */
function adviceFor({ status, headers }: { status: number; headers: Record<string, string> }, code: string) {
  const target = status >= 300 && status < 400 ? URL.parse(headers.location ?? '') : null;
  // Without the API's own path, and without its query, which may hold the keys.
  const address = target && target.origin + target.pathname.replace(/\/wp-json\/.*$/, '');
  if (address) return `. It points to ${address}. Enter the website's final address.`;
  if (code === 'rest_no_route') return ' Check that the WooCommerce plugin is active.';
  return code === 'http_404' ? `. ${ADDRESS_ADVICE}` : '';
}

/** The error of an answer outside 200 to 299. */
export function httpError(answer: {
  status: number;
  headers: Record<string, string>;
  body: string;
}): WooHttpError {
  const { status } = answer;
  const body = parseJson(answer.body) as StoreError | null | undefined;
  const code = String(body?.code || `http_${status}`);
  const message = String(body?.message || `The website answered ${status}`).replace(/<[^<>]*>/g, '');
  if (status === 401 || status === 403) {
    // WooCommerce's answer to a request without any keys.
    const isUnsigned = code === 'woocommerce_rest_cannot_view';
    const advice = `Check the API keys are right and have read/write access.${isUnsigned ? ' If they are, switch on "Send the keys in the address": some hosts drop them on the way.' : ''}`;
    return new WooHttpError(`${message.replace(/\.$/, '')}. ${advice}`, status, code, false);
  }
  if (status >= 500 || [408, 425, 429].includes(status)) {
    const wait = retryAfter(answer.headers['retry-after']) ?? (status === 429 ? 10_000 : null);
    return new WooHttpError(message, status, code, true, wait);
  }
  return Object.assign(new WooHttpError(message + adviceFor(answer, code), status, code, false), {
    resourceId: body?.data?.resource_id,
  });
}

/** A longer wait than this would hold the other connections up too. */
const LONGEST_RETRY_AFTER = 3_600_000;

function retryAfter(header: string | undefined): number | null {
  if (!header?.trim()) return null;
  const ms = Number.isNaN(Number(header)) ? Date.parse(header) - Date.now() : Number(header) * 1000;
  return Number.isNaN(ms) ? null : Math.min(Math.max(ms, 0), LONGEST_RETRY_AFTER);
}
