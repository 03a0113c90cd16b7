/** Stands in for the drawing of the business until the theme carries it. */
export function Motif(_props: { type?: string | null }) {
  return null;
}
