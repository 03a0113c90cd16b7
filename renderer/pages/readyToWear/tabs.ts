/** `adding` is on from the press of the header's button until the tab closes its dialog. */
export type TabProps = { adding: boolean; onCloseAdding: () => void };

/** "Linen shirt · M" */
export function pieceName(piece: { product_name: string; variant_name: string | null }): string {
  return piece.variant_name ? `${piece.product_name} · ${piece.variant_name}` : piece.product_name;
}
