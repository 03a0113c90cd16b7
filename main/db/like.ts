/** A LIKE pattern that finds the text anywhere; its column test ends in ESCAPE '\'. */
export function likeAnywhere(text: string): string {
  return `%${text.replace(/[\\%_]/g, '\\$&')}%`;
}
