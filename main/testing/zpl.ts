/** Reads what a ZPL label printer received, with a decoder that is not ours. */

import { createRequire } from 'node:module';

// Required, because the test runner would spend seconds transforming its 8 MB.
const { ready }: typeof import('zpl-renderer-js') = createRequire(import.meta.url)('zpl-renderer-js');

/** Each label of the stream, from its ^XA to its ^XZ. */
export function zplLabels(received: readonly Buffer[]): string[] {
  return (
    Buffer.concat(received)
      .toString('latin1')
      .match(/\^XA.*?\^XZ/gs) ?? []
  );
}

/** One label as a PNG with a pixel for each dot, at the size that the label itself names. */
export async function zplToPng(label: string): Promise<Buffer> {
  const dotsPerMm = 8;
  const millimetres = (command: string) =>
    Number(new RegExp(`\\^${command}(\\d+)`).exec(label)?.[1]) / dotsPerMm;
  const { api } = await ready;
  return Buffer.from(
    await api.zplToBase64Async(label, millimetres('PW'), millimetres('LL'), dotsPerMm),
    'base64',
  );
}
