/*
 * Speaks the D-Bus protocol over a Unix socket: it signs in to the session bus, then makes calls
 * and answers those that come in. `Writer` and `Reader` turn values into bytes and back by walking
 * a row of type letters, and share one table of sizes so that their padding agrees. Outgoing calls
 * wait in a map under their serial number until a reply quotes it, while incoming calls go to the
 * `answer` callback. Signing in must be over before the first message, and 'Hello' must be
 * answered before the bus is handed out.
 */
import { connect, type Socket } from 'node:net';
import { join } from 'node:path';

/**
 * The little of the Linux desktop's message bus that a tray icon needs. A value stands beside the bus's own type
 * letters: lists and structures are arrays, a dictionary is a list of pairs.
 */
export type BusValue = string | number | boolean | BusValue[] | Variant;

/** A value that brings its type along. */
export class Variant {
  readonly type: string;
  readonly value: BusValue;
  constructor(type: string, value: BusValue) {
    this.type = type;
    this.value = value;
  }
}

export interface BusCall {
  path: string;
  interface: string;
  member: string;
  body: BusValue[];
}

/** What a call answers: its type letters and values; undefined for a member that isn't there. */
export type BusReply = { type: string; body: BusValue[] } | undefined;

export interface Bus {
  call(destination: string, call: BusCall, type?: string): Promise<BusValue[]>;
  close(): void;
}

/**
 * The second byte of a message tells its kind. Signals, kind 4, have no constant here; they are
 * read like the rest and then dropped.
 */
const CALL = 1;
const RETURN = 2;
const FAILURE = 3;

/** Fails when this session has no bus. */
export async function openSessionBus(answer: (call: BusCall) => BusReply): Promise<Bus> {
  const socket = await authenticate(connect(busPath()));
  const waiting = new Map<number, { resolve(body: BusValue[]): void; reject(error: Error): void }>();
  let serial = 0;
  // Received bytes that don't make a whole message yet.
  let rest: Buffer = Buffer.alloc(0);

  // Writes 16 fixed bytes, the last four of which are the length of the field list, then the
  // fields, padding and the body. The body is encoded first because its length goes into the
  // header. The returned serial is what a reply will quote.
  function send(kind: number, fields: [number, Variant][], type: string, body: BusValue[]): number {
    const content = new Writer();
    content.writeAll(type, body);
    const header = new Writer();
    serial += 1;
    // 'l' announces numbers with the lowest byte first, as `Writer` makes them; after the kind
    // come no flags and protocol version 1.
    header.bytes.push('l'.charCodeAt(0), kind, 0, 1);
    header.writeAll('uu', [content.bytes.length, serial]);
    const all: [number, Variant][] = type ? [...fields, [8, new Variant('g', type)]] : fields;
    header.writeAll('a(yv)', [all]);
    // The body has to begin at a multiple of 8. Only then does the padding inside it, which its
    // own writer counted from zero, fit the whole message too.
    header.align(8);
    socket.write(Buffer.from([...header.bytes, ...content.bytes]));
    return serial;
  }

  // Header fields go by number: 1 path, 2 interface, 3 member, 4 error name, 5 serial replied to,
  // 6 destination, 7 sender, 8 type of the body.
  const address = ({ path, interface: face, member }: BusCall): [number, Variant][] => [
    [1, new Variant('o', path)],
    [2, new Variant('s', face)],
    [3, new Variant('s', member)],
  ];

  function receive(kind: number, from: number, fields: Map<BusValue, Variant>, body: BusValue[]) {
    const text = (field: number) => String(fields.get(field)?.value ?? '');
    if (kind === RETURN || kind === FAILURE) {
      // A reply whose serial nobody waits for finds no caller and is ignored.
      const caller = waiting.get(Number(fields.get(5)?.value));
      waiting.delete(Number(fields.get(5)?.value));
      if (kind === RETURN) caller?.resolve(body);
      else caller?.reject(new Error(`${text(4)}: ${body[0] ?? ''}`));
    } else if (kind === CALL) {
      const reply = answer({ path: text(1), interface: text(2), member: text(3), body });
      const to: [number, Variant][] = [
        [5, new Variant('u', from)],
        [6, new Variant('s', text(7))],
      ];
      if (reply) send(RETURN, to, reply.type, reply.body);
      else send(FAILURE, [...to, [4, new Variant('s', 'org.freedesktop.DBus.Error.UnknownMethod')]], '', []);
    }
  }

  socket.on('data', (chunk: Buffer) => {
    // A chunk can end in the middle of a message or hold several, so the loop takes out whole ones
    // and leaves the remainder for the next chunk.
    rest = Buffer.concat([rest, chunk]);
    while (rest.length >= 16) {
      // With 109 bytes of fields, 16 + 109 = 125 is rounded up to 128; a body of 20 bytes then
      // ends the message at 148.
      const fieldsEnd = Math.ceil((16 + rest.readUInt32LE(12)) / 8) * 8;
      const end = fieldsEnd + rest.readUInt32LE(4);
      if (rest.length < end) return;
      const [fields] = new Reader(rest, 12).readAll('a(yv)') as [[number, Variant][]];
      const known = new Map<BusValue, Variant>(fields);
      // Read from a slice of its own, so that positions and padding count from zero as they did
      // for the sender.
      const body = new Reader(rest.subarray(fieldsEnd, end), 0).readAll(String(known.get(8)?.value ?? ''));
      const [kind, from] = [rest[1]!, rest.readUInt32LE(8)];
      rest = rest.subarray(end);
      receive(kind, from, known, body);
    }
  });
  // An 'error' event without a listener would be thrown. The 'close' that follows it rejects the
  // calls still waiting.
  socket.on('error', () => {});
  socket.on('close', () => {
    for (const { reject } of waiting.values()) reject(new Error('The message bus has gone'));
  });

  const bus: Bus = {
    call(destination, call, type = '') {
      const { promise, resolve, reject } = Promise.withResolvers<BusValue[]>();
      const fields: [number, Variant][] = [...address(call), [6, new Variant('s', destination)]];
      // Registering after sending is in time, since a reply can only arrive in a later event.
      waiting.set(send(CALL, fields, type, call.body), { resolve, reject });
      return promise;
    },
    close: () => socket.destroy(),
  };
  // The bus expects this call before any other and drops a program that skips it.
  await callBus(bus, 'Hello');
  // From here on an open connection alone doesn't keep the process running.
  socket.unref();
  return bus;
}

export function callBus(bus: Bus, member: string, type = '', body: BusValue[] = []): Promise<BusValue[]> {
  const name = 'org.freedesktop.DBus';
  return bus.call(name, { path: '/org/freedesktop/DBus', interface: name, member, body }, type);
}

function busPath(): string {
  // `unix:path=/run/user/1000/bus,guid=…` gives `/run/user/1000/bus`, because a comma ends the
  // value. An abstract socket has no file; a leading zero byte marks its name.
  const told = process.env.DBUS_SESSION_BUS_ADDRESS ?? '';
  const [, kind, place] = /unix:(path|abstract)=([^,;]+)/.exec(told) ?? [];
  if (place) return (kind === 'abstract' ? '\0' : '') + decodeURIComponent(place);
  if (process.env.XDG_RUNTIME_DIR) return join(process.env.XDG_RUNTIME_DIR, 'bus');
  throw new Error('This session has no message bus');
}

/** The bus knows the person behind a socket; they only have to say who they are. */
function authenticate(socket: Socket): Promise<Socket> {
  return new Promise((resolve, reject) => {
    socket.once('error', reject);
    socket.once('connect', () => {
      // The user id goes out as the hex of its decimal digits: 1000 becomes 31303030. The zero
      // byte before AUTH is required by the protocol.
      const person = Buffer.from(String(process.getuid?.() ?? '')).toString('hex');
      socket.write(`\0AUTH EXTERNAL ${person}\r\n`);
    });
    socket.once('data', (answer) => {
      if (!answer.toString().startsWith('OK'))
        return reject(new Error('The message bus refused this program'));
      // Ends the text part of the conversation; everything after it is binary messages.
      socket.write('BEGIN\r\n');
      socket.off('error', reject);
      resolve(socket);
    });
  });
}

/**
 * Serves both as alignment and as the width of the number; for texts and lists that number is the
 * length. Structures, pairs and 8-byte numbers are absent and so fall back to an alignment of 8.
 */
const SIZES: Record<string, number> = { y: 1, n: 2, q: 2, i: 4, u: 4, b: 4, s: 4, o: 4, a: 4, g: 1, v: 1 };
const alignmentOf = (type: string) => SIZES[type[0]!] ?? 8;

/** The first whole type of a row of type letters. */
function firstType(types: string): string {
  // A list takes its element type along, and a bracket runs until the depth is back at 0: from
  // "a(yv)u" this gives "a(yv)", leaving "u" for the next round.
  if (types[0] === 'a') return `a${firstType(types.slice(1))}`;
  if (types[0] !== '(' && types[0] !== '{') return types[0]!;
  let depth = 0;
  for (let end = 0; end < types.length; end++) {
    if ('({'.includes(types[end]!)) depth += 1;
    else if (')}'.includes(types[end]!) && --depth === 0) return types.slice(0, end + 1);
  }
  throw new Error(`Unfinished type ${types}`);
}

function* eachType(types: string): Generator<string> {
  for (let rest = types; rest; ) {
    const type = firstType(rest);
    yield type;
    rest = rest.slice(type.length);
  }
}

class Writer {
  readonly bytes: number[] = [];

  align(to: number): void {
    while (this.bytes.length % to) this.bytes.push(0);
  }

  writeAll(types: string, values: BusValue[]): void {
    let index = 0;
    for (const type of eachType(types)) this.write(type, values[index++]!);
  }

  /**
   * Lowest byte first: 258 in four bytes becomes 2, 1, 0, 0.
   */
  private number(value: number, size: number): void {
    for (let byte = 0; byte < size; byte++) this.bytes.push((value >> (8 * byte)) & 255);
  }

  /**
   * The shape of the value picks the branch, so it has to fit its letters: arrays for lists and
   * structures, strings for texts.
   */
  private write(type: string, value: BusValue): void {
    this.align(alignmentOf(type));
    if (value instanceof Variant) {
      this.write('g', value.type);
      this.write(value.type, value.value);
    } else if (Array.isArray(value)) {
      if (type[0] === 'a') this.list(type.slice(1), value);
      else this.writeAll(type.slice(1, -1), value);
    } else if (typeof value === 'string') {
      // The length counts UTF-8 bytes without the closing zero: "é" is written with length 2 and
      // takes 3 bytes after it.
      const text = Buffer.from(value);
      this.number(text.length, SIZES[type]!);
      this.bytes.push(...text, 0);
    } else this.number(Number(value), SIZES[type]!);
  }

  /**
   * The length is known only once the elements are written, so four zero bytes hold its place and
   * are filled in afterwards. The padding before the first element is not counted, and it is
   * written even for an empty list.
   */
  private list(type: string, values: BusValue[]): void {
    const at = this.bytes.length;
    this.number(0, 4);
    this.align(alignmentOf(type));
    const start = this.bytes.length;
    for (const value of values) this.write(type, value);
    const length = this.bytes.length - start;
    for (let byte = 0; byte < 4; byte++) this.bytes[at + byte] = (length >> (8 * byte)) & 255;
  }
}

class Reader {
  private readonly bytes: Buffer;
  private at: number;
  constructor(bytes: Buffer, at: number) {
    this.bytes = bytes;
    this.at = at;
  }

  readAll(types: string): BusValue[] {
    return Array.from(eachType(types), (type) => this.read(type));
  }

  private read(type: string): BusValue {
    const alignment = alignmentOf(type);
    this.at = Math.ceil(this.at / alignment) * alignment;
    const kind = type[0]!;
    if (kind === 'v') {
      const inner = String(this.read('g'));
      return new Variant(inner, this.read(inner));
    }
    if (kind === '(' || kind === '{') return this.readAll(type.slice(1, -1));
    // Whole numbers of 8 bytes become ordinary numbers, which are exact only up to 2 to the power
    // of 53.
    if (kind === 'x' || kind === 't' || kind === 'd') {
      this.at += 8;
      return kind === 'd'
        ? this.bytes.readDoubleLE(this.at - 8)
        : Number(this.bytes.readBigInt64LE(this.at - 8));
    }
    const size = SIZES[kind]!;
    const number = kind === 'i' ? this.bytes.readInt32LE(this.at) : this.bytes.readUIntLE(this.at, size);
    this.at += size;
    if (kind === 'a') return this.list(type.slice(1), number);
    if (kind === 's' || kind === 'o' || kind === 'g') {
      // Steps over the text and its closing zero, then cuts the text out without that zero.
      this.at += number + 1;
      return this.bytes.toString('utf8', this.at - number - 1, this.at - 1);
    }
    return kind === 'b' ? number === 1 : number;
  }

  private list(type: string, length: number): BusValue[] {
    const alignment = alignmentOf(type);
    this.at = Math.ceil(this.at / alignment) * alignment;
    // Taken after the alignment, because the length leaves out the padding before the first
    // element.
    const end = this.at + length;
    const values: BusValue[] = [];
    while (this.at < end) values.push(this.read(type));
    return values;
  }
}
