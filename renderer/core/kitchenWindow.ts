/**
 * Whether this is the kitchen's own window. It shows the board whoever is signed in at the till, and whether anybody is:
 * the main process decides what it is told, and the board says when nothing arrives.
 */
export function isKitchenWindow(): boolean {
  return new URLSearchParams(window.location.search).get('window') === 'kds';
}
