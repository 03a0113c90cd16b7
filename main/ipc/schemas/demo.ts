/*
 * Declares the input of demo.seed, which is the shared empty schema.
 */
import { empty } from './parts.ts';

export const demoSchemas = {
  'demo.seed': () => empty,
};
