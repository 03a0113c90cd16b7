/** The address under which a screen loads a stored picture; none for an empty path. */
export function logoSrc(path: string | null | undefined): string | undefined {
  if (!path) return undefined;
  if (/^(data|blob|https?):/i.test(path)) return path;
  const name = path.slice(Math.max(path.lastIndexOf('/'), path.lastIndexOf('\\')) + 1);
  return name ? `/asset/${encodeURIComponent(name)}` : undefined;
}
