/*
 * Carries out on this till what the main till asks for over the live connection. LiveConnection
 * first announces the names from capabilitiesOf in its hello, then hands each incoming call to
 * runCall, which picks the matching method of the local platform adapter. What runCall returns or
 * throws travels back as that call's result, and nothing is remembered between calls.
 */
import { readFile, stat } from 'node:fs/promises';
import { basename } from 'node:path';

import { msg } from '../../../../shared/i18n/descriptor.ts';
import { invalid } from '../../../errors.ts';

import type {
  Capability,
  ChooseFileRequest,
  ConfirmRequest,
  HostPrinter,
  HostPrintRequest,
  PlatformAdapter,
  SaveFileRequest,
} from '../../../platform/platform.ts';
import { MAX_FILE_IN_MESSAGE } from '../transport/wire.ts';

/** What a main till may ask of this till. */

const CAPABILITIES: readonly Capability[] = ['print', 'choose-file', 'choose-directory', 'reveal-file'];

export function capabilitiesOf(local: PlatformAdapter): Capability[] {
  return CAPABILITIES.filter((capability) => local.supports(capability));
}

/**
 * Arguments are taken by position and the casts check nothing at run time, so their order has to
 * match what the main till sends. A throw here does not end the connection: LiveConnection turns
 * it into a failed result.
 */
export async function runCall(
  local: PlatformAdapter,
  fetchFile: (name: string) => AsyncIterable<Buffer>,
  method: string,
  [first, second]: unknown[],
) {
  switch (method) {
    case 'print':
      return local.print(first as HostPrintRequest);
    case 'openCashDrawer':
      return local.openCashDrawer(first as HostPrinter);
    case 'sendRawToPrinter':
      return local.sendRawToPrinter(first as HostPrinter, second as Uint8Array);
    case 'probePrinter':
      return local.probePrinter(first as HostPrinter | null);
    case 'listSystemPrinters':
      return local.listSystemPrinters();
    case 'openExternal':
      // The test ignores case, so "HTTPS:" passes, while "file:" or "mailto:" throws before the
      // platform sees it.
      if (!/^https?:\/\//i.test(String(first))) throw new Error('Only web addresses can be opened');
      return local.openExternal(String(first));
    case 'revealFile':
      return local.revealFile(String(first));
    case 'openFile':
      return local.openFile(String(first));
    case 'chooseDirectory':
      return local.chooseDirectory();
    case 'chooseFile': {
      const path = await local.chooseFile(first as ChooseFileRequest);
      // Without a chosen path there is nothing to measure or read, and the main till gets null.
      if (!path) return null;
      // The file travels whole inside one message, so its size is checked before it is read into
      // memory. A file of exactly the limit still passes.
      if ((await stat(path)).size > MAX_FILE_IN_MESSAGE) throw invalid(msg('errors.lan.too_large'));
      return { name: basename(path), data: await readFile(path) };
    }
    case 'saveFile':
      // The second argument names what is too large for this message.
      return local.saveFile({
        ...(first as SaveFileRequest),
        ...(second !== undefined && { contents: fetchFile(String(second)) }),
      });
    case 'confirm':
      return local.confirm(first as ConfirmRequest);
    case 'biometric.status':
      return local.biometric.status();
    case 'biometric.verify':
      return local.biometric.verify(first as Parameters<PlatformAdapter['biometric']['verify']>[0]);
    case 'restart':
      return local.restart();
    default:
      throw new Error(`The main till asked for something this till does not do: ${method}`);
  }
}
