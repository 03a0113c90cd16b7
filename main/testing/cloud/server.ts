import type { IncomingHttpHeaders, ServerResponse } from 'node:http';

import { type ReceivedRequest, startHttpServer, type TestServer } from '../httpServer.ts';

export type CloudRequest = {
  /** The values of the route's ":name" segments. */
  params: Record<string, string>;
  headers: IncomingHttpHeaders;
  /** The business that the token belongs to; empty on a public route without one. */
  business: string;
  deviceId: string;
  json<Body = Record<string, unknown>>(): Body;
  form(): Promise<FormData>;
  /** For bytes, streams and headers. A handler that has started the reply itself is left to end it. */
  response: ServerResponse;
};

/** What it returns is sent as JSON with status 200. */
export type CloudHandler = (request: CloudRequest) => unknown;

/** Thrown by a handler to refuse a request. */
export class Refusal extends Error {
  readonly status: number;
  readonly code: string;

  constructor(status: number, code: string, message = code) {
    super(message);
    this.status = status;
    this.code = code;
  }
}

export type CloudServer = TestServer & {
  /** Adds a route such as "POST /api/joins/:uuid/claim". The newest match answers, so a test can replace one. */
  on(route: string, handler: CloudHandler, options?: { public: true }): void;
  issueToken(business: string): string;
};

type Route = { pattern: RegExp; handler: CloudHandler; public?: boolean };

/** Routing, tokens and the JSON conventions of the cloud service. The families add its routes. */
export async function startCloudServer(): Promise<CloudServer> {
  const routes: Route[] = [];
  const businessOfToken = new Map<string, string>();

  function route({ method, path, headers, body }: ReceivedRequest, response: ServerResponse): unknown {
    const line = `${method} ${path}`;
    const found = routes.findLast(({ pattern }) => pattern.test(line));
    if (!found) throw new Refusal(404, 'not_found', `No route for ${line}`);
    const business = businessOfToken.get(headers.authorization?.replace('Bearer ', '') ?? '') ?? '';
    if (!business && !found.public) throw new Refusal(401, 'unauthenticated', 'This device is not known');
    const params = Object.entries(found.pattern.exec(line)?.groups ?? {});
    return found.handler({
      params: Object.fromEntries(params.map(([name, value]) => [name, decodeURIComponent(value)])),
      headers,
      business,
      deviceId: String(headers['x-device-id']),
      json: () => JSON.parse(String(body)),
      form: () =>
        new Response(body, { headers: { 'content-type': headers['content-type'] ?? '' } }).formData(),
      response,
    });
  }

  const server = await startHttpServer(async (request, response) => {
    const reply = (status: number, body: unknown) =>
      response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(body ?? {}));
    try {
      const answer = await route(request, response);
      if (!response.headersSent) reply(200, answer);
    } catch (error) {
      // Anything else is a fault of the stand-in, and fails the test run.
      if (!(error instanceof Refusal)) throw error;
      reply(error.status, { code: error.code, message: error.message });
    }
  });

  return {
    ...server,
    on(line, handler, options) {
      routes.push({
        pattern: new RegExp(`^${line.replace(/:(\w+)/g, '(?<$1>[^/]+)')}$`),
        handler,
        ...options,
      });
    },
    issueToken(business) {
      const token = `test-token-${businessOfToken.size + 1}`;
      businessOfToken.set(token, business);
      return token;
    },
  };
}
