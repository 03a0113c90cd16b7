/** The dialog for the short lists that label products and customers: categories, units, brands and customer groups. */

export { CatalogListManager } from './CatalogListManager.tsx';
export type { ListKind } from './listKinds.ts';
