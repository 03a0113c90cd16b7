/*
 * Carries a new computer from its first request to a copy of the shop's data, with all state in
 * `asks`. The computer signs in and gets a ticket, then polls with it while a till lists, claims
 * and answers the request. An accepting till uploads a file, which the computer fetches before it
 * reports done or cancels, and that removes the request. `learnPeople` has to run first, since
 * nobody can sign in while `people` is empty.
 */
import { randomUUID } from 'node:crypto';

import type {
  JoinProgress,
  JoinRefusal,
  JoinRequest,
  JoinStarted,
  JoinTicket,
  PendingJoin,
} from '../../services/cloud/wire.ts';
import { verifySecret } from '../../services/users/secrets.ts';
import type { Shop } from '../shop.ts';
import { sendFile, type UploadedFile, uploadedFile } from './backups.ts';
import { type CloudRequest, type CloudServer, Refusal } from './server.ts';

const BUSINESS_CODE = '123456';

type Person = {
  uuid: string;
  username: string;
  full_name: string;
  password_hash: string;
  pin_hash: string | null;
};
/**
 * One request with both sides' data: the ticket of the new computer, what the tills are shown, and
 * their answer. `status` goes from "waiting" to "refused" or "ready", and `copy` is set just
 * before "ready".
 */
type Ask = PendingJoin &
  JoinTicket & {
    status: string;
    claimed?: boolean;
    message?: string;
    copy?: UploadedFile & { sender_public_key: string };
  };

/** Passes a new computer's request to the tills of one business, and their answer back. */
export function joinRoutes(server: CloudServer) {
  const asks: Ask[] = [];
  let people: Person[] = [];
  // Worked out once, an hour after the routes are set up, so every request carries the same time.
  const expires_at = new Date(Date.now() + 3_600_000).toISOString();
  const open = { public: true } as const;

  function find(matches: (ask: Ask) => boolean): Ask {
    const ask = asks.find(matches);
    if (!ask) throw new Refusal(404, 'not_found', 'That request is gone');
    return ask;
  }
  // Either the password or the PIN will do. Without a PIN hash, the password alone decides.
  async function knows({ password_hash, pin_hash }: Person, secret: string): Promise<boolean> {
    return (
      (await verifySecret(secret, password_hash)) || (!!pin_hash && (await verifySecret(secret, pin_hash)))
    );
  }
  // The new computer has no token yet, so the pair of uuid and secret stands for it on the public
  // routes. Both must match, or the answer is 404.
  function byTicket({ json }: CloudRequest): Ask {
    const { uuid, poll_secret } = json<JoinTicket>();
    return find((ask) => ask.uuid === uuid && ask.poll_secret === poll_secret);
  }

  server.on(
    'POST /api/join',
    async ({ json }): Promise<JoinStarted> => {
      const { org_code, username, password, device_name, public_key } = json<JoinRequest>();
      const person = people.find((one) => one.username === username);
      // A wrong code, an unknown name and a wrong password get the same refusal, so the reply does
      // not tell which one failed.
      if (org_code !== BUSINESS_CODE || !person || !(await knows(person, password))) {
        throw new Refusal(401, 'invalid_credentials', 'That code, username or password is not right');
      }
      const join = { uuid: randomUUID(), poll_secret: randomUUID(), user_name: person.full_name, expires_at };
      asks.push({ ...join, user_uuid: person.uuid, device_name, public_key, status: 'waiting' });
      return { join, business_name: 'Corner Shop', org_code, tills_online: 1 };
    },
    open,
  );
  server.on(
    'POST /api/join/status',
    (request): JoinProgress => {
      // Until a till has uploaded a copy, spreading the undefined `copy` adds nothing. Afterwards
      // the credentials come with it, and each further poll issues another token.
      const { status, message, copy } = byTicket(request);
      return {
        join: { status, expires_at, message },
        tills_online: 1,
        ...(copy && {
          copy: { sender_public_key: copy.sender_public_key },
          credentials: { token: server.issueToken('corner-shop'), account_id: 'corner-shop' },
        }),
      };
    },
    open,
  );
  server.on('POST /api/join/file', (request) => sendFile(request, byTicket(request).copy!), open);
  // The route text becomes a regular expression, so this one line serves both endings. `byTicket`
  // throws for an unknown ticket before `splice` runs, so the index is never -1.
  server.on(
    'POST /api/join/(done|cancel)',
    (request) => void asks.splice(asks.indexOf(byTicket(request)), 1),
    open,
  );

  // The poll secret is taken out here, so the tills never see it. A claimed request stays in the
  // list, because a claim leaves the status as it is.
  server.on('GET /api/joins/pending', () => ({
    joins: asks.filter(({ status }) => status === 'waiting').map(({ poll_secret, ...pending }) => pending),
  }));
  // The search skips claimed requests, so a second till gets a 404 and just one holds the claim.
  server.on('POST /api/joins/:uuid/claim', ({ params }) => {
    find(({ uuid, claimed }) => uuid === params.uuid && !claimed).claimed = true;
  });
  server.on('POST /api/joins/:uuid/answer', async ({ params, headers, json, form }) => {
    const ask = find(({ uuid }) => uuid === params.uuid);
    // A refusal comes as JSON, and anything else is read as a form with the file.
    if (headers['content-type'] === 'application/json') {
      Object.assign(ask, { status: 'refused', message: json<JoinRefusal>().message });
    } else {
      const fields = await form();
      // A file with a wrong checksum throws before the assignment, so the request stays "waiting"
      // and a till can answer again.
      ask.copy = {
        ...(await uploadedFile(fields)),
        sender_public_key: String(fields.get('sender_public_key')),
      };
      ask.status = 'ready';
    }
  });

  return {
    asks,
    /** Lets the shop's people sign in under `BUSINESS_CODE`, as if they had arrived by sync. */
    learnPeople({ db }: Shop): void {
      people = db
        .prepare<Person>('SELECT uuid, username, full_name, password_hash, pin_hash FROM users')
        .all();
    },
  };
}
