/** Every call into Windows' own libraries for printing. The structures are laid out for 64-bit Windows. */

import { dlopen, getRawPointer, getUint16 } from 'node:ffi';

import { errorsWindowsPrinting as TEXTS } from '../../../../shared/locales/en/errors/windowsPrinting.ts';
import { type PageSize, toMillimetres } from '../pageSize.ts';
import type { PdfOrder } from '../spooler.ts';
import type { PagePicture } from './pdfPages.ts';

const winspool = dlopen('winspool.drv', {
  EnumPrintersW: { arguments: ['u32', 'ptr', 'u32', 'ptr', 'u32', 'ptr', 'ptr'], return: 'i32' },
  GetDefaultPrinterW: { arguments: ['ptr', 'ptr'], return: 'i32' },
  OpenPrinterW: { arguments: ['ptr', 'ptr', 'ptr'], return: 'i32' },
  ClosePrinter: { arguments: ['ptr'], return: 'i32' },
  GetPrinterW: { arguments: ['ptr', 'u32', 'ptr', 'u32', 'ptr'], return: 'i32' },
  GetPrinterDriverW: { arguments: ['ptr', 'ptr', 'u32', 'ptr', 'u32', 'ptr'], return: 'i32' },
  DocumentPropertiesW: { arguments: ['ptr', 'ptr', 'ptr', 'ptr', 'ptr', 'u32'], return: 'i32' },
  StartDocPrinterW: { arguments: ['ptr', 'u32', 'ptr'], return: 'u32' },
  StartPagePrinter: { arguments: ['ptr'], return: 'i32' },
  WritePrinter: { arguments: ['ptr', 'ptr', 'u32', 'ptr'], return: 'i32' },
  EndPagePrinter: { arguments: ['ptr'], return: 'i32' },
  EndDocPrinter: { arguments: ['ptr'], return: 'i32' },
}).functions;

const gdi = dlopen('gdi32.dll', {
  CreateDCW: { arguments: ['ptr', 'ptr', 'ptr', 'ptr'], return: 'ptr' },
  DeleteDC: { arguments: ['ptr'], return: 'i32' },
  GetDeviceCaps: { arguments: ['ptr', 'i32'], return: 'i32' },
  StartDocW: { arguments: ['ptr', 'ptr'], return: 'i32' },
  StartPage: { arguments: ['ptr'], return: 'i32' },
  StretchDIBits: {
    arguments: ['ptr', 'i32', 'i32', 'i32', 'i32', 'i32', 'i32', 'i32', 'i32', 'ptr', 'ptr', 'u32', 'u32'],
    return: 'i32',
  },
  EndPage: { arguments: ['ptr'], return: 'i32' },
  EndDoc: { arguments: ['ptr'], return: 'i32' },
  AbortDoc: { arguments: ['ptr'], return: 'i32' },
}).functions;

const PRINTER_ENUM_LOCAL_AND_CONNECTIONS = 6;
const PRINTER_INFO_4_SIZE = 24;
const PRINTER_INFO_2_ATTRIBUTES_OFFSET = 104;
const PRINTER_ATTRIBUTE_WORK_OFFLINE = 0x400;
const DM_OUT_BUFFER = 2;
const DM_IN_BUFFER = 8;
const SRCCOPY = 0xcc0020;

/** The fields of DEVMODEW that we set: each one's offset, and its flag in `dmFields`. */
const DEVMODE = {
  orientation: [76, 0x1],
  paperSize: [78, 0x2],
  paperLength: [80, 0x4],
  paperWidth: [82, 0x8],
  scale: [84, 0x10],
  copies: [86, 0x100],
  printQuality: [90, 0x400],
  yResolution: [96, 0x2000],
} as const;
const DM_FIELDS_OFFSET = 72;
const DM_FORMNAME = 0x10000;
const DMPAPER = { Letter: 1, Legal: 5, A4: 9, A5: 11, custom: 256 } as const;

/** Indexes of GetDeviceCaps. */
const CAPS = {
  printableHeight: 10,
  dpiX: 88,
  dpiY: 90,
  paperWidth: 110,
  paperHeight: 111,
  offsetX: 112,
  offsetY: 113,
} as const;

/** Of the page's width. Roll drivers give only the printable part as their paper: 72 of 80 mm, 48 of 58. */
const NARROWEST_PAPER = 0.8;

const wide = (text: string) => Buffer.from(`${text}\0`, 'utf16le');

/** Texts that a structure points at. Nothing else would keep the garbage collector from freeing them. */
const pinned: Buffer[] = [];

function pointerTo(text: string): bigint {
  const bytes = wide(text);
  pinned.push(bytes);
  return getRawPointer(bytes);
}

function readWide(pointer: bigint): string {
  const units: number[] = [];
  for (let at = 0; getUint16(pointer, at) !== 0; at += 2) units.push(getUint16(pointer, at));
  return String.fromCharCode(...units);
}

function check(result: number, call: string): void {
  if (result <= 0) throw new Error(TEXTS['errors.print_problem.windows_refused'].replace('{call}', call));
}

export function listPrinterNames(): string[] {
  const [needed, count] = [new Uint32Array(1), new Uint32Array(1)];
  winspool.EnumPrintersW(PRINTER_ENUM_LOCAL_AND_CONNECTIONS, null, 4, null, 0, needed, count);
  if (!needed[0]) return [];
  // The names lie inside this buffer, so it must not be one that the garbage collector moves.
  const infos = Buffer.from(new ArrayBuffer(needed[0]));
  if (
    !winspool.EnumPrintersW(PRINTER_ENUM_LOCAL_AND_CONNECTIONS, null, 4, infos, infos.length, needed, count)
  ) {
    throw new Error(TEXTS['errors.print_problem.windows_no_list']);
  }
  return Array.from({ length: count[0]! }, (_, i) =>
    readWide(infos.readBigUInt64LE(i * PRINTER_INFO_4_SIZE)),
  );
}

export function defaultPrinter(): string | null {
  const name = Buffer.alloc(2048);
  const length = Uint32Array.of(name.length / 2);
  return winspool.GetDefaultPrinterW(name, length) ? name.toString('utf16le').split('\0')[0]! : null;
}

function withPrinter<T>(name: string, work: (handle: bigint) => T): T {
  const handle = new BigUint64Array(1);
  if (!winspool.OpenPrinterW(wide(name), handle, null))
    throw new Error(TEXTS['errors.print_problem.windows_no_printer'].replace('{printer}', () => name));
  try {
    return work(handle[0]!);
  } finally {
    winspool.ClosePrinter(handle[0]!);
  }
}

export function printRaw(printer: string, title: string, bytes: Uint8Array): void {
  withPrinter(printer, (handle) => {
    // DOC_INFO_1W: name, output file, data type. A version 4 driver passes raw data only under another type.
    const type = driverVersion(handle) >= 4 ? 'XPS_PASS' : 'RAW';
    const info = BigUint64Array.of(pointerTo(title), 0n, pointerTo(type));
    const written = new Uint32Array(1);
    check(winspool.StartDocPrinterW(handle, 1, info), 'StartDocPrinter');
    check(winspool.StartPagePrinter(handle), 'StartPagePrinter');
    winspool.WritePrinter(handle, bytes, bytes.length, written);
    check(Number(written[0] === bytes.length), 'WritePrinter');
    check(winspool.EndPagePrinter(handle), 'EndPagePrinter');
    check(winspool.EndDocPrinter(handle), 'EndDocPrinter');
  });
}

/** The first field of DRIVER_INFO_2W, or 0 when Windows doesn't tell. */
function driverVersion(handle: bigint): number {
  const needed = new Uint32Array(1);
  winspool.GetPrinterDriverW(handle, null, 2, null, 0, needed);
  const info = Buffer.alloc(Math.max(4, needed[0]!));
  return winspool.GetPrinterDriverW(handle, null, 2, info, info.length, needed) ? info.readUInt32LE(0) : 0;
}

/** Windows takes a printer offline that was switched off or unplugged. */
export function isAway(printer: string): boolean {
  return withPrinter(printer, (handle) => {
    const needed = new Uint32Array(1);
    winspool.GetPrinterW(handle, 2, null, 0, needed);
    const info = Buffer.alloc(Math.max(PRINTER_INFO_2_ATTRIBUTES_OFFSET + 4, needed[0]!));
    if (!winspool.GetPrinterW(handle, 2, info, info.length, needed)) return false;
    return (info.readUInt32LE(PRINTER_INFO_2_ATTRIBUTES_OFFSET) & PRINTER_ATTRIBUTE_WORK_OFFLINE) !== 0;
  });
}

export async function printPages(
  { printer, title, pageSize, dpi }: Omit<PdfOrder, 'bytes'> & { printer: string },
  render: (dpi: number) => AsyncIterable<PagePicture>,
): Promise<void> {
  const device = openDevice(printer, pageSize, dpi);
  try {
    // DOCINFOW: its size, name, output file, data type, flags.
    check(gdi.StartDocW(device, BigUint64Array.of(40n, pointerTo(title), 0n, 0n, 0n)), 'StartDoc');
    for await (const picture of render(gdi.GetDeviceCaps(device, CAPS.dpiX))) drawPage(device, picture);
    check(gdi.EndDoc(device), 'EndDoc');
  } catch (error) {
    gdi.AbortDoc(device);
    throw error;
  } finally {
    gdi.DeleteDC(device);
  }
}

/** A driver that lacks the paper asked for silently takes another. Its own paper is then the better guess. */
function openDevice(printer: string, pageSize: PageSize | null, dpi: number | null): bigint {
  const neededMm = pageSize ? toMillimetres(pageSize).width * NARROWEST_PAPER : 0;
  for (const paper of [pageSize, null]) {
    const device = gdi.CreateDCW(null, wide(printer), null, deviceMode(printer, paper, dpi));
    check(Number(device !== 0n), 'CreateDC');
    if (paperWidthMm(device) >= neededMm) return device;
    gdi.DeleteDC(device);
  }
  throw new Error(TEXTS['errors.print_problem.paper_too_narrow'].replace('{printer}', () => printer));
}

const paperWidthMm = (device: bigint) =>
  (gdi.GetDeviceCaps(device, CAPS.paperWidth) / gdi.GetDeviceCaps(device, CAPS.dpiX)) * 25.4;

/** By the paper that its driver starts with. The widest rolls have 4 inches. */
export function takesSheets(printer: string): boolean {
  const device = gdi.CreateDCW(null, wide(printer), null, null);
  if (device === 0n) return false;
  try {
    return paperWidthMm(device) > 120;
  } finally {
    gdi.DeleteDC(device);
  }
}

/** The printer's own settings with our paper and resolution, as its driver accepts them. */
function deviceMode(printer: string, pageSize: PageSize | null, dpi: number | null): Buffer {
  return withPrinter(printer, (handle) => {
    const name = wide(printer);
    const size = winspool.DocumentPropertiesW(null, handle, name, null, null, 0);
    check(size, 'DocumentProperties');
    const [asked, accepted] = [Buffer.alloc(size), Buffer.alloc(size)];
    check(winspool.DocumentPropertiesW(null, handle, name, asked, null, DM_OUT_BUFFER), 'DocumentProperties');

    let fields = asked.readUInt32LE(DM_FIELDS_OFFSET);
    const set = ([offset, flag]: readonly [number, number], value: number) => {
      asked.writeInt16LE(Math.min(value, 0x7fff), offset);
      fields |= flag;
    };
    set(DEVMODE.orientation, 1);
    set(DEVMODE.scale, 100);
    set(DEVMODE.copies, 1);
    if (dpi) for (const field of [DEVMODE.printQuality, DEVMODE.yResolution]) set(field, dpi);
    if (pageSize) {
      fields &= ~(DM_FORMNAME | DEVMODE.paperLength[1] | DEVMODE.paperWidth[1]);
      set(DEVMODE.paperSize, DMPAPER[typeof pageSize === 'string' ? pageSize : 'custom']);
    }
    if (pageSize && typeof pageSize !== 'string') {
      // In tenths of a millimetre.
      set(DEVMODE.paperWidth, Math.round(pageSize.width / 100));
      set(DEVMODE.paperLength, Math.round(pageSize.height / 100));
    }
    asked.writeUInt32LE(fields >>> 0, DM_FIELDS_OFFSET);
    const mode = DM_IN_BUFFER | DM_OUT_BUFFER;
    check(winspool.DocumentPropertiesW(null, handle, name, accepted, asked, mode), 'DocumentProperties');
    return accepted;
  });
}

function drawPage(device: bigint, { data, width, height, dpi }: PagePicture): void {
  const caps = (index: number) => gdi.GetDeviceCaps(device, index);
  const drawnWidth = Math.round((width * caps(CAPS.dpiX)) / dpi);
  const drawnHeight = Math.round((height * caps(CAPS.dpiY)) / dpi);
  // BITMAPINFOHEADER: one plane of 32 bits a pixel. A negative height means rows from the top.
  const header = Int32Array.of(40, width, -height, 1 | (32 << 16), 0, 0, 0, 0, 0, 0);
  function draw(top: number) {
    // The origin is the corner of the printable area, not of the paper.
    const left = -caps(CAPS.offsetX);
    check(gdi.StartPage(device), 'StartPage');
    const drawn = gdi.StretchDIBits(
      device,
      left,
      top,
      drawnWidth,
      drawnHeight,
      0,
      0,
      width,
      height,
      data,
      header,
      0,
      SRCCOPY,
    );
    check(Number(drawn !== 0 && drawn !== -1), 'StretchDIBits');
    check(gdi.EndPage(device), 'EndPage');
  }

  // A driver may keep its own, shorter paper. The rest of a receipt then goes on further pages instead of being lost.
  const printableHeight = caps(CAPS.printableHeight);
  if (drawnHeight <= caps(CAPS.paperHeight) * 1.02 || printableHeight <= 0) draw(-caps(CAPS.offsetY));
  else for (let top = 0; top < drawnHeight; top += printableHeight) draw(-top);
}
