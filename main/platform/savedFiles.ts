/** A page may name any path; only what was saved from here is shown or opened. */
const saved = new Set<string>();

export function rememberSaved(path: string): void {
  saved.add(path);
}

export function wasSaved(path: string): boolean {
  return saved.has(path);
}
