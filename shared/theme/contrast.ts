/** Red, green and blue, 0 to 255. */
export type Channels = readonly [number, number, number];

/** The relative luminance of an sRGB colour, 0 to 1, as the web accessibility guidelines define it. */
export function luminance(colour: Channels): number {
  const [r, g, b] = colour.map((value) => {
    const share = value / 255;
    return share <= 0.03928 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  }) as [number, number, number];
  return 0.2126 * r + 0.7152 * g + 0.0722 * b;
}

/** The contrast ratio of two colours, 1 to 21. */
export function contrast(a: Channels, b: Channels): number {
  const [first, second] = [luminance(a), luminance(b)];
  return (Math.max(first, second) + 0.05) / (Math.min(first, second) + 0.05);
}
