/*
 * Checks the requests that choose this installation's network mode, find and pair devices, and
 * link to or unlink from a server.
 */
import { z } from 'zod';

import { HIGHEST_PORT, LOWEST_PORT } from '../../../shared/link/ports.ts';
import { empty, id } from './parts.ts';

const port = () => z.number().int().min(LOWEST_PORT).max(HIGHEST_PORT);

/**
 * A port is optional when the mode is set but required for linking. The pairing code stays text,
 * which keeps a leading zero.
 */
export const linkSchemas = {
  'lan.status': () => empty,
  'lan.setMode': () =>
    z.object({
      mode: z.enum(['standalone', 'server']),
      name: z.string().max(200).optional(),
      port: port().optional(),
    }),
  'lan.discover': () => empty,
  'lan.startPairing': () => empty,
  'lan.cancelPairing': () => empty,
  'lan.unlinkDevice': () => z.object({ id }),
  'lan.link': () =>
    z.object({
      address: z.string().trim().min(1).max(255),
      port: port(),
      code: z
        .string()
        .trim()
        .regex(/^\d{6}$/),
      force: z.boolean().optional(),
    }),
  'lan.unlink': () => empty,
  'lan.restart': () => empty,
};
