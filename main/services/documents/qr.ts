import qrcode from 'qrcode-generator';

// The library's own default reads a text letter by letter, which loses all but English ones.
qrcode.stringToBytes = (text) => [...Buffer.from(text)];

/** A QR code as the text of an SVG picture, `size` pixels square with a margin counted in modules. */
export function qrSvg(text: string, { size = 160, margin = 2 } = {}): string {
  const code = qrcode(0, 'M');
  code.addData(text);
  code.make();
  const count = code.getModuleCount();
  const span = count + 2 * margin;
  let dark = '';
  for (let row = 0; row < count; row++) {
    for (let column = 0; column < count; column++) {
      if (code.isDark(row, column)) dark += `M${column + margin} ${row + margin}h1v1h-1z`;
    }
  }
  return (
    `<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}" viewBox="0 0 ${span} ${span}" ` +
    `shape-rendering="crispEdges" role="img" aria-label="QR code">` +
    `<rect width="${span}" height="${span}" fill="#fff"/><path d="${dark}" fill="#000"/></svg>`
  );
}

/** The same as the address of an image. */
export function qrDataUrl(text: string, size = 160): string {
  return `data:image/svg+xml;base64,${Buffer.from(qrSvg(text, { size })).toString('base64')}`;
}
