/** Orders two version texts: "v1.2" is 1.2.0, and a pre-release ("1.2.0-beta.3") comes before its release. */
export function compareVersions(a: string, b: string): number {
  const [first, second] = [parse(a), parse(b)];
  const length = Math.max(first.release.length, second.release.length);
  for (let i = 0; i < length; i++) {
    // A missing part counts as 0, which makes "1.2" equal to "1.2.0".
    const difference = (first.release[i] ?? 0) - (second.release[i] ?? 0);
    if (difference !== 0) return Math.sign(difference);
  }
  if (first.tag === second.tag) return 0;
  // The numbers are equal from here on, and the side without a tag is the finished release, so it
  // comes later.
  if (!first.tag) return 1;
  if (!second.tag) return -1;
  // numeric puts "beta.10" after "beta.9"; compared letter by letter it would come before.
  return first.tag.localeCompare(second.tag, 'en', { numeric: true });
}

function parse(version: string): { release: number[]; tag: string | undefined } {
  const [release = '', tag] = version.replace(/^v/, '').split('-');
  // A part that is no number, such as the x of "1.2.x", gives NaN and so counts as 0.
  return { release: release.split('.').map((part) => Number(part) || 0), tag };
}
